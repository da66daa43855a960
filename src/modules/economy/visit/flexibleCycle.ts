/*
 * Runs one visit of a village's queue in flexible order, where a later task may go ahead of the
 * head. The queue is first narrowed to the lane still open, then the village is read once for all
 * active tasks, cancellations are checked and written, and only then is the walk evaluated and a
 * target chosen. What is found about the other tasks is written before the target is handled,
 * since handling the target ends the visit's result. When no task can be chosen, the head of the
 * walk becomes the target, so that its reason for waiting is stored.
 */
import {
  explainUnselectedWalkEntry,
  BUILD_TASK_SELECTION_RULE as RULE,
  resolveFlexibleDeadlineSlotIds,
  selectFlexibleTask,
} from '../decide/buildTaskSelectionPolicy.ts';
import { isMarketDeliveryWait } from '../decide/marketDeliveryWait.ts';
import { resolveActionViews, resolveClickView } from '../decide/observationViews.ts';
import { describeFlexibleResourceTiming } from '../decide/resourceTiming.ts';
import { isResourceShortfallRevalidation } from '../decide/revalidation/revalidationResult.ts';
import {
  type BuildTaskWalkEntry,
  evaluateWalk,
  explainFlexibleUnreadViewNeed,
  isWalkWaitingOnUnattributedQueue,
  previewWalkTask,
  type WalkStanding,
} from '../decide/taskWalk.ts';
import type { VillageRead } from '../decide/villageRead.ts';
import type { BotBuildTask } from '../tasks/botBuildTask.ts';
import { isBotBuildTaskActive } from '../tasks/botBuildTaskBuckets.ts';
import {
  applyExternalCancellationDecision,
  concludeCancellation,
  noteExternalDestruction,
} from './cancellationWrites.ts';
import { type QueueCycle, readCapacity, toVillageRead, type WalkSummary } from './cycle.ts';
import { logFinalDecision, logPrecheck, selectTask } from './decisionLines.ts';
import { observeVillageForDecisions } from './freshObservation.ts';
import {
  type DurableOrchestrationResult,
  failResult,
  okResult,
  type PlainResult,
  BUILD_DURABLE_ORCHESTRATION_RESULT as RESULT,
} from './orchestrationResult.ts';
import { handleRevalidationDecision, handleWaitingOrBlocked } from './revalidationDecision.ts';
import { completeUnselectedSatisfiedEntries } from './satisfiedTasks.ts';
import { blockUnapprovedTask, blockUnobservedTask, persistSlotHoldWait } from './taskWaits.ts';

/** By task id, what its cancellation check ended with. */
type CheckResults = ReadonlyMap<string, PlainResult>;

/**
 * Given to a task whose cancellation result could not be stored, in place of the standing found by
 * the preview.
 */
const HOLD_NOT_STORED: WalkStanding = { state: 'awaiting-read', skipReason: 'hold-persist-failed' };

/** Judges every active task on one read and works on the first that can be done; with none, on the head. */
export async function runFlexibleTaskCycle(
  begun: QueueCycle,
  first: BotBuildTask,
): Promise<DurableOrchestrationResult> {
  // Everything below uses the narrowed queue, including the counts that are logged. The task
  // passed in serves as head only if no active task is left in it.
  const cycle = leaveOutTakenLane(begun);
  const { queue } = cycle;
  const tasks = queue.tasks.filter(isBotBuildTaskActive);
  const [head = first] = tasks;
  const headApproval = queue.resolveTaskApprovalBinding(head);
  const unapproved = tasks.flatMap((task) => {
    const approval = queue.resolveTaskApprovalBinding(task);
    return approval.ok ? [] : { taskId: task.id, reason: approval.code };
  });
  // With no approved task at all there is nothing to read the page for. One approved task anywhere
  // is enough to go on, even when the head itself is not approved.
  if (!headApproval.ok && unapproved.length === tasks.length) {
    // Every task is in the unapproved list here, in queue order, so its first entry is the head,
    // and slice(1) leaves just the others.
    selectWalkedTask(cycle, head, { checked: tasks.length, rule: RULE.NO_SAFE_HEAD, skipped: unapproved.slice(1) });
    return blockUnapprovedTask(cycle, head, headApproval);
  }

  // The views are picked for the head alone. Whether the other view is needed as well is asked
  // with the whole queue, because a later task may depend on it.
  const observed = await observeVillageForDecisions(cycle, {
    views: resolveActionViews(head.action),
    finalView: resolveClickView(head.action.type),
    explainUnreadViewNeed: (observation) => explainFlexibleUnreadViewNeed(queue, toVillageRead(cycle, observation)),
  });
  if (observed.ok) return walkQueue(cycle, tasks, toVillageRead(cycle, observed.observation));
  selectWalkedTask(cycle, head, { checked: 0, rule: RULE.NO_SAFE_HEAD, skipped: [] });
  // The failed read is blamed only on an approved head; for an unapproved one the missing approval
  // is the reason that gets stored.
  return headApproval.ok ? blockUnobservedTask(cycle, head, observed) : blockUnapprovedTask(cycle, head, headApproval);
}

/**
 * Reports the selection before it is logged. The count covers the active tasks of the cycle's
 * queue, so a caller must pass the narrowed cycle if the taken lane is not to be counted.
 */
export function selectWalkedTask(cycle: QueueCycle, task: BotBuildTask, walk: WalkSummary): void {
  const candidates = cycle.queue.tasks.filter(isBotBuildTaskActive).length;
  cycle.onTaskSelection({ candidates, selectedTaskId: task.id, orderMode: 'flexible', walk });
  selectTask(cycle, task);
}

/** The tasks of one lane share no slot with those of the other, so the walk needs none of them. */
function leaveOutTakenLane(cycle: QueueCycle): QueueCycle {
  // A task's lane is the view in which its action is clicked. The cycle is copied with a new queue
  // object, so the caller's queue keeps all its tasks.
  const { queue, takenLane } = cycle;
  const tasks = queue.tasks.filter(({ action }) => resolveClickView(action.type) !== takenLane);
  return { ...cycle, queue: { ...queue, tasks } };
}

async function walkQueue(
  cycle: QueueCycle,
  tasks: readonly BotBuildTask[],
  read: VillageRead,
): Promise<DurableOrchestrationResult> {
  const { walk, checkResults } = detectAndEvaluate(cycle, tasks, read);
  const [head] = walk;
  if (!head) return okResult(RESULT.NO_TASKS);
  const { entry: chosen, rule } = selectFlexibleTask(walk);
  // Without a chosen task the head is the target. The others are told apart by object identity,
  // which works because both come from this same walk.
  const target = chosen ?? head;
  const others = walk.filter((entry) => entry !== target);
  // The wait on an unattributed queue entry is reported only when nothing was chosen; a chosen
  // task shows that the walk could go on.
  const capacity = readCapacity(cycle, read, {
    blockedSlotIds: resolveFlexibleDeadlineSlotIds(walk),
    unattributedQueueWait: !chosen && isWalkWaitingOnUnattributedQueue(walk),
  });

  const skipped = others.map((entry) => ({ taskId: entry.task.id, reason: explainUnselectedWalkEntry(entry) }));
  selectWalkedTask(cycle, target.task, { checked: walk.length, rule, skipped });
  cycle.selection.resourceTiming = describeFlexibleResourceTiming({
    walkEntries: walk,
    production: cycle.readRunProduction(),
    observation: read.observation,
  });
  // A held task other than the target is not handled further down, so its outcome is logged here.
  // The target's own result is returned instead.
  for (const { task, state } of others) {
    const result = checkResults.get(task.id);
    if (state === 'held' && result) logFinalDecision(cycle, task.id, result);
  }
  noteExternalDestruction(cycle, target.detected);
  completeUnselectedSatisfiedEntries(cycle, walk, read);
  if (target !== head) refreshUnselectedMarketDeliveryWait(cycle, head, read);

  const { task, revalidation } = target;
  // A target without a revalidation was stopped before it could be judged, so it skips the
  // precheck and goes to the handler for its standing. The capacity is still passed on with the
  // result.
  if (!revalidation) return { ...persistUnjudgedHead(cycle, target, checkResults), capacity };
  const judged = { task, read, revalidation, capacity };
  logPrecheck(cycle, judged);
  return handleRevalidationDecision(cycle, judged);
}

/** Every task's construction is checked, and what that finds is written, before any task is judged. */
function detectAndEvaluate(cycle: QueueCycle, tasks: readonly BotBuildTask[], read: VillageRead) {
  // All previews and writes finish before evaluateWalk runs. Judging inside the loop would let an
  // early task be weighed before the checks of later ones were done.
  const checkResults = new Map<string, PlainResult>();
  const candidates = tasks.map((task) => {
    const candidate = previewWalkTask(task, cycle.queue, read);
    const result = applyExternalCancellationDecision(cycle, task, candidate.detected);
    if (result) checkResults.set(task.id, result);
    // Only an explicit ok of false replaces the standing. A task with no check result keeps its
    // preview as it was.
    return result?.ok === false ? { ...candidate, standing: HOLD_NOT_STORED } : candidate;
  });
  return { walk: evaluateWalk(candidates, cycle.queue, read), checkResults };
}

function persistUnjudgedHead(cycle: QueueCycle, head: BuildTaskWalkEntry, checkResults: CheckResults): PlainResult {
  const { task, detected, approval, slotHold } = head;
  const checked = checkResults.get(task.id);
  // The order decides which reason is stored when several apply: a checked cancellation first,
  // then missing approval, then a slot hold. What is left is reported as a failed observation with
  // the walk's own skip reason.
  if (detected && checked) return concludeCancellation(cycle, task, detected, checked);
  if (!approval.ok) return blockUnapprovedTask(cycle, task, approval);
  if (slotHold) return persistSlotHoldWait(cycle, task, slotHold);
  return failResult(RESULT.OBSERVATION_FAILED, { reason: head.skipReason });
}

/** A head whose delivery has come and was not enough must ask the market again, also while others go first. */
function refreshUnselectedMarketDeliveryWait(cycle: QueueCycle, head: BuildTaskWalkEntry, read: VillageRead): void {
  const { task, revalidation } = head;
  // All three conditions are needed: the head was judged, it was waiting for a delivery, and the
  // fresh judgement still finds resources short. The caller runs this only when the head is not
  // the target, which would otherwise be handled twice.
  if (revalidation && isMarketDeliveryWait(task) && isResourceShortfallRevalidation(revalidation)) {
    handleWaitingOrBlocked(cycle, task, revalidation, read);
  }
}
