/*
 * Presses Explore for one chosen adventure and stores what came of it. pressAdventure asks the
 * stop signal, writes a press of unknown outcome, and only then lets the hero page click. If a
 * click may have gone out, settlePress classifies the result, replaces the pending press and
 * leaves the page. If none did, the earlier press is put back both in the store and through
 * onPress, so the two must change together.
 */
import { readOr } from '../../../utils/readOr.ts';
import { adventureExploreDeadlineMs } from '../gate/lockBudget.ts';
import { heroLog } from '../heroLog.ts';
import type { ExplorePressResult } from '../heroPage/explorePress.ts';
import { HERO_PAGE_REASON } from '../heroPage/heroPageCodes.ts';
import { type AdventurePress, type AdventureState, PRESS_OUTCOME } from '../state/adventureState.ts';
import { TASK_STOP } from '../timing/taskStop.ts';
import {
  type AdventureStep,
  appendAdventureRun,
  describeTarget,
  TASK_CODE_BY_OUTCOME,
  taskRecord,
  updateAdventures,
} from './adventureJournal.ts';
import { ADVENTURE_TASK_CODE, type AdventureTaskInputs, type AdventureTaskResult } from './adventureTaskTypes.ts';
import { type ClassifiedPress, classifyPress } from './pressOutcome.ts';

/**
 * Used when pressExplore rejects. A throw doesn't tell whether the click went out, so `clicked` is
 * true and the press goes on to settlePress, where the missing evidence makes its outcome unknown.
 */
const THROWN_PRESS: ExplorePressResult = {
  ok: false,
  reason: HERO_PAGE_REASON.EXPLORE_THREW,
  clicked: true,
  startedSeen: false,
  evidence: null,
};

/** The press is stored as "unknown" before the click, so that not even a crash leads to a second one. */
export async function pressAdventure(inputs: AdventureTaskInputs, step: AdventureStep): Promise<AdventureTaskResult> {
  const { heroPage, store, live, onPress } = inputs;
  const { at, target } = step;
  const stop = readOr(live.pressShouldStop, TASK_STOP.ABORTED);
  // A yield ends the step without a journal entry or log line; any other stop is recorded as not
  // pressed.
  if (stop === TASK_STOP.YIELDED) return { code: stop };
  if (stop) return notPressed(stop, {});

  const stored = store.readAdventures();
  const pending: AdventurePress = { at, outcome: PRESS_OUTCOME.UNKNOWN, ...target, arrivalAt: null };
  // Both the read and the write must succeed before the click, else a press could happen that no
  // file knows of. `stored.state` also keeps the earlier press for the way back.
  if (!stored.ok || !store.writeAdventures({ ...stored.state, lastPress: pending }).ok) {
    heroLog.info(`adventure not pressed: ${ADVENTURE_TASK_CODE.STATE_WRITE_FAILED} | ${describeTarget(target)}`);
    return { code: ADVENTURE_TASK_CODE.STATE_WRITE_FAILED };
  }
  onPress(pending);

  const deadlineMs = adventureExploreDeadlineMs(live.timing, live.remainingMs());
  // `lastGate` is handed over as a function, so its answer is fetched when the page asks and not
  // now.
  const press = await heroPage
    .pressExplore(target, { deadlineMs, lastGate: () => readOr(live.lastGate, TASK_STOP.ABORTED) })
    .catch(() => THROWN_PRESS);
  if (press.clicked) return settlePress(inputs, step, press);

  // Nothing was clicked, so the pending entry must go: left in place, its unknown outcome would
  // hold back further presses until he is seen at home.
  const previous = stored.state.lastPress ?? null;
  onPress(previous);
  return notPressed(press.reason, { lastPress: previous });

  function notPressed(reason: string, changes: Partial<AdventureState>): AdventureTaskResult {
    updateAdventures(store, { ...changes, lastTask: taskRecord(step, 'not-pressed', [reason]) });
    heroLog.info(`adventure not pressed: ${reason} | ${describeTarget(target)}`);
    return { code: ADVENTURE_TASK_CODE.NOT_PRESSED, blockers: [reason] };
  }
}

async function settlePress(
  { heroPage, store, settings, onPress }: AdventureTaskInputs,
  step: AdventureStep,
  press: ExplorePressResult,
): Promise<AdventureTaskResult> {
  // `at` is the time of the pending entry, so this record replaces the same press and doesn't
  // count as a newer one.
  const { at, target } = step;
  const classified = classifyPress(press, target);
  const { outcome, started } = classified;
  const lastPress: AdventurePress = { at, outcome, ...target, arrivalAt: started?.arrivalAt ?? null };
  // `away` is written only for a proven start; spreading null adds no key, and an earlier `away`
  // is then not touched here.
  const isStored = updateAdventures(store, {
    lastPress,
    lastTask: taskRecord(step, outcome, press.reason ? [press.reason] : []),
    ...(started && { away: { startedAt: at, arrivalAt: started.arrivalAt, place: target.place } }),
  });
  // Told even when the write failed: the file then still holds the pending press, with the same
  // time but outcome unknown.
  onPress(lastPress);
  if (!isStored) {
    heroLog.info(`adventure result not stored: ${ADVENTURE_TASK_CODE.STATE_WRITE_FAILED} | kept as unknown`);
  }
  if (started) {
    const { arrivalAt, arrivalClock } = started;
    const nowhere = { targetX: null, targetY: null, targetLabel: null };
    const saved = store.saveHeroAwayRead({ ...nowhere, arrivalAt, arrivalClock, observedAt: at });
    if (!saved.ok) heroLog.info(`hero away read not stored: ${saved.error}`);
  }

  // A rejected leave counts as a failed one. It changes nothing about the outcome, only the two
  // page flags in the result.
  const pageProven = (await heroPage.leaveToResourceView().catch(() => null))?.ok ?? false;
  appendAdventureRun(store, step, outcome, { started, reasonCode: press.reason });
  heroLog.info(outcomeLine(classified, `${describeTarget(target)} (order ${settings.order})`, press.reason));
  if (!pageProven) heroLog.info('adventure leave failed: the page stays unproven');
  return { code: TASK_CODE_BY_OUTCOME[outcome], outcome, leaveFailed: !pageProven, pageProven };
}

function outcomeLine({ outcome, started }: ClassifiedPress, subject: string, reason: string | null): string {
  if (started) return `adventure started ${subject} | arrival ${started.arrivalClock ?? 'N.A.'} (${started.arrivalAt})`;
  if (outcome === PRESS_OUTCOME.NOT_STARTED) {
    return `adventure not started ${subject} | Explore still offered, next try after the back-off`;
  }
  const why = reason ?? 'no started block';
  return `adventure outcome unknown ${subject} | ${why} | no new press until a hero read shows the hero home`;
}
