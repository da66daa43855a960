/*
 * Pins down three rules of the exchange with tables: how a stock is divided, what the gold budget
 * answers, and which check turns a dialog down. The bodies press each answer into a short text, a
 * price or the name of a failed check, so that a row can state it in one cell. All three functions
 * are called with plain values, without a page or a ledger.
 */
import { expect, test } from 'vitest';
import type { NpcDialogState } from '../dialog/reading.ts';
import { type DialogExpectation, verifyDialogState } from '../dialog/verification.ts';
import { evaluateNpcGoldBudget } from './goldBudget.ts';
import { calculateNpcTargetDistribution } from './targetDistribution.ts';

const amounts = (lumber: number, clay: number, iron: number, crop: number) => ({ lumber, clay, iron, crop });

// The columns are mode, wanted amounts, stock, warehouse capacity, granary capacity and answer. In
// the third row 6000 by equal weights would be 1500 each; the three warehouse goods are cut to
// 1000 and crop takes the remaining 3000. The last row has 2799 in stock where 2800 are wanted.
test.each([
  ['ratio', amounts(1, 1, 1, 1), 10, 100, null, '3 3 2 2'],
  ['ratio', amounts(1, 2, 4, 0), 10, 100, null, '1 3 6 0'],
  ['ratio', amounts(1, 1, 1, 1), 6000, 1000, 5000, '1000 1000 1000 3000 lumber:1500 clay:1500 iron:1500'],
  ['ratio', amounts(6, 3, 1, 0), 2500, 1000, null, '1000 1000 500 0 lumber:1500 clay:750'],
  ['ratio', amounts(1, 1, 1, 0), 3000, 1000, null, '1000 1000 1000 0'],
  ['ratio', amounts(1, 1, 1, 1), 7000, 1000, 3000, /\(1000\) \/ granary capacity \(3000\) across the 4 .*cannot fit$/],
  ['ratio', amounts(3, 1, 1, 1), 3000, 1000, null, /^granary capacity is unknown.* capped from lumber cannot/],
  ['ratio', amounts(1, 1, 1, 1), 0, 1000, null, /^originalSum must be a positive integer$/],
  ['exact', amounts(900, 700, 700, 500), 5000, 800, 4000, '800 700 700 2800 lumber:900'],
  ['exact', amounts(900, 700, 700, 500), 5000, 800, 2000, /crop \(2800\) exceeds .* after moving 100 above/],
  ['exact', amounts(900, 700, 700, 500), 5000, 800, null, /^granary capacity is unknown, so the 100 above/],
  ['exact', amounts(900, 700, 700, 500), 2799, 1000, 4000, /require more resources than are available/],
] as const)('%s %o of %i in %i and %s: %s', (mode, wanted, originalSum, warehouseCapacity, granaryCapacity, result) => {
  // The same amounts serve as weights and as exact targets, and the mode decides which of them is
  // used.
  const answer = calculateNpcTargetDistribution(
    { mode, ratioWeights: wanted, exactTargets: wanted },
    { originalSum, warehouseCapacity, granaryCapacity },
  );
  // The four amounts come first, then each capped resource with what it would have got. Its cap is
  // left out, as it already stands among the amounts.
  const told = answer.success
    ? [...Object.values(answer.target), ...answer.capped.map(({ key, from }) => `${key}:${from}`)].join(' ')
    : answer.reason;
  expect(told).toEqual(typeof result === 'string' ? result : expect.stringMatching(result));
});

// The columns are limit, spend so far, price, and the answers for an automatic and a manual run.
// With 60 of 100 spent, a price of 40 still fits and 41 does not. A limit of 0 is reached even
// while the price is unknown.
test.each([
  [null, 50, 3, 'allowed no-limit-configured', 'confirmation-required no-limit-configured'],
  [100, 60, 40, 'allowed within-daily-limit', 'allowed within-daily-limit'],
  [100, 60, 41, 'blocked daily-limit-reached', 'confirmation-required daily-limit-reached'],
  [0, 0, null, 'blocked daily-limit-reached', 'confirmation-required daily-limit-reached'],
  [100, null, 3, 'blocked ledger-unreadable', 'confirmation-required ledger-unreadable'],
  [null, null, 3, 'allowed no-limit-configured', 'confirmation-required no-limit-configured'],
])('limit %s, spent %s, price %s: %s; by hand %s', (dailyMaxSpend, spentToday, projectedSpend, automatic, manual) => {
  // Four askers are tried on each row. The automatic answer is expected twice, because a
  // confirmation without isManual must change nothing; a confirmed manual run passes whatever the
  // limit says.
  const told = [{}, { overrideConfirmed: true }, { isManual: true }, { isManual: true, overrideConfirmed: true }]
    .map((asker) => evaluateNpcGoldBudget({ dailyMaxSpend, spentToday, projectedSpend, ...asker }))
    .map(({ outcome, reason }) => `${outcome} ${reason}`);
  expect(told).toEqual([automatic, automatic, manual, 'allowed manual-override-confirmed']);
});

const target = amounts(400, 300, 200, 100);
/**
 * The target sits exactly on both limits: 400 lumber in a warehouse of 400, and 100 crop in a
 * granary of 100. That is why one unit less capacity fails below.
 */
const EXPECTED = {
  capitalVillageDid: '7',
  dialogVillageDid: '7',
  warehouseCapacity: 400,
  granaryCapacity: 100,
  target,
};
const READY: NpcDialogState = {
  original: amounts(0, 0, 0, 1000),
  originalSum: 1000,
  desired: target,
  newSum: 1000,
  remaining: 0,
  redeemButtonExists: true,
  redeemButtonEnabled: true,
  goldCost: 3,
};

// Each row spoils one thing in a dialog that would pass with a price of 3. The order of the checks
// shows as well: 99 crop also differs from the target, but the wrong total is reported first.
// Swapping lumber and clay keeps the total and fits the stores, so only the comparison with the
// target finds it.
test.each<[Partial<NpcDialogState & DialogExpectation>, string | number]>([
  [{}, 3],
  [{ granaryCapacity: null }, 3],
  [{ dialogVillageDid: null }, 'dialog-village-mismatch'],
  [{ originalSum: null }, 'invalid-original-sum'],
  [{ desired: { ...target, clay: 0 } }, 'desired-clay-not-positive'],
  [{ warehouseCapacity: 399 }, 'non-crop-exceeds-warehouse-capacity'],
  [{ desired: { ...target, crop: null } }, 'desired-crop-invalid'],
  [{ granaryCapacity: 99 }, 'crop-exceeds-granary-capacity'],
  [{ desired: { ...target, crop: 99 } }, 'desired-total-mismatch'],
  [{ newSum: null }, 'newsum-mismatch'],
  [{ remaining: 1 }, 'remaining-not-zero'],
  [{ desired: amounts(300, 400, 200, 100) }, 'target-mismatch'],
  [{ redeemButtonExists: false }, 'redeem-button-missing'],
  [{ redeemButtonEnabled: false }, 'redeem-button-disabled'],
  [{ goldCost: null }, 'invalid-gold-cost'],
])('a dialog with %o: %s', (change, priceOrFault) => {
  // The change is spread over both arguments, so a row can alter the dialog or the expectation
  // without saying which.
  const verdict = verifyDialogState({ ...READY, ...change }, { ...EXPECTED, ...change });
  expect(verdict.verified ? verdict.goldCost : verdict.failedCheck).toBe(priceOrFault);
});
