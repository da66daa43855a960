/*
 * Checks which building trains which units, what an order costs and when its units come home.
 * `camp` supplies a village with 3,000 of each resource and empty build orders; orders then go
 * through `orderTraining`, and advancing the practice world finishes them.
 */
import { expect, test } from 'vitest';
import { createPracticeWorld } from '../world.ts';
import { affordable, msForUnit, orderTraining, trainableIn } from './training.ts';
import type { Player } from './types.ts';

const BARRACKS = 19;
const STABLE = 20;
const WORKSHOP = 21;
const GREAT_BARRACKS = 29;
const GREAT_STABLE = 30;

/**
 * Barracks and stable aren't set here, yet the tests train in them, so the practice world itself
 * has to provide them.
 */
function camp(tribe: Player['tribe'] = 3) {
  const practice = createPracticeWorld({
    clock: () => 0,
    scenario: {
      player: { tribe },
      villages: {
        20001: {
          buildings: {
            31: ['workshop', 1],
            32: ['greatBarracks', 1],
            33: ['greatStable', 1],
          },
          stock: [3000, 3000, 3000, 3000],
          researched: ['t1', 't2', 't3', 't4', 't5', 't6', 't7', 't8', 't9'],
          orders: [],
          offers: [],
        },
      },
      incoming: [],
    },
  });
  const world = practice.state();
  const [village] = world.villages;
  if (!village) throw new Error('no village');
  return { practice, world, village };
}

test.each([
  { tribe: 1, infantry: 't1 t2 t3', cavalry: 't4 t5 t6' },
  { tribe: 2, infantry: 't1 t2 t3 t4', cavalry: 't5 t6' },
  { tribe: 3, infantry: 't1 t2', cavalry: 't3 t4 t5 t6' },
] as const)('each building of tribe $tribe trains its own units', ({ tribe, infantry, cavalry }) => {
  const { world, village } = camp(tribe);
  // `t9` is researched but belongs to none of these five buildings, so it must not turn up in the
  // lists.
  const trained = [BARRACKS, GREAT_BARRACKS, STABLE, GREAT_STABLE, WORKSHOP].map((gid) =>
    trainableIn(world, village, gid).join(' '),
  );
  expect(trained).toEqual([infantry, infantry, cavalry, cavalry, 't7 t8']);
});

test('takes what the stock can pay, three times as much in great buildings, and units come home one by one', () => {
  const { practice, world, village } = camp();
  // A unit costs [100, 130, 55, 30], so clay is the limit: 3,000 / 130 gives 23, and 3,000 / 390
  // in the great barracks gives 7.
  expect(affordable(world, village, BARRACKS, 't1')).toBe(23);
  expect(affordable(world, village, GREAT_BARRACKS, 't1')).toBe(7);
  expect(orderTraining(world, village, STABLE, 't1', 5)).toBeNull();

  orderTraining(world, village, BARRACKS, 't1', 4);
  const second = orderTraining(world, village, BARRACKS, 't1', 100);
  // The first four leave 2,480 clay, enough for 19 of the 100 wanted.
  expect(second?.count).toBe(19);
  expect(village.stock).toEqual([700, 10, 1735, 2310]);
  // The second order waits for the first: 4 units and then 19 end after 23 unit times, counted
  // from 0.
  expect(second?.endsAt).toBe(23 * msForUnit(world, village, BARRACKS, 't1'));

  practice.advance(5 * msForUnit(world, village, BARRACKS, 't1'));
  // Five are home, four of the first order and one of the second, on top of 1,120 at the start.
  // The first order is complete and has left the list.
  expect(village.troops.t1).toBe(1125);
  expect(village.training).toHaveLength(1);
});
