import { asFiniteNumber, within } from '../../../utils/readers.ts';

/** One test a field, in the order in which fields are checked and written; a test never changes a value. */
export type SettingRules<S> = { readonly [K in keyof S]: (value: unknown) => value is S[K] };

/** Both ends included. */
export type SettingLimit =
  { type: 'integer'; min: number; max: number } | { type: 'number'; min: number; max: number; step: number };

const STEP_TOLERANCE = 1e-9;

export const isBoolean = (value: unknown): value is boolean => typeof value === 'boolean';

export function isOneOf<const T>(values: readonly T[]) {
  return (value: unknown): value is T => values.some((known) => known === value);
}

export function isWithin(limit: SettingLimit) {
  const read = within(limit.min, limit.max, asFiniteNumber);
  return (raw: unknown): raw is number => {
    const value = read(raw);
    if (value === null) return false;
    if (limit.type === 'integer') return Number.isInteger(value);
    const steps = value / limit.step;
    return Math.abs(steps - Math.round(steps)) < STEP_TOLERANCE;
  };
}
