/*
 * Turns checked queue entries into planned tasks and moves them one at a time through the
 * lifecycle. The entry queue does the checking, and its errors are passed on as they are. Nothing
 * is changed in place: a move yields a new queue, so the caller has to go on with the one in the
 * result.
 */
import { type BotBuildQueueEntry, createBotBuildQueue, type QueueError } from './botBuildQueue.ts';
import {
  BOT_BUILD_TASK_LIFECYCLE_ERROR,
  type BotBuildTask,
  type BotBuildTaskTransition,
  type LifecycleBlocker,
} from './botBuildTask.ts';
import { plannedTask, transitionBotBuildTask } from './botBuildTaskLifecycle.ts';

/** Tasks in memory; with one invalid entry there are none. */
export type BotBuildTaskQueue = {
  readonly kind: typeof BOT_BUILD_TASK_QUEUE_KIND;
  readonly valid: boolean;
  readonly tasks: readonly BotBuildTask[];
  readonly errors: readonly QueueError[];
};

export type TaskQueueResult = {
  ok: boolean;
  changed: boolean;
  queue: BotBuildTaskQueue | null;
  blocker: LifecycleBlocker | null;
};

export const BOT_BUILD_TASK_QUEUE_KIND = 'bot-build-task-queue';

const ERROR = BOT_BUILD_TASK_LIFECYCLE_ERROR;

export function createBotBuildTaskQueue(given: readonly BotBuildQueueEntry[] = []): BotBuildTaskQueue {
  const { valid, entries, errors } = createBotBuildQueue(given);
  return { kind: BOT_BUILD_TASK_QUEUE_KIND, valid, tasks: valid ? entries.map(plannedTask) : [], errors };
}

export function transitionBotBuildTaskQueueEntry(
  queue: BotBuildTaskQueue,
  entryId: string,
  transition: BotBuildTaskTransition,
): TaskQueueResult {
  // An invalid queue gives no queue back, whereas an unknown id or a move that changes nothing
  // gives back the one passed in.
  if (!queue.valid)
    return { ok: false, changed: false, queue: null, blocker: { code: ERROR.QUEUE_INVALID, details: {} } };
  const task = queue.tasks.find(({ id }) => id === entryId);
  if (!task)
    return { ok: false, changed: false, queue, blocker: { code: ERROR.ENTRY_NOT_FOUND, details: { entryId } } };
  const { ok, changed, task: moved, blocker } = transitionBotBuildTask(task, transition);
  if (!changed) return { ok, changed, queue, blocker };
  // The index is found by identity, since the task came out of this same array. The array is
  // copied, so the given queue keeps its old task.
  return { ok, changed, queue: { ...queue, tasks: queue.tasks.with(queue.tasks.indexOf(task), moved) }, blocker };
}
