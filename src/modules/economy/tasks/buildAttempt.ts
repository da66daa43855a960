import type { BuildingCosts } from '../../../game/catalog/buildingLevelData.ts';
import type { ConcreteBuildAction } from '../../../game/catalog/concreteBuildAction.ts';
import type { ReasonLike } from './reasonLike.ts';

/** One press, written down before it is made. */
export type BuildAttemptRecord = {
  readonly attemptId: string;
  readonly taskId: string;
  readonly intendedServerHost: string;
  readonly intendedVillageId: string;
  readonly nextAttempt: NextBuildAttempt;
  readonly phase: AttemptPhase;
  /** Null while nobody knows what came of the press; the phase never says. */
  readonly outcome: ReasonLike | null;
  /** Oldest first, and only ever added to. */
  readonly evidenceRefs: readonly ReasonLike[];
  readonly createdAt: string;
  readonly updatedAt?: string | null;
};

/** The one level on one slot that a press is for. */
export type NextBuildAttempt = {
  readonly type: ConcreteBuildAction['type'];
  readonly slotId: number;
  readonly buildingKey: string;
  readonly currentLevel: number;
  /** Only where the press goes on top of levels that the game has queued on this slot. */
  readonly queuedTargetLevel?: number;
  readonly attemptedTargetLevel: number;
  readonly cost: BuildingCosts | null;
};

export type AttemptPhase = (typeof ATTEMPT_PHASE)[keyof typeof ATTEMPT_PHASE];

export const ATTEMPT_PHASE = {
  INTENDED: 'intended',
  CLICK_SENT: 'click-sent',
  OUTCOME_UNKNOWN: 'outcome-unknown',
  OUTCOME_RESOLVED: 'outcome-resolved',
} as const;

export const ATTEMPT_OUTCOME_CODE = {
  OBSERVED_COMPLETED: 'observed-completed',
  OBSERVED_PENDING: 'observed-pending',
  NO_ATTEMPT_EVIDENCE: 'no-attempt-evidence',
  FAILED: 'failed',
  UNKNOWN: 'unknown',
} as const;

export function isUnresolvedAttempt({ outcome }: BuildAttemptRecord): boolean {
  return outcome === null || outcome.code === ATTEMPT_OUTCOME_CODE.UNKNOWN;
}
