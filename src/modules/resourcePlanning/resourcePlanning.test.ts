/*
 * Pins down the results that callers of the resource planning code can count on: the estimate of
 * when a stock covers a cost, the remembered costs of the next build, and the stored production of
 * a village. The estimate is tested through tables of cases, each changing one baseline reading.
 * The two stores are tested as sequences in which later steps lean on what earlier ones recorded
 * or failed to record, so the order of the lines matters. Times are passed in wherever a result
 * depends on them.
 */
import { expect, test } from 'vitest';
import { createNextBuildCosts } from './nextBuildCosts.ts';
import { estimateResourceReadyEta, estimateShortfallReadyEta, type Shortfall } from './resourceReadyEta.ts';
import { createVillageProductionStore } from './villageProduction.ts';

const NOON = '2030-01-01T12:00:00.000Z';
const ONE_OCLOCK = '2030-01-01T13:00:00.000Z';
const each = (amount: number) => ({ wood: amount, clay: amount, iron: amount, crop: amount });

type Estimate = Parameters<typeof estimateResourceReadyEta>[0];

// The expected objects are matched in part, so a case names just the fields it is about.
test.each<{ change: Partial<Estimate>; expected: object; why: string }>([
  { change: { stock: each(400) }, expected: { state: 'ready', readyAt: null }, why: 'exactly enough' },
  {
    change: {},
    expected: { state: 'eta', readyAt: ONE_OCLOCK, limitingResource: 'wood' },
    why: 'all at the same moment',
  },
  {
    change: { productionPerHour: { ...each(600), iron: 300 } },
    expected: { readyAt: ONE_OCLOCK, limitingResource: 'iron' },
    why: 'the slowest decides',
  },
  {
    change: { stock: each(399), productionPerHour: each(7) },
    expected: { readyAt: '2030-01-01T12:08:34.286Z' },
    why: 'rounded up',
  },
  {
    change: { capacity: { warehouse: 400, granary: 399 }, productionPerHour: null },
    expected: { state: 'storage-too-small', resources: ['crop'] },
    why: 'the granary is too small, whatever is produced',
  },
  {
    change: { productionPerHour: { ...each(300), clay: 0, crop: -5 } },
    expected: { state: 'never-rate', resources: ['clay', 'crop'] },
    why: 'nothing comes in',
  },
  {
    change: { productionPerHour: { ...each(0), crop: null } },
    expected: { state: 'unknown' },
    why: 'one rate unread counts more than one that is nothing',
  },
  { change: { observedAt: 'soon' }, expected: { state: 'unknown' }, why: 'no time to count from' },
  { change: { stock: { ...each(500), iron: null } }, expected: { state: 'unknown' }, why: 'a stock unread' },
])('ready: $why', ({ change, expected }) => {
  // The baseline lacks 300 of each resource at 300 an hour, which makes exactly one hour from
  // NOON. With a stock of 399 and a rate of 7, the missing 1 takes 3,600,000 / 7 = 514,285.7 ms,
  // rounded up to 514,286, or 8 min 34.286 s.
  const read: Estimate = { cost: each(400), stock: each(100), productionPerHour: each(300), observedAt: NOON };
  expect(estimateResourceReadyEta({ ...read, ...change })).toMatchObject(expected);
});

test.each<[shortfall: Shortfall | null, state: string]>([
  [{ iron: { available: 100, required: 400 } }, 'eta'],
  [{ iron: { available: 100, required: -1 } }, 'unknown'],
  [{ gold: { available: 1, required: 2 } }, 'unknown'],
  [{}, 'unknown'],
  [null, 'unknown'],
])('what a task lacks: %j → %s', (shortfall, state) => {
  // Iron alone has a usable rate. The first case still gets its time because resources the
  // shortfall leaves out count as covered, so their zero, null or negative rates are not looked
  // at.
  const rates = { wood: 0, clay: null, iron: 300, crop: -5 };
  expect(estimateShortfallReadyEta({ shortfall, productionPerHour: rates, observedAt: NOON })).toMatchObject({ state });
});

test('remembers the next build’s cost by world and village', () => {
  let worldUrl: string | null = 'https://ts1.practice.test';
  const costs = createNextBuildCosts({ getSelectedGameWorldUrl: () => worldUrl });
  // Wood is given under both names with different amounts; `r1` wins, so 50 is stored and not 100.
  const cost = { r1: 50, wood: 100, clay: 2, iron: 3, crop: 4 };
  expect(costs.recordNextBuildCost('1', cost, { now: 0 })).toBe(true);
  // A refused cost must leave the earlier one in place, which the reads below confirm.
  expect(costs.recordNextBuildCost('1', { ...cost, crop: -1 })).toBe(false);
  const known = { cost: { r1: 50, r2: 2, r3: 3, r4: 4 }, recordedAtMs: 0 };
  // An age of 121 ms is over the limit of 120. The entry is hidden from this read but not deleted,
  // so the next read, without a limit, finds it.
  expect(costs.getNextBuildCost('1', { nowMs: 121, maxAgeMs: 120 })).toBeNull();
  expect(costs.getNextBuildCost('1', { nowMs: 121 })).toEqual(known);

  // The world is asked for on each call, so switching it needs no new store, and switching back
  // finds the old entry.
  worldUrl = 'https://ts2.practice.test';
  expect(costs.getNextBuildCost('1')).toBeNull();
  worldUrl = null;
  expect(costs.recordNextBuildCost('1', cost)).toBe(false);
  worldUrl = 'https://ts1.practice.test';
  expect(costs.getNextBuildCost('1')).toEqual(known);
  costs.clearNextBuildCost('1');
  expect(costs.getNextBuildCost('1')).toBeNull();
});

test('keeps the latest production of a village on each world', () => {
  const store = createVillageProductionStore();
  const village = { serverHost: 'https://ts1.practice.test', villageId: '1' };
  const record = (observedAt: string, production: object) => store.record({ ...village, observedAt, production });
  expect(record(NOON, { wood: 120, clay: 1.5, crop: -15 })).toBe(true);
  // A second reading with the same time does not replace the first.
  expect(record(NOON, { wood: 1 })).toBe(false);
  // A later reading without a single usable number is refused too, so NOON's values stay.
  expect(record(ONE_OCLOCK, { wood: null })).toBe(false);
  // The host is found with or without its scheme. The fractional clay and the absent iron come
  // back as null, while negative crop is kept.
  expect(store.read({ ...village, serverHost: 'ts1.practice.test' })).toEqual({
    wood: 120,
    clay: null,
    iron: null,
    crop: -15,
    observedAt: NOON,
    source: null,
  });
  expect(store.read({ ...village, serverHost: 'ts2.practice.test' })).toBeNull();
  expect(record(ONE_OCLOCK, { wood: 2 })).toBe(true);
  expect(store.read(village)?.wood).toBe(2);
});
