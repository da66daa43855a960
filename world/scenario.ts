import { readFileSync } from 'node:fs';
import { withFarmland } from './farmland.ts';
import type {
  Adventure,
  Amounts,
  Delivery,
  Guests,
  Hero,
  LastRaid,
  Offer,
  Player,
  Point,
  Tile,
  Troops,
} from './model/types.ts';
import type { UnitKey } from './model/units.ts';
import type { StatePatch, SwitchTime } from './switches.ts';

/** All a world begins with. Records are kept by id, or by place as `"-14|-3"`, so that a scenario can name one. */
export type Plan = {
  speed: number;
  /** A factor on the defence of all animals, in fights and in the combat simulator. */
  animalsDefence: number;
  herdsGrow: boolean;
  player: Player;
  villages: Readonly<Record<string, VillagePlan>>;
  hero: Hero;
  adventures: Adventure[];
  /** How many more there are, somewhere around the hero's home. */
  moreAdventures: number;
  /** An adventure or an oasis the hero is just setting out for. */
  heroSetsOut: Point | null;
  tiles: Readonly<Record<string, TilePlan>>;
  farmLists: Readonly<Record<string, FarmListPlan>>;
  /** So many lists of so many rows each, instead of the named ones. */
  farmland: { lists: number; rows: number };
  /** Foreign troops that set out for own villages. */
  incoming: MarchPlan[];
  switches: StatePatch;
  /** Switches that turn by themselves. */
  later: (SwitchTime & { switches: StatePatch })[];
};
export type VillagePlan = Point & {
  name: string;
  capital?: boolean;
  /** One level for all fields, or 18. */
  fields?: number | number[];
  /** By slot: a building's key, or `wall`, and its level. */
  buildings?: Readonly<Record<string, readonly [key: string, level: number]>>;
  /** Without it the storages are half full. */
  stock?: Amounts;
  troops?: Troops;
  guests?: Guests[];
  researched?: UnitKey[];
  /** Slots whose next level is under way; a new building is named by its key. */
  orders?: { slot: number; building?: string; seconds?: number }[];
  training?: { building: string; unit: UnitKey; count: number }[];
  /** Goods just sent, and open offers; `resource` counts from 0. */
  deliveries?: Pick<Delivery, 'to' | 'amounts'>[];
  offers?: Pick<Offer, 'give' | 'want'>[];
};
export type TilePlan = Tile extends infer T ? (T extends Tile ? Omit<T, 'x' | 'y'> : never) : never;
export type FarmListPlan = {
  name: string;
  village: number;
  expanded?: boolean;
  targets: FarmTargetPlan[];
  /** How many more targets there are: each one comes with a village of its own to raid. */
  rows?: number;
};
export type FarmTargetPlan = Point & {
  unit: UnitKey;
  count: number;
  active?: boolean;
  lastRaid?: Omit<LastRaid, 'at'> & { minutesAgo: number };
};
export type MarchPlan = {
  on: number;
  from: Point;
  kind: 'attack' | 'raid' | 'support';
  troops: Troops;
  setsOutInSeconds?: number;
  travelsSeconds: number;
  /** Comes again so long after it set out. */
  everySeconds?: number;
  /** Turned back so long after it set out. */
  recalledAfterSeconds?: number;
};

type Patch<T> = T extends readonly unknown[] ? T : T extends object ? { [K in keyof T]?: Patch<T[K]> | null } : T;
/** What differs from `scenarios/default.json`: records merge, lists and values replace, null removes. */
export type Scenario = Patch<Plan>;

const DEFAULT_SCENARIO = new URL('scenarios/default.json', import.meta.url);

export function readScenario(file: string | URL): Scenario {
  return JSON.parse(readFileSync(file, 'utf8'));
}

export function planOf(scenario: Scenario): Plan {
  const defaults: Plan = JSON.parse(readFileSync(DEFAULT_SCENARIO, 'utf8'));
  const unknown = Object.keys(scenario).find((key) => !(key in defaults));
  if (unknown) throw new Error(`A scenario has no "${unknown}": it knows ${Object.keys(defaults).join(', ')}`);
  return withFarmland(overlay(defaults, scenario));
}

function overlay<T extends object>(base: T, patch: object): T {
  const merged = { ...base };
  for (const [key, value] of Object.entries(patch)) {
    const old: unknown = Reflect.get(merged, key);
    if (value === null) Reflect.deleteProperty(merged, key);
    else Reflect.set(merged, key, isRecord(old) && isRecord(value) ? overlay(old, value) : value);
  }
  return merged;
}

const isRecord = (value: unknown): value is object =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
