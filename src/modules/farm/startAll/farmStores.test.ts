/*
 * Tests the two stores of farm data against real files in a temporary folder. One group covers the
 * switched-off targets: pruning, order, replacement, and the refusal of unreadable files and
 * foreign hosts. The last test covers the target index and its rule that a list must be read whole
 * to replace what is stored. Each test gets its own folder, so no state passes between them.
 */
import { mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { createDeactivatedTargets, type DeactivatedTarget } from './deactivatedTargets.ts';
import { createFarmListTargetIndex } from './farmListTargetIndex.ts';

const HOST = 'ts1.travian.com';

let folder: string;
// The folder is new for each test, and the silenced warning keeps expected failures out of the
// test output.
beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  folder = mkdtempSync(join(tmpdir(), 'farm-stores-'));
});
const fileOf = (store: string) => join(folder, store, `${HOST}.json`);

/**
 * A valid target in list 7, where a test overrides just the fields it is about.
 */
const target = (slotId: string, given: Partial<DeactivatedTarget> = {}): DeactivatedTarget => ({
  slotId,
  farmListId: '7',
  listName: 'Near',
  targetName: null,
  coordinates: { x: -12, y: 7 },
  reason: 'red',
  deactivatedAt: '2026-01-05T10:00:00.000Z',
  ...given,
});

test('forgets the targets that are active again or gone, and keeps those of lists it did not see whole', () => {
  const targets = createDeactivatedTargets(() => folder);
  for (const entry of [
    target('1'),
    target('2', { deactivatedAt: '2026-01-05T12:00:00.000Z' }),
    target('3'),
    target('4', { farmListId: '8' }),
  ]) {
    expect(targets.recordDeactivatedTarget(HOST, entry)).toEqual({ ok: true });
  }
  // Slot 3 has no row here and its list is not kept, so it counts as gone. Slot 4 has no row
  // either, but its list 8 is in the keep set.
  const observedRows = new Map([
    ['7:1', { active: false }],
    ['7:2', { active: true }],
  ]);
  expect(
    targets.reconcileDeactivatedTargets(HOST, { observedRows, keepFarmListIds: new Set(['8']) }).removed,
  ).toMatchObject([
    { slotId: '2', removedBecause: 'active-again' },
    { slotId: '3', removedBecause: 'row-missing' },
  ]);
  // Loads again from the file, which shows that the removal was saved and not just reported.
  expect(targets.loadDeactivatedTargets(HOST).entries.map(({ slotId }) => slotId)).toEqual(['1', '4']);
});

test('the newest comes first, and a target stands there once', () => {
  const targets = createDeactivatedTargets(() => folder);
  // Slot 1 is recorded at 10 and again at 13 o'clock. The second replaces the first, which puts it
  // ahead of slot 2 at 12 and slot 3 at 11.
  for (const [slotId, hour] of [
    ['1', 10],
    ['2', 12],
    ['3', 11],
    ['1', 13],
  ] as const) {
    targets.recordDeactivatedTarget(HOST, target(slotId, { deactivatedAt: `2026-01-05T${hour}:00:00.000Z` }));
  }
  expect(targets.loadDeactivatedTargets(HOST).entries.map(({ slotId }) => slotId)).toEqual(['1', '2', '3']);
});

test.each([
  { why: 'another world', change: { host: 'ts2.travian.com' } },
  { why: 'a wrong key', change: { entries: { '7:9': target('1') } } },
  { why: 'an entry that is none', change: { entries: { '7:1': { ...target('1'), reason: 'green' } } } },
])('a file with $why is unreadable whole, and never written over', ({ change }) => {
  // The spread comes last, so each case spoils one field of a file that is otherwise valid.
  const text = JSON.stringify({ version: 1, host: HOST, entries: {}, ...change });
  // The file is written by hand before the store has run, so its folder has to be made first.
  mkdirSync(join(folder, 'deactivated-targets'));
  writeFileSync(fileOf('deactivated-targets'), text);
  const targets = createDeactivatedTargets(() => folder);
  const unreadable = { ok: false, error: 'deactivated-registry-unreadable' };
  expect(targets.loadDeactivatedTargets(HOST)).toEqual({ ...unreadable, entries: [] });
  expect(targets.recordDeactivatedTarget(HOST, target('5'))).toEqual(unreadable);
  // Compares the raw text, so even a rewrite with the same meaning would fail.
  expect(readFileSync(fileOf('deactivated-targets'), 'utf8')).toBe(text);
});

test.each(['lobby.travian.com', 'www.travian.com', 'TS1.travian.com', 'ts1.example.com', '../ts1.travian.com'])(
  'names no file after %s',
  (host) => {
    const error = 'deactivated-registry-host-invalid';
    expect(createDeactivatedTargets(() => folder).recordDeactivatedTarget(host, target('1'))).toMatchObject({ error });
  },
);

test('only a list that was read whole replaces what was known of it', () => {
  const heard = vi.fn();
  const index = createFarmListTargetIndex({
    rootDir: () => folder,
    onFarmListTargetsRecorded: heard,
    now: () => Date.parse('2026-01-05T12:00:00Z'),
  });
  // Each place is the x of one row, or null for a row without coordinates. The total goes into the
  // status text, so 2 becomes "0/2".
  const list = (listId: string, total: number, places: (number | null)[]) => ({
    listId,
    statusText: `0/${total}`,
    startText: null,
    addTargetText: null,
    rows: places.map((x) => ({
      slotId: '1',
      targetName: 'T'.repeat(250),
      coordinates: x === null ? null : { x, y: 0 },
    })),
  });
  const record = (...lists: ReturnType<typeof list>[]) => index.recordFarmListTargets(HOST, { lists });

  expect(record(list('7', 2, [1, 2]), list('8', 1, [3]))).toEqual({ ok: true, updatedListIds: ['7', '8'] });
  // Three ways of not being whole: list 7 shows no rows, list 8 shows one of two, and list 9 has a
  // row without coordinates.
  expect(record(list('7', 2, []), list('8', 2, [4]), list('9', 2, [5, null]))).toEqual({
    ok: true,
    updatedListIds: [],
  });
  // The second call changed nothing, so it must not have told the listener.
  expect(heard).toHaveBeenCalledTimes(1);
  const { lists } = index.loadFarmListTargets(HOST);
  expect(Object.values(lists).map(({ rows }) => rows.map(({ x }) => x))).toEqual([[1, 2], [3]]);
  // The name of 250 letters was cut to the longest length that is stored.
  expect(lists['8']?.rows[0]?.targetName).toHaveLength(200);
});
