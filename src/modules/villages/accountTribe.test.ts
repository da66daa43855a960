/*
 * Tests the store of account tribes against real files in temporary folders, and the recorder that
 * feeds it from live status. They pin down which source may replace another, how doubt lowers a
 * stored source, how worlds are kept apart, and that a file which can't be read stays as it was.
 * The last test counts calls and checks log lines to show when the recorder saves.
 */
import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { type AccountTribeStore, createAccountTribeStore } from './accountTribe.ts';
import { createObservedTribeRecorder } from './observedTribe.ts';

const WORLD = 'https://ts1.example.com';

let tribes: AccountTribeStore;
// A new folder for each test, so no tribe saved by one can outrank what the next one records.
beforeEach(() => {
  const folder = mkdtempSync(join(tmpdir(), 'tribes-'));
  tribes = createAccountTribeStore({ folder: () => folder, getSelectedGameWorldUrl: () => WORLD });
});

// Each row records `first`, then `next`. A weaker source can't change the tribe, and the same
// tribe from a weaker source writes nothing. A stronger source always writes, and an equal one
// does when it names another tribe.
test.each([
  { first: [3, 'units'], next: [1, 'live-status'], reason: 'account-tribe-outranked', kept: [3, 'units'] },
  { first: [3, 'units'], next: [3, 'live-status'], reason: 'account-tribe-unchanged', kept: [3, 'units'] },
  { first: [3, 'live-status'], next: [1, 'units'], reason: null, kept: [1, 'units'] },
  { first: [3, 'live-status'], next: [3, 'units'], reason: null, kept: [3, 'units'] },
  { first: [3, 'units'], next: [1, 'units'], reason: null, kept: [1, 'units'] },
] as const)('$next after $first leaves $kept', ({ first, next, reason, kept }) => {
  tribes.recordAccountTribe(first[0], { source: first[1] });
  // "some day" is no date, yet the tribe is still recorded: a bad time must not stop a good
  // observation.
  const result = tribes.recordAccountTribe(next[0], { source: next[1], observedAt: 'some day' });
  expect(result).toMatchObject({ ok: true, written: reason === null, reason });
  expect(tribes.readAccountTribe()).toEqual({ ok: true, tribeId: kept[0], source: kept[1], reason: null });
});

test('once a world is chosen anew, whoever sees another tribe is believed', () => {
  const folder = mkdtempSync(join(tmpdir(), 'tribes-'));
  let selected: string | null = WORLD;
  const store = createAccountTribeStore({ folder: () => folder, getSelectedGameWorldUrl: () => selected });
  store.recordAccountTribe(3, { source: 'units' });
  // With no world selected, the doubt must not touch the entry of `WORLD`. The next line proves
  // it: live status, with the world given by name, still loses to units.
  selected = null;
  store.doubtAccountTribe();
  expect(store.recordAccountTribe(1, { source: 'live-status', serverUrl: WORLD }).written).toBe(false);
  selected = WORLD;
  store.doubtAccountTribe();
  // Doubt takes away the source, not the tribe, so 3 is still read until something new is
  // recorded.
  expect(store.readAccountTribe().tribeId).toBe(3);
  expect(store.recordAccountTribe(1, { source: 'live-status' }).written).toBe(true);
});

test('each world has its own tribe, and one may be named', () => {
  const observedAt = '2026-05-04T10:00:00.000Z';
  tribes.recordAccountTribe(3, { source: 'units', observedAt });
  // Names another world than the selected one; both entries must end up in the one file, and the
  // unreadable time as null.
  tribes.recordAccountTribe(6, { source: 'units', serverUrl: 'https://ts2.example.com', observedAt: 'some day' });
  expect(JSON.parse(readFileSync(tribes.resolveAccountTribeFilePath(), 'utf8'))).toEqual({
    version: 1,
    worlds: {
      'ts1.example.com': { tribeId: 3, source: 'units', observedAt },
      'ts2.example.com': { tribeId: 6, source: 'units', observedAt: null },
    },
  });
  expect(tribes.readAccountTribe({ serverUrl: 'https://ts3.example.com' }).reason).toBe('account-tribe-unknown');
  // An explicit null does not fall back to the selected world, because a default value replaces
  // only undefined.
  expect(tribes.readAccountTribe({ serverUrl: null }).reason).toBe('account-tribe-world-not-selected');
  // Tribe ids begin at 1, so 0 is refused before the file is touched.
  expect(tribes.recordAccountTribe(0, { source: 'units' }).reason).toBe('account-tribe-unknown');
});

// Three ways to be unreadable: another version, `worlds` as a list instead of a record, and JSON
// that is cut off.
test.each(['{"version":2,"worlds":{}}', '{"version":1,"worlds":[]}', '{"ver'])('%s is never written over', (text) => {
  const path = tribes.resolveAccountTribeFilePath();
  writeFileSync(path, text);
  expect(tribes.readAccountTribe()).toMatchObject({ ok: false, reason: 'account-tribe-unreadable' });
  expect(tribes.recordAccountTribe(3, { source: 'units' }).reason).toBe('account-tribe-unreadable');
  // Compares the raw text, so even saving the same content in another layout would fail.
  expect(readFileSync(path, 'utf8')).toBe(text);
});

test('live status saves what it sees once, and tries again after a failure', () => {
  const log = vi.spyOn(console, 'log').mockImplementation(() => {});
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  // Only the first call throws; later ones reach the real store, so the second attempt truly
  // saves.
  const recordAccountTribe = vi.fn(tribes.recordAccountTribe).mockImplementationOnce(() => {
    throw new Error('disk full');
  });
  const { persistObservedAccountTribe: persist } = createObservedTribeRecorder({
    tribes: { ...tribes, recordAccountTribe },
    getSelectedGameWorldUrl: () => WORLD,
  });
  const seen = { observedAt: '2026-05-04T10:00:00.000Z', account: { tribe: { id: 3 } } };
  // The first pass fails, the second saves, and the third has nothing new to save. With the null
  // tribe after them, which is not recorded, that makes two calls.
  for (const _ of [1, 2, 3]) persist(seen);
  persist({ ...seen, account: { tribe: null } });
  expect(recordAccountTribe).toHaveBeenCalledTimes(2);
  expect(warn).toHaveBeenCalledWith('📊 LIVE STATUS | Account tribe could not be saved: disk full');
  expect(log).toHaveBeenCalledWith('📊 LIVE STATUS | Account tribe 3 saved for this game world.');

  // Goes straight to the store and not through the mock, so the recorder doesn't know of it. Its
  // next tribe, 6, then meets a stored one from the stronger source.
  tribes.recordAccountTribe(1, { source: 'units' });
  persist({ ...seen, account: { tribe: { id: 6 } } });
  expect(log).toHaveBeenLastCalledWith('📊 LIVE STATUS | Account tribe 6 not saved: tribe 1 from units is kept.');
});
