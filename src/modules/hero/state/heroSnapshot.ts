/*
 * Decides what counts as a valid observation of the hero, for values whose type cannot be relied
 * on, such as parsed JSON. A table holds one yes-or-no rule for each field, and holds runs a value
 * through a whole table. isValidHeroState also refuses extra fields, while asHeroAwayRead lets
 * them pass and copies just the known ones.
 */
import { asBoolean, asInteger, asText, isRecord, oneOf, type Reader, within } from '../../../utils/readers.ts';
import { isIsoTimestamp } from '../timing/isoTime.ts';

export type HeroStatus = (typeof HERO_STATUS)[keyof typeof HERO_STATUS];
export type HeroStateSource = (typeof HERO_STATE_SOURCE)[keyof typeof HERO_STATE_SOURCE];

/** What one page showed of the hero; null is what it did not show. */
export type HeroStateSnapshot = {
  status: HeroStatus;
  healthPercent: number | null;
  fightingStrength: number | null;
  homeVillageId: string | null;
  homeMapId: number | null;
  mounted: boolean | null;
  observedAt: string;
  sourceCode: HeroStateSource;
};

/** Where a travelling hero goes, and when he arrives. */
export type HeroAwayRead = {
  targetX: number | null;
  targetY: number | null;
  targetLabel: string | null;
  arrivalAt: string | null;
  /** The time of day as the page shows it: "14:05". */
  arrivalClock: string | null;
  observedAt: string;
};

/**
 * Typed over the keys of T, so a new field without a rule does not compile.
 */
type FieldRules<T> = Record<keyof T, (value: unknown) => boolean>;

export const HERO_STATUS = {
  HOME: 'home',
  AWAY: 'away',
  DEAD: 'dead',
  REVIVING: 'reviving',
  UNKNOWN: 'unknown',
} as const;
export const HERO_STATE_SOURCE = { ATTRIBUTES: 'attributes', SIMULATOR: 'simulator' } as const;

export const asPercent = within(0, 100, asInteger);
export const asCount = within(0, Number.MAX_SAFE_INTEGER, asInteger);
/**
 * Starts at 1: a fighting strength or map id of 0 makes the whole record invalid, while a health
 * of 0 is valid.
 */
export const asPositiveCount = within(1, Number.MAX_SAFE_INTEGER, asInteger);

/**
 * Compares with null and does not ask for truth, so a 0 or a false that was read still counts.
 */
const is = (read: Reader<unknown>) => (value: unknown) => read(value) !== null;
const nullOr = (read: Reader<unknown>) => (value: unknown) => value === null || read(value) !== null;
/**
 * A number fails even when its digits would fit: a village id has to be text.
 */
const matching = (form: RegExp) => (value: unknown) => (typeof value === 'string' && form.test(value) ? value : null);

const SNAPSHOT_RULES: FieldRules<HeroStateSnapshot> = {
  status: is(oneOf(Object.values(HERO_STATUS))),
  healthPercent: nullOr(asPercent),
  fightingStrength: nullOr(asPositiveCount),
  homeVillageId: nullOr(matching(/^\d+$/)),
  homeMapId: nullOr(asPositiveCount),
  mounted: nullOr(asBoolean),
  observedAt: isIsoTimestamp,
  sourceCode: is(oneOf(Object.values(HERO_STATE_SOURCE))),
};

const AWAY_RULES: FieldRules<HeroAwayRead> = {
  targetX: nullOr(asInteger),
  targetY: nullOr(asInteger),
  targetLabel: nullOr(asText),
  // isIsoTimestamp answers true or false, and nullOr would take that false for a value that was
  // read, so any text would get through.
  arrivalAt: (value) => value === null || isIsoTimestamp(value),
  arrivalClock: nullOr(matching(/^\d{1,2}:\d{2}$/)),
  observedAt: isIsoTimestamp,
};

const HERO_STATE_FIELDS = Object.keys(SNAPSHOT_RULES);

/**
 * The count of keys is what makes extra fields fail: there are eight rules, so a record of nine
 * keys is refused even when all the rules hold.
 */
export function isValidHeroState(state: unknown): state is HeroStateSnapshot {
  return isRecord(state) && Object.keys(state).length === HERO_STATE_FIELDS.length && holds(SNAPSHOT_RULES, state);
}

/** Further fields are left behind. */
export function asHeroAwayRead(raw: unknown): HeroAwayRead | null {
  if (!holds<HeroAwayRead>(AWAY_RULES, raw)) return null;
  const { targetX, targetY, targetLabel, arrivalAt, arrivalClock, observedAt } = raw;
  return { targetX, targetY, targetLabel, arrivalAt, arrivalClock, observedAt };
}

/**
 * Walks through the rules and not through the fields of raw: a missing field reaches its rule as
 * undefined, and an extra one goes unnoticed.
 */
function holds<T>(rules: FieldRules<T>, raw: unknown): raw is T {
  if (!isRecord(raw)) return false;
  for (const field in rules) if (!rules[field](raw[field])) return false;
  return true;
}
