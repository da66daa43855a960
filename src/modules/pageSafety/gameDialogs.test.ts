/*
 * Checks that dialogOverlay counts only as a whole class name within an array of hits, and that a
 * classes array, even an empty one, takes precedence over hitClass.
 */
import { expect, test } from 'vitest';
import { hitsShowDialogOverlay } from './gameDialogs.ts';

test.each([
  [true, [{ classes: ['village'] }, { classes: ['dialogOverlay', 'dialogVisible'] }]],
  [true, [{ hitClass: 'shown dialogOverlay' }]],
  [true, [{ className: 'dialogOverlay\ndialogVisible' }]],
  [false, [{ classes: [], hitClass: 'dialogOverlay' }]],
  [false, [{ className: 'dialogOverlays' }, null, 'dialogOverlay']],
  [false, { classes: ['dialogOverlay'] }],
  [false, undefined],
])('is %s for the hits %j', (expected, hits) => {
  expect(hitsShowDialogOverlay(hits)).toBe(expected);
});
