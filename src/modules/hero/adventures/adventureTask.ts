/*
 * Takes the hero from a fresh reading at home to a press, a dry run or a recorded skip. The hero
 * page is read again only if the stored snapshot won't do; the adventure list is opened
 * afterwards, so it is the latest page when Explore is pressed. A choice is made from that list,
 * and the live gate then decides between pressing and only noting what would have been done.
 * Interrupted steps return their code without recording a skip.
 */
import { toIso } from '../../../utils/isoTime.ts';
import { evaluateAdventureStart } from '../gate/liveGate.ts';
import { heroLog } from '../heroLog.ts';
import type { AdventureRow, ExploreTarget } from '../state/adventureState.ts';
import { HERO_STATUS, type HeroStateSnapshot } from '../state/heroSnapshot.ts';
import { ADVENTURE_SKIP, chooseAdventure, isFreshReading } from './adventureChoice.ts';
import {
  type AdventureStep,
  appendAdventureRun,
  describeTarget,
  taskRecord,
  updateAdventures,
} from './adventureJournal.ts';
import { pressAdventure } from './adventurePress.ts';
import { readAndStoreAdventureList } from './adventureRead.ts';
import { ADVENTURE_TASK_CODE, type AdventureTaskInputs, type AdventureTaskResult } from './adventureTaskTypes.ts';

/** Sends the hero on one adventure, or records why not. Whoever calls it holds the page. */
export async function runAdventureTask(inputs: AdventureTaskInputs): Promise<AdventureTaskResult> {
  const { store, settings, live, homeReadAfterMs, now = Date.now } = inputs;
  // Checked before any page is opened, since without this file neither the list nor a press could
  // be stored.
  if (!store.readAdventures().ok) {
    heroLog.info(`adventure stopped: ${ADVENTURE_TASK_CODE.STATE_UNREADABLE}`);
    return { code: ADVENTURE_TASK_CODE.STATE_UNREADABLE };
  }

  let heroState = store.readHeroSnapshot().hero;
  if (!isFreshHomeReading(heroState)) {
    const { code, interrupted, awayHint, pageProven } = await inputs.refreshHero();
    if (interrupted) return { code };
    // refreshHero returns no hero, so its result has to be fetched from the store.
    heroState = store.readHeroSnapshot().hero;
    if (!isFreshHomeReading(heroState)) {
      // An away hint wins over the snapshot. A hero shown at home by too old a reading, or no
      // snapshot at all, counts as health unknown.
      const isAway = awayHint || (heroState && heroState.status !== HERO_STATUS.HOME);
      return skip([isAway ? ADVENTURE_SKIP.HERO_AWAY : ADVENTURE_SKIP.HEALTH_UNKNOWN], pageProven);
    }
  }

  const { code, parsed: list } = await readAndStoreAdventureList(inputs);
  // No list means that the page was never opened; an opened but unproven list goes on and ends in
  // the skip below.
  if (!list) return { code };
  const { chosen, reasons } = chooseAdventure({
    list,
    heroState,
    settings,
    nowMs: now(),
    autoDodge: inputs.autoDodge(),
  });
  if (!list.ok || !chosen) return skip(reasons, list.ok);

  // The time is fixed once here, so the press and its journal entries share the same `at`.
  const step = { at: toIso(now()), target: targetOf(chosen, list.adventures) };
  const gate = evaluateAdventureStart({
    ...live.gateInput(),
    // The list has just been proven: whatever page an earlier task could not leave is gone.
    leaveFailed: false,
    remainingMs: live.remainingMs(),
    timing: live.timing,
  });
  // `pageProven` must come first: after a press the result brings its own value, and a failed
  // leave turns it to false. Results without the field keep true, as the page is still the proven
  // list.
  return { pageProven: true, ...(gate.allowed ? await pressAdventure(inputs, step) : dryRun(step, gate.blockers)) };

  function isFreshHomeReading(hero: HeroStateSnapshot | null): boolean {
    if (hero?.status !== HERO_STATUS.HOME || !isFreshReading(hero, now())) return false;
    // Strictly later: a reading taken at the very time of the waiting press doesn't yet show how
    // it ended.
    return homeReadAfterMs === null || Date.parse(hero.observedAt) > homeReadAfterMs;
  }

  function skip(reasons: string[], pageProven = false): AdventureTaskResult {
    updateAdventures(store, { lastTask: taskRecord({ at: toIso(now()) }, 'skipped', reasons) });
    heroLog.info(`adventure skipped: ${reasons.join(',')}`);
    return { code: ADVENTURE_TASK_CODE.SKIPPED, reasons, ...(pageProven && { pageProven }) };
  }

  // Writes a run and the last task but no press, so a dry run starts no wait for his return.
  function dryRun(step: AdventureStep, blockers: string[]): AdventureTaskResult {
    appendAdventureRun(store, step, 'dry-run', { blockers });
    updateAdventures(store, { lastTask: taskRecord(step, 'dry-run', blockers) });
    const subject = `${describeTarget(step.target)} (order ${settings.order})`;
    heroLog.info(`adventure dry-run: would explore ${subject} | ${blockers.join(',')}`);
    return { code: ADVENTURE_TASK_CODE.DRY_RUN, blockers };
  }
}

function targetOf(chosen: AdventureRow, list: readonly AdventureRow[]): ExploreTarget {
  const { number, place, danger, travelingDurationSeconds: durationSeconds, durationText } = chosen;
  // indexOf compares by identity, so `chosen` must be an object of this very list and not a copy.
  // classifyPress later looks up the same row by this index.
  return { number, rowIndex: list.indexOf(chosen), place, danger, durationSeconds, durationText };
}
