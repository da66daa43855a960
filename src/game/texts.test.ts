/*
 * Pins how numbers, ratios, times and coordinates are read from the game's texts, whatever
 * separators, minus signs or invisible direction marks surround them. Strict readers want the
 * whole text to be the value, lenient ones find it within a sentence, and several tables run both
 * on one text to show where they part. What can't be read for certain must come back as null,
 * never as a guess.
 */
import { expect, test } from 'vitest';
import {
  distanceIn,
  onlyAmountIn,
  parseAmount,
  parseDecimal,
  parseDurationSeconds,
  parseMapHref,
  parseRatio,
  parseTimeOfDay,
  parseTravianAmount,
  parseTravianCoordinate,
  ratioIn,
} from './texts.ts';

// Groups need one separator throughout and exactly three digits after each, so `1,234.567` and
// `1,2345` are null. The last row is beyond the safe integers.
test.each([
  ['0', 0],
  ['1234', 1234],
  ['\u202D1,234\u202C', 1234],
  ['1.234.567', 1_234_567],
  ['1 234', 1234],
  ['1\u00A0234', 1234],
  ['1\u202F234\u202F567', 1_234_567],
  ["1'234", 1234],
  ['1\u2019234', 1234],
  ['\u202D\u22121,035\u202C', -1035],
  ['- 5', -5],
  [1234.9, 1234],
  ['12.5', null],
  ['12,50', null],
  ['1,234.567', null],
  ['1234,567', null],
  ['1,2345', null],
  ['12/40', null],
  ['5k', null],
  ['+12', null],
  ['12-', null],
  ['...', null],
  ['', null],
  [null, null],
  ['99999999999999999', null],
])('reads %j as the amount %s', (text, expected) => {
  expect(parseTravianAmount(text)).toBe(expected);
});

test('an amount that can not be owed is unknown when it has a minus', () => {
  expect([parseAmount('\u22125'), parseAmount('5')]).toEqual([null, 5]);
});

// A plain blank groups digits only when the number is the whole text: ` 1 234` is 1234, but `2 3`
// is two numbers. `12.5` also counts as two, 12 and 5.
test.each([
  ['31 Phalanx', 31],
  ['Phalanx (1.234)', 1234],
  ['1\u00A0234 Phalanx', 1234],
  [' 1 234\n', 1234],
  ['2 3', null],
  ['level 12.5', null],
  ['none', null],
])('finds in %j the one amount %s', (text, expected) => {
  expect(onlyAmountIn(text)).toBe(expected);
});

// After a comma the strict reader takes two digits at most, since `1,234` could be a thousand. The
// lenient one matches the minus too, so that −3 is refused and not read as 3.
test.each([
  { text: '\u202D12.5\u202C', whole: 12.5, within: 12.5 },
  { text: '12,5 fields', whole: 12.5, within: 12.5 },
  { text: '87 %', whole: 87, within: 87 },
  { text: '7.0710678', whole: 7.0710678, within: 7.0710678 },
  { text: '12.5 кл.', whole: null, within: 12.5 },
  { text: '12.5 fields away', whole: null, within: 12.5 },
  { text: '(12.5)', whole: null, within: 12.5 },
  { text: '1,234', whole: null, within: 1.234 },
  { text: '\u22123', whole: null, within: null },
  { text: 'near', whole: null, within: null },
])('reads $text as the decimal $whole, and as the distance $within', ({ text, whole, within }) => {
  expect([parseDecimal(text), distanceIn(text)]).toEqual([whole, within]);
});

// In `40/1 120` the blank joins the digits only for the strict reader; within a sentence the ratio
// ends at 1.
test.each([
  { text: '\u202D12/40\u202C', whole: [12, 40], within: [12, 40] },
  { text: '\u202D40\u202C / \u202D1.120\u202C', whole: [40, 1120], within: [40, 1120] },
  { text: '40/1 120', whole: [40, 1120], within: [40, 1] },
  { text: 'Villages 3/5', whole: null, within: [3, 5] },
  { text: '1.5/3', whole: null, within: null },
  { text: '12', whole: null, within: null },
])('reads $text as the ratio $whole, and within a sentence as $within', ({ text, whole, within }) => {
  const pair = (read: typeof parseRatio) => {
    const ratio = read(text);
    return ratio && [ratio.nominator, ratio.denominator];
  };
  expect([pair(parseRatio), pair(ratioIn)]).toEqual([whole, within]);
});

// The first duration wins: 12 × 60 + 34 = 754, not the arrival time behind it. Four parts, or
// minutes above 59, are no duration.
test.each([
  ['0:05:09', 309],
  ['\u202D125:00:01\u202C', 450_001],
  ['in 0:12:34 hours', 754],
  ['Duration:0:12:34', 754],
  ['0:12:34: arrival at 14:05:09', 754],
  ['1:02:03:04', null],
  ['0:75:00', null],
  ['12:34', null],
  ['', null],
])('reads %j as %s seconds', (text, expected) => {
  expect(parseDurationSeconds(text)).toBe(expected);
});

// Here the last match wins, so a duration standing before the arrival time is passed over.
test.each([
  ['14:05', '14:05'],
  ['at \u202D14:05:09\u202C', '14:05:09'],
  ['in 1:05:09 hours at 14:05', '14:05'],
  ['Arrival:14:05', '14:05'],
  ['25:00', null],
])('reads %j as the time of day %s', (text, expected) => {
  expect(parseTimeOfDay(text)).toBe(expected);
});

// A whole number in the attribute beats the text; `7.5` is not one, so the text's 7 is used.
test.each([
  { text: '(\u202D\u221212\u202C', attribute: null, expected: -12 },
  { text: '\u202D7\u202C)', attribute: null, expected: 7 },
  { text: '...', attribute: ' -12 ', expected: -12 },
  { text: '7', attribute: '7.5', expected: 7 },
  { text: 'x: 12', attribute: null, expected: 12 },
  { text: '- 12', attribute: null, expected: -12 },
  { text: 'x', attribute: null, expected: null },
])('reads $text with the attribute $attribute as the coordinate $expected', ({ text, attribute, expected }) => {
  expect(parseTravianCoordinate(text, attribute)).toBe(expected);
});

test.each([
  ['/karte.php?x=-12&y=7', { x: -12, y: 7 }],
  ['/karte.php?x=-12', null],
])('the link %s leads to %j', (href, expected) => {
  expect(parseMapHref(href)).toEqual(expected);
});
