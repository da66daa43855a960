import type { GameBuildQueueEntry } from './gameBuildQueue.ts';

/** A village as one fresh read shows it, with the game's own build queue bound to its slots. */
export type ReconciledBuildState = {
  slots: readonly ReconciledSlot[];
  unmatchedQueueEntries: readonly UnmatchedQueueEntry[];
  unclearQueueEntries: readonly UnclearQueueEntry[];
  markerSetBindings: readonly MarkerSetBinding[];
  unknownOccupiedGids: readonly UnknownOccupiedGid[];
  /** True only when every queue entry is bound and nothing was doubtful. */
  complete: boolean;
  warnings: readonly string[];
};

export type ReconciledSlot = {
  slotId: number;
  gid: number | null;
  buildingKey: string | null;
  empty: boolean;
  special: boolean;
  observedLevel: number | null;
  isMaxLevel: boolean | null;
  underConstruction: boolean | null;
  /** The highest level the game has queued for this slot. */
  inGameTargetLevel: number | null;
  plannedTargetLevel: number | null;
  matchedQueueEntry: MatchedQueueEntry | null;
  matchedQueueEntries: readonly (MatchedQueueEntry & { targetLevel: number })[];
  plannerCandidate: { eligible: boolean; targetLevel: number | null; reasonCode: string | null } | null;
};

export type MatchedQueueEntry = {
  eventId: number | null;
  position: number | null;
  remainingSeconds: number | null;
  displayTime: string | null;
  matchedBy: string;
};

export type UnclearQueueReason =
  | 'build-queue-entry-incomplete'
  | 'build-queue-name-not-in-catalog'
  | 'build-queue-entry-unmatched'
  | 'build-queue-entry-ambiguous';

export type UnclearQueueEntry = {
  queueEntryId: string | null;
  buildingName: string | null;
  buildingKey: string | null;
  targetLevel: number | null;
  remainingSeconds: number | null;
  slotId: number | null;
  reason: UnclearQueueReason;
};

export type UnmatchedQueueEntry = { entry: GameBuildQueueEntry; reason: UnclearQueueReason };

export type MarkerSetBinding = {
  buildingKey: string;
  targetLevel: number;
  slotIds: readonly number[];
  eventIds: readonly (number | null)[];
  queueEntryIds: readonly (string | null)[];
};

export type UnknownOccupiedGid = { slotId: number; gid: number; observedLevel: number | null };
