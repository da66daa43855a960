/*
 * Runs one visit in strict order for the head of the queue. After the approval and slot-hold
 * checks it observes the village, and that single read serves the cancellation checks, the
 * completion of satisfied tasks and the head's decision. A stop from a cancellation check ends the
 * work on the head; otherwise the head is revalidated and decided. If it then only waits and the
 * look-ahead allows it, the next task becomes the selected one and is decided with the same read.
 * The cycle's selection is shared state, so the head must be logged before it is switched.
 */
import { collectRevalidationBlockedSlotIds, formatStrictLookAheadLine } from '../decide/buildStrictLookAhead.ts';
import {
  type CancellationDetection,
  decideTaskExternalCancellation,
  isUnattributedQueueDetection,
  STILL_HOLDING_AFTER_CONFIRMING_READ,
} from '../decide/externalCancellation.ts';
import { resolveActionViews, resolveClickView } from '../decide/observationViews.ts';
import { describeStrictResourceTiming } from '../decide/resourceTiming.ts';
import { revalidateGuarded } from '../decide/revalidation/effectiveSlotGuard.ts';
import { isUnattributedQueueRevalidation } from '../decide/revalidation/revalidationResult.ts';
import {
  evaluateStrictLookAhead,
  explainStrictUnreadViewNeed,
  findStrictSlotHold,
  resolveStrictLookAheadDeadlineSlotIds,
} from '../decide/strictOrder.ts';
import type { VillageRead } from '../decide/villageRead.ts';
import type { BotBuildTask } from '../tasks/botBuildTask.ts';
import {
  applyExternalCancellationDecision,
  concludeCancellation,
  noteExternalDestruction,
} from './cancellationWrites.ts';
import { type QueueCycle, readCapacity, toVillageRead } from './cycle.ts';
import { logFinalDecision, logPrecheck, selectTask } from './decisionLines.ts';
import { type ObservationResult, observeVillageForDecisions } from './freshObservation.ts';
import {
  type DurableOrchestrationResult,
  type PlainResult,
  BUILD_DURABLE_ORCHESTRATION_RESULT as RESULT,
} from './orchestrationResult.ts';
import { handleRevalidationDecision } from './revalidationDecision.ts';
import { completeStrictSatisfiedTasks } from './satisfiedTasks.ts';
import { blockUnapprovedTask, blockUnobservedTask, persistSlotHoldWait } from './taskWaits.ts';

/** A cancellation check has ended the visit for the head. */
type Stop = { result: PlainResult; detected: CancellationDetection | null };

/** Works on the head alone, but for one case: while it only waits for itself, the next task may take a free lane. */
export async function runStrictTaskCycle(cycle: QueueCycle, head: BotBuildTask): Promise<DurableOrchestrationResult> {
  const approval = cycle.queue.resolveTaskApprovalBinding(head);
  if (!approval.ok) return blockUnapprovedTask(cycle, head, approval);

  const slotHold = findStrictSlotHold(cycle.queue, head);
  // A holder that is itself held is not checked for cancellation, so reading the page could not
  // free the slot. The wait is stored without it.
  if (slotHold && findTask(cycle, slotHold.holderTaskId)?.lifecycle.status === 'held') {
    return persistSlotHoldWait(cycle, head, slotHold);
  }
  const observed = await observeStrictTask(cycle, head);
  if (!observed.ok) {
    // With a slot hold the head waits and the code of the failed read goes into the answer.
    // Without one, the failed read is itself the reason to block the head.
    return slotHold
      ? persistSlotHoldWait(cycle, head, slotHold, { confirmingRead: observed.code })
      : blockUnobservedTask(cycle, head, observed);
  }

  const read = toVillageRead(cycle, observed.observation);
  // The holders come first. The head's own cancellation is looked at only once no holder stops it.
  const stop = resolveStrictSlotHolds(cycle, head, read) ?? handleExternalCancellation(cycle, head, read);
  if (!stop) return decideHead(cycle, head, read);
  // The stop concerns the head; other tasks that this read proves complete are still closed.
  completeStrictSatisfiedTasks(cycle, read);
  // The capacity is added just for a queue entry that can't be attributed, as that wait changes
  // how the capacity is read.
  if (!isUnattributedQueueDetection(stop.detected)) return stop.result;
  return { ...stop.result, capacity: readCapacity(cycle, read, { unattributedQueueWait: true }) };
}

function observeStrictTask(cycle: QueueCycle, head: BotBuildTask): Promise<ObservationResult> {
  return observeVillageForDecisions(cycle, {
    views: resolveActionViews(head.action),
    finalView: resolveClickView(head.action.type),
    explainUnreadViewNeed(observation) {
      const read = toVillageRead(cycle, observation);
      return explainStrictUnreadViewNeed({ queue: cycle.queue, head, read, capacity: readCapacity(cycle, read) });
    },
  });
}

/** Checks every task that may hold a slot of the head, or the head would order a cancelled level again or wait for ever. */
function resolveStrictSlotHolds(cycle: QueueCycle, head: BotBuildTask, read: VillageRead): Stop | null {
  // Holders checked and found not to hold any more are entered as false. The loop relies on
  // findStrictSlotHold passing over them, or it would meet the same holder again.
  const cleared = new Map<string, boolean>();
  for (;;) {
    const slotHold = findStrictSlotHold(cycle.queue, head, cleared);
    const holder = slotHold && findTask(cycle, slotHold.holderTaskId);
    // A holder that is no longer in the queue counts as no hold.
    if (!slotHold || !holder) return null;
    if (holder.lifecycle.status === 'held')
      return { result: persistSlotHoldWait(cycle, head, slotHold), detected: null };

    const detected = decideTaskExternalCancellation(cycle.queue.taskMeta[holder.id], read);
    const applied = applyExternalCancellationDecision(cycle, holder, detected);
    // The function answers for the head, so a holder put on hold gets its log line here.
    if (applied?.code === RESULT.EXTERNAL_CANCELLATION_HELD) logFinalDecision(cycle, holder.id, applied);
    // A missing detection, or one outside this set, clears the holder, and the search goes on to
    // the next.
    if (detected && STILL_HOLDING_AFTER_CONFIRMING_READ.has(detected.decision)) {
      const { unclearQueueEntries } = detected.facts;
      const details = {
        confirmingRead: detected.decision,
        ...(unclearQueueEntries.length > 0 && { unclearQueueEntries }),
      };
      return { result: persistSlotHoldWait(cycle, head, slotHold, details), detected };
    }
    // With two holders A and B, a cleared A leads to a second pass that can find B; when that is
    // cleared too, the third finds none and returns null.
    cleared.set(holder.id, false);
  }
}

function handleExternalCancellation(cycle: QueueCycle, head: BotBuildTask, read: VillageRead): Stop | null {
  const detected = decideTaskExternalCancellation(cycle.queue.taskMeta[head.id], read);
  const result = applyExternalCancellationDecision(cycle, head, detected);
  // Runs before the return, so a destruction is noted even when the head is not stopped.
  noteExternalDestruction(cycle, detected);
  // Null, and so no stop, unless there is both a detection and a result from applying it.
  return detected && result && { result: concludeCancellation(cycle, head, detected, result), detected };
}

async function decideHead(
  cycle: QueueCycle,
  head: BotBuildTask,
  read: VillageRead,
): Promise<DurableOrchestrationResult> {
  const { queue } = cycle;
  const revalidation = revalidateGuarded(head, read, queue);
  const headSlotIds = collectRevalidationBlockedSlotIds(revalidation);
  const lookAhead = evaluateStrictLookAhead({ queue, head, read, capacity: readCapacity(cycle, read) }, revalidation);
  // Read a second time because the look-ahead needed a capacity first, and its outcome decides
  // which slots count as blocked here. Without a look-ahead these are the head's own.
  const capacity = readCapacity(cycle, read, {
    blockedSlotIds: lookAhead ? resolveStrictLookAheadDeadlineSlotIds(lookAhead, headSlotIds) : headSlotIds,
    unattributedQueueWait: isUnattributedQueueRevalidation(revalidation),
  });
  cycle.selection.resourceTiming = describeStrictResourceTiming({
    head,
    headRevalidation: revalidation,
    lookAhead,
    production: cycle.readRunProduction(),
    observation: read.observation,
  });

  const judged = { task: head, read, revalidation, capacity };
  logPrecheck(cycle, judged);
  // Has to come before the decision below, which may press and so make this read out of date.
  completeStrictSatisfiedTasks(cycle, read);
  const result = await handleRevalidationDecision(cycle, judged);
  if (!lookAhead) return result;

  const { next, lane } = lookAhead;
  // Means that the next task may be tried, not that a click was made: it can still end in a troop
  // wait. The head must have been stored as waiting; a blocked head or a refused move keeps the
  // next task untouched.
  const pressed = lookAhead.doable && result.code === RESULT.REVALIDATION_WAITING;
  // When the look-ahead has no objection of its own, the head's result code explains why the next
  // task was not tried.
  const reason = pressed ? null : (lookAhead.reason ?? result.code);
  const line = { headTaskId: head.id, nextTaskId: next?.id ?? null, pressed, reason, lane };
  cycle.log(formatStrictLookAheadLine(cycle.scope.villageId, line));
  if (!pressed || !next || !lookAhead.revalidation) return result;

  // Logged while the head is still selected, since the return value below belongs to the next
  // task.
  logFinalDecision(cycle, head.id, result, cycle.selection.externalDestruction);
  // Already logged with the head; left in place it would be reported for the next task too.
  cycle.selection.externalDestruction = undefined;
  selectTask(cycle, next);
  // The next task brings its own revalidation but shares the head's read and capacity, as nothing
  // was pressed in between.
  const judgedNext = { ...judged, task: next, revalidation: lookAhead.revalidation };
  logPrecheck(cycle, judgedNext);
  return handleRevalidationDecision(cycle, judgedNext);
}

function findTask({ queue }: QueueCycle, taskId: string): BotBuildTask | undefined {
  return queue.tasks.find(({ id }) => id === taskId);
}
