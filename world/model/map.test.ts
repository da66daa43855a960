/*
 * Checks tile numbers against coordinates and distances across the map's edge.
 */
import { expect, test } from 'vitest';
import { delta, distance, mapId, pointOf } from './map.ts';

test.each([
  [{ x: -200, y: 200 }, 1],
  [{ x: 0, y: 0 }, 80_401],
  [{ x: 200, y: -200 }, 160_801],
  [{ x: -12, y: 7 }, 77_582],
  [{ x: 12, y: -34 }, 94_047],
])('knows %j as tile %d, both ways', (point, id) => {
  expect(mapId(point)).toBe(id);
  expect(pointOf(id)).toEqual(point);
});

test('goes the shorter way round', () => {
  // From 0 to 201 it is 201 steps ahead but 200 back, so the way back wins.
  expect([delta(200, -200), delta(0, 201)]).toEqual([1, -200]);
  expect(distance({ x: 200, y: 0 }, { x: -200, y: 0 })).toBe(1);
});
