/*
 * Closes a game dialog and tells how that ended. It first finds out whether the dialog is gone,
 * known or unknown, then presses the cancel button, waits for the dialog to go and, where allowed,
 * loads the page anew. The page is asked whether it is free before the press and again before the
 * reload. Success is claimed only when the dialog was seen to be gone; failed reads, clicks and
 * reloads become answers instead of errors.
 */
import type { GamePage } from '../../utils/gamePage.ts';
import { humanMouseClick } from '../../utils/hand/click.ts';
import { humanPause } from '../../utils/pace.ts';
import {
  isPageCoveredError,
  pageInputBlockedReason,
  withIdentifiedDialogCloseAllowed,
} from '../../utils/pageInputGate.ts';
import { pollUntil } from '../../utils/pollUntil.ts';
import { findShownDialog } from './gameDialogs.ts';
import { isPageFree } from './installedGuard.ts';
import { reportUnidentifiedDialogUntouched } from './untouchedDialog.ts';

export type DialogDismissal = { dismissed: boolean; via: DialogDismissVia };
type DialogDismissVia = (typeof DIALOG_DISMISS_VIA)[keyof typeof DIALOG_DISMISS_VIA];

export type DismissOptions = {
  dialogSelector: string;
  /** Finds the one cancel button of this dialog. */
  cancelSelector: string;
  /** Whether the page may be loaded anew when its dialog does not close: not where that repeats something. */
  allowReload?: boolean;
  /** Who asks, for log lines. */
  context: string;
};

const DIALOG_DISMISS_VIA = {
  ALREADY_CLOSED: 'already-closed',
  CLOSED: 'closed',
  RELOADED: 'reloaded',
  NO_CLOSE_BUTTON: 'no-close-button',
  CLOSE_UNPROVEN: 'close-unproven',
  RELOAD_FAILED: 'reload-failed',
  RELOAD_UNPROVEN: 'reload-unproven',
  UNIDENTIFIED_DIALOG: 'unidentified-dialog',
  PAGE_COVERED: 'page-covered',
} as const;

/**
 * How long a pressed dialog may take to go before the press counts as unproven.
 */
const CLOSE_PROOF = { timeoutMs: 4_500, pauseMs: [150, 300] } as const;
const RELOAD_TIMEOUT_MS = 60_000;

/** Closes a game dialog by its own cancel button, and only one that it identifies; any other is left as it is. */
export async function dismissDialog(page: GamePage, options: DismissOptions): Promise<DialogDismissal> {
  const { dialogSelector, cancelSelector, allowReload = false, context } = options;
  const found = await stateOfDialog(page, dialogSelector);
  if (found === 'gone') return dismissal('already-closed');
  if (found === 'unidentified') return reportUnidentifiedDialogUntouched(context);
  // Opened only for an identified dialog, and it spans the reload as well as the press.
  return withIdentifiedDialogCloseAllowed(async () => {
    if (!(await mayTouch())) return dismissal('page-covered');
    const press = await pressCancel(page, cancelSelector);
    if (press === 'page-covered') return dismissal(press);
    if (press === 'pressed' && (await isSoonGone())) return dismissal('closed');
    // A press without effect and a press that never happened both get here; only the answer tells
    // them apart, and with allowReload both go on to the reload.
    if (!allowReload) return dismissal(press === 'pressed' ? 'close-unproven' : 'no-close-button');

    await humanPause(800, 2_500);
    // Asked again because a cover may have come up during the press, the wait for its proof or the
    // pause.
    if (!(await mayTouch())) return dismissal('page-covered');
    try {
      await page.reload({ waitUntil: 'domcontentloaded', timeout: RELOAD_TIMEOUT_MS });
    } catch {
      return dismissal('reload-failed');
    }
    // A page that cannot be read after the reload counts as 'unidentified', so it ends as
    // 'reload-unproven' and not as a success.
    return dismissal((await stateOfDialog(page, dialogSelector)) === 'gone' ? 'reloaded' : 'reload-unproven');
  });

  async function isSoonGone(): Promise<boolean> {
    const state = await pollUntil(
      () => stateOfDialog(page, dialogSelector),
      (now) => now === 'gone',
      CLOSE_PROOF,
    );
    return state === 'gone';
  }

  async function mayTouch(): Promise<boolean> {
    // The input block is read last, after the awaited look at the page, so it is as fresh as
    // possible at the touch.
    return (await isPageFree(page, context)) && !pageInputBlockedReason();
  }
}

/** A dialog that cannot be read counts as one that nobody knows. */
async function stateOfDialog(page: GamePage, selector: string): Promise<'gone' | 'identified' | 'unidentified'> {
  try {
    const { isShown, identified } = await findShownDialog(page);
    const isVisible = await page.locator(selector).first().isVisible();
    // Gone needs both views to agree. If a dialog is shown but the selector finds nothing visible,
    // it is another dialog than the expected one and counts as unidentified.
    if (!isShown && !isVisible) return 'gone';
    return identified !== null && isVisible ? 'identified' : 'unidentified';
  } catch {
    return 'unidentified';
  }
}

async function pressCancel(page: GamePage, selector: string): Promise<'pressed' | 'not-pressed' | 'page-covered'> {
  try {
    const cancel = page.locator(selector);
    // With no match there is nothing to press, and with two it is open which one belongs to this
    // dialog, so neither is tried.
    if ((await cancel.count()) !== 1) return 'not-pressed';
    await humanMouseClick(page, cancel);
    return 'pressed';
  } catch (error) {
    // A cover is told apart because it must also stop the reload; after any other failed click the
    // reload may still be tried.
    return isPageCoveredError(error) ? 'page-covered' : 'not-pressed';
  }
}

function dismissal(via: DialogDismissVia): DialogDismissal {
  return { dismissed: via === 'already-closed' || via === 'closed' || via === 'reloaded', via };
}
