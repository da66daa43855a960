/*
 * Filters the listed players of a world and turns those who pass into sorted rows. Each player
 * considered gets a verdict: either a finished row or the name of the filter that hid him, which
 * is then counted. Distances run from each of his villages to the closest origin, and the nearest
 * village stands for the player.
 */
import { wrappedDistance } from '../../../utils/worldMap.ts';
import type { InactiveFinderFilters } from './finderFilters.ts';
import type { HiddenCounts, History, InactiveFinderRow, Measured, MeasureOrigin } from './finderTypes.ts';
import { analyzeGrowth, type Growth, populationDeltas, snapshotAges } from './growth.ts';
import type { ListedPlayer, ListedVillage, PopulationSeries, ReadyResponse } from './inactiveResponse.ts';
import { isAlly, type OwnPlayer } from './ownWorld.ts';

/**
 * The type demands at least one origin, so measure can start from the first without a check.
 */
export type Origins = readonly [MeasureOrigin, ...MeasureOrigin[]];

export type Search = {
  filters: InactiveFinderFilters;
  /** Whether days without growth hide anybody. */
  isByDays: boolean;
  origins: Origins;
  own: OwnPlayer;
  ownVids: ReadonlySet<number>;
};

type MeasuredVillage = Measured & { village: ListedVillage };

type Order = (a: InactiveFinderRow, b: InactiveFinderRow) => number;

const NATAR_UID = 1;

/**
 * Equal distances are settled by uid, which keeps the order the same from one search to the next.
 */
const byDistance: Order = (a, b) => a.distance - b.distance || a.uid - b.uid;

const ORDERS: Readonly<Record<InactiveFinderFilters['sortBy'], Order>> = {
  distance: byDistance,
  daysWithoutGrowth: (a, b) => highestFirst(a.daysWithoutGrowth, b.daysWithoutGrowth) || byDistance(a, b),
  growth: (a, b) => highestFirst(a.latestGrowth, b.latestGrowth) || byDistance(a, b),
};

export function noneHidden(): HiddenCounts {
  return { ownAlliance: 0, withAlliance: 0, population: 0, daysWithoutGrowth: 0, distance: 0 };
}

/** A row is made only for who has passed every filter: most of a world is too far away. */
export function findRows({ players, snapshots, mapRadius }: ReadyResponse, search: Search) {
  const { filters, isByDays, origins, own, ownVids } = search;
  const ages = snapshotAges(snapshots);
  const rows: InactiveFinderRow[] = [];
  const hidden = noneHidden();

  for (const player of players) {
    // The player's own villages are taken out by vid as well, apart from the uid check that
    // follows.
    const villages = player.villages.filter(({ vid }) => !ownVids.has(vid));
    // Whoever is skipped here appears neither in the rows nor in the hidden counts.
    if (player.uid === own.uid || player.uid === NATAR_UID || villages.length === 0) continue;
    const verdict = judge(player, villages);
    // A text verdict is a key of the counts; anything else is a row.
    if (typeof verdict === 'string') hidden[verdict] += 1;
    else rows.push(verdict);
  }
  return { rows: rows.sort(ORDERS[filters.sortBy]), hidden };

  // The first filter that fails names the reason, so the order of the checks decides the counts.
  // Growth and distances are worked out only for players whom the simpler checks have let through.
  function judge(player: ListedPlayer, villages: ListedVillage[]): InactiveFinderRow | keyof HiddenCounts {
    // Must come before the general alliance filter, or allies would be counted under withAlliance
    // whenever that filter is on.
    if (isAlly(player, own)) return 'ownAlliance';
    if (filters.withoutAlliance && player.allianceId !== 0) return 'withAlliance';
    if (!isWithin(player.population[0], filters.populationFrom, filters.populationTo)) return 'population';
    const growth = analyzeGrowth(player.population, ages);
    // Where the days without growth are unknown, the player is hidden as long as this filter
    // applies.
    if (isByDays && !isWithin(growth.daysWithoutGrowth, filters.minDaysWithoutGrowth, null)) return 'daysWithoutGrowth';
    const measured = villages.map((village) => measure(village, origins, mapRadius));
    // With no start value, reduce would throw on an empty list; findRows has already skipped
    // players without villages. On a tie the earlier village stays.
    const nearest = measured.reduce((best, next) => (next.distance < best.distance ? next : best));
    if (!isWithin(nearest.distance, filters.distanceFrom, filters.distanceTo)) return 'distance';
    return toRow(player, growth, nearest, measured);
  }
}

function measure(village: ListedVillage, origins: Origins, mapRadius: number): MeasuredVillage {
  let measuredFrom = origins[0];
  let distance = Number.POSITIVE_INFINITY;
  for (const origin of origins) {
    const fields = wrappedDistance(origin, village, mapRadius);
    // Only a shorter distance replaces the best one, so on a tie the origin listed first is kept.
    if (fields >= distance) continue;
    measuredFrom = origin;
    distance = fields;
  }
  return { village, distance, measuredFrom };
}

/**
 * The nearest village is split from its distance and origin, which become the player's own. The
 * first delta is the latest growth; without one it is null and the player does not count as
 * growing.
 */
function toRow(
  { uid, name, allianceId, allianceTag, tribe, population }: ListedPlayer,
  growth: Growth,
  { village: nearest, ...where }: MeasuredVillage,
  measured: MeasuredVillage[],
): InactiveFinderRow {
  const history = historyOf(population);
  const latestGrowth = history.deltas[0] ?? null;
  return {
    uid,
    name,
    allianceId,
    allianceTag,
    tribe,
    ...history,
    ...growth,
    ...where,
    latestGrowth,
    growing: (latestGrowth ?? 0) > 0,
    villageCount: measured.length,
    nearestVillage: placeOf(nearest),
    villages: measured
      .map(({ village, ...from }) => ({
        ...placeOf(village),
        isCapital: village.isCapital,
        ...historyOf(village.population),
        ...from,
      }))
      .sort((a, b) => a.distance - b.distance || a.vid - b.vid),
  };
}

function placeOf({ vid, name, x, y }: ListedVillage) {
  return { vid, name, x, y };
}

/**
 * The series is copied, so a change to a row's history doesn't reach the response it came from.
 */
function historyOf(series: PopulationSeries): History {
  return { population: series[0] ?? null, populationHistory: [...series], deltas: populationDeltas(series) };
}

/**
 * Both bounds are inclusive and null leaves a side open. A value that is no number fails even with
 * both sides open, so a player without a current population is hidden under population.
 */
function isWithin(value: number | null | undefined, from: number | null, to: number | null): boolean {
  return typeof value === 'number' && (from === null || value >= from) && (to === null || value <= to);
}

/**
 * Sorts downwards with null last: 7 and 3 give 3 - 7 = -4, so 7 comes first; null and 3 give 1 - 0
 * = 1, so null goes behind. Two nulls give 0 and leave the choice to the distance.
 */
function highestFirst(a: number | null, b: number | null): number {
  return a === null || b === null ? Number(a === null) - Number(b === null) : b - a;
}
