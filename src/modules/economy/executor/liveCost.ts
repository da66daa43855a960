/*
 * Checks the price on the open page against the planned one, then against what the village can
 * store and what it holds. The answer is either the cost that was read or a refusal, which callers
 * tell apart with `isRefusal`.
 */
import type { GamePage, Locator } from '../../../utils/gamePage.ts';
import { RESOURCE_KEYS } from '../../../utils/resources.ts';
import { getEconomySnapshot, getUpgradeCostFromPage } from '../reading/stockReader.ts';
import type { NextBuildAttempt } from '../tasks/buildAttempt.ts';
import { checkCapacityForUpgrade, type UpgradeCost } from '../village/stock.ts';
import { BUILD_EXACT_EXECUTOR_CODE as CODE } from './executorCodes.ts';
import { type ExecutorRefusal, refusal } from './executorResult.ts';

/** The page's price, when it is the planned one and the village can pay it. A read that fails is a refusal too. */
export async function verifyLiveCostAndResources(
  page: GamePage,
  { cost: expected }: NextBuildAttempt,
  { costScope }: { costScope?: Locator } = {},
): Promise<UpgradeCost | ExecutorRefusal> {
  // Each read turns its own failure into null, so the refusal can still say whether the price or
  // the balance was missing.
  const [cost, economy] = await Promise.all([
    getUpgradeCostFromPage(page, { scope: costScope }).catch(() => null),
    getEconomySnapshot(page).catch(() => null),
  ]);
  if (!cost) return refusal(CODE.LIVE_COST_UNAVAILABLE);
  // An attempt without a planned cost ends here too, since no amount equals undefined.
  if (RESOURCE_KEYS.some((key) => cost[key] !== expected?.[key])) {
    return refusal(CODE.LIVE_COST_MISMATCH, { expected, observed: cost });
  }

  const stock = economy?.currentResources;
  if (!economy || !stock) return refusal(CODE.RESOURCE_BALANCE_UNAVAILABLE);
  // Capacity comes before balance, because waiting cannot gather more than the stores hold: a
  // price of 900 with room for 800 is a storage refusal, whatever the stock.
  const { ok, reason, missing } = checkCapacityForUpgrade(cost, economy.maxCapacity);
  if (!ok) return refusal(CODE.STORAGE_CAPACITY_INSUFFICIENT, { reason, missing });
  // A stock equal to the price is enough. With 700 in stock and 750 asked, the shortfall lists
  // that resource as available 700, required 750.
  const short = RESOURCE_KEYS.filter((key) => stock[key] < cost[key]);
  if (short.length === 0) return cost;
  const shortfall = Object.fromEntries(short.map((key) => [key, { available: stock[key], required: cost[key] }]));
  return refusal(CODE.RESOURCE_INSUFFICIENT, { shortfall });
}
