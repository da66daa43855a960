/*
 * Turns the offer tab's raw texts into merchant numbers and a list of open offers, or into a
 * reason why that failed. The checks run in a fixed order, from the evidence as a whole over the
 * header and the table to the single rows, and the first failure is the one reported. One
 * unreadable row fails the whole read, so a caller never gets a list with gaps.
 */
import { parseAmount, parseRatio } from '../../../../game/texts.ts';
import { hasClass } from '../../../../utils/text.ts';
import { MARKET_OFFER_RESOURCES } from '../../settings/marketFields.ts';
import type { OfferGoods, OpenOffer } from '../offersTypes.ts';
import type { OfferTabEvidence, SideEvidence } from './offerTab.page.ts';

export type OfferTabRead = OfferList | { ok: false; reason: OfferReadFailure; row?: number };

/** A village's merchants and its own open offers, in the page's order. */
export type OfferList = {
  ok: true;
  activeVillageId: string | null;
  merchants: { available: number; total: number; capacityPerMerchant: number };
  offers: OpenOffer[];
};

export type OfferReadFailure = (typeof OFFER_READ_FAILURE)[keyof typeof OFFER_READ_FAILURE];

export const OFFER_READ_FAILURE = {
  CONTEXT_MISSING: 'offer-context-missing',
  EVALUATE_FAILED: 'offer-evaluate-failed',
  MERCHANTS_UNREADABLE: 'offer-merchants-unreadable',
  CAPACITY_UNREADABLE: 'offer-capacity-unreadable',
  TABLE_WITHOUT_ROWS: 'offer-table-without-rows',
  ROW_UNREADABLE: 'offer-row-unreadable',
  NOT_SETTLED: 'offer-tab-not-settled',
} as const;

/** A village without offers shows no table; but neither does one whose list has not come yet. */
export function parseOfferTabEvidence(evidence: OfferTabEvidence | null): OfferTabRead {
  if (!evidence) return { ok: false, reason: OFFER_READ_FAILURE.CONTEXT_MISSING };
  const { activeVillageId, header, tablePresent, rows } = evidence;
  const free = parseRatio(header.available);
  // More free merchants than there are in total cannot be right: 3 of 10 passes, 12 of 10 is
  // refused.
  if (!free || free.nominator > free.denominator) return { ok: false, reason: OFFER_READ_FAILURE.MERCHANTS_UNREADABLE };
  const capacityPerMerchant = parseAmount(header.capacity);
  // A capacity of 0 is refused like an unreadable one.
  if (!capacityPerMerchant) return { ok: false, reason: OFFER_READ_FAILURE.CAPACITY_UNREADABLE };
  // Without this, a table that has no rows would pass for a village without offers.
  if (tablePresent && rows.length === 0) return { ok: false, reason: OFFER_READ_FAILURE.TABLE_WITHOUT_ROWS };

  const offers: OpenOffer[] = [];
  for (const [row, cells] of rows.entries()) {
    const offered = parseSide(cells.offered);
    const wanted = parseSide(cells.wanted);
    const merchants = parseAmount(cells.merchants);
    // `row` is the zero-based place in the table. A merchant count of 0 is accepted, while an
    // amount of 0 makes its side null and so fails the row.
    if (!offered || !wanted || merchants === null) return { ok: false, reason: OFFER_READ_FAILURE.ROW_UNREADABLE, row };
    offers.push({ offered, wanted, merchants });
  }
  const merchants = { available: free.nominator, total: free.denominator, capacityPerMerchant };
  return { ok: true, activeVillageId, merchants, offers };
}

function parseSide({ iconClass, amount: text }: SideEvidence): OfferGoods | null {
  const resource = MARKET_OFFER_RESOURCES.find((name) => hasClass(iconClass, `${name}_small`));
  const amount = parseAmount(text);
  return resource && amount ? { resource, amount } : null;
}
