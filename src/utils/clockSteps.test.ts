/*
 * Checks that createClockSteps tells a clock that was set from time that merely passed. The date
 * and the uptime are moved apart by hand, since the step is the change in date minus uptime.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { createClockSteps } from './clockSteps.ts';
import { HOUR_MS } from './durations.ts';
import { getTimeSource, setTimeSource } from './timeSource.ts';

// Set back: -7,200,000 - 3,000 gives -7,203,000 ms. Corrected a little: 5,000 - 3,000 leaves
// 2,000, which is under the least step and so 0.
test.each([
  { why: 'set forward', dateMovesMs: 2 * HOUR_MS, passedMs: 0, step: 2 * HOUR_MS },
  { why: 'set back', dateMovesMs: -2 * HOUR_MS, passedMs: 3_000, step: -2 * HOUR_MS - 3_000 },
  { why: 'corrected a little', dateMovesMs: 5_000, passedMs: 3_000, step: 0 },
  { why: 'left alone while the computer slept', dateMovesMs: 8 * HOUR_MS, passedMs: 8 * HOUR_MS, step: 0 },
])('tells once of a clock that was $why: $step ms', ({ dateMovesMs, passedMs, step }) => {
  const realTime = getTimeSource();
  let uptime = HOUR_MS;
  vi.useFakeTimers({ now: Date.UTC(2027, 0, 5) });
  setTimeSource({ ...realTime, uptimeMs: () => uptime });
  onTestFinished(() => {
    setTimeSource(realTime);
    vi.useRealTimers();
  });

  const readClockStep = createClockSteps();
  // The first question only sets the baseline.
  readClockStep();
  vi.setSystemTime(Date.now() + dateMovesMs);
  uptime += passedMs;

  // The second answer is 0 because the first one already moved the baseline.
  expect([readClockStep(), readClockStep()]).toEqual([step, 0]);
});

test('a clock that is put right before the first question moves nothing', () => {
  vi.useFakeTimers({ now: Date.UTC(2027, 0, 5) });
  onTestFinished(() => void vi.useRealTimers());
  const readClockStep = createClockSteps();
  vi.setSystemTime(Date.now() + HOUR_MS);
  expect(readClockStep()).toBe(0);
});
