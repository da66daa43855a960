/*
 * Runs construction orders through a practice world whose clock stands at 0 until a test advances
 * it, so every end time can be worked out exactly. Each test builds its own world with capital,
 * places orders through their addresses, and then looks at the slots, stock and orders of the
 * village. Covered are price and lanes, waiting, cancelling, finishing for gold, destruction, what
 * may stand on an empty slot, and production.
 */
import { describe, expect, test } from 'vitest';
import { foundVillage } from '../createWorld.ts';
import type { Scenario } from '../scenario.ts';
import { createPracticeWorld } from '../world.ts';
import {
  cancelOrder,
  destroyBuilding,
  finishNow,
  nextLevel,
  orderAddress,
  placeOrder,
  standingOf,
} from './construction.ts';

const HOUR = 3_600_000;
/**
 * Slots up to 18 count as fields and 26 as a building, so with Romans these two fall into
 * different lanes.
 */
const FIELD = 2;
const MAIN_BUILDING_SLOT = 26;

/** The capital without anything under way, plenty in stock, and a way to order as the green buttons do. */
function capital(player: Scenario['player'] = {}) {
  const stock = [30_000, 30_000, 30_000, 30_000] as const;
  const scenario: Scenario = { player, villages: { 20001: { stock, orders: [] } }, incoming: [] };
  const practice = createPracticeWorld({ scenario, clock: () => 0 });
  const world = practice.state();
  const [village] = world.villages;
  if (!village) throw new Error('no village');
  // Without a gid the order is for whatever stands on the slot at that moment; an empty slot gives
  // 0, which placeOrder refuses.
  const order = (slotId: number, gid = village.slots[slotId - 1]?.gid ?? 0, address?: string) => {
    // The address is made anew for each order, so its checksum is current unless a test hands in
    // an older one. It is only a path, hence the base to parse it against.
    const { searchParams } = new URL(address ?? orderAddress(village, { slotId, gid }), practice.worldUrl);
    return placeOrder(world, village, { slotId, gid, checksum: searchParams.get('checksum') ?? '' });
  };
  return { practice, world, village, order };
}

test('an order takes its price, raises the level at its end, and its address works once', () => {
  const { practice, world, village, order } = capital();
  const address = orderAddress(village, { slotId: FIELD, gid: 4 });
  const placed = order(FIELD);
  expect(placed).toMatchObject({ level: 8, cost: [2535, 3260, 2535, 725] });
  expect(village.stock).toEqual([27_465, 26_740, 27_465, 29_275]);
  // The first order raised ordersTaken and with it the checksum, so the old address is refused. A
  // lane is still free here, as Plus is on by default and lets a second order wait.
  expect(order(FIELD, 4, address)).toBeNull();

  // One millisecond before the end nothing may have changed yet; the next one finishes the order.
  practice.advance((placed?.endsAt ?? 0) - 1);
  expect(village.slots[FIELD - 1]?.level).toBe(7);
  practice.advance(1);
  expect(village.slots[FIELD - 1]?.level).toBe(8);
  expect(world.villages[0]?.orders).toEqual([]);
});

describe('takes as many orders as there are lanes', () => {
  test.each([
    { who: 'without Plus', player: { plus: false }, slots: [FIELD, MAIN_BUILDING_SLOT], taken: [true, false] },
    { who: 'with Plus', player: {}, slots: [FIELD, FIELD, 3], taken: [true, true, false] },
    {
      who: 'Romans',
      player: { tribe: 1, plus: false },
      slots: [FIELD, 3, MAIN_BUILDING_SLOT],
      taken: [true, false, true],
    },
    {
      who: 'Romans with Plus',
      player: { tribe: 1 },
      slots: [FIELD, 3, MAIN_BUILDING_SLOT, MAIN_BUILDING_SLOT],
      taken: [true, true, true, false],
    },
  ] as const)('$who', ({ player, slots, taken }) => {
    const { order } = capital(player);
    expect(slots.map((slot) => order(slot) !== null)).toEqual(taken);
  });
});

test('the second order waits for the first, except with Romans in another lane', () => {
  for (const [tribe, waits] of [
    [3, true],
    [1, false],
  ] as const) {
    const { world, village, order } = capital({ tribe });
    // Asked before anything is ordered, since nextLevel counts orders under way and would
    // otherwise offer the level after this one.
    const alone = nextLevel(world, village, MAIN_BUILDING_SLOT, 15)?.seconds ?? 0;
    const first = order(FIELD);
    const second = order(MAIN_BUILDING_SLOT);
    // With the clock at 0, an order that need not wait ends after its own building time; one that
    // waits starts at the end of the first.
    expect(second?.endsAt).toBe(alone * 1000 + (waits ? (first?.endsAt ?? 0) : 0));
  }
});

test('a cancelled order gives its price back, and so do those that build on it', () => {
  const { world, village, order } = capital();
  const before = village.stock;
  const first = order(FIELD);
  order(FIELD);
  // The orders are for levels 8 and 9 of one slot. Cancelling level 8 drops both, as 9 cannot be
  // reached without it, and both prices come back.
  cancelOrder(world, village, first?.id ?? 0);
  expect(village.orders).toEqual([]);
  expect(village.stock).toEqual(before);
});

test('gold ends every order at once', () => {
  const { world, village, order } = capital();
  order(FIELD);
  order(FIELD);
  expect(finishNow(world, village)).toBe(true);
  expect(village.slots[FIELD - 1]?.level).toBe(9);
  // The price of 2 is taken once for the whole village, not for each order: 1250 - 2 = 1248.
  expect(world.player.gold).toBe(1248);
  expect(finishNow(world, village)).toBe(false);
});

test('an empty slot takes only what may stand there', () => {
  const { world, village, order } = capital();
  const standing = {
    warehouse: 10,
    trapper: 36,
    townHall: 24,
    tradeOffice: 28,
    brewery: 35,
    greatBarracks: 29,
    cranny: 23,
  };
  expect(Object.entries(standing).map(([key, gid]) => [key, standingOf(world, village, gid)])).toEqual([
    ['warehouse', 'never'],
    ['trapper', 'offered'],
    ['townHall', 'offered'],
    ['tradeOffice', 'later'],
    ['brewery', 'never'],
    ['greatBarracks', 'never'],
    ['cranny', 'offered'],
  ]);
  // The address is valid, so it is the standing of the building that refuses it, before any price
  // is taken.
  expect(order(27, 10)).toBeNull();
  expect(order(27, 24)).toMatchObject({ level: 1 });
  // The slot gets its gid as soon as the order is placed, but stays at level 0 until the order
  // ends.
  expect(village.slots[26]).toEqual({ id: 27, gid: 24, level: 0 });
});

test('stock grows by what the village makes an hour, and no further than it can hold', () => {
  const { practice, village } = capital();
  village.stock = [0, 0, 0, 31_000];
  practice.advance(HOUR);
  expect(village.stock.map(Math.round)).toEqual([1092, 1092, 1092, 31_300]);
  // The troops come only after the first hour has been measured, so their upkeep leaves those
  // figures alone. They then eat more crop than the village makes, and the stock must not fall
  // below 0.
  village.troops = { t1: 10_000 };
  practice.advance(5 * HOUR);
  expect(village.stock[3]).toBeGreaterThanOrEqual(0);
  expect(village.stock[3]).toBeLessThan(100);
});

test('an order that waited begins when the one before it is cancelled, and ends once', () => {
  const { practice, world, village, order } = capital();
  const first = order(FIELD);
  const second = order(MAIN_BUILDING_SLOT);
  // The second order starts when the first ends, so the difference is its own building time.
  const takesMs = (second?.endsAt ?? 0) - (first?.endsAt ?? 0);
  practice.advance(1_000);
  cancelOrder(world, village, first?.id ?? 0);
  // Moved up, it starts at the moment of the cancelling, 1,000 ms, and keeps its full building
  // time.
  expect(village.orders).toMatchObject([{ slotId: MAIN_BUILDING_SLOT, endsAt: 1_000 + takesMs }]);

  practice.advance(takesMs);
  expect(village.slots[MAIN_BUILDING_SLOT - 1]?.level).toBe(11);
  // Moving the order up scheduled a second finish beside the one planned at first. Whichever comes
  // later must find the order gone and note nothing.
  practice.advance(10 * HOUR);
  expect(practice.ledger.of('change').filter(({ change }) => change === 'construction finished')).toHaveLength(1);
});

test('a destroyed building leaves its slot empty, with its orders and what it stored; a field stays a field', () => {
  const { world, village, order } = capital();
  const WAREHOUSE_SLOT = 20;
  order(WAREHOUSE_SLOT);
  destroyBuilding(world, village, WAREHOUSE_SLOT);
  destroyBuilding(world, village, FIELD);
  expect(village.slots[WAREHOUSE_SLOT - 1]).toMatchObject({ gid: 0, level: 0 });
  expect(village.slots[FIELD - 1]).toMatchObject({ gid: 4, level: 0 });
  // Without the warehouse the village holds 800 of each of the first three resources, so the rest
  // is cut off, and the price of the lost order does not come back. Crop is only checked to be a
  // number.
  expect(village).toMatchObject({ orders: [], stock: [800, 800, 800, expect.any(Number)] });
});

test('a newly founded village produces, and takes its first order', () => {
  const { practice, world } = capital();
  const village = foundVillage(world, 20004, { name: 'Newfield', x: -10, y: 5 });
  practice.advance(HOUR);
  // Fails if even one of the four resources is still at 750 or below after an hour.
  expect(village.stock.every((amount) => amount > 750)).toBe(true);
  expect(nextLevel(world, village, 1, 1)).toMatchObject({ level: 1, cost: [40, 100, 50, 60] });
});
