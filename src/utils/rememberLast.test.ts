/*
 * Pins down that a call for one key leaves another key's answer alone, and that inputs are
 * compared by identity.
 */
import { expect, test } from 'vitest';
import { rememberLast } from './rememberLast.ts';

test('an answer is kept for its key until an input is another one', () => {
  const copyOf = rememberLast((list: number[]) => [...list]);
  const list = [1];
  const first = copyOf('a', list);
  expect(copyOf('b', [2])).toEqual([2]);
  expect(copyOf('a', list)).toBe(first);
  expect(copyOf('a', [1])).not.toBe(first);
});
