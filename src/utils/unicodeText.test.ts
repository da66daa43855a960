/*
 * Holds `isLetterOrNumber` against the Unicode tables of the runtime that the test runs on, and
 * checks how characters are counted and how a bad pattern is answered.
 */
import { expect, test } from 'vitest';
import { compileUnicodeRegExp, isLetterOrNumber, matchesEveryChar } from './unicodeText.ts';

test.each([
  { script: 'Latin, phonetic, Greek, Cyrillic', from: 0x20, to: 0x52f },
  { script: 'Hebrew, Arabic', from: 0x590, to: 0x6ff },
  { script: 'Devanagari', from: 0x900, to: 0x97f },
  { script: 'Thai', from: 0xe00, to: 0xe7f },
  { script: 'superscripts', from: 0x2070, to: 0x209f },
  { script: 'fractions', from: 0x2150, to: 0x218f },
  { script: 'kana, ideographs', from: 0x3000, to: 0x31ff },
  { script: 'Hangul', from: 0xac00, to: 0xd7ff },
  { script: 'full and half width', from: 0xff00, to: 0xffef },
])('tells letters and numbers as the Unicode tables do: $script', ({ from, to }) => {
  // Mismatches are gathered as hexadecimal codes, so one failure names every wrong character of
  // the range.
  const wrong: string[] = [];
  for (let code = from; code <= to; code += 1) {
    const char = String.fromCodePoint(code);
    // Unassigned code points are skipped, as they are neither letters nor numbers yet.
    if (/\p{Cn}/u.test(char)) continue;
    if (isLetterOrNumber(char) !== /[\p{L}\p{N}]/u.test(char)) wrong.push(code.toString(16));
  }
  expect(wrong).toEqual([]);
});

test('counts characters, not their halves', () => {
  // Each of these ideographs takes two UTF-16 units, so `length` is 4 while the count is 2.
  expect(matchesEveryChar('𠀀𠀀', isLetterOrNumber, 1, 2)).toBe(true);
  expect(matchesEveryChar('abc', isLetterOrNumber, 1, 2)).toBe(false);
  expect(matchesEveryChar('a!', isLetterOrNumber, 1, 2)).toBe(false);
  expect(isLetterOrNumber('')).toBe(false);
});

test('a pattern the runtime cannot compile is none', () => {
  // Under the `u` flag an unknown property name is a syntax error, which must come back as null.
  expect(compileUnicodeRegExp('\\p{NoSuchClass}', 'u')).toBeNull();
  expect(compileUnicodeRegExp('^\\p{L}$', 'u')?.test('ß')).toBe(true);
});
