/*
 * Checks the slot panel's descriptor and the verdict on the next level's cost. The first table
 * runs planned work through the real reservation projection and the real slot model, so it covers
 * how these fit together and not just the panel. The second feeds costs against a fixed stock and
 * compares the whole sentence. Expected texts are the English ones.
 */
import { expect, test } from 'vitest';
import type { ConcreteBuildAction } from '../../../../src/game/catalog/concreteBuildAction.ts';
import { placeOf } from '../../../../src/modules/economy/direct/directVillage.fixture.ts';
import { getDirectBuildSlotActionModel } from '../../../../src/modules/economy/direct/slotActionModel.ts';
import { projectDurableSlotReservationsForUi } from '../../../../src/modules/economy/tasks/slotReservations.ts';
import { construct, group, upgrade } from '../../../../src/modules/economy/tasks/tasks.fixture.ts';
import { newVillage } from '../../../../src/modules/economy/village/newVillage.fixture.ts';
import { findSlotCard } from '../slots/slotModel.ts';
import { getDirectPanelNextLevelDescriptor } from './nextLevel.ts';
import { getDirectSlotActionPanelDescriptor } from './panelModel.ts';

/**
 * Slot 19 holds a cranny at level 3. Slot 20 holds one at level 6 with level 7 in the game's
 * queue, which is why its options start at 8.
 */
const reconciledState = newVillage({ 19: ['cranny', 3], 20: ['cranny', 6, true] }, [['cranny', 7]]);
const model = getDirectBuildSlotActionModel(placeOf(reconciledState));

/**
 * Planned actions become tasks in the order given, all for village 1, and are projected into
 * reservations. An empty list gives null, the free slot. An unknown slot gives null as a whole,
 * which then fails the match.
 */
function panelOf(slotId: number, planned: readonly ConcreteBuildAction[]) {
  const lifecycle = { status: 'planned', reason: null, evidence: null, history: [] } as const;
  const tasks = planned.map((action, index) => ({ id: `t${index}`, villageId: '1', source: null, action, lifecycle }));
  const card = findSlotCard(model, slotId);
  const reservation = projectDurableSlotReservationsForUi(tasks).bySlotId[slotId] ?? null;
  // The capital is left unconfirmed in every case; the field's case relies on it for its reason
  // line.
  return card && getDirectSlotActionPanelDescriptor(card, reservation, { reconciledState, capitalUnknown: true });
}

const ALL = ['upgrade-to-max', 'upgrade-one-level', 'upgrade-to-level'];
/**
 * One level up is missing here because it would start from the game's level and not from the
 * reserved one.
 */
const HIGHER = ['upgrade-to-max', 'upgrade-to-level'];
/**
 * Matches part of the one reason line, and demands that no action and no second reason is there.
 */
const saying = (text: string) => ({ actions: [], reasonLines: [expect.stringContaining(text)] });

// The levels follow from the higher of reserved and queued. Slot 19 reserved to 5 and 8 offers 9
// and 10, with level 9 as the next. Slot 20 reserved to 6 still starts at 8, as the game is
// already building 7. Slot 1 reserved to 1 with its type and to 7 with all fields starts at 8.
// Slot 19 reserved to 10 has nothing left and shows a hint instead.
test.each([
  { why: 'free', slotId: 20, planned: [], shown: { actions: ALL, levelOptions: [8, 9, 10], reasonLines: [] } },
  {
    why: 'a field',
    slotId: 1,
    planned: [],
    shown: { reasonLines: [expect.stringContaining('capital is not confirmed')] },
  },
  {
    why: 'reserved',
    slotId: 19,
    planned: [upgrade(19, 'cranny', 5), upgrade(19, 'cranny', 8)],
    shown: { actions: HIGHER, levelOptions: [9, 10], nextLevelCost: { level: 9 } },
  },
  {
    why: 'reserved below what the game builds',
    slotId: 20,
    planned: [upgrade(20, 'cranny', 6)],
    shown: { actions: HIGHER, levelOptions: [8, 9, 10] },
  },
  {
    why: 'reserved with its type, and then with all fields',
    slotId: 1,
    planned: [group('wood', [1, 3], 1), group('all', [1, 2, 3], 7)],
    shown: {
      actions: HIGHER,
      levelOptions: [8, 9, 10],
      subtitleLines: expect.not.arrayContaining([expect.stringContaining('already reserve this slot')]),
    },
  },
  {
    why: 'reserved to its maximum',
    slotId: 19,
    planned: [upgrade(19, 'cranny', 10)],
    shown: { actions: [], hint: 'Queued work already reaches the maximum level.' },
  },
  {
    why: 'reserved for another building',
    slotId: 19,
    planned: [upgrade(19, 'granary', 5)],
    shown: saying('different building on this slot: Granary → level 5'),
  },
  {
    why: 'empty and reserved',
    slotId: 21,
    planned: [construct(21, 'granary', 2)],
    shown: saying('reserved for Granary (up to level 2)'),
  },
  { why: 'the empty wall', slotId: 40, planned: [], shown: saying('Nothing new can be built') },
])('a slot that is $why', ({ slotId, planned, shown }) => {
  // A partial match: fields that a case does not name may hold anything.
  expect(panelOf(slotId, planned)).toMatchObject(shown);
});

// With 100 of each and 60 an hour, a crop cost of exactly 100 is enough. Wood at 160 lacks 60 and
// takes an hour, clay at 130 half of one, so the later, 13:00, is named. Crop at 900 exceeds the
// granary's 800, so no time is given although wood alone would have one.
test.each([
  { cost: { level: 4 }, text: 'Cost of this level unknown (N.A.) — no verdict' },
  { cost: { level: 4, wood: 1, clay: 1, iron: 1, crop: 100 }, text: 'Enough resources — can be built now' },
  { cost: { level: 4, wood: 160, clay: 130, iron: 1, crop: 1 }, text: 'Missing: Wood, Clay · enough at ≈ 13:00' },
  { cost: { level: 4, wood: 160, clay: 1, iron: 1, crop: 900 }, text: 'Missing: Wood, Crop' },
])('the next level: $text', ({ cost, text }) => {
  // Months count from zero, so 11 is December. The date is made in local time, which keeps noon at
  // noon in whatever zone the test runs.
  const nowMs = new Date(2026, 11, 26, 12, 0).getTime();
  const each = (amount: number) => ({ wood: amount, clay: amount, iron: amount, crop: amount });
  const stock = {
    observedAtMs: nowMs,
    stale: false,
    have: each(100),
    production: each(60),
    warehouse: 800,
    granary: 800,
  };
  expect(getDirectPanelNextLevelDescriptor(cost, stock, nowMs).summary.text).toBe(text);
});
