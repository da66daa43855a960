/*
 * Takes tasks from a queue and runs the handler for their type inside a hold of the page lock,
 * turning whatever happens into an outcome value instead of a rejection. Results and failures also
 * go to the health recorder, except when the task was cancelled before its handler began. The
 * processor keeps no state between calls; the queue and the lock hold it all.
 */
import type { ActionQueue } from './actionQueue.ts';
import { type ModuleHealthRecorder, reportQueueTaskHealth, type TelemetryModuleKey } from './moduleHealth.ts';
import { pageLock, type WithPageLock } from './pageLock.ts';
import type { Task, TaskType } from './tasks.ts';

export type QueueProcessorDeps<R> = {
  queue: ActionQueue;
  handlers: { readonly [type in TaskType]?: (task: Task) => R | Promise<R> };
  withPageLock?: WithPageLock;
  healthRecorder?: ModuleHealthRecorder | null;
  telemetryModuleKey?: TelemetryModuleKey | null;
};

export type QueueOutcome<R> =
  | { status: 'idle'; task: null }
  | { status: 'ok'; task: Task; result: R }
  /** `cancelled` when the page was refused or the wait for it ended: the handler never started. */
  | { status: 'error'; task: Task; error: unknown; cancelled?: true };

/** Does a module's tasks one by one, each in a hold of the game page of its own. */
export type QueueProcessor<R> = {
  /** Takes the next task and does it; never throws. */
  processNext(options?: { signal?: AbortSignal | undefined }): Promise<QueueOutcome<R>>;
};

export function createQueueProcessor<R>({
  queue,
  handlers,
  withPageLock = pageLock.withPageLock,
  healthRecorder = null,
  telemetryModuleKey = null,
}: QueueProcessorDeps<R>): QueueProcessor<R> {
  if (!queue) throw new Error('createQueueProcessor: queue is required');
  if (!handlers) throw new Error('createQueueProcessor: handlers is required');

  return {
    async processNext({ signal } = {}) {
      // The task leaves the queue before the page is asked for, and nothing here puts it back:
      // after a failure or a cancellation the caller has to enqueue it again if it should still
      // run.
      const task = queue.dequeue();
      if (!task) return { status: 'idle', task: null };

      const handler = handlers[task.type];
      // Answered before the lock is involved, so a task without a handler never waits for the
      // page.
      if (!handler) {
        return failed(task, new Error(`createQueueProcessor: no handler registered for task type "${task.type}"`));
      }

      // withPageLock rejects both when the handler throws and when the wait for the page ends.
      // This flag, set as the handler's first step, tells the two apart in the catch.
      let started = false;
      const { villageId } = task.payload;
      try {
        const result = await withPageLock(
          () => {
            started = true;
            return handler(task);
          },
          {
            priority: task.priority,
            signal,
            label: task.metadata.lockLabel ?? task.type,
            context: villageId ? { villageId } : null,
          },
        );
        // Runs after the await, when the hold is over, so reporting does not keep the page from
        // others.
        reportQueueTaskHealth(healthRecorder, telemetryModuleKey, { result });
        return { status: 'ok', task, result };
      } catch (error) {
        return started ? failed(task, error) : { status: 'error', task, error, cancelled: true };
      }
    },
  };

  // Shared by the missing handler and the handler that threw. Cancelled tasks bypass it, so they
  // leave no failure in the health record.
  function failed(task: Task, error: unknown): QueueOutcome<R> {
    reportQueueTaskHealth(healthRecorder, telemetryModuleKey, { threw: true, error });
    return { status: 'error', task, error };
  }
}
