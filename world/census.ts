import { wrap } from './model/map.ts';
import type { Point, World } from './model/types.ts';

/** A player as the daily count of the world finds him. A population has a value a day, the newest first. */
export type Resident = {
  uid: number;
  name: string;
  allianceId: number;
  tribe: number;
  villages: (Point & { vid: number; name: string; population: (number | null)[] })[];
};

export type CensusOptions = { host: string; now: number; days?: number };

export const CENSUS_DAYS = 8;

const DAY_MS = 86_400_000;
const MAP_RADIUS = 200;
const MAP_SIDE = 2 * MAP_RADIUS + 1;
/** Shares no divisor with the number of tiles, so that its multiples meet none twice. */
const SCATTER = 7_919;

/** What a control plane tells of a world with these players, counted every midnight. */
export function censusOf(residents: readonly Resident[], { host, now, days = CENSUS_DAYS }: CensusOptions) {
  const midnights = Array.from({ length: days }, (_, age) =>
    new Date(now - (now % DAY_MS) - age * DAY_MS).toISOString(),
  );
  const players = residents.map(({ villages, ...player }) => ({
    ...player,
    allianceTag: player.allianceId === 0 ? '' : `A${player.allianceId}`,
    population: midnights.map((_, age) => sumOf(villages.map(({ population }) => population[age] ?? null))),
    villages: villages.map((village, index) => ({
      ...village,
      isCapital: index === 0,
      population: midnights.map((_, age) => village.population[age] ?? null),
    })),
  }));
  return {
    ok: true,
    schemaVersion: 1,
    worldHost: host,
    status: 'ready',
    mapRadius: MAP_RADIUS,
    generatedAt: midnights[0],
    snapshots: midnights.map((fetchedAt) => ({ day: fetchedAt.slice(0, 10), fetchedAt })),
    villageIndex: residents.flatMap(({ uid, allianceId, villages }) =>
      villages.map(({ vid, x, y }) => [vid, x, y, uid, allianceId]),
    ),
    players,
  };
}

/** Everybody who has a village in the practice world, its own player first. */
export function residentsOf({ player, villages, tiles }: World): Resident[] {
  const own = villages.map(({ id, name, x, y }) => ({ vid: id, name, x, y, population: historyOf(300, 0) }));
  const residents = new Map<number, Resident>([
    [player.id, { uid: player.id, name: player.name, allianceId: 0, tribe: player.tribe, villages: own }],
  ]);
  for (const tile of tiles) {
    if (tile.kind !== 'village') continue;
    const { id: vid, name, x, y, owner, tribe } = tile;
    const resident = residents.get(owner.id) ?? {
      uid: owner.id,
      name: owner.name,
      allianceId: owner.allianceId,
      tribe,
      villages: [],
    };
    resident.villages.push({ vid, name, x, y, population: historyOf(tile.population, idleDaysOf(owner.id)) });
    residents.set(owner.id, resident);
  }
  return [...residents.values()];
}

/** So many players of three villages each, all over the map; every fifth is in an alliance. */
export function crowdOf(count: number): Resident[] {
  return Array.from({ length: count }, (_, index) => ({
    uid: 100_000 + index,
    name: `Settler ${index + 1}`,
    allianceId: index % 5 === 0 ? 100 + (index % 200) : 0,
    tribe: 1 + (index % 3),
    villages: [0, 1, 2].map((nth) => {
      const number = 3 * index + nth;
      const tile = (number * SCATTER) % MAP_SIDE ** 2;
      const place = { x: wrap(tile), y: wrap(Math.floor(tile / MAP_SIDE)) };
      const population = historyOf(50 + (number % 40), idleDaysOf(index));
      return { vid: 100_000 + number, name: `Village ${nth + 1}`, ...place, population };
    }),
  }));
}

/** By his number: of four players, two have long stood still, one has for three days, and one still grows. */
function idleDaysOf(uid: number): number {
  return [CENSUS_DAYS, 6, 3, 0][uid % 4] ?? 0;
}

function historyOf(today: number, idleDays: number): number[] {
  return Array.from({ length: CENSUS_DAYS }, (_, age) => Math.max(1, today - Math.max(0, age - idleDays)));
}

function sumOf(values: (number | null)[]): number | null {
  return values.reduce((sum, value) => (value === null ? sum : (sum ?? 0) + value), null);
}
