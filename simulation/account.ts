import type { DirectBuildRequest } from '../src/modules/economy/direct/directBuildRequest.ts';
import type { FarmSettings } from '../src/modules/farm/farmSettings.ts';
import { distance } from '../world/model/map.ts';
import type { Point } from '../world/model/types.ts';
import { type MarchPlan, planOf, type Scenario, type VillagePlan } from '../world/scenario.ts';
import { SWITCHES } from '../world/switches.ts';
import { type Chance, createChance } from './chance.ts';

/** A player's world, and what he wants of his bot there. */
export type Account = {
  scenario: Scenario;
  capital: Holding;
  /** The capital first. */
  villages: Holding[];
  farming: Partial<FarmSettings>;
  heroDecidesEveryMinutes: [least: number, most: number];
  /** An empty village to which every dodge goes. */
  refuge: Point;
  gold: { finishingADay: number; exchangingADay: number; reserve: number };
  /** The game lets him finish constructions for gold, and the bot knows how. */
  canFinish: boolean;
};

export type Holding = { id: number; plan: VillagePlan; builds: DirectBuildRequest[]; trains: boolean; dodges: boolean };

export const BARRACKS_SLOT = 22;

const FIRST_ID = 20_001;
const CAPITAL = { x: -12, y: 7 };
const REFUGE = { x: -19, y: 14 };
const ATTACKER = { x: -3, y: 12 };
const CROP_SLOTS = [2, 8, 9, 12, 13, 15];
const ROMANS = 1;
const NAMES = [
  ...['Oakford', 'Ölmühle', 'Ковель', '東の村', 'قرية النخيل', 'Çiğdem', "O'Hara & Sons", '<b>bold</b>', '"Home"'],
  ...['02', '(12|7)', 'New village', 'New village', '🌾 Fields', 'A name of 20 letters', 'Level 5', 'undefined'],
];
const FARMING: readonly [Account['farming'], ...Account['farming'][]] = [
  { farmingStrategy: 'hybrid' },
  { farmingStrategy: 'bounty' },
  { sendAllEnabled: true, sendAllStartMode: 'per-list' },
  { sendAllEnabled: true, sendAllStartMode: 'start-all' },
];

/** The capital farms, trains and has crop to spare; the second village trains; the third eats more than it grows. */
export function drawAccount(seed: number, { hours = 24, villages: wanted = 0 } = {}): Account {
  const chance = createChance(seed);
  const tribe = chance.oneOf([1, 2, 3, 6, 7] as const);
  const plus = chance.toss();
  const farming = chance.oneOf(FARMING);
  const count = wanted || chance.between(3, 12);
  const names = chance.shuffled(NAMES);
  const places = chance.shuffled(freePlaces());

  const holdingAt = (index: number): Holding => {
    const name = names[index] ?? `Village ${index + 1}`;
    const place = index === 0 ? CAPITAL : (places[index] ?? CAPITAL);
    const plan = { name, ...place, ...villageAt(index, chance) };
    return { id: FIRST_ID + index, plan, builds: drawBuilds(plan, chance), trains: index < 2, dodges: index % 4 !== 3 };
  };
  const capital = holdingAt(0);
  const villages = [capital, ...Array.from({ length: count - 1 }, (_, index) => holdingAt(index + 1))];

  const scenario: Scenario = {
    speed: 1,
    adventures: [{ x: -9, y: 5, place: 'cave', title: 'Cave', hard: false }],
    player: { tribe, plus, gold: 400, villagesAllowed: count },
    villages: Object.fromEntries(villages.map(({ id, plan }) => [id, plan])),
    tiles: { [`${REFUGE.x}|${REFUGE.y}`]: emptyVillage() },
    farmLists: { 702: null, 703: { rows: chance.between(5, 9) }, 704: { rows: 2 }, 705: null },
    incoming: drawAttacks(villages, hours, chance),
  };
  const gold = { finishingADay: 2 * chance.between(2, 4), exchangingADay: 3 * chance.between(2, 4), reserve: 20 };
  // Drawn last, so that a seed's world stays what it was.
  const numbers = chance.oneOf(SWITCHES.frame.numbers);
  return {
    scenario: { ...scenario, switches: { frame: { numbers } } },
    capital,
    villages,
    farming,
    gold,
    refuge: REFUGE,
    canFinish: plus && tribe !== ROMANS,
    // In a short run too he must get his turn, between an adventure and a dodge.
    heroDecidesEveryMinutes: hours < 6 ? [15, 20] : [50, 70],
  };
}

/** Laid over the default world's village of the same number, where there is one. */
function villageAt(index: number, chance: Chance): Omit<VillagePlan, 'name' | keyof Point> {
  const level = index === 0 ? 9 : chance.between(5, 7);
  const fields = Array.from({ length: 18 }, (_, at) => level + (index === 0 && CROP_SLOTS.includes(at + 1) ? 3 : 0));
  const storage = index === 0 ? 15 : level + 5;
  const buildings = {
    20: ['warehouse', storage],
    21: ['granary', storage],
    25: ['marketplace', index === 0 ? 20 : chance.between(3, 8)],
    26: ['mainBuilding', chance.between(5, 10)],
    39: ['rallyPoint', chance.between(1, 5)],
    ...(index < 2 && { [BARRACKS_SLOT]: ['barracks', 3] as const }),
  } as const;
  const common = { fields, buildings, orders: [], deliveries: [], offers: [] };
  if (index === 0) {
    return { ...common, capital: true, stock: [14_000, 14_000, 26_000, 29_000], troops: { t1: 400, t3: 6, t11: 1 } };
  }
  if (index === 2) return { ...common, fields: 4, stock: [3_000, 3_000, 3_000, 200], troops: { t1: 400 } };
  return { ...common, troops: { t1: chance.between(40, 120), t2: chance.between(0, 20) } };
}

/** Single fields, two buildings and a new one, and then all fields for as long as the days may last. */
function drawBuilds({ fields, buildings, capital }: VillagePlan, chance: Chance): DirectBuildRequest[] {
  const levelOf = (slotId: number) =>
    buildings?.[slotId]?.[1] ?? (typeof fields === 'number' ? fields : (fields?.[slotId - 1] ?? 0));
  const field = (slotId: number) =>
    ({ kind: 'resource-field-upgrade-to-level', slotId, targetLevel: levelOf(slotId) + 1 }) as const;
  const building = (slotId: number) =>
    ({ kind: 'building-upgrade-to-level', slotId, targetLevel: levelOf(slotId) + chance.between(1, 2) }) as const;
  const founding = { kind: 'building-construct', slotId: 33, buildingKey: 'residence', targetLevel: 2 } as const;
  const items = [field(1), field(5), ...chance.shuffled([field(4), field(6), building(20), building(26), founding])];
  return [
    { kind: 'draft', items },
    { kind: 'resource-group-upgrade-to-level', group: 'all', targetLevel: capital ? 13 : 10 },
  ];
}

/** One in the first hour, then one every few; some come in two waves, and some turn back. */
function drawAttacks(villages: readonly Holding[], hours: number, chance: Chance): MarchPlan[] {
  const attacks: MarchPlan[] = [];
  for (let at = 60; at < hours * 3_600; at += chance.between(3_600, 6 * 3_600)) {
    const isFirst = attacks.length === 0;
    const attack: MarchPlan = {
      on: FIRST_ID + (isFirst ? 1 : chance.between(0, villages.length - 1)),
      from: ATTACKER,
      kind: chance.oneOf(['attack', 'raid']),
      troops: { t1: chance.between(50, 200) },
      setsOutInSeconds: at,
      travelsSeconds: chance.between(2_700, 3_600),
    };
    const twist = isFirst ? 'none' : chance.oneOf(['none', 'none', 'none', 'secondWave', 'recall']);
    attacks.push(twist === 'recall' ? { ...attack, recalledAfterSeconds: chance.between(60, 1_200) } : attack);
    if (twist === 'secondWave') attacks.push({ ...attack, setsOutInSeconds: at + chance.between(1, 90) });
  }
  return attacks;
}

/** Around the capital, where the default world has nothing. */
function freePlaces(): Point[] {
  const { tiles, adventures } = planOf({ farmLists: { 703: null, 704: null, 705: null } });
  const taken = new Set([...Object.keys(tiles), ...adventures.map(({ x, y }) => `${x}|${y}`)]);
  const square = Array.from({ length: 121 }, (_, at) => ({
    x: CAPITAL.x - 5 + (at % 11),
    y: CAPITAL.y - 5 + Math.floor(at / 11),
  }));
  return square.filter((place) => !taken.has(`${place.x}|${place.y}`) && distance(place, CAPITAL) >= 2);
}

function emptyVillage() {
  const owner = { id: 599, name: 'Nobody', allianceId: 0 };
  const stock = [0, 0, 0, 0] as const;
  return { kind: 'village', id: 20_999, name: 'Refuge', owner, tribe: 1, population: 2, stock, troops: {} } as const;
}
