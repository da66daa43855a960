/*
 * Covers what surrounds a send: planning orders from a request, the rules of the queue, the checks
 * on settings and the scout unit of each tribe. Requests are planned against planted world data
 * and a fixed list of own villages. The queue is driven directly, without a runtime or pauses.
 * Settings go through a real file in a folder made for the test, so that both updating and reading
 * back are seen.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { makeFolder } from '../../workspace/device.fixture.ts';
import { ofOwnWorld } from '../inactive/ownWorld.ts';
import { dataOf, OWN_VILLAGES } from '../inactive/plantedWorld.fixture.ts';
import { orderFor } from './scoutOrder.fixture.ts';
import { ACCEPTED, createScoutQueue } from './scoutQueue.ts';
import { planScoutOrders } from './scoutRequest.ts';
import { createScoutSettings } from './scoutSettings.ts';
import { resolveScoutUnit } from './scoutUnits.ts';

/**
 * The village id is a number here, while the orders are expected to carry it as the text '11'.
 */
const REQUEST = { targetVid: 200, missions: ['defense', 'resources'], count: 3, sourceVillageId: 11 };
const DATA = ofOwnWorld(dataOf(), OWN_VILLAGES);
const DEFAULTS = { maxQueued: 10, pauseMinSeconds: 20, pauseMaxSeconds: 60 };

test('a request becomes an order a mission, aimed by the world’s data', () => {
  const aimed = { targetX: 3, targetY: 4, targetName: 'V200', playerName: 'P20', count: 3, sourceVillageId: '11' };
  // The targetX of 9 in the request has no effect: the order gets 3 from the world's data.
  expect(planScoutOrders({ ...REQUEST, targetX: 9 }, OWN_VILLAGES, DATA)).toMatchObject([
    { ...aimed, mission: 'defense' },
    { ...aimed, mission: 'resources' },
  ]);
});

test.each([
  [{ missions: ['resources', 'resources'] }, 'scout-request-invalid'],
  [{ missions: ['both'] }, 'scout-request-invalid'],
  [{ count: '3' }, 'scout-request-invalid'],
  [{ count: 1_000_000 }, 'scout-request-invalid'],
  [{ sourceVillageId: null }, 'scout-request-invalid'],
  [{ sourceVillageId: '99' }, 'scout-source-village-unknown'],
  [{ targetVid: 12 }, 'scout-target-own-village'],
  [{ targetVid: 220 }, 'scout-target-own-village'],
  [{ targetVid: 240 }, 'scout-target-own-alliance'],
  [{ targetVid: 999 }, 'scout-target-unknown'],
])('a request with %o is refused: %s', (change, code) => {
  // Puts a village of ours under id 13 on the coordinates of 220, so that request has to be
  // refused by place, not by id.
  const villages = [...OWN_VILLAGES, { id: '13', name: 'Where 220 stood', x: 0, y: 2 }];
  expect(planScoutOrders({ ...REQUEST, ...change }, villages, DATA)).toBe(code);
});

test('the queue takes a batch whole or not at all, and keeps thirty results', () => {
  const queue = createScoutQueue({ getMaxQueued: () => 3 });
  expect(queue.enqueueAll([orderFor(1), orderFor(1, 'defense')]).ok).toBe(true);
  // Two active and two more make four, over the limit of three. The second order is a duplicate as
  // well, but the size is checked first.
  expect(queue.enqueueAll([orderFor(2), orderFor(1)]).code).toBe('scout-queue-full');
  expect(queue.takeNext()?.id).toBe('scout-1');
  // The item being sent still blocks its own target and mission. With scout-2 waiting this would
  // make just three, so the limit is not what refuses it.
  expect(queue.enqueueAll([orderFor(1)]).code).toBe('scout-duplicate');
  // scout-1 is being sent and scout-2 is waiting, so only the second can be cancelled. There is no
  // scout-3 yet, since refused batches use up no numbers.
  expect(['scout-1', 'scout-2', 'scout-3'].map((id) => queue.cancel(id).code)).toEqual([
    'scout-item-not-cancellable',
    null,
    'scout-item-not-found',
  ]);
  // With the cancelled scout-2, thirty more results make 31, one too many, so scout-2 goes. What
  // remains is scout-1, still being sent, followed by scout-3 to scout-32.
  for (let round = 0; round < 30; round += 1) {
    queue.enqueueAll([orderFor(1, 'defense')]);
    queue.finish(queue.takeNext()?.id ?? '', ACCEPTED);
  }
  const { items, activeCount } = queue.snapshot();
  expect([items.length, activeCount, items[0]?.status, items[1]?.id]).toEqual([31, 1, 'sending', 'scout-3']);
});

test.each([
  [{ maxQueued: '12.5' }, { maxQueued: 'not-integer' }],
  [{ maxQueued: '-5' }, { maxQueued: 'not-integer' }],
  [{ maxQueued: -5 }, { maxQueued: 'out-of-range' }],
  [{ pauseMinSeconds: 61 }, { pauseMinSeconds: 'min-above-max' }],
  [{ pauseMinSeconds: 700 }, { pauseMinSeconds: 'out-of-range' }],
])('settings with %o are refused, and in a file bring all the defaults', (change, errors) => {
  const folder = makeFolder();
  const store = createScoutSettings(() => folder);
  const saved = { ...DEFAULTS, maxQueued: 12 };
  expect(store.updateScoutSettings({ ...DEFAULTS, maxQueued: ' 12 ' })).toEqual({ success: true, settings: saved });
  expect(store.updateScoutSettings({ ...saved, ...change })).toEqual({
    success: false,
    error: 'invalid-scout-settings',
    errors,
  });
  // A refused update leaves the settings saved before it in force.
  expect(store.getEffectiveScoutSettings()).toEqual(saved);
  // Writes past the store's own checks. One bad value discards the good ones beside it: maxQueued
  // reads as 10 again even where only the pause was wrong.
  writeFileSync(join(folder, 'farmScout.json'), JSON.stringify({ ...saved, ...change }));
  expect(store.getEffectiveScoutSettings()).toEqual(DEFAULTS);
});

test('each tribe has its own scout, and nature none', () => {
  // The joined text relies on the unit key coming before the icon class in the object; a tribe
  // without a scout gives an empty text.
  const units = [1, 2, 3, 6, 7, 4, null].map((tribe) => Object.values(resolveScoutUnit(tribe) ?? {}).join(' '));
  expect(units).toEqual(['t4 u4', 't4 u14', 't3 u23', 't4 u54', 't3 u63', '', '']);
});
