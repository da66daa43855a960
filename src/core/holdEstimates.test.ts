/*
 * Feeds past holds to fresh estimates and checks the expected time, from defaults through learned
 * values to both bounds.
 */
import { expect, test } from 'vitest';
import { createHoldEstimates } from './holdEstimates.ts';

test.each([
  { label: 'FARM', holds: [], expected: 180_000, why: 'no history: the default of its kind' },
  { label: 'PAGE_COVER_PROBE', holds: [], expected: 60_000, why: 'no history and no default' },
  { label: 'FARM', holds: [10_000, 20_000, 12_000], expected: 30_000, why: 'half as long again as the longest' },
  { label: 'FARM', holds: [90_000, 1, 2, 3, 4, 20_001], expected: 30_002, why: 'only the last five count' },
  { label: 'FARM', holds: [1_000], expected: 5_000, why: 'never below five seconds' },
  { label: 'FARM', holds: [3_600_000], expected: 900_000, why: 'never above fifteen minutes' },
  { label: 'NPC run-now', holds: [], expected: 45_000, why: 'a manual exchange counts as an automatic one' },
])('expects $label to take $expected ms: $why', ({ label, holds, expected }) => {
  const estimates = createHoldEstimates();
  // Order matters: of six holds the first, 90000, falls out, leaving 20001 as the longest. Times
  // 1.5 that is 30001.5, rounded to 30002.
  for (const durationMs of holds) estimates.note(label, durationMs);
  expect(estimates.expectedMs(label)).toBe(expected);
});
