/*
 * Pins how typed minutes are brought into their limits, and how the two ends of an interval are
 * kept at least a given gap apart.
 */
import { expect, test } from 'vitest';
import { clampMinutesValue, settleMinutesRange } from './minutesRange.ts';

// Empty text becomes the minimum, while "1.000" is ambiguous and yields null instead of a guess.
test.each([
  { typed: '', min: 3, expected: 3 },
  { typed: '  ', min: 1, expected: 1 },
  { typed: '2', min: 3, expected: 3 },
  { typed: ' 10.5 ', min: 3, expected: 10.5 },
  { typed: '2000', min: 3, expected: 1440 },
  { typed: '1.000', min: 3, expected: null },
])('"$typed" minutes, at least $min, become $expected', ({ typed, min, expected }) => {
  expect(clampMinutesValue(typed, min)).toBe(expected);
});

// With a gap of 1, 10 and 5 become 10 and 11. At 1440 the longest can't rise further, so the
// shortest gives way to 1439. Text that is no number stays as typed.
test.each([
  { typed: [5, 9], expected: [5, 9] },
  { typed: [10, 5], expected: [10, 11] },
  { typed: [7.5, 7.5], expected: [7.5, 8.5] },
  { typed: [1440, 3], expected: [1439, 1440] },
  { typed: ['1.000', 0], expected: ['1.000', 1] },
] as const)('the interval $typed becomes $expected', ({ typed: [min, max], expected }) => {
  // Plain objects are enough here, as the values are read and rewritten in place.
  const shortest = { value: String(min) };
  const longest = { value: String(max) };
  settleMinutesRange(shortest, longest, 1);
  expect([shortest.value, longest.value]).toEqual(expected.map(String));
});
