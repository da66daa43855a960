/*
 * Checks raw animal counts of an oasis and derives its defence, head count and upkeep from a fixed
 * table. normalizeAnimals comes first: it turns unknown input into counts by known kind, or gives
 * a reason. The sums all run through sumOver and expect such checked counts.
 */
import { isRecord } from '../../../utils/readers.ts';
import { asCount } from '../state/heroSnapshot.ts';
import { ANIMAL_TYPES, type AnimalCounts, type AnimalKey } from '../state/oasesState.ts';

export { ANIMAL_TYPES, type AnimalCounts, type AnimalKey };

export type AnimalsReason = 'animals-invalid' | 'animal-type-unknown' | 'animal-count-invalid';
/**
 * Exactly one of the two is null, so a test of either narrows the other.
 */
export type CheckedAnimals = { counts: AnimalCounts; reason: null } | { counts: null; reason: AnimalsReason };
export type OasisDefence = { infantry: number; cavalry: number };

type AnimalStats = Readonly<{ name: string; attack: number; defInfantry: number; defCavalry: number; upkeep: number }>;

/**
 * Stats of a single animal; the Record type demands an entry for each key.
 */
const ANIMAL_STATS: Readonly<Record<AnimalKey, AnimalStats>> = {
  u31: { name: 'Rat', attack: 10, defInfantry: 25, defCavalry: 20, upkeep: 1 },
  u32: { name: 'Spider', attack: 20, defInfantry: 35, defCavalry: 40, upkeep: 1 },
  u33: { name: 'Snake', attack: 60, defInfantry: 40, defCavalry: 60, upkeep: 1 },
  u34: { name: 'Bat', attack: 80, defInfantry: 66, defCavalry: 50, upkeep: 1 },
  u35: { name: 'Wild Boar', attack: 50, defInfantry: 70, defCavalry: 33, upkeep: 2 },
  u36: { name: 'Wolf', attack: 100, defInfantry: 80, defCavalry: 70, upkeep: 2 },
  u37: { name: 'Bear', attack: 250, defInfantry: 140, defCavalry: 200, upkeep: 3 },
  u38: { name: 'Crocodile', attack: 450, defInfantry: 380, defCavalry: 240, upkeep: 3 },
  u39: { name: 'Tiger', attack: 200, defInfantry: 170, defCavalry: 250, upkeep: 3 },
  u40: { name: 'Elephant', attack: 600, defInfantry: 440, defCavalry: 520, upkeep: 5 },
};

/** Even an empty oasis defends itself. */
const OASIS_BASE_DEFENCE = 10;

/**
 * hasOwn and not `in`, so that inherited names such as "toString" don't pass as animals.
 */
export function isAnimalKey(key: string): key is AnimalKey {
  return Object.hasOwn(ANIMAL_STATS, key);
}

/** The kinds that are there; the first entry that is wrong decides the reason. */
export function normalizeAnimals(animals: unknown): CheckedAnimals {
  // One bad entry rejects the whole record, as a partial count would make the oasis look weaker
  // than it is.
  if (!isRecord(animals)) return { counts: null, reason: 'animals-invalid' };
  const counts: AnimalCounts = {};
  for (const [key, raw] of Object.entries(animals)) {
    if (!isAnimalKey(key)) return { counts: null, reason: 'animal-type-unknown' };
    const count = asCount(raw);
    if (count === null) return { counts: null, reason: 'animal-count-invalid' };
    // Zeros are checked but left out, so an oasis listing only zeros gives an empty record and no
    // error.
    if (count > 0) counts[key] = count;
  }
  return { counts, reason: null };
}

/**
 * Example: 10 rats and 2 bears give 10 + 250 + 280 = 540 against infantry and 10 + 200 + 400 = 610
 * against cavalry.
 */
export function oasisDefence(counts: AnimalCounts): OasisDefence {
  return {
    infantry: OASIS_BASE_DEFENCE + sumOver(counts, ({ defInfantry }) => defInfantry),
    cavalry: OASIS_BASE_DEFENCE + sumOver(counts, ({ defCavalry }) => defCavalry),
  };
}

export function totalAnimals(counts: AnimalCounts): number {
  return sumOver(counts, () => 1);
}

/** Upkeep also measures experience and reward. */
export function totalUpkeep(counts: AnimalCounts): number {
  // The same 10 rats and 2 bears make 10 + 6 = 16, though they are only 12 animals.
  return sumOver(counts, ({ upkeep }) => upkeep);
}

/**
 * Rounds each kind by itself, so the total can differ from the fraction of the whole: half of 5
 * rats is 2.5 and becomes 3. A kind rounded down to 0 keeps its key, unlike in normalizeAnimals.
 */
export function killedAnimals(counts: AnimalCounts, fraction: number): AnimalCounts {
  return Object.fromEntries(Object.entries(counts).map(([key, count]) => [key, Math.round(count * fraction)]));
}

function sumOver(counts: AnimalCounts, valueOfOne: (stats: AnimalStats) => number): number {
  // Runs over the known kinds and not over the keys given; a kind that is absent adds 0, so empty
  // counts sum to 0.
  return ANIMAL_TYPES.reduce((sum, key) => sum + (counts[key] ?? 0) * valueOfOne(ANIMAL_STATS[key]), 0);
}
