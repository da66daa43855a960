/*
 * Runs the scout runtime on a fake clock that starts at 0, so the times of the sends can be
 * compared exactly. The helper queues three orders, which starts sending at once, and records the
 * target and time of each attempt. The tests then move the clock and look at the sends or at how
 * the items ended. The page and the send itself are replaced, while the queue, the loop and the
 * pauses are the real ones.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createPageReservationGate } from '../../../core/reservationGate.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import type { ScoutCode } from './scoutCodes.ts';
import { orderFor } from './scoutOrder.fixture.ts';
import { ACCEPTED, refused, type ScoutOutcome } from './scoutQueue.ts';
import { createScoutRuntime, type ScoutRuntimeDeps } from './scoutRuntime.ts';

/**
 * Equals the 600 seconds that `open` sets as both the shortest and the longest pause, so the pause
 * has one exact length.
 */
const PAUSE_MS = 600_000;

beforeEach(() => {
  vi.useFakeTimers({ now: 0 });
  for (const level of ['log', 'warn'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** With three sends queued; `answer` is given the number of the attempt. */
function open(answer: (attempt: number) => ScoutOutcome = () => ACCEPTED, deps: Partial<ScoutRuntimeDeps> = {}) {
  // Tests change these while the queue runs, and the runtime sees it because it asks through
  // functions each time.
  const bot: { isRunning: boolean; refusal: ScoutCode | null } = { isRunning: true, refusal: null };
  const sends: { vid: number; at: number }[] = [];
  const runtime = createScoutRuntime({
    getSettings: () => ({ maxQueued: 10, pauseMinSeconds: 600, pauseMaxSeconds: 600 }),
    isBotRunning: () => bot.isRunning,
    getSendRefusal: () => bot.refusal,
    getPage: () => ({}) as GamePage,
    canStartPageHold: createPageReservationGate().forKey('FARM_SCOUT'),
    // push answers the new length, which is the number of the attempt: the first send gets 1.
    runSend: async (_, { targetVid }) => answer(sends.push({ vid: targetVid, at: Date.now() })),
    ...deps,
  });
  runtime.enqueue([1, 2, 3].map((vid) => orderFor(vid)));
  const fates = () => runtime.snapshot().items.map(({ status, reason }) => `${status} ${reason ?? ''}`.trim());
  return { runtime, bot, sends, fates };
}

test('sends in turn, the pause apart, and never repeats what failed or threw', async () => {
  const { sends, fates } = open((attempt) => {
    // An error thrown by one send fails that item alone; the third is still sent after the pause.
    if (attempt === 2) throw new Error('covered');
    return attempt === 1 ? refused('scout-confirm-result-unknown') : ACCEPTED;
  });
  await vi.advanceTimersByTimeAsync(5 * PAUSE_MS);
  expect(sends).toEqual([0, 1, 2].map((index) => ({ vid: index + 1, at: index * PAUSE_MS })));
  expect(fates()).toEqual(['failed scout-confirm-result-unknown', 'failed scout-unexpected-error', 'sent']);
});

test('a send that gives way keeps its place: thrice in a row it comes back soon, then after the pause', async () => {
  const { sends } = open((attempt) => (attempt <= 4 || attempt === 6 ? refused('scout-yielded') : ACCEPTED));
  await vi.advanceTimersByTimeAsync(5 * PAUSE_MS);
  // Attempts 1 to 4 give way: three short waits, then the pause. Attempt 5 succeeds and is
  // followed by the pause as usual. Attempt 6 gives way and gets a short wait again, because the
  // success set the count back to 0.
  const gaps = sends.slice(1, 7).map(({ at }, index) => at - (sends[index]?.at ?? 0));
  expect(sends.map(({ vid }) => vid)).toEqual([1, 1, 1, 1, 1, 2, 2, 3]);
  // The short wait is drawn at random, so it is only held to a range of 30 to 90 seconds.
  expect(gaps.map((ms) => (ms >= 30_000 && ms <= 90_000 ? 'soon' : ms))).toEqual([
    'soon',
    'soon',
    'soon',
    PAUSE_MS,
    PAUSE_MS,
    'soon',
  ]);
});

test('waits until a dodge has had the page', async () => {
  const gate = createPageReservationGate({ random: () => 0 });
  // The conflict lasts until 50,000, so the first send is put off to 52,000; with random fixed at
  // 0 that time is exact.
  gate.setConflictFinder(({ now }) => (now < 50_000 ? { jobKey: 'a', startAt: 10_000, endAt: 50_000 } : null));
  const { sends } = open(undefined, { canStartPageHold: gate.forKey('FARM_SCOUT') });
  await vi.advanceTimersByTimeAsync(60_000);
  expect(sends).toEqual([{ vid: 1, at: 52_000 }]);
});

test('what is queued is dropped when sending is no longer allowed', async () => {
  const { bot, fates } = open();
  await vi.advanceTimersByTimeAsync(1);
  // Set while the pause is running, so it is noticed when the pause ends and the loop checks again
  // before the next send.
  bot.refusal = 'scout-gameplay-not-allowed';
  await vi.advanceTimersByTimeAsync(PAUSE_MS);
  expect(fates()).toEqual(['sent', ...Array(2).fill('cancelled scout-gameplay-not-allowed')]);
});

test.each([
  { when: 'in the pause', outcome: ACCEPTED, first: 'sent' },
  { when: 'as a send gives way', outcome: refused('scout-yielded'), first: 'cancelled scout-bot-stopped' },
])('a stop $when has nothing to wait for', async ({ outcome, first }) => {
  const stop = () => {
    bot.isRunning = false;
    runtime.stop();
  };
  const { runtime, bot, fates } = open(() => {
    // Stops in the middle of the send, before there is a pause to abort. The item is put back
    // after that, and the loop then drops it with the others.
    if (!outcome.ok) stop();
    return outcome;
  });
  await vi.advanceTimersByTimeAsync(1);
  if (outcome.ok) stop();
  // The clock is not moved any more, so this would hang if the loop were still waiting out a
  // pause.
  await runtime.whenIdle();
  expect(fates()).toEqual([first, ...Array(2).fill('cancelled scout-bot-stopped')]);
});
