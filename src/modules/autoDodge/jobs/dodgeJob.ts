export const DODGE_END_STATES = [
  'executed',
  'executed-late',
  'skipped-no-troops',
  'failed',
  'late',
  'cancelled',
] as const;

export type DodgeEndState = (typeof DODGE_END_STATES)[number];
type DodgeJobStatus = 'scheduled' | 'executing' | DodgeEndState;

export type Coordinates = { x: number; y: number };

/** What a dodge needs to know of the attack that it evades. */
export type DodgedAttack = {
  attackKey: string | null;
  movementId: string | number | null;
  /** The game's id of the attacked village, from which the troops leave. */
  targetVillageDid: string;
  /** Its place on the map. */
  targetVillageId: string | number | null;
  targetVillageName: string | null;
};

/** An incoming attack as a scan reports it. */
export type DetectedAttack = Partial<Omit<DodgedAttack, 'targetVillageDid'>> & {
  targetVillageDid?: string | number | null;
  detectedAt?: number | null;
  secondsUntilArrival?: number | null;
  /** The arrival as the game shows it, in the game's own time zone. */
  exactArrivalTime?: string | null;
};

/** How a job ended, or a try of it; only the first four are kept across a restart. */
export type DodgeOutcome = {
  success: boolean | null;
  reason: string | null;
  step: string | null;
  /** Of a failure, with the tries before for the same target. */
  activeDurationMs?: number | null;
  target?: Coordinates | null;
  dispatchLateness?: string | null;
  isDryRun?: boolean;
  loginFailed?: true;
  /** Until the troops are home again. */
  awayMs?: number | null;
  /** Unit types that were at home and did not go along. */
  leftBehind?: readonly string[];
};

/** The plan to get one village's troops away from one attack. Times are epoch milliseconds. */
export type DodgeJob = DodgedAttack & {
  jobKey: string;
  /** The village's dodge target when the job was made, or last tried. */
  targetCoords: { x: number | null; y: number | null };
  attackArrivalAt: number;
  /** Drawn when the job is made. */
  selectedSendBeforeAttackSeconds: number;
  /** With a longer one the troops are home too early; null until that is known. */
  longestLeadSeconds: number | null;
  dispatchAt: number;
  dueToleranceSeconds: number;
  status: DodgeJobStatus;
  /** The attack was called off while the dodge ran: it stops before Confirm. */
  cancelRequested: boolean;
  confirmTracking: boolean;
  /** Stored before Confirm is pressed, so that no restart presses it again. */
  confirmPressStarted: boolean;
  createdAt: number | null;
  completedAt: number | null;
  /** Also of a try that failed and is repeated. */
  result: DodgeOutcome | null;
  /** Null after a restart. */
  enrichedAttack: DetectedAttack | null;
};

export function hasEnded(job: DodgeJob): job is DodgeJob & { status: DodgeEndState } {
  return job.status !== 'scheduled' && job.status !== 'executing';
}

export const isTargetOf = ({ targetCoords: { x, y } }: DodgeJob, target: Coordinates | null): boolean =>
  target !== null && x === target.x && y === target.y;

/** Troops were taken through the form, and provably none were sent. */
export function wasDryRun({ status, confirmTracking, confirmPressStarted }: DodgeJob): boolean {
  return (status === 'executed' || status === 'executed-late') && confirmTracking && !confirmPressStarted;
}

export const attackKeyOf = ({ attackKey, jobKey }: DodgeJob): string => attackKey ?? jobKey;

export const ATTACK_CANCELLED = 'attack-cancelled';
export const OUTCOME_UNKNOWN_AFTER_RESTART = 'confirm-outcome-unknown-after-restart';
export const NO_TROOPS_TO_SEND = 'No troops available to send';

export const cancelledOutcome = (reason: string = ATTACK_CANCELLED): DodgeOutcome => ({
  success: false,
  reason,
  step: 'cancelled',
});

/** Only an empty village is a skip: troops at home that could not be put into the form are a failure. */
export function classifyExecutionResult({ success, reason, dispatchLateness }: DodgeOutcome): DodgeEndState {
  if (success) return dispatchLateness === 'late-sendable' ? 'executed-late' : 'executed';
  return reason === NO_TROOPS_TO_SEND ? 'skipped-no-troops' : 'failed';
}
