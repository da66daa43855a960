/*
 * Picks the work for one wake and answers when the next should come, or null when none is asked
 * for. Leftovers from earlier wakes go first, then a due adventure, then a decision, hero read or
 * discovery, depending on whether oases are on. Tasks that need the page go through process, and
 * wakes turns their result into the next delay. lastStepWasHero is set before each task from the
 * adventure step on, to true for hero work and false for discovery.
 */
import { formatDeferral, readHoldDeferral } from '../../../core/reservationGate.ts';
import { heroLog } from '../heroLog.ts';
import { DISCOVERY_CODE } from '../oases/discoveryCodes.ts';
import { recordDiscoveryStop, recordKnownTiles } from './discoveryRunner.ts';
import { planFollowUp, raidPriority } from './followUps.ts';
import type { HeroContext } from './heroContext.ts';
import { isInterrupted } from './heroMemory.ts';
import type { HeroPlanner } from './planning.ts';
import { HERO_TASK_KIND, type HeroTaskPayload, type Wake } from './runtimeTypes.ts';
import type { ProcessHeroTask } from './taskQueue.ts';
import { createWakes, DECISION_LABEL, type Wakes } from './wakes.ts';

type Cycle = { context: HeroContext; planner: HeroPlanner; wakes: Wakes; process: ProcessHeroTask };

/** One wake of the worker: at most one piece of work, planned from the files alone. */
export async function runHeroCycle(
  context: HeroContext,
  planner: HeroPlanner,
  process: ProcessHeroTask,
): Promise<Wake | null> {
  const { memory, now } = context;
  // These cases ask for no wake: a task is still under way, the worker was halted, or the hero is
  // switched off.
  if (memory.heroTaskInFlight || memory.haltedCode || !context.getIsHeroEnabled()) return null;
  const deferral = readHoldDeferral(context.canStartPageHold, now());
  if (deferral) {
    heroLog.info(`Cycle not started: ${formatDeferral(deferral)}.`);
    // The clock is read again here and may have passed the retry time; the delay is then 1 ms, not
    // zero or less.
    return { nextDelayMs: Math.max(1, deferral.retryAtMs - now()), nextLabel: 'dodge-reserved retry', deferred: true };
  }
  const timing = context.timing();
  if (!timing) {
    heroLog.info(`oasis discovery skipped: ${DISCOVERY_CODE.TIMING_INVALID}`);
    recordDiscoveryStop(context, DISCOVERY_CODE.TIMING_INVALID);
    return null;
  }

  const wakes = createWakes(context, planner, timing);
  const followUp = planFollowUp(context);
  // An entry that could not be dropped is still stored, so no page work starts on top of it.
  if (followUp && 'writeFailed' in followUp) return wakes.writeFailed();
  if (followUp) return wakes.afterHeroTask(await process({ kind: followUp.kind }, followUp.priority));

  if (context.adventures.planAdventure().due) {
    memory.lastStepWasHero = true;
    const result = await process({ kind: HERO_TASK_KIND.ADVENTURE }, context.adventures.adventurePriority());
    return isInterrupted(result) ? wakes.interrupted(result) : wakes.soon(DECISION_LABEL);
  }
  const cycle = { context, planner, wakes, process };
  return context.oasisSettings().enabled ? workWithOases(cycle) : workWithoutOases(cycle);
}

async function workWithOases(cycle: Cycle): Promise<Wake | null> {
  const { context, planner, wakes, process } = cycle;
  const { memory } = context;
  const plan = planner.planDecision();
  // A due decision goes before a hero read, so at most one of the two is set.
  const read = plan.due ? null : dueRead(planner);
  const isHeroWanted = plan.due || read !== null;
  // Discovery is prepared when no hero work is wanted, or when the planner gives it the turn;
  // otherwise hero work goes ahead.
  const discovery = !isHeroWanted || planner.isDiscoveryTurn() ? planner.prepare() : null;
  memory.lastAttemptWasAwayHint = false;

  if (discovery?.work) {
    memory.lastStepWasHero = false;
    const villageId = discovery.scanVillage.id;
    // Work without a phase needs no page, so the tiles are recorded directly and no task is
    // queued.
    if (!discovery.phase) {
      await recordKnownTiles(context, villageId);
      return wakes.idle(plan);
    }
    const result = await process({ kind: HERO_TASK_KIND.DISCOVERY, villageId });
    // Only a lost session counts as an interruption here; other results, also a missing one, lead
    // to the idle wake.
    return result?.code === DISCOVERY_CODE.SESSION_LOST ? wakes.interrupted(result) : wakes.idle(plan);
  }
  if (read) return (await readHeroPages(cycle, read)) ?? wakes.soon('discovery');
  if (plan.due) {
    memory.lastStepWasHero = true;
    return wakes.afterHeroTask(await process({ kind: HERO_TASK_KIND.DECISION }, raidPriority(context)));
  }
  // Reached only when neither hero work nor discovery was found. The unknown home is recorded here
  // because no discovery task runs that could do it.
  if (discovery?.code === DISCOVERY_CODE.HOME_UNKNOWN) recordDiscoveryStop(context, discovery.code);
  return wakes.idle(plan);
}

async function workWithoutOases(cycle: Cycle): Promise<Wake | null> {
  heroLog.info('oases off: no oasis discovery, decision or map visit');
  const read = dueRead(cycle.planner);
  return (read && (await readHeroPages(cycle, read))) ?? cycle.wakes.idle(null);
}

function dueRead(planner: HeroPlanner): HeroTaskPayload | null {
  const heroRead = planner.isHeroReadNeeded();
  // An adventure read takes a needed hero read along in the same task; heroRead may be false, and
  // then only the adventures are due.
  if (planner.isAdventureReadDueNow()) return { kind: HERO_TASK_KIND.HERO_READ, heroRead, adventures: true };
  return heroRead ? { kind: HERO_TASK_KIND.HERO_READ } : null;
}

/** Null when the read calls for no wake of its own. */
async function readHeroPages({ context, wakes, process }: Cycle, payload: HeroTaskPayload): Promise<Wake | null> {
  context.memory.lastStepWasHero = true;
  const result = await process(payload);
  return isInterrupted(result) ? wakes.interrupted(result) : wakes.adventureFollowUp();
}
