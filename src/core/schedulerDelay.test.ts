/*
 * Pins the edge cases of a worker's sleep: which delays mean no sleep, when the minimum applies,
 * and how a delay reads in logs.
 */
import { expect, test } from 'vitest';
import { clampSchedulerDelayMs, formatSchedulerDelay } from './schedulerDelay.ts';

test.each([
  { delay: 3_000, minimum: undefined, sleeps: 8_000 },
  { delay: 9_000, minimum: 0, sleeps: 9_000 },
  { delay: 3_000, minimum: Number.NaN, sleeps: 8_000 },
  { delay: 0, minimum: 8_000, sleeps: 0 },
  { delay: -5, minimum: 8_000, sleeps: 0 },
  { delay: Number.NaN, minimum: 8_000, sleeps: 0 },
])('a delay of $delay with at least $minimum sleeps $sleeps ms', ({ delay, minimum, sleeps }) => {
  expect(clampSchedulerDelayMs(delay, minimum)).toBe(sleeps);
});

// The unit is chosen before rounding, so 59,600 ms still counts as seconds and reads ~60s, not
// ~1.0 min.
test.each([
  [59_400, '~59s'],
  [59_600, '~60s'],
  [60_000, '~1.0 min'],
  [270_000, '~4.5 min'],
  [-1, '~0s'],
  [Number.NaN, '~0s'],
])('%d ms reads %s', (delay, text) => {
  expect(formatSchedulerDelay(delay)).toBe(text);
});
