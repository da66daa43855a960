/*
 * Runs the watcher for an hour of fake time against a scripted bot, and checks when the bot plays
 * again and how often its owner is told. The first table holds troubles that befall a playing bot:
 * watch applies each end at its second and notes the last start that succeeded. The second table
 * holds bots that have not played, which a watcher with a window must leave alone.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { keepPlaying } from './keepPlaying.ts';

type Trouble = {
  why: string;
  hasWindow?: boolean;
  /** What ends the play, by the second. */
  ends?: Record<number, string>;
  /** What keeps the bot from starting, and for how many seconds. */
  start?: { fails: string; until?: number };
  /** The second in which the next dodge needs the bot. */
  dodgeAt?: number;
  /** From when to when the bot plays again for good; null when it does not. */
  plays: [number, number] | null;
  told?: number;
};

const HOUR = 3_600;

beforeEach(() => {
  // The clock is faked along with the timers, so seconds() advances in step with the waits.
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

async function watch({ hasWindow = true, ends = {}, start, dodgeAt = Number.POSITIVE_INFINITY }: Trouble) {
  const begunAt = Date.now();
  const seconds = () => (Date.now() - begunAt) / 1_000;
  const tellOwner = vi.fn();
  const over = new AbortController();
  const status: { bot: { state: string; reason?: string } } = { bot: { state: 'running' } };
  let onFailure = () => {};
  let playsSince: number | null = null;

  const isOver = keepPlaying(
    {
      getStatus: () => status,
      // Without a planned dodge this is infinite, and the pause alone decides. With one at 270,
      // the two minutes set aside for a start allow it from 150 on.
      getNextDeparture: () => begunAt + dodgeAt * 1_000,
      heedFailures(listener) {
        onFailure = listener;
        return tellOwner;
      },
      async startAgain() {
        // Without an until, each start within the hour fails.
        const isHindered = start && seconds() < (start.until ?? HOUR);
        status.bot = isHindered ? { state: 'error', reason: start.fails } : { state: 'running' };
        playsSince = isHindered ? null : seconds();
      },
    },
    { hasWindow, signal: over.signal },
  );
  for (const [second, reason] of Object.entries(ends)) {
    await vi.advanceTimersByTimeAsync((Number(second) - seconds()) * 1_000);
    // The listener marks the bot as wanted; no timer runs between this and the new status, so the
    // watcher can't look in between.
    onFailure();
    status.bot = { state: reason.startsWith('gameplay') ? 'stopped' : 'error', reason };
    playsSince = null;
  }
  await vi.advanceTimersByTimeAsync((HOUR - seconds()) * 1_000);
  over.abort();
  await isOver;
  return { playsSince, told: tellOwner.mock.calls.length };
}

// The ranges come from the random waits: a look every 5 to 15 seconds, and pauses of 120 to 240
// seconds that double from the third start on, up to fourfold. A first crash at 60 is thus mended
// by 75. After a second at 120, the start falls between 120 + 120 = 240 and 120 + 15 + 240 + 15 =
// 390. With three starts behind it, a crash at 900 waits four times as long: 900 + 480 = 1380 at
// the earliest, 900 + 15 + 960 + 15 = 1890 at the latest.
test.each<Trouble>([
  { why: 'the browser crashes', ends: { 60: 'browser-gone' }, plays: [60, 75] },
  { why: 'a worker fails', ends: { 60: 'worker-failed' }, plays: [60, 75] },
  {
    why: 'the internet was away for a moment, and with it the control plane',
    ends: { 60: 'gameplay-blocked-executor-not-held:NETWORK_ERROR' },
    plays: [60, 75],
  },
  {
    why: 'the packages are gone for a minute',
    ends: { 60: 'browser-gone' },
    start: { fails: 'unexpected-error', until: 120 },
    plays: [120, 345],
    told: 1,
  },
  {
    why: 'the browser is gone for 40 seconds',
    ends: { 60: 'browser-gone' },
    start: { fails: 'browser-missing', until: 100 },
    plays: [120, 345],
    told: 1,
  },
  { why: 'it crashes twice in a row', ends: { 60: 'browser-gone', 120: 'browser-gone' }, plays: [240, 390] },
  {
    why: 'it crashes twice in a row, and a dodge is planned',
    ends: { 60: 'browser-gone', 120: 'browser-gone' },
    dodgeAt: 270,
    plays: [150, 165],
  },
  { why: 'it crashes every ten minutes', ends: { 600: 'browser-gone', 1200: 'browser-gone' }, plays: [1200, 1215] },
  {
    why: 'it never plays for long',
    ends: { 60: 'browser-gone', 90: 'browser-gone', 400: 'browser-gone', 900: 'browser-gone' },
    plays: [1380, 1890],
    told: 1,
  },
  { why: 'the owner closes the game', ends: { 60: 'browser-closed' }, plays: null, told: 1 },
  { why: 'another program ends the browser', hasWindow: false, ends: { 60: 'browser-closed' }, plays: [60, 75] },
  {
    why: 'a crash signs him out',
    ends: { 60: 'browser-gone' },
    start: { fails: 'login-refused' },
    plays: null,
    told: 1,
  },
  {
    why: 'another device has taken over meanwhile',
    ends: { 60: 'browser-gone' },
    start: { fails: 'gameplay-blocked-executor-not-held:CONTROL_HELD_ELSEWHERE', until: 90 },
    plays: null,
    told: 1,
  },
])('when $why, the bot plays from $plays, and its owner is told $told times', async (trouble) => {
  const { plays, told = 0 } = trouble;
  const outcome = await watch(trouble);
  expect(outcome.told).toBe(told);
  if (!plays) return expect(outcome.playsSince).toBeNull();
  expect(outcome.playsSince).toBeGreaterThanOrEqual(plays[0]);
  expect(outcome.playsSince).toBeLessThanOrEqual(plays[1]);
});

test.each([
  { state: 'stopped', why: 'was never started' },
  { state: 'error', reason: 'lobby-unreachable', why: 'was started by its owner, in vain' },
])('with a window, a bot that $why is left alone', async ({ state, reason }) => {
  const startAgain = vi.fn();
  const tellOwner = vi.fn();
  const bot = { state, ...(reason && { reason }) };
  const over = new AbortController();
  // The failure listener is not called here, so the bot never counts as wanted. A departure at 0
  // is long past and would hold back no start, which leaves that as the reason for none.
  const isOver = keepPlaying(
    { getStatus: () => ({ bot }), startAgain, heedFailures: () => tellOwner, getNextDeparture: () => 0 },
    { hasWindow: true, signal: over.signal },
  );
  await vi.advanceTimersByTimeAsync(HOUR * 1_000);
  over.abort();
  await isOver;
  expect([startAgain, tellOwner].map(({ mock }) => mock.calls.length)).toEqual([0, 0]);
});
