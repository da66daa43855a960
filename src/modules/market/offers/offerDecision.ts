/*
 * Works out how many offers each template row of a village may still open, and why a row stops
 * short. The village's means are found once and then shrink as rows take from them, so the order
 * of the templates is also their priority. Nothing is created here and the input stays unchanged;
 * the answer holds the rows, their total and what would be left.
 */
import type { MarketOfferTemplate } from '../../../config/market.ts';
import { donorReserve } from '../decide/amounts.ts';
import { type MarketVillageInput, storageOf } from '../decide/villageInput.ts';
import type { ResourceSet } from '../resourceSet.ts';
import { type MarketSettings, villageOfferTemplates } from '../settings/marketFields.ts';
import { countPositions, OFFER_STOCK_KEY, offerRowKey } from './offerRows.ts';
import type { OfferDecisionRow } from './offersTypes.ts';
import type { OfferList } from './tab/offerTabRead.ts';

export type MarketOfferReason = (typeof MARKET_OFFER_REASON)[keyof typeof MARKET_OFFER_REASON];

export type OfferDecisionInput = {
  village: Pick<MarketVillageInput, 'id' | 'stock' | 'capacity' | 'build' | 'netCrop'>;
  read: Pick<OfferList, 'merchants' | 'offers'>;
  settings: MarketSettings;
  /** By row key. */
  pausedRows: ReadonlyMap<string, { reason: MarketOfferReason }>;
};

export type OfferDecision = {
  rows: OfferDecisionRow[];
  plannedOffers: number;
  merchantsLeft: number;
  stockLeft: ResourceSet | null;
};

/**
 * One village's amounts by resource. `stock` shrinks while rows are decided; the other two stay as
 * they are.
 */
type Means = { stock: ResourceSet; storage: ResourceSet; reserve: ResourceSet };

/**
 * Why an offer can't be made, with the figures that show it where there are any.
 */
type Obstacle = { reason: MarketOfferReason; reasonDetail?: Record<string, number> };

export const MARKET_OFFER_REASON = {
  BELOW_RESERVE: 'below-reserve',
  BELOW_THRESHOLD: 'below-threshold',
  NO_MERCHANTS: 'no-merchants',
  STOCK_UNKNOWN: 'stock-unknown',
  CAPACITY_UNKNOWN: 'capacity-unknown',
  RESERVE_UNKNOWN: 'reserve-unknown',
  UNVERIFIED_PAUSE: 'offer-unverified-pause',
  REFUSAL_COOLDOWN: 'offer-refusal-cooldown',
} as const;

/** Stock and merchants are used up offer by offer, as in the game: a later row sees what would really be left. */
export function decideVillageOffers({ village, read, settings, pausedRows }: OfferDecisionInput): OfferDecision {
  const means = findMeans(village, settings);
  // Shared by all rows, like the stock. `merchantsLeft` is right only because it is read after the
  // last row was decided.
  let free = read.merchants.available;
  const rows = villageOfferTemplates(settings, village.id).map(decideRow);
  return {
    rows,
    plannedOffers: rows.reduce((total, { planned }) => total + planned, 0),
    merchantsLeft: free,
    stockLeft: 'reason' in means ? null : means.stock,
  };

  function decideRow(template: MarketOfferTemplate, rowIndex: number): OfferDecisionRow {
    const rowKey = offerRowKey(template);
    const { openCount, missing } = countPositions(template, read.offers);
    // Merchants don't share loads between offers: 1,001 goods at 500 each take 3.
    const merchantsPerOffer = Math.ceil(template.giveAmount / read.merchants.capacityPerMerchant);
    const row = { rowIndex, rowKey, template: { ...template }, openCount, missing, merchantsPerOffer };

    // One offer at a time, so a row can be met in part. A full row never enters the loop and gets
    // no reason, even if the stock is unknown.
    for (let planned = 0; planned < missing; planned += 1) {
      // A pause comes first, so a paused row takes neither goods nor merchants from the rows after
      // it.
      const obstacle: Obstacle | null = pausedRows.get(rowKey) ?? setAside(template, merchantsPerOffer);
      if (obstacle) return { ...row, planned, reason: obstacle.reason, reasonDetail: obstacle.reasonDetail ?? null };
    }
    return { ...row, planned: missing, reason: null, reasonDetail: null };
  }

  /** Takes what one offer needs, or tells why it can't. */
  function setAside({ giveResource, giveAmount: give }: MarketOfferTemplate, needed: number): Obstacle | null {
    // When the means couldn't be found, every row that lacks an offer gets that same reason.
    if ('reason' in means) return means;
    const key = OFFER_STOCK_KEY[giveResource];
    const stock = means.stock[key];
    const reserve = means.reserve[key];
    // The stock may fall to the reserve but not below it: 4,000 less 1,000 passes at a reserve of
    // 3,000.
    if (stock - give < reserve) {
      return { reason: MARKET_OFFER_REASON.BELOW_RESERVE, reasonDetail: { stock, give, reserve } };
    }
    const threshold = Math.ceil((means.storage[key] * settings.storageThresholdPercent) / 100);
    // Compared with the stock before giving, unlike the reserve, so the last offer allowed may
    // take the stock below the threshold.
    if (settings.useStorageThreshold && stock < threshold) {
      return { reason: MARKET_OFFER_REASON.BELOW_THRESHOLD, reasonDetail: { stock, threshold } };
    }
    if (free < needed) return { reason: MARKET_OFFER_REASON.NO_MERCHANTS, reasonDetail: { free, needed } };
    // Goods and merchants are taken together and only after every test has passed, so a refused
    // offer uses up nothing.
    means.stock[key] -= give;
    free -= needed;
    return null;
  }
}

function findMeans(village: OfferDecisionInput['village'], settings: MarketSettings): Means | Obstacle {
  // The first thing that is unknown gives the reason. Without all three there is no telling what
  // the village can spare, so no offer is planned.
  if (!village.stock) return { reason: MARKET_OFFER_REASON.STOCK_UNKNOWN };
  const storage = storageOf(village);
  if (!storage) return { reason: MARKET_OFFER_REASON.CAPACITY_UNKNOWN };
  const reserve = donorReserve(village, settings);
  if (!reserve) return { reason: MARKET_OFFER_REASON.RESERVE_UNKNOWN };
  // Nobody sells what the village would have to be sent again.
  const crop = Math.max(reserve.crop, -(village.netCrop ?? 0) * settings.starvationTargetHours);
  // The stock is copied because setAside subtracts from it. The crop reserve only rises when the
  // balance is negative: -600 over 12 hours asks for 7,200, while a surplus gives a negative
  // figure and leaves the ordinary reserve in force.
  return { stock: { ...village.stock }, storage, reserve: { ...reserve, crop } };
}
