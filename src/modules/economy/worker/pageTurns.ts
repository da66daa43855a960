import { ActionQueue } from '../../../core/actionQueue.ts';
import type { ModuleHealthRecorder } from '../../../core/moduleHealth.ts';
import { createQueueProcessor } from '../../../core/queueProcessor.ts';
import { createTask, type Task } from '../../../core/tasks.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import { BUILD_TELEMETRY_KEY, log } from './workerDeps.ts';

/** The build module's turns on the game page, the worker's and the owner's alike. */
export type PageTurns = {
  /** Null when the page was refused or the work failed. */
  take<Answer>(turn: Turn, work: () => Promise<Answer>): Promise<Answer | null>;
  /** Whether one waits for the page or holds it. */
  isBusy(): boolean;
};

type Turn = Partial<Pick<Task, 'payload' | 'metadata'>> & { signal?: AbortSignal | undefined };

export function createPageTurns(healthRecorder: ModuleHealthRecorder): PageTurns {
  const queue = new ActionQueue();
  let inFlight = 0;

  return {
    isBusy: () => inFlight > 0,
    async take({ signal, ...task }, work) {
      const handlers = { BUILD: work };
      const processor = createQueueProcessor({
        queue,
        handlers,
        healthRecorder,
        telemetryModuleKey: BUILD_TELEMETRY_KEY,
      });
      queue.enqueue(createTask({ type: 'BUILD', ...task }));
      inFlight += 1;
      const outcome = await processor.processNext({ signal });
      inFlight -= 1;
      if (outcome.status === 'error' && !outcome.cancelled) {
        log.error(`queue task failed: ${safeErrorMessage(outcome.error)}`);
      }
      return outcome.status === 'ok' ? outcome.result : null;
    },
  };
}
