/*
 * Turns a confirmed need and one readable donor into a send plan, or into null when there is
 * nothing to send. Travel time is estimated from the journal and widens the room for crop, then a
 * random margin is drawn and the amounts are computed. The plan also records the stock, reserve
 * and inputs that it was based on.
 */
import { HOUR_MS } from '../../../utils/durations.ts';
import { eachResource } from '../../../utils/resources.ts';
import type { Coordinates } from '../../../utils/worldMap.ts';
import type { ResourceSet } from '../resourceSet.ts';
import { computeSendAmounts } from './amounts.ts';
import type { MarketDecisionInput, MarketSendPlan, StockSource } from './decisionTypes.ts';
import type { ReadDonor } from './donors.ts';
import { estimateArrivalMs, listOpenDeliveries } from './journalReadings.ts';
import type { Need } from './need.ts';
import type { MarketVillageInput } from './villageInput.ts';

/** A receiver whose need has been confirmed on a fresh stock. */
export type Order = {
  receiver: MarketVillageInput;
  place: Coordinates;
  need: Need;
  stockSource: StockSource;
  /**
   * Copied into the plan as it is; nothing here waits for it.
   */
  notBeforeMs: number;
};

export type Candidate = { donor: MarketVillageInput; distance: number };

/** Null when the donor has nothing of it to spare. */
export function planSend(
  { nowMs, random, settings, journal }: MarketDecisionInput,
  order: Order,
  { donor, distance }: Candidate,
  means: ReadDonor,
): MarketSendPlan | null {
  const { receiver, place, need, stockSource, notBeforeMs } = order;
  const { page, stock, reserve, usableMerchants, merchantCapacity } = means;
  const underWay = listOpenDeliveries(journal, receiver.id, nowMs);
  // Comes to 0 while the journal holds no usable pace, because the estimate is then `nowMs`
  // itself; no room is added for eaten crop in that case.
  const travelHours = (estimateArrivalMs(nowMs, distance, journal) - nowMs) / HOUR_MS;
  // The margin is drawn before the donor's pause, and the pause only if there is something to
  // send. A `random` that plays back fixed values depends on this order.
  const marginPercent = drawBetween(settings.marginMinPercent, settings.marginMaxPercent, random);
  const sendInputs = { need: need.shortfall, receiverFree: freeOnArrival(order, travelHours), reserve, marginPercent };
  const { amounts, total, merchants, toppedUp } = computeSendAmounts(sendInputs, means);
  if (total <= 0) return null;

  return {
    donorId: donor.id,
    donorName: donor.name,
    receiverId: receiver.id,
    receiverName: receiver.name,
    receiverCoordinates: place,
    reason: need.reason,
    taskId: need.taskId,
    resources: amounts,
    merchants,
    merchantCapacity,
    toppedUp,
    marginPercent: toOneDecimal(marginPercent),
    shortfall: need.shortfall,
    inTransit: eachResource((key) => underWay.reduce((sum, { resources }) => sum + (resources?.[key] ?? 0), 0)),
    inTransitSource: 'market-journal',
    stockSource,
    donorObserved: {
      stock,
      stockSource: means.stockSource,
      marketplaceLevel: page.marketplaceLevel,
      merchantsAvailable: page.merchants.available,
      merchantsTotal: page.merchants.total,
      usableMerchants,
      reserve,
    },
    distance: toOneDecimal(distance),
    distanceSource: 'coordinates',
    notBeforeMs,
    donorNextAllowedAt: nowMs + drawMinutesAsMs(settings.donorGapMinMinutes, settings.donorGapMaxMinutes, random),
    sendInputs,
  };
}

/** A hungry village eats on until the merchants come, or until nothing is left. */
function freeOnArrival({ receiver, need }: Order, travelHours: number): ResourceSet {
  // At a net crop of -120, 1.5 hours of travel and 2 hours of crop left, 180 more crop will fit.
  // With only 1 hour left it is 120, since an empty granary loses nothing more. A build shortage
  // has no `hoursLeft`, so it adds nothing.
  const eaten = Math.floor(-(receiver.netCrop ?? 0) * Math.min(travelHours, need.hoursLeft ?? 0));
  return { ...need.free, crop: need.free.crop + eaten };
}

export function drawMinutesAsMs(min: number, max: number, random: () => number): number {
  return Math.round(drawBetween(min, max, random) * 60_000);
}

const drawBetween = (min: number, max: number, random: () => number) => min + random() * (max - min);

/**
 * Rounds only what the plan shows, such as 12.34 to 12.3; `sendInputs` keeps the exact margin that
 * the amounts were computed with.
 */
const toOneDecimal = (value: number) => Math.round(value * 10) / 10;
