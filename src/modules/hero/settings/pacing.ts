/*
 * Converts the owner's pauses between their stored form and the ranges in force. A stored pause is
 * a pair of minutes, or null to follow the configuration, so a later change there still reaches an
 * owner who kept the configured value. `toStoredPacing` puts in the nulls on the way to storage;
 * `effectivePacing` fills them from the configuration, and the remaining helpers go through it.
 */
import { isDeepStrictEqual } from 'node:util';
import type { Range } from '../../../config/timing.ts';
import type { JsonRecord } from '../../../utils/readers.ts';
import { isWithin } from './settingRules.ts';

export type HeroPacingKey = (typeof HERO_PACING_KEYS)[number];

/** The pauses between decisions and between discovery sessions, in minutes. */
export type HeroPacing = Record<HeroPacingKey, Range>;

type StoredPacing = Readonly<Record<HeroPacingKey, Range | null>>;

export const HERO_PACING_KEYS = ['decisionIntervalMinutes', 'discoveryIntervalMinutes'] as const;

export const HERO_PACING_LIMITS = {
  decisionIntervalMinutes: { min: 5, max: 720 },
  discoveryIntervalMinutes: { min: 5, max: 720 },
} as const;

export function isStoredPacing(key: HeroPacingKey) {
  const isMinutes = isWithin({ type: 'integer', ...HERO_PACING_LIMITS[key] });
  return (value: unknown): value is Range | null => {
    // Null is the one value accepted that isn't an array; undefined is refused.
    if (!Array.isArray(value)) return value === null;
    const [from, to] = value;
    // Equal ends are fine: [5, 5] passes, while [30, 10], [4, 10] and [5, 10, 15] don't.
    return value.length === 2 && isMinutes(from) && isMinutes(to) && from <= to;
  };
}

/** The owner's values, in which a pause that equals the configured one is null: it goes on following that. */
export function toStoredPacing(values: JsonRecord, configured: HeroPacing): JsonRecord {
  // Ranges are arrays, so they are compared by content. A key absent from `values` doesn't match
  // and stays absent.
  const unchanged = HERO_PACING_KEYS.filter((key) => isDeepStrictEqual(values[key], configured[key]));
  return { ...values, ...Object.fromEntries(unchanged.map((key) => [key, null])) };
}

export function pacingDefaults(configured: HeroPacing): HeroPacing {
  return effectivePacing(configured, { decisionIntervalMinutes: null, discoveryIntervalMinutes: null });
}

export function effectivePacing(configured: HeroPacing, stored: StoredPacing): HeroPacing {
  // The copy keeps a caller who changes the result from altering the configured or stored range.
  const inForce = (key: HeroPacingKey) => structuredClone(stored[key] ?? configured[key]);
  return {
    decisionIntervalMinutes: inForce('decisionIntervalMinutes'),
    discoveryIntervalMinutes: inForce('discoveryIntervalMinutes'),
  };
}

/** The timing table with the owner's pauses laid over it. */
export function withPacing<Table extends HeroPacing>(table: Table, stored: StoredPacing): Table {
  // The table serves as its own configuration: a null pause keeps the table's range, and its other
  // entries pass through.
  return { ...table, ...effectivePacing(table, stored) };
}
