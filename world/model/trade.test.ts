/*
 * Checks the market rules against a practice world: deliveries, offers and exchanges for gold.
 * `market` builds a fresh world for each case, whose clock starts at 0 and moves on when a test
 * calls `practice.advance`. Tests that let no time pass compare stocks exactly. Those that advance
 * round the stock or ask for a minimum, because the villages may still produce a little.
 */
import { describe, expect, test } from 'vitest';
import type { VillagePlan } from '../scenario.ts';
import { createPracticeWorld } from '../world.ts';
import { eachResource } from './amounts.ts';
import { exchangeGoods, makeOffer, merchantsOf, merchantsTravelMs, sendGoods, withdrawOffer } from './trade.ts';
import type { Amounts } from './types.ts';

const MILLBROOK = { x: -10, y: 9 };
const RAVEN_HOLLOW = { x: -3, y: 12 };
const STOCK: Amounts = [9_000, 9_000, 9_000, 9_000];

/** Two villages that produce next to nothing, the first with 20 merchants and nothing under way. */
function market(gold = 10) {
  const still: Partial<VillagePlan> = { fields: 0, troops: {}, stock: STOCK, orders: [], training: [] };
  const practice = createPracticeWorld({
    clock: () => 0,
    scenario: {
      player: { gold },
      villages: { 20001: { ...still, deliveries: [], offers: [] }, 20002: { ...still, stock: [0, 0, 0, 0] } },
      incoming: [],
    },
  });
  const world = practice.state();
  const [home, other] = world.villages;
  if (!home || !other) throw new Error('no villages');
  // Rounds to whole hundreds so that a trickle of production doesn't upset the comparison: 7,512
  // would count as 7,500.
  const made = () => home.stock.map((amount) => Math.round(amount / 100) * 100);
  return { practice, world, home, other, made };
}

test('goods leave at once and arrive with the merchants, who come back empty', () => {
  const { practice, world, home, other, made } = market();
  // 1,500 and 600 make 2,100 goods, which need three merchants at 1,000 each, so 17 of 20 stay
  // free.
  const sent = sendGoods(world, home, MILLBROOK, [1500, 0, 0, 600]);
  expect(made()).toEqual([7500, 9000, 9000, 8400]);
  expect(merchantsOf(world, home)).toEqual({ free: 17, all: 20 });

  const travelMs = merchantsTravelMs(world, home, MILLBROOK);
  practice.advance(travelMs);
  expect(other.stock[0]).toBeGreaterThanOrEqual(1500);
  // `sent` is the very object the world keeps and changes on arrival, so it shows the way back
  // without being fetched again.
  expect(sent).toMatchObject({ returning: true, amounts: [0, 0, 0, 0], merchants: 3 });
  practice.advance(travelMs);
  expect(merchantsOf(world, home).free).toBe(20);
});

test('a delivery of two runs sets out again when the merchants are back', () => {
  const { practice, world, home, made } = market();
  sendGoods(world, home, MILLBROOK, [1000, 0, 0, 0], 2);
  // Each pass is one round trip. 9,000 falls to 8,000 at the first departure and to 7,000 when the
  // second run leaves. After the second trip nothing more is taken and no delivery is left.
  for (const [lumber, runs] of [
    [7000, 1],
    [7000, undefined],
  ] as const) {
    practice.advance(2 * merchantsTravelMs(world, home, MILLBROOK));
    expect(made()[0]).toBe(lumber);
    expect(world.deliveries[0]?.runs).toBe(runs);
  }
});

// The merchants could carry 9,001, so that case fails on stock alone. 9,000 + 9,000 + 2,001 is
// 20,001 and needs a 21st merchant, though the stock would do.
test.each([
  { what: 'nothing', to: MILLBROOK, amounts: [0, 0, 0, 0] },
  { what: 'more than there is', to: MILLBROOK, amounts: [9_001, 0, 0, 0] },
  { what: 'more than the merchants carry', to: MILLBROOK, amounts: [9_000, 9_000, 2_001, 0] },
  { what: 'into the wilderness', to: { x: 50, y: 50 }, amounts: [1, 0, 0, 0] },
  { what: 'to itself', to: { x: -12, y: 7 }, amounts: [1, 0, 0, 0] },
] as const)('sends nobody with $what', ({ to, amounts }) => {
  const { world, home } = market();
  expect(sendGoods(world, home, to, amounts)).toBeNull();
  expect(home.stock).toEqual(STOCK);
});

describe('offers', () => {
  const lumber = (amount: number) => ({ resource: 0, amount });
  const clay = (amount: number) => ({ resource: 1, amount });

  test('hold goods and merchants until they are withdrawn', () => {
    const { world, home } = market();
    const offer = makeOffer(world, home, lumber(1100), clay(2000));
    expect(home.stock[0]).toBe(7900);
    expect(merchantsOf(world, home).free).toBe(18);
    withdrawOffer(world, home, offer?.id ?? 0);
    expect(home.stock).toEqual(STOCK);
    expect(world.offers).toEqual([]);
  });

  test('are taken by a neighbour if they are fair, and both goods travel', () => {
    const { practice, world, home, made } = market();
    // Giving 1,000 for 900 is fair and gets taken; asking 1,100 for 1,000 is not, so that offer is
    // the one still open after the hour.
    makeOffer(world, home, lumber(1000), clay(900));
    makeOffer(world, home, lumber(1000), clay(1100));
    practice.advance(3_600_000 / world.speed);
    expect(world.offers).toHaveLength(1);
    expect(world.deliveries.map(({ amounts }) => amounts)).toEqual([
      [1000, 0, 0, 0],
      [0, 900, 0, 0],
    ]);
    const before = made()[1] ?? 0;
    practice.advance(merchantsTravelMs(world, home, RAVEN_HOLLOW));
    expect(made()[1]).toBeGreaterThanOrEqual(before + 900);
  });

  test('are refused without a trade in them', () => {
    const { world, home } = market();
    // In order: no goods to load, nothing wanted, the same resource on both sides, and one more
    // than the stock holds.
    const refused = [
      [lumber(0), clay(100)],
      [lumber(100), clay(0)],
      [lumber(100), lumber(100)],
      [lumber(9001), clay(100)],
    ] as const;
    expect(refused.map(([give, want]) => makeOffer(world, home, give, want))).toEqual([null, null, null, null]);
  });
});

// A fair change adds up to 0 and costs 3 gold, so 10 leaves 7. The third adds up to +100; the
// fourth adds up to 0 but takes 9,500 out of 9,000.
test.each([
  { why: 'a fair exchange', gold: 10, change: [-500, 200, 300, 0], done: true, left: 7 },
  { why: 'no gold', gold: 2, change: [-500, 200, 300, 0], done: false, left: 2 },
  { why: 'more out than in', gold: 10, change: [-500, 200, 400, 0], done: false, left: 10 },
  { why: 'more than there is', gold: 10, change: [-9500, 9500, 0, 0], done: false, left: 10 },
] as const)('exchanges goods for gold: $why', ({ gold, change, done, left }) => {
  const { world, home } = market(gold);
  expect(exchangeGoods(world, home, change)).toBe(done);
  expect(world.player.gold).toBe(left);
  expect(home.stock).toEqual(eachResource((i) => (STOCK[i] ?? 0) + (done ? (change[i] ?? 0) : 0)));
});
