import { waitForElement } from '../../game/elements.ts';
import { FRAME } from '../../game/frame.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { inTime } from '../../utils/inTime.ts';
import { type ConfirmPageRead, readConfirmPageInPage } from './confirmPage.page.ts';
import { HERO_UNIT_KEY, SEND_CONTROLS, SEND_SELECTORS, TROOP_TABLE, troopControl } from './selectors.ts';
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
  {
    timeoutMs,
    sendRoot = SEND_SELECTORS.sendRoot,
    troops = `table${SEND_CONTROLS.troops}`,
  }: ReadOptions & SendFormPlace = {},
): Promise<SendFormRead> {
  const selectors = {
    sendRoot,
    troops,
    heroField: troopControl(HERO_UNIT_KEY),
    controls: SEND_CONTROLS,
    tileDetails: SEND_SELECTORS.tileDetails,
    activeVillage: FRAME.activeVillage,
  };
  return answered(page.evaluate(readSendFormInPage, selectors), timeoutMs);
}

/** What Confirm would send, in one look; fails when the page does not answer in time. */
export function readConfirmPage(page: GamePage, { timeoutMs }: ReadOptions = {}): Promise<ConfirmPageRead> {
  const { confirmForm, troopsTable, confirmButton } = SEND_SELECTORS;
  return answered(
    page.evaluate(readConfirmPageInPage, { confirmForm, troopsTable, confirmButton, headline: TROOP_TABLE.headline }),
    timeoutMs,
  );
}

function answered<T>(read: Promise<T>, timeoutMs = READ_TIMEOUT_MS): Promise<T> {
  return inTime(read, timeoutMs, () => new Error('The rally point did not answer in time.'));
}
