import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { createStoragePersistencePolicy } from '../storage/persistencePolicy.ts';
import { createSelectedWorldStore } from './selectedWorld.ts';

const WORLD = { wuid: 'w-1', name: 'One', avatarName: 'Ada', gameWorldUrl: 'https://ts1.x', workspaceId: null };

let folder: string;
let file: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'selected-world-'));
  file = join(folder, 'selectedWorld.json');
});

function storeWith(status: string) {
  const persistence = createStoragePersistencePolicy(() => ({ evaluated: true, skipped: false, status }));
  return createSelectedWorldStore({ folder: () => folder, persistence });
}

test.each([
  { stored: 'https://ts1.x', url: 'https://ts1.x' },
  { stored: ' https://TS1.x/ ', url: 'https://ts1.x' },
  { stored: 'http://ts1.x', url: null },
  { stored: 'https://ada:secret@ts1.x', url: null },
  { stored: 'https://ts1.x/dorf1.php', url: null },
  { stored: 'https://ts1.x/?ticket=1', url: null },
  { stored: 'ts1.x', url: null },
  { stored: 7, url: null },
])('the stored address $stored leads to $url', ({ stored, url }) => {
  writeFileSync(file, JSON.stringify({ ...WORLD, gameWorldUrl: stored }));
  expect(storeWith('ready').getSelectedGameWorldUrl()).toBe(url);
});

test('keeps a world, and says so when it cannot', () => {
  const store = storeWith('ready');
  expect(store.getSelectedWorld().wuid).toBeNull();
  expect(store.saveSelectedWorld(WORLD)).toEqual({ success: true, selectedWorld: WORLD });
  expect(storeWith('ready').getSelectedWorld()).toEqual(WORLD);

  const other = { ...WORLD, wuid: 'w-2' };
  const reason = 'storage-persistence-blocked-storage-invalid';
  expect(storeWith('storage-invalid').saveSelectedWorld(other)).toMatchObject({ success: false, reason });
  expect(store.getSelectedWorld()).toEqual(WORLD);
});

test('reports a file it cannot use once, and then has no world', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(console, 'error').mockImplementation(() => {});
  mkdirSync(file);
  const store = storeWith('ready');
  expect([store.getSelectedGameWorldUrl(), store.getSelectedWorldHost()]).toEqual([null, null]);
  expect(warn).toHaveBeenCalledTimes(1);
  expect(store.saveSelectedWorld(WORLD)).toMatchObject({ success: false, reason: 'selected-world-not-saved' });
});
