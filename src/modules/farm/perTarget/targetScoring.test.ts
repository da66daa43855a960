/*
 * Pins down the score of each strategy and the order of the results. A null in the table means
 * that the target is left out altogether, not that it scores null.
 */
import { expect, test } from 'vitest';
import { evaluateAndSortTargets } from './targetScoring.ts';

/**
 * Under `roi` this row gives 300 / (2 * 5) = 30; each case below changes one field of it.
 */
const ROW = { statusFlag: 'safe', isUnsafeLastRaid: false, loot: 300, distance: 5 } as const;

test.each([
  { why: 'loot by the way there and back', row: {}, roi: 30, bounty: 300, hybrid: 300 / Math.sqrt(5) },
  { why: 'a near target counts as one field away', row: { distance: 0.4 }, roi: 150, bounty: 300, hybrid: 300 },
  { why: 'unknown distance', row: { distance: null }, roi: null, bounty: 300, hybrid: 1 },
  { why: 'unknown loot', row: { loot: null }, roi: null, bounty: 1, hybrid: 1 },
  { why: 'nothing to loot', row: { loot: 0 }, roi: null, bounty: null, hybrid: null },
  { why: 'troops lost', row: { isUnsafeLastRaid: true }, roi: null, bounty: null, hybrid: null },
  { why: 'icons of a loss', row: { statusFlag: 'partial_loss' as const }, roi: null, bounty: null, hybrid: null },
])('$why', ({ row, why: _why, ...expected }) => {
  for (const strategy of ['roi', 'bounty', 'hybrid'] as const) {
    const [scored] = evaluateAndSortTargets([{ ...ROW, ...row }], strategy);
    expect(scored?.score ?? null).toBe(expected[strategy]);
  }
});

// All rows share one distance, so loot alone decides; ids 0 and 2 tie at 100 and stay in that
// order.
test('the best comes first, and equals keep their order', () => {
  const rows = [100, 300, 100, 200].map((loot, id) => ({ ...ROW, loot, id }));
  expect(evaluateAndSortTargets(rows).map(({ id }) => id)).toEqual([1, 3, 0, 2]);
});
