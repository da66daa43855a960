import { DAY_MS } from '../../../utils/durations.ts';
import type { PopulationSeries, WorldSnapshot } from './inactiveResponse.ts';

export type Growth = { runSnapshots: number; daysWithoutGrowth: number | null; confirmed: boolean };

/** For each snapshot, the calendar days from it to the newest; null for a day that no calendar has. */
export type SnapshotAges = readonly (number | null)[];

const CONFIRMED_MIN_DAYS = 5;
const CONFIRMED_MIN_SNAPSHOTS = 3;

export function snapshotAges(snapshots: readonly WorldSnapshot[]): SnapshotAges {
  const newestDay = snapshots[0]?.day ?? '';
  return snapshots.map(({ day }) => calendarDaysBetween(newestDay, day));
}

/** How far back from the newest snapshot the population never grew; a missing value ends that run. */
export function analyzeGrowth(population: PopulationSeries, ages: SnapshotAges): Growth {
  if (typeof population[0] !== 'number') return { runSnapshots: 0, daysWithoutGrowth: null, confirmed: false };
  let runSnapshots = 1;
  while ((deltaAt(population, runSnapshots - 1) ?? 1) <= 0) runSnapshots += 1;
  const daysWithoutGrowth = ages[runSnapshots - 1] ?? null;
  const confirmed = (daysWithoutGrowth ?? 0) >= CONFIRMED_MIN_DAYS && runSnapshots >= CONFIRMED_MIN_SNAPSHOTS;
  return { runSnapshots, daysWithoutGrowth, confirmed };
}

/** The change to each snapshot from the one before it. */
export function populationDeltas(series: PopulationSeries): (number | null)[] {
  return series.slice(1).map((_, index) => deltaAt(series, index));
}

function deltaAt(series: PopulationSeries, index: number): number | null {
  const newer = series[index];
  const older = series[index + 1];
  return typeof newer === 'number' && typeof older === 'number' ? newer - older : null;
}

function calendarDaysBetween(newerDay: string, olderDay: string): number | null {
  const days = Math.round((Date.parse(`${newerDay}T00:00:00Z`) - Date.parse(`${olderDay}T00:00:00Z`)) / DAY_MS);
  return Number.isNaN(days) ? null : days;
}
