/*
 * Turns the adventures part of the hero overview into texts for a panel: table rows, named values,
 * a failure note, and the raw codes beside them. The entry function narrows the overview to its
 * available form once, and the helpers rely on that. Ages and remaining times are counted from the
 * nowMs passed in, so the texts of one call agree with each other.
 */
import type { AdventuresOverview } from '../../../../src/modules/hero/overviews/overviewTypes.ts';
import type { AdventureRow } from '../../../../src/modules/hero/state/adventureState.ts';
import { translate } from '../../../i18n/translate.ts';
import { formatDurationHms } from '../../../parts/build/formats.ts';
import { findCodeText } from '../../../parts/codeText.ts';
import { NOT_AVAILABLE } from '../../../parts/format.ts';
import { formatHeroAge, heroCodeText, isCode, type Panel, secondsTo, type Told, timeOf, timeTo } from './texts.ts';

type Adventures = Extract<AdventuresOverview, { available: true }>;

/**
 * The three patterns must match the whole value, so that just short codes get into a text. Here
 * "timed-out" passes, while "Timed out" fails on its capital and its space.
 */
const FAILURE_DETAIL = /^[a-z\d-]{1,64}$/;
/**
 * One letter and up to 39 more characters, 40 in all.
 */
const PLACE = /^[a-z][a-z\d_]{0,39}$/;
/**
 * Unlike the failure detail, a reason may hold capitals and underscores.
 */
const REASON = /^[\w-]{1,64}$/;

export function projectAdventures(
  overview: AdventuresOverview | undefined,
  nowMs: number,
): Panel & { rows: Told<string[]>[] } {
  const adventures = overview?.available ? overview : null;
  // Can be missing in an available overview. Then there are no rows and the empty text is the one
  // for "not read", which differs from the one for a read that found no adventures.
  const read = adventures?.lastRead;
  return {
    rows: (read?.adventures ?? []).map((row) => ({ text: describeAdventure(row) })),
    values: {
      AdventuresSharedHealth: adventures
        ? translate('hero.adventures.settings.sharedHealth', { value: adventures.sharedMinHealthPercent })
        : NOT_AVAILABLE,
      AdventuresLastOutcome: adventures ? heroAdventureOutcomeText(adventures, nowMs) : NOT_AVAILABLE,
      AdventuresNext: adventures ? describeNext(adventures, nowMs) : NOT_AVAILABLE,
      AdventuresAge: formatHeroAge(read?.observedAt, nowMs),
      AdventuresEmpty: translate(read ? 'hero.adventures.none' : 'hero.adventures.empty'),
    },
    notes: { AdventuresFailure: adventures && heroAdventuresFailureText(adventures, nowMs) },
    codes: {
      AdventuresLastOutcome: adventures?.lastTask?.reasons,
      AdventuresFailure: [adventures?.lastAttempt?.reason],
    },
  };
}

function describeAdventure(row: AdventureRow): string[] {
  // The texts are told apart by position alone. A blank label gives way to the place, and the
  // distance is rounded to one decimal: 12.34 becomes 123.4, then 123, then 12.3.
  return [
    row.placeLabel?.trim() || row.place,
    translate('hero.table.distanceValue', { value: Math.round(row.distance * 10) / 10 }),
    formatDurationHms(row.travelingDurationSeconds),
    translate(`hero.adventures.danger.${row.danger}`),
    translate(row.exploreEnabled ? 'hero.adventures.explore.enabled' : 'hero.adventures.explore.disabled'),
  ];
}

function heroAdventuresFailureText({ lastAttempt }: Adventures, nowMs: number): string | null {
  // Covers a missing attempt as well as one that succeeded.
  if (lastAttempt?.ok !== false) return null;
  const { at, reason, detail } = lastAttempt;
  // The fallback for a detail that is missing or does not fit its pattern.
  const code = isCode(reason) ? heroCodeText(reason) : NOT_AVAILABLE;
  return translate('hero.adventures.failure', {
    age: formatHeroAge(at, nowMs),
    detail: detail && FAILURE_DETAIL.test(detail) ? detail : code,
  });
}

/** A task and the press that it made have the same time, and are read together. */
function heroAdventureOutcomeText({ lastTask, lastPress }: Adventures, nowMs: number): string {
  // A missing time counts as -Infinity, so whichever of the two has a time wins. At equal times
  // the press is taken, because the place and the arrival come from it.
  const isTaskLater = (timeOf(lastTask?.at) ?? -Infinity) > (timeOf(lastPress?.at) ?? -Infinity);
  const [source, press] = isTaskLater ? [lastTask, null] : [lastPress, lastPress];
  // Reasons belong to the task; when the press is told, the text gets NOT_AVAILABLE for them.
  const reasons = isTaskLater ? lastTask?.reasons.filter((reason) => REASON.test(reason)) : [];
  const text = findCodeText('hero.adventures.outcome.', source?.outcome, {
    number: source?.number ?? NOT_AVAILABLE,
    place: press && PLACE.test(press.place) ? press.place : NOT_AVAILABLE,
    reason: reasons?.map((reason) => heroCodeText(reason)).join(', ') || NOT_AVAILABLE,
    arrival: timeTo(press?.arrivalAt, nowMs),
    age: formatHeroAge(source?.at, nowMs),
  });
  // Reached when there is neither task nor press, and also when the outcome has no text.
  return text ?? translate('hero.adventures.outcome.none');
}

function describeNext({ settings, plan }: Adventures, nowMs: number): string {
  if (!settings.enabled) return translate('hero.adventures.wait.off');
  const due = translate('hero.adventures.wait.due');
  const seconds = secondsTo(plan.nextAt, nowMs);
  if (plan.due || seconds === 0) return due;
  if (seconds !== null) return translate('hero.adventures.wait.in', { time: timeTo(plan.nextAt, nowMs) });
  // Without a time the plan's code has to explain the wait. A code that has no text is shown as
  // due.
  return findCodeText('hero.adventures.wait.', plan.code) ?? due;
}
