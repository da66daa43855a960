/*
 * Judges in two steps whether a village can give to a certain receiver. First findDonorObstacle
 * looks at settings, journal and the plans of this cycle, which costs no page; then judgeDonorRead
 * takes the marketplace's page and works out stock, merchants and reserve. Both return the first
 * obstacle they meet, so the order of the checks decides which code is reported.
 */
import { asFiniteNumber } from '../../../utils/readers.ts';
import type { MarketplaceRead } from '../page/marketplaceRead.ts';
import type { SendPage } from '../page/sendPage.ts';
import type { ResourceSet } from '../resourceSet.ts';
import { type MarketSettings, villageSwitches } from '../settings/marketFields.ts';
import { type DonorMeans, donorReserve } from './amounts.ts';
import {
  type DonorObstacle,
  MARKET_DONOR_SKIP,
  type MarketDecisionInput,
  type MarketNeedReason,
  type MarketSendPlan,
} from './decisionTypes.ts';
import { donorNextAllowedAt, refusedPairPausedUntil, unverifiedPairBlockedUntil } from './journalReadings.ts';
import type { SourcedStock } from './receiverStock.ts';
import { coordinatesOf, type MarketVillageInput, storageOf } from './villageInput.ts';

/** What the decision has settled so far. */
export type Standing = { receiverIds: ReadonlySet<string>; plans: readonly MarketSendPlan[] };

/**
 * All that is needed to work out a load once the page is read. It has no code field, which tells
 * it apart from an obstacle.
 */
export type ReadDonor = DonorMeans & SourcedStock & { page: SendPage; reserve: ResourceSet };

/** What keeps a village from giving to this receiver, as far as can be told without opening it. */
export function findDonorObstacle(
  { nowMs, settings, journal, pageReads, knownAbsentMarketplaces, donorCooldowns }: MarketDecisionInput,
  { receiverIds, plans }: Standing,
  donor: MarketVillageInput,
  receiverId: string,
): DonorObstacle | null {
  if (!villageSwitches(settings, donor.id).give) return { code: MARKET_DONOR_SKIP.GIVE_DISABLED };
  if (receiverIds.has(donor.id)) return { code: MARKET_DONOR_SKIP.IS_RECEIVER };
  if (!coordinatesOf(donor)) return { code: MARKET_DONOR_SKIP.COORDINATES_UNKNOWN };
  if (knownAbsentMarketplaces.includes(donor.id)) return { code: MARKET_DONOR_SKIP.NO_MARKETPLACE };

  const pair = { donorId: donor.id, receiverId };
  const blockEnd = unverifiedPairBlockedUntil(journal, pair);
  // The end itself is free again: a block until nowMs + 1 still holds, one until nowMs does not.
  // The same goes for the pauses below.
  if (blockEnd > nowMs) return { code: MARKET_DONOR_SKIP.UNVERIFIED_PAIR, wakeAtMs: asFiniteNumber(blockEnd) };
  const pauseEnd = refusedPairPausedUntil(journal, pair);
  if (pauseEnd > nowMs) return { code: MARKET_DONOR_SKIP.REFUSED_PAIR_COOLDOWN, ...pausedUntil(pauseEnd) };
  // A page already at hand makes the donor's cooldown irrelevant, as nothing has to be opened
  // again.
  const cooldownEnd = pageReads.has(donor.id) ? nowMs : (donorCooldowns.get(donor.id) ?? nowMs);
  if (cooldownEnd > nowMs) return { code: MARKET_DONOR_SKIP.DONOR_COOLDOWN, ...pausedUntil(cooldownEnd) };

  const allowedAt = donorNextAllowedAt(journal, donor.id);
  // A delivery planned in this cycle is not in the journal yet, so the plans have to be searched
  // as well, or one donor could be given two loads.
  const planned = plans.find(({ donorId }) => donorId === donor.id);
  if (!planned && allowedAt <= nowMs) return null;
  // The later end wins: with a journal that allows the donor since long ago and a plan that lets
  // him rest until nowMs + 60_000, the wake time is the latter.
  const wakeAtMs = Math.max(allowedAt, planned?.donorNextAllowedAt ?? allowedAt);
  return { code: MARKET_DONOR_SKIP.DONOR_GAP, allowedAt: asFiniteNumber(allowedAt), wakeAtMs };
}

/** What a village has to give with for such a need, by its marketplace's page. */
export function judgeDonorRead(
  donor: MarketVillageInput,
  read: MarketplaceRead,
  settings: MarketSettings,
  reason: MarketNeedReason,
): ReadDonor | DonorObstacle {
  if (read.status === 'absent') return { code: MARKET_DONOR_SKIP.NO_MARKETPLACE };
  if (read.status === 'failed') return { code: MARKET_DONOR_SKIP.READ_FAILED, readFailureReason: read.reason };
  const { page } = read;
  const { usable: usableMerchants, capacityPerMerchant: merchantCapacity } = page.merchants;
  // An unreadable number is kept apart from zero, which means that the page was read and all
  // merchants are away.
  if (usableMerchants === null || merchantCapacity === null) return { code: MARKET_DONOR_SKIP.MERCHANTS_UNREADABLE };
  if (usableMerchants <= 0) return { code: MARKET_DONOR_SKIP.NO_FREE_MERCHANTS };
  // The page's stock goes before the one from the status, and stockSource below has to follow the
  // same choice.
  const stock = page.stock ?? donor.stock;
  if (!stock) return { code: MARKET_DONOR_SKIP.STOCK_UNKNOWN };
  // Only checked here and not passed on: a donor whose storage is unknown gives nothing.
  if (!storageOf(donor)) return { code: MARKET_DONOR_SKIP.CAPACITY_UNKNOWN };
  const reserve = donorReserve(donor, settings, reason);
  if (!reserve) return { code: MARKET_DONOR_SKIP.RESERVE_UNKNOWN };
  const stockSource = page.stock ? 'send-resources-page' : 'live-status';
  return { page, stock, stockSource, reserve, usableMerchants, merchantCapacity };
}

function pausedUntil(end: number) {
  return { until: asFiniteNumber(end), wakeAtMs: asFiniteNumber(end) };
}
