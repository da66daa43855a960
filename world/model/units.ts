import { lazyData } from './data.ts';
import type { Amounts, Tribe, Troops } from './types.ts';

export type Unit = {
  name: string;
  building: string;
  attack: number;
  defenceInfantry: number;
  defenceCavalry: number;
  speed: number;
  cost: Amounts;
  upkeep: number;
  trainingSeconds1x: number;
  carries: number;
};
export type UnitKey = (typeof UNIT_KEYS)[number];

/** In the order of every table; the eleventh is the hero. */
export const UNIT_KEYS = ['t1', 't2', 't3', 't4', 't5', 't6', 't7', 't8', 't9', 't10', 't11'] as const;
export const HERO: UnitKey = 't11';
export const SOLDIERS: readonly UnitKey[] = UNIT_KEYS.slice(0, 10);

const HERO_UPKEEP = 6;
/** Name, attack, defence against infantry and cavalry, upkeep. */
const ANIMALS = [
  ['Rat', 10, 25, 20, 1],
  ['Spider', 20, 35, 40, 1],
  ['Snake', 60, 40, 60, 1],
  ['Bat', 80, 66, 50, 1],
  ['Wild Boar', 50, 70, 33, 2],
  ['Wolf', 100, 80, 70, 2],
  ['Bear', 250, 140, 200, 3],
  ['Crocodile', 450, 380, 240, 3],
  ['Tiger', 200, 170, 250, 3],
  ['Elephant', 600, 440, 520, 5],
] as const;

const tribes =
  lazyData<Record<`tribe${number}`, { name: string; units: Partial<Record<UnitKey, Unit>> }>>('units.json');

export function unitOf(tribe: Tribe, key: UnitKey): Unit {
  const unit = tribe === 4 ? animalOf(key) : key === HERO ? HERO_UNIT : tribes()[`tribe${tribe}`]?.units[key];
  if (!unit) throw new Error(`Tribe ${tribe} has no unit ${key}`);
  return unit;
}

export const tribeName = (tribe: Tribe): string => (tribe === 4 ? 'Nature' : (tribes()[`tribe${tribe}`]?.name ?? ''));

/** Scouts are the first of their people who can't fight. */
export const scoutOf = (tribe: Tribe): UnitKey => UNIT_KEYS.find((key) => unitOf(tribe, key).attack === 0) ?? HERO;

/** The class of a unit's picture: `u21`, or `uhero`. */
export const unitClass = (tribe: Tribe, key: UnitKey): string =>
  key === HERO ? 'uhero' : `u${(tribe - 1) * 10 + Number(key.slice(1))}`;

/** The kinds that are there, in the order of every table. */
export const presentUnits = (troops: Troops): [UnitKey, number][] =>
  UNIT_KEYS.flatMap((key): [UnitKey, number][] => (troops[key] ? [[key, troops[key]]] : []));

export const withoutNoughts = (troops: Troops): Troops => Object.fromEntries(presentUnits(troops));

export const upkeepOf = (tribe: Tribe, troops: Troops): number =>
  presentUnits(troops).reduce((sum, [key, count]) => sum + count * unitOf(tribe, key).upkeep, 0);

/** Adds troops to others, or takes them away with `sign` -1. */
export function addTroops(troops: Troops, change: Troops, sign: 1 | -1 = 1): Troops {
  return Object.fromEntries(UNIT_KEYS.map((key) => [key, (troops[key] ?? 0) + sign * (change[key] ?? 0)]));
}

const HERO_UNIT: Unit = {
  name: 'Hero',
  building: 'heroMansion',
  attack: 0,
  defenceInfantry: 0,
  defenceCavalry: 0,
  speed: 7,
  cost: [0, 0, 0, 0],
  upkeep: HERO_UPKEEP,
  trainingSeconds1x: 0,
  carries: 0,
};

function animalOf(key: UnitKey): Unit | undefined {
  const animal = ANIMALS[UNIT_KEYS.indexOf(key)];
  if (!animal) return undefined;
  const [name, attack, defenceInfantry, defenceCavalry, upkeep] = animal;
  return { ...HERO_UNIT, name, building: '', attack, defenceInfantry, defenceCavalry, upkeep };
}
