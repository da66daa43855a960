/*
 * Joins two data files, the facts of the buildings and their levels, into one map by gid, built at
 * the first lookup and kept from then on. Lookups by gid or key go through that map and throw on
 * an unknown one, while a missing level or slot comes back as undefined. The village helpers rest
 * on the order of its slots.
 */
import { lazyData } from './data.ts';
import type { Amounts, Slot, Tribe, Village } from './types.ts';

export type LevelRow = {
  level: number;
  wood: number;
  clay: number;
  iron: number;
  crop: number;
  upkeep: number;
  buildTimeSeconds1x: number;
  storageCapacity?: number;
};
export type Building = {
  gid: number;
  key: string;
  name: string;
  maxLevel: number;
  isResourceField: boolean;
  singleInstance?: boolean;
  /**
   * Left out, no second one may be built: standingOf then measures the highest existing one
   * against infinity.
   */
  additionalInstancesAllowedAfterLevel?: number;
  prerequisites?: { buildingKey: string; level: number }[];
  restrictions?: {
    capital?: 'forbidden' | 'required';
    conflictsWith?: string[];
    notWithGid?: number[];
    tribesAllowed?: string[];
  };
  /**
   * Its mere presence counts, even as an empty list: standingOf then refuses the building once any
   * village of the world has one.
   */
  unsupportedPrerequisites?: unknown[];
  levels: LevelRow[];
};

export const RALLY_POINT_SLOT = 39;
export const WALL_SLOT = 40;
export const MAIN_BUILDING = 15;
export const RALLY_POINT = 16;
export const MARKETPLACE = 17;
const WALLS: Partial<Record<Tribe, number>> = { 1: 31, 2: 32, 3: 33 };
const FIELD_LIMIT_OUTSIDE_CAPITAL = 10;

const facts = lazyData<Omit<Building, 'levels'>[]>('buildings/shared.json');
const levels = lazyData<{ gid: number; levels: LevelRow[] }[]>('buildings/levels.json');
let byGid: Map<number, Building> | undefined;

/** Every building of the game by its id. */
export function buildings(): ReadonlyMap<number, Building> {
  // A gid without an entry among the levels gets an empty list, so nextLevel has nothing to offer
  // for it.
  byGid ??= new Map(
    facts().map((entry) => [
      entry.gid,
      { ...entry, levels: levels().find(({ gid }) => gid === entry.gid)?.levels ?? [] },
    ]),
  );
  return byGid;
}

export function buildingOf(gid: number): Building {
  const building = buildings().get(gid);
  if (!building) throw new Error(`There is no building ${gid}`);
  return building;
}

export function gidOfKey(key: string): number {
  const building = [...buildings().values()].find((entry) => entry.key === key);
  if (!building) throw new Error(`There is no building "${key}"`);
  return building.gid;
}

export const wallOf = (tribe: Tribe): number => WALLS[tribe] ?? 0;

export const rowOf = (gid: number, level: number): LevelRow | undefined =>
  buildingOf(gid).levels.find((row) => row.level === level);

export const costOf = ({ wood, clay, iron, crop }: LevelRow): Amounts => [wood, clay, iron, crop];

export const isField = (slotId: number): boolean => slotId <= 18;

export const topLevel = (village: Village, gid: number): number =>
  buildingOf(gid).isResourceField && !village.capital ? FIELD_LIMIT_OUTSIDE_CAPITAL : buildingOf(gid).maxLevel;

export function slotOf(village: Village, id: number): Slot | undefined {
  // Slot ids start at 1, so slot 39 lies at position 38, and id 0 gives undefined.
  return village.slots[id - 1];
}

/** The highest building of a type, whether finished or just begun. */
export function highest(village: Village, gid: number): Slot | undefined {
  // The filter makes a new array; sorting the slots themselves would break the lookup by position
  // in slotOf.
  return village.slots.filter((slot) => slot.gid === gid).sort((a, b) => b.level - a.level)[0];
}

/** Its finished level; 0 when the village lacks it. */
export const levelOf = (village: Village, gid: number): number => highest(village, gid)?.level ?? 0;
