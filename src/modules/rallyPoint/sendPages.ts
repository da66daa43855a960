import { waitForElement } from '../../game/elements.ts';
import { FRAME } from '../../game/frame.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { inTime } from '../../utils/inTime.ts';
import { type ConfirmPageRead, readConfirmPageInPage } from './confirmPage.page.ts';
import { SEND_SELECTORS } from './selectors.ts';
import { readSendFormInPage, type SendFormRead } from './sendForm.page.ts';

export type ReadOptions = { timeoutMs?: number };

/** Where a reader looks for the form, when not in the game's usual container and table. */
export type SendFormPlace = { sendRoot?: string; troops?: string };

const READ_TIMEOUT_MS = 5_000;

export const waitForSendForm = (page: GamePage, timeoutMs: number): Promise<boolean> =>
  waitForElement(page, SEND_SELECTORS.troopsTable, timeoutMs);

export const waitForConfirmPage = (page: GamePage, timeoutMs: number): Promise<boolean> =>
  waitForElement(page, SEND_SELECTORS.confirmForm, timeoutMs);

/** Structure and entries of the send form in one look; fails when the page does not answer in time. */
export function readSendForm(
  page: GamePage,
  { timeoutMs, sendRoot = SEND_SELECTORS.sendRoot, troops = 'table#troops' }: ReadOptions & SendFormPlace = {},
): Promise<SendFormRead> {
  const { tileDetails } = SEND_SELECTORS;
  const { activeVillage } = FRAME;
  return answered(page.evaluate(readSendFormInPage, { sendRoot, troops, tileDetails, activeVillage }), timeoutMs);
}

/** What Confirm would send, in one look; fails when the page does not answer in time. */
export function readConfirmPage(page: GamePage, { timeoutMs }: ReadOptions = {}): Promise<ConfirmPageRead> {
  const { confirmForm, troopsTable, confirmButton } = SEND_SELECTORS;
  return answered(page.evaluate(readConfirmPageInPage, { confirmForm, troopsTable, confirmButton }), timeoutMs);
}

function answered<T>(read: Promise<T>, timeoutMs = READ_TIMEOUT_MS): Promise<T> {
  return inTime(read, timeoutMs, () => new Error('The rally point did not answer in time.'));
}
