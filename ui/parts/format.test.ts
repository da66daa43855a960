/*
 * Tables of inputs and expected texts pin how amounts, countdowns, durations and coordinates are
 * written, mostly at the edges: fractions, values below zero and missing numbers. The functions
 * are called directly, without a page.
 */
import { expect, test } from 'vitest';
import {
  formatClockCountdown,
  formatCoordinates,
  formatCountdownSeconds,
  formatDurationMs,
  formatLiveAmount,
} from './format.ts';

/**
 * A fixed moment passed as both base and clock, so the countdowns don't depend on when the test
 * runs.
 */
const NOW = 1_000_000;

test.each([
  { value: 1_234_567, expected: '1 234 567' },
  { value: 1000.9, expected: '1 000' },
  { value: -1234.7, expected: '-1 234' },
  { value: -0.4, expected: '0' },
  { value: 999, expected: '999' },
  { value: 0, expected: '0' },
  { value: null, expected: 'N.A.' },
  { value: Number.NaN, expected: 'N.A.' },
])('an amount of $value reads $expected', ({ value, expected }) => {
  expect(formatLiveAmount(value)).toBe(expected);
});

// Hours run on past a day: 360 000 s are 100 hours.
test.each([
  { seconds: 3661, expected: '1:01:01' },
  { seconds: 59.9, expected: '0:00:59' },
  { seconds: 360_000, expected: '100:00:00' },
  { seconds: -5, expected: '0:00:00' },
  { seconds: undefined, expected: 'N.A.' },
])('$seconds s read $expected', ({ seconds, expected }) => {
  expect(formatCountdownSeconds(seconds)).toBe(expected);
});

test('a duration below zero is none', () => {
  // 24 060.999 s are cut to 24 060, which is 6 h 41 min. Seconds below zero read 0:00:00, but a
  // negative duration counts as unknown.
  expect([formatDurationMs(24_060_999), formatDurationMs(-1)]).toEqual(['6:41:00', 'N.A.']);
});

test.each([
  { leftMs: 125_000, clock: '00:02:05' },
  { leftMs: 500, clock: '00:00:00' },
  { leftMs: -9_000, clock: '00:00:00' },
  { leftMs: 3_600_000, clock: '01:00:00' },
  { leftMs: 360_000_000, clock: '100:00:00' },
  { leftMs: Number.NaN, clock: '—' },
])('with $leftMs ms left the countdown reads $clock', ({ leftMs, clock }) => {
  expect(formatClockCountdown(NOW + leftMs, NOW)).toBe(clock);
});

test('coordinates read as on the map', () => {
  expect(formatCoordinates({ x: -34, y: 57 })).toBe('(-34|57)');
});
