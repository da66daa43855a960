import type { OasisRecord } from '../state/oasesState.ts';
import type { SimulatorRunRecord } from '../state/simulatorCycle.ts';
import { isYoungerThan, latestOf, timeOf } from '../timing/isoTime.ts';
import { REJECTION_MEMORY_MS, SIM_RUN_VERDICT } from './decisionCodes.ts';
import { animalsEqual } from './fightKey.ts';
import { gameVerdict, type SafetyLimits } from './gameVerdict.ts';

type LimitsAt = { now: number; settings: SafetyLimits };

export function isRecentlyRejected(runs: readonly SimulatorRunRecord[], key: string | null, limits: LimitsAt): boolean {
  return key !== null && runs.some((run) => run.fightKey === key && isStillRejected(run, limits));
}

/** When the game last rejected these animals, whatever the hero was like then; 0 when it has not done so lately. */
export function lastRejectionMs(
  runs: readonly SimulatorRunRecord[],
  { mapId, animals }: Pick<OasisRecord, 'mapId' | 'animals'>,
  limits: LimitsAt,
): number {
  const rejections = runs.filter(
    (run) => run.mapId === mapId && animalsEqual(run.animals, animals) && isStillRejected(run, limits),
  );
  return latestOf(...rejections.map(({ at }) => timeOf(at))) ?? 0;
}

/** The owner may have relaxed his limits since. */
function isStillRejected({ verdict, at, game, inputs }: SimulatorRunRecord, { now, settings }: LimitsAt): boolean {
  if (verdict !== SIM_RUN_VERDICT.REJECT || !isYoungerThan(timeOf(at), REJECTION_MEMORY_MS, now)) return false;
  if (!game || !inputs) return true;
  const { reasons, preferenceReasons } = gameVerdict(game, settings);
  return reasons.length + preferenceReasons.length > 0;
}
