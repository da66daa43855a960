import { isOnPageOnce } from '../../game/elements.ts';
import { formSentBy, type GameForm } from '../../game/forms.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { type ClickOptions, humanMouseClick } from '../../utils/hand/click.ts';
import { type TypingOptions, typeIntoField } from '../../utils/hand/typing.ts';
import type { ConfirmPageRead } from './confirmPage.page.ts';
import { SEND_SELECTORS } from './selectors.ts';
import type { SendFormRead } from './sendForm.page.ts';
import { type ReadOptions, readConfirmPage, readSendForm } from './sendPages.ts';

/**
 * Eyes and hand on the send form and its confirmation page. What acts answers false, and touches nothing, unless its
 * control is there exactly once; all else throws what fails.
 */
export type SendHand = {
  readForm(): Promise<SendFormRead>;
  readConfirmation(): Promise<ConfirmPageRead>;
  enter(field: string, value: number): Promise<boolean>;
  press(control: string): Promise<boolean>;
  /** These two send what was last read, and fail with `FORM_CHANGED` when somebody has changed it since. */
  send(): Promise<boolean>;
  /** `isStillRight` is asked with the pointer on the button. */
  confirm(isStillRight: () => boolean): Promise<boolean>;
};

export function createSendHand(
  page: GamePage,
  { click = {}, ...options }: TypingOptions & ReadOptions & { click?: ClickOptions },
): SendHand {
  const { okButton, confirmButton } = SEND_SELECTORS;
  const sendForm = formSentBy(page, okButton);
  const confirmation = formSentBy(page, confirmButton);

  return {
    readForm: () => sendForm.read(() => readSendForm(page, options)),
    readConfirmation: () => confirmation.read(() => readConfirmPage(page, options)),
    async enter(field, value) {
      if (!(await isOnPageOnce(page, field))) return false;
      await typeIntoField(page, page.locator(field).first(), String(value), { ...options, click });
      return true;
    },
    async press(control) {
      if (!(await isOnPageOnce(page, control))) return false;
      await humanMouseClick(page, page.locator(control).first(), click);
      return true;
    },
    send: () => sendOnce(okButton, sendForm, click),
    confirm: (isStillRight) =>
      sendOnce(confirmButton, confirmation, { ...click, isStillRight: async () => isStillRight() }),
  };

  async function sendOnce(button: string, form: GameForm, options: ClickOptions): Promise<boolean> {
    if (!(await isOnPageOnce(page, button))) return false;
    await form.send(options);
    return true;
  }
}
