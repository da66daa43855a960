/*
 * Presses the redeem button through the form and sorts what is known afterwards: proven, possibly
 * received, or surely not pressed. Errors from the send are classified by their kind and by
 * whether the gate had already agreed. Only a send that returns leads on to `proveRedeem`, which
 * looks for the dialog or the button to vanish. Neither method throws for a page that fails; the
 * answer carries the reason instead.
 */
import { countOnPage } from '../../../game/elements.ts';
import { FORM_CHANGED, type GameForm, isFormChanged } from '../../../game/forms.ts';
import { errorCode, safeErrorMessage } from '../../../utils/errors.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { HUMAN_MOUSE_TARGET_CHANGED } from '../../../utils/hand/click.ts';
import { isUnpressedClickError } from '../../../utils/hand/clickErrors.ts';
import { isPageCoveredError } from '../../../utils/pageInputGate.ts';
import { DIALOG_SELECTOR, REDEEM_BUTTON_SELECTOR } from './selectors.ts';

export type Redeem =
  | { outcome: 'proven'; reason: null }
  /** The game may have received the press. */
  | { outcome: 'unproven'; reason: string }
  /** The button never went down: it could not, or it no longer might. */
  | { outcome: 'not-pressed' | 'not-allowed'; reason: string };

/**
 * Shared with `verifyDialogState`, so a missing button reads the same before the press and at it.
 */
export const REDEEM_BUTTON_MISSING = `Redeem button (${REDEEM_BUTTON_SELECTOR}) not found`;

const NO_LONGER_WANTED =
  'The exchange is no longer wanted as it stands (stopped, OFF, inspection mode or other settings)';
const GONE_TIMEOUT_MS = 10_000;

/** The one press that costs gold; the gate is asked when the pointer rests on the button. */
export async function clickRedeemButtonAndVerify(
  page: GamePage,
  form: GameForm,
  isStillAllowed: () => boolean,
): Promise<Redeem> {
  // Keeps the gate's last answer for the catch below. While it is false, the go-ahead was never
  // given and an error can't have followed a press.
  let wasCleared = false;
  try {
    if ((await countOnPage(page, REDEEM_BUTTON_SELECTOR)) === 0)
      return { outcome: 'not-pressed', reason: REDEEM_BUTTON_MISSING };
    await form.send({
      async isStillRight() {
        wasCleared = isStillAllowed();
        return wasCleared;
      },
    });
  } catch (error) {
    if (isFormChanged(error)) return { outcome: 'not-pressed', reason: FORM_CHANGED };
    // Must come before the general case: a gate that refused leaves `wasCleared` false, and the
    // refusal would otherwise be reported as a plain "not-pressed".
    if (errorCode(error) === HUMAN_MOUSE_TARGET_CHANGED) return { outcome: 'not-allowed', reason: NO_LONGER_WANTED };
    // Doubt counts as a possible press. "Target closed" before the gate gives "not-pressed"; after
    // it, the same error gives "unproven", unless it is one of the kinds that show the button
    // never went down.
    const isUnpressed = !wasCleared || isUnpressedClickError(error) || isPageCoveredError(error);
    const reason = `Unable to click Redeem: ${safeErrorMessage(error)}`;
    return { outcome: isUnpressed ? 'not-pressed' : 'unproven', reason };
  }
  return proveRedeem(page);
}

async function proveRedeem(page: GamePage): Promise<Redeem> {
  const unproven = (why: string): Redeem => ({
    outcome: 'unproven',
    reason: `Could not verify redeem completion (${why})`,
  });
  try {
    // The dialog's leaving the page is the first proof. If the wait fails, a missing button is
    // accepted too; if that count also throws, the catch makes the result unproven.
    const waiting = page.locator(DIALOG_SELECTOR).first().waitFor({ state: 'detached', timeout: GONE_TIMEOUT_MS });
    const isGone = await waiting.then(
      () => true,
      async () => (await countOnPage(page, REDEEM_BUTTON_SELECTOR)) === 0,
    );
    return isGone ? { outcome: 'proven', reason: null } : unproven('dialog/button still present after clicking');
  } catch (error) {
    return unproven(`the page did not answer: ${safeErrorMessage(error)}`);
  }
}
