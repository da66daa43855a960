import type { VillageRecord } from '../../../config/village.ts';
import { readOr } from '../../../utils/readOr.ts';
import { normalizeMilitaryConfig } from '../../villages/villageMilitary.ts';
import type { TroopWaitAnswer } from '../visit/cycle.ts';
import { log, type TroopWaitSource } from './workerDeps.ts';

/** For one visit: answers only a wait, and tells each reason once. An army that can't answer holds nothing back. */
export function createTroopWaitReader(troops: TroopWaitSource, village: VillageRecord): () => TroopWaitAnswer | null {
  const told = new Set<TroopWaitAnswer['reason']>();

  return function readTroopWait() {
    if (normalizeMilitaryConfig(village).resourceMode !== 'military') return null;
    const answer = readOr(() => troops.shouldBuildWaitForTroops(village), null);
    if (!answer) return null;
    const { wait, reason, buildings = [] } = answer;
    if (!told.has(reason)) {
      const verdict = wait ? `waits for the troops of ${buildings.join(', ')}` : 'does not wait for troops';
      log.info(`${village.name || village.id}: ${verdict} (${reason}).`);
    }
    told.add(reason);
    return wait ? answer : null;
  };
}

/** When each building that holds the village back is next refilled, or else runs empty. */
export function readTroopRefillTimes(
  troops: TroopWaitSource,
  villageId: string,
  { buildings = [] }: TroopWaitAnswer,
  nowMs: number,
): number[] {
  return buildings.flatMap((building) => {
    const [type = '', ...id] = building.split(':');
    const schedule = readOr(() => troops.getTrainingSchedule(villageId, type, id.join(':')), null);
    const times = [schedule?.needVisitAt, schedule?.queueEndAt].map((time) => Date.parse(time ?? ''));
    return times.find((atMs) => atMs > nowMs) ?? [];
  });
}
