/*
 * Reads the dialog for finishing orders at once into plain data and names the selectors of that
 * dialog and its buttons. It judges nothing: counts and raw texts are passed on, so that surprises
 * such as a second dialog stay visible to whoever decides.
 */
import { DIALOG } from '../../../game/dialogs.ts';
import { TRAVIAN_BUILD_QUEUE_SELECTOR } from '../reading/gameQueue.page.ts';

export type FinishDialogRead = {
  dialogCount: number;
  /** Of the first dialog, as all that follows. */
  sectionCount: number;
  buildingSectionCount: number;
  /**
   * Texts as they stand on the page; null marks a missing element, which differs from an empty
   * text.
   */
  orders: { name: string | null; level: string | null }[];
  prices: string[];
  /** One for each confirm button. */
  confirmable: boolean[];
};

export const FINISH_DIALOG = DIALOG.finishing;
export const FINISH_BUTTON = `${TRAVIAN_BUILD_QUEUE_SELECTOR} button.finishNow`;
export const CONFIRM_BUTTON = `${FINISH_DIALOG} button.use`;

export function readFinishDialogInPage(dialogs: Element[]): FinishDialogRead {
  // Without a dialog each query gives an empty list, so the read still succeeds, with a
  // `dialogCount` of 0.
  const all = (selector: string) => [...(dialogs[0]?.querySelectorAll(selector) ?? [])];
  return {
    dialogCount: dialogs.length,
    sectionCount: all('.section').length,
    buildingSectionCount: all('.section.buildings').length,
    orders: all('.section li').map((order) => ({
      name: order.querySelector('.name')?.textContent ?? null,
      level: order.querySelector('.lvl')?.textContent ?? null,
    })),
    prices: all('.price .value').map(({ textContent }) => textContent ?? ''),
    confirmable: all('button.use').map((button) => !button.matches(':disabled, .disabled, [aria-disabled="true"]')),
  };
}
