/*
 * Decides whether an open finishing dialog may be confirmed, by comparing what was read from it
 * with the orders that are expected. The checks run from the dialog's shape through its price and
 * orders to its button, and the first that fails gives the reason.
 */
import { onlyAmountIn } from '../../../game/texts.ts';
import type { FinishedOrder } from '../../gold/journalEntry.ts';
import { parseTravianBuildQueueLevel } from '../reading/gameQueueReader.ts';
import { collapsedText } from '../reading/pageText.ts';
import type { FinishDialogRead } from './finishDialog.page.ts';
import { GOLD_FINISH_PRICE } from './goldDecision.ts';

export type DialogRefusal =
  | 'dialog-missing'
  | 'dialog-not-unique'
  | 'dialog-unfamiliar-section'
  | 'dialog-price-mismatch'
  | 'dialog-orders-unreadable'
  | 'dialog-orders-mismatch'
  | 'dialog-use-button-missing';

/** Null only for one dialog that offers exactly these orders, and nothing else, at the known price. */
export function judgeFinishDialog(dialog: FinishDialogRead, expected: readonly FinishedOrder[]): DialogRefusal | null {
  if (dialog.dialogCount === 0) return 'dialog-missing';
  if (dialog.dialogCount > 1) return 'dialog-not-unique';
  // Both counts must be 1: a buildings section beside another kind gives 2 and 1, and is refused
  // because confirming would cover more than the expected orders.
  if (dialog.sectionCount !== 1 || dialog.buildingSectionCount !== 1) return 'dialog-unfamiliar-section';
  // Exactly one price is accepted; a missing one stays null and fails the comparison.
  const [price = null, ...otherPrices] = dialog.prices;
  if (otherPrices.length > 0 || onlyAmountIn(price) !== GOLD_FINISH_PRICE) return 'dialog-price-mismatch';

  const offered = dialog.orders.map(({ name, level }) => ({
    buildingName: collapsedText(name),
    targetLevel: parseTravianBuildQueueLevel(level),
  }));
  // A level of 0 counts as unreadable, like null.
  if (offered.some(({ buildingName, targetLevel }) => !buildingName || !targetLevel)) return 'dialog-orders-unreadable';
  if (fingerprint(offered) !== fingerprint(expected)) return 'dialog-orders-mismatch';
  return dialog.confirmable.length === 1 && dialog.confirmable[0] ? null : 'dialog-use-button-missing';
}

/**
 * Sorting makes the order of the rows irrelevant, while duplicates still count: two equal orders
 * do not match a single one.
 */
function fingerprint(orders: readonly { buildingName: string | null; targetLevel: number | null }[]): string {
  return JSON.stringify(orders.map(({ buildingName, targetLevel }) => `${targetLevel} ${buildingName}`).sort());
}
