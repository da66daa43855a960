/*
 * Gives the answer of a visit its shape: a fixed set of code strings, the types that carry them,
 * and two small builders. The result is a union split by `code`, so a check for the executor code
 * narrows `details` to its full typed form, while the other codes carry loose reason details.
 * Capacity, dispatch and timing are joined on as optional fields, so they can be spread onto
 * either side of the union.
 */
import type { ResourceTiming } from '../decide/resourceTiming.ts';
import { TASK_APPROVAL_REFUSAL } from '../decide/taskApproval.ts';
import type { ExecutorCode } from '../executor/executorCodes.ts';
import type { NextBuildAttempt } from '../tasks/buildAttempt.ts';
import type { ReasonDetails } from '../tasks/reasonLike.ts';
import type { ActualBuildQueue } from '../village/actualBuildQueue.ts';
import type { BuildCapacityObservation } from '../village/buildCapacity.ts';

/** What came of one visit to one village. A wait and a block are decisions too, and `ok`. */
export type DurableOrchestrationResult = (
  | PlainResult
  | { ok: true; code: typeof RESULT.EXECUTOR_NOT_ATTEMPTED; details: ExecutorNotAttemptedDetails }
) & {
  /** The game's queue as the decision saw it, which is before any press. */
  capacity?: BuildCapacityObservation;
  /** Only after a press that may have reached the game; the queue is null when it could not be read then. */
  afterDispatch?: { dispatched: true; actualQueue: ActualBuildQueue | null };
  /**
   * Added by the orchestrator once the task cycle has ended, and left out when the selection holds
   * no timing.
   */
  resourceTiming?: ResourceTiming;
};

export type PlainResult = {
  ok: boolean;
  /**
   * The exclusion keeps the two sides of the union apart. Were the executor code allowed here,
   * checking `code` would no longer tell which `details` are present.
   */
  code: Exclude<OrchestrationCode, typeof RESULT.EXECUTOR_NOT_ATTEMPTED>;
  details: ReasonDetails;
};

type ExecutorNotAttemptedDetails = Pick<
  NextBuildAttempt,
  'slotId' | 'buildingKey' | 'currentLevel' | 'attemptedTargetLevel'
> & {
  attemptId: string;
  taskId: string;
  actionType: NextBuildAttempt['type'];
  executorOutcome: 'not-attempted';
  reasonCode: ExecutorCode;
  /** Of a failed navigation, `reason` is the navigation's own code. */
  reasonDetails: ReasonDetails;
  /**
   * A task refused before its press ends in one of these two states, so such a result cannot
   * report a completion.
   */
  lifecycleDecision: 'waiting' | 'blocked';
};

export type OrchestrationCode = (typeof RESULT)[keyof typeof RESULT];

/**
 * `as const` keeps each value as its own literal type. Without it `OrchestrationCode` would widen
 * to `string`, and the exclusion in `PlainResult` would have nothing to act on. The approval
 * refusals are spread in unchanged, so a refusal code can be returned directly as a visit code.
 */
export const BUILD_DURABLE_ORCHESTRATION_RESULT = {
  INPUT_INVALID: 'input-invalid',
  NO_TASKS: 'no-tasks',
  STORE_ERROR: 'store-error',
  UNRESOLVED_ATTEMPT_RECONCILED: 'unresolved-attempt-reconciled',
  UNRESOLVED_ATTEMPT_STILL_UNCERTAIN: 'unresolved-attempt-still-uncertain',
  OBSERVATION_FAILED: 'observation-failed',
  REVALIDATION_INVALID: 'revalidation-invalid',
  REVALIDATION_BLOCKED: 'revalidation-blocked',
  REVALIDATION_WAITING: 'revalidation-waiting',
  ALREADY_SATISFIED_FULL: 'already-satisfied-full-target-completed',
  ALREADY_SATISFIED_PARTIAL: 'already-satisfied-partial-awaiting-next-level',
  ATTEMPT_PERSIST_FAILED: 'attempt-persist-failed',
  TRANSITION_FAILED: 'transition-failed',
  EXECUTOR_NOT_ATTEMPTED: 'executor-not-attempted',
  EXECUTOR_DISPATCH_UNKNOWN: 'executor-dispatch-unknown',
  EXECUTOR_CLICK_DISPATCHED: 'executor-click-dispatched',
  OBSERVED_PENDING: 'observed-pending',
  OBSERVED_COMPLETED: 'observed-completed',
  ...TASK_APPROVAL_REFUSAL,
  RECONCILIATION_COMPLETION_FAILED: 'reconciliation-completion-failed',
  CONSTRUCTION_QUEUE_FULL: 'construction-queue-full',
  EXTERNAL_CANCELLATION_HELD: 'external-cancellation-held',
  EXTERNAL_CANCELLATION_UNCONFIRMED: 'external-cancellation-unconfirmed',
  EXTERNAL_CANCELLATION_UNDECIDED: 'external-cancellation-undecided',
  EARLIER_TASK_ON_SLOT_HELD: 'earlier-task-on-slot-held',
  LATER_TASK_ON_SLOT_HELD: 'later-task-on-slot-held',
  WAITING_FOR_TROOPS: 'waiting-for-troops',
} as const;

/**
 * The types above may name this constant before its line because `typeof` in a type is resolved by
 * the compiler and does not run.
 */
const RESULT = BUILD_DURABLE_ORCHESTRATION_RESULT;

/**
 * The parameter type leaves out the executor code, so a result of that kind has to be written out
 * with its full details.
 */
export function okResult(code: PlainResult['code'], details: ReasonDetails = {}): PlainResult {
  return { ok: true, code, details };
}

export function failResult(code: PlainResult['code'], details: ReasonDetails = {}): PlainResult {
  return { ok: false, code, details };
}
