/*
 * Runs the gold commands on real files in a temporary folder, with the guard, the account and the
 * wake replaced by stubs. setUp queues a marked task in one village and an unmarked one in
 * another, so the list of woken villages shows both whether a save wakes and whom. The tests cover
 * loosened settings, refused saves and damaged files.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import {
  BUILD_GOLD_SETTINGS_DEFAULTS,
  createBuildGoldSettingsStore,
} from '../../modules/economy/finishing/goldSettings.ts';
import { createBotBuildTaskStore } from '../../modules/economy/store/botBuildTaskStore.ts';
import { queueActions } from '../../modules/economy/store/store.fixture.ts';
import { field, SCOPE } from '../../modules/economy/tasks/tasks.fixture.ts';
import { createGoldSpendJournal } from '../../modules/gold/goldSpendJournal.ts';
import { createGoldSpendLedger } from '../../modules/gold/goldSpendLedger.ts';
import { type BuildGoldCommandsDeps, createBuildGoldCommands } from './goldCommands.ts';

const ON = { ...BUILD_GOLD_SETTINGS_DEFAULTS, enabled: true };

function setUp(changes: Partial<BuildGoldCommandsDeps> = {}) {
  const root = mkdtempSync(join(tmpdir(), 'build-gold-'));
  // Registered at once, so the folder goes even when the rest of the setup fails.
  onTestFinished(() => rmSync(root, { recursive: true }));
  for (const level of ['log', 'warn'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  const folder = () => root;
  const taskStore = createBotBuildTaskStore({ tasksRootDir: root });
  const [taskId = ''] = queueActions(taskStore, [field(5, 'clayPit', 1)]);
  taskStore.setScopedTaskFinishWithGold({ ...SCOPE, taskId, finishWithGold: true });
  // This task carries no mark, so village 2 must not show up among the woken.
  queueActions(taskStore, [field(5, 'clayPit', 1)], { ...SCOPE, villageId: '2' });
  const woken: string[] = [];
  const commands = createBuildGoldCommands({
    taskStore,
    settings: createBuildGoldSettingsStore(folder),
    guard: { refuseChange: () => null },
    books: {
      buildLedger: createGoldSpendLedger('build', folder),
      npcLedger: createGoldSpendLedger('npc', folder),
      journal: createGoldSpendJournal(folder),
    },
    getSelectedGameWorldUrl: () => SCOPE.serverHost,
    listSidebarVillageIds: () => [SCOPE.villageId, '2'],
    readAccount: () => ({ tribeId: 3, plusActive: true }),
    getNpcDailyCap: () => 9,
    requestBuildWake: (_, { villageId }) => woken.push(villageId),
    ...changes,
  });
  const { saveBuildGoldSettingsCommand: save, getBuildGoldSettingsCommand: read } = commands;
  return { save, read, woken, file: join(root, 'buildGold.json') };
}

// The first save switches on from the defaults and wakes once. The second wakes again only if it
// loosens something: a higher cap, a smaller reserve or a shorter wait. A higher cap does not
// count when enabled turns false in the same save.
test.each([
  [{}, false],
  [{ dailyCapGold: 49, reserveGold: 21, secondEntryWaitMinutes: 31 }, false],
  [{ enabled: false, dailyCapGold: 51 }, false],
  [{ dailyCapGold: 51 }, true],
  [{ reserveGold: 19 }, true],
  [{ secondEntryWaitMinutes: 29 }, true],
])('switching on wakes the villages with a mark; %j after that: %s', (change, wakes) => {
  const { save, woken } = setUp();
  save(ON);
  save({ ...ON, ...change });
  expect(woken).toEqual(Array(wakes ? 2 : 1).fill(SCOPE.villageId));
});

test('wrong values and a closed guard save nothing', () => {
  const { save, read } = setUp();
  // The errors name the unknown field first, then the wrong values; the text '5' is not turned
  // into a number.
  expect(save({ ...ON, dailyCapGold: 10_001, reserveGold: '5', more: 1 }).errors?.map(({ code }) => code)).toEqual([
    'unsupported-field',
    'invalid-dailyCapGold',
    'invalid-reserveGold',
  ]);
  // No file was written, so reading still succeeds and answers the defaults.
  expect(read()).toMatchObject({ settings: BUILD_GOLD_SETTINGS_DEFAULTS, availability: 'available', spentToday: 0 });

  const refusal = { success: false, error: 'inspection-mode-active', message: '' } as const;
  const guarded = setUp({ guard: { refuseChange: () => refusal } });
  expect([guarded.save(ON), guarded.read().settings?.enabled]).toEqual([refusal, false]);
});

// The first text cannot be parsed; the others parse, but carry a version or a field that the store
// does not accept.
test.each([
  ['{', 'build-gold-settings-unreadable'],
  [JSON.stringify({ ...ON, schemaVersion: 2 }), 'build-gold-settings-invalid'],
  [JSON.stringify({ ...ON, schemaVersion: 1, more: 1 }), 'build-gold-settings-invalid'],
])('the file %s is not taken for the defaults, and saving replaces it', (text, error) => {
  const { save, read, file } = setUp();
  writeFileSync(file, text);
  expect(read()).toMatchObject({ success: false, settings: null, error });
  // The earlier settings load as null here, and saving must cope with that.
  save(ON);
  expect(read()).toMatchObject({
    settings: ON,
    goldJournal: { counters: { build: { dailyCap: 50 }, npc: { dailyCap: 9 } } },
  });
});
