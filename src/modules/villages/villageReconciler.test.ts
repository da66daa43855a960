/*
 * Drives a reconciler through sidebar reads and compares what it leaves behind: the list of the
 * running config, the list in the store, and the log lines. The removal logic is the real one over
 * a single fake step, so a test can make that step refuse. Much rests on repeating a read, since
 * the reconciler remembers earlier reads and what it has logged. Every test starts from two known
 * villages, in the config and in the store alike.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { VillageRecord } from '../../config/village.ts';
import { buildSafeDefaultVillage } from './defaultVillage.ts';
import type { VillageListObservation } from './sidebarSet.ts';
import { createVillageDataRemoval, type VillageRemovalStep } from './villageDataRemoval.ts';
import { createVillageReconciler, type VillageReconciler } from './villageReconciler.ts';
import { createTestStore, sidebarOf } from './villages.fixture.ts';

/**
 * The coordinates follow the pattern of the sidebar reads, where village 3 comes at 3, -3, so a
 * read does not move these two. The extra field on each record shows whether stored settings
 * survive.
 */
const OAKFORD = { ...buildSafeDefaultVillage('1', 'Oakford'), x: 1, y: -1, farmListCount: 3 };
const MILLBROOK = { ...buildSafeDefaultVillage('2', 'Millbrook'), x: 2, y: -2, maxFieldLevel: 12 };
const BOTH = { 1: 'Oakford', 2: 'Millbrook' };
/** The game's own village list can't be read: the counter alone proves the sidebar. */
const COUNTED = { accountVillageIds: null };

let store: ReturnType<typeof createTestStore>;
let config: { villages: VillageRecord[] };
let step: { store: string; inspect: ReturnType<typeof vi.fn>; drop: ReturnType<typeof vi.fn> };
let reconciler: VillageReconciler;
let isForgettingAllowed: boolean;
/**
 * This mock and `lines` are created once for the whole run, so beforeEach has to empty them.
 */
const onListChanged = vi.fn();
const lines: string[] = [];

beforeEach(() => {
  lines.length = 0;
  onListChanged.mockReset();
  // Both levels go into one array, which keeps their order relative to each other.
  for (const method of ['log', 'warn'] as const) {
    vi.spyOn(console, method).mockImplementation((line: string) => void lines.push(line));
  }
  store = createTestStore();
  store.savePersistedVillages([OAKFORD, MILLBROOK]);
  // The run gets copies with the sidebar flag set; the stored records carry no such flag, and the
  // tests expect it to stay out of the store.
  config = { villages: [OAKFORD, MILLBROOK].map((village) => ({ ...village, availableInSidebar: true })) };
  step = { store: 'market', inspect: vi.fn(() => ({ ok: true })), drop: vi.fn(() => ({ ok: true })) };
  isForgettingAllowed = true;
  const { forgetVillageData } = createVillageDataRemoval({ getSteps: () => [step as VillageRemovalStep] });
  reconciler = createVillageReconciler({
    config,
    store,
    isReady: () => true,
    forgetVillageData,
    // Read at the time of the call, so a test can change the permission halfway.
    canForgetVillages: () => isForgettingAllowed,
    onListChanged,
  });
});

const stored = () => store.loadPersistedVillages();

test('a village that was founded joins with safe defaults', () => {
  // Keys that look like integers are enumerated in ascending order, so village 3 comes third
  // although it is written first.
  const { changes } = reconciler.observe(sidebarOf({ 3: 'Stonehill', ...BOTH }));
  expect(changes?.added).toEqual([{ id: '3', name: 'Stonehill' }]);
  const stonehill = { ...buildSafeDefaultVillage('3', 'Stonehill'), x: 3, y: -3 };
  expect(config.villages[2]).toEqual({ ...stonehill, availableInSidebar: true });
  expect(stored()).toEqual([OAKFORD, MILLBROOK, stonehill]);
  expect(onListChanged).toHaveBeenCalledOnce();
  expect(lines).toEqual(['🆕 VILLAGES | Added mid-run: Stonehill (3)']);
});

test('a new name changes nothing but the name', () => {
  // A null name stands for a row whose name was not read: Millbrook keeps the name it had and no
  // rename is logged.
  reconciler.observe(sidebarOf({ 1: 'Ashford', 2: null }));
  expect(stored()).toEqual([{ ...OAKFORD, name: 'Ashford' }, MILLBROOK]);
  expect(lines).toEqual(['✏️ VILLAGES | Renamed mid-run: Oakford → Ashford (1)']);
});

test('a village out of sight is hidden, and comes back with its stored settings', () => {
  // Without the game's own list, absence from the sidebar is no proof that the village is gone, so
  // it is only hidden.
  reconciler.observe(sidebarOf({ 1: 'Oakford' }, COUNTED));
  expect(config.villages[1]).toMatchObject({ id: '2', enabled: false, availableInSidebar: false });
  expect(stored()).toEqual([OAKFORD, MILLBROOK]);
  expect(step.drop).not.toHaveBeenCalled();

  reconciler.observe(sidebarOf(BOTH));
  // Hiding set `enabled` to false on the run's record, so the returning village is built from its
  // stored record instead.
  expect(config.villages[1]).toEqual({ ...MILLBROOK, availableInSidebar: true });
  expect(lines).toEqual([
    '⚠️ VILLAGES | Missing from sidebar mid-run: Millbrook (2); its settings are kept.',
    '🏘️ VILLAGES | Back in the sidebar: Millbrook (2)',
  ]);
});

test('a village that the game itself no longer lists goes with all its data', () => {
  const { changes } = reconciler.observe(sidebarOf({ 1: 'Oakford' }));
  expect(changes?.removed).toEqual([{ id: '2', name: 'Millbrook' }]);
  expect(config.villages.map(({ id }) => id)).toEqual(['1']);
  expect(stored()).toEqual([OAKFORD]);
  // The removal is given the world of the store along with the id, as village ids alone do not
  // name a world.
  expect(step.drop).toHaveBeenCalledWith(expect.objectContaining({ villageId: '2', worldUrl: store.world }));
});

// One case withholds permission, the other has the store refuse a single inspect; in both nothing
// may be dropped.
test.each([
  { why: 'deletion is not allowed', reason: 'removal-not-allowed', arrange: () => (isForgettingAllowed = false) },
  {
    why: 'a store can not be read',
    reason: 'market: market-settings-unreadable',
    arrange: () => step.inspect.mockReturnValueOnce({ ok: false, reason: 'market-settings-unreadable' }),
  },
])('a lost village stays hidden while $why, and the same read tries again', ({ reason, arrange }) => {
  arrange();
  reconciler.observe(sidebarOf({ 1: 'Oakford' }));
  expect(config.villages[1]).toMatchObject({ id: '2', availableInSidebar: false });
  expect(stored()).toEqual([OAKFORD, MILLBROOK]);
  expect(step.drop).not.toHaveBeenCalled();
  const kept = `⚠️ VILLAGES | village not removed: Millbrook (2) (${reason}); hidden until its data can be dropped.`;
  // Just one line: a village reported as not removed is not also reported as missing.
  expect(lines).toEqual([kept]);

  // Needed for the first case only; in the second the one refusal is used up. An identical read
  // must still do work here, because a removal is pending.
  isForgettingAllowed = true;
  reconciler.observe(sidebarOf({ 1: 'Oakford' }));
  expect(stored()).toEqual([OAKFORD]);
  expect(lines).toEqual([kept, '🗑️ VILLAGES | village removed: Millbrook (2)']);
});

// Each row spoils a read that would otherwise remove village 2, so the refusal comes from the
// overridden part. A count of 2 disagrees with the single row, for example, and the unreadable
// count also needs COUNTED, or the account's list could still vouch for the sidebar.
test.each<{ reason: string; read: Partial<VillageListObservation> }>([
  { reason: 'sidebar-empty', read: { sidebarVillages: [] } },
  { reason: 'active-marker-missing', read: { activeVillageId: null } },
  { reason: 'sitter-session', read: { accountIsSitter: true } },
  { reason: 'own-account-not-proven', read: { accountIsSitter: null } },
  { reason: 'village-count-unreadable', read: { sidebarVillageSlots: { current: null, max: null }, ...COUNTED } },
  { reason: 'village-count-mismatch', read: { sidebarVillageSlots: { current: 2, max: 5 } } },
  { reason: 'village-list-mismatch', read: { accountVillageIds: ['1', '2'] } },
  { reason: 'page-host-unknown', read: { pageHost: null } },
  { reason: 'world-mismatch', read: { pageHost: 'ts2.example.com' } },
])('a read that is refused ($reason) changes nothing', ({ reason, read }) => {
  // A deep copy, so that a change made inside the existing records would show too.
  const before = structuredClone(config.villages);
  const doubtful = sidebarOf({ 1: 'Oakford' }, read);
  expect(reconciler.observe(doubtful)).toEqual({ applied: false, changed: false, reason });
  expect(config.villages).toEqual(before);
  expect(stored()).toEqual([OAKFORD, MILLBROOK]);

  reconciler.observe(doubtful);
  // An empty sidebar is refused like the others but leaves no line.
  const isLogged = reason !== 'sidebar-empty';
  expect(lines).toHaveLength(isLogged ? 1 : 0);
  // The same refusal twice in a row gives one line. A good read in between clears that memory, so
  // the next refusal is logged again and the count goes to 2.
  reconciler.observe(sidebarOf(BOTH));
  reconciler.observe(doubtful);
  expect(lines).toHaveLength(isLogged ? 2 : 0);
});

test('a refusal tells what was seen', () => {
  // The lists disagree as well, since 9 is not in the sidebar, but the sitter session is the
  // reason reported. The evidence still shows both.
  reconciler.observe(sidebarOf({ 1: 'Oakford' }, { accountIsSitter: true, accountVillageIds: ['1', '9'] }));
  expect(lines).toEqual([
    '🏘️ VILLAGES | Live sidebar not used for the village list (sitter-session) | rows: 1 | Villages 1/5 | ' +
      'VillageBoxes: 2 | sidebar-only: none | VillageBoxes-only: 9 | page host: ts1.example.com | ' +
      'world host: ts1.example.com | sitter: true.',
  ]);
});

test('the capital that a check marked for this run is kept, and only there', () => {
  // Only the run's records get the mark; the stored ones still say false.
  config.villages = config.villages.map((village) => ({ ...village, isCapital: village.id === '2' }));
  reconciler.observe(sidebarOf({ ...BOTH, 3: 'Stonehill' }));
  expect(config.villages.map(({ isCapital }) => isCapital)).toEqual([false, true, false]);
  // The merge builds the stored list from the stored records, so the mark does not leak into the
  // file.
  expect(stored().map(({ isCapital }) => isCapital)).toEqual([false, false, false]);
});

test('an unchanged read does not touch the file', () => {
  // The first read settles the list. The spy is set after it, so it sees only what the repeated
  // read does.
  reconciler.observe(sidebarOf(BOTH));
  const load = vi.spyOn(store, 'loadPersistedVillages');
  expect(reconciler.observe(sidebarOf(BOTH))).toEqual({ applied: true, changed: false, reason: null });
  expect(load).not.toHaveBeenCalled();
});

test('a list that can not be saved is not taken over, and the next read tries again', () => {
  const save = vi.spyOn(store, 'savePersistedVillages').mockImplementation(() => {
    throw Object.assign(new Error('no space left'), { code: 'ENOSPC' });
  });
  const read = sidebarOf({ ...BOTH, 3: 'Stonehill' });
  // The same failure twice gives one log line, yet the save is tried both times: a failed read
  // does not count as handled.
  for (const _ of [1, 2]) expect(reconciler.observe(read).reason).toBe('persist-failed');
  expect(config.villages).toHaveLength(2);
  expect(lines).toEqual(['⚠️ VILLAGES | Live village list not saved (ENOSPC); the in-memory list is unchanged.']);
  save.mockRestore();
  // No new read is passed in: the reconciler still holds the last one and applies it once saving
  // works again.
  expect(reconciler.reconcileLatest().applied).toBe(true);
  expect(config.villages).toHaveLength(3);
});

test('before the run has its first list nothing is compared', () => {
  // A second reconciler on the same config and store, differing in that it is not ready. The read
  // lacks village 2, so a comparison would have found something to do.
  const early = createVillageReconciler({
    config,
    store,
    isReady: () => false,
    forgetVillageData: vi.fn(),
    canForgetVillages: () => true,
    onListChanged,
  });
  expect(early.observe(sidebarOf({ 1: 'Oakford' })).reason).toBe('villages-not-ready');
  // The refusal is kept as the last outcome even though nothing is logged.
  expect(early.getLastOutcome()).toEqual({ applied: false, changed: false, reason: 'villages-not-ready' });
  expect(lines).toEqual([]);
});
