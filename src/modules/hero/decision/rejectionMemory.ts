import type { HeroStateSnapshot } from '../state/heroSnapshot.ts';
import type { OasisRecord } from '../state/oasesState.ts';
import type { SimulatorGameReading, SimulatorRunRecord } from '../state/simulatorCycle.ts';
import { isYoungerThan, latestOf, timeOf } from '../timing/isoTime.ts';
import { REJECTION_MEMORY_MS, SIM_RUN_VERDICT } from './decisionCodes.ts';
import { animalsEqual } from './fightKey.ts';
import { gameVerdict, type SafetyLimits } from './gameVerdict.ts';

type LimitsAt = { now: number; settings: SafetyLimits; heroState: Pick<HeroStateSnapshot, 'healthPercent'> };

export function isRecentlyRejected(runs: readonly SimulatorRunRecord[], key: string | null, limits: LimitsAt): boolean {
  return key !== null && runs.some((run) => run.fightKey === key && isStillRejected(run, limits));
}

/** When the game last rejected these animals, at whatever health; 0 when it has not done so lately. */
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

/** The owner may have relaxed his limits since, and the hero may have healed. */
function isStillRejected({ verdict, at, game, inputs }: SimulatorRunRecord, limits: LimitsAt): boolean {
  const { now, settings, heroState } = limits;
  if (verdict !== SIM_RUN_VERDICT.REJECT || !isYoungerThan(timeOf(at), REJECTION_MEMORY_MS, now)) return false;
  if (!game || !inputs) return true;
  const { reasons, preferenceReasons } = gameVerdict(atHealth(game, heroState.healthPercent), settings);
  return reasons.length + preferenceReasons.length > 0;
}

/** The same fight would cost him as much. */
function atHealth(game: SimulatorGameReading, health: number | null): SimulatorGameReading {
  const healthAfter = health === null || game.lossPoints === null ? null : health - game.lossPoints;
  return { ...game, healthBefore: health, healthAfter };
}
