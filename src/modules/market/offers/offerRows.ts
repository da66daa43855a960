/*
 * Gives offer rows an identity and compares them with what is open in the game. A row is known by
 * its trade, that is both resources and both amounts, and the key built from these ties settings,
 * journal entries and pauses together. Counting open offers uses the same four values, and the
 * group checks decide which villages are still worth remembering.
 */
import type { MarketOfferTemplate } from '../../../config/market.ts';
import type { MarketJournalEntry } from '../journal/journalEntry.ts';
import { type MarketSettings, villageOfferTemplates, villageSwitches } from '../settings/marketFields.ts';
import type { OpenOffer } from './offersTypes.ts';

/** A row of the settings, or what a journal entry kept of one. */
type Trade = Pick<MarketJournalEntry, 'giveResource' | 'giveAmount' | 'wantResource' | 'wantAmount'>;

export const OFFER_STOCK_KEY = { lumber: 'wood', clay: 'clay', iron: 'iron', crop: 'crop' } as const;

/** Without the number of positions, so that changing it keeps the row's history. */
export function offerRowKey({ giveResource, giveAmount, wantResource, wantAmount }: MarketOfferTemplate): string {
  // Lumber 1000 for iron 900 becomes `lumber:1000>iron:900`. Journal entries are looked up by this
  // text, so another format would cut rows off from their history.
  return `${giveResource}:${giveAmount}>${wantResource}:${wantAmount}`;
}

export function describeOfferRow({ giveResource, giveAmount, wantResource, wantAmount }: MarketOfferTemplate): string {
  return `${giveResource} ${giveAmount} → ${wantResource} ${wantAmount}`;
}

export function countMatchingOffers(offers: readonly OpenOffer[], row: Trade): number {
  return offers.filter(
    ({ offered, wanted }) =>
      offered.resource === row.giveResource &&
      offered.amount === row.giveAmount &&
      wanted.resource === row.wantResource &&
      wanted.amount === row.wantAmount,
  ).length;
}

export function countPositions(row: MarketOfferTemplate, offers: readonly OpenOffer[]) {
  const openCount = countMatchingOffers(offers, row);
  // With 3 positions, 1 open offer leaves 2 missing, and 5 open offers leave 0 instead of -2.
  return { openCount, missing: Math.max(0, row.positions - openCount) };
}

export function findOfferRow(
  settings: MarketSettings,
  villageId: string,
  rowKey: string,
): MarketOfferTemplate | undefined {
  // Rows that differ only in positions share a key; the first of them is returned.
  return villageOfferTemplates(settings, villageId).find((row) => offerRowKey(row) === rowKey);
}

export function isOfferGroupActive(settings: MarketSettings, villageId: string): boolean {
  return villageSwitches(settings, villageId).offers && villageOfferTemplates(settings, villageId).length > 0;
}

/** Forgets the villages whose offers nobody keeps any more. */
export function dropIdleVillages(byVillage: Map<string, unknown>, settings: MarketSettings): void {
  for (const villageId of byVillage.keys()) {
    // Switching the mode off empties the whole map. Deleting the current key while walking over a
    // Map's keys is allowed.
    if (settings.offersMode === 'off' || !isOfferGroupActive(settings, villageId)) byVillage.delete(villageId);
  }
}
