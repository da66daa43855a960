/*
 * Wires the hero's parts around one context and hands their entry points out as one object. The
 * store is wrapped first, so that the context, and with it the planner, schedule and overviews,
 * work on the wrapped one. A cycle call binds its page and abort signal to the lasting task queue,
 * while the memory in the context carries state from one cycle to the next until a reset clears
 * it.
 */
import { ActionQueue } from '../../core/actionQueue.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { heroLog } from './heroLog.ts';
import { createDashboardSummary } from './overviews/dashboardSummary.ts';
import { createHeroSchedule } from './overviews/heroSchedule.ts';
import { checkLiveArming, liveOverview } from './overviews/liveOverview.ts';
import { oasisOverview } from './overviews/oasisOverview.ts';
import { withOneLook } from './overviews/oneLook.ts';
import { adventuresOverview, decisionOverview, pacingOverview } from './overviews/storedOverviews.ts';
import { createHeroContext } from './runtime/heroContext.ts';
import { runHeroCycle } from './runtime/heroCycle.ts';
import { forgetWorldIn } from './runtime/heroMemory.ts';
import { createHeroPlanner } from './runtime/planning.ts';
import type { HeroSurroundings, Wake } from './runtime/runtimeTypes.ts';
import { tasksOnPage } from './runtime/taskQueue.ts';
import { createTaskRunner, type HeroGame } from './runtime/taskRunner.ts';

export type HeroRuntime = ReturnType<typeof createHeroRuntime>;

/** The hero's work, one piece a wake, and all that is shown of it. */
export function createHeroRuntime(surroundings: HeroSurroundings & HeroGame) {
  const { store, inOneLook } = withOneLook(surroundings.store);
  const context = createHeroContext({ ...surroundings, store });
  const { memory } = context;
  const planner = createHeroPlanner(context);
  const schedule = createHeroSchedule(context, planner);
  const getDashboardSummary = createDashboardSummary(context, schedule);
  // Built once, so the same queue serves each cycle and is the one handed out as
  // `heroActionQueue`; just the page and signal change from call to call.
  const tasks = { queue: new ActionQueue(), memory, runTask: createTaskRunner(context, planner, surroundings) };

  return {
    async runHeroQueueCycle(page: GamePage, { signal }: { signal?: AbortSignal } = {}): Promise<Wake | null> {
      memory.cycleBusy = true;
      try {
        // The `await` matters: without it the `finally` would clear `cycleBusy` as soon as the
        // promise was returned, with the cycle still running.
        return await runHeroCycle(context, planner, tasksOnPage(tasks, page, signal));
      } finally {
        memory.cycleBusy = false;
      }
    },
    heroActionQueue: tasks.queue,
    resetRunState,
    /** The files are kept for each game world, and this memory is not. */
    forgetWorld(): void {
      resetRunState();
      forgetWorldIn(memory);
    },
    inOneLook,
    getLiveOverview: () => liveOverview(context),
    checkLiveArming: (confirmation: unknown) => checkLiveArming(context, confirmation),
    getDiscoveryIntervalMinutes: () => context.intervalMinutes('discoveryIntervalMinutes'),
    getOasisOverview: () => oasisOverview(context),
    getDecisionOverview: () => decisionOverview(context),
    getAdventuresOverview: () => adventuresOverview(context),
    recordNextWake: schedule.recordNextWake,
    getScheduleOverview: schedule.getScheduleOverview,
    // Runs inside the `inOneLook` that came with the wrapped store, so the two must stem from the
    // same `withOneLook` call.
    getDashboardSummary: () => inOneLook(getDashboardSummary),
    getPacingOverview: () => pacingOverview(context),
  };

  function resetRunState(): void {
    // Logged before the code is set to null, since the message still needs it; without a halt
    // nothing is logged.
    if (memory.haltedCode) heroLog.info(`discovery halt ${memory.haltedCode} cleared for the new run`);
    memory.haltedCode = null;
    memory.yieldStreaks.clear();
  }
}
