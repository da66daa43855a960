/*
 * Runs conflict detection and the projection for the screen over one shared list of tasks. The
 * list mixes statuses, single slots, groups and a group without slots, so each expectation depends
 * on its exact entries and their order.
 */
import { expect, test } from 'vitest';
import { findSlotReservationConflict } from './slotReservationConflict.ts';
import { projectDurableSlotReservationsForUi } from './slotReservations.ts';
import { construct, field, group, taskOf, upgrade } from './tasks.fixture.ts';

/**
 * Held and failed tasks still reserve slot 26, while the completed one leaves slot 27 free for a
 * new construction.
 */
const existingTasks = [
  taskOf('to-3', upgrade(26, 'mainBuilding', 3), 'held'),
  taskOf('to-5', upgrade(26, 'mainBuilding', 5), 'failed'),
  taskOf('done', upgrade(27, 'cranny', 5), 'completed'),
  taskOf('wood', field(2, 'woodcutter', 2)),
  taskOf('clay', field(4, 'clayPit', 2)),
  taskOf('all', group('all', [8, 7], 4)),
  taskOf('nowhere', group('iron', [], 4)),
];

test.each([
  { action: upgrade(26, 'mainBuilding', 6), conflict: null },
  { action: upgrade(26, 'mainBuilding', 5), conflict: { reason: 'target-not-higher', highestQueuedTargetLevel: 5 } },
  { action: construct(26, 'mainBuilding', 9), conflict: { reason: 'construct-on-reserved-slot' } },
  { action: construct(27, 'barracks', 1), conflict: null },
  {
    action: group('wood', [2, 4, 5], 3),
    conflict: { reason: 'different-building', slotId: 4, conflictingSlotIds: [2, 4] },
  },
  { action: group('all', [2, 4, 7, 8], 5), conflict: null },
  { action: field(7, 'cropland', 4), conflict: { reason: 'target-not-higher', existing: { taskId: 'all' } } },
])('$action.type to $action.targetLevel: $conflict.reason', ({ action, conflict }) => {
  // The wrapping object lets a null result go through `toMatchObject`, which compares only the
  // fields that a row names.
  expect({ conflict: findSlotReservationConflict({ existingTasks, action }) }).toMatchObject({ conflict });
});

test('the screen gets every reservation of a slot, and work without a slot apart', () => {
  // Slot 26 shows the first task's target of 3 beside the highest of 5. The group given as 8, 7 is
  // expected in ascending order.
  expect(projectDurableSlotReservationsForUi(existingTasks)).toMatchObject({
    reservedSlotIds: [2, 4, 7, 8, 26],
    bySlotId: {
      26: { taskId: 'to-3', targetLevel: 3, highestTargetLevel: 5, reservationCount: 2 },
      8: { slotId: 8, slotIds: [7, 8], multiSlot: true },
    },
    unresolvedWork: [{ taskId: 'nowhere', slotId: null }],
  });
});
