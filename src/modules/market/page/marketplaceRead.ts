import type { ResourceSet } from '../resourceSet.ts';
import type { MarketWayIn } from './marketNavigation.ts';
import type { SendPage, SendPageMerchants } from './sendPage.ts';

/** What came of a visit to a village's marketplace. */
export type MarketplaceRead =
  | { status: 'present'; wayIn: MarketWayIn; page: SendPage }
  | { status: 'absent'; snapshot: StockObservation }
  | FailedMarketplaceRead;

export type FailedMarketplaceRead = {
  status: 'failed';
  reason: string;
  renderReads?: number;
  detail?: Record<string, unknown>;
  merchants?: SendPageMerchants;
};

export type InterruptedMarketplaceRead = { status: 'interrupted'; stopped: boolean; renderReads: number };

export type StockObservation = {
  stock: ResourceSet | null;
  observedAt: string | null;
  loadedAtMs?: number | undefined;
};

/** The reads of one cycle, by village id. */
export type PageReads = ReadonlyMap<string, MarketplaceRead>;
