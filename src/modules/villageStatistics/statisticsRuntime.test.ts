/*
 * Tests the refresh cycle of the statistics runtime with a real page lock and a replaced
 * collector. The cases cover which snapshots are kept, how a refresh steps aside or is refused,
 * and what is logged. The returned result and the projection's `lastError` are checked separately
 * because they can differ. Console output goes into one shared list that is emptied before each
 * test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { NEVER_RESERVED } from '../../core/collaborators.fixture.ts';
import { createPageLock } from '../../core/pageLock.ts';
import { DODGE_RESERVED_REASON } from '../../core/reservationGate.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { PAGE_COVERED_CODE } from '../../utils/pageInputGate.ts';
import { buildAccountOverviewSnapshot } from './accountOverview.ts';
import { createVillageStatisticsRuntime, type VillageStatisticsDeps } from './statisticsRuntime.ts';

const page = {} as GamePage;
/**
 * What comes of a sidebar that could not be observed: nothing worth keeping from an automatic
 * refresh.
 */
const NOTHING = buildAccountOverviewSnapshot({
  serverHost: null,
  observedAt: '2030-01-01T12:00:00.000Z',
  sidebar: { ok: false, reason: 'sidebar-observe-failed' },
});
/**
 * A separate object, so that `toBe` can tell which snapshot was kept.
 */
const READY = { ...NOTHING, state: 'ready', reason: null } as const;

const lines: string[] = [];

beforeEach(() => {
  // Emptied in place, since the list is a constant shared by the tests.
  lines.length = 0;
  for (const method of ['log', 'error'] as const) {
    vi.spyOn(console, method).mockImplementation((line) => lines.push(line));
  }
});
afterEach(() => {
  vi.restoreAllMocks();
});

function setUp(deps: Partial<VillageStatisticsDeps> = {}) {
  const lock = createPageLock();
  const collect = vi.fn(async (): Promise<typeof NOTHING> => READY);
  // Throws on purpose: a failing listener must not turn a good refresh into a failed one.
  const onOverviewRecorded = vi.fn(() => {
    throw new Error('nobody listens');
  });
  const runtime = createVillageStatisticsRuntime({
    navigationDriver: { navigateToVillageView: vi.fn() },
    withPageLock: lock.withPageLock,
    getSelectedGameWorldUrl: () => null,
    resolveBuildingName: () => null,
    canNavigate: () => ({ ok: true }),
    canStartPageHold: NEVER_RESERVED,
    collect,
    onOverviewRecorded,
    ...deps,
  });
  // Manual unless told otherwise.
  const refresh = (automatic = false) => runtime.runVillageStatisticsRefreshQueueCycle(page, { automatic });
  return { runtime, lock, collect, onOverviewRecorded, refresh };
}

test('keeps what a refresh saw; an automatic one only what is of use', async () => {
  const { runtime, collect, onOverviewRecorded, refresh } = setUp();
  const shown = () => runtime.getAccountOverviewProjection();
  await expect(refresh(true)).resolves.toEqual({ ok: true, snapshot: READY });
  collect.mockResolvedValue(NOTHING);
  // The caller still receives the empty snapshot, but the projection goes on showing the earlier
  // one.
  await expect(refresh(true)).resolves.toEqual({ ok: true, snapshot: NOTHING });
  expect(shown().snapshot).toBe(READY);
  // A manual refresh replaces even a ready snapshot with an empty one.
  await refresh();
  expect(shown()).toMatchObject({ snapshot: NOTHING, loading: false, lastError: null });
  // Two calls for three refreshes: the listener hears only of snapshots that were kept.
  expect(onOverviewRecorded.mock.calls).toEqual([[READY], [NOTHING]]);
});

test('steps aside without touching the page', async () => {
  const { runtime, collect, refresh } = setUp({ canNavigate: () => ({ ok: false, reason: 'long-break-active' }) });
  await expect(runtime.runVillageStatisticsRefreshQueueCycle(null)).resolves.toMatchObject({
    reason: 'no-active-page',
  });
  // An automatic refusal is returned but leaves `lastError` as it was.
  await expect(refresh(true)).resolves.toEqual({ ok: false, reason: 'long-break-active' });
  expect(runtime.getAccountOverviewProjection().lastError).toBe('never-collected');
  // Both start before either is awaited, so the second meets the first still in progress. Its
  // refusal must not replace the reason left by the first.
  const [first, second] = await Promise.all([refresh(), refresh()]);
  expect([first, second]).toMatchObject([{ reason: 'long-break-active' }, { reason: 'refresh-in-progress' }]);
  expect(runtime.getAccountOverviewProjection().lastError).toBe('long-break-active');
  expect(collect).not.toHaveBeenCalled();
});

test('waits for a planned dodge', async () => {
  const reservation = { jobKey: 'job', startAt: 0, endAt: 0 };
  const { refresh } = setUp({
    canStartPageHold: () => ({
      deferred: true,
      reason: DODGE_RESERVED_REASON,
      retryAtMs: 7,
      retryInMs: 7,
      expectedHoldMs: 1,
      reservation,
    }),
  });
  // Of the reservation's times only `retryAtMs` is passed on, so that the caller knows when to try
  // again.
  await expect(refresh()).resolves.toEqual({ ok: false, reason: 'dodge-reserved', retryAtMs: 7 });
  expect(lines).toEqual([expect.stringMatching(/^🗺️ VILLAGE OVERVIEW \| refresh not started: page reserved/)]);
});

test('tells of a covered page once, until the page is free again', async () => {
  const { runtime, lock, collect, refresh } = setUp();
  // Makes the lock refuse each hold, as it does while the page is covered.
  lock.setPageLockAdmissionCheck(() => PAGE_COVERED_CODE);
  // Three refusals in a row, manual and automatic mixed, may write only one line.
  for (const automatic of [false, true, false]) {
    await expect(refresh(automatic)).resolves.toEqual({ ok: false, reason: 'page-covered' });
  }
  // The projection holds the general code, while the returned result names the covered page.
  expect(runtime.getAccountOverviewProjection().lastError).toBe('queue-task-failed');
  lock.setPageLockAdmissionCheck(null);
  // The lock admits the refresh again, so this failure comes from the collector and is logged with
  // its message.
  collect.mockRejectedValueOnce(new Error('gone'));
  await expect(refresh()).resolves.toEqual({ ok: false, reason: 'queue-task-failed' });
  expect(lines).toEqual([
    '🗺️ VILLAGE OVERVIEW | refresh held: the game page is covered.',
    '🗺️ VILLAGE OVERVIEW | refresh task failed: gone',
  ]);
});
