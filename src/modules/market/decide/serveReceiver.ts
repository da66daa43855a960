/*
 * Carries one receiver's need as far as the known pages allow, and ends in a plan, a skip, a
 * request for one page, or nothing. Cheap checks on pacing, attacks and deliveries under way come
 * first, then the receiver's stock, then the donors one by one. A page request ends the pass; a
 * later call that finds the page in `pageReads` gets beyond that point. Donors that are passed
 * over gather in one shared list, which the final skip is built from.
 */
import { clamp } from '../../../utils/numbers.ts';
import { eachResource } from '../../../utils/resources.ts';
import { type Coordinates, wrappedDistance } from '../../../utils/worldMap.ts';
import { totalOf } from '../resourceSet.ts';
import { donorReserve } from './amounts.ts';
import { isBeingFed, withCropUnderWay } from './cropUnderWay.ts';
import {
  type DonorObstacle,
  type DonorSkip,
  MARKET_DONOR_SKIP,
  MARKET_SKIP,
  type MarketDecisionInput,
  type MarketNeedState,
  type MarketReadRequest,
  type MarketSendPlan,
  type ReceiverSkip,
} from './decisionTypes.ts';
import { findDonorObstacle, judgeDonorRead, type Standing } from './donors.ts';
import { attackBlocks } from './incomingAttacks.ts';
import { BETWEEN_DELIVERIES_MS, estimateArrivalMs, listOpenDeliveries, mostCarriedAtOnce } from './journalReadings.ts';
import { detectNeed, type Need } from './need.ts';
import { findReceiverStock } from './receiverStock.ts';
import { type Candidate, type Order, planSend } from './sendPlan.ts';
import { coordinatesOf, type MarketVillageInput } from './villageInput.ts';

/** How the work on one need ends; with nothing at all when a fresh stock shows that the need is gone. */
export type Service = { plan?: MarketSendPlan; skip?: Omit<ReceiverSkip, 'receiverId'>; read?: MarketReadRequest };

/** Asks for a page only when nothing that is known already ends the matter. */
export function serveReceiver(
  input: MarketDecisionInput,
  standing: Standing,
  receiver: MarketVillageInput,
  { reason, notBeforeMs }: MarketNeedState,
): Service & { donorSkips: DonorSkip[] } {
  const { nowMs, journal, pageReads, settings, liveMode } = input;
  const { id: receiverId, incomingAttackEarliestMs: attackEarliestMs } = receiver;
  const isHungry = reason === 'starvation';
  const donorSkips: DonorSkip[] = [];
  return { ...serve(), donorSkips };

  function serve(): Service {
    if (notBeforeMs > nowMs) return skip(MARKET_SKIP.PACING, { notBeforeMs });
    // Hunger is served even when nothing reliable is known about attacks; a build can wait.
    if (!input.attackDataAvailable && !isHungry) return skip(MARKET_SKIP.ATTACK_DATA_UNAVAILABLE);
    const attack = attackEarliestMs !== null && { attackEarliestMs, deliveryArrivalKnown: false };
    // Outside live mode any known attack stops a build delivery at once, whatever the arrival
    // times; in live mode the decision waits for the estimate below.
    if (attack && !liveMode && !isHungry) return skip(MARKET_SKIP.INCOMING_ATTACK, attack);
    const place = coordinatesOf(receiver);
    if (!place) return skip(MARKET_SKIP.RECEIVER_COORDINATES_UNKNOWN);
    // One delivery at a time, but hunger waits only for crop that is enough.
    const mustWait = isHungry
      ? isBeingFed(input, receiver, place)
      : listOpenDeliveries(journal, receiverId, nowMs).length > 0;
    if (mustWait) return skip(MARKET_SKIP.DELIVERY_IN_TRANSIT);

    const candidates = listCandidates(place);
    if (!candidates[0]) return noDonor();
    const deliveryArrivalEstimateMs = estimateArrivalMs(nowMs, candidates[0].distance, journal);
    const isRaided = attackBlocks(attackEarliestMs, deliveryArrivalEstimateMs);
    // The nearest donor gives the earliest landing. If even that is too late before the attack,
    // every farther donor is too, so the need can be dropped without opening a page.
    if (isRaided && !isHungry) {
      return skip(MARKET_SKIP.INCOMING_ATTACK, { ...attack, deliveryArrivalEstimateMs });
    }

    const read = pageReads.get(receiverId);
    const fresh = findReceiverStock(input, receiver);
    // A page is requested only if the live status will not do and none has been read yet. A read
    // that gave no usable stock ends in a skip further down, not in a second request.
    if (!read && !fresh) return { read: { villageId: receiverId, role: 'receiver' } };
    if (read?.status === 'failed') {
      return skip(MARKET_SKIP.RECEIVER_READ_FAILED, { detail: { readFailureReason: read.reason } });
    }
    if (!fresh) return skip(MARKET_SKIP.RECEIVER_STOCK_UNKNOWN);
    // What raiders take costs less than an army that starves, but they shall not find much.
    const { starvationAlertHours, starvationTargetHours } = settings;
    const stock = withCropUnderWay(receiver, fresh.stock, journal, { nowMs, soonestMs: deliveryArrivalEstimateMs });
    // Lowering the target to the alert hours still leaves something to ask for, because hunger is
    // only found when the crop lasts for less than those hours.
    const need = detectNeed(receiver, stock, {
      ...settings,
      starvationTargetHours: isRaided ? starvationAlertHours : starvationTargetHours,
    });
    if (need && 'skip' in need) return { skip: { code: need.skip, detail: need.detail } };
    // The need must still have the reason it was called with. If hunger has turned into a build
    // shortage, nothing is done here, since the checks above were made for hunger.
    if (need?.reason !== reason) return {};
    return askDonors(candidates, { receiver, place, need, stockSource: fresh.stockSource, notBeforeMs });
  }

  /** Nearest first. */
  function listCandidates(place: Coordinates): Candidate[] {
    const candidates: Candidate[] = [];
    for (const donor of input.villages.filter(({ id }) => id !== receiverId)) {
      const obstacle = findDonorObstacle(input, standing, donor, receiverId);
      const from = coordinatesOf(donor);
      if (obstacle) passOver(donor, obstacle);
      else if (from) candidates.push({ donor, distance: wrappedDistance(from, place) });
    }
    return candidates.sort((a, b) => a.distance - b.distance);
  }

  function askDonors(nearestFirst: readonly Candidate[], order: Order): Service {
    // The first donor without a page ends the loop with a request, so donors further down are
    // opened only once those before them have proved unable to send.
    for (const candidate of isHungry ? richFirst(nearestFirst, order.need) : nearestFirst) {
      const { donor } = candidate;
      const read = pageReads.get(donor.id);
      if (!read) return { read: { villageId: donor.id, role: 'donor' } };
      const means = judgeDonorRead(donor, read, settings, reason);
      const plan = 'code' in means ? null : planSend(input, order, candidate, means);
      if (plan) return { plan };
      passOver(donor, 'code' in means ? means : { code: MARKET_DONOR_SKIP.NOTHING_ABOVE_RESERVE });
    }
    return noDonor();
  }

  /** While a handful from next door, or a load from far away, is under way, nobody else may send. */
  function richFirst(candidates: readonly Candidate[], { shortfall, free }: Need): Candidate[] {
    // What is both lacking and has room: a shortfall of 800 with 500 free gives 500, and a
    // negative `free` gives 0.
    const wanted = eachResource((key) => clamp(free[key], 0, shortfall[key]));
    const bringsPerMs = ({ donor, distance }: Candidate) => {
      // A load that would land too close to the attack is worth nothing, which puts its donor
      // behind any that can still be in time.
      if (attackBlocks(attackEarliestMs, estimateArrivalMs(nowMs, distance, journal))) return 0;
      const { id, stock } = donor;
      const reserve = donorReserve(donor, settings, reason);
      // A donor whose stock or reserve is unknown is assumed to give all that is wanted, so it is
      // not pushed back for lack of data.
      const given = stock && reserve ? eachResource((key) => clamp(stock[key] - reserve[key], 0, wanted[key])) : wanted;
      // The added half hour keeps the divisor above zero when the estimate is `nowMs`, and keeps a
      // tiny load from next door from looking fast.
      const takesMs = estimateArrivalMs(nowMs, distance, journal) - nowMs + BETWEEN_DELIVERIES_MS;
      return Math.min(totalOf(given), mostCarriedAtOnce(journal, id, nowMs)) / takesMs;
    };
    const most = Math.max(...candidates.map(bringsPerMs));
    // With 500 crop in 60 minutes against 2,400 in 120, the rates are about 8.3 and 20 a minute;
    // 8.3 is below half of 20, so the near donor moves back. If all rates are 0, nobody is poor
    // and the order stays.
    const isPoor = (candidate: Candidate) => bringsPerMs(candidate) < most / 2;
    // The sort is stable, so both the good and the poor donors stay nearest first among
    // themselves.
    return candidates.toSorted((a, b) => Number(isPoor(a)) - Number(isPoor(b)));
  }

  function noDonor(): Service {
    // The donor that is free again soonest decides the wake time. Donors without one are left out,
    // and if none has one, nothing is added to the skip.
    const [pause] = donorSkips
      .flatMap(({ wakeAtMs, code }) => (typeof wakeAtMs === 'number' ? { wakeAtMs, wakeCode: code } : []))
      .sort((a, b) => a.wakeAtMs - b.wakeAtMs);
    const donorReadFailures = donorSkips
      .filter(({ code }) => code === MARKET_DONOR_SKIP.READ_FAILED)
      .map(({ donorId, readFailureReason = null }) => ({ donorId, readFailureReason }));
    return skip(MARKET_SKIP.NO_DONOR, {
      ...pause,
      ...(donorReadFailures.length > 0 && { detail: { donorReadFailures } }),
    });
  }

  function passOver(donor: MarketVillageInput, obstacle: DonorObstacle): void {
    donorSkips.push({ receiverId, donorId: donor.id, ...obstacle });
  }

  function skip(code: ReceiverSkip['code'], fields: Partial<ReceiverSkip> = {}): Service {
    return { skip: { code, reason, ...fields } };
  }
}
