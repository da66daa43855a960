/*
 * Shared wording for the hero panels: the panel shape, ages and countdowns, places, numbers and
 * back-end codes. Functions named with find answer null when there is nothing to say, so a caller
 * can choose its own fallback; most of the others end in N.A. or a text. The current time is
 * passed in and never read from the clock here.
 */
import type { Section } from '../../../../src/modules/hero/overviews/overviewTypes.ts';
import type { ReasonDetail } from '../../../../src/modules/hero/state/oasisDecision.ts';
import { translate } from '../../../i18n/translate.ts';
import { formatDurationHms } from '../../../parts/build/formats.ts';
import { joinFacts, NOT_AVAILABLE } from '../../../parts/format.ts';
import { findHeroCodeText } from '../../../parts/heroCodes.ts';

/** What a part of the screen shows, by the ids of its elements after "hero". */
export type Panel = {
  values?: Record<string, string>;
  /** Hidden while there is nothing to say. */
  notes?: Record<string, string | null>;
  /** What the back end said, for the title of its words. */
  codes?: Record<string, Codes>;
};

/**
 * Gaps are allowed, so an optional code can be listed without checking it first.
 */
export type Codes = readonly (string | null | undefined)[] | null | undefined;

/** A row of a list or table, with what the back end said. */
export type Told<Text> = { text: Text; codes?: Codes };

type Time = string | null | undefined;

/**
 * A capital letter, then up to 63 more capitals or underscores. Digits, blanks and small letters
 * disqualify a text, which keeps free text out of the places meant for codes.
 */
const CODE = /^[A-Z][A-Z_]{0,63}$/;
const MINUTES_A_DAY = 1440;

/**
 * Folds a missing overview and an unavailable section into one null.
 */
export function contentOf<Content>(section: Section<Content> | undefined): Content | null {
  return section?.available ? section : null;
}

/**
 * A missing time is parsed as an empty string, which gives NaN like any unreadable date, so both
 * become null.
 */
export function timeOf(time: Time): number | null {
  const ms = Date.parse(time ?? '');
  return Number.isNaN(ms) ? null : ms;
}

export function findAge(time: Time, nowMs: number): string | null {
  const ms = timeOf(time);
  if (ms === null) return null;
  // Whole minutes, rounded down. A time ahead of nowMs, for example from clocks that differ,
  // counts as 0 and not as a negative age.
  const minutes = Math.max(0, Math.floor((nowMs - ms) / 60_000));
  if (minutes < 60) return translate('hero.age.minutes', { value: minutes });
  // Hours go on for two full days: 2879 minutes are 47 h, 2880 are 2 d.
  if (minutes < 2 * MINUTES_A_DAY) return translate('hero.age.hours', { value: Math.floor(minutes / 60) });
  return translate('hero.age.days', { value: Math.floor(minutes / MINUTES_A_DAY) });
}

export function formatHeroAge(time: Time, nowMs: number): string {
  return findAge(time, nowMs) ?? NOT_AVAILABLE;
}

/**
 * Rounded up, so 0.4 seconds left still count as 1 and 0 means that the time has come.
 */
export function secondsTo(time: Time, nowMs: number): number | null {
  const ms = timeOf(time);
  return ms === null ? null : Math.max(0, Math.ceil((ms - nowMs) / 1000));
}

/** 1:02:05, or 1:05 within the hour. */
export function timeTo(time: Time, nowMs: number): string {
  const seconds = secondsTo(time, nowMs);
  // Drops an hour part of 00 and then one leading zero: 00:01:05 becomes 1:05, 00:00:05 becomes
  // 0:05 and 01:02:05 becomes 1:02:05.
  return seconds === null ? NOT_AVAILABLE : formatDurationHms(seconds).replace(/^(00:)?0?/, '');
}

/**
 * 0 is a real value and is shown. Null, undefined, NaN and infinity give N.A.
 */
export function heroEstimateText(value: number | null | undefined, suffix = ''): string {
  return Number.isFinite(value) ? `${value}${suffix}` : NOT_AVAILABLE;
}

/**
 * Both coordinates must be whole numbers. 0 is valid, so a test for truth would lose places on the
 * axes.
 */
export function placeText(place: { x: number | null; y: number | null } | null): string {
  return place && Number.isInteger(place.x) && Number.isInteger(place.y) ? `(${place.x}|${place.y})` : NOT_AVAILABLE;
}

export function yesOrNo(value: boolean | null | undefined): string {
  return typeof value === 'boolean' ? translate(value ? 'common.yes' : 'common.no') : NOT_AVAILABLE;
}

export function isCode(text: string | null | undefined): text is string {
  return CODE.test(text ?? '');
}

/**
 * A code without a text is shown as it is, so a new code from the back end stays visible.
 */
export function heroCodeText(code: string, details?: readonly ReasonDetail[]): string {
  return findHeroCodeText(code, details) ?? code;
}

/**
 * Null when no entry is a code, since an empty join is falsy.
 */
export function findCodesText(codes: readonly string[] = [], details?: readonly ReasonDetail[]): string | null {
  const texts = codes.filter(isCode).map((code) => heroCodeText(code, details));
  return texts.join('; ') || null;
}

export function heroCodesText(codes?: readonly string[], details?: readonly ReasonDetail[]): string {
  return findCodesText(codes, details) ?? translate('hero.decision.none');
}

export function verdictText(verdict: string): string {
  if (verdict === 'would-send') return translate('hero.decision.verdictWouldSend');
  return verdict === 'no-go' ? translate('hero.decision.verdictNoGo') : NOT_AVAILABLE;
}

/**
 * Known stops have short names of their own; other codes go through the general code texts. The
 * age follows in both cases.
 */
export function stopText(stop: { code: string | null; at: Time } | null | undefined, nowMs: number): string {
  if (!stop?.code) return NOT_AVAILABLE;
  const name = STOPS.get(stop.code);
  return joinFacts(name ? translate(`hero.stop.${name}`) : heroCodeText(stop.code), formatHeroAge(stop.at, nowMs));
}

const STOPS = new Map(
  Object.entries({
    OASIS_DISCOVERY_COMPLETE: 'complete',
    OASIS_BUDGET_SESSION: 'budgetSession',
    OASIS_BUDGET_DAY: 'budgetDay',
    OASIS_YIELDED: 'yielded',
    OASIS_SESSION_CAP: 'sessionCap',
    OASIS_TIMING_INVALID: 'timingInvalid',
    OASIS_RESPONSE_MISSING: 'responseMissing',
    OASIS_GEOMETRY_MISMATCH: 'geometryMismatch',
    HERO_HOME_UNKNOWN: 'homeUnknown',
  } as const),
);
