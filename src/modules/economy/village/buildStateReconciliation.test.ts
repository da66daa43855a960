/*
 * Checks how queue entries are tied to the slots of a village read, when the result counts as
 * complete, and where a building allowed only once already stands. The first table sends slots,
 * orders and optional proofs through the fixture and the reconciler, then compares short texts of
 * what was bound and what stayed unclear. The later tests cover marker sets, warnings, reads of
 * the fields alone, and constructions that are done or go on elsewhere.
 */
import { expect, test } from 'vitest';
import { createProposalStartingProjectedState } from '../proposals/proposalStartState.ts';
import { construct } from '../tasks/tasks.fixture.ts';
import { findSingleInstanceRetargetSlot, findSingleInstanceSatisfyingSlot } from './buildSingleInstanceSatisfaction.ts';
import { reconcileBuildState, reconcileWholeVillage } from './buildStateReconciliation.ts';
import type { ProvenQueueEntry } from './queueBinding.ts';
import { type ShownOrder, type ShownSlots, villageRead } from './villageRead.fixture.ts';

type Case = {
  why: string;
  slots: ShownSlots;
  orders: ShownOrder[];
  proofs?: ProvenQueueEntry[];
  /**
   * Written as slot, target level, event id and the rule that matched: 26 L6 11
   * reconciled-observation is entry 11 taking slot 26 to level 6.
   */
  bound?: string[];
  /**
   * Written as entry id and reason, with the slot added where one is known. The prefix
   * build-queue-entry- is cut off, so reasons without it appear in full.
   */
  unclear?: string[];
};

const WOOD = ['woodcutter', 0] as const;
const MARKED = ['woodcutter', 0, true] as const;
const TO_1 = ['woodcutter', 1] as const;
/**
 * The same pair serves on both sides: among the slots its number is the level that stands, among
 * the orders the level being built.
 */
const main = (level: number) => ['mainBuilding', level] as const;
const proof = (id: number, slotId: number, [buildingKey, attemptedTargetLevel]: readonly [string, number]) => ({
  queueEntryId: String(id),
  slotId,
  buildingKey,
  attemptedTargetLevel,
});

// Levels are matched as a chain: with 5 standing, an order for 6 fits first and one for 7 then
// fits on top of it. Twin fields leave a choice that a marker or a proof can settle. When a proof
// no longer fits its slot, the entry can still bind by its level, but not by a marker.
test.each<Case>([
  {
    why: 'levels on top of each other',
    slots: { 26: main(5) },
    orders: [main(6), main(7)],
    bound: ['26 L6 11 reconciled-observation', '26 L7 12 reconciled-observation'],
  },
  { why: 'twins without a marker', slots: { 1: WOOD, 2: WOOD }, orders: [TO_1], unclear: ['11 ambiguous'] },
  {
    why: 'twins with one marker',
    slots: { 1: WOOD, 2: MARKED },
    orders: [TO_1],
    bound: ['2 L1 11 under-construction-marker'],
  },
  { why: 'more markers than entries', slots: { 1: MARKED, 2: MARKED }, orders: [TO_1], unclear: ['11 ambiguous'] },
  {
    why: 'two equal entries on two marked twins',
    slots: { 1: WOOD, 2: MARKED, 5: MARKED },
    orders: [TO_1, TO_1],
    bound: ['2 L1 null under-construction-marker-set', '5 L1 null under-construction-marker-set'],
  },
  {
    why: 'an entry made by hand does not take the slot of a proven one behind it',
    slots: { 1: WOOD, 2: MARKED, 5: MARKED },
    orders: [TO_1, TO_1],
    proofs: [proof(12, 2, TO_1)],
    bound: ['2 L1 12 proven-correlation', '5 L1 11 under-construction-marker'],
  },
  { why: 'two equal entries and one slot', slots: { 1: WOOD }, orders: [TO_1, TO_1], unclear: ['12 ambiguous on 1'] },
  {
    why: 'a new building binds only by proof, and nothing on top of it',
    slots: { 26: null },
    orders: [main(1), main(2)],
    proofs: [proof(11, 26, main(1)), proof(12, 26, main(2))],
    bound: ['26 L1 11 proven-correlation'],
    unclear: ['12 unmatched'],
  },
  {
    why: 'a proof on top of an entry made by hand',
    slots: { 26: main(5) },
    orders: [main(6), main(7)],
    proofs: [proof(12, 26, main(7))],
    bound: ['26 L6 11 reconciled-observation', '26 L7 12 proven-correlation'],
  },
  {
    why: 'a follower that moved down after a cancellation loses its proof',
    slots: { 26: main(5) },
    orders: [main(6)],
    proofs: [proof(11, 26, main(7))],
    bound: ['26 L6 11 reconciled-observation'],
  },
  {
    why: 'a proof of a slot where another building stands by now is dropped',
    slots: { 26: main(5), 27: ['cranny', 5] },
    orders: [main(6)],
    proofs: [proof(11, 27, main(6))],
    bound: ['26 L6 11 reconciled-observation'],
  },
  {
    why: 'a failed proof gets no help from markers',
    slots: { 1: WOOD, 2: MARKED },
    orders: [TO_1],
    proofs: [proof(11, 9, TO_1)],
    unclear: ['11 ambiguous'],
  },
  {
    why: 'entries that say too little',
    slots: { 1: WOOD },
    orders: [
      ['Wonder', 1],
      ['woodcutter', null],
    ],
    unclear: ['11 build-queue-name-not-in-catalog', '12 incomplete'],
  },
])('$why', ({ slots, orders, proofs, bound = [], unclear = [] }) => {
  // A list left out of a case defaults to empty, so it asserts that nothing was bound or that
  // nothing stayed unclear.
  const state = reconcileBuildState({ ...villageRead(slots, orders), correlatedQueueEntries: proofs });
  expect({
    bound: state.slots.flatMap(({ slotId, matchedQueueEntries }) =>
      matchedQueueEntries.map(
        ({ targetLevel, eventId, matchedBy }) => `${slotId} L${targetLevel} ${eventId} ${matchedBy}`,
      ),
    ),
    unclear: state.unclearQueueEntries.map(
      ({ queueEntryId, reason, slotId }) =>
        `${queueEntryId} ${reason.replace('build-queue-entry-', '')}${slotId ? ` on ${slotId}` : ''}`,
    ),
    complete: state.complete,
  }).toEqual({ bound, unclear, complete: unclear.length === 0 });
});

// Which of two equal entries belongs to which marked slot cannot be told, so the table above
// expects a null event id on each slot, while the set binding keeps 11 and 12 together.
test('a set of marked slots keeps the real event ids, and an incomplete queue or preview is a warning', () => {
  const read = villageRead({ 1: WOOD, 2: MARKED, 5: MARKED }, [TO_1, TO_1]);
  const step = { aid: '1', targetLevel: 1 };
  expect(
    reconcileBuildState({
      ...read,
      travianBuildQueue: { ...read.travianBuildQueue, complete: false },
      plannerPreview: { complete: false, candidates: [{ ...step, eligible: true }], selectedCandidate: step },
    }),
  ).toMatchObject({
    slots: [
      { plannedTargetLevel: 1, plannerCandidate: { eligible: true } },
      { inGameTargetLevel: 1 },
      { plannerCandidate: null },
    ],
    markerSetBindings: [{ buildingKey: 'woodcutter', targetLevel: 1, slotIds: [2, 5], eventIds: [11, 12] }],
    complete: false,
    warnings: ['travian-build-queue-incomplete', 'planner-preview-incomplete'],
  });
});

test('the fields alone are enough for a visit, but nothing is planned from them', () => {
  const fieldsAlone = villageRead({ 1: WOOD });
  expect(reconcileBuildState(fieldsAlone).complete).toBe(true);
  expect(createProposalStartingProjectedState(reconcileWholeVillage(fieldsAlone)).reason).toBe(
    'reconciled-state-incomplete',
  );
  // One slot of each kind is enough: the check asks that both lists are non-empty, not that they
  // hold the full village.
  expect(reconcileWholeVillage(villageRead({ 1: WOOD, 26: main(1) })).complete).toBe(true);
});

// Rows without done or goesOn expect neither lookup to find a slot. Level 10 meets a target of 10
// but leaves 15 to go on with; level 0 is too low even for that. The other rows have two
// academies, the building on slot 25 itself, no slot 25 in the read, or a building that may stand
// more than once.
test.each<{ slots: ShownSlots; key?: string; target: number; done?: number; goesOn?: number }>([
  { slots: { 25: null, 30: ['academy', 10] }, target: 10, done: 30 },
  { slots: { 25: null, 30: ['academy', 10] }, target: 15, goesOn: 30 },
  { slots: { 25: null, 30: ['academy', 0] }, target: 5 },
  { slots: { 25: null, 30: ['academy', 10], 31: ['academy', 10] }, target: 5 },
  { slots: { 25: ['academy', 10] }, target: 5 },
  { slots: { 30: ['academy', 10] }, target: 5 },
  { slots: { 25: null, 30: ['cranny', 10] }, key: 'cranny', target: 5 },
])('a building to $target on slot 25 among $slots', ({ slots, key = 'academy', target, done, goesOn }) => {
  const action = construct(25, key, target);
  const { mainBuildingSlots } = villageRead(slots);
  // A lookup that finds nothing returns null, which the optional chaining turns into undefined,
  // the value of an omitted column.
  expect(findSingleInstanceSatisfyingSlot(action, mainBuildingSlots)?.slotId).toBe(done);
  expect(findSingleInstanceRetargetSlot(action, mainBuildingSlots)?.slotId).toBe(goesOn);
});
