/*
 * Puts one hero task through the shared queue and writes down in memory how it ended. The notes
 * are complete before the result is returned, because the wake that follows is chosen from the
 * last kind and its streak.
 */
import type { ActionQueue } from '../../../core/actionQueue.ts';
import { createQueueProcessor } from '../../../core/queueProcessor.ts';
import { createTask, TASK_PRIORITIES, TASK_TYPES, type TaskPriority } from '../../../core/tasks.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { heroLog } from '../heroLog.ts';
import { TASK_STOP } from '../timing/taskStop.ts';
import { afterLockedTask, type HeroMemory } from './heroMemory.ts';
import type { HeroTaskPayload, HeroTaskResult } from './runtimeTypes.ts';
import type { RunHeroTask } from './taskRunner.ts';

/** One task in a hold of the page of its own; null when it failed or never ran. */
export type ProcessHeroTask = (payload: HeroTaskPayload, priority?: TaskPriority) => Promise<HeroTaskResult | null>;

export type TaskQueueDeps = { queue: ActionQueue; memory: HeroMemory; runTask: RunHeroTask };

export function tasksOnPage(
  { queue, memory, runTask }: TaskQueueDeps,
  page: GamePage,
  signal: AbortSignal | undefined,
): ProcessHeroTask {
  return async (payload, priority = TASK_PRIORITIES.BACKGROUND) => {
    const { kind } = payload;
    memory.heroTaskInFlight = true;
    queue.enqueue(createTask({ type: TASK_TYPES.HERO, priority, payload }));
    const processor = createQueueProcessor({ queue, handlers: { HERO: () => runTask(page, payload, priority) } });
    const outcome = await processor.processNext({ signal });
    memory.heroTaskInFlight = false;

    const result = outcome.status === 'ok' ? outcome.result : null;
    // Without a result nothing was learned about the page, so a halt or a failed leave noted
    // earlier stays in force.
    if (result) afterLockedTask(memory, result);
    memory.lastTaskKind = kind;
    // Counted per kind: a second yield in a row makes 2, and any other end, even a failure, sets
    // that kind back to 0.
    memory.yieldStreaks.set(kind, result?.code === TASK_STOP.YIELDED ? (memory.yieldStreaks.get(kind) ?? 0) + 1 : 0);
    // A cancelled task isn't logged, but the caller gets null for it just as for a failed one.
    if (outcome.status === 'error' && !outcome.cancelled) {
      heroLog.info(`queue task failed: ${safeErrorMessage(outcome.error)}`);
    }
    return result;
  };
}
