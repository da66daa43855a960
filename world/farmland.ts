/*
 * Fills up a plan before a world is built from it: each row that a farm list asks for by number
 * becomes a farm village on the map and a target in that list. `farmListsOf` settles which lists
 * there are, `placesAround` proposes places ring by ring and `farm` makes up the village with its
 * row. Nothing is random, so the same plan gives the same farmland, and the plan passed in is left
 * unchanged.
 */
import { isAt, wrap } from './model/map.ts';
import type { Point } from './model/types.ts';
import type { FarmListPlan, FarmTargetPlan, Plan, TilePlan } from './scenario.ts';

const FIRST_LIST = 801;
const FIRST_ID = 30_000;
const NAME_STARTS = ['Ash', 'Birch', 'Crow', 'Deer', 'Elm', 'Fern', 'Goose', 'Hazel', 'Kings', 'Lark', 'Moss', 'Oat'];
const NAME_ENDS = ['ford', 'ham', 'wick', 'ton', 'by', 'dale', 'field', 'stead', 'mere', 'combe', 'thorpe'];
/** Nearer than this, everything is placed by hand. */
const NEAREST_FIELDS = 8;
const STEP_FIELDS = 3;
const PHALANX_CARRIES = 35;

/** Grows the rows that farm lists ask for by number, each with a village of its own to raid. */
export function withFarmland(plan: Plan): Plan {
  const tiles = { ...plan.tiles };
  const places = new Map<number, Generator<Point, never>>();
  let grown = 0;

  const growRow = (villageId: number, home: Point): FarmTargetPlan => {
    // One generator per village is shared by all its lists, so a second list goes on where the
    // first stopped.
    const free = places.get(villageId) ?? placesAround(home);
    places.set(villageId, free);
    const isTaken = (place: Point) =>
      `${place.x}|${place.y}` in tiles || Object.values(plan.villages).some((village) => isAt(village, place));
    let place = free.next().value;
    while (isTaken(place)) place = free.next().value;
    // The counter runs on across all lists, which keeps the ids apart. Names repeat only after 132
    // farms, as 12 starts meet 11 ends.
    const { village, row } = farm(grown++);
    // Marks the place as taken for the rows that follow, including those of other villages whose
    // rings overlap.
    tiles[`${place.x}|${place.y}`] = village;
    return { ...place, ...row };
  };

  const farmLists = Object.entries(farmListsOf(plan)).map(([id, { rows = 0, ...list }]) => {
    const home = plan.villages[list.village];
    // A list whose village is not in the plan gets no rows but stays in the result.
    const added = home ? Array.from({ length: rows }, () => growRow(list.village, home)) : [];
    return [id, { ...list, targets: [...list.targets, ...added] }];
  });
  return { ...plan, farmLists: Object.fromEntries(farmLists), tiles };
}

/** The named lists, or as many as the farmland asks for. */
function farmListsOf({ farmland, farmLists, villages }: Plan): Readonly<Record<string, FarmListPlan>> {
  if (farmland.lists === 0) return farmLists;
  // The capital owns the generated lists, or the first village if none is a capital.
  const [home] = Object.entries(villages).find(([, { capital }]) => capital) ?? Object.keys(villages);
  const lists = Array.from({ length: farmland.lists }, (_, index) => [
    FIRST_LIST + index,
    { name: `Farms ${index + 1}`, village: Number(home), targets: [], rows: farmland.rows },
  ]);
  return Object.fromEntries(lists);
}

/** Ring after ring around a village. */
function* placesAround({ x, y }: Point): Generator<Point, never> {
  for (let ring = NEAREST_FIELDS; ; ring++) {
    // Each pass yields one place on each of the four sides. Ring 8 runs through -8, -5, -2, 1, 4
    // and 7, so 24 places; the end is left out, because the next side starts at that corner.
    for (let along = -ring; along < ring; along += STEP_FIELDS) {
      yield { x: wrap(x + along), y: wrap(y + ring) };
      yield { x: wrap(x + ring), y: wrap(y - along) };
      yield { x: wrap(x - along), y: wrap(y - ring) };
      yield { x: wrap(x - ring), y: wrap(y + along) };
    }
  }
}

/** Most farms are empty; now and then one is guarded, and its last raid tells. */
function farm(index: number): { village: TilePlan; row: Omit<FarmTargetPlan, keyof Point> } {
  const result = index % 9 === 4 ? 'lost' : index % 9 === 7 ? 'losses' : 'won';
  // Gives 5 to 20 troops. Index 7 is a raid with losses: 49 % 16 is 1, so 6 troops and a loot of
  // 210.
  const count = 5 + ((index * 7) % 16);
  const loot = result === 'lost' ? 0 : count * PHALANX_CARRIES;
  const stock = 300 + ((index * 37) % 500);
  return {
    village: {
      kind: 'village',
      id: FIRST_ID + index,
      name: `${NAME_STARTS[index % NAME_STARTS.length]}${NAME_ENDS[index % NAME_ENDS.length]}`,
      owner: { id: FIRST_ID + index, name: `Farmer ${index + 1}`, allianceId: 0 },
      tribe: 1,
      population: 10 + ((index * 13) % 60),
      stock: [stock, stock, stock, stock],
      troops: { t1: { lost: 60, losses: 2, won: 0 }[result] },
    },
    row: {
      unit: 't1',
      count,
      active: index % 11 !== 5,
      ...(index % 10 !== 9 && { lastRaid: { result, loot, averageLoot: loot, minutesAgo: 30 + ((index * 17) % 400) } }),
    },
  };
}
