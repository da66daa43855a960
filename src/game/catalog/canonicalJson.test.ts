/*
 * Pins the canonical text for a table of values and checks that digests and equality rest on that
 * text. A null in the table marks a value that is refused as a whole.
 */
import { expect, test } from 'vitest';
import { canonicalDigest, canonicalEquals, canonicalStringify } from './canonicalJson.ts';

/**
 * Used twice side by side, which is no circle: `write` takes a value off its path once it is
 * written, so only an ancestor counts.
 */
const shared = { x: 1 };
const circle: Record<string, unknown> = {};
circle.self = circle;

test.each([
  [{ b: 1, a: [true, null, 'x'] }, '{"a":[true,null,"x"],"b":1}'],
  [{ 9: 0, 10: 0, a: 0, B: 0 }, '{"10":0,"9":0,"B":0,"a":0}'],
  [[1e21, 1.5e-7, 0.000001, -0, 20], '[1e+21,1.5e-7,0.000001,0,20]'],
  [['"\\\n\u0001', 'é', '\ud800'], '["\\"\\\\\\n\\u0001","é","\\ud800"]'],
  [[{}, []], '[{},[]]'],
  [{ one: shared, two: shared }, '{"one":{"x":1},"two":{"x":1}}'],
  [{ a: undefined }, null],
  [[1, Number.NaN], null],
  [[() => 1], null],
  [{ deep: [10n] }, null],
  [{ since: new Date(0) }, null],
  [circle, null],
])('writes value %# one way only', (value, text) => {
  expect(canonicalStringify(value)).toBe(text);
});

test('digests and equality do not depend on the order of members', () => {
  expect(canonicalDigest({ a: 1, b: { c: 2, d: 3 } })).toBe(canonicalDigest({ b: { d: 3, c: 2 }, a: 1 }));
  expect(canonicalDigest({})).toBe('44136fa355b3678a1146ad16f7e8649e94fb4fc21fe77e8310c060f61caaff8a');
  expect(canonicalEquals({ a: 1, b: 2 }, { b: 2, a: 1 })).toBe(true);
  // NaN has no canonical text, and two missing texts do not count as equal.
  expect(canonicalEquals(Number.NaN, Number.NaN)).toBe(false);
});
