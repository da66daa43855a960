/*
 * Picks the adventure to start from a list that was read, or says why none will do. Conditions
 * that concern the whole list or the hero come first and end with a single reason. Only then is
 * each row checked against the rules, and the order setting picks among those that pass. The same
 * row check also judges a stored list, to tell whether a visit could be worth it.
 */
import { isRecord } from '../../../utils/readers.ts';
import { AUTO_DODGE_CODE, type AutoDodgeWindowInput, autoDodgeReason } from '../gate/autoDodgeWindow.ts';
import { type AdventureListRead, isHeroHomeOnList } from '../heroPage/parsers/adventureList.ts';
import { ADVENTURE_LIST_UNPROVEN } from '../heroPage/parsers/adventureListDetail.ts';
import type { AdventureRules } from '../settings/adventureSettingRules.ts';
import { ADVENTURE_ORDER } from '../settings/heroSettingsTypes.ts';
import { type AdventureRow, DANGER } from '../state/adventureState.ts';
import { HERO_STATUS, type HeroStateSnapshot } from '../state/heroSnapshot.ts';
import { PENDING_TTL_MS } from '../timing/heroTiming.ts';
import { isYoungerThan, timeOf } from '../timing/isoTime.ts';

type AdventureSkip = (typeof ADVENTURE_SKIP)[keyof typeof ADVENTURE_SKIP];

/** The chosen one is the list's own element: its place there is its row in the table. */
export type AdventureChoice = { chosen: AdventureRow | null; reasons: AdventureSkip[] };

export type AdventureChoiceInput = {
  list: AdventureListRead;
  /**
   * Null means that nothing is known of the hero, which ends in unknown health and not in him
   * being away.
   */
  heroState: Pick<HeroStateSnapshot, 'status' | 'healthPercent' | 'observedAt'> | null;
  settings: AdventureRules;
  nowMs: number;
  autoDodge: AutoDodgeWindowInput | null;
};

export const ADVENTURE_SKIP = {
  NONE: 'ADVENTURE_NONE',
  TOO_FAR: 'ADVENTURE_TOO_FAR',
  HEALTH_LOW: 'ADVENTURE_HEALTH_LOW',
  HARD_HEALTH_LOW: 'ADVENTURE_HARD_HEALTH_LOW',
  HERO_AWAY: 'ADVENTURE_HERO_AWAY',
  REGENERATING: 'ADVENTURE_REGENERATING',
  HEALTH_UNKNOWN: 'ADVENTURE_HEALTH_UNKNOWN',
  EXPLORE_DISABLED: 'ADVENTURE_EXPLORE_DISABLED',
  AUTODODGE_WINDOW: 'ADVENTURE_AUTODODGE_WINDOW',
  AUTODODGE_UNKNOWN: 'ADVENTURE_AUTODODGE_UNKNOWN',
  LIST_UNPROVEN: ADVENTURE_LIST_UNPROVEN,
} as const;

/** Adventures so little farther than the nearest count as equally near, and of those a hard one brings more. */
const HARD_PREFERENCE_RATIO = 0.1;

const HERO_HEALTH_MAX_AGE_MS = PENDING_TTL_MS;

/**
 * The order in which reasons are reported, whatever row they come from; a new row reason must be
 * added here or it will not be reported.
 */
const ROW_SKIP_ORDER = [
  ADVENTURE_SKIP.EXPLORE_DISABLED,
  ADVENTURE_SKIP.TOO_FAR,
  ADVENTURE_SKIP.HEALTH_LOW,
  ADVENTURE_SKIP.HARD_HEALTH_LOW,
];

export function chooseAdventure({
  list,
  heroState,
  settings,
  nowMs,
  autoDodge,
}: AdventureChoiceInput): AdventureChoice {
  if (!list.ok) return skip(ADVENTURE_SKIP.LIST_UNPROVEN);
  if (!isHeroHomeOnList(list)) return skip(ADVENTURE_SKIP.HERO_AWAY);
  // Only a plain false passes: null or a missing hero counts as regenerating.
  if (list.hero?.isRegenerating !== false) return skip(ADVENTURE_SKIP.REGENERATING);
  if (heroState && heroState.status !== HERO_STATUS.HOME) return skip(ADVENTURE_SKIP.HERO_AWAY);
  // An old reading is treated like none. A health of 0 is still a reading and goes on to the
  // floors.
  const health = heroState && isFreshReading(heroState, nowMs) ? heroState.healthPercent : null;
  if (health === null) return skip(ADVENTURE_SKIP.HEALTH_UNKNOWN);

  const dodge = autoDodgeReason(autoDodge, settings, nowMs);
  if (dodge === AUTO_DODGE_CODE.WINDOW) return skip(ADVENTURE_SKIP.AUTODODGE_WINDOW);
  // Any other code from the dodge check also stops the choice, so a start needs a clear answer
  // that no dodge is near.
  return dodge ? skip(ADVENTURE_SKIP.AUTODODGE_UNKNOWN) : rank(list.adventures, health, settings);
}

/** Buttons are off while the hero is away: a list that was stored then must not hide what a fresh read would offer. */
export function hasStoredCandidate({
  adventures,
  health,
  settings,
}: {
  adventures: readonly AdventureRow[];
  health: number;
  settings: AdventureRules;
}): boolean {
  // The button is switched on in a copy, so the stored row stays as it was. Stored rows may be
  // anything, hence the record check in spite of the type.
  return adventures.some((row) => isRecord(row) && !rowSkip({ ...row, exploreEnabled: true }, health, settings));
}

/**
 * A time that lies ahead of now does not count as fresh either, so a clock set back makes the
 * health unknown.
 */
export function isFreshReading({ observedAt }: { observedAt: string }, nowMs: number): boolean {
  return isYoungerThan(timeOf(observedAt), HERO_HEALTH_MAX_AGE_MS, nowMs);
}

function rank(rows: readonly AdventureRow[], health: number, settings: AdventureRules): AdventureChoice {
  if (rows.length === 0) return skip(ADVENTURE_SKIP.NONE);
  // Keeps the places of the rows, since the next line looks up each row's result by its index.
  const skips = rows.map((row) => rowSkip(row, health, settings));
  const eligible = rows.filter((_, index) => !skips[index]);
  // Without the shortest order, the first row that passes wins in the order of the list, even if a
  // later one is nearer.
  const chosen = settings.order === ADVENTURE_ORDER.SHORTEST ? nearest(eligible) : eligible[0];
  if (chosen) return { chosen, reasons: [] };
  // Filtering the fixed order names each reason once, however many rows share it.
  return { chosen: null, reasons: ROW_SKIP_ORDER.filter((reason) => skips.includes(reason)) };
}

/**
 * Gives the first failed check only: a row that is switched off and too far counts as switched
 * off.
 */
function rowSkip(row: AdventureRow, health: number, settings: AdventureRules): AdventureSkip | null {
  if (!row.exploreEnabled) return ADVENTURE_SKIP.EXPLORE_DISABLED;
  // Written as a negation so that a duration that is NaN or missing counts as too far; a plain
  // greater-than would let it through. With 60 minutes, 3,600 seconds still pass and 3,601 do not.
  if (!(row.travelingDurationSeconds <= settings.maxDurationMinutes * 60)) return ADVENTURE_SKIP.TOO_FAR;
  if (health < settings.minHealthPercent) return ADVENTURE_SKIP.HEALTH_LOW;
  // A hard row has passed the general floor already, so it needs both.
  return row.danger === DANGER.HARD && health < settings.minHealthHardPercent ? ADVENTURE_SKIP.HARD_HEALTH_LOW : null;
}

function nearest(rows: readonly AdventureRow[]): AdventureRow | undefined {
  // Sorts a copy and keeps rows of equal time in list order. The elements stay the same objects,
  // which the caller needs to find the row.
  const byTime = rows.toSorted((one, other) => one.travelingDurationSeconds - other.travelingDurationSeconds);
  const [shortest] = byTime;
  const nearSeconds = (shortest?.travelingDurationSeconds ?? 0) * (1 + HARD_PREFERENCE_RATIO);
  // The first hard row within the limit is also the nearest hard one. With no rows at all, the
  // limit is 0 and the answer undefined.
  return byTime.find((row) => row.danger === DANGER.HARD && row.travelingDurationSeconds <= nearSeconds) ?? shortest;
}

function skip(reason: AdventureSkip): AdventureChoice {
  return { chosen: null, reasons: [reason] };
}
