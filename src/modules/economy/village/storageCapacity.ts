import type { BuildingCatalogEntry } from '../../../game/catalog/buildingCatalog.ts';
import type { BuildingCosts } from '../../../game/catalog/buildingLevelData.ts';
import { holds, type ProjectedSlot, type ProjectedVillageState } from './projectedVillageState.ts';

export type StorageRequirement = { warehouseRequiredCapacity: number; granaryRequiredCapacity: number };

export type AggregateStorageCapacity = { capacity: number; unknown: false } | { capacity: null; unknown: true };

type CatalogEntry = BuildingCatalogEntry | null | undefined;
type VillageSlots = Pick<ProjectedVillageState, 'slots'> | null | undefined;

/** What a village holds of a resource without its storage building. */
const ZERO_INSTANCE_BASELINE_CAPACITY = 800;

/** A cost is paid at once, so each of its amounts must fit by itself. */
export function computeStorageRequirement(cost: BuildingCosts): StorageRequirement {
  return {
    warehouseRequiredCapacity: Math.max(cost.wood, cost.clay, cost.iron),
    granaryRequiredCapacity: cost.crop,
  };
}

/** What all the village's buildings of this kind hold together; unknown as soon as one of them is. */
export function getAggregateStorageCapacity(
  village: VillageSlots,
  buildingKey: string,
  catalogEntry: CatalogEntry,
): AggregateStorageCapacity {
  const instances = instancesOf(village, buildingKey);
  if (instances.length === 0) return { capacity: ZERO_INSTANCE_BASELINE_CAPACITY, unknown: false };
  let sum = 0;
  for (const { projectedLevel } of instances) {
    const capacity = getLevelStorageCapacity(catalogEntry, projectedLevel);
    if (capacity === null) return { capacity: null, unknown: true };
    sum += capacity;
  }
  return { capacity: sum, unknown: false };
}

/** The most this side can ever hold: every standing building, or a first one, at its highest level. */
export function getMaximumAggregateStorageCapacity(
  village: VillageSlots,
  buildingKey: string,
  catalogEntry: CatalogEntry,
): number | null {
  const capacity = getLevelStorageCapacity(catalogEntry, catalogEntry?.maxLevel ?? null);
  return capacity === null ? null : capacity * Math.max(1, instancesOf(village, buildingKey).length);
}

/** How large a single building would have to be to hold this much. */
export function findMinimumSingleBuildingLevel(catalogEntry: CatalogEntry, requiredCapacity: number): number | null {
  const sufficient = (catalogEntry?.levels ?? []).filter((row) => (row.storageCapacity ?? -1) >= requiredCapacity);
  return sufficient.length === 0 ? null : Math.min(...sufficient.map((row) => row.level));
}

function getLevelStorageCapacity(catalogEntry: CatalogEntry, level: number | null): number | null {
  return catalogEntry?.levels?.find((row) => row.level === level)?.storageCapacity ?? null;
}

function instancesOf(village: VillageSlots, buildingKey: string): ProjectedSlot[] {
  return village?.slots.filter((slot) => holds(slot, buildingKey)) ?? [];
}
