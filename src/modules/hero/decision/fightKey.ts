import { ANIMAL_TYPES, type AnimalCounts, normalizeAnimals } from '../combat/animals.ts';
import type { FightHero } from '../combat/fightHero.ts';
import type { OasisRecord } from '../state/oasesState.ts';
import type { SimulatorRunRecord } from '../state/simulatorCycle.ts';
import { isYoungerThan, latestOf, timeOf } from '../timing/isoTime.ts';
import { REJECTION_MEMORY_MS, SIM_RUN_VERDICT } from './decisionCodes.ts';

/** Names one exact fight: the oasis, its animals and the hero. Null while any of it is unknown. */
export function fightKey(mapId: number, animals: AnimalCounts | null, hero: FightHero | null): string | null {
  const counts = countList(animals);
  if (!counts || typeof hero?.horse !== 'boolean') return null;
  const numbers = [mapId, ...counts, hero.health, hero.strengthPoints, hero.offPoints, hero.horse ? 1 : 0];
  return numbers.every(Number.isInteger) ? numbers.join(',') : null;
}

export function isRecentlyRejected(runs: readonly SimulatorRunRecord[], key: string | null, nowMs: number): boolean {
  return key !== null && recentRejections(runs, nowMs).some((run) => run.fightKey === key);
}

/** When the game last rejected these animals, whatever the hero was like then; 0 when it has not done so lately. */
export function lastRejectionMs(
  runs: readonly SimulatorRunRecord[],
  { mapId, animals }: Pick<OasisRecord, 'mapId' | 'animals'>,
  nowMs: number,
): number {
  const rejections = recentRejections(runs, nowMs).filter(
    (run) => run.mapId === mapId && animalsEqual(run.animals, animals),
  );
  return latestOf(...rejections.map(({ at }) => timeOf(at))) ?? 0;
}

export function animalsEqual(one: AnimalCounts | null, other: AnimalCounts | null): boolean {
  const counts = countList(one);
  return counts !== null && counts.join() === countList(other)?.join();
}

function recentRejections(runs: readonly SimulatorRunRecord[], nowMs: number): SimulatorRunRecord[] {
  return runs.filter(
    ({ verdict, at }) => verdict === SIM_RUN_VERDICT.REJECT && isYoungerThan(timeOf(at), REJECTION_MEMORY_MS, nowMs),
  );
}

function countList(animals: AnimalCounts | null): number[] | null {
  const { counts } = normalizeAnimals(animals);
  return counts && ANIMAL_TYPES.map((key) => counts[key] ?? 0);
}
