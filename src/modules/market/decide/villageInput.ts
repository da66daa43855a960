import type { VillageRecord } from '../../../config/village.ts';
import { HOUR_MS } from '../../../utils/durations.ts';
import { asFiniteNumber, asInteger, within } from '../../../utils/readers.ts';
import { eachResource } from '../../../utils/resources.ts';
import type { Coordinates } from '../../../utils/worldMap.ts';
import type { VillageResourceSnapshot } from '../../liveStatus/liveStatusStore.ts';
import type { MarketJournalEntry } from '../journal/journalEntry.ts';
import type { StockObservation } from '../page/marketplaceRead.ts';
import { asResourceSet, type ResourceSet } from '../resourceSet.ts';
import type { MarketBuildDemand } from './buildDemand.ts';
import { listLandings } from './journalReadings.ts';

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

type DwindlingCrop = { crop: number; netCrop: number; atMs: number };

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
export function stockLeft(
  village: MarketVillageInput,
  journal: readonly MarketJournalEntry[],
  nowMs: number,
): ResourceSet | null {
  const known = findDwindlingCrop(village, journal, nowMs);
  return village.stock && known ? { ...village.stock, crop: cropLeft(known, nowMs) } : village.stock;
}

/** The crop as it was seen, or as our last delivery since then has left it; null where it does not run out. */
export function findDwindlingCrop(
  village: MarketVillageInput,
  journal: readonly MarketJournalEntry[],
  nowMs: number,
): DwindlingCrop | null {
  const { id, stock, stockObservedAt, netCrop } = village;
  if (!stock || netCrop === null || netCrop >= 0) return null;
  const seenAtMs = Math.min(asFiniteNumber(Date.parse(stockObservedAt ?? '')) ?? nowMs, nowMs);
  const granary = storageOf(village)?.crop ?? Infinity;
  return listLandings(journal, id, seenAtMs, nowMs).reduce(
    (known, { resources, arrivalAtMs }) => {
      const atMs = Math.max(known.atMs, arrivalAtMs);
      return { netCrop, atMs, crop: Math.min(granary, cropLeft(known, atMs) + resources.crop) };
    },
    { netCrop, atMs: seenAtMs, crop: stock.crop },
  );
}

function cropLeft({ crop, netCrop, atMs }: DwindlingCrop, nowMs: number): number {
  return Math.max(0, Math.floor(crop + (netCrop * (nowMs - atMs)) / HOUR_MS));
}

/** Null for a village whose crop does not run out, as far as anybody knows. */
export function starvationHoursLeft(village: Pick<MarketVillageInput, 'stock' | 'netCrop'> | undefined): number | null {
  const { stock = null, netCrop = null } = village ?? {};
  return stock && netCrop !== null && netCrop < 0 ? stock.crop / -netCrop : null;
}
