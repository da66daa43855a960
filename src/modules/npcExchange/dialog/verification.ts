/*
 * Decides from one reading of the dialog whether the redeem button may be pressed, and at what
 * price. It compares the reading with what the caller expects: the village, the capacities and the
 * calculated target. It touches no page and keeps no state, so the verdict holds only for the
 * moment of that reading. The rules build on each other: missing amounts are ruled out before they
 * are compared or summed.
 */
import type { ResourceAmounts } from '../../../config/npcExchange.ts';
import { NPC_RESOURCES, totalOf, WAREHOUSE_RESOURCES } from '../amounts.ts';
import type { NpcDialogState } from './reading.ts';
import { REDEEM_BUTTON_MISSING } from './redeem.ts';
import { NEW_SUM_SELECTOR, REDEEM_BUTTON_SELECTOR, REMAIN_SELECTOR, SUM_SELECTOR } from './selectors.ts';

export type DialogExpectation = {
  capitalVillageDid: string;
  dialogVillageDid: string | null;
  warehouseCapacity: number;
  /** Null when it was not read. */
  granaryCapacity: number | null;
  target: ResourceAmounts;
};

export type NpcDialogVerification =
  | { verified: true; goldCost: number }
  | { verified: false; failedCheck: string; reason: string; diagnostics: DialogDiagnostics };

/**
 * `expectedTotal` is the original sum and `actualTotal` is the page's own new sum, not the sum of
 * the desired fields. After a "desired-total-mismatch" the two can therefore be equal.
 */
export type DialogDiagnostics = Pick<NpcDialogState, 'original' | 'desired'> &
  Pick<DialogExpectation, 'target' | 'warehouseCapacity'> & {
    expectedTotal: number | null;
    actualTotal: number | null;
  };

/** Whether the dialog, as it stands, buys exactly the target in the capital. The first broken rule decides. */
export function verifyDialogState(state: NpcDialogState, expected: DialogExpectation): NpcDialogVerification {
  const { original, originalSum, desired, newSum, remaining, goldCost } = state;
  const { capitalVillageDid, dialogVillageDid, warehouseCapacity, granaryCapacity, target } = expected;
  const refuse = (failedCheck: string, reason: string): NpcDialogVerification => ({
    verified: false,
    failedCheck,
    reason,
    diagnostics: { original, desired, target, warehouseCapacity, expectedTotal: originalSum, actualTotal: newSum },
  });

  // A dialog id that could not be read is null and never equals the capital's, so it is refused
  // too.
  if (dialogVillageDid !== capitalVillageDid) {
    return refuse(
      'dialog-village-mismatch',
      `dialog villageId (${dialogVillageDid}) does not match capitalVillageDid (${capitalVillageDid})`,
    );
  }
  if (!originalSum) return refuse('invalid-original-sum', `original ${SUM_SELECTOR} is not a positive integer`);
  for (const [index, key] of WAREHOUSE_RESOURCES.entries()) {
    // Refuses an unreadable amount and a zero alike.
    if (!desired[key]) return refuse(`desired-${key}-not-positive`, `desired ${key} (desired${index}) is not positive`);
  }
  // An amount equal to the capacity still fits. Nulls were refused in the loop above, so the
  // fallback to 0 changes nothing here.
  if (WAREHOUSE_RESOURCES.some((key) => (desired[key] ?? 0) > warehouseCapacity)) {
    return refuse(
      'non-crop-exceeds-warehouse-capacity',
      `desired lumber/clay/iron must not exceed warehouse capacity (${warehouseCapacity})`,
    );
  }
  // Crop may be zero, unlike the other three, so only an unreadable value is refused.
  if (desired.crop === null) {
    return refuse('desired-crop-invalid', 'desired crop (desired3) is not a non-negative finite number');
  }
  // Without a granary reading this limit is skipped, not failed.
  if (granaryCapacity !== null && desired.crop > granaryCapacity) {
    return refuse(
      'crop-exceeds-granary-capacity',
      `desired crop must not exceed granary capacity (${granaryCapacity})`,
    );
  }
  // Adds up the fields themselves: 30000 + 30000 + 30000 + 10000 fits an original sum of 100000,
  // and one unit more or less is refused.
  if (totalOf(desired) !== originalSum) {
    return refuse(
      'desired-total-mismatch',
      `desired total (${totalOf(desired)}) does not equal the original sum (${originalSum})`,
    );
  }
  // The page's own total must agree as well; if it could not be read it is null and fails here.
  if (newSum !== originalSum) {
    return refuse(
      'newsum-mismatch',
      `${NEW_SUM_SELECTOR} (${newSum}) does not equal the original sum (${originalSum})`,
    );
  }
  if (remaining !== 0) return refuse('remaining-not-zero', `${REMAIN_SELECTOR} (${remaining}) is not zero`);
  // Equal totals don't prove the right split. With a target of 30, 30, 30, 10 and fields of 31,
  // 29, 30, 10 both sum to 100, yet lumber is refused.
  const off = NPC_RESOURCES.find((key) => desired[key] !== target[key]);
  if (off) {
    return refuse(
      'target-mismatch',
      `desired ${off} (${desired[off]}) does not match calculated target ${off} (${target[off]})`,
    );
  }
  // Asked before the enabled check, because a missing button also reads as not enabled.
  if (!state.redeemButtonExists) return refuse('redeem-button-missing', REDEEM_BUTTON_MISSING);
  if (!state.redeemButtonEnabled) {
    return refuse('redeem-button-disabled', `Redeem button (${REDEEM_BUTTON_SELECTOR}) is disabled`);
  }
  // An unreadable or zero price is refused, so a verified result always carries a cost above zero.
  if (!goldCost) {
    return refuse('invalid-gold-cost', `gold cost (${REDEEM_BUTTON_SELECTOR}[coins]) is not a positive finite integer`);
  }
  return { verified: true, goldCost };
}
