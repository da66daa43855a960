/*
 * Checks tile numbers and distances on a map of 401 by 401 tiles whose opposite edges meet.
 */
import { expect, test } from 'vitest';
import { mapIdOf, wrapDelta, wrappedDistance } from './worldMap.ts';

// For -72|127, 73 full rows of 401 make 29273, and 129 more within the row give 29402.
test.each([
  [-200, 200, 1],
  [200, -200, 160_801],
  [-72, 127, 29_402],
  [201, 0, null],
  [1.5, 0, null],
])('(%d|%d) has the map id %s', (x, y, mapId) => {
  expect(mapIdOf(x, y)).toBe(mapId);
});

test.each([
  [200, -200, 1],
  [-200, 200, -1],
  [0, 200, 200],
  [0, 201, -200],
])('from %d to %d the shorter way is %d', (from, to, way) => {
  expect(wrapDelta(from, to)).toBe(way);
});

test('a distance crosses both edges', () => {
  // Across the edges the ways are 3 and -4, hence 5.
  expect(wrappedDistance({ x: 199, y: -199 }, { x: -199, y: 198 })).toBe(5);
});
