/*
 * Compares the cost of a building step with what the village's warehouses and granaries can hold.
 * One check uses the storage available at a given point of a plan and answers with a blocker; the
 * other asks whether the cost would fit even at the highest possible capacity. Both take the sides
 * in the same fixed order and stop at the first that fails, so a result concerns one side only.
 */
import type { BuildingCosts } from '../../../game/catalog/buildingLevelData.ts';
import type { CatalogLookup } from '../../../game/catalog/catalogLookup.ts';
import type { ProjectedVillageState } from '../village/projectedVillageState.ts';
import {
  computeStorageRequirement,
  findMinimumSingleBuildingLevel,
  getAggregateStorageCapacity,
  getMaximumAggregateStorageCapacity,
} from '../village/storageCapacity.ts';
import {
  BUILD_PLAN_CODE,
  type PlanBlocker,
  STORAGE_BUILDING_KEY,
  type StorageBuildingKey,
  type StorageShortageBlocker,
} from './buildPlan.ts';

/** What the game page itself says the storages hold; a side that is missing or not above 0 is unknown. */
export type ObservedStorageCapacity = { readonly [side in StorageBuildingKey]?: number | null };

type StorageContext = {
  readonly findEntry: CatalogLookup;
  /**
   * Null means that capacities are computed from the projected village. An object, even an empty
   * one, replaces that computation for both sides.
   */
  readonly observedStorageCapacity: ObservedStorageCapacity | null;
};

export type UnreachableStorageSide = {
  readonly storageBuildingKey: StorageBuildingKey;
  readonly capacityCode: StorageShortageBlocker['code'];
  readonly requiredCapacity: number;
  readonly maximumCapacity: number;
};

/**
 * Pairs a storage with its blocker codes and its share of a cost, so that the checks can loop over
 * the sides without branching on the key.
 */
export type StorageSide = {
  readonly key: StorageBuildingKey;
  readonly insufficientCode: StorageShortageBlocker['code'];
  readonly unknownCode: 'warehouse-capacity-unknown' | 'granary-capacity-unknown';
  required(cost: BuildingCosts): number;
};

export const STORAGE_SIDES: Readonly<Record<StorageBuildingKey, StorageSide>> = {
  warehouse: {
    key: STORAGE_BUILDING_KEY.WAREHOUSE,
    insufficientCode: BUILD_PLAN_CODE.WAREHOUSE_CAPACITY_INSUFFICIENT,
    unknownCode: BUILD_PLAN_CODE.WAREHOUSE_CAPACITY_UNKNOWN,
    required: (cost) => computeStorageRequirement(cost).warehouseRequiredCapacity,
  },
  granary: {
    key: STORAGE_BUILDING_KEY.GRANARY,
    insufficientCode: BUILD_PLAN_CODE.GRANARY_CAPACITY_INSUFFICIENT,
    unknownCode: BUILD_PLAN_CODE.GRANARY_CAPACITY_UNKNOWN,
    required: (cost) => computeStorageRequirement(cost).granaryRequiredCapacity,
  },
};

/** In this order, so that a cost too large for both sides names the warehouse. */
const SIDES_IN_ORDER: readonly StorageSide[] = [STORAGE_SIDES.warehouse, STORAGE_SIDES.granary];

/** Why the storages standing at this point of a plan cannot hold a cost; null when they can. */
export function checkStorageForTransitionCost(
  cost: BuildingCosts,
  state: ProjectedVillageState,
  context: StorageContext,
): PlanBlocker | null {
  for (const { key, insufficientCode, unknownCode, required } of SIDES_IN_ORDER) {
    const availableCapacity = resolveTransitionStorageCapacity(key, state, context);
    // An unknown capacity blocks before the requirement is computed, so even a cost that asks
    // nothing of this side is blocked.
    if (availableCapacity === null) return { code: unknownCode };
    const requiredCapacity = required(cost);
    // An exact fit passes: a need of 1200 fits a capacity of 1200, and 1201 does not.
    if (requiredCapacity > availableCapacity) {
      const minimumSingleBuildingLevel = findMinimumSingleBuildingLevel(context.findEntry(key), requiredCapacity);
      return { code: insufficientCode, requiredCapacity, availableCapacity, minimumSingleBuildingLevel };
    }
  }
  return null;
}

/** The side that could not hold a cost with every one of its buildings at the top level; null when both could. */
export function findUnreachableStorageSide(
  cost: BuildingCosts,
  state: ProjectedVillageState,
  findEntry: CatalogLookup,
): UnreachableStorageSide | null {
  for (const { key, insufficientCode, required } of SIDES_IN_ORDER) {
    const maximumCapacity = getMaximumAggregateStorageCapacity(state, key, findEntry(key));
    const requiredCapacity = required(cost);
    // A maximum of null passes this side over, whereas the check above turns an unknown capacity
    // into a blocker.
    if (maximumCapacity !== null && requiredCapacity > maximumCapacity) {
      return { storageBuildingKey: key, capacityCode: insufficientCode, requiredCapacity, maximumCapacity };
    }
  }
  return null;
}

function resolveTransitionStorageCapacity(
  key: StorageBuildingKey,
  state: ProjectedVillageState,
  { findEntry, observedStorageCapacity }: StorageContext,
): number | null {
  // Observed and computed capacities are not mixed. With an observation of { warehouse: 800 } the
  // warehouse gets 800 and the granary gets null, although the projected state might have supplied
  // a figure.
  if (!observedStorageCapacity) return getAggregateStorageCapacity(state, key, findEntry(key)).capacity;
  const observed = observedStorageCapacity[key];
  // Zero, negative numbers, NaN and Infinity count as unknown, not as a capacity.
  return typeof observed === 'number' && Number.isFinite(observed) && observed > 0 ? observed : null;
}
