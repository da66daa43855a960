/*
 * Binds the steps of a send to one page and one set of timings. Reads and clicks of the dialog are
 * made here, while filling in the form, sending it and confirming are delegated to a shared hand
 * built with the same limits. The caller sets the order of the calls and judges the reads; the
 * adapter keeps no progress between them. The two late reads differ in kind: the missing-form read
 * turns failed counts into null, whereas the post-confirm read lets its errors out.
 */
import { countOnPage, isOnPageOnce } from '../../../game/elements.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { humanMouseClick } from '../../../utils/hand/click.ts';
import { inTime } from '../../../utils/inTime.ts';
import { readOr } from '../../../utils/readOr.ts';
import type { ConfirmPageRead } from '../../rallyPoint/confirmPage.page.ts';
import { provePostConfirm, readDeparture, readPostConfirm } from '../../rallyPoint/departure.ts';
import { HERO_UNIT_KEY, SEND_SELECTORS, troopInputSelector } from '../../rallyPoint/selectors.ts';
import type { SendFormRead } from '../../rallyPoint/sendForm.page.ts';
import { createSendHand } from '../../rallyPoint/sendHand.ts';
import { waitForConfirmPage, waitForSendForm } from '../../rallyPoint/sendPages.ts';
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
  /** Answers like those two; `isStillRight` is asked with the pointer on the button. */
  clickConfirmOnce(isStillRight: () => boolean): Promise<boolean>;
  /**
   * Adds to the page read whether the hero left the given village; the departure stays "unknown"
   * when the page itself is not proven.
   */
  readPostConfirm(homeVillageId: string): Promise<SendEvidence['postConfirm']>;
};

export function createSendPageAdapter(page: GamePage, { timings }: { timings: SendTiming }): SendPageAdapter {
  const { tileDetails, raidLink, sendRoot, troopsTable, confirmButton } = SEND_SELECTORS;
  const timeoutMs = timings.adapterReadTimeoutMs;
  // The timeout and the click deadline are separate limits; the same pair serves the raid link and
  // the hand's clicks.
  const click = { timeout: timeoutMs, deadlineMs: timings.adapterClickDeadlineMs };
  const hand = createSendHand(page, { site: 'HERO send typing', keyDelayMs: timings.typeDelayMs, timeoutMs, click });
  const tooLate = () => new Error('HERO adapter read budget spent');

  return {
    // The reader runs inside the page, where variables of this module do not exist, so the
    // selectors travel as its argument.
    readRaidLinks: () => inTime(page.evaluate(readRaidLinksInPage, { tileDetails, raidLink }), timeoutMs, tooLate),
    // Taking the first match checks nothing by itself: the caller has to prove beforehand that
    // there is exactly one clickable raid link.
    clickRaidLink: () => humanMouseClick(page, page.locator(raidLink).first(), click),
    waitForSendForm: () => waitForSendForm(page, timings.sendFormTimeoutMs),
    async readMissingForm() {
      // One budget covers all three counts, which run one after the other, so a slow first count
      // leaves less time for the rest.
      const leftMs = startReadBudget(timeoutMs);
      const count = async (selector: string) => {
        const limitMs = readOr(leftMs, null);
        // Without a limit the count is skipped, and a failed or late count gives null too. This
        // read only explains a failure, so it must not replace that failure with its own.
        return limitMs && inTime(countOnPage(page, selector), limitMs, tooLate).catch(() => null);
      };
      return {
        path: routingPathOf(page.url()),
        tileDialogCount: await count(tileDetails),
        sendRootCount: await count(sendRoot),
        troopsTableCount: await count(troopsTable),
      };
    },
    readSendForm: hand.readForm,
    // The hero's field takes a count like other troops, and one is the whole of it.
    enterHeroCount: () => hand.enter(troopInputSelector(HERO_UNIT_KEY), 1),
    clickSend: hand.send,
    waitForConfirmPage: () => waitForConfirmPage(page, timings.confirmPageTimeoutMs),
    readConfirmPage: hand.readConfirmation,
    confirmButtonIsUnique: () => isOnPageOnce(page, confirmButton),
    clickConfirmOnce: hand.confirm,
    async readPostConfirm(villageId) {
      // The page is read and proven first, because the departure is looked up only on a page that
      // passes.
      const post = await readPostConfirm(page, timings.postConfirmTimeoutMs);
      // The state to compare with: this village with one hero at home.
      const expected = { villageId, atHome: { [HERO_UNIT_KEY]: 1 } };
      return { ...post, departure: provePostConfirm(post) ? await readDeparture(page, expected) : 'unknown' };
    },
  };
}
