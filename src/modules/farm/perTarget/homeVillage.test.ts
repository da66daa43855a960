/*
 * Checks that distances to known map places single out one village, or none when they do not
 * decide.
 */
import { expect, test } from 'vitest';
import { findHomeVillage } from './homeVillage.ts';

/**
 * Two villages mirrored around the origin, and one without coordinates that must never match.
 */
const VILLAGES = [
  { id: 'west', x: -3, y: 0 },
  { id: 'east', x: 3, y: 0 },
  { id: 'unknown', x: null, y: null },
];

// From 'west' to (1, 1) it is about 4.12, near enough to 4.1. (0, 4) is 5 from both villages; (1,
// 0) is 2 from 'east' but 4 from 'west'.
test.each([
  { why: 'distances are rounded', targets: [[1, 1, 4.1]], home: 'west' },
  { why: 'one target alone does not tell two villages apart', targets: [[0, 4, 5]], home: null },
  {
    why: 'another one does',
    targets: [
      [0, 4, 5],
      [1, 0, 2],
    ],
    home: 'east',
  },
  { why: 'ways lead over the edge of the map', targets: [[200, 0, 198]], home: 'west' },
  { why: 'the shorter way leads over the edge of the map', targets: [[200, 0, 198]], home: 'west' },
  { why: 'a village that the bot does not know', targets: [[0, 4, 9]], home: null },
])('$why', ({ targets, home }) => {
  const seen = targets.map(([x = 0, y = 0, distance = 0]) => ({ place: { x, y }, distance }));
  expect(findHomeVillage(seen, VILLAGES)).toBe(home);
});
