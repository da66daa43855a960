/*
 * Reads a village's observed stock and compares it with a cost. The live status comes first, with
 * the build snapshot filling in missing storage capacities. The comparison gives one row per
 * resource, and those rows then yield the moment at which the last shortage ends, counted from the
 * reading.
 */
import type { StatusSnapshot } from '../../../../src/control/status/statusSnapshot.ts';
import type { ResourceKey } from '../../../../src/utils/resources.ts';
import { parseTime } from '../../../parts/build/formats.ts';
import { getLiveVillageSnapshot, LIVE_RESOURCE_KEYS } from '../../../parts/liveVillage.ts';

export type Amounts = Readonly<Partial<Record<ResourceKey, number | null>>>;

/** What a village was last seen to have. What is missing is unknown, never 0. */
export type ObservedStock = {
  observedAtMs: number | null;
  stale: boolean;
  have: Amounts;
  /** Per hour. */
  production: Amounts;
  warehouse: number | null;
  granary: number | null;
};

export type NeedRow = {
  key: ResourceKey;
  have: number | null;
  need: number | null;
  /**
   * Also 0 when the need or the stock is unknown, so read it together with the state.
   */
  missing: number;
  state: 'storage-too-small' | 'enough' | 'short' | 'unknown';
};

export function readDirectStock(status: StatusSnapshot | null, villageId: string | null): ObservedStock {
  const live = getLiveVillageSnapshot(status?.liveStatus ?? null, villageId);
  const snapshot = villageId === null ? null : status?.build.snapshotsByVillageId[villageId];
  // A capacity of 0 becomes null as well, since `||` turns both into unknown.
  return {
    observedAtMs: parseTime(live?.observedAt),
    stale: live?.stale ?? false,
    have: live?.resources ?? {},
    // What the troops eat never reaches the granary.
    production: live ? { ...live.production, crop: live.production.netCrop } : {},
    warehouse: (live?.capacity.warehouse ?? snapshot?.warehouseCapacity) || null,
    granary: (live?.capacity.granary ?? snapshot?.granaryCapacity) || null,
  };
}

export function getDirectNeedRows(cost: Amounts, stock: ObservedStock): NeedRow[] {
  return LIVE_RESOURCE_KEYS.map((key) => {
    const need = cost[key] ?? null;
    const have = stock.have[key] ?? null;
    const missing = need === null || have === null ? 0 : Math.max(0, need - have);
    const row = { key, need, have, missing };
    // Checked before the stock, so a need of 900 against a store of 800 is too large even when the
    // amount held is unknown. An unknown capacity falls back to the need itself, which makes the
    // comparison false.
    if (need !== null && need > (capacityFor(key, stock) ?? need)) return { ...row, state: 'storage-too-small' };
    if (need === null || have === null) return { ...row, state: 'unknown' };
    return { ...row, state: missing > 0 ? 'short' : 'enough' };
  });
}

/** When the stock will cover the need; null where that can't be told, or never comes. */
export function getDirectNeedEtaMs(rows: readonly NeedRow[], stock: ObservedStock): number | null {
  let longestSeconds = 0;
  for (const { key, state, missing } of rows) {
    if (state === 'enough') continue;
    const rate = stock.production[key] ?? 0;
    // One resource that can't be told spoils the whole estimate, as the level needs them together.
    if (state !== 'short' || rate <= 0 || capacityFor(key, stock) === null) return null;
    longestSeconds = Math.max(longestSeconds, Math.ceil((missing * 3600) / rate));
  }
  // With 30 missing at 60 per hour the wait is 30 * 3600 / 60 = 1800 seconds, so a reading of
  // 12:00 gives 12:30. Counting from now would add the age of the reading to the wait.
  return stock.observedAtMs === null ? null : stock.observedAtMs + longestSeconds * 1000;
}

function capacityFor(key: ResourceKey, stock: ObservedStock): number | null {
  return key === 'crop' ? stock.granary : stock.warehouse;
}
