/*
 * Works out how much stock each training building must leave for the next build and for the
 * buildings still to be visited in the same pass. The closure holds two pieces of state: the set
 * of buildings still waiting, and a pool fixed at the first readable stock. A caller asks
 * reservedFor before ordering and calls markVisited afterwards, which frees that building's share
 * for the rest. Use a new reservation for each pass, since neither piece is ever reset.
 */
import type { TrainingBuildingEntry, VillageRecord } from '../../../config/village.ts';
import {
  getActiveTrainingBuildings,
  MAX_RESOURCE_SHARE_TOTAL,
  normalizeMilitaryConfig,
  resourceShareKey,
  sumOfActiveShares,
} from '../../villages/villageMilitary.ts';
import { type Amounts, eachSlot, formatAmounts, type ReadAmounts, wholeAmounts } from '../amounts.ts';
import { logBuilding, logVillage } from '../militaryLog.ts';
import { stateKeyOf } from '../state/buildingState.ts';
import type { StatesAt } from './dueBuildings.ts';
import { type MilitaryConfig, resolveTargetSeconds } from './observationPlan.ts';
import { needsRefill } from './visitSchedule.ts';

/** What each building of one pass leaves in stock: the next build's cost, and the shares of those still to come. */
export type ShareReservation = {
  reservedFor(building: TrainingBuildingEntry, observation: { stock: ReadAmounts }): Amounts | null;
  /** What a later pass will keep from it: the next build's cost, and of the rest all but its own part. */
  laterFor(building: TrainingBuildingEntry): LaterReservation;
  markVisited(building: TrainingBuildingEntry): void;
};

export type LaterReservation = { reserved: Amounts | null; ownPart: number };

export function createShareReservation(
  config: MilitaryConfig,
  village: VillageRecord,
  { buildReserved, states, nowMs }: StatesAt & { buildReserved: Amounts | null },
): ShareReservation {
  const military = normalizeMilitaryConfig(village);
  const shares = military.resourceShares;
  const buildings = getActiveTrainingBuildings(military);
  const total = sumOfActiveShares(shares, buildings);
  if (total > MAX_RESOURCE_SHARE_TOTAL) {
    logVillage(
      village,
      `⚠️ Resource shares of the enabled buildings add up to ${total}% (over 100%); ` +
        'each building still keeps the shares of the others reserved',
    );
  }
  // The saved states are consulted once, here. Later in the pass the set changes through
  // markVisited alone.
  const waiting = new Set(buildings.filter((building) => !isShareReleasedByState(building)).map(resourceShareKey));
  /** Frozen at the first stock, so that no share shrinks because another building trained before. */
  let pool: Amounts | null = null;

  return {
    markVisited: (building) => waiting.delete(resourceShareKey(building)),
    reservedFor(building, observation) {
      // While the stock is unreadable the pool stays null, so the next building with a readable
      // stock sets it.
      pool ??= frozenPool(wholeAmounts(observation.stock), buildReserved);
      if (total === 0 || !pool) return buildReserved;
      const others = reservationForOthers(pool, otherShares(building));
      const own = shares[resourceShareKey(building)];
      logBuilding(building, `Share ${own ? `${own}%` : 'none'} | reserved for others: ${formatAmounts(others)}`);
      return eachSlot((slot) => (buildReserved?.[slot] ?? 0) + others[slot]);
    },
    laterFor(building) {
      // The own part is whatever no waiting building claims, not just the configured share: with
      // 60% waiting elsewhere it is 0.4, and with nobody else waiting it is 1.
      const percent = otherShares(building).reduce((left, share) => left - share, 100);
      return { reserved: buildReserved, ownPart: percent / 100 };
    },
  };

  function otherShares(building: TrainingBuildingEntry): number[] {
    const ownKey = resourceShareKey(building);
    // A building without a share adds nothing to the list instead of an undefined that would spoil
    // the sums.
    return [...waiting].flatMap((key) => (key === ownKey ? [] : (shares[key] ?? [])));
  }

  function isShareReleasedByState(building: TrainingBuildingEntry): boolean {
    const entry = states.buildings?.[stateKeyOf(village.id, building)];
    // A building nobody has looked at yet may need troops, so its share stays reserved.
    if (!entry) return false;
    // A target of 14,400 seconds and a batch of 1,800 give a mark of 12,600 for the refill check.
    const thresholdSeconds = resolveTargetSeconds(config, building) - config.minTrainingBatchSeconds;
    return (
      entry.pausedAt !== null || (entry.schedule !== null && !needsRefill(entry.schedule, thresholdSeconds, nowMs))
    );
  }
}

function frozenPool(stock: Amounts | null, buildReserved: Amounts | null): Amounts | null {
  // A stock smaller than the build's cost gives a pool of 0, so no share turns negative.
  return stock && eachSlot((slot) => Math.max(0, stock[slot] - (buildReserved?.[slot] ?? 0)));
}

function reservationForOthers(pool: Amounts, otherShares: readonly number[]): Amounts {
  // Each share is rounded down on its own: 60% of 1,790 is 1,074.
  return eachSlot((slot) => otherShares.reduce((sum, share) => sum + Math.floor((pool[slot] * share) / 100), 0));
}
