import { beforeEach, expect, test, vi } from 'vitest';
import { createWakeableSleep } from './wakeableSleep.ts';

beforeEach(() => {
  vi.useFakeTimers({ now: 0 });
  return () => void vi.useRealTimers();
});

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

test('does not begin once aborted', async () => {
  const sleeper = createWakeableSleep();
  await sleeper.sleep(60_000, { signal: AbortSignal.abort() });
  expect(sleeper.endsAt()).toBeNull();
});

type Sleeper = ReturnType<typeof createWakeableSleep>;
