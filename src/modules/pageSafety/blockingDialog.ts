import { DIALOG_CANCEL } from '../../game/dialogs.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { type DialogDismissal, dismissDialog } from './dismissDialog.ts';
import { DIALOG_OVERLAY_SELECTOR, findShownDialog } from './gameDialogs.ts';
import { isPlainVillageView } from './villageView.ts';

export type RecoveryOptions = {
  /** What was being pressed, for log lines. */
  context: string;
  log?: (line: string) => void;
};

/** Clears the way for a press that landed on a game dialog; only when it was dismissed is a second try worth it. */
export async function recoverFromBlockingDialogOverlay(
  page: GamePage,
  { context, log = console.log }: RecoveryOptions,
): Promise<DialogDismissal> {
  const { identified } = await findShownDialog(page);
  const overlay = identified ? `${DIALOG_OVERLAY_SELECTOR}:has(${identified})` : DIALOG_OVERLAY_SELECTOR;
  const answer = await dismissDialog(page, {
    dialogSelector: identified ?? overlay,
    cancelSelector: `${overlay} ${DIALOG_CANCEL}`,
    allowReload: isPlainVillageView(page.url()),
    context,
  });
  const { dismissed, via } = answer;
  if (via !== 'unidentified-dialog') {
    const outcome = dismissed ? `${via} → retry` : `not dismissed (${via}) → no retry`;
    log(`🧭 NAV | dialog overlay blocking ${context} → ${outcome}`);
  }
  return answer;
}
