/*
 * Checks the build status against a temporary task store and a fresh snapshot store. The first
 * three tests put tasks or snapshots in, call status and compare what comes out for each village
 * id; the last replaces the sources of the wake. Where a test calls status twice, it is about what
 * differs between two polls of the same reader.
 */
import { writeFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { resolveServerKey } from '../../game/serverKey.ts';
import { createBuildSnapshotStore } from '../../modules/economy/store/buildSnapshotStore.ts';
import { queueActions } from '../../modules/economy/store/store.fixture.ts';
import { temporaryStore } from '../../modules/economy/store/temporaryStore.fixture.ts';
import { field, SCOPE } from '../../modules/economy/tasks/tasks.fixture.ts';
import { type BuildingSnapshot, emptyBuildingSnapshot } from '../../modules/economy/village/buildingSnapshot.ts';
import { at, CENTRE, viewReadOf } from '../../modules/economy/village/snapshots.fixture.ts';
import { createBuildReadOuts } from '../../modules/economy/visit/readOuts.ts';
import { buildStatusDepsOf } from './buildStatus.fixture.ts';
import { type BuildStatusDeps, createBuildStatus } from './buildStatus.ts';

/**
 * Reader and test share the stores, so whatever a test writes shows in the next status. Entries of
 * changes win over both stores.
 */
function setUp(changes: Partial<BuildStatusDeps> = {}) {
  const { store } = temporaryStore();
  const snapshotStore = createBuildSnapshotStore();
  const read = createBuildStatus(
    buildStatusDepsOf({ snapshotStore, readOuts: createBuildReadOuts(store), ...changes }),
  );
  // Each call of status passes this same array, so a test can change a village in place between
  // two polls.
  const villages = ['1', '2', '3'].map((id) => ({
    id,
    isCapital: false,
    maxFieldLevel: 10,
    maxFieldLevelMode: 'manual' as const,
  }));
  return {
    store,
    villages,
    status: () => read({ villages, generatedAt: 1_000 }),
    record: (id: string, snapshot: BuildingSnapshot, world = SCOPE.serverHost) =>
      snapshotStore.recordVillageBuildingSnapshot(id, snapshot, {
        source: 'build',
        serverKey: resolveServerKey(world),
      }),
  };
}

test('counts the tasks that were read or proven absent, and never those of a damaged file', () => {
  const { store, status } = setUp();
  for (const villageId of ['1', '2']) queueActions(store, [field(1, 'woodcutter', 5)], { ...SCOPE, villageId });
  expect(Object.keys(status().botTaskQueue.executionMetaByTaskId)).toHaveLength(2);
  // An opening brace alone is no valid JSON, so the queue of village 2 can no longer be read.
  writeFileSync(store.resolveScopedQueueFilePath({ ...SCOPE, villageId: '2' }), '{');

  const { botTaskQueue, durableSlotReservationsByVillageId } = status();
  // Village 2 is missing here instead of standing at zero, while village 3, which never got a
  // queue, counts 0.
  expect(Object.entries(botTaskQueue.countsByVillageId)).toMatchObject([
    ['1', { activeCount: 1 }],
    ['3', { activeCount: 0 }],
  ]);
  expect([botTaskQueue.tasksByVillageId, botTaskQueue.errorsByVillageId].map(Object.keys)).toEqual([['1'], ['2']]);
  expect(Object.keys(botTaskQueue.executionMetaByTaskId)).toHaveLength(1);
  expect(durableSlotReservationsByVillageId[1]?.reservedSlotIds).toEqual([1]);
});

test('takes a read of the fields alone for incomplete, tells a failed visit, and hides another world', () => {
  const { status, record } = setUp();
  record('1', viewReadOf('resource', 0, '1'));
  record('2', { ...emptyBuildingSnapshot('2', at(5)), warnings: ['resource-view-recovery-failed'] });
  // Recorded under another world than the selected one, so village 3 must be missing from the ids
  // below.
  record('3', viewReadOf('resource', 0, '3'), 'https://ts2.example.com');
  const build = status();
  expect(Object.keys(build.snapshotsByVillageId)).toEqual(['1', '2']);
  expect(build.reconciledStateByVillageId[1]).toMatchObject({
    complete: false,
    warnings: ['village-part-not-observed'],
  });
  expect(build.availabilityByVillageId[1]?.warehouse?.observation.complete).toBe(false);
  // The warning about a failed visit becomes the reason of the queue, and the snapshot's own time
  // the moment of the failure.
  expect(build.actualQueueByVillageId[2]).toMatchObject({
    reason: 'last-visit-failed',
    visitFailure: { warning: 'resource-view-recovery-failed', at: at(5) },
  });
});

test('works out anew only what a read, a task or a setting has changed', () => {
  const { store, status, record, villages } = setUp();
  const whole = (id: string) => ({ ...viewReadOf('resource', 0, id), mainBuildingSlots: CENTRE });
  for (const { id } of villages) record(id, whole(id));
  const before = status();
  queueActions(store, [field(1, 'woodcutter', 5)], { ...SCOPE, villageId: '1' });
  // Changed in place: the village object stays the same, so only its separately passed value can
  // reveal the change.
  for (const village of villages.filter(({ id }) => id === '2')) village.maxFieldLevel = 3;

  const after = status();
  expect(after.queuePresentationByVillageId[1]?.groups).toMatchObject([{ currentLevel: 3, targetLevel: 5 }]);
  expect(after.plannerPreviewsByVillageId[2]?.blockers).toEqual(['max-field-level-reached']);
  // toBe asks for the very same object: nothing changed for village 3, so it must not be projected
  // again.
  expect(after.queuePresentationByVillageId[3]).toBe(before.queuePresentationByVillageId[3]);
});

// Status is generated at 1,000. A deadline at 5,000 gains the target's visit at 4,000, an idle
// wake at 5,000 names no village although a target exists, and a wake at 1,000 is no longer ahead
// and shows as null.
test.each([
  { wake: { at: 5_000, reason: 'deadline' }, shown: { villageId: '2', taskId: 'a', visitAt: 4_000 } },
  { wake: { at: 5_000, reason: 'idle' }, shown: { villageId: null } },
  { wake: { at: 1_000, reason: 'deadline' }, shown: null },
])('shows the wake $wake as $shown', ({ wake, shown }) => {
  const target = { atMs: 4_000, villageId: '2', taskId: 'a', visitReason: 'resource-eta' } as const;
  const runtime = { ...buildStatusDepsOf().runtime, getEarliestPendingBuildCheckTarget: () => target };
  expect(setUp({ runtime, getBuildNextWake: () => wake }).status()).toMatchObject({ nextWake: shown });
});
