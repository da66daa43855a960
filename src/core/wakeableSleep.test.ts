/*
 * Checks when a sleep ends if it is left alone, moved or aborted, and when the system date jumps.
 * Fake timers keep date and timers under the test's control, which lets the date move on while the
 * timers stand still.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { HOUR_MS } from '../utils/durations.ts';
import { letGo } from '../utils/letGo.ts';
import { createWakeableSleep } from './wakeableSleep.ts';

beforeEach(() => {
  // The clock starts at 0, so an expected instant equals the milliseconds passed since the test
  // began.
  vi.useFakeTimers({ now: 0 });
  // Vitest runs a function returned from beforeEach as cleanup after the test.
  return () => void vi.useRealTimers();
});

// act runs 1,000 ms into the sleep, so waking at once means waking at 1,000. Moving to -1 gives a
// negative remainder, which is raised to 0.
test.each([
  { why: 'at its time', act: () => {}, wokenAt: 60_000 },
  { why: 'at the instant it was moved to', act: (s: Sleeper) => s.moveTo(5_000), wokenAt: 5_000 },
  { why: 'at once when moved into the past', act: (s: Sleeper) => s.moveTo(-1), wokenAt: 1_000 },
  { why: 'at once when aborted', act: (_: Sleeper, stop: AbortController) => stop.abort(), wokenAt: 1_000 },
])('wakes $why, once', async ({ act, wokenAt }) => {
  const stop = new AbortController();
  const sleeper = createWakeableSleep();
  const woken = vi.fn(() => Date.now());
  const sleeping = sleeper.sleep(60_000, { signal: stop.signal }).then(woken);
  expect(sleeper.endsAt()).toBe(60_000);

  await vi.advanceTimersByTimeAsync(1_000);
  act(sleeper, stop);
  await vi.runAllTimersAsync();
  await sleeping;

  expect(woken).toHaveReturnedWith(wokenAt);
  expect(sleeper.endsAt()).toBeNull();
});

// A jump ahead is noticed within 10 seconds of timer time instead of after the full hour. A jump
// back does not lengthen the sleep: it still takes one hour of timer time, not nine.
test.each([
  { why: 'soon after the computer has slept past its time', dateMovesMs: 8 * HOUR_MS, wokenAfterMs: 10_000 },
  { why: 'in its time when the clock was set back', dateMovesMs: -8 * HOUR_MS, wokenAfterMs: HOUR_MS },
])('wakes $why', async ({ dateMovesMs, wokenAfterMs }) => {
  const woken = vi.fn();
  letGo(createWakeableSleep().sleep(HOUR_MS).then(woken));
  // The date moves on, the timers don't.
  vi.setSystemTime(dateMovesMs);

  // Stops one second short of the expected moment, so that the next step pins the waking to that
  // last second.
  await vi.advanceTimersByTimeAsync(wokenAfterMs - 1_000);
  expect(woken).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1_000);
  expect(woken).toHaveBeenCalledOnce();
});

test('does not begin once aborted', async () => {
  const sleeper = createWakeableSleep();
  // No timer is advanced here, so this await would hang if a sleep had begun.
  await sleeper.sleep(60_000, { signal: AbortSignal.abort() });
  expect(sleeper.endsAt()).toBeNull();
});

type Sleeper = ReturnType<typeof createWakeableSleep>;
