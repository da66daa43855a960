/*
 * Pins down the exact text that the markup helpers produce, including the invisible direction
 * marks around amounts.
 */
import { expect, test } from 'vitest';
import { amount, duration, html, json } from './html.ts';

// Fractions are dropped, not rounded: 12,345.9 shows 12,345.
test.each([
  [0, '\u202D0\u202C'],
  [999, '\u202D999\u202C'],
  [12_345.9, '\u202D12,345\u202C'],
  [-1_035, '\u202D\u22121,035\u202C'],
])('writes the amount %d as the game does', (value, expected) => expect(amount(value)).toBe(expected));

// Hours run on past a day, so 97,200 seconds are 27 hours.
test.each([
  [0, '0:00:00'],
  [754, '0:12:34'],
  [97_200, '27:00:00'],
])('writes %d seconds', (seconds, expected) => expect(duration(seconds)).toBe(expected));

test('escapes values, keeps nested markup and leaves out what is false', () => {
  // The items are escaped here once; nesting them must not escape them again.
  const list = ['a&b', '<i>'].map((text) => html`<li>${text}</li>`);
  expect(html`<ul title="${'"'}">${list}${false}${null}</ul>`.markup).toBe(
    '<ul title="&quot;"><li>a&amp;b</li><li>&lt;i&gt;</li></ul>',
  );
  expect(json({ name: '</script>' }).markup).toBe('{"name":"\\u003c/script>"}');
});
