import type { BotBuildTask } from '../tasks/botBuildTask.ts';
import { isBotBuildTaskActive } from '../tasks/botBuildTaskBuckets.ts';
import type { BuildCapacityObservation } from '../village/buildCapacity.ts';
import {
  classifyStrictLookAheadRevalidation,
  type FreeQueueLane,
  isStrictHeadWaitingOnItsOwnConstruction,
  type LookAheadClassification,
  STRICT_LOOK_AHEAD_REFUSAL as REFUSAL,
  readFreeQueueLane,
  readStrictLookAheadTask,
  screenStrictLookAheadTask,
  sharesSlots,
} from './buildStrictLookAhead.ts';
import { formatLogValue } from './decisionLine.ts';
import { decideTaskExternalCancellation } from './externalCancellation.ts';
import { readEffectiveSlotId, revalidateGuarded, type SlotContext } from './revalidation/effectiveSlotGuard.ts';
import { revalidateBuildExecution } from './revalidation/revalidateBuildExecution.ts';
import type { RevalidationResult } from './revalidation/revalidationResult.ts';
import { findAnyTaskHoldingSlots, isTaskAwaitingCancellationCheck, type SlotHold } from './slotHolds.ts';
import type { ApprovedQueue } from './taskApproval.ts';
import {
  explainCancellationUnreadViewNeed,
  explainRevalidationUnreadViewNeed,
  type UnreadViewNeed,
} from './unreadViewNeed.ts';
import { isTaskOnObservedViews, type VillageRead } from './villageRead.ts';

export type StrictLookAheadEvaluation = LookAheadClassification & {
  lane: FreeQueueLane;
  next: BotBuildTask | null;
  /** Null unless the task got as far as being judged. */
  revalidation: RevalidationResult | null;
};

/** The head of a queue on one read, with the room that the game's queue has. */
export type StrictHead = {
  queue: ApprovedQueue;
  head: BotBuildTask;
  read: VillageRead;
  capacity: BuildCapacityObservation;
};

/** Strict order checks no task behind its head, so a construction that nobody has looked at since holds its slot too. */
export function findStrictSlotHold(
  { tasks, taskMeta }: SlotContext,
  task: BotBuildTask,
  holdingOverrides?: ReadonlyMap<string, boolean>,
): SlotHold | null {
  return findAnyTaskHoldingSlots({
    orderedTasks: tasks,
    taskMetaById: taskMeta,
    task,
    holdingOverrides,
    includeUncheckedPending: true,
  });
}

/** Whether the task after the head may take a free lane; null unless the head only waits for its own construction. */
export function evaluateStrictLookAhead(
  subject: StrictHead,
  headRevalidation: RevalidationResult,
): StrictLookAheadEvaluation | null {
  const { queue, head, read } = subject;
  if (!isStrictHeadWaitingOnItsOwnConstruction(head, headRevalidation)) return null;
  const { lane, next, refusal } = screenStrictLookAhead(subject, headRevalidation);
  const refused = { lane, next, revalidation: null, doable: false, mayBecomeDoable: false, pendingSlotIds: [] };
  if (refusal || !next) return { ...refused, reason: refusal };
  if (!isTaskOnObservedViews(next, read)) return { ...refused, reason: REFUSAL.VIEW_NOT_READ, mayBecomeDoable: true };

  const taskMeta = queue.taskMeta[next.id];
  const detected = decideTaskExternalCancellation(taskMeta, read);
  const isSettled =
    detected?.decision === 'level-raised' || (detected?.decision === 'entry-present' && !detected.pendingMarker);
  if ((detected || isTaskAwaitingCancellationCheck(next, taskMeta)) && !isSettled) {
    return { ...refused, reason: `${REFUSAL.CANCELLATION_CHECK_PENDING}:${formatLogValue(detected?.decision)}` };
  }
  const revalidation = revalidateGuarded(next, read, queue);
  return { lane, next, revalidation, ...classifyStrictLookAheadRevalidation(revalidation) };
}

/** None while the next task may become doable: then no construction's end is worth waiting for. */
export function resolveStrictLookAheadDeadlineSlotIds(
  lookAhead: StrictLookAheadEvaluation,
  headSlotIds: readonly number[],
): number[] {
  return lookAhead.mayBecomeDoable ? [] : [...new Set([...headSlotIds, ...lookAhead.pendingSlotIds])];
}

/** Only for what strict order decides in one visit: the head, the tasks on its slots, and the one after it. */
export function explainStrictUnreadViewNeed(subject: StrictHead): UnreadViewNeed | null {
  const { queue, head, read } = subject;
  for (const task of queue.tasks) {
    const taskMeta = queue.taskMeta[task.id];
    const isConcerned = task.id === head.id || sharesSlots(head, task);
    if (!isConcerned || task.lifecycle.status === 'held' || !isTaskAwaitingCancellationCheck(task, taskMeta)) continue;
    const need = explainCancellationUnreadViewNeed(task, decideTaskExternalCancellation(taskMeta, read), read);
    if (need) return need;
  }

  const revalidation = revalidateBuildExecution(head, read);
  if (!isStrictHeadWaitingOnItsOwnConstruction(head, revalidation)) {
    return explainRevalidationUnreadViewNeed(head, revalidation, read);
  }
  const { next, refusal } = screenStrictLookAhead(subject, revalidation);
  if (refusal || !next || isTaskOnObservedViews(next, read)) return null;
  return { reason: 'look-ahead-task-on-unread-view', taskId: next.id, entries: [] };
}

function screenStrictLookAhead({ queue, head, capacity }: StrictHead, headRevalidation: RevalidationResult) {
  const lane = readFreeQueueLane(capacity);
  const next = readStrictLookAheadTask(queue.tasks.filter(isBotBuildTaskActive), head);
  const refusal =
    lane.refusal ??
    screenStrictLookAheadTask({
      head,
      next,
      approvalOk: next !== null && queue.resolveTaskApprovalBinding(next).ok,
      slotHeld: next !== null && findStrictSlotHold(queue, next) !== null,
      headEffectiveSlotId: readEffectiveSlotId(headRevalidation),
    });
  return { lane, next, refusal };
}
