/*
 * Checks decideVillageOffers through a table in which each case changes only what it is about: the
 * village, its rows, the offers read or the settings. Every case goes through the same test body,
 * which fills in one LUMBER row and a default offer list where the case names none. The expected
 * figures are those of the offer that failed, after the earlier ones have been taken off.
 */
import { expect, test } from 'vitest';
import { type MarketOfferTemplate, marketDefaults } from '../../../config/market.ts';
import type { MarketVillageInput } from '../decide/villageInput.ts';
import { goods, village } from '../market.fixture.ts';
import type { MarketSettings } from '../settings/marketFields.ts';
import { decideVillageOffers } from './offerDecision.ts';
import { LUMBER, offerList, openOffer } from './offers.fixture.ts';
import type { OfferList } from './tab/offerTabRead.ts';

/**
 * Whatever a case leaves out comes from the fixtures or the defaults in the test body.
 */
type Case = {
  why: string;
  has?: Partial<MarketVillageInput>;
  rows?: MarketOfferTemplate[];
  read?: OfferList;
  settings?: Partial<MarketSettings>;
  /** Of each row: planned, reason and its figures. */
  is: unknown[][];
};

const wood = (amount: number) => ({ stock: goods({ wood: amount }) });
/**
 * Three matching offers fill the row, so nothing is missing and the absent stock of the first case
 * is never looked at.
 */
const FULL = offerList([openOffer(), openOffer(), openOffer()]);
const THRESHOLD = { useStorageThreshold: true };
/**
 * The building cases share this and differ only in `nextTaskCost`: a price raises the reserve, a
 * null price makes it unknown.
 */
const BUILDS = { isBuildOn: true, hasActiveTask: true, headTaskId: 't', blockedShortfall: null };

// With 5,000 wood and a reserve of 3,000, two offers of 1,000 bring the stock to exactly 3,000,
// and the third fails. For crop, 600 an hour over twelve hours reserves 7,200: the first offer
// leaves 8,000, the second would leave 7,000. With 7,000 wood and two rows, the first takes three
// offers and leaves 4,000, so the second gets one before it meets the reserve.
test.each<Case>([
  { why: 'a full row needs no stock', has: { stock: null }, read: FULL, is: [[0, null, null]] },
  {
    why: 'only an offer that matches in all four counts',
    read: offerList(
      [
        {},
        { giveAmount: 999 },
        { wantAmount: 901 },
        { giveResource: 'crop' } as const,
        { wantResource: 'crop' } as const,
      ].map((change) => openOffer({ ...LUMBER, ...change })),
    ),
    is: [[2, null, null]],
  },
  {
    why: 'the reserve stays',
    has: wood(5_000),
    is: [[2, 'below-reserve', { stock: 3_000, give: 1_000, reserve: 3_000 }]],
  },
  {
    why: 'so does the price of the next building',
    has: { build: { ...BUILDS, nextTaskCost: goods({ wood: 8_000 }) } },
    is: [[1, 'below-reserve', { stock: 8_000, give: 1_000, reserve: 8_000 }]],
  },
  {
    why: 'and the crop that the village itself eats in twelve hours',
    has: { netCrop: -600 },
    rows: [{ ...LUMBER, giveResource: 'crop' }],
    is: [[1, 'below-reserve', { stock: 8_000, give: 1_000, reserve: 7_200 }]],
  },
  {
    why: 'the threshold looks at the stock before giving',
    has: wood(6_000),
    settings: THRESHOLD,
    is: [[1, 'below-threshold', { stock: 5_000, threshold: 6_000 }]],
  },
  {
    why: 'merchants are counted whole',
    rows: [{ ...LUMBER, giveAmount: 1_001 }],
    read: offerList([], 5),
    is: [[1, 'no-merchants', { free: 2, needed: 3 }]],
  },
  {
    why: 'a later row gets what is left',
    has: wood(7_000),
    rows: [LUMBER, { ...LUMBER, wantAmount: 1 }],
    is: [
      [3, null, null],
      [1, 'below-reserve', { stock: 3_000, give: 1_000, reserve: 3_000 }],
    ],
  },
  { why: 'no stock', has: { stock: null, capacity: null }, is: [[0, 'stock-unknown', null]] },
  { why: 'no granary', has: { capacity: { warehouse: 10_000, granary: null } }, is: [[0, 'capacity-unknown', null]] },
  { why: 'no price', has: { build: { ...BUILDS, nextTaskCost: null } }, is: [[0, 'reserve-unknown', null]] },
])('$why', ({ has, rows = [LUMBER], read = offerList(), settings, is }) => {
  const villages = { 1: { give: true, receive: true, offers: true, offerTemplates: rows } };
  // No row is paused here, so the table covers the obstacles of stock, storage, reserve, threshold
  // and merchants, not the pauses.
  const decision = decideVillageOffers({
    village: village('1', has),
    read,
    pausedRows: new Map(),
    settings: { ...marketDefaults(), ...settings, villages },
  });
  // The whole list is compared, so a missing or an extra row fails the case as well.
  expect(decision.rows.map(({ planned, reason, reasonDetail }) => [planned, reason, reasonDetail])).toEqual(is);
});
