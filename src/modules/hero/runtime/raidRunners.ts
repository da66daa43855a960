/*
 * Joins a hold of the page to the three oasis tasks: the decision, the simulator check and the
 * send. All start from the same inputs, built anew for each task from the current settings and
 * villages, and each adds its own sources and limits. The decision also ties in with the planner
 * and the memory: recent attempts keep it from reading an away hero again, and a yield lets it
 * reuse the stored read.
 */
import { isAwayHintAlone } from '../decision/decisionRecords.ts';
import type { ReusableHeroRead } from '../heroPage/readHero.ts';
import { createDiscoveryTileSources, createFreshReadTileSource } from '../map/sources/tileSources.ts';
import { runOasisDecisionTask } from '../raids/decisionTask.ts';
import { createOasisSendStep } from '../raids/sendStep.ts';
import { runOasisSendTask } from '../raids/sendTask.ts';
import { runSimulatorCheckTask } from '../raids/simulationTask.ts';
import { runOasisSimulation } from '../simulator/simulatorRun.ts';
import { PENDING_TTL_MS } from '../timing/heroTiming.ts';
import { isYoungerThan, timeOf } from '../timing/isoTime.ts';
import type { HeroContext } from './heroContext.ts';
import type { HeroHold } from './heroHold.ts';
import type { HeroPlanner } from './planning.ts';
import { HERO_TASK_KIND, type HeroTaskResult, RUNTIME_CODE } from './runtimeTypes.ts';

export async function runDecisionTask(
  context: HeroContext,
  hold: HeroHold,
  planner: HeroPlanner,
): Promise<HeroTaskResult> {
  const { page, timing } = hold;
  const result = await runOasisDecisionTask({
    ...raidInputs(context, hold),
    readHeroWhenAway: !planner.heroReadAttemptedRecently(),
    reuseHero: reusableHeroRead(context),
    hoverSource: createDiscoveryTileSources(page, timing).hoverRefresh,
    animalsStaleHours: timing.animalsStaleHours,
    live: {
      gateInput: context.liveGateInput,
      sendStartBudgetMs: timing.sessionLockCapMs,
      timings: context.getTiming(),
    },
  });
  // Only ever sets the hint, since clearing it is left to the next hero read. While it stands, the
  // planner gives the turn to discovery.
  if (result.decision && isAwayHintAlone(result.decision)) context.memory.lastAttemptWasAwayHint = true;
  return result;
}

export function runSimulationTask(context: HeroContext, hold: HeroHold): Promise<HeroTaskResult> {
  const { page, shouldStop, remainingMs, navigation } = hold;
  const options = { shouldStop, remainingMs, timings: context.getTiming(), openRallyPoint: navigation.openRallyPoint };
  return runSimulatorCheckTask({
    ...raidInputs(context, hold),
    runSimulation: (animals) => runOasisSimulation(page, { animals, ...options }),
  });
}

export function runSendTask(context: HeroContext, hold: HeroHold): Promise<HeroTaskResult> {
  const { page, timing, remainingMs, sendShouldStop } = hold;
  // Looks the switch up at each call, so oases turned off during the task still stop the send.
  const switchedOff = () => (context.oasisSettings().enabled ? null : RUNTIME_CODE.OASES_OFF);
  return runOasisSendTask({
    ...raidInputs(context, hold),
    tileSource: createFreshReadTileSource(page, timing),
    live: {
      sendStep: createOasisSendStep({ page }),
      gateInput: context.liveGateInput,
      timings: context.getTiming(),
      remainingMs,
      // The hold's own reason to stop goes first, and the switch is asked only when the hold has
      // none.
      sendShouldStop: () => sendShouldStop() ?? switchedOff(),
    },
  });
}

/**
 * Mode and oasis settings are fixed here for the whole task, while the villages are the list as it
 * stands when the task begins.
 */
function raidInputs(context: HeroContext, { heroPage, timing, shouldStop, activateVillage }: HeroHold) {
  const { store, combat, now } = context;
  const { mode, features } = context.settings();
  return {
    heroPage,
    store,
    combat,
    mode,
    now,
    shouldStop,
    villages: context.getVillages(),
    oasisSettings: features.oases,
    autoDodge: () => context.autoDodge(timing),
    activateHomeVillage: activateVillage,
  };
}

/** Only for a decision that is tried again after a yield: a waiter who keeps coming must not cost a hero page each time. */
function reusableHeroRead({ store, memory, now }: HeroContext): ReusableHeroRead | null {
  // No entry and a streak of 0 mean the same: the last decision didn't yield, so the page has to
  // be read afresh.
  if (!memory.yieldStreaks.get(HERO_TASK_KIND.DECISION)) return null;
  const read = store.readDecision();
  if (!read.ok) return null;
  const { heroInputs, heroRead } = read.state;
  // State, details and the record of the read are reused together or not at all, so a decision
  // never starts from half a hero.
  if (!heroRead || !heroInputs?.heroState || !heroInputs.heroDetails) return null;
  // The age counts from when the hero was observed, not from when the decision was stored or
  // yielded.
  const isRecent = isYoungerThan(timeOf(heroInputs.heroState.observedAt), PENDING_TTL_MS, now());
  return isRecent ? { ...heroInputs, heroRead } : null;
}
