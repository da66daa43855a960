/*
 * Stores the reasons why a task can't go on now, as a wait or a block, and builds the matching
 * answer. Plain waits run through persistWait, blocks through persistPreExecutionBlock, and stops
 * whose status may still change through persistStop. If the store refuses a move, a wait turns
 * into a failed result, while a block keeps its original failure and adds the refusal to the
 * details.
 */
import { readOr } from '../../../utils/readOr.ts';
import {
  formatMarketDeliveryWaitLine,
  resolveResourceShortfallTransition,
  type TaskStop,
} from '../decide/marketDeliveryWait.ts';
import { describeSlotHoldReason, type SlotHold } from '../decide/slotHolds.ts';
import type { ApprovalRefusal } from '../decide/taskApproval.ts';
import type { BotBuildTask } from '../tasks/botBuildTask.ts';
import type { ReasonDetails } from '../tasks/reasonLike.ts';
import type { BuildCapacityObservation } from '../village/buildCapacity.ts';
import type { EconomySnapshot } from '../village/stock.ts';
import type { Cycle } from './cycle.ts';
import type { ObservationFailure } from './freshObservation.ts';
import {
  type DurableOrchestrationResult,
  okResult,
  type PlainResult,
  BUILD_DURABLE_ORCHESTRATION_RESULT as RESULT,
} from './orchestrationResult.ts';
import { concludeWith, persistPreExecutionBlock } from './taskMoves.ts';

/** When a stop was decided, and what is known for the estimate should it be a lack of resources. */
export type StopMoment = { decidedAt: string; stockReadAt: string; capacity: EconomySnapshot['maxCapacity'] | null };

/**
 * One code serves as result code, as stored reason and as the fallback text of the answer.
 */
const BUILD_TROOP_WAIT_REASON_CODE = RESULT.WAITING_FOR_TROOPS;

export function blockUnapprovedTask(cycle: Cycle, task: BotBuildTask, refusal: ApprovalRefusal): PlainResult {
  // The refusal is used twice: its code and details become the stored reason, and the object
  // itself is the result.
  return persistPreExecutionBlock(cycle, task, { code: refusal.code, details: refusal.details }, refusal);
}

export function blockUnobservedTask(cycle: Cycle, task: BotBuildTask, failure: ObservationFailure): PlainResult {
  return persistPreExecutionBlock(cycle, task, { code: 'fresh-observation-failed', details: failure.details }, failure);
}

export function persistConstructionQueueFullWait(
  cycle: Cycle,
  task: BotBuildTask,
  { actualQueue, constructionQueueLimit, capacity }: BuildCapacityObservation,
): PlainResult {
  // These numbers are both stored and answered: with two entries and a limit of two, the reason
  // has queueCount 2 and limit 2.
  return persistWait(cycle, task, RESULT.CONSTRUCTION_QUEUE_FULL, {
    queueCount: actualQueue.count,
    limit: constructionQueueLimit.limit,
    nextUsefulBuildCheckAt: capacity.nextUsefulBuildCheckAt,
  });
}

/** Null when the army has no objection, or can't be asked. */
export function persistTroopWait(cycle: Cycle, task: BotBuildTask): PlainResult | null {
  // A failing check gives null and lets the build go on, so trouble with the army's data does not
  // stop construction.
  const answer = readOr(cycle.readTroopWait, null);
  if (!answer?.wait) return null;
  // An answer may lack its details; the wait then has an empty list and the code as its reason.
  return persistWait(cycle, task, BUILD_TROOP_WAIT_REASON_CODE, {
    buildings: answer.buildings ?? [],
    reason: answer.reason ?? BUILD_TROOP_WAIT_REASON_CODE,
  });
}

export function persistSlotHoldWait(
  cycle: Cycle,
  task: BotBuildTask,
  slotHold: SlotHold,
  resultDetails: ReasonDetails = {},
): PlainResult {
  const code = slotHold.position === 'later' ? RESULT.LATER_TASK_ON_SLOT_HELD : RESULT.EARLIER_TASK_ON_SLOT_HELD;
  // The extra details, such as the outcome of a confirming read, go into the answer alone. The
  // stored reason keeps just what describes the hold.
  return persistWait(cycle, task, code, describeSlotHoldReason(slotHold, task).details, resultDetails);
}

/** Lets a task wait or blocks it; for a lack of resources it always waits, on a delivery if one is under way. */
export function persistStop(
  cycle: Cycle,
  task: BotBuildTask,
  stop: TaskStop & StopMoment,
  toResult: (decided: TaskStop) => DurableOrchestrationResult,
): DurableOrchestrationResult {
  const productionPerHour = cycle.readRunProduction();
  // The delivery is split off, so that what remains is exactly the transition to store.
  const { marketDelivery, ...decided } = resolveResourceShortfallTransition({
    to: stop.to,
    reason: stop.reason,
    getMarketDeliveries: cycle.getMarketDeliveries,
    villageId: cycle.scope.villageId,
    taskId: task.id,
    nowMs: Date.parse(stop.decidedAt),
    resourceEta: productionPerHour && { productionPerHour, capacity: stop.capacity, observedAt: stop.stockReadAt },
  });
  // The result is built from the decided status and not the requested one, so that answer and
  // stored task agree. A refused move replaces it with a failure.
  const result = concludeWith(cycle, task, decided, toResult(decided));
  // Logged after the store accepted the wait, so that no delivery wait is announced for a task
  // that did not move.
  if (result.ok && marketDelivery) cycle.log(formatMarketDeliveryWaitLine(task.id, marketDelivery));
  return result;
}

function persistWait(
  cycle: Cycle,
  task: BotBuildTask,
  code: PlainResult['code'],
  details: ReasonDetails,
  resultDetails: ReasonDetails = {},
): PlainResult {
  // The extra details are spread last and win over a detail of the same name, in the answer but
  // not in the stored reason.
  const result = okResult(code, { taskId: task.id, ...details, ...resultDetails });
  return concludeWith(cycle, task, { to: 'waiting', reason: { code, details } }, result);
}
