/*
 * Replaces one village's reading in a build section with a full made-up one and works out again
 * what depends on it. The made-up slots and queue go into a snapshot, projectReadVillage derives
 * state, plan and queue from that snapshot, and the results are put into a copy of the section.
 */
import type { BuildStatus } from '../../src/control/build/buildStatusTypes.ts';
import { projectReadVillage, projectSlotReservations } from '../../src/control/build/villageProjections.ts';
import type { StoredBuildingSnapshot } from '../../src/modules/economy/store/storedBuildingSnapshot.ts';
import { fieldsAt } from '../../src/modules/economy/village/newVillage.fixture.ts';
import { type ShownSlots, villageRead } from '../../src/modules/economy/village/villageRead.fixture.ts';

/**
 * All 22 slots from 19 to 40 start as null and the built ones are laid over them, so 22 or 27,
 * say, stay null. This order is needed: spread last, the nulls would clear every building.
 */
const CENTRE: ShownSlots = {
  ...Object.fromEntries(Array.from({ length: 22 }, (_, index) => [19 + index, null])),
  19: ['barracks', 12],
  20: ['warehouse', 4, true],
  21: ['granary', 5, true],
  23: ['marketplace', 9],
  24: ['cranny', 10],
  25: ['academy', 10],
  26: ['mainBuilding', 15],
  28: ['smithy', 6],
  29: ['heroMansion', 3],
  30: ['stable', 8],
  33: ['residence', 10],
  34: ['grainMill', 2],
  36: ['embassy', 1],
  39: ['rallyPoint', 5],
  40: ['palisade', 7],
};
const FIELDS: ShownSlots = {
  ...fieldsAt(7),
  2: ['cropland', 10],
  5: ['clayPit', 9],
  10: ['ironMine', 5],
  14: ['woodcutter', 17],
};

/** The same section, with one village read whole: what the back end works out of such a reading. */
export function withBuiltVillage(build: BuildStatus, villageId: string | null): BuildStatus {
  const reading = villageId === null ? null : build.snapshotsByVillageId[villageId];
  // Without an id or an earlier reading for it, the section is returned as it came.
  if (villageId === null || !reading) return build;
  const { snapshotAt } = reading;
  const read = villageRead({ ...FIELDS, ...CENTRE }, [
    ['warehouse', 5],
    ['granary', 6],
  ]);
  // The first entry has 900 seconds left, the second 5,600.
  const entries = read.travianBuildQueue.entries.map((entry, place) => ({
    ...entry,
    remainingSeconds: 900 + place * 4_700,
  }));
  const snapshot: StoredBuildingSnapshot = {
    ...reading,
    ...read,
    mainBuildingSlots: read.mainBuildingSlots.map((slot) => ({ ...slot, isMaxLevel: slot.buildingKey === 'cranny' })),
    travianBuildQueue: { ...read.travianBuildQueue, entries },
    complete: true,
    activeBuildCount: 2,
    buildQueueLimit: 2,
    oldestPartObservedAt: snapshotAt,
    partsObservedAt: { resourceFields: snapshotAt, mainBuildingSlots: snapshotAt, travianBuildQueue: snapshotAt },
    partsSource: { resourceFields: 'build', mainBuildingSlots: 'build', travianBuildQueue: 'build' },
  };
  const { reconciledState, plannerPreview, actualQueue } = projectReadVillage(villageId, snapshot, [], {
    isCapital: true,
  });
  const tasks = build.botTaskQueue.tasksByVillageId[villageId] ?? [];
  // Snapshots and actual queues of other villages are kept, while reconciled states, planner
  // previews and slot reservations are left with this village's entry alone.
  return {
    ...build,
    lastSnapshotAt: snapshotAt,
    lastUpdatedVillageId: villageId,
    snapshotsByVillageId: { ...build.snapshotsByVillageId, [villageId]: snapshot },
    reconciledStateByVillageId: { [villageId]: reconciledState },
    actualQueueByVillageId: {
      ...build.actualQueueByVillageId,
      [villageId]: { ...actualQueue, observedAt: snapshotAt },
    },
    plannerPreviewsByVillageId: { [villageId]: plannerPreview },
    durableSlotReservationsByVillageId: { [villageId]: projectSlotReservations(tasks) },
  };
}
