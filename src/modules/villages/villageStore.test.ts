/*
 * Runs the village store against real files. Each test gets a fresh store in its own temporary
 * folder, so nothing carries over between tests. Some tests put raw text where the store looks and
 * then load it; others save through the store and read back, watching the return value, the
 * warnings and the file on disk.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { buildSafeDefaultVillage } from './defaultVillage.ts';
import { ACCOUNT_FARM_SCHEDULE_ID, WORLD_NOT_SELECTED_CODE } from './villageStore.ts';
import { createTestStore, WORLD } from './villages.fixture.ts';

let store: ReturnType<typeof createTestStore>;
const warn = vi.spyOn(console, 'warn');
beforeEach(() => {
  store = createTestStore();
  // The reset drops the calls of the test before and also the silent implementation, so that is
  // set again after it.
  warn.mockReset().mockImplementation(() => {});
});

/**
 * Bypasses savePersistedVillages, so the file can hold text that the store would not write itself.
 */
function writeFile(text: string): string {
  const path = store.resolveVillagesFilePath();
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, text);
  return path;
}

test('of every village the first entry counts, with all it holds', () => {
  // The number 7 becomes '7', and ' 7 ' trims to the same id, so Copy is dropped as a duplicate.
  // The schedule id, the empty id, the missing id and null name no village, which leaves one
  // entry. Its enabled: true comes from the defaults, its note from the entry.
  const entries = [
    { id: 7, name: 'Oakford', barracksId: '19', note: 'by hand' },
    { id: ' 7 ', name: 'Copy' },
    { id: ACCOUNT_FARM_SCHEDULE_ID },
    { id: '' },
    { name: 'Nobody' },
    null,
  ];
  writeFile(JSON.stringify(entries));
  const villages = store.loadPersistedVillages();
  expect(villages).toHaveLength(1);
  expect(villages[0]).toMatchObject({ id: '7', name: 'Oakford', barracksId: '19', note: 'by hand', enabled: true });

  store.savePersistedVillages([...villages, buildSafeDefaultVillage(ACCOUNT_FARM_SCHEDULE_ID, 'Farm lists')]);
  expect(store.loadPersistedVillages()).toEqual(villages);
});

test.each([
  { text: '{"7":{}}', warning: 'Persisted file root is not an array; ignoring persisted village settings.' },
  { text: '[{"id":', warning: 'continuing with no persisted village settings.' },
])('$text is no village list, and stays as it is until the next save', ({ text, warning }) => {
  const path = writeFile(text);
  expect(store.loadPersistedVillages()).toEqual([]);
  expect(warn).toHaveBeenCalledWith(expect.stringContaining(warning));
  // Loading must not repair or empty the file; only the save that follows moves the old text
  // aside.
  expect(readFileSync(path, 'utf8')).toBe(text);
  store.savePersistedVillages([]);
  expect(readFileSync(`${path}.damaged`, 'utf8')).toBe(text);
});

test('equal content is written once, and each world and account has a file of its own', () => {
  const villages = [buildSafeDefaultVillage('7', 'Oakford')];
  expect(store.savePersistedVillages(villages)).toBe(true);
  expect(store.savePersistedVillages(villages)).toBe(false);
  expect(store.loadPersistedVillages({ serverUrl: WORLD })).toEqual(villages);
  // Another world means another folder. An accountKey adds a folder below the selected world, so
  // neither look finds the file just written.
  expect(store.loadPersistedVillages({ serverUrl: 'https://ts2.example.com' })).toEqual([]);
  expect(store.loadPersistedVillages({ accountKey: 'Ada' })).toEqual([]);
});

test('without a world nothing is read and nothing is written', () => {
  store.savePersistedVillages([buildSafeDefaultVillage('7', 'Oakford')]);
  // The fixture's getter reads this same object, so the assignment deselects the world for the
  // store too.
  store.world = null;
  expect(store.loadPersistedVillages()).toEqual([]);
  expect(() => store.savePersistedVillages([])).toThrow(expect.objectContaining({ code: WORLD_NOT_SELECTED_CODE }));
});
