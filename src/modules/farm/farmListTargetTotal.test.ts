/*
 * Two tables of page texts check how a footer entry splits into selected and available counts, and
 * which text gives a list's number of targets.
 */
import { expect, test } from 'vitest';
import { parseFarmListTargetTotal } from './farmListTargetTotal.ts';
import { parseFooterCounts } from './page/footerTroops.ts';

test.each([
  ['\u202D40\u202C/\u202D1,120\u202C', { selected: 40, available: 1120 }],
  ['0/0', { selected: 0, available: 0 }],
  ['40', null],
  ['some/120', null],
])('reads the footer entry %j', (text, expected) => {
  expect(parseFooterCounts(text)).toEqual(expected);
});

// The first text that yields a number wins: status 5/17 gives 17 although the button says 3. A
// status without a slash yields nothing.
test.each([
  { status: '\u202D5\u202C/\u202D17\u202C', start: 'Start (3)', addTarget: '4/100', total: 17 },
  { status: null, start: 'Start (3)', addTarget: 'Add target 17/100', total: 17 },
  { status: '17', start: 'Start (17)', addTarget: null, total: 17 },
  { status: '17', start: 'Start', addTarget: null, total: null },
])('a list that says $status, $addTarget and $start has $total targets', ({ status, start, addTarget, total }) => {
  expect(parseFarmListTargetTotal(status, start, addTarget)).toBe(total);
});
