/*
 * Checks the tiles from their sources to the texts shown. A fixture village with fixed stock and
 * clock goes through the real action model, reservations and timings, and single sources are
 * overridden where a case needs it. Two tests go round the tiles: one reads the stock from a
 * status, the other goes through the building names of the dictionaries.
 */
import { expect, test } from 'vitest';
import { placeOf } from '../../../../src/modules/economy/direct/directVillage.fixture.ts';
import { getDirectBuildSlotActionModel } from '../../../../src/modules/economy/direct/slotActionModel.ts';
import { projectDurableSlotReservationsForUi } from '../../../../src/modules/economy/tasks/slotReservations.ts';
import { field, taskOf, upgrade } from '../../../../src/modules/economy/tasks/tasks.fixture.ts';
import { newVillage } from '../../../../src/modules/economy/village/newVillage.fixture.ts';
import { DICTIONARIES } from '../../../i18n/dictionaries.ts';
import { momentWith } from '../../dashboard/moment.fixture.ts';
import { createSlotTimings } from './construction.ts';
import { type ObservedStock, readDirectStock } from './stock.ts';
import { getFieldGridTileDescriptors, getSlotGridTileDescriptors, type TileSources } from './tiles.ts';

/**
 * Built from local parts, so that a clock text such as 12:30 doesn't depend on the time zone of
 * the machine.
 */
const READ_AT = new Date(2026, 11, 26, 12, 0).getTime();
const each = (amount: number) => ({ wood: amount, clay: amount, iron: amount, crop: amount });
const STOCK: ObservedStock = {
  observedAtMs: READ_AT,
  stale: false,
  have: each(100),
  production: each(60),
  warehouse: 800,
  granary: 800,
};

/**
 * Slot 2 is a field at its maximum, slot 19 has one order in the game's queue and slot 20 has
 * three.
 */
const state = newVillage({ 2: ['cropland', 10], 19: ['warehouse', 2, true], 20: ['granary', 1, true] }, [
  ['warehouse', 3],
  ['granary', 2],
  ['granary', 3],
  ['granary', 4],
]);

function tileOf(slotId: number, sources: Partial<TileSources> = {}, buildOff = false) {
  // A new resolver for each call, since it remembers countdowns and one case could otherwise leak
  // into the next.
  const resolve = createSlotTimings();
  const context = { villageId: '1', observedAt: new Date(READ_AT).toISOString(), buildOff };
  const all: TileSources = {
    state,
    model: getDirectBuildSlotActionModel(placeOf(state)),
    reservations: {},
    stock: STOCK,
    nowMs: READ_AT,
    timingOf: (id, slot) => resolve(id, slot, context),
    ...sources,
  };
  // City slots and fields don't share ids, so one search over both grids finds the right tile.
  return [...getSlotGridTileDescriptors(all), ...getFieldGridTileDescriptors(all)].find(
    (tile) => tile.slotId === slotId,
  );
}

test('what the troops eat is no crop to build with', () => {
  const { status } = momentWith({});
  const [village] = Object.values(status.liveStatus?.villages ?? {});
  if (!village) throw new Error('no village');
  // Gross crop is set to 540 and net crop to 40, so mixing up the two would show.
  Object.assign(village.production, { ...each(540), netCrop: 40 });
  expect(readDirectStock(status, village.villageId).production).toMatchObject({ wood: 540, crop: 40 });
});

// A case without a text expects no tag at all. At 70 of each resource and 60 per hour, the largest
// shortage of 30 takes half an hour, hence 12:30; an hour after the reading that time has passed
// and the tag is gone.
test.each([
  { why: 'a level that can be paid', slotId: 1, text: 'READY' },
  { why: 'when it can be paid', slotId: 1, stock: { ...STOCK, have: each(70) }, text: '≈ 12:30' },
  { why: 'a resource that does not grow', slotId: 1, stock: { ...STOCK, have: each(70), production: each(0) } },
  { why: 'a store too small', slotId: 1, stock: { ...STOCK, warehouse: 90 } },
  { why: 'an amount never read', slotId: 1, stock: { ...STOCK, have: { wood: 900, clay: 900, iron: 900 } } },
  { why: 'a time that has passed', slotId: 1, stock: { ...STOCK, have: each(70) }, nowMs: READ_AT + 3_600_000 },
  { why: 'a field at its maximum', slotId: 2, text: 'MAX' },
  { why: 'the empty wall', slotId: 40, text: 'Special' },
  { why: 'a construction', slotId: 19, nowMs: READ_AT + 10_000, text: '0:00:50' },
  { why: 'a countdown that ran out', slotId: 19, nowMs: READ_AT + 60_000, text: 'Timer elapsed — awaiting refresh' },
])('the tag of $why', ({ why: _, slotId, text, ...sources }) => {
  // Without a tag the optional chain gives undefined, which equals the text left out of the case.
  expect(tileOf(slotId, sources)?.tag?.text).toBe(text);
});

test('no building has a word that its tile is too narrow for', () => {
  const texts = Object.values(DICTIONARIES).flatMap((dictionary) => Object.entries(dictionary));
  const names = texts.flatMap(([key, text]) => (key.startsWith('build.planner.building.') ? [text] : []));
  // A name can wrap at white space and at a soft hyphen, so the pieces between them are measured,
  // not the whole name.
  expect(names.flatMap((name) => name.split(/[\s\u00AD]/)).filter(({ length }) => length > 16)).toEqual([]);
});

test("work in the bot's queue has a tag on a building's tile, and only lines on a field's", () => {
  const tasks = [taskOf('a', upgrade(26, 'mainBuilding', 3)), taskOf('b', field(1, 'woodcutter', 2))];
  const reservations = projectDurableSlotReservationsForUi(tasks).bySlotId;
  expect(tileOf(26, { reservations })?.tag?.text).toBe('Queued');
  // Slot 1 could be paid from this stock, as the cases above show, yet its reservation keeps the
  // readiness at 'none'.
  expect(tileOf(1, { reservations })).toMatchObject({ tag: null, readiness: 'none' });
  expect(tileOf(1, { reservations })?.detailLines[0]).toContain('Woodcutter → Lv 2');
});

test('of several orders on a slot the next and the last count down, but none while building is off', () => {
  // The order to level 3 has no line of its own; only the nearest finish and the end of the queue
  // are listed.
  expect(tileOf(20)).toMatchObject({
    tag: null,
    levelText: 'Level 1 → 4',
    timers: [
      { text: '0:02:00', label: 'to level 2' },
      { text: '0:04:00', label: 'to level 4 (end of queue)' },
    ],
  });
  expect(tileOf(20, {}, true)).toMatchObject({ tag: { text: 'BUILD is off' }, timers: [], barPercent: null });
});

test('what nobody read is unknown, and without the back end nothing is ready', () => {
  expect(tileOf(26, { state: null, model: null })).toMatchObject({ kind: 'unknown', name: 'N.A.' });
  // The name comes from the village state, which is enough for a field to be shown but not acted
  // on.
  expect(tileOf(1, { model: null })).toMatchObject({ name: 'Woodcutter', inactive: true, readiness: 'none' });
});

test('a countdown outlasts an older reading, and ends with a newer one', () => {
  const resolve = createSlotTimings();
  const readAt = (atMs: number) => ({ villageId: '1', observedAt: new Date(atMs).toISOString(), buildOff: false });
  const building = state.slots.find(({ slotId }) => slotId === 19) ?? null;
  const timing = resolve(19, building, readAt(READ_AT));
  // The same slot number in another village must not find the remembered countdown, and asking for
  // it must not disturb that countdown, which the next line still expects.
  expect(resolve(19, null, { ...readAt(READ_AT - 1), villageId: '2' })).toBeNull();
  expect(resolve(19, null, readAt(READ_AT - 1))).toEqual(timing);
  // A newer reading without the construction is taken as proof that it is over.
  expect(resolve(19, null, readAt(READ_AT + 1))).toBeNull();
});
