/*
 * Checks the settings of the automatic exchange and works out the crop at which one is due.
 */
import type { Config } from '../../../config/config.ts';
import { failure } from '../../../utils/results.ts';
import type { Outcome } from '../outcome.ts';

export type AutoConfig = Config['npcExchange']['auto'];

export type Thresholds = Pick<AutoConfig, 'minimumCropToExchange' | 'cropFillPercentToExchange'>;

/** In whole minutes. */
export type IntervalRange = { min: number; max: number };

export type ValidAutoConfig = Thresholds & IntervalRange;

export function validateNpcAutoConfig(auto: AutoConfig): Outcome<ValidAutoConfig> {
  const { minimumCropToExchange, cropFillPercentToExchange } = auto;
  const { min, max } = auto.checkIntervalMinutesRange;
  if (![min, max].every((minutes) => Number.isFinite(minutes) && minutes > 0)) {
    return failure('checkIntervalMinutesRange.min/max must be finite positive numbers');
  }
  // Compared before rounding, which can't reverse the order: 1.2 and 1.4 both become 1.
  if (min > max) return failure('checkIntervalMinutesRange.min must be less than or equal to max');
  if (!Number.isInteger(minimumCropToExchange) || minimumCropToExchange < 0) {
    return failure('minimumCropToExchange must be a finite non-negative integer');
  }
  // Written as a negation so that NaN, which fails both comparisons, is refused as well.
  if (!(cropFillPercentToExchange > 0 && cropFillPercentToExchange <= 100)) {
    return failure('cropFillPercentToExchange must be finite, greater than 0, and <= 100');
  }
  return {
    success: true,
    min: Math.round(min),
    max: Math.round(max),
    minimumCropToExchange,
    cropFillPercentToExchange,
  };
}

/** The crop at which an exchange is due. */
export function computeNpcCropTarget(granaryCapacity: number, thresholds: Thresholds): number {
  const { minimumCropToExchange, cropFillPercentToExchange } = thresholds;
  // The higher of the two thresholds decides. At a capacity of 80000, 90% is 72000: a minimum of
  // 50000 leaves it at 72000, one of 75000 raises it to 75000. Rounded up, so that a whole amount
  // at the target is never below the share.
  return Math.ceil(Math.max(minimumCropToExchange, (granaryCapacity * cropFillPercentToExchange) / 100));
}
