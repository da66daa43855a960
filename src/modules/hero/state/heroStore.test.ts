/*
 * Runs the store against real files, so the text on disk is tested along with the answers. The
 * cases cover the split into worlds, content that must be refused without being overwritten, the
 * limit on stored runs, and which of two snapshots stays. Each test opens its own store with
 * using, so its folder is deleted even when an expectation fails.
 */
import { readdirSync } from 'node:fs';
import { beforeEach, expect, test, vi } from 'vitest';
import { at, heroAt, MINUTE, NOON, openTestStore } from './hero.fixture.ts';
import type { OasisRun, RunOutcome } from './runRecords.ts';

const UNREADABLE = { ok: false, error: 'hero-state-unreadable' };
/**
 * Lacks lastStop, which discovery.json needs: as it stands it serves as a broken file, and the
 * cases that should be complete add the field.
 */
const DISCOVERY = { version: 1, tiles: {}, scans: {}, moves: { day: null, count: 0 }, clicks: { day: null, count: 0 } };
const DECISION = { version: 1, lastDecision: null, lastStop: null } as const;

const run = (id: string, outcome: RunOutcome): OasisRun => {
  return { id, outcome, verdict: 'would-send', decidedAt: at(0), sentAt: null, mapId: 1, x: 0, y: 0 };
};
const runs = (count: number, outcome: RunOutcome) =>
  Array.from({ length: count }, (_, n) => run(`${outcome}${n}`, outcome));

beforeEach(() => void vi.spyOn(console, 'warn').mockImplementation(() => {}));

test('each world has files of its own, which come with their first write', () => {
  using files = openTestStore();
  const { store, selected } = files;
  expect(store.readDiscovery()).toMatchObject({ state: { ...DISCOVERY, world: { mapIdProven: false } } });
  expect(store.readHeroSnapshot()).toEqual({ ok: true, hero: null, notice: 'hero-snapshot-none-stored' });
  // Reading alone must not create even the folder of the world.
  expect(readdirSync(files.root)).toEqual([]);

  store.appendRun(run('a', 'sent'));
  selected.url = 'https://ts2.example.com/';
  // The same store now answers for the second world, where nothing was appended.
  expect(store.readRuns()).toMatchObject({ state: { runs: [] } });
  selected.url = null;
  expect(store.appendRun(run('b', 'sent'))).toEqual({ ok: false, error: 'hero-state-world-not-selected' });
});

// An empty file, JSON that was cut off, another version, and runs that are no array. If one of
// them were taken for an empty list, the next append would wipe out what was stored.
test.each(['', '{"version":1,"runs":[', '{"version":2,"runs":[]}', '{"version":1,"runs":{}}'])(
  'runs stored as "%s" are not taken for none, and stay as they are',
  (text) => {
    using files = openTestStore();
    files.put('runs.json', text);
    expect(files.store.readRuns()).toEqual(UNREADABLE);
    expect(files.store.appendRun(run('a', 'sent'))).toEqual(UNREADABLE);
    expect(files.textOf('runs.json')).toBe(text);
  },
);

test.each([
  ['readDiscovery', 'discovery.json', { ...DISCOVERY, lastStop: null }, true],
  ['readDiscovery', 'discovery.json', DISCOVERY, false],
  ['readDiscovery', 'discovery.json', { ...DISCOVERY, lastStop: null, methodB: null }, false],
  ['readDiscovery', 'discovery.json', { ...DISCOVERY, lastStop: null, moves: { day: null, count: -1 } }, false],
  ['readDecision', 'decision.json', { ...DECISION, pendingSend: null, newer: 1 }, true],
  ['readDecision', 'decision.json', { ...DECISION, simulatorRuns: [1] }, false],
  ['readAdventures', 'adventures.json', { version: 1, lastRead: {}, lastAttempt: null }, false],
  ['readHeroSnapshot', 'attributes.json', { version: 1, hero: heroAt(0), newer: 1 }, false],
  ['readHeroSnapshot', 'attributes.json', { version: 1, hero: heroAt(0, { healthPercent: 101 }) }, false],
  [
    'readHeroSnapshot',
    'attributes.json',
    { version: 1, hero: heroAt(0, { observedAt: '2026-03-05T12:00:00Z' }) },
    false,
  ],
] as const)('%s of %s with %j: %s', (read, fileName, content, ok) => {
  using files = openTestStore();
  files.put(fileName, content);
  expect(files.store[read]().ok).toBe(ok);
});

// Appending 'ahead' makes 210 runs that never began, so dry-run0 to dry-run9 go. Replacing it by
// the aborted 'came' makes 201, and dry-run10 goes too. What is left is 50 sent, 139 dry runs, 60
// refused and 'came', together 250; readRuns leaves out the null.
test('only journeys that never began make room, and a run stored ahead is replaced', () => {
  using files = openTestStore();
  files.put('runs.json', {
    version: 1,
    runs: [null, ...runs(50, 'sent'), ...runs(150, 'dry-run'), ...runs(60, 'refused')],
  });
  files.store.appendRun(run('ahead', 'sent'));
  files.store.replaceRun('ahead', run('came', 'aborted'));
  const read = files.store.readRuns();
  const ids = read.ok ? read.state.runs.map(({ id }) => id) : [];
  expect([ids.length, ids[49], ids[50], ids.at(-2), ids.at(-1)]).toEqual([
    250,
    'sent49',
    'dry-run11',
    'refused59',
    'came',
  ]);
});

// The clock stands at 12:01 and the second snapshot is from 11:50. A stored one from 11:55 is
// newer and stays, one from 11:50 is no newer and gives way, and one from 22:00 gives way because
// that time has not come yet.
test.each([
  { stored: -5, error: 'hero-snapshot-older-than-stored', why: 'a newer one stays' },
  { stored: -10, error: undefined, why: 'one as old is replaced' },
  { stored: 600, error: undefined, why: 'one from the future holds nothing up' },
])('saving a snapshot: $why', ({ stored, error }) => {
  using files = openTestStore(() => NOON + MINUTE);
  files.store.saveHeroSnapshot(heroAt(stored));
  // toEqual passes over keys that are undefined, so an answer without any error matches too.
  expect(files.store.saveHeroSnapshot(heroAt(-10, { healthPercent: 5 }))).toEqual({ ok: !error, error });
  expect(files.store.readHeroSnapshot().hero?.healthPercent).toBe(error ? 90 : 5);
});
