/*
 * Checks how a typed name joins a list that holds "Oasis": outer spaces are cut, inner ones make a
 * different name, and a refusal returns the list as it was.
 */
import { expect, test } from 'vitest';
import { addYellowSwordListName } from './settingsModel.ts';

test.each([
  { typed: ' Night round ', list: ['Oasis', 'Night round'], error: null },
  { typed: 'o  asis', list: ['Oasis', 'o  asis'], error: null },
  { typed: ' oasis', list: ['Oasis'], error: 'farm.errors.yellowSwordDuplicate' },
  { typed: '   ', list: ['Oasis'], error: 'farm.errors.yellowSwordEmpty' },
])('adding "$typed" to Oasis: $error', ({ typed, list, error }) => {
  expect(addYellowSwordListName(['Oasis'], typed)).toEqual({ list, error });
});
