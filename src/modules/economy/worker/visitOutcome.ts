import {
  canStoredHeadQueueItsNextLevel,
  isStoredTaskWaitingOnItsOwnConstruction,
  STRICT_LOOK_AHEAD_REFUSAL as LOOK_AHEAD_REFUSAL,
  screenStrictLookAheadTask,
} from '../decide/buildStrictLookAhead.ts';
import { isBlockedOnGamePage } from '../decide/gamePageBlock.ts';
import { resolveBuildingKeyView, resolveClickView } from '../decide/observationViews.ts';
import type { DurableBuildHeadPreview } from '../decide/passive/headPreview.ts';
import { type ExecutorCode, BUILD_EXACT_EXECUTOR_CODE as REFUSAL } from '../executor/executorCodes.ts';
import { type BuildCapacityObservation, createBuildCapacityObservation } from '../village/buildCapacity.ts';
import type { VillageView } from '../village/buildingSnapshot.ts';
import {
  type DurableOrchestrationResult,
  type OrchestrationCode,
  BUILD_DURABLE_ORCHESTRATION_RESULT as RESULT,
} from '../visit/orchestrationResult.ts';

/** One call of the orchestration, with the game's queue and the stored tasks as it has left them. */
export type VisitStep = {
  result: DurableOrchestrationResult;
  capacity: BuildCapacityObservation | null;
  preview: DurableBuildHeadPreview | null;
  /** What the step before it has found taken, so that this one worked for the other lane. */
  takenLane: VillageView | null;
};

const PROGRESS: readonly OrchestrationCode[] = [
  RESULT.OBSERVED_PENDING,
  RESULT.OBSERVED_COMPLETED,
  RESULT.ALREADY_SATISFIED_FULL,
  RESULT.ALREADY_SATISFIED_PARTIAL,
  RESULT.UNRESOLVED_ATTEMPT_RECONCILED,
  RESULT.EXTERNAL_CANCELLATION_HELD,
];

/** A second look may settle these. */
const TRANSIENT: readonly OrchestrationCode[] = [
  RESULT.STORE_ERROR,
  RESULT.OBSERVATION_FAILED,
  RESULT.REVALIDATION_INVALID,
  RESULT.ATTEMPT_PERSIST_FAILED,
  RESULT.EXECUTOR_CLICK_DISPATCHED,
  RESULT.EXECUTOR_DISPATCH_UNKNOWN,
  RESULT.UNRESOLVED_ATTEMPT_STILL_UNCERTAIN,
  RESULT.EXTERNAL_CANCELLATION_UNCONFIRMED,
];

/** These last until a construction ends, however often one looks. */
const REFUSALS_FOR_A_CONSTRUCTION: readonly ExecutorCode[] = [
  REFUSAL.QUEUE_FULL,
  REFUSAL.CONSTRUCTION_QUEUE_CAPACITY_UNAVAILABLE,
  REFUSAL.PENDING_CONSTRUCTION_AT_SLOT,
  REFUSAL.CONSTRUCTION_OPTION_PREREQUISITES_PENDING,
];

export function hasProgressed({ code }: DurableOrchestrationResult): boolean {
  return PROGRESS.includes(code);
}

export function isRefusedForAConstruction(result: DurableOrchestrationResult): boolean {
  if (result.code !== RESULT.EXECUTOR_NOT_ATTEMPTED) return false;
  return REFUSALS_FOR_A_CONSTRUCTION.includes(result.details.reasonCode);
}

/** What went wrong, when it may be gone in a minute. */
export function describeTransientFailure(result: DurableOrchestrationResult): string | null {
  if (result.code !== RESULT.EXECUTOR_NOT_ATTEMPTED) {
    const isUnconfirmed = result.details.confirmingRead === 'unconfirmed';
    const isUnread = result.details.confirmingRead === RESULT.OBSERVATION_FAILED;
    return TRANSIENT.includes(result.code) || isUnconfirmed || isUnread ? result.code : null;
  }
  const { lifecycleDecision, reasonCode, reasonDetails, taskId } = result.details;
  if (lifecycleDecision !== 'waiting' || isRefusedForAConstruction(result)) return null;
  const code = reasonCode === REFUSAL.NAVIGATION_FAILED ? (reasonDetails.reason ?? reasonCode) : reasonCode;
  return `${code} task=${taskId}`;
}

/** A result tells the queue as it was before its press; this is the queue that the press has left. */
export function readCapacityAfter(
  { capacity, afterDispatch }: DurableOrchestrationResult,
  { nowIso, settlingMarginMs }: { nowIso: string; settlingMarginMs: number },
): BuildCapacityObservation | null {
  if (!capacity || !afterDispatch) return capacity ?? null;
  const { actualQueue } = afterDispatch;
  const observedAt = actualQueue?.observedAt ?? nowIso;
  return createBuildCapacityObservation({ ...capacity, actualQueue, observedAt, settlingMarginMs });
}

/** Whether a task that might go on could not be judged. In strict order that is only ever the one after the head. */
export function hasUnjudgedTask({ resourceTiming }: DurableOrchestrationResult): boolean {
  if (!resourceTiming) return false;
  const { complete, deciders } = resourceTiming;
  return (
    !complete || deciders.some((decider) => 'code' in decider && decider.code === LOOK_AHEAD_REFUSAL.VIEW_NOT_READ)
  );
}

/** Whether an order may follow before a construction ends, once the visit is over; also where nobody could tell. */
export function mayOrderSoon({ result, capacity }: VisitStep): boolean {
  const isRoomKnown = capacity?.constructionQueueLimit.limit && capacity.actualQueue.count !== null;
  if (!isRoomKnown || describeTransientFailure(result) !== null || hasUnjudgedTask(result)) return true;
  // A press ends the visit only where nothing can follow it.
  if (result.code === RESULT.OBSERVED_PENDING) return false;
  const { deciders } = result.resourceTiming ?? {};
  return deciders?.some(({ kind }) => kind === 'ready' || kind === 'resource') ?? true;
}

/** Why the visit ends after this step; null when it goes on. */
export function explainVisitEnd(step: VisitStep): string | null {
  const { result, capacity, preview, takenLane } = step;
  if (!preview) return 'no-tasks';
  if (!hasProgressed(result)) return canPassRefusedTask(step) || findTakenLane(step) ? null : result.code;
  if (result.code !== RESULT.OBSERVED_PENDING) return null;

  const count = capacity?.actualQueue.count ?? null;
  if (count === null) return 'queue-unread';
  // Romans have no proven limit: only the building's page can tell that their lanes are taken.
  if (takenLane || count >= (capacity?.constructionQueueLimit.limit ?? Infinity)) return 'queue-full';

  const { orderMode, head, candidates } = preview;
  if (orderMode === 'flexible' || !isStoredTaskWaitingOnItsOwnConstruction(head.task)) return null;
  if (canStoredHeadQueueItsNextLevel(head.task, head.queuedTargetLevel)) return null;
  const { task: next = null, approvalOk = false, slotHeld = false } = candidates[1] ?? {};
  const refusal = screenStrictLookAheadTask({ head: head.task, next, approvalOk, slotHeld });
  return refusal && `strict-head-waits look-ahead=${refusal}`;
}

/** In flexible order, the lane whose page has just refused an order, while the other of a Roman village stands idle. */
export function findTakenLane({ result, capacity, preview }: VisitStep): VillageView | null {
  if (result.code !== RESULT.EXECUTOR_NOT_ATTEMPTED || preview?.orderMode !== 'flexible') return null;
  if (result.details.reasonCode !== REFUSAL.CONSTRUCTION_QUEUE_CAPACITY_UNAVAILABLE) return null;
  const lane = resolveClickView(result.details.actionType);
  const isOtherFree = capacity?.actualQueue.entries.every(
    ({ observedBuildingKey }) => resolveBuildingKeyView(observedBuildingKey) === lane,
  );
  const hasOtherWork = preview.candidates.some(({ task }) => resolveClickView(task.action.type) !== lane);
  return isOtherFree && hasOtherWork ? lane : null;
}

/** In flexible order, a task that its page has just blocked makes way for one that is ready. */
function canPassRefusedTask({ result, preview }: VisitStep): boolean {
  if (result.code !== RESULT.EXECUTOR_NOT_ATTEMPTED || result.details.lifecycleDecision !== 'blocked') return false;
  const isReady = (id: string) =>
    result.resourceTiming?.deciders.some(({ taskId, kind }) => taskId === id && kind === 'ready');
  return (
    preview?.orderMode === 'flexible' &&
    preview.candidates.some(({ task }) => isReady(task.id) && !isBlockedOnGamePage(task))
  );
}
