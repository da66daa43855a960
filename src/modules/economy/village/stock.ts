import type { PerResource } from '../../../utils/resources.ts';

/** The stock bar of the active village. What it does not show as a number is null, never 0. */
export type EconomySnapshot = {
  /** Null unless all four can be read. */
  currentResources: VillageStock | null;
  maxCapacity: { warehouse: number | null; granary: number | null };
};

export type VillageStock = PerResource<number>;

export type UpgradeCost = PerResource<number>;

/** Crop is what is left after everybody has eaten, and may be negative. */
export type ProductionPerHour = PerResource<number | null>;

export type CapacityCheckResult =
  | { ok: true; missing: null; reason: string }
  | { ok: false; missing: 'warehouse' | 'granary' | 'unknown'; reason: string };

/** Whether the storages can hold a price at all. */
export function checkCapacityForUpgrade(
  cost: UpgradeCost | null,
  { warehouse, granary }: EconomySnapshot['maxCapacity'],
): CapacityCheckResult {
  if (!cost) return { ok: false, missing: 'unknown', reason: 'Unable to read upgrade cost from page.' };
  if (warehouse === null || granary === null) {
    return { ok: false, missing: 'unknown', reason: 'Unable to read Warehouse or Granary maximum capacity.' };
  }
  const largest = Math.max(cost.wood, cost.clay, cost.iron);
  if (warehouse < largest) {
    return {
      ok: false,
      missing: 'warehouse',
      reason: `Warehouse too small. Required ${largest}, current ${warehouse}.`,
    };
  }
  if (granary < cost.crop) {
    return { ok: false, missing: 'granary', reason: `Granary too small. Required ${cost.crop}, current ${granary}.` };
  }
  return { ok: true, missing: null, reason: 'Storage capacity is enough.' };
}
