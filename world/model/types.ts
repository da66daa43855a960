import type { UnitKey } from './units.ts';

/** Wood, clay, iron, crop. */
export type Amounts = readonly [number, number, number, number];
/** 1 Romans, 2 Teutons, 3 Gauls, 4 nature, 6 Egyptians, 7 Huns. */
export type Tribe = 1 | 2 | 3 | 4 | 6 | 7;
/** Units by key; `t11` is the hero. A missing key means none. */
export type Troops = Partial<Record<UnitKey, number>>;
export type Point = { x: number; y: number };

export type Player = {
  id: number;
  name: string;
  password: string;
  tribe: Exclude<Tribe, 4>;
  plus: boolean;
  goldClub: boolean;
  gold: number;
  silver: number;
  villagesAllowed: number;
};

export type Village = Point & {
  id: number;
  name: string;
  capital: boolean;
  /** Slot N at index N - 1: 1 to 18 fields, 19 to 38 buildings, 39 rally point, 40 wall. */
  slots: Slot[];
  stock: Amounts;
  orders: BuildOrder[];
  /** Orders ever taken here: each one uses up the addresses offered before it. */
  ordersTaken: number;
  /** Own troops at home, the hero among them. */
  troops: Troops;
  /** Troops of others, and of own other villages, that stand here. */
  guests: Guests[];
  /** Units that can be trained. */
  researched: UnitKey[];
  training: TrainingOrder[];
};

/** `gid` 0 and level 0: nothing stands there. A new building under way has its `gid` and level 0. */
export type Slot = { id: number; gid: number; level: number };
export type BuildOrder = {
  id: number;
  slotId: number;
  gid: number;
  level: number;
  cost: Amounts;
  startsAt: number;
  endsAt: number;
};
export type TrainingOrder = {
  id: number;
  gid: number;
  unit: UnitKey;
  count: number;
  finished: number;
  msEach: number;
  endsAt: number;
};
export type Guests = { from: Point; tribe: Tribe; troops: Troops };

export type Owner = { id: number; name: string; allianceId: number };
/** What stands on the map besides own villages; every other place is wilderness. */
export type Tile = Point &
  (
    | { kind: 'oasis'; bonus: Bonus[]; animals: Troops; owner?: Owner; lastRaid?: RaidOnOasis }
    | {
        kind: 'village';
        id: number;
        name: string;
        owner: Owner;
        tribe: Tribe;
        population: number;
        stock: Amounts;
        troops: Troops;
      }
    | { kind: 'valley'; fields: number }
  );
/** `resource` counts from 0, as in `Amounts`. */
export type Bonus = { resource: 0 | 1 | 2 | 3; percent: number };
export type RaidOnOasis = { at: number; loot: number; couldCarry: number };

export type Movement = {
  id: number;
  kind: 'attack' | 'raid' | 'support' | 'return' | 'adventure';
  /** The own village the troops belong to; null for everybody else's. */
  homeId: number | null;
  tribe: Tribe;
  from: Point;
  to: Point;
  troops: Troops;
  /** Carried home. */
  loot: Amounts;
  sentAt: number;
  arrivesAt: number;
};

export type FarmList = { id: number; name: string; villageId: number; expanded: boolean; targets: FarmTarget[] };
export type FarmTarget = Point & {
  id: number;
  unit: UnitKey;
  count: number;
  active: boolean;
  lastRaid: LastRaid | null;
  /** The movement sent last. */
  sent?: number;
};
export type LastRaid = { result: 'won' | 'losses' | 'lost'; loot: number; averageLoot: number; at: number };

export type Hero = {
  homeId: number;
  health: number;
  experience: number;
  /** Fields an hour. */
  speed: number;
  /** Attribute points spent, and those still free. */
  strengthPoints: number;
  offPoints: number;
  defPoints: number;
  productionPoints: number;
  freePoints: number;
  /** What his equipment gives. */
  mounted: boolean;
  itemStrength: number;
  damageReduction: number;
  /** Percent of his health he regains a day, and of experience and of speed on the way home he gains. */
  itemHealth: number;
  itemExperience: number;
  itemReturnSpeed: number;
  /** Already part of `speed`. */
  itemMountedSpeed: number;
  /** Set while he is dead. */
  revivesAt?: number;
};
export type Adventure = Point & { place: string; title: string; hard: boolean };

/** Merchants on their way, laden or, when `returning`, empty. */
export type Delivery = {
  id: number;
  villageId: number;
  to: Point;
  amounts: Amounts;
  merchants: number;
  /** How often they still go, this time counted. */
  runs: number;
  returning: boolean;
  arrivesAt: number;
};
export type Offer = {
  id: number;
  villageId: number;
  give: { resource: number; amount: number };
  want: { resource: number; amount: number };
  merchants: number;
};

export type WorldEvent = { at: number; happen: () => void };

/** Everything the game knows, as of `now`. */
export type World = {
  now: number;
  /** How many times faster than the plain game everything is produced, built, trained and travelled. */
  speed: number;
  /** How many times better animals defend than their figures say; only the combat simulator gives it away. */
  animalsDefence: number;
  player: Player;
  villages: Village[];
  tiles: Tile[];
  movements: Movement[];
  farmLists: FarmList[];
  hero: Hero;
  adventures: Adventure[];
  deliveries: Delivery[];
  offers: Offer[];
  /** What will happen, earliest first. */
  events: WorldEvent[];
  lastId: number;
  /** Writes a change of the world into the ledger. */
  note: (change: string, facts?: Readonly<Record<string, unknown>>) => void;
};
