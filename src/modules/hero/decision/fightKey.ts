/*
 * Identifies a fight by its numbers and compares animal counts, both through one list in the fixed
 * order of ANIMAL_TYPES. Absent animals count as zero, so {u37: 9} and {u37: 9, u31: 0} are the
 * same.
 */
import { ANIMAL_TYPES, type AnimalCounts, normalizeAnimals } from '../combat/animals.ts';
import type { FightHero } from '../combat/fightHero.ts';

/** Names one exact fight: the oasis, its animals and the hero. Null while any of it is unknown. */
export function fightKey(mapId: number, animals: AnimalCounts | null, hero: FightHero | null): string | null {
  const counts = countList(animals);
  if (!counts || typeof hero?.horse !== 'boolean') return null;
  const numbers = [mapId, ...counts, hero.health, hero.strengthPoints, hero.offPoints, hero.horse ? 1 : 0];
  return numbers.every(Number.isInteger) ? numbers.join(',') : null;
}

export function animalsEqual(one: AnimalCounts | null, other: AnimalCounts | null): boolean {
  const counts = countList(one);
  // Unknown animals equal nothing, not even other unknown ones.
  return counts !== null && counts.join() === countList(other)?.join();
}

function countList(animals: AnimalCounts | null): number[] | null {
  const { counts } = normalizeAnimals(animals);
  return counts && ANIMAL_TYPES.map((key) => counts[key] ?? 0);
}
