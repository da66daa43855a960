import type { VillageRecord } from '../../../config/village.ts';
import { HOUR_MS } from '../../../utils/durations.ts';
import { asInteger, within } from '../../../utils/readers.ts';
import { eachResource } from '../../../utils/resources.ts';
import type { Coordinates } from '../../../utils/worldMap.ts';
import type { VillageResourceSnapshot } from '../../liveStatus/liveStatusStore.ts';
import type { StockObservation } from '../page/marketplaceRead.ts';
import { asResourceSet, type ResourceSet } from '../resourceSet.ts';
import type { MarketBuildDemand } from './buildDemand.ts';

/** All that the market knows of a village without opening it. */
export type MarketVillageInput = {
  id: string;
  name: string | null;
  x: number | null;
  y: number | null;
  stock: ResourceSet | null;
  stockObservedAt: string | null;
  /** When the page came that showed the stock. */
  stockLoadedAtMs?: number | undefined;
  capacity: { warehouse: number | null; granary: number | null } | null;
  netCrop: number | null;
  build: MarketBuildDemand | null;
  incomingAttackEarliestMs: number | null;
};

export type VillageReading = Pick<
  VillageResourceSnapshot,
  'resources' | 'observedAt' | 'loadedAtMs' | 'capacity' | 'production'
>;

const asStorage = within(1, Number.MAX_SAFE_INTEGER, asInteger);

export function buildMarketVillageInput(
  { id, name, x, y }: VillageRecord,
  reading: VillageReading | null,
  { build = null, incomingAttackEarliestMs = null }: Partial<MarketVillageInput> = {},
): MarketVillageInput {
  return {
    id,
    name: name || null,
    x: asInteger(x),
    y: asInteger(y),
    stock: asResourceSet(reading?.resources),
    stockObservedAt: reading?.observedAt ?? null,
    stockLoadedAtMs: reading?.loadedAtMs,
    capacity: reading?.capacity ?? null,
    netCrop: asInteger(reading?.production.netCrop),
    build,
    incomingAttackEarliestMs,
  };
}

export function stockObservationOf({ stock, stockObservedAt, stockLoadedAtMs }: MarketVillageInput): StockObservation {
  return { stock, observedAt: stockObservedAt, loadedAtMs: stockLoadedAtMs };
}

export function coordinatesOf({ x, y }: { x: number | null; y: number | null }): Coordinates | null {
  return x === null || y === null ? null : { x, y };
}

/** How much of each resource the village can hold; null unless both warehouse and granary are known. */
export function storageOf({ capacity }: Pick<MarketVillageInput, 'capacity'>): ResourceSet | null {
  const warehouse = asStorage(capacity?.warehouse);
  const granary = asStorage(capacity?.granary);
  return warehouse && granary ? eachResource((key) => (key === 'crop' ? granary : warehouse)) : null;
}

/** What is left of the stock that was seen, in a village that eats more than it grows. */
export function stockLeft({ stock, stockObservedAt, netCrop }: MarketVillageInput, nowMs: number): ResourceSet | null {
  const hours = (nowMs - Date.parse(stockObservedAt ?? '')) / HOUR_MS;
  if (!stock || netCrop === null || netCrop >= 0 || !(hours > 0)) return stock;
  return { ...stock, crop: Math.max(0, Math.floor(stock.crop + netCrop * hours)) };
}

/** Null for a village whose crop does not run out, as far as anybody knows. */
export function starvationHoursLeft(village: Pick<MarketVillageInput, 'stock' | 'netCrop'> | undefined): number | null {
  const { stock = null, netCrop = null } = village ?? {};
  return stock && netCrop !== null && netCrop < 0 ? stock.crop / -netCrop : null;
}
