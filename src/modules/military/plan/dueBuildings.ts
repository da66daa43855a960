/*
 * Decides which training buildings to visit now and when the next planned visit is. Both questions
 * go through the same due check on the saved state, so a building is either due or a candidate for
 * a later wake-up. A paused building is neither. Nothing here changes the states.
 */
import type { TrainingBuildingEntry, TrainingBuildingType, VillageRecord } from '../../../config/village.ts';
import { activeBuildingsOf } from '../../villages/villageMilitary.ts';
import { type BuildingStates, type MilitaryBuildingStateEntry, stateKeyOf } from '../state/buildingState.ts';
import { type MilitaryConfig, resolveTargetSeconds } from './observationPlan.ts';
import { remainingSeconds } from './visitSchedule.ts';

export type PlannedVisit = { villageId: string; buildingType: TrainingBuildingType; visitReason?: string };

export type StatesAt = { states: BuildingStates; nowMs: number };

/** The emptiest queue first; last whichever could not be opened, since that can end a pass. Unknown states make all due. */
export function listDueBuildings(
  config: MilitaryConfig,
  village: VillageRecord,
  { states, nowMs }: StatesAt,
): TrainingBuildingEntry[] {
  const entryOf = (building: TrainingBuildingEntry) => states.buildings?.[stateKeyOf(village.id, building)];
  // The fill is the remaining queue as a part of the target: 48 minutes of four hours give 0.2.
  // Without a known end it is -1, which sorts before an empty queue's 0. MAX_VALUE is used since
  // Infinity minus Infinity would be NaN in the sort.
  const fillOf = (building: TrainingBuildingEntry) => {
    const { queueEndAt, reason } = entryOf(building)?.schedule ?? {};
    if (reason === 'unopened') return Number.MAX_VALUE;
    return queueEndAt ? remainingSeconds(queueEndAt, nowMs) / resolveTargetSeconds(config, building) : -1;
  };
  return activeBuildingsOf(village)
    .filter((building) => isBuildingDue(entryOf(building), nowMs))
    .sort((one, other) => fillOf(one) - fillOf(other));
}

/** The earliest visit planned after `sinceMs`, unless the worker looks again before it anyway. */
export function nextMilitaryVisit(
  config: MilitaryConfig,
  villages: readonly VillageRecord[],
  { states, nowMs, sinceMs }: StatesAt & { sinceMs: number },
): (PlannedVisit & { delayMs: number }) | null {
  const visits = villages.flatMap((village) =>
    activeBuildingsOf(village).flatMap((building) => {
      const entry = states.buildings?.[stateKeyOf(village.id, building)];
      // Buildings without an entry or a schedule have no planned time to wake up for.
      if (!entry?.schedule || entry.pausedAt !== null || isBuildingDue(entry, sinceMs)) return [];
      const { needVisitAt, reason } = entry.schedule;
      // A visit that came due after `sinceMs` may already lie in the past, so the delay is raised
      // to 1 ms.
      const delayMs = Math.max(1, Date.parse(needVisitAt) - nowMs);
      return { delayMs, villageId: village.id, buildingType: building.type, ...(reason && { visitReason: reason }) };
    }),
  );
  const [earliest] = visits.sort((one, other) => one.delayMs - other.delayMs);
  return earliest && earliest.delayMs <= resolveVisitHorizonMs(config) ? earliest : null;
}

/**
 * No entry means due; an entry without a schedule is due unless paused.
 */
function isBuildingDue(entry: MilitaryBuildingStateEntry | undefined, nowMs: number): boolean {
  if (!entry) return true;
  return entry.pausedAt === null && (!entry.schedule || Date.parse(entry.schedule.needVisitAt) <= nowMs);
}

function resolveVisitHorizonMs({ militaryRecheckMinutes, timing }: MilitaryConfig): number {
  return Math.max(militaryRecheckMinutes, timing.militaryCheckInterval[1]) * 60_000;
}
