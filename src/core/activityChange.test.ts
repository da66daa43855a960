/*
 * Runs the change memory through repeats, forgetting and overflow; both tests share its one
 * module-level map.
 */
import { expect, test } from 'vitest';
import { clearActivityChange, isActivityChange } from './activityChange.ts';

test('a reason is news once, until it changes or is forgotten', () => {
  expect(isActivityChange('task:1', 'resources')).toBe(true);
  expect(isActivityChange('task:1', 'resources')).toBe(false);
  // A missing reason and null both count as empty text, so the next call is no change.
  expect(isActivityChange('task:1')).toBe(true);
  expect(isActivityChange('task:1', null)).toBe(false);
  expect(clearActivityChange('task:1')).toBe(true);
  expect(clearActivityChange('task:1')).toBe(false);
  expect(isActivityChange('task:1', null)).toBe(true);
  expect(isActivityChange('', 'resources')).toBe(false);
});

test('the oldest of more than 2000 keys is forgotten', () => {
  for (let index = 0; index <= 2_000; index += 1) isActivityChange(`key:${index}`, 'same');
  // Ask for key:1 first: reporting key:0 anew fills the map again and pushes key:1 out.
  expect(isActivityChange('key:1', 'same')).toBe(false);
  expect(isActivityChange('key:0', 'same')).toBe(true);
});
