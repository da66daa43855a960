/*
 * Exercises the projection from a read village to planned levels: the starting level of a slot,
 * the refusal of a bad step, and the folding of queued tasks into a state. The tests share one
 * constant village, so they also rely on each step and each projection returning a new state
 * rather than writing into the one passed in.
 */
import { expect, test } from 'vitest';
import { applyQueuedBuildTasksToProjectedState } from './buildQueuedTaskProjection.ts';
import type { SlotReservingTask } from './buildSlotReservation.ts';
import {
  createProjectedVillageStateExcludingUnclearQueue,
  findSlot,
  getProjectedBuildingLevel,
} from './projectedVillageState.ts';
import { applyProjectedBuildingLevel, projectedVillage, reconciledVillage } from './village.fixture.ts';

/**
 * A bare null is an empty slot, while a null level is a standing building whose level is unknown.
 * The odd slots each serve a case: 20 for the unknown level, 39 for an empty special slot, and two
 * crannies for the highest level of a building that stands twice.
 */
const village = projectedVillage({
  1: ['woodcutter', 2],
  2: ['woodcutter', 3],
  3: ['clayPit', 2],
  19: ['academy', 5],
  20: ['smithy', null],
  21: null,
  22: ['cranny', 10],
  23: ['cranny', 3],
  39: null,
  40: ['cityWall', 1],
});
const levelOn = (state: typeof village | null, slotId: number) => state && findSlot(state, slotId)?.projectedLevel;

// The higher of the observed and the queued level wins, so 5 with 7 queued starts at 7. An unknown
// level stays null and does not become 0, which would read as an empty slot.
test.each([
  { observedLevel: 5, inGameTargetLevel: 7, projectedLevel: 7 },
  { observedLevel: 5, inGameTargetLevel: null, projectedLevel: 5 },
  { observedLevel: null, inGameTargetLevel: null, projectedLevel: null },
])('starts at $projectedLevel from $observedLevel with $inGameTargetLevel queued', ({ projectedLevel, ...read }) => {
  // The rest object holds just the two read levels, so the expected result does not leak into the
  // input slot.
  const slots = reconciledVillage({ 19: ['academy', 5] }).slots.map((slot) => ({ ...slot, ...read }));
  const { state } = createProjectedVillageStateExcludingUnclearQueue({ slots });
  expect(state?.slots).toMatchObject([{ slotId: 19, projectedEmpty: false, projectedLevel }]);
});

test('an incomplete read is a starting point, no read is none', () => {
  const read = { ...reconciledVillage({ 19: ['academy', 5] }), complete: false };
  expect(createProjectedVillageStateExcludingUnclearQueue(read).state?.complete).toBe(true);
  expect(createProjectedVillageStateExcludingUnclearQueue(null).ok).toBe(false);
});

// Checks run in a fixed order and the first failure is the reason given, so each row passes the
// checks before its own. A stable at level 6 on the academy's slot 19 fails on identity before its
// level is looked at.
test.each([
  [{ slotId: 19.5, buildingKey: 'academy', targetLevel: 6 }, 'invalid-slot-id'],
  [{ slotId: 19, buildingKey: '', targetLevel: 6 }, 'invalid-building-key'],
  [{ slotId: 21, buildingKey: 'stable', targetLevel: 0 }, 'invalid-target-level'],
  [{ slotId: 30, buildingKey: 'stable', targetLevel: 1 }, 'unknown-slot'],
  [{ slotId: 21, buildingKey: 'castle', targetLevel: 1 }, 'unknown-building-key'],
  [{ slotId: 39, buildingKey: 'rallyPoint', targetLevel: 1 }, 'special-slot-construction-unsafe'],
  [{ slotId: 19, buildingKey: 'stable', targetLevel: 6 }, 'building-identity-mismatch'],
  [{ slotId: 20, buildingKey: 'smithy', targetLevel: 6 }, 'projected-level-unknown'],
  [{ slotId: 19, buildingKey: 'academy', targetLevel: 4 }, 'target-below-current-level'],
  [{ slotId: 19, buildingKey: 'academy', targetLevel: 21 }, 'target-exceeds-max-level'],
])('refuses %j: %s', (step, reason) => {
  expect(applyProjectedBuildingLevel(village, step)).toEqual({ ok: false, reason, state: null });
});

test('every step gives a new village and leaves the old one alone', () => {
  const wall = { slotId: 40, buildingKey: 'cityWall', targetLevel: 2 };
  const stable = { slotId: 21, buildingKey: 'stable', targetLevel: 1 };
  // A refused step would fall back to the untouched village, and the assertion on the applied
  // steps would then fail.
  const first = applyProjectedBuildingLevel(village, wall).state ?? village;
  const second = applyProjectedBuildingLevel(first, stable).state ?? village;
  expect(second.appliedSteps).toEqual([wall, stable].map((step) => ({ kind: 'set-building-level', ...step })));
  expect([village, first, second].map((state) => getProjectedBuildingLevel(state, 'stable'))).toEqual([0, 0, 1]);
  // Still one step after the second was taken: the list is copied for each new state, not shared.
  expect(first.appliedSteps).toHaveLength(1);
  expect(getProjectedBuildingLevel(village, 'cranny')).toBe(10);
});

const trace = { templateStepId: 's', templateStepIndex: 0, expandedIndex: null, sourceGroup: null };

/**
 * Spread order matters: level 7 is a default that an action may override, while the trace fields
 * go in last.
 */
function task(id: string, status: string, action: Record<string, unknown>): SlotReservingTask {
  return { id, lifecycle: { status }, action: { targetLevel: 7, ...action, ...trace } as SlotReservingTask['action'] };
}

test('queued tasks raise their slots, and only ever raise them', () => {
  const upgrade = { type: 'upgrade-building-to-level', slotId: 19, buildingKey: 'academy' };
  const fields = { type: 'upgrade-resource-group-to-level', group: 'wood' };
  const { state, applied, skipped } = applyQueuedBuildTasksToProjectedState({
    projectedState: village,
    tasks: [
      task('held', 'held', upgrade),
      task('lower', 'planned', { ...upgrade, targetLevel: 3 }),
      task('done', 'completed', { ...upgrade, targetLevel: 20 }),
      task('new', 'waiting', { type: 'construct-building', slotId: 21, buildingKey: 'stable' }),
      task('fields', 'planned', { ...fields, affectedSlotIds: [2, 1, 3] }),
      task('all', 'planned', { ...fields, group: 'all', affectedSlotIds: [1, 3], targetLevel: 4 }),
      task('unread', 'planned', { ...upgrade, slotId: 20, buildingKey: 'smithy' }),
    ],
  });
  // Slot 19 goes from 5 to 7 by 'held'; 'lower' asks for 3 and counts as applied without pulling
  // it down. The completed task is in neither list, so its level 20 has no effect.
  expect(applied.map(({ taskId }) => taskId)).toEqual(['held', 'lower', 'new', 'all']);
  expect(skipped).toMatchObject([
    { taskId: 'fields', reason: 'queued-task-building-identity-mismatch', slotId: 3 },
    { taskId: 'unread', reason: 'queued-task-level-unknown', slotId: 20 },
  ]);
  // A group task is refused whole. 'fields' lists slots 2 and 1 before the clay pit on 3 stops it,
  // yet slot 2 keeps its 3 and slot 1 gets 4 from 'all', not 7.
  expect([19, 21, 1, 2, 3].map((slotId) => levelOn(state, slotId))).toEqual([7, 7, 4, 3, 4]);
  expect(state?.slots.slice(0, 3).map((slot) => slot.projectedBuildingKey)).toEqual([
    'woodcutter',
    'woodcutter',
    'clayPit',
  ]);
  expect(state?.queuedTasks).toEqual({ applied, skipped });
});

test('without queued work the very same village comes back', () => {
  // Checks identity, not equality: no copy is made when there is nothing to apply.
  expect(applyQueuedBuildTasksToProjectedState({ projectedState: village, tasks: [] }).state).toBe(village);
});
