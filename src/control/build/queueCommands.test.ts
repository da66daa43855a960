import { writeFileSync } from 'node:fs';
import { expect, test, vi } from 'vitest';
import { createInspectionPolicy } from '../../application/inspectionPolicy.ts';
import { queueActions } from '../../modules/economy/store/store.fixture.ts';
import { temporaryStore } from '../../modules/economy/store/temporaryStore.fixture.ts';
import { SCOPE, upgrade } from '../../modules/economy/tasks/tasks.fixture.ts';
import { createStoragePersistencePolicy } from '../../modules/storage/persistencePolicy.ts';
import { createBuildQueueCommands } from './queueCommands.ts';

const { villageId } = SCOPE;

function setUp({ inspecting = false, storage = 'ready', world = SCOPE.serverHost, goldOn = true } = {}) {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  const { store } = temporaryStore();
  const taskIds = queueActions(
    store,
    [2, 3, 4].map((level) => upgrade(26, 'mainBuilding', level)),
  );
  const wakes: string[] = [];
  const commands = createBuildQueueCommands({
    taskStore: store,
    inspectionPolicy: createInspectionPolicy({ isInspectionModeActive: () => inspecting }),
    persistencePolicy: createStoragePersistencePolicy(() => ({ evaluated: true, skipped: false, status: storage })),
    getSelectedGameWorldUrl: () => world || null,
    requestBuildWake: (reason, scope) => wakes.push(`${reason} ${scope.villageId}`),
    isBuildGoldOn: () => goldOn,
    getBuildings: () => [],
  });
  const request = { villageId, taskId: taskIds[0] ?? '', mode: 'flexible', finishWithGold: true };
  return { store, commands, wakes, taskIds, request };
}

test('each change wakes the village once, and asking again does not', () => {
  const { store, commands, wakes, taskIds, request } = setUp();
  for (const to of ['waiting', 'held'] as const) {
    store.transitionScopedTask({
      ...SCOPE,
      taskId: request.taskId,
      transition: { to, reason: { code: 'externally-cancelled' } },
    });
  }
  const twice = <T>(command: (request: unknown) => T, changes = {}) =>
    [1, 2].map(() => command({ ...request, ...changes }));

  expect(twice(commands.resumeBotBuildTaskCommand)).toMatchObject([
    { resumed: true },
    { ok: false, reason: 'task-not-held' },
  ]);
  expect(twice(commands.setBotBuildTaskFinishWithGoldCommand)).toMatchObject([
    { changed: true },
    { ok: true, changed: false },
  ]);
  expect(twice(commands.setBuildQueueOrderModeCommand)).toMatchObject([
    { changed: true, mode: 'flexible' },
    { changed: false },
  ]);
  expect(twice(commands.deleteBotBuildTaskCommand)).toEqual([
    { ok: true, removed: true, taskId: request.taskId, reason: null, blocker: null },
    expect.objectContaining({ ok: true, removed: false, reason: 'task-not-found' }),
  ]);
  expect(twice(commands.forceDeleteBotBuildTaskCommand, { taskId: taskIds[1] })).toMatchObject([
    { forced: true },
    { forced: false },
  ]);
  expect(twice(commands.clearBotBuildQueueCommand, { villageId: 20001 })).toMatchObject([
    { removedCount: 1 },
    { removedCount: 0 },
  ]);
  expect(wakes).toEqual(
    ['lifecycle-changed', 'settings-changed', 'settings-changed', 'task-removed', 'task-removed', 'queue-cleared'].map(
      (reason) => `${reason} ${villageId}`,
    ),
  );
});

test.each([
  { scene: { inspecting: true, storage: 'storage-invalid' }, code: 'inspection-mode-active' },
  { scene: { storage: 'storage-invalid' }, code: 'storage-persistence-blocked-storage-invalid' },
  { changes: { villageId: null, taskId: null }, code: 'village-id-required' },
])('every command is refused for $code', ({ scene, changes, code }) => {
  const { store, commands, wakes, request } = setUp(scene);
  for (const command of Object.values(commands)) {
    expect(command({ ...request, ...changes })).toMatchObject({ ok: false, blocker: { code } });
  }
  expect([store.loadScopedQueue(SCOPE).revision, wakes]).toEqual([1, []]);
});

test('a wrong value, no world or a damaged file is an answer, never an exception', () => {
  const { store, commands, request } = setUp();
  const noWorld = setUp({ world: '' }).commands;
  writeFileSync(store.resolveScopedQueueFilePath(SCOPE), '{');
  const answers = [
    commands.resumeBotBuildTaskCommand({ villageId, taskId: 7 }),
    commands.setBuildQueueOrderModeCommand({ villageId, mode: 'Strict' }),
    commands.setBotBuildTaskFinishWithGoldCommand({ ...request, finishWithGold: 'yes' }),
    noWorld.setBotBuildTaskFinishWithGoldCommand(request),
    noWorld.clearBotBuildQueueCommand(request),
  ];
  expect(answers.map(({ blocker }) => blocker?.code)).toEqual([
    'task-id-required',
    'order-mode-invalid',
    'finish-with-gold-invalid',
    'world-not-selected',
    'bot-build-task-store-server-host-required',
  ]);
  expect(commands.deleteBotBuildTaskCommand(request)).toEqual({
    ok: false,
    removed: false,
    taskId: request.taskId,
    reason: 'queue-corrupt',
    blocker: { code: 'bot-build-task-store-malformed-json', details: null },
  });
});

test('a gold mark wakes nobody while gold is switched off', () => {
  const { commands, wakes, request } = setUp({ goldOn: false });
  expect([commands.setBotBuildTaskFinishWithGoldCommand(request).changed, wakes]).toEqual([true, []]);
});
