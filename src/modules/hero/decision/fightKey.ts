import { ANIMAL_TYPES, type AnimalCounts, normalizeAnimals } from '../combat/animals.ts';
import type { FightHero } from '../combat/fightHero.ts';
import type { SimulatorRunRecord } from '../state/simulatorCycle.ts';
import { isYoungerThan, timeOf } from '../timing/isoTime.ts';
import { REJECTION_MEMORY_MS, SIM_RUN_VERDICT } from './decisionCodes.ts';

/** Names one exact fight: the oasis, its animals and the hero. Null while any of it is unknown. */
export function fightKey(mapId: number, animals: AnimalCounts | null, hero: FightHero | null): string | null {
  const counts = countList(animals);
  if (!counts || typeof hero?.horse !== 'boolean') return null;
  const numbers = [mapId, ...counts, hero.health, hero.strengthPoints, hero.offPoints, hero.horse ? 1 : 0];
  return numbers.every(Number.isInteger) ? numbers.join(',') : null;
}

export function isRecentlyRejected(runs: readonly SimulatorRunRecord[], key: string | null, nowMs: number): boolean {
  const isRejection = (run: SimulatorRunRecord) => run.verdict === SIM_RUN_VERDICT.REJECT && run.fightKey === key;
  return (
    key !== null && runs.some((run) => isRejection(run) && isYoungerThan(timeOf(run.at), REJECTION_MEMORY_MS, nowMs))
  );
}

export function animalsEqual(one: AnimalCounts | null, other: AnimalCounts | null): boolean {
  const counts = countList(one);
  return counts !== null && counts.join() === countList(other)?.join();
}

function countList(animals: AnimalCounts | null): number[] | null {
  const { counts } = normalizeAnimals(animals);
  return counts && ANIMAL_TYPES.map((key) => counts[key] ?? 0);
}
