import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { createInspectionMode } from '../src/application/inspectionMode.ts';
import { createRuntimeState } from '../src/application/runtimeState.ts';
import { composeVillages } from '../src/composition/villages.ts';
import type { VillageRecord } from '../src/config/village.ts';
import { createLongBreaks } from '../src/core/longBreaks.ts';
import { initializeRuntimeStorage } from '../src/modules/storage/runtimeStorage.ts';
import type { StatePatch } from '../world/switches.ts';
import type { PracticeSetting } from './practiceGame.fixture.ts';
import { usePracticeGames } from './practiceRoads.fixture.ts';

const OAKFORD = '20001';
const MILLBROOK = '20002';
const STONEHILL = '20003';

/** What a page may show for a moment, by the reason why its village list is not believed. */
const DOUBTFUL: Readonly<Record<string, StatePatch['frame']>> = {
  'sitter-session': { account: 'sitter' },
  'own-account-not-proven': { villageData: 'missing' },
  'sidebar-empty': { villageList: 'late' },
  'active-marker-missing': { activeVillage: 'unmarked' },
  'village-count-mismatch': { villageCounter: 'wrong' },
};

const play = usePracticeGames();

beforeAll(() => void initializeRuntimeStorage({ skip: true }));
afterEach(() => void vi.unstubAllEnvs());

/** A run of the bot that has its first village list, with the villages composed as in the program. */
async function beginRun(setting?: PracticeSetting) {
  const game = await play(setting);
  const { config, folder, navigation, page, selectedWorldStore, tab, world } = game;
  vi.stubEnv('QUELMAR_VILLAGES_ROOT', folder);
  vi.stubEnv('QUELMAR_SETTINGS_ROOT', folder);
  config.villages = [];
  const runtimeState = createRuntimeState();
  const inspectionMode = createInspectionMode();
  const { villageSync, villageSettings, villageReconciler, liveStatus } = composeVillages({
    ...{ config, runtimeState, inspectionMode, navigation },
    isBotRunning: () => runtimeState.getLifecycleState() === 'running',
    longBreaks: createLongBreaks({ config }),
    getSelectedGameWorldUrl: selectedWorldStore.getSelectedGameWorldUrl,
    browser: { getTravianPage: () => page },
  });
  runtimeState.moveTo('starting');
  runtimeState.moveTo('running');
  const synced = await villageSync.syncVillagesFromSidebar(page);
  runtimeState.markVillagesReady();

  const { villages } = world.state();
  return {
    ...{ game, config, inspectionMode, synced, villageSettings, villages },
    stored: (): VillageRecord[] =>
      JSON.parse(readFileSync(join(folder, new URL(world.worldUrl).hostname, 'villages.json'), 'utf8')),
    lose: (id: string) =>
      villages.splice(
        villages.findIndex((village) => String(village.id) === id),
        1,
      ),
    /** The next look of live status at the page, and what it made of the village list. */
    async look() {
      await tab.goto(`${world.worldUrl}/dorf1.php`);
      await liveStatus.refresh();
      const outcome = villageReconciler.getLastOutcome();
      return outcome?.applied ? 'applied' : outcome?.reason;
    },
    [Symbol.asyncDispose]: game[Symbol.asyncDispose],
  };
}

const namesOf = (villages: readonly VillageRecord[]) => villages.map(({ name }) => name);

test('the village list follows the game: founded, renamed, lost', async () => {
  await using run = await beginRun();
  const { config, villages, villageSettings, stored, look, lose } = run;
  expect(run.synced).toEqual({ synced: true });
  expect(config.villages).toMatchObject([
    { id: OAKFORD, name: 'Oakford', isCapital: true, enabled: true },
    { id: MILLBROOK, name: 'Millbrook', isCapital: false },
    { id: STONEHILL, name: 'Stonehill', isCapital: false },
  ]);
  villageSettings.updateVillageSettings(MILLBROOK, { maxFieldLevel: 14 });

  const [oakford, millbrook] = villages;
  if (!oakford || !millbrook) throw new Error('The world has no villages');
  villages.push({ ...structuredClone(oakford), id: 20_004, name: 'Ferndale', x: 31, y: -7, capital: false });
  millbrook.name = 'Ashford';
  expect(await look()).toBe('applied');
  expect(config.villages).toHaveLength(4);
  expect(config.villages[1]).toMatchObject({ id: MILLBROOK, name: 'Ashford', maxFieldLevel: 14 });
  expect(config.villages[3]).toMatchObject({ id: '20004', name: 'Ferndale', x: 31, y: -7, isCapital: false });
  expect(namesOf(stored())).toEqual(['Oakford', 'Ashford', 'Stonehill', 'Ferndale']);

  lose(STONEHILL);
  expect(await look()).toBe('applied');
  expect(namesOf(config.villages)).toEqual(['Oakford', 'Ashford', 'Ferndale']);
  expect(namesOf(stored())).toEqual(['Oakford', 'Ashford', 'Ferndale']);
  expect(stored()[1]?.maxFieldLevel).toBe(14);
});

test('a doubtful look costs no village and no setting', async () => {
  await using run = await beginRun();
  const { config, game, stored, look, lose } = run;
  const before = structuredClone({ listed: config.villages, stored: stored() });
  lose(MILLBROOK);
  for (const [reason, frame] of Object.entries(DOUBTFUL)) {
    game.world.switches.set({ frame }, { pages: 1 });
    expect(await look()).toBe(reason);
    expect({ listed: config.villages, stored: stored() }).toEqual(before);
  }
  expect(await look()).toBe('applied');
  expect(namesOf(stored())).toEqual(['Oakford', 'Stonehill']);
});

test('a run that begins in a sitter’s login plays no village of the other account', async () => {
  await using run = await beginRun({ states: { frame: { account: 'sitter' } }, address: '/dorf1.php' });
  expect(run.synced).toEqual({ synced: false, reason: 'sitter-session' });
  expect(run.config.villages).toEqual([]);
  expect(await run.look()).toBe('sitter-session');
  expect(run.config.villages).toEqual([]);
});

test('while the owner only inspects, a lost village is hidden and keeps its settings until he is done', async () => {
  await using run = await beginRun();
  const { config, inspectionMode, stored, look, lose } = run;
  inspectionMode.activate({ reason: 'operator-request' });
  lose(MILLBROOK);
  await look();
  expect(config.villages.at(-1)).toMatchObject({ id: MILLBROOK, enabled: false, availableInSidebar: false });
  expect(stored()).toHaveLength(3);
  inspectionMode.deactivate();
  await look();
  expect(config.villages).toHaveLength(2);
  expect(stored()).toHaveLength(2);
});
