/*
 * Works out from one live snapshot how full each store is, when it will be full and what the
 * village produces in all. Unknown input stays null through each step instead of turning into
 * zero, so a missing reading can't pass for an empty store. The limits for warnings and the
 * null-keeping sum are shared with the model of the table.
 */
import type { PerResource, ResourceKey } from '../../../../src/utils/resources.ts';
import type { LiveVillage } from '../../../parts/liveVillage.ts';

/** How full the stores of a village were when it was last read, and how fast they fill. */
export type ResourceAnalysis = {
  stores: PerResource<ResourceStore>;
  capacity: { warehouse: number | null; granary: number | null };
  /**
   * The time of whichever of wood, clay and iron fills first. Seconds count from observedAtMs, not
   * from now.
   */
  warehouseFullInSeconds: number | null;
  granaryFullInSeconds: number | null;
  observedAtMs: number | null;
  /**
   * Adds the crop that grows before anybody eats, not the net crop.
   */
  totalPerHour: number | null;
};

export type ResourceStore = {
  value: number | null;
  percent: number | null;
  perHour: number | null;
  /** Zero for a full store; null unless it is known to fill. */
  fullInSeconds: number | null;
};

type Amount = number | null | undefined;

/**
 * Inclusive: exactly 85 percent counts as near the limit.
 */
export const NEAR_LIMIT_PERCENT = 85;
export const FILLING_SOON_SECONDS = 3 * 3600;

export function resourceAnalysis(village: LiveVillage | null): ResourceAnalysis {
  const { warehouse = null, granary = null } = village?.capacity ?? {};
  // The fill rate defaults to the production of the resource. Crop passes its own, and has to pass
  // null when it is unknown, since undefined would bring the default back and promise a time from
  // the crop before eating.
  const store = (key: ResourceKey, capacity: number | null, fillRate: Amount = village?.production[key]) => {
    const value = village?.resources[key] ?? null;
    return {
      value,
      percent: storagePercent(value, capacity),
      perHour: village?.production[key] ?? null,
      fullInSeconds: secondsUntilFull(value, capacity, fillRate),
    };
  };
  const stores: PerResource<ResourceStore> = {
    wood: store('wood', warehouse),
    clay: store('clay', warehouse),
    iron: store('iron', warehouse),
    // A granary fills with what is left after everybody has eaten.
    crop: store('crop', granary, village?.production.netCrop ?? null),
  };
  const { wood, clay, iron, crop } = stores;
  // Resources without a time are dropped, so one unknown rate doesn't hide the others. If none is
  // left the result is null, as Math.min without arguments would give Infinity.
  const warehouseTimes = [wood, clay, iron].map(({ fullInSeconds }) => fullInSeconds).filter((time) => time !== null);
  return {
    stores,
    capacity: { warehouse, granary },
    warehouseFullInSeconds: warehouseTimes.length > 0 ? Math.min(...warehouseTimes) : null,
    granaryFullInSeconds: crop.fullInSeconds,
    observedAtMs: village && Date.parse(village.observedAt),
    totalPerHour: sumOrNull([wood, clay, iron, crop].map(({ perHour }) => perHour)),
  };
}

function secondsUntilFull(value: number | null, capacity: number | null, perHour: Amount): number | null {
  // A rate of null, zero or less never fills the store, so there is no time to tell; this also
  // keeps the division from a zero.
  if (value === null || capacity === null || !perHour || perHour < 0) return null;
  // With 3000 of 4000 and 1000 an hour this is 1000 / 1000 * 3600 = 3600 seconds. An overfull
  // store would come out negative and is raised to 0.
  return Math.max(0, Math.round(((capacity - value) / perHour) * 3600));
}

/** Null unless every part is known. */
export function sumOrNull(parts: readonly (number | null)[]): number | null {
  // Once null, the sum stays null: 1000, null, 1000 gives null, not 2000. An empty list gives 0.
  return parts.reduce<number | null>((sum, part) => (sum === null || part === null ? null : sum + part), 0);
}

function storagePercent(value: number | null, capacity: number | null): number | null {
  // A capacity of zero counts as unknown, because a share of it can't be worked out.
  if (value === null || !capacity || capacity < 0) return null;
  return Math.min(100, Math.max(0, (100 * value) / capacity));
}
