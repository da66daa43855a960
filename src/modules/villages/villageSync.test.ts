/*
 * Runs the village sync with a real store and a real page lock, while the sidebar read, the
 * capital lookup and the callbacks are mocks. By default Millbrook is stored as the capital, the
 * sidebar shows Oakford and Millbrook, and the lookup names Oakford. Tests change a part of this
 * and then compare the run's list in config with what the store gives back.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { VillageRecord } from '../../config/village.ts';
import { createPageLock } from '../../core/pageLock.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { buildSafeDefaultVillage } from './defaultVillage.ts';
import { createVillageSync, type VillageSync } from './villageSync.ts';
import { createTestStore, sidebarOf } from './villages.fixture.ts';

const PAGE = {} as GamePage;
/**
 * Level 12 differs from the 10 that a newly seen village gets, so a test can tell kept settings
 * from defaults.
 */
const MILLBROOK = { ...buildSafeDefaultVillage('2', 'Millbrook'), maxFieldLevel: 12, isCapital: true };

let store: ReturnType<typeof createTestStore>;
let config: { villages: VillageRecord[] };
let sync: VillageSync;
const readSidebar = vi.fn();
const discoverCapital = vi.fn();
const reset = vi.fn();
const onNewRound = vi.fn();

beforeEach(() => {
  for (const method of ['log', 'warn'] as const) vi.spyOn(console, method).mockImplementation(() => {});
  store = createTestStore();
  store.savePersistedVillages([MILLBROOK]);
  // The sync puts a new array into config.villages, so tests must read the list through config and
  // not hold on to the array.
  config = { villages: [] };
  readSidebar.mockReset().mockResolvedValue(sidebarOf({ 1: 'Oakford', 2: 'Millbrook' }));
  discoverCapital.mockReset().mockResolvedValue({ success: true, capitalId: '1', reason: null });
  reset.mockReset();
  onNewRound.mockReset();
  // A lock of its own for each test, in place of the shared default, keeps a held page from
  // reaching the next test.
  const { withPageLock } = createPageLock();
  sync = createVillageSync({
    config,
    store,
    readSidebar,
    discoverCapital,
    reconciler: { reset },
    onNewRound,
    withPageLock,
    sidebarTimeoutMs: 0,
  });
});

/**
 * Gives the ids of all flagged villages, so comparing with a list of one id also proves that no
 * second village kept the flag.
 */
const capitals = (villages: VillageRecord[]) => villages.filter(({ isCapital }) => isCapital).map(({ id }) => id);

test('a run begins with the villages of the sidebar, their stored settings and the proven capital', async () => {
  expect(await sync.syncVillagesFromSidebar(PAGE)).toEqual({ synced: true });
  // The fixture derives coordinates from the id, hence 1 and -1 for Oakford. Millbrook keeps its
  // level 12 but loses the flag to the proven capital.
  expect(config.villages).toMatchObject([
    { id: '1', name: 'Oakford', maxFieldLevel: 10, isCapital: true, x: 1, y: -1, availableInSidebar: true },
    { id: '2', name: 'Millbrook', maxFieldLevel: 12, isCapital: false },
  ]);
  expect(capitals(store.loadPersistedVillages())).toEqual(['1']);
  expect(reset).toHaveBeenCalledOnce();
});

test.each([
  {
    why: 'not proven',
    discovery: () => Promise.resolve({ success: false, capitalId: null, reason: 'profile-link-not-found' }),
  },
  { why: 'not one of the villages', discovery: () => Promise.resolve({ success: true, capitalId: '9', reason: null }) },
  { why: 'not to be read', discovery: () => Promise.reject(new Error('page closed')) },
])('the stored capital stays when the capital is $why', async ({ discovery }) => {
  // The sidebar still shows two villages here, so the rule for an only village can't step in. A
  // rejected lookup is logged and then treated like one without an answer.
  discoverCapital.mockImplementation(discovery);
  await sync.syncVillagesFromSidebar(PAGE);
  expect(capitals(config.villages)).toEqual(['2']);
  expect(capitals(store.loadPersistedVillages())).toEqual(['2']);
});

// The first sidebar lists one village and counts one, so it is complete and Oakford takes the
// flag. The second counts two but lists one; the set is incomplete, and the stored flag stays with
// Millbrook although the sidebar lacks it.
test.each([
  { why: 'is the capital', read: sidebarOf({ 1: 'Oakford' }), capital: '1' },
  {
    why: 'is not taken for it while the sidebar may lack others',
    read: sidebarOf({ 1: 'Oakford' }, { sidebarVillageSlots: { current: 2, max: 5 } }),
    capital: '2',
  },
])('without proof, an only village $why', async ({ read, capital }) => {
  discoverCapital.mockResolvedValue({ success: false, capitalId: null, reason: 'profile-link-not-found' });
  readSidebar.mockResolvedValue(read);
  await sync.syncVillagesFromSidebar(PAGE);
  expect(capitals(config.villages)).toEqual([capital]);
  expect(capitals(store.loadPersistedVillages())).toEqual([capital]);
});

test.each<{ why: string; stored?: VillageRecord[]; seen: Record<string, string>; isNew: boolean }>([
  { why: 'none of the stored villages is left', seen: { 3: 'Newhome' }, isNew: true },
  { why: 'one is left', seen: { 2: 'Millbrook', 3: 'Newhome' }, isNew: false },
  { why: 'none was stored', stored: [], seen: { 3: 'Newhome' }, isNew: false },
])('when $why, the round is new: $isNew', async ({ stored = [MILLBROOK], seen, isNew }) => {
  // Replaces the list stored before each test. With an empty one there is nothing to have lost, so
  // a first sync is no new round.
  store.savePersistedVillages(stored);
  readSidebar.mockResolvedValue(sidebarOf(seen));
  await sync.syncVillagesFromSidebar(PAGE);
  expect(onNewRound).toHaveBeenCalledTimes(isNew ? 1 : 0);
});

test('a stored village that the sidebar lacks is hidden, and stays stored as it was', async () => {
  readSidebar.mockResolvedValue(sidebarOf({ 1: 'Oakford' }));
  await sync.syncVillagesFromSidebar(PAGE);
  // Unseen villages are appended after those of the sidebar, which puts Millbrook at index 1.
  // Hiding touches the run's list only; the stored entry changes in isCapital alone, because the
  // lookup names Oakford.
  expect(config.villages[1]).toMatchObject({ id: '2', enabled: false, availableInSidebar: false });
  expect(store.loadPersistedVillages()[1]).toEqual({ ...MILLBROOK, isCapital: false });
});

test.each([
  { reason: 'no-observation', read: null },
  { reason: 'sidebar-empty', read: sidebarOf({}) },
  { reason: 'sitter-session', read: sidebarOf({ 7: 'Elsewhere' }, { accountIsSitter: true }) },
  { reason: 'own-account-not-proven', read: sidebarOf({ 7: 'Elsewhere' }, { accountIsSitter: null }) },
  { reason: 'world-mismatch', read: sidebarOf({ 7: 'Elsewhere' }, { pageHost: 'ts2.example.com' }) },
])('a read that does not prove whose villages it shows ($reason) changes no list', async ({ reason, read }) => {
  // A good sync fills both lists first, so a refused read that emptied or extended them would
  // show.
  await sync.syncVillagesFromSidebar(PAGE);
  // Cloned, because a change made in place would otherwise alter both sides of the comparison.
  const before = { listed: structuredClone(config.villages), stored: store.loadPersistedVillages() };
  readSidebar.mockResolvedValue(read);
  expect(await sync.syncVillagesFromSidebar(PAGE)).toEqual({ synced: false, reason });
  expect({ listed: config.villages, stored: store.loadPersistedVillages() }).toEqual(before);
  // The one call belongs to the first sync; a refused read returns before the capital is looked
  // up.
  expect(discoverCapital).toHaveBeenCalledOnce();
});

test('villages of the world played before are not taken into the next one', async () => {
  await sync.syncVillagesFromSidebar(PAGE);
  store.world = 'https://ts2.example.com';
  // Id 2 exists in both worlds. Had the old list been kept, Newtown could inherit Millbrook's
  // level 12. The page host has to change along with the world, or the read would be refused as a
  // mismatch.
  readSidebar.mockResolvedValue(sidebarOf({ 2: 'Newtown' }, { pageHost: 'ts2.example.com' }));
  await sync.syncVillagesFromSidebar(PAGE);
  expect(config.villages).toMatchObject([{ id: '2', name: 'Newtown', maxFieldLevel: 10 }]);
  expect(store.loadPersistedVillages()).toHaveLength(1);
});

test('a world that was changed while the capital was looked up gets no villages of the old one', async () => {
  discoverCapital.mockImplementation(async () => {
    // The world changes after the sidebar was accepted. The sync compares the selected world again
    // after the lookup, before it assigns or saves anything.
    store.world = 'https://ts2.example.com';
    return { success: true, capitalId: '1', reason: null };
  });
  expect(await sync.syncVillagesFromSidebar(PAGE)).toEqual({ synced: false, reason: 'world-changed' });
  expect(config.villages).toEqual([]);
});

test('what the owner changes while the capital is looked up is kept', async () => {
  discoverCapital.mockImplementation(async () => {
    // The first merge has already read level 12 at this point. Only the second merge, made after
    // the lookup, can see 18; saving the first one would undo the owner's change.
    store.savePersistedVillages([{ ...MILLBROOK, maxFieldLevel: 18 }]);
    return { success: true, capitalId: '2', reason: null };
  });
  await sync.syncVillagesFromSidebar(PAGE);
  expect(config.villages[1]?.maxFieldLevel).toBe(18);
  expect(store.loadPersistedVillages()[1]?.maxFieldLevel).toBe(18);
});

test('a run that is stopped on the way gets no list', async () => {
  const stop = new AbortController();
  discoverCapital.mockImplementation(async () => {
    // A failed lookup alone would be logged and the sync would go on. Since the signal is aborted,
    // its reason is thrown instead of 'page closed', and the list is never assigned.
    stop.abort(new Error('stopped'));
    throw new Error('page closed');
  });
  await expect(sync.syncVillagesFromSidebar(PAGE, { signal: stop.signal })).rejects.toThrow('stopped');
  expect(config.villages).toEqual([]);
});
