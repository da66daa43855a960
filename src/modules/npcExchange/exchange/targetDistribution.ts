/*
 * Turns the configured distribution into four amounts for the stock at hand. In exact mode the
 * wanted amounts are cut to the warehouse and crop takes all that is left; otherwise the stock is
 * shared by weight, and what a full store can't hold is shared again among the others. Both ways
 * fail with a reason when a known capacity would be exceeded, and both list the resources they
 * capped, with the amount before and after.
 */
import type { Config } from '../../../config/config.ts';
import type { ResourceAmounts } from '../../../config/npcExchange.ts';
import { failure } from '../../../utils/results.ts';
import { eachNpcResource, NPC_RESOURCES, type NpcResource, totalOf, WAREHOUSE_RESOURCES } from '../amounts.ts';
import type { Outcome } from '../outcome.ts';

export type Stores = {
  /** All four resources together. */
  originalSum: number;
  warehouseCapacity: number;
  /** Null when it was not read: then crop has no cap, and takes no other resource's excess. */
  granaryCapacity: number | null;
};

type CappedTarget = { key: NpcResource; from: number; to: number };

export type TargetDistribution = Outcome<{ target: ResourceAmounts; capped: CappedTarget[] }>;

/** The four amounts to ask the merchant for; they add up to the stock, and each fits its store. */
export function calculateNpcTargetDistribution(
  { mode, ratioWeights, exactTargets }: Config['npcExchange']['targetDistribution'],
  stores: Stores,
): TargetDistribution {
  if (stores.originalSum <= 0) return failure('originalSum must be a positive integer');
  return mode === 'exact'
    ? calculateExactTargetDistribution(exactTargets, stores)
    : calculateTargetDistribution(ratioWeights, stores);
}

function calculateTargetDistribution(weights: ResourceAmounts, stores: Stores): TargetDistribution {
  const { originalSum, warehouseCapacity, granaryCapacity } = stores;
  // Infinity stands in for an unknown granary, so crop always passes the fit check and is never
  // found overflowing.
  const caps = eachNpcResource((key) => (key === 'crop' ? (granaryCapacity ?? Infinity) : warehouseCapacity));
  const weighted = NPC_RESOURCES.filter((key) => weights[key] > 0);
  // Later steps rely on this check. Without any positive weight the caps add up to 0 and the run
  // stops here, before a division by a total weight of 0. It also ensures that fillOverflowing
  // leaves at least one resource free, as all of them can overflow only if the stock exceeds all
  // the caps together.
  if (totalOf(caps, weighted) < originalSum) {
    const granary = weights.crop > 0 ? ` / granary capacity (${granaryCapacity})` : '';
    return failure(
      `total (${originalSum}) exceeds warehouse capacity (${warehouseCapacity})${granary} across the ${weighted.length} weighted resources (${weighted.join(', ')}); it cannot fit`,
    );
  }

  const { free, restSum } = fillOverflowing(originalSum, weighted, weights, caps);
  const full = weighted.filter((key) => !free.includes(key));
  // With a crop weight of 0 the excess goes to other warehouse goods, so the granary need not be
  // known.
  if (granaryCapacity === null && weights.crop > 0 && full.length > 0) {
    return failure(
      `granary capacity is unknown, so the excess above warehouse capacity (${warehouseCapacity}) capped from ${full.join(', ')} cannot be moved onto crop safely`,
    );
  }
  // Calculated only to report what each capped resource would have got; the target itself is built
  // from the caps and rest.
  const uncapped = apportion(originalSum, weighted, weights);
  const rest = apportion(restSum, free, weights);
  return {
    success: true,
    target: eachNpcResource((key) => (full.includes(key) ? caps[key] : rest[key])),
    capped: full.map((key) => ({ key, from: uncapped[key], to: caps[key] })),
  };
}

function calculateExactTargetDistribution(wanted: ResourceAmounts, stores: Stores): TargetDistribution {
  const { originalSum, warehouseCapacity, granaryCapacity } = stores;
  if (totalOf(wanted) > originalSum) return failure('Exact NPC targets require more resources than are available.');

  const stored = eachNpcResource((key) => Math.min(wanted[key], warehouseCapacity));
  // Crop is whatever the three warehouse goods leave over, which may be more than was wanted. For
  // 900, 700, 700, 500 out of 5000 with a warehouse of 800, they store 2200, crop becomes 2800 and
  // the excess is 100.
  const crop = originalSum - totalOf(stored, WAREHOUSE_RESOURCES);
  const excess = totalOf(wanted, WAREHOUSE_RESOURCES) - totalOf(stored, WAREHOUSE_RESOURCES);
  const moved = `${excess} above warehouse capacity (${warehouseCapacity})`;
  if (excess > 0 && granaryCapacity === null) {
    return failure(`granary capacity is unknown, so the ${moved} cannot be moved onto crop safely`);
  }
  // This also applies without any excess, since unassigned stock alone can overfill the granary.
  if (granaryCapacity !== null && crop > granaryCapacity) {
    const after = excess > 0 ? ` after moving ${moved} to crop` : '';
    return failure(`calculated target for crop (${crop}) exceeds granary capacity (${granaryCapacity})${after}`);
  }
  const full = WAREHOUSE_RESOURCES.filter((key) => wanted[key] > warehouseCapacity);
  return {
    success: true,
    target: { ...stored, crop },
    capped: full.map((key) => ({ key, from: wanted[key], to: warehouseCapacity })),
  };
}

/** Fills every store whose share would not fit, round by round; answers who is left, and what for them. */
function fillOverflowing(
  sum: number,
  keys: readonly NpcResource[],
  weights: ResourceAmounts,
  caps: ResourceAmounts,
): { free: readonly NpcResource[]; restSum: number } {
  // Multiplied out instead of divided, so no rounding enters the comparison. For 2500 by weights
  // 6, 3, 1 and caps of 1000, lumber is over (15000 > 10000) and clay is not (7500). In the next
  // round 1500 are left for weights 3 and 1, and now clay is over too (4500 > 4000).
  const overflowing = keys.filter((key) => sum * weights[key] > caps[key] * totalOf(weights, keys));
  if (overflowing.length === 0) return { free: keys, restSum: sum };
  const others = keys.filter((key) => !overflowing.includes(key));
  // Filling a store raises the shares of the others, hence another round. It ends because the list
  // of keys gets shorter each time.
  return fillOverflowing(sum - totalOf(caps, overflowing), others, weights, caps);
}

/** By weight; what rounding leaves over goes to the largest fractions. */
function apportion(sum: number, keys: readonly NpcResource[], weights: ResourceAmounts): ResourceAmounts {
  const totalWeight = totalOf(weights, keys);
  // For 10 by weights 1, 2, 4 the floors are 1, 2, 5, which leaves 2 units. The remainders by 7
  // are 3, 6, 5, so clay and iron get one each: 1, 3, 6.
  const shares = eachNpcResource((key) => (keys.includes(key) ? Math.floor((sum * weights[key]) / totalWeight) : 0));
  const fractionOf = (key: NpcResource) => (sum * weights[key]) % totalWeight;
  // The sort is stable, so equal fractions keep the order of keys: 10 by four equal weights
  // becomes 3, 3, 2, 2.
  const ranked = keys.toSorted((one, other) => fractionOf(other) - fractionOf(one));
  // Rounding down loses less than one unit per key, so there are fewer units left than keys and
  // none gets two.
  for (const key of ranked.slice(0, sum - totalOf(shares))) shares[key] += 1;
  return shares;
}
