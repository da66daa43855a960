/*
 * Decides whether construction in one village should hold back so that its resources go to troops.
 * The checks run from settings to stored state, and the first that fails names the reason to go on
 * building. After them the stored schedules are sifted twice: for readings that still count, then
 * for queues short enough to refill. It works from what earlier visits stored and opens no page
 * itself.
 */
import type { VillageRecord } from '../../../config/village.ts';
import {
  getActiveTrainingBuildings,
  normalizeMilitaryConfig,
  resolveMilitaryExecutionMode,
  resourceShareKey,
} from '../../villages/villageMilitary.ts';
import { type BuildingSchedule, stateKeyOf } from '../state/buildingState.ts';
import type { StatesAt } from './dueBuildings.ts';
import { type MilitaryConfig, resolveTargetSeconds } from './observationPlan.ts';
import { needsRefill } from './visitSchedule.ts';

export type TroopWaitAnswer =
  { wait: true; reason: 'waiting-for-troops'; buildings: string[] } | { wait: false; reason: NoWaitReason };

type NoWaitReason =
  | 'not-military-mode'
  | 'military-off'
  | 'military-dry-run'
  | 'military-state-unreadable'
  | 'no-fresh-troop-observation'
  | 'troop-queues-at-target';

/** Where troops come first, building waits while a queue is short that lacks nothing but resources. */
export function shouldBuildWaitForTroops(
  config: MilitaryConfig,
  village: VillageRecord,
  { isMilitaryEnabled, states, nowMs }: StatesAt & { isMilitaryEnabled: boolean },
): TroopWaitAnswer {
  const military = normalizeMilitaryConfig(village);
  const goOn = (reason: NoWaitReason): TroopWaitAnswer => ({ wait: false, reason });
  if (military.resourceMode !== 'military') return goOn('not-military-mode');
  // A village without `enabled` counts as enabled; an explicit false is needed to switch it off.
  if (village.enabled === false || !military.enabled || !isMilitaryEnabled) return goOn('military-off');
  if (resolveMilitaryExecutionMode(config.mode, military) !== 'live') return goOn('military-dry-run');
  if (!states.ok) return goOn('military-state-unreadable');

  // A building without an entry has no schedule and drops out here, as does a paused one: waiting
  // for it would hold construction up for troops that no visit is about to order.
  const fresh = getActiveTrainingBuildings(military).flatMap((building) => {
    const { pausedAt, schedule } = states.buildings[stateKeyOf(village.id, building)] ?? {};
    return schedule?.fillable && pausedAt === null && isFresh(schedule) ? { building, schedule } : [];
  });
  if (fresh.length === 0) return goOn('no-fresh-troop-observation');
  // Short means that at least a minimum batch fits below the target. With a target of 14,400 s and
  // a minimum batch of 600 s, a queue counts as short once less than 13,800 s of it are left.
  const short = fresh.filter(({ building, schedule }) => {
    return needsRefill(schedule, resolveTargetSeconds(config, building) - config.minTrainingBatchSeconds, nowMs);
  });
  if (short.length === 0) return goOn('troop-queues-at-target');
  return {
    wait: true,
    reason: 'waiting-for-troops',
    buildings: short.map(({ building }) => resourceShareKey(building)),
  };

  function isFresh({ observedAt, queueEndAt, needVisitAt }: BuildingSchedule): boolean {
    if (observedAt === null || queueEndAt === null) return false;
    const maxAgeMs = config.militaryTroopObservationMaxAgeMinutes * 60_000;
    // Either is enough. With a maximum age of 30 minutes, a reading 50 minutes old still counts
    // while the planned visit is 10 minutes ahead, and stops counting once that visit is due.
    return nowMs - Date.parse(observedAt) <= maxAgeMs || Date.parse(needVisitAt) > nowMs;
  }
}
