/*
 * Picks the stock reading that a receiver's need may be judged on, and names its source. Without a
 * page read the live status is used, after an absent page the snapshot that came with it; both
 * must pass the same test of age and landings. A failed read gives null.
 */
import type { StockObservation } from '../page/marketplaceRead.ts';
import type { ResourceSet } from '../resourceSet.ts';
import type { MarketDecisionInput, StockSource } from './decisionTypes.ts';
import { lastLandingSettledAt } from './journalReadings.ts';
import { type MarketVillageInput, stockObservationOf } from './villageInput.ts';

export type SourcedStock = { stock: ResourceSet; stockSource: StockSource };

const RECEIVER_STOCK_FRESH_MS = 300_000;

/** A stock that a delivery may be planned on: fresh, and of a page that came after the last delivery had surely landed. */
export function findReceiverStock(input: MarketDecisionInput, receiver: MarketVillageInput): SourcedStock | null {
  const read = input.pageReads.get(receiver.id);
  if (!read) return ifUsable(stockObservationOf(receiver), 'live-status');
  if (read.status === 'absent') return ifUsable(read.snapshot, 'live-status-after-activation');
  const stock = read.status === 'present' && read.page.stock;
  return stock ? { stock, stockSource: 'send-resources-page' } : null;

  function ifUsable(
    { stock, observedAt, loadedAtMs }: StockObservation,
    stockSource: StockSource,
  ): SourcedStock | null {
    const seenAtMs = Date.parse(observedAt ?? '');
    // The later of the two clocks is used, so that the age is not understated. An unreadable time
    // makes the age NaN, which fails both comparisons and counts as not fresh.
    const ageMs = Math.max(input.observationNowMs, input.nowMs) - seenAtMs;
    const isFresh = ageMs >= 0 && ageMs <= RECEIVER_STOCK_FRESH_MS;
    const settledAtMs = lastLandingSettledAt(input.journal, receiver.id, input.nowMs);
    // The settling time is capped at `nowMs`: five minutes after an arrival, still within its
    // ten-minute margin, only a page loaded at `nowMs` or later will do.
    return stock && isFresh && (loadedAtMs ?? seenAtMs) >= settledAtMs ? { stock, stockSource } : null;
  }
}
