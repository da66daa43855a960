/*
 * Types for the outcome of reading a village's marketplace, told apart by `status`: a parsed send
 * page, a stock snapshot where there is no marketplace, or a failure with its reason.
 */
import type { ResourceSet } from '../resourceSet.ts';
import type { MarketNavigationCode, MarketWayIn } from './marketNavigation.ts';
import type { SendPage, SendPageMerchants, SendResourcesRead } from './sendPage.ts';
import type { IdentityRefusal } from './sendPageIdentity.ts';

/** What came of a visit to a village's marketplace. */
export type MarketplaceRead =
  | { status: 'present'; wayIn: MarketWayIn; page: SendPage }
  | { status: 'absent'; snapshot: StockObservation }
  | FailedMarketplaceRead;

export type FailedMarketplaceRead = {
  status: 'failed';
  reason: MarketReadFailure;
  renderReads?: number;
  detail?: Record<string, unknown>;
  merchants?: SendPageMerchants;
};

/**
 * The last two members are derived from the send page's own unions, so a reason added there
 * becomes valid here without an edit.
 */
export type MarketReadFailure =
  | 'village-activation-failed'
  | MarketNavigationCode
  | Extract<SendResourcesRead, { ok: false }>['reason']
  | IdentityRefusal['code'];

/**
 * Kept out of `MarketplaceRead`, so a `PageReads` map can't hold an interrupted visit as if it
 * were a result.
 */
export type InterruptedMarketplaceRead = { status: 'interrupted'; stopped: boolean; renderReads: number };

export type StockObservation = {
  stock: ResourceSet | null;
  observedAt: string | null;
  loadedAtMs?: number | undefined;
};

/** The reads of one cycle, by village id. */
export type PageReads = ReadonlyMap<string, MarketplaceRead>;
