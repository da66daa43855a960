/*
 * Checks the store of raided targets against real files in a fresh temporary folder, with a clock
 * that the tests set by hand. Each call of `sent` builds a new store over the same folder, so
 * whatever one store leaves for the next has gone through the disk, as after a restart.
 */
import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { replaceFile } from '../../storage/replaceFile.ts';
import { createRecentlySentTargets, isTargetRecentlySent } from './recentlySentTargets.ts';

// Wraps the real function, so writes reach the disk until a test makes them fail.
vi.mock(import('../../storage/replaceFile.ts'), async (original) => ({
  replaceFile: vi.fn((await original()).replaceFile),
}));

const NOON = Date.parse('2026-01-05T12:00:00Z');
const MINUTE_MS = 60_000;
const SLOT = { listId: '7', targetId: '812' };

let folder: string;
let now: number;
beforeEach(() => {
  for (const method of ['log', 'warn'] as const) vi.spyOn(console, method).mockImplementation(() => {});
  folder = mkdtempSync(join(tmpdir(), 'farm-sent-'));
  now = NOON;
});
const sent = () => createRecentlySentTargets({ rootDir: () => folder, now: () => now });
const file = () => join(folder, 'recentlySentTargets.json');

test('a target is left alone for the cooldown that is set now, also after a restart', () => {
  sent().recordSentTargets([SLOT], { cooldownMinutes: 4 });
  now = NOON + 3 * MINUTE_MS;
  const registry = sent().loadAndCleanRegistry({ cooldownMinutes: 10 });
  // The end is worked out anew from the time of sending: sent at 12:00 under 4 minutes but loaded
  // under 10, the slot rests until 12:10. At that very moment it is free again.
  expect(isTargetRecentlySent(registry, SLOT, NOON + 10 * MINUTE_MS - 1)).toBe(true);
  expect(isTargetRecentlySent(registry, SLOT, NOON + 10 * MINUTE_MS)).toBe(false);
  expect(isTargetRecentlySent(registry, { ...SLOT, listId: '8' }, now)).toBe(false);
  now = NOON + 4 * MINUTE_MS;
  expect(sent().loadAndCleanRegistry({ cooldownMinutes: 4 }).size).toBe(0);
  expect(readFileSync(file(), 'utf8')).toBe('{}');
});

test('an entry of an older file holds its slot back in every list', () => {
  // The second entry is dropped because its time is not a finite number.
  writeFileSync(file(), JSON.stringify({ 'idx-3:812': { sentAt: NOON }, 'idx-3:5': { sentAt: 'noon' } }));
  const registry = sent().loadAndCleanRegistry({ cooldownMinutes: 4 });
  expect([...registry.keys()]).toEqual(['idx-3:812']);
  expect(isTargetRecentlySent(registry, SLOT, now)).toBe(true);
});

test('a broken file costs the memory and nothing else', () => {
  writeFileSync(file(), '[1');
  expect(sent().loadAndCleanRegistry({ cooldownMinutes: 4 }).size).toBe(0);
  sent().recordSentTargets([SLOT], { cooldownMinutes: 4 });
  expect(sent().loadAndCleanRegistry({ cooldownMinutes: 4 }).size).toBe(1);
});

test('on a full disk a target is left alone all the same', () => {
  vi.mocked(replaceFile).mockImplementation(() => {
    throw new Error('no space left');
  });
  onTestFinished(() => void vi.mocked(replaceFile).mockReset());
  // One store serves both calls here: nothing reached the disk, so a second one would find the
  // folder empty.
  const { recordSentTargets, loadAndCleanRegistry } = sent();
  recordSentTargets([SLOT], { cooldownMinutes: 4 });
  expect(loadAndCleanRegistry({ cooldownMinutes: 4 }).size).toBe(1);
});
