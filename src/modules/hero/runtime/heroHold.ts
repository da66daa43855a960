import type { VillageRecord } from '../../../config/village.ts';
import type { TaskPriority } from '../../../core/tasks.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import type { Navigation } from '../../navigation/navigation.ts';
import { evaluateStaticAdventureGate } from '../gate/liveGate.ts';
import { createHeroPageAdapter, type HeroPageAdapter } from '../heroPage/heroPageAdapter.ts';
import type { StopCheck } from '../map/tileSource.ts';
import type { HeroTiming } from '../timing/heroTiming.ts';
import { TASK_STOP } from '../timing/taskStop.ts';
import type { HeroContext } from './heroContext.ts';
import { HERO_WORKER_LABEL } from './runtimeTypes.ts';

export type HeroNavigation = Pick<
  Navigation,
  'activateVillageForWorker' | 'clickVillageViewControl' | 'openRallyPoint'
>;

/** One task's hold of the page. Its stop checks never wait, so a step can always end at the next one. */
export type HeroHold = {
  page: GamePage;
  timing: HeroTiming;
  heroPage: HeroPageAdapter;
  navigation: HeroNavigation;
  activateVillage(village: VillageRecord): Promise<boolean>;
  remainingMs(): number;
  shouldStop: StopCheck;
  /** Also whether he is still armed; the day's cap is the gate's, since the raid under way already counts. */
  sendShouldStop: StopCheck;
  /** The same with the pointer on the button, where others wait their turn. */
  lastGate: StopCheck;
};

export function beginHold(
  context: HeroContext,
  { page, priority, timing, navigation }: Pick<HeroHold, 'page' | 'timing' | 'navigation'> & { priority: TaskPriority },
): HeroHold {
  const endsAt = performance.now() + timing.sessionLockCapMs;
  const remainingMs = () => endsAt - performance.now();
  const shouldStop = () => (context.hasHigherPriorityWaiter(priority) ? TASK_STOP.YIELDED : ownStop());

  function ownStop(): string | null {
    if (!context.getIsHeroEnabled() || !context.isBotRunning()) return TASK_STOP.DISABLED;
    return remainingMs() <= 0 ? TASK_STOP.SESSION_CAP : null;
  }

  function disarmed(): string | null {
    const input = { ...context.liveGateInput(), leaveFailed: false };
    // Inspection is the last of its blockers, and is named first.
    return evaluateStaticAdventureGate(input).blockers.at(-1) ?? null;
  }

  return {
    page,
    timing,
    navigation,
    remainingMs,
    shouldStop,
    heroPage: createHeroPageAdapter(page, {
      timings: timing,
      clickVillageViewControl: navigation.clickVillageViewControl,
    }),
    activateVillage: async (village) =>
      (await navigation.activateVillageForWorker(page, village, HERO_WORKER_LABEL)) !== null,
    sendShouldStop: () => shouldStop() ?? disarmed(),
    lastGate: () => ownStop() ?? disarmed(),
  };
}
