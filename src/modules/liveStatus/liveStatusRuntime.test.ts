/*
 * Tests the live status runtime on fake timers, with a stubbed page, a real page lock and reads
 * that take one second each. The helper hands out the runtime together with its spies, so a test
 * can count reads, list the villages switched to and change the gold on show. Because time moves
 * only when a test advances it, the tests start a refresh first, then advance the clock, and await
 * the result last.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createPageLock } from '../../core/pageLock.ts';
import { DODGE_RESERVED_REASON } from '../../core/reservationGate.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { createLoneLiveStatus } from './liveStatus.fixture.ts';
import type { LiveStatusRuntimeDeps } from './liveStatusRuntime.ts';
import type { LiveStatusPageEvidence } from './observation.ts';

/**
 * An empty object will do, because the runtime only passes the page on to functions that are
 * replaced here.
 */
const page = {} as GamePage;
/**
 * Evidence of a page on which nothing was seen; a test read fills in the stock part alone.
 */
const NOTHING: LiveStatusPageEvidence = { sidebarEvidence: null, stockEvidence: null, pageUrl: null };

const lines: string[] = [];

beforeEach(() => {
  vi.useFakeTimers();
  // The array is shared by the tests, so it is emptied in place before each one.
  lines.length = 0;
  vi.spyOn(console, 'log').mockImplementation((line) => lines.push(line));
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** A page that shows gold and nothing else; each read takes a second. */
function setUp(deps: Partial<LiveStatusRuntimeDeps> = {}) {
  // The read looks this up after its second has passed, so show() also affects a read that is
  // already under way.
  let gold: string | null = '100';
  const switchVillage = vi.fn(async (_page: GamePage, _villageId: string) => ({ success: true }));
  const readEvidence = vi.fn(async (): Promise<LiveStatusPageEvidence> => {
    await new Promise((resolve) => setTimeout(resolve, 1_000));
    const amounts = { wood: null, clay: null, iron: null, crop: null };
    const stockBar = { isThere: false, amounts, warehouse: null, granary: null, freeCrop: null };
    return { ...NOTHING, stockEvidence: { gold, silver: null, stockBar, resources: null, villageBoxesScript: null } };
  });
  const runtime = createLoneLiveStatus({
    getPage: () => page,
    withPageLock: createPageLock().withPageLock,
    switchVillage,
    readEvidence,
    ...deps,
  });
  // Picks as the owner does: the switch is allowed and a long break does not stop it.
  const pick = (villageId: string) => runtime.selectVillage(villageId, { userInitiated: true });
  return {
    runtime,
    readEvidence,
    pick,
    switched: () => switchVillage.mock.calls.map(([, villageId]) => villageId),
    show(text: string | null) {
      gold = text;
    },
  };
}

// The plain refresh is already reading when the picks arrive, so they wait, and C takes the place
// of A and B. The interval refresh shares the read for C and gets its switch outcome. That makes
// two reads of one second each, which is why 2,000 ms are enough.
test('quick picks read only the last village, and a plain refresh waits for it', async () => {
  const { runtime, readEvidence, pick, switched } = setUp();
  const plain = runtime.refresh();
  pick('A');
  pick('B');
  pick('C');
  const joined = runtime.refresh({ trigger: 'interval' });
  await vi.advanceTimersByTimeAsync(2_000);
  await expect(plain).resolves.toMatchObject({ ok: true, switchOutcome: null });
  await expect(joined).resolves.toMatchObject({ ok: true, switchOutcome: { success: true } });
  expect(switched()).toEqual(['C']);
  expect(readEvidence).toHaveBeenCalledTimes(2);
  expect(runtime.isRefreshing()).toBe(false);
});

test('a plain refresh joins the read under way, whoever asked for it', async () => {
  const { runtime, readEvidence, pick } = setUp();
  pick('A');
  const joined = runtime.refresh();
  // This selection is not the owner's, so it would start a read only if it changed the selected
  // village. A is selected already, and the count stays at one.
  runtime.selectVillage('A');
  await vi.advanceTimersByTimeAsync(5_000);
  await expect(joined).resolves.toMatchObject({ switchOutcome: { success: true } });
  expect(readEvidence).toHaveBeenCalledTimes(1);
});

// Both cases read successfully. The break refuses only the switch nobody asked for, and the page
// is then read as it stands.
test.each([
  { userInitiated: true, switchOutcome: { success: true } },
  { userInitiated: false, switchOutcome: { success: false, reason: 'long-break-active' } },
])('on a long break, a switch asked for by the owner: $userInitiated', async ({ userInitiated, switchOutcome }) => {
  const { runtime } = setUp({ isOnBreak: () => true });
  const refresh = runtime.refresh({ targetVillageId: 'A', allowSwitch: true, userInitiated });
  await vi.advanceTimersByTimeAsync(1_000);
  await expect(refresh).resolves.toMatchObject({ ok: true, switchOutcome });
});

test('says once why it can’t read, and once that it can again', async () => {
  const { runtime, show } = setUp();
  const refresh = async () => {
    const result = runtime.refresh();
    // The clock is advanced before the result is awaited; the other way round the read would never
    // finish.
    await vi.advanceTimersByTimeAsync(1_000);
    return result;
  };
  // Without gold the evidence holds nothing at all, and the observation fails.
  show(null);
  for (let time = 0; time < 3; time += 1) {
    expect(await refresh()).toMatchObject({ ok: false, reason: 'sidebar-not-observed' });
  }
  // Each failed read is counted, although only the first of the three is logged.
  expect(runtime.getProjection()).toMatchObject({ consecutiveFailures: 3, lastRefresh: { ok: false } });
  show('5');
  await refresh();
  expect(runtime.getProjection()).toMatchObject({ consecutiveFailures: 0, account: { gold: { value: 5 } } });
  expect(lines).toEqual([
    '📊 LIVE STATUS | read failed (sidebar-not-observed); keeping last observed values',
    '📊 LIVE STATUS | read recovered',
  ]);
});

// The second world shows no gold. Had the store not been reset on the change of address, the 100
// from the first would still be there.
test('another game world forgets what was seen on the last one', async () => {
  let serverHost = 'https://ts1.practice.test';
  const { runtime, show } = setUp({ getSelectedGameWorldUrl: () => serverHost });
  for (const [host, gold] of [
    ['https://ts1.practice.test', '100'],
    ['https://ts2.practice.test', null],
  ] as const) {
    serverHost = host;
    show(gold);
    const refresh = runtime.refresh();
    await vi.advanceTimersByTimeAsync(1_000);
    await refresh;
  }
  expect(runtime.getProjection().account.gold.value).toBeNull();
});

// The page is reserved at 0 ms, so the loop tries again at 40,000 and that read ends at 41,000.
// The next read begins a minute later, at 101,000. The abort at 101,500 falls in the middle of it,
// so run resolves at 102,000 and not before.
test('reads at every interval, later when a dodge needs the page, and ends with its last read', async () => {
  const reservation = { jobKey: 'job', startAt: 0, endAt: 0 };
  let isReserved = true;
  const { runtime, readEvidence } = setUp({
    canStartPageHold: ({ now = 0 } = {}) =>
      isReserved
        ? {
            deferred: true,
            reason: DODGE_RESERVED_REASON,
            retryAtMs: now + 40_000,
            retryInMs: 40_000,
            expectedHoldMs: 1,
            reservation,
          }
        : { deferred: false, expectedHoldMs: 1, reservation: null },
  });
  const stop = new AbortController();
  const ended = vi.fn();
  void runtime.run({ signal: stop.signal }).then(ended);
  await vi.advanceTimersByTimeAsync(39_999);
  // Freed one millisecond before the retry, so the next check of the reservation lets the read
  // start.
  isReserved = false;
  expect(readEvidence).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1_001);
  expect(readEvidence).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(60_500);
  expect(readEvidence).toHaveBeenCalledTimes(2);
  stop.abort();
  // Aborting does not cut the read short: run is still pending one millisecond before the read is
  // done.
  await vi.advanceTimersByTimeAsync(499);
  expect(ended).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(ended).toHaveBeenCalled();
});
