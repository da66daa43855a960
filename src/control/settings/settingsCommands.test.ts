/*
 * Tests the settings commands together, from the guard through the shared workspace to the files
 * on disk. Each test gets an empty temporary folder and a list of captured console lines;
 * createScene builds the commands over real stores for farm, long breaks and app, while villages
 * and proxy are mocks. createWorkspace stands in for the shared workspace and records what is
 * published. Looking at the folder, the published changes and the lines shows whether a refusal
 * really left no trace.
 */
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createInspectionPolicy } from '../../application/inspectionPolicy.ts';
import type { LifecycleState } from '../../application/runtimeState.ts';
import { createConfig } from '../../config/config.ts';
import { createAppSettings } from '../../modules/appSettings/appSettings.ts';
import { createFarmSettings, FARM_SETTINGS_DEFAULTS } from '../../modules/farm/farmSettings.ts';
import { createLongBreakSettings } from '../../modules/longBreaks/longBreakSettings.ts';
import { createStoragePersistencePolicy } from '../../modules/storage/persistencePolicy.ts';
import { createFarmCommands } from '../farmCommands.ts';
import { createAppSettingsCommands } from './appSettingsCommands.ts';
import { createFarmSettingsSection } from './farmSettingsSection.ts';
import { createLongBreakSettingsSection } from './longBreakSettingsSection.ts';
import { createProxyCommands } from './proxyCommands.ts';
import { createSettingsCommands } from './settingsCommands.ts';
import { createSettingsCommandGuard } from './settingsGuard.ts';
import type { SectionChange, SharedSettings } from './sharedSettings.ts';
import { NO_SHARED_SETTINGS } from './unshared.fixture.ts';
import { createVillageSettingsCommands } from './villageSettingsCommands.ts';

/**
 * One array for the whole run, which the console mocks push to; it is therefore emptied before
 * each test and not replaced.
 */
const lines: string[] = [];
let folder = '';

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'settings-commands-'));
  lines.length = 0;
  // Both methods feed the same list, so the tests see messages and warnings in the order they were
  // logged.
  for (const method of ['log', 'warn'] as const) {
    vi.spyOn(console, method).mockImplementation((line) => lines.push(String(line)));
  }
});
afterEach(() => {
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true });
});

/**
 * The default state is stopping and not running, so tests that leave it alone also show that a bot
 * about to stop still takes village changes.
 */
function createScene({
  isInspecting = false,
  storage = 'ready',
  shared = NO_SHARED_SETTINGS,
  state = 'stopping',
}: Scene = {}) {
  // Shared by the guard and the farm switches, which take the policy directly, so one option puts
  // both into inspection mode.
  const inspectionPolicy = createInspectionPolicy({ isInspectionModeActive: () => isInspecting });
  const guard = createSettingsCommandGuard({
    inspectionPolicy,
    persistencePolicy: createStoragePersistencePolicy(() => ({ evaluated: true, skipped: false, status: storage })),
  });
  const config = createConfig({});
  const deps = { guard, shared };
  // A function, so the stores ask for the folder when they need it and don't hold on to a path of
  // their own.
  const files = () => folder;
  const farmSettings = createFarmSettings(files);
  const longBreaks = { dropSharedWindow: () => {} };
  const village = { id: '7', name: 'Nord', military: { enabled: true } };
  // Both answer the same village whatever they are given. Tests can tell from them whether and how
  // often they were called, but not what a patch would have changed.
  const villages = {
    previewVillageSettingsUpdate: vi.fn(() => ({ success: true, village }) as never),
    updateVillageSettings: vi.fn(() => ({ success: true, village }) as never),
  };
  // These mocks answer undefined, which is enough where a save is refused: the proxy must not be
  // reached at all.
  const proxy = { getSettings: vi.fn(), save: vi.fn(), check: vi.fn() };
  return {
    config,
    villages,
    proxy,
    farm: createSettingsCommands(
      createFarmSettingsSection({
        settings: farmSettings,
        config,
        loadDeactivatedTargets: () => ({ ok: true, entries: [] }),
        getWorldHost: () => null,
      }),
      deps,
    ),
    longBreak: createSettingsCommands(
      createLongBreakSettingsSection(createLongBreakSettings({ folder: files, longBreaks }), config),
      deps,
    ),
    farmSwitches: createFarmCommands({ config, settings: farmSettings, inspectionPolicy, shared }),
    app: createAppSettingsCommands({ settings: createAppSettings(files), guard }),
    proxyCommands: createProxyCommands({ proxy, guard }),
    village: createVillageSettingsCommands({
      config,
      settings: villages,
      runtimeState: { getLifecycleState: () => state },
      buildControlStatusSnapshot: () => 'snapshot',
      ...deps,
    }),
  };
}

type Scene = { isInspecting?: boolean; storage?: string; shared?: SharedSettings; state?: LifecycleState };

/** A workspace that takes every change, or refuses them all. */
function createWorkspace(refusal?: string) {
  // Kept without commitLocal, since a function made anew for each change could not be compared
  // with an expected value.
  const published: Omit<SectionChange<object>, 'commitLocal'>[] = [];
  const shared: SharedSettings = {
    isSharedModeActive: () => true,
    mayEdit: () => true,
    async publishSection({ commitLocal, ...change }) {
      published.push(change);
      // Returns before commitLocal runs, and so nothing is saved on the device. Otherwise the
      // local save happens in here, and its answer gets the revision 4.
      if (refusal) return { success: false, error: refusal, reason: refusal };
      return { ...commitLocal(), sharedRevision: 4 };
    },
  };
  return { shared, published };
}

// The first scene has two reasons to refuse at once, and the expected code shows that inspection
// mode is answered before the storage conflict.
test.each<{ scene: Scene; code: string }>([
  { scene: { isInspecting: true, storage: 'storage-conflict' }, code: 'inspection-mode-active' },
  { scene: { storage: 'migration-required' }, code: 'storage-persistence-blocked-migration-required' },
])('every settings change is refused with $code, and nothing is written', async ({ scene, code }) => {
  // A workspace that would take everything, so an empty list of published changes can only come
  // from the guard.
  const { shared, published } = createWorkspace();
  const { farm, longBreak, app, proxyCommands, village, villages, proxy } = createScene({ ...scene, shared });
  const refusals = [
    await farm.update({ farmListCount: 3 }),
    await farm.reset(),
    await longBreak.update({ enabled: false }),
    await longBreak.reset(),
    app.setCombineVillageVisitsCommand(true),
    proxyCommands.saveBrowserProxySettingsCommand({ enabled: false }),
    await village.updateVillageSettingsCommand('7', { enabled: false }),
  ];
  for (const refusal of refusals) {
    expect(refusal).toEqual({ success: false, error: code, message: expect.any(String) });
  }
  // The control command gives the code as its reason and has no error field, unlike the settings
  // commands above.
  const asControlCommand = { success: false, reason: code, message: expect.any(String) };
  expect(await village.executeVillageSettingsUpdateCommand('7', {})).toEqual(asControlCommand);
  // The language is refused in both scenes because of the storage: inspection mode alone would let
  // it pass, as the next test shows.
  expect(app.setLanguageCommand('de')).toMatchObject({ success: false });

  // No file, no published change and no log line: a refusal by the guard is not logged by the
  // commands either.
  expect([readdirSync(folder), published, lines]).toEqual([[], [], []]);
  expect(villages.updateVillageSettings).not.toHaveBeenCalled();
  expect(proxy.save).not.toHaveBeenCalled();
});

test('inspection mode leaves the language free, and the farm switches as they are', async () => {
  const { app, farmSwitches } = createScene({ isInspecting: true });
  // The switches don't answer with a refusal but with the value in force, here still false and
  // roi, and write no file.
  expect([await farmSwitches.toggleSendAllEnabledCommand(), readdirSync(folder)]).toEqual([false, []]);
  expect([await farmSwitches.setFarmingStrategyCommand('bounty'), readdirSync(folder)]).toEqual(['roi', []]);
  // Spaces and capitals are tidied before saving, so ' DE ' becomes 'de'.
  expect(app.setLanguageCommand(' DE ')).toMatchObject({ success: true, settings: { language: 'de' } });
});

test('the control server changes a village only while the bot runs', async () => {
  const { village, villages } = createScene({ state: 'stopped' });
  expect(await village.executeVillageSettingsUpdateCommand('7', {})).toEqual({
    success: false,
    reason: 'bot-not-ready',
  });
  expect(villages.updateVillageSettings).not.toHaveBeenCalled();

  // The default scene is stopping, which still counts as ready; only then does the answer carry
  // the village and a status snapshot.
  const whileStopping = await createScene().village.executeVillageSettingsUpdateCommand('7', {});
  expect(whileStopping).toMatchObject({ success: true, village: { id: '7' }, snapshot: 'snapshot' });
});

test('on a device of its own a change is saved at once', async () => {
  const { farm, longBreak, config } = createScene();
  expect(await farm.update({ farmListCount: 3 })).toMatchObject({ success: true, settings: { farmListCount: 3 } });
  // A save also reaches the running config, where the same number has another name.
  expect(config.accountFarmListCount).toBe(3);
  expect(await farm.update({ farmListCount: -1 })).toMatchObject({ success: false, error: 'invalid-farmListCount' });
  expect(await farm.reset()).toMatchObject({ success: true, settings: FARM_SETTINGS_DEFAULTS });
  // Long breaks are judged as a whole and answer a list of errors by field, while the farm above
  // answers a single code for the field that failed.
  expect(await longBreak.update({ enabled: 'no' })).toMatchObject({ success: false, errors: [{ field: 'enabled' }] });
  expect(await longBreak.update({ enabled: false })).toMatchObject({ success: true, settings: { enabled: false } });
  expect(longBreak.get()).toMatchObject({ success: true, settings: { enabled: false }, incomingNotice: null });
  // Five changes but one lines fewer: the refused long break update leaves no line, whereas the
  // refused farm update is logged with its limits.
  expect(lines).toEqual([
    '🌾 FARM SETTINGS | Updated.',
    '🌾 FARM SETTINGS | Update failed: farmListCount must be at least 0 and at most 100.',
    '🌾 FARM SETTINGS | Reset to defaults.',
    '☕ LONG BREAK SETTINGS | Updated.',
  ]);
});

test('a shared workspace takes the whole section before this device saves it', async () => {
  const { shared, published } = createWorkspace();
  const { farm, village, villages, farmSwitches } = createScene({ shared });
  // Refused by the farm's own validation before the workspace is asked, which is why it is missing
  // from the published list.
  expect(await farm.update({ farmListCount: 'many' })).toMatchObject({ error: 'invalid-farmListCount' });
  expect(await farm.update({ farmListCount: 3 }, { reapply: true })).toMatchObject({
    success: true,
    sharedRevision: 4,
  });
  expect(await farm.reset()).toMatchObject({ success: true, sharedRevision: 4 });
  expect(await farmSwitches.toggleSendAllEnabledCommand()).toBe(true);
  // A village's own enabled flag concerns this device alone, so no revision comes back. A patch
  // with a military part, even an empty one, is published.
  expect(await village.updateVillageSettingsCommand('7', { enabled: false })).not.toHaveProperty('sharedRevision');
  expect(await village.updateVillageSettingsCommand(7, { military: {} })).toMatchObject({ sharedRevision: 4 });
  // Whole sections go out, not patches: farmListCount 3 comes with all the other defaults, and the
  // reset publishes the defaults themselves. The military entry holds the values from the
  // previewed village and not the empty patch, and the id 7, given as a number, is published as
  // text.
  expect(published).toEqual([
    { sectionKey: 'farm', nextValue: { ...FARM_SETTINGS_DEFAULTS, farmListCount: 3 }, reapply: true },
    { sectionKey: 'farm', nextValue: FARM_SETTINGS_DEFAULTS },
    { sectionKey: 'farm', nextValue: { ...FARM_SETTINGS_DEFAULTS, sendAllEnabled: true } },
    { sectionKey: 'military', nextValue: { villages: { 7: { enabled: true } } }, villageIds: ['7'] },
  ]);
  // Both village changes are saved here, the local one and the published one.
  expect(villages.updateVillageSettings).toHaveBeenCalledTimes(2);
});

test('what the workspace refuses is not saved here', async () => {
  const { shared } = createWorkspace('shared-settings-conflict');
  const { farm, farmSwitches } = createScene({ shared });
  expect(await farm.update({ farmListCount: 3 })).toMatchObject({ success: false, error: 'shared-settings-conflict' });
  // The switch answers false because the refused toggle changed nothing; a caller learns of the
  // refusal only from the value that stayed.
  expect(await farmSwitches.toggleSendAllEnabledCommand()).toBe(false);
  expect(await farmSwitches.setFarmingStrategyCommand('bounty')).toBe('roi');
  expect(readdirSync(folder)).toEqual([]);
});

test('the farm switches answer what is in force', async () => {
  const { farmSwitches, config } = createScene();
  expect(await farmSwitches.toggleSendAllEnabledCommand()).toBe(true);
  expect(await farmSwitches.setFarmingStrategyCommand(' Bounty ')).toBe('bounty');
  // An unknown strategy is not taken, and the answer is the one set just before.
  expect(await farmSwitches.setFarmingStrategyCommand('greed')).toBe('bounty');
  expect(config.farmingStrategy).toBe('bounty');
  // Two lines for three commands, as the unknown strategy logs nothing.
  expect(lines).toEqual(['🎛️ CONTROL | FARM SEND ALL ON (operator)', '🎯 Farming strategy changed to: bounty']);
});
