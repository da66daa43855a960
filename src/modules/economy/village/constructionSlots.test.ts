/*
 * Checks which slot a new building is given, and which blocker is returned when there is none.
 * Accepted preferences come first, refusals second.
 */
import { expect, test } from 'vitest';
import { resolveConstructionSlot } from './constructionSlots.ts';
import { projectedVillage } from './village.fixture.ts';

/**
 * Slots 22 and 30 are free for ordinary buildings. Slot 24 is occupied, and 39 is empty but
 * special, so neither may be chosen.
 */
const village = projectedVillage({ 22: null, 24: ['smithy', 3], 30: null, 39: null });
const AUTO = { mode: 'auto' };
const fixed = (slotId: unknown) => ({ mode: 'fixed', slotId });

// Kept slots are avoided only while another is free: with 22 and 30 both kept, the lowest is used
// after all. A fixed preference may take a kept slot.
test.each([
  { slotPreference: AUTO, keptSlotIds: [], slotId: 22 },
  { slotPreference: AUTO, keptSlotIds: [22], slotId: 30 },
  { slotPreference: AUTO, keptSlotIds: [22, 30], slotId: 22 },
  { slotPreference: fixed(30), keptSlotIds: [30], slotId: 30 },
])('places $slotPreference on slot $slotId when $keptSlotIds are kept', ({ slotId, ...subject }) => {
  expect(resolveConstructionSlot({ projectedState: village, ...subject })).toEqual({ ok: true, slotId });
});

const UNAVAILABLE = 'fixed-construction-slot-unavailable';
const MALFORMED = 'construction-slot-preference-invalid';

test.each([
  [AUTO, projectedVillage({ 24: ['smithy', 3], 39: null, 40: null }), { code: 'construction-slot-unavailable' }],
  [AUTO, { ...village, complete: false }, { code: 'construction-slot-state-unknown' }],
  [fixed(24), village, { code: UNAVAILABLE, slotId: 24 }],
  [fixed(25), village, { code: UNAVAILABLE, slotId: 25 }],
  [fixed(39), village, { code: UNAVAILABLE, slotId: 39 }],
  [fixed('22'), { ...village, complete: false }, { code: MALFORMED }],
  [{ ...AUTO, slotId: 22 }, village, { code: MALFORMED }],
  [{ mode: 'Auto' }, village, { code: MALFORMED }],
  [{}, village, { code: MALFORMED }],
  [undefined, village, { code: MALFORMED }],
])('refuses %j', (slotPreference, projectedState, blocker) => {
  expect(resolveConstructionSlot({ projectedState, slotPreference })).toEqual({ ok: false, blocker });
});
