/*
 * Checks what was typed into the hero's forms and gives back either a value to save or the
 * messages for the invalid fields. The readers mark an invalid field with null; answerOf collects
 * these, and a single one withholds the whole value. Fields refused by the back end pass through
 * the same messagesFor, so both kinds of error read alike. The numeric limits are passed in with
 * each call.
 */
import type { HeroDecisionSettingKey, HeroOverview } from '../../../../src/control/hero/heroAnswers.ts';
import type { HeroPacingKey } from '../../../../src/modules/hero/settings/pacing.ts';
import type { SettingLimit } from '../../../../src/modules/hero/settings/settingRules.ts';
import { findText } from '../../../i18n/translate.ts';
import { fieldsOf } from '../../../parts/fields.ts';
import { NOT_AVAILABLE } from '../../../parts/format.ts';

export type FormAnswer = { ok: true; value: object } | { ok: false; messages: string[] };

/** A switch as it stands, a number as it was typed. */
export type DecisionForm = Record<HeroDecisionSettingKey, boolean | string>;
export type PacingForm = Record<HeroPacingKey, [from: string, to: string]>;
export type AdventureForm = {
  enabled: boolean;
  minHealthHardPercent: string;
  maxDurationMinutes: string;
  order: string;
};

type Limits = Partial<Record<string, SettingLimit>>;
type Bounds = { min: number; max: number; step?: number };

export const SETTING_BLOCKS = {
  rules: ['excludeFarmListOases', 'skipRecentOwnRaidHours', 'minExpectedRewardResources', 'radiusFields'],
  safety: [
    'minHealthPercent',
    'maxPredictedLossPoints',
    'minHealthAfterPercent',
    'minWinMargin',
    'maxSendsPerDay',
    'avoidAutoDodgeWindows',
  ],
} as const satisfies Record<string, readonly HeroDecisionSettingKey[]>;

export const PACING_KEYS = ['decisionIntervalMinutes', 'discoveryIntervalMinutes'] as const;

const SETTING_MESSAGES = 'hero.settings.invalid.';
/**
 * Room for the rounding error of a division, far smaller than any real miss of a step.
 */
const STEP_TOLERANCE = 1e-9;

/** The decision settings with the pacing, checked against the limits that the back end has named. */
export function readDecisionForm(form: DecisionForm, pacing: PacingForm, overview: HeroOverview): FormAnswer {
  const limits: Limits = overview.decisionSettingLimits;
  // A switch passes as it is: false is a valid value, since null alone means invalid.
  const settings = Object.entries(form).map(
    ([key, typed]) => [key, typeof typed === 'boolean' ? typed : readNumber(typed, limits[key])] as const,
  );
  const pairs = PACING_KEYS.map((key) => [key, readPair(pacing[key], overview.pacing.limits[key])] as const);
  // The pairs come after the settings, which puts the pacing messages last.
  return answerOf([...settings, ...pairs], SETTING_MESSAGES, boundsOf(overview));
}

export function readAdventureForm(form: AdventureForm, limits: Limits): FormAnswer {
  // An order other than the two known ones becomes null and is reported like a bad number.
  const value = {
    enabled: form.enabled,
    minHealthHardPercent: readNumber(form.minHealthHardPercent, limits.minHealthHardPercent),
    maxDurationMinutes: readNumber(form.maxDurationMinutes, limits.maxDurationMinutes),
    order: ['list', 'shortest'].includes(form.order) ? form.order : null,
  };
  return answerOf(Object.entries(value), 'hero.adventures.settings.invalid.', limits);
}

/** What the back end has refused, in the words of the form's own check; the pacing last. */
export function refusedFieldMessages(errors: readonly unknown[] = [], overview: HeroOverview): string[] {
  // Errors with another code are skipped. The path is cut to the form's own key:
  // "features.oases.minWinMargin" becomes "minWinMargin".
  const fields = errors
    .map(fieldsOf)
    .flatMap(({ code, field }) => (code === 'invalid-value' ? String(field).replace(/^features\.oases\./, '') : []));
  const rank = (field: string) => Number(field in overview.pacing.limits);
  // The set leaves one message for a field refused twice. The rank is 0 for settings and 1 for
  // pacing, and as the sort is stable, fields of equal rank keep their order.
  const inOrder = [...new Set(fields)].sort((one, other) => rank(one) - rank(other));
  return messagesFor(inOrder, SETTING_MESSAGES, boundsOf(overview));
}

function boundsOf({ decisionSettingLimits, pacing }: HeroOverview): Partial<Record<string, Bounds>> {
  return { ...decisionSettingLimits, ...pacing.limits };
}

function answerOf(
  fields: (readonly [key: string, value: unknown])[],
  prefix: string,
  bounds: Partial<Record<string, Bounds>>,
): FormAnswer {
  const invalid = fields.flatMap(([key, value]) => (value === null ? key : []));
  if (invalid.length > 0) return { ok: false, messages: messagesFor(invalid, prefix, bounds) };
  return { ok: true, value: Object.fromEntries(fields) };
}

function messagesFor(keys: string[], prefix: string, bounds: Partial<Record<string, Bounds>>): string[] {
  // Placeholders come first and known bounds overwrite them, so a field without bounds still gets
  // its message. A key without a text adds none.
  const unknown = { min: NOT_AVAILABLE, max: NOT_AVAILABLE, step: NOT_AVAILABLE };
  return keys.flatMap((key) => findText(prefix + key, { ...unknown, ...bounds[key] }) ?? []);
}

function readNumber(typed: string, limit: SettingLimit | undefined): number | null {
  // A comma counts as the decimal sign: "1,5" is read as 1.5. Just the first is replaced, so
  // "1,234,5" is not a number and fails.
  const text = typed.trim().replace(',', '.');
  const value = Number(text);
  // Written as a negation so that NaN fails too. A field without a known limit is invalid whatever
  // was typed.
  if (!limit || !(value >= limit.min && value <= limit.max)) return null;
  // Number reads an empty text as 0 and accepts "1e3", so the range alone is not enough; the
  // pattern asks for plain digits.
  if (limit.type === 'integer') return /^\d+$/.test(text) ? value : null;
  // Steps count from zero, not from the minimum. With a step of 0.1, 0.3 gives 2.9999999999999996
  // and passes through the tolerance, while 0.25 gives 2.5 and is refused.
  const steps = value / limit.step;
  return /^\d+(\.\d+)?$/.test(text) && Math.abs(steps - Math.round(steps)) < STEP_TOLERANCE ? value : null;
}

function readPair(typed: readonly string[], { min, max }: Bounds): number[] | null {
  const [from = null, to = null] = typed.map((text) => readNumber(text, { type: 'integer', min, max }));
  // Both ends must be valid and in order: "5" and "15" give [5, 15], the reverse gives null. Equal
  // ends are allowed.
  return from !== null && to !== null && from <= to ? [from, to] : null;
}
