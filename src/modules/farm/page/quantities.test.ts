/*
 * Pins down how number texts from the farm page are read, with cases for separators, invisible
 * direction marks and texts that must give null instead of a guess.
 */
import { expect, test } from 'vitest';
import { parseFarmListTargetTotal } from '../farmListTargetTotal.ts';
import { parseFooterCounts } from './footerTroops.ts';
import { parseDistanceMetric, parseIntegerQuantity } from './quantities.ts';

// A comma or point counts as a thousands separator only before three digits, so "1,234" is 1234
// while "12,5" and "1,23" are refused.
test.each([
  ['1234', 1234],
  ['1,234', 1234],
  ['1.234.567', 1_234_567],
  ['1\u202F234', 1234],
  ['\u202D1\u00A0040\u202C', 1040],
  ['12,5', null],
  ['1,23', null],
  ['\u2212500', null],
  ['5k', null],
  ['240/600', null],
  ['', null],
  [null, null],
])('reads %j as the quantity %s', (text, expected) => {
  expect(parseIntegerQuantity(text)).toBe(expected);
});

// For distances the comma is a decimal sign: "12,5 fields" gives 12.5, which the quantity reader
// refuses.
test.each([
  ['\u202D12.5\u202C', 12.5],
  ['12,5 fields', 12.5],
  ['\u22123', null],
  ['near', null],
])('reads %j as the distance %s', (text, expected) => {
  expect(parseDistanceMetric(text)).toBe(expected);
});

test.each([
  ['\u202D40\u202C/\u202D1,120\u202C', { selected: 40, available: 1120 }],
  ['0/0', { selected: 0, available: 0 }],
  ['40', null],
  ['some/120', null],
])('reads the footer entry %j', (text, expected) => {
  expect(parseFooterCounts(text)).toEqual(expected);
});

// A plain "17" as status counts only when the start text repeats the number.
test.each([
  { status: '\u202D5\u202C/\u202D17\u202C', start: 'Start (3)', addTarget: '4/100', total: 17 },
  { status: null, start: 'Start (3)', addTarget: 'Add target 17/100', total: 17 },
  { status: '17', start: 'Start (17)', addTarget: null, total: 17 },
  { status: '17', start: 'Start', addTarget: null, total: null },
])('a list that says $status, $addTarget and $start has $total targets', ({ status, start, addTarget, total }) => {
  expect(parseFarmListTargetTotal(status, start, addTarget)).toBe(total);
});
