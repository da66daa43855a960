/*
 * Expects 0 for nothing or a lone dash, and grouping dots, direction marks and signs to drop out.
 */
import { expect, test } from 'vitest';
import { cleanInt } from './text.ts';

test.each([
  [null, 0],
  [undefined, 0],
  ['–', 0],
  ['1.234', 1_234],
  ['\u202d(12\u202c)', 12],
  [-5, 5],
])('reads %j as %i', (shown, expected) => {
  expect(cleanInt(shown)).toBe(expected);
});
