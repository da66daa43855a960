/*
 * Defines the data that passes between reading a village's offers, deciding on its rows and
 * reporting the outcome. A `LastOfferRead` holds one village's result with its decision rows, and
 * both the journal entries and the log notes are made from it. The remaining shapes sum up a pass
 * or present its state.
 */
import type { MarketOfferTemplate, MarketResource } from '../../../config/market.ts';
import type { MarketNavigationCode } from '../page/marketNavigation.ts';
import type { OffersMode } from '../settings/marketFields.ts';
import type { MarketOfferReason } from './offerDecision.ts';
import type { OfferReadFailure } from './tab/offerTabRead.ts';

export type OffersPassResult = {
  requestedMode: OffersMode;
  effectiveMode: OffersMode;
  villages: number;
  planned: number;
  yielded: boolean;
  offered?: number;
  unverified?: number;
  refused?: number;
};

/** What the status shows of the offers. */
export type OffersProjection = {
  mode: OffersMode;
  effectiveMode: OffersMode;
  villages: LastOfferRead[];
  checks: { villageId: string; nextCheckAtMs: number; early: 'offer-accepted-seen' | null }[];
};

export type LastOfferRead = {
  villageId: string;
  villageName: string | null;
  readAt: number;
  /**
   * When set, the log notes report this alone and leave the rows out.
   */
  reason: OfferVillageReason | null;
  merchants: { available: number; total: number; capacityPerMerchant: number } | null;
  openOffers: OpenOffer[] | null;
  rows: OfferDecisionRow[];
  plannedOffers: number;
};

/** Why nothing was decided for a whole village. */
export type OfferVillageReason =
  | 'village-activation-failed'
  | MarketNavigationCode
  | OfferReadFailure
  | 'offer-stock-unknown'
  | 'offer-stock-bar-mismatch';

/**
 * `merchants` plays no part when offers are matched to a row; goods and amounts decide.
 */
export type OpenOffer = { offered: OfferGoods; wanted: OfferGoods; merchants: number | null };

export type OfferGoods = { resource: MarketResource; amount: number };

export type OfferDecisionRow = {
  rowIndex: number;
  rowKey: string;
  template: MarketOfferTemplate;
  openCount: number;
  /**
   * Zero in all rows makes the log call the village full.
   */
  missing: number;
  /**
   * Zero means there is no plan to journal in a dry run.
   */
  planned: number;
  merchantsPerOffer: number;
  reason: MarketOfferReason | null;
  reasonDetail: Record<string, number> | null;
};
