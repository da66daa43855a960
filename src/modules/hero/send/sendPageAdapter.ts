import type { GamePage } from '../../../utils/gamePage.ts';
import { humanMouseClick } from '../../../utils/hand/click.ts';
import { typeIntoField } from '../../../utils/hand/typing.ts';
import { inTime } from '../../../utils/inTime.ts';
import { readOr } from '../../../utils/readOr.ts';
import type { ConfirmPageRead } from '../../rallyPoint/confirmPage.page.ts';
import { provePostConfirm, readDeparture, readPostConfirm } from '../../rallyPoint/departure.ts';
import { HERO_UNIT_KEY, SEND_SELECTORS, troopInputSelector } from '../../rallyPoint/selectors.ts';
import type { SendFormRead } from '../../rallyPoint/sendForm.page.ts';
import { readConfirmPage, readSendForm, waitForConfirmPage, waitForSendForm } from '../../rallyPoint/sendPages.ts';
import { startReadBudget } from '../timing/readBudget.ts';
import type { SendTiming } from '../timing/sendTiming.ts';
import { type RaidLinkRead, readRaidLinksInPage } from './raidLinks.page.ts';
import { routingPathOf } from './sendLinks.ts';
import type { MissingFormRead, SendEvidence } from './sendResult.ts';

/** Every read, click and key of a send; it decides nothing. Waits answer false; all else throws what fails. */
export type SendPageAdapter = {
  readRaidLinks(): Promise<RaidLinkRead>;
  clickRaidLink(): Promise<unknown>;
  waitForSendForm(): Promise<boolean>;
  readMissingForm(): Promise<MissingFormRead>;
  readSendForm(): Promise<SendFormRead>;
  /** These two answer false, and touch nothing, unless their control is there exactly once. */
  enterHeroCount(): Promise<boolean>;
  clickSend(): Promise<boolean>;
  waitForConfirmPage(): Promise<boolean>;
  readConfirmPage(): Promise<ConfirmPageRead>;
  confirmButtonIsUnique(): Promise<boolean>;
  /** `isStillRight` is asked with the pointer on the button. */
  clickConfirmOnce(isStillRight: () => boolean): Promise<unknown>;
  readPostConfirm(homeVillageId: string): Promise<SendEvidence['postConfirm']>;
};

export function createSendPageAdapter(page: GamePage, { timings }: { timings: SendTiming }): SendPageAdapter {
  const { tileDetails, raidLink, sendRoot, troopsTable, okButton, confirmButton } = SEND_SELECTORS;
  const timeoutMs = timings.adapterReadTimeoutMs;
  const click = { timeout: timeoutMs, deadlineMs: timings.adapterClickDeadlineMs };
  const first = (selector: string) => page.locator(selector).first();
  const isUnique = async (selector: string) => (await page.locator(selector).count()) === 1;
  const tooLate = () => new Error('HERO adapter read budget spent');

  return {
    readRaidLinks: () => inTime(page.evaluate(readRaidLinksInPage, { tileDetails, raidLink }), timeoutMs, tooLate),
    clickRaidLink: () => humanMouseClick(page, first(raidLink), click),
    waitForSendForm: () => waitForSendForm(page, timings.sendFormTimeoutMs),
    async readMissingForm() {
      const leftMs = startReadBudget(timeoutMs);
      const count = async (selector: string) => {
        const limitMs = readOr(leftMs, null);
        return limitMs && inTime(page.locator(selector).count(), limitMs, tooLate).catch(() => null);
      };
      return {
        path: routingPathOf(page.url()),
        tileDialogCount: await count(tileDetails),
        sendRootCount: await count(sendRoot),
        troopsTableCount: await count(troopsTable),
      };
    },
    readSendForm: () => readSendForm(page, { timeoutMs }),
    async enterHeroCount() {
      const field = troopInputSelector(HERO_UNIT_KEY);
      if (!(await isUnique(field))) return false;
      await typeIntoField(page, first(field), '1', {
        site: 'HERO send typing',
        keyDelayMs: timings.typeDelayMs,
        click,
      });
      return true;
    },
    async clickSend() {
      if (!(await isUnique(okButton))) return false;
      await humanMouseClick(page, first(okButton), click);
      return true;
    },
    waitForConfirmPage: () => waitForConfirmPage(page, timings.confirmPageTimeoutMs),
    readConfirmPage: () => readConfirmPage(page, { timeoutMs }),
    confirmButtonIsUnique: () => isUnique(confirmButton),
    clickConfirmOnce: (isStillRight) =>
      humanMouseClick(page, first(confirmButton), { ...click, isStillRight: async () => isStillRight() }),
    async readPostConfirm(villageId) {
      const post = await readPostConfirm(page, timings.postConfirmTimeoutMs);
      const expected = { villageId, atHome: { [HERO_UNIT_KEY]: 1 } };
      return { ...post, departure: provePostConfirm(post) ? await readDeparture(page, expected) : 'unknown' };
    },
  };
}
