/** The game's own list of running constructions, as one page showed it. */
export type GameBuildQueueSnapshot = {
  entries: readonly GameBuildQueueEntry[];
  /** Counts rows that could not be read too; null when the list itself could not. */
  activeCount: number | null;
  /** The list was found, or proven absent, and every row has its event id, name and level. */
  complete: boolean;
  warnings: readonly GameBuildQueueWarning[];
};

/** One row of that list; it never names its slot. */
export type GameBuildQueueEntry = {
  position: number | null;
  eventId: number | null;
  /** The event id as text: what pairs a row with an attempt. */
  queueEntryId: string | null;
  buildingName: string | null;
  targetLevel: number | null;
  remainingSeconds: number | null;
  timerCounting: boolean;
  /** Only to be shown. */
  displayTime: string | null;
};

export type GameBuildQueueWarning =
  | 'travian-build-queue-page-not-ready'
  | 'travian-build-queue-structure-malformed'
  | 'travian-build-queue-event-id-invalid'
  | 'travian-build-queue-name-invalid'
  | 'travian-build-queue-level-invalid'
  | 'travian-build-queue-timer-missing'
  | 'travian-build-queue-timer-invalid'
  | 'travian-build-queue-timer-mismatch'
  | 'travian-build-queue-read-failed';
