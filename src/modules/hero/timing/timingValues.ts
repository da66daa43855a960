import type { Range, timingDefaults } from '../../../config/timing.ts';

/** The hero's timing as it is configured; nobody has checked its numbers yet. */
export type HeroTimingTable = ReturnType<typeof timingDefaults>['hero'];

export type TimingCheck<Timing> =
  { ok: true; timing: Timing; invalid: [] } | { ok: false; timing: null; invalid: string[] };

/** Never 0: to the page driver that means no limit, and as a pause it is not a person's. */
function isDuration(value: unknown): value is number {
  return typeof value === 'number' && Number.isSafeInteger(value) && value >= 1;
}

export function isRange(value: unknown): value is Range {
  if (!Array.isArray(value) || value.length !== 2) return false;
  const [from, to] = value;
  return isDuration(from) && isDuration(to) && from <= to;
}

/** A copy of the named values, or the names of those that fail: nothing is mended key by key. */
export function checkTiming<Key extends keyof HeroTimingTable>(
  table: HeroTimingTable,
  { ranges, durations }: { ranges: readonly Key[]; durations: readonly Key[] },
): TimingCheck<Readonly<Pick<HeroTimingTable, Key>>> {
  const invalid = [
    ...ranges.filter((key) => !isRange(table[key])),
    ...durations.filter((key) => !isDuration(table[key])),
  ];
  if (invalid.length > 0) return { ok: false, timing: null, invalid };
  const entries = [...ranges, ...durations].map((key) => [key, structuredClone(table[key])]);
  return { ok: true, timing: Object.fromEntries(entries), invalid: [] };
}
