/*
 * Feeds altered snapshots of a scene with two villages to the projection and compares the status
 * that comes out. The scene's clock stands still, so times and ages can be stated exactly. The
 * cases cover a scene without build data, the two switches of the NPC exchange, and the sums over
 * villages and tasks.
 */
import { expect, test } from 'vitest';
import { createStatusScene } from '../control/status/statusScene.fixture.ts';
import { type LifecycleStatusSource, projectLifecycleStatus } from './lifecycleStatus.ts';

const NOW = Date.parse('2026-03-01T12:00:00Z');

const { buildControlStatusSnapshot } = createStatusScene({ now: NOW, villageCount: 2 });

/**
 * Replaces whole top-level parts of the snapshot and merges nothing below them, so a test has to
 * give a part such as build in full. Farm is the one active worker, which is why other modules
 * show as not running.
 */
const project = (changes: Partial<LifecycleStatusSource>) =>
  projectLifecycleStatus({
    snapshot: { ...buildControlStatusSnapshot(), ...changes },
    activeWorkerNames: ['farm'],
    serverHost: 'https://ts1.practice.test',
  });

test('tells the little there is before any module has something to say', () => {
  // The 250 characters come out as the first 200 and an ellipsis.
  expect(project({ bot: { state: 'error', lastError: 'x'.repeat(250) } })).toMatchObject({
    schemaVersion: 2,
    generatedAt: '2026-03-01T12:00:00.000Z',
    lifecycle: { state: 'error', lastError: `${'x'.repeat(200)}…` },
    modules: { farm: { enabled: true, running: true }, hero: { enabled: false, running: false } },
    world: { serverHost: 'https://ts1.practice.test', villageCount: 2, activeVillage: null },
    snapshotFreshness: { lastSnapshotAt: null, ageMs: null },
    buildQueue: { initialized: false, taskCount: 0 },
    actualTravianQueue: { available: false },
  });
});

test.each([
  { enabled: true, autoEnabled: true, isOn: true },
  { enabled: true, autoEnabled: false, isOn: false },
  { enabled: false, autoEnabled: true, isOn: false },
])('the NPC exchange is on only with its automatic switch: %o', ({ isOn, ...switches }) => {
  const { manual, automatic } = buildControlStatusSnapshot().npcExchange;
  // Spreads the scene's automatic part first, so just the two switches differ between the cases.
  const { modules } = project({ npcExchange: { manual, automatic: { ...automatic, ...switches } } });
  expect(modules.npcExchange.enabled).toBe(isOn);
});

test('counts what is built, and names no task', () => {
  // The last snapshot lies an hour after NOW, so its age would be negative and has to come out as
  // 0. Village 3 has an error but no counts, and task c has neither flag.
  const build = {
    enabled: true,
    lastSnapshotAt: '2026-03-01T13:00:00.000Z',
    lastUpdatedVillageId: '2',
    botTaskQueue: {
      initialized: true,
      countsByVillageId: {
        1: { activeCount: 3, historyCount: 1, invalidCount: 0 },
        2: { activeCount: 0, historyCount: 4, invalidCount: 1 },
      },
      executionMetaByTaskId: { a: { unresolvedAttempt: true }, b: { recoveryRequiresResolution: true }, c: {} },
      errorsByVillageId: { 3: { code: 'queue-corrupt' } },
    },
    actualQueueByVillageId: {
      1: { complete: true, activeCount: 2, entries: [] },
      2: { complete: false, activeCount: null, entries: [] },
    },
  };
  const status = project({ build });
  // Village 2 has an incomplete queue: it is counted as such, and the 2 active entries come from
  // village 1 alone.
  expect(status).toMatchObject({
    modules: { build: { enabled: true, running: false } },
    world: { activeVillage: { id: '2', name: 'Village 2' } },
    snapshotFreshness: { lastSnapshotAt: build.lastSnapshotAt, ageMs: 0 },
    actualTravianQueue: { available: true, villagesObserved: 1, villagesIncomplete: 1, activeEntryCount: 2 },
  });
  // Uses toEqual so that an additional field, such as a list of task ids, would fail the test.
  // Tasks are 3 + 0, history 1 + 4, and village 1 alone has active tasks.
  expect(status.buildQueue).toEqual({
    initialized: true,
    villagesWithTasks: 1,
    taskCount: 3,
    historyTaskCount: 5,
    invalidTaskCount: 1,
    unresolvedAttemptCount: 1,
    recoveryRequiresResolutionCount: 1,
    errorVillageCount: 1,
  });
});
