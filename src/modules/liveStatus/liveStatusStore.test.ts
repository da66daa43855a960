/*
 * Checks the live status store through its public methods, with readings built by observationOf
 * and a clock that a test can move. Times are whole seconds from a fixed moment, so the age and
 * order of readings can be read off the numbers. The tests cover which reading wins, when a value
 * grows stale or runs out, that answers are copies, and how selections are counted.
 */
import { expect, test } from 'vitest';
import { createLiveStatusStore } from './liveStatusStore.ts';
import { observationOf } from './observation.fixture.ts';

const NOON = Date.UTC(2030, 0, 1, 12);
const at = (seconds: number) => new Date(NOON + seconds * 1_000).toISOString();

function storeAt(seconds: number) {
  const clock = { seconds };
  // The closure reads clock.seconds at every call, so a test moves the store's time by assigning
  // to it.
  return { clock, store: createLiveStatusStore({ now: () => NOON + clock.seconds * 1_000 }) };
}

test('keeps each value until a newer reading has it', () => {
  const { store } = storeAt(0);
  const account = { gold: null, silver: null, tribe: null, plusActive: null };
  const gold = () => store.getProjection().account.gold;

  store.recordObservation(observationOf(at(0)));
  // This reading is newer but says nothing: null values and an empty sidebar leave gold and the
  // active village as they were, with their old time.
  store.recordObservation(observationOf(at(5), { account, village: null, sidebarVillages: [], activeVillageId: null }));
  expect(gold()).toMatchObject({ value: 100, observedAt: at(0) });
  expect(store.getActiveVillageId()).toBe('1');
  store.recordObservation(observationOf(at(-1), { account: { ...account, gold: 1 } }));
  expect(gold().value).toBe(100);
  // A reading with the same time as the known one does replace it; only a strictly older one
  // loses.
  store.recordObservation(observationOf(at(0), { account: { ...account, gold: 2 } }));
  expect(gold().value).toBe(2);
});

test('after the clock was set back, what was read by the old time gives way', () => {
  const { store, clock } = storeAt(3_600);
  const record = (seconds: number) => {
    store.recordObservation(observationOf(at(seconds)));
    return store.recordNetCrop({ villageId: '1', netCrop: seconds, observedAt: at(seconds) });
  };
  record(3_600);
  clock.seconds = 10;
  // The known time 3,600 lies ahead of the clock at 10, so the reading at 10 replaces it. The one
  // at 9 then meets a known time that has come, and loses.
  expect([record(10), record(9)]).toEqual([true, false]);
  expect(store.getProjection()).toMatchObject({
    account: { gold: { observedAt: at(10) } },
    sidebarObservedAt: at(10),
    villages: { 1: { observedAt: at(10), production: { netCrop: 10 } } },
  });
});

test('marks what has grown old, and nothing that was never seen', () => {
  const { store, clock } = storeAt(150);
  expect(store.getProjection().account.gold).toEqual({ value: null, observedAt: null, stale: false });
  store.recordObservation(observationOf(at(0)));
  expect(store.getProjection()).toMatchObject({
    account: { gold: { stale: false } },
    villages: { 1: { stale: false } },
  });
  // At 150 seconds the age equals the limit and is still fresh; one second more makes it stale.
  clock.seconds = 151;
  expect(store.getProjection()).toMatchObject({ account: { gold: { stale: true } }, villages: { 1: { stale: true } } });
});

test('tells the net crop for two hours, and from when it was for ever', () => {
  const { store, clock } = storeAt(7_200);
  store.recordObservation(observationOf(at(0)));
  expect(store.recordNetCrop({ villageId: '1', netCrop: -35, observedAt: at(0) })).toBe(true);
  expect(store.recordNetCrop({ villageId: '1', netCrop: 7, observedAt: at(-1) })).toBe(false);
  expect(store.recordNetCrop({ villageId: '1', netCrop: null, observedAt: at(1) })).toBe(false);
  expect(store.getVillageSnapshot('1')?.production).toEqual({ netCrop: -35, netCropObservedAt: at(0) });
  // 7,200 seconds is the last age at which the number is told; after that only its time remains.
  clock.seconds = 7_201;
  expect(store.getNetCrop('1')).toEqual({ netCrop: null, netCropObservedAt: at(0) });
});

test('nobody can change it through what it answers', () => {
  const { store } = storeAt(0);
  store.recordObservation(observationOf(at(0)));
  const snapshot = store.getVillageSnapshot('1');
  if (snapshot) snapshot.resources.wood = 9_999;
  store.getProjection().sidebarVillages.pop();
  expect(store.getVillageSnapshot('1')?.resources.wood).toBe(1);
  expect(store.getProjection().sidebarVillages).toHaveLength(1);
});

test('counts the changes of the selection', () => {
  const { store } = storeAt(0);
  expect(store.selectVillage(' 1 ')).toEqual({ changed: true, selectedVillageId: '1', generation: 1 });
  expect(store.selectVillage('1')).toEqual({ changed: false, selectedVillageId: '1', generation: 1 });
  expect(store.selectVillage('')).toEqual({ changed: true, selectedVillageId: null, generation: 2 });
});
