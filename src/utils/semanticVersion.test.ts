/*
 * Checks the ranking of versions against a hand-sorted list, then some tolerated spellings and
 * texts that must be refused.
 */
import { expect, test } from 'vitest';
import { parseSemanticVersion, tryCompareSemanticVersions } from './semanticVersion.ts';

/**
 * Strictly rising, as expected results come from positions: 1.2.3-1 at 1 against 1.2.3 at 7 must
 * give -1.
 */
const RISING = '0.9.0 1.2.3-1 1.2.3-RC 1.2.3-alpha 1.2.3-alpha.2 1.2.3-alpha.10 1.2.3-alpha.beta 1.2.3 1.9.9 1.10.0';

test('orders every pair of versions', () => {
  const versions = [...RISING.split(' ').entries()];
  for (const [one, left] of versions) {
    for (const [other, right] of versions) {
      expect([left, right, tryCompareSemanticVersions(left, right)]).toEqual([
        left,
        right,
        { valid: true, result: Math.sign(one - other) },
      ]);
    }
  }
  // Outer spaces, leading zeros and the build part do not count.
  expect(tryCompareSemanticVersions(' 1.2.3-01+b.5 ', '01.2.3-1')).toEqual({ valid: true, result: 0 });
  expect(tryCompareSemanticVersions('', 'x')).toMatchObject({ valid: false, side: 'left' });
});

test.each(['1.2', 'v1.2.3', '1.2.3-', '1.2.3+', '1.2.3-a..b', ' ', 3])('%j is no version', (text) => {
  expect(parseSemanticVersion(text)).toMatchObject({ valid: false, code: 'version-invalid' });
});
