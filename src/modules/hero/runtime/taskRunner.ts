/*
 * Picks the runner for a task's kind and lets it work on a page the caller already holds. Cheap
 * checks of memory and settings come first, then the hold is begun and the session ensured, and
 * only then does the runner start. A refusal by those first checks is only returned, while a lost
 * session is also stored.
 */
import type { TaskPriority } from '../../../core/tasks.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { toIso } from '../../../utils/isoTime.ts';
import { heroLog } from '../heroLog.ts';
import { DISCOVERY_CODE } from '../oases/discoveryCodes.ts';
import { updateDecision } from '../state/decisionUpdate.ts';
import { recordDiscoveryStop, runDiscoveryTask } from './discoveryRunner.ts';
import type { HeroContext } from './heroContext.ts';
import { beginHold, type HeroHold, type HeroNavigation } from './heroHold.ts';
import { runAdventureStep, runHeroRead } from './heroPageRunners.ts';
import type { HeroPlanner } from './planning.ts';
import { runDecisionTask, runSendTask, runSimulationTask } from './raidRunners.ts';
import { type HeroTaskKind, type HeroTaskPayload, type HeroTaskResult, RUNTIME_CODE } from './runtimeTypes.ts';

/** Whoever calls it holds the page. */
export type RunHeroTask = (page: GamePage, payload: HeroTaskPayload, priority: TaskPriority) => Promise<HeroTaskResult>;

export type HeroGame = { navigation: HeroNavigation; ensureSession: (page: GamePage) => Promise<boolean> };

type Runner = {
  /**
   * Whether the oasis switch must be on; hero reads and adventures run without it.
   */
  needsOases: boolean;
  /** As its log line calls it; discovery's stops have a file of their own. */
  name: string | null;
  run(hold: HeroHold, payload: HeroTaskPayload): Promise<HeroTaskResult>;
};

export function createTaskRunner(context: HeroContext, planner: HeroPlanner, game: HeroGame): RunHeroTask {
  const { store, memory, now } = context;
  // Keyed by every task kind, so a new kind without a runner doesn't compile.
  const runners: Record<HeroTaskKind, Runner> = {
    discovery: { needsOases: true, name: null, run: (hold) => runDiscoveryTask(context, hold, planner) },
    decision: { needsOases: true, name: 'dry-run decision', run: (hold) => runDecisionTask(context, hold, planner) },
    simulation: { needsOases: true, name: 'simulator', run: (hold) => runSimulationTask(context, hold) },
    send: { needsOases: true, name: 'send task', run: (hold) => runSendTask(context, hold) },
    'hero-read': { needsOases: false, name: 'hero read', run: (hold, payload) => runHeroRead(context, hold, payload) },
    adventure: { needsOases: false, name: 'adventure', run: (hold) => runAdventureStep(context, hold) },
  };

  return async (page, payload, priority) => {
    const { needsOases, name, run } = runners[payload.kind];
    // All of this is asked when the task starts, not when it was queued, as the answers may have
    // changed in between. A halt comes first because it stops every kind, whatever the settings
    // say.
    if (memory.haltedCode) return { code: DISCOVERY_CODE.HALTED };
    if (!context.getIsHeroEnabled()) return { code: DISCOVERY_CODE.DISABLED };
    if (needsOases && !context.oasisSettings().enabled) return { code: RUNTIME_CODE.OASES_OFF };
    const timing = context.timing();
    if (!timing) return { code: DISCOVERY_CODE.TIMING_INVALID };

    const hold = beginHold(context, { page, priority, timing, navigation: game.navigation });
    // The runner is never called without a session, so none of them has to handle that case at its
    // start.
    return (await game.ensureSession(page)) ? run(hold, payload) : sessionLost(name);
  };

  function sessionLost(name: Runner['name']): HeroTaskResult {
    const code = DISCOVERY_CODE.SESSION_LOST;
    // A null name marks discovery, whose stop goes to its own record instead of the decision's
    // last stop.
    if (!name) return recordDiscoveryStop(context, code);
    // The code also counts as an interruption, so after a decision or a follow-up the next wake
    // drops what was pending.
    updateDecision(store, { lastStop: { code, at: toIso(now()), phase: 'session' } });
    heroLog.info(`${name} stopped: ${code} | phase session`);
    return { code };
  }
}
