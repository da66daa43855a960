import { HOUR_MS } from '../../../utils/durations.ts';
import { type Coordinates, wrappedDistance } from '../../../utils/worldMap.ts';
import type { MarketJournalEntry } from '../journal/journalEntry.ts';
import type { ResourceSet } from '../resourceSet.ts';
import type { MarketDecisionInput } from './decisionTypes.ts';
import {
  BETWEEN_DELIVERIES_MS,
  estimateArrivalMs,
  listLandings,
  listOpenDeliveries,
  nextArrivalAfter,
} from './journalReadings.ts';
import { coordinatesOf, type MarketVillageInput, starvationHoursLeft, stockLeft, storageOf } from './villageInput.ts';

type Moment = {
  nowMs: number;
  /** When another load could be there: what comes hardly later is food as well. */
  soonestMs?: number;
};

/** A village's stock and the crop that comes before it has eaten that up, or as soon as any can come. */
export function withCropUnderWay(
  village: MarketVillageInput,
  stock: ResourceSet,
  journal: readonly MarketJournalEntry[],
  { nowMs, soonestMs = -Infinity }: Moment,
): ResourceSet {
  const granary = storageOf(village)?.crop ?? Infinity;
  const crop = listLandings(journal, village.id, nowMs, Infinity)
    .sort((a, b) => a.arrivalAtMs - b.arrivalAtMs)
    .reduce((held, { resources, arrivalAtMs }) => {
      const eaten = Math.floor((Math.max(0, -(village.netCrop ?? 0)) * (arrivalAtMs - nowMs)) / HOUR_MS);
      if (held < eaten && arrivalAtMs > soonestMs + BETWEEN_DELIVERIES_MS) return held;
      return Math.min(Math.max(held, eaten) + resources.crop, eaten + granary);
    }, stock.crop);
  return { ...stock, crop };
}

/** Whether a hungry village has crop on its way, and enough until the load after that. */
export function isBeingFed(
  { nowMs, journal, villages }: MarketDecisionInput,
  receiver: MarketVillageInput,
  place: Coordinates,
): boolean {
  const withCrop = listOpenDeliveries(journal, receiver.id, nowMs).filter(({ resources }) => resources?.crop);
  const stock = stockLeft(receiver, journal, nowMs);
  if (withCrop.length === 0 || !stock) return false;
  const others = villages.filter(({ id }) => id !== receiver.id).flatMap((village) => coordinatesOf(village) ?? []);
  const nearest = Math.min(...others.map((from) => wrappedDistance(from, place)));
  const soonestMs = estimateArrivalMs(nowMs, nearest, journal);
  const fed = { ...receiver, stock: withCropUnderWay(receiver, stock, journal, { nowMs, soonestMs }) };
  return nowMs + (starvationHoursLeft(fed) ?? 0) * HOUR_MS > nextArrivalAfter(withCrop);
}
