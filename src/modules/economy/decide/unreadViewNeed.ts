/*
 * Turns a judgement that stalled on a queue entry without a certain slot into a need for the
 * village view not yet read. Both explaining functions first make sure that such an entry is the
 * cause, then collect the entries the unread view could match, and leave it to needOf to drop a
 * need without entries.
 */
import type { BotBuildTask } from '../tasks/botBuildTask.ts';
import { findUnclearQueueEntriesBlockingAction } from '../village/buildUnclearQueueEntries.ts';
import type { UnclearQueueEntry } from '../village/reconciledBuildState.ts';
import { type CancellationDetection, isUnattributedQueueDetection } from './externalCancellation.ts';
import { canUnreadViewCompleteRead, canUnreadViewResolveBlocking } from './observationViews.ts';
import { isUnattributedQueueRevalidation, type RevalidationResult } from './revalidation/revalidationResult.ts';
import type { ReconciledRead } from './villageRead.ts';

/** Why a visit spends one more page load on the view it has not read. */
export type UnreadViewNeed = {
  reason:
    | 'task-on-unread-view'
    | 'look-ahead-task-on-unread-view'
    | 'cancellation-needs-complete-read'
    | 'queue-entry-concerns-task'
    | 'queue-entry-concerns-attempt'
    | 'earlier-task-satisfaction-needs-complete-read';
  taskId: string | null;
  /** The entries of the game's queue that only that view can match. */
  entries: readonly UnclearQueueEntry[];
};

/** There is no need where the other view could match nothing. */
export function needOf(
  reason: UnreadViewNeed['reason'],
  taskId: string | null,
  entries: readonly UnclearQueueEntry[],
): UnreadViewNeed | null {
  return entries.length > 0 ? { reason, taskId, entries } : null;
}

export function explainCancellationUnreadViewNeed(
  task: BotBuildTask,
  detected: CancellationDetection | null,
  { reconciled, observation }: ReconciledRead,
): UnreadViewNeed | null {
  if (!isUnattributedQueueDetection(detected)) return null;
  // Asks about the read as a whole, not about the task's action, so the entries may have nothing
  // to do with the task's own slot.
  const entries = canUnreadViewCompleteRead(reconciled, observation.observedViews);
  return needOf('cancellation-needs-complete-read', task.id, entries);
}

export function explainRevalidationUnreadViewNeed(
  task: BotBuildTask,
  revalidation: RevalidationResult,
  { reconciled, observation }: ReconciledRead,
): UnreadViewNeed | null {
  if (!isUnattributedQueueRevalidation(revalidation)) return null;
  // Only entries that block this task's own action are put to the unread view, so an unrelated
  // unclear entry costs no page load on its account.
  const concern = findUnclearQueueEntriesBlockingAction(reconciled, task.action);
  const entries = canUnreadViewResolveBlocking(reconciled, observation.observedViews, concern);
  return needOf('queue-entry-concerns-task', task.id, entries);
}
