/*
 * Checks the identity rules of a send page against an expected village and a stock bar, one
 * deviation at a time, and then the test for a drawn form. Cases without a code expect the page to
 * be accepted.
 */
import { expect, test } from 'vitest';
import { goods, PLENTY, sendPage } from '../market.fixture.ts';
import { checkSendPageIdentity, isSendPageRendered } from './sendPageIdentity.ts';

const BAR = { villageId: '2', ...PLENTY };

// The first two rows sit on either side of the relative tolerance, one unit apart. In the third
// the bar shows 1,000 and the form 1,300: a tenth would allow 100, but the absolute 300 applies
// and is just met. The row with `x: null` passes despite its other `y`, because coordinates are
// compared only when both are known.
test.each([
  { page: { stock: { ...PLENTY, wood: 8_100 } }, code: undefined },
  { page: { stock: { ...PLENTY, wood: 8_099 } }, code: 'market-page-stock-mismatch' },
  { page: { stock: { ...PLENTY, wood: 1_300 } }, stockBar: { ...BAR, wood: 1_000 }, code: undefined },
  { page: { marketplaceLevel: 6 }, code: 'market-page-inconsistent' },
  { page: { activeVillage: { villageId: null, x: 2, y: 0 } }, code: 'market-page-unverified' },
  { page: { activeVillage: { villageId: '3', x: 2, y: 0 } }, code: 'market-page-foreign-village' },
  { page: { activeVillage: { villageId: '2', x: 3, y: 0 } }, code: 'market-page-foreign-village' },
  { page: { activeVillage: { villageId: '2', x: null, y: 5 } }, code: undefined },
  { stockBar: null, code: 'market-page-unverified' },
  { stockBar: { ...BAR, iron: null }, code: 'market-page-unverified' },
  { stockBar: { ...BAR, villageId: '3' }, code: 'market-page-foreign-village' },
])('$page beside $stockBar: $code', ({ page, stockBar = BAR, code }) => {
  const expected = { expectedVillageId: '2', expectedCoordinates: { x: 2, y: 0 }, stockBar };
  expect(checkSendPageIdentity(sendPage(page), expected)?.code).toBe(code);
});

test('a form of four zeros, or of another village, is not drawn yet', () => {
  expect(isSendPageRendered(sendPage(), '2')).toBe(true);
  expect(isSendPageRendered(sendPage(), '3')).toBe(false);
  expect(isSendPageRendered(sendPage({ stock: goods({}) }), '2')).toBe(false);
});
