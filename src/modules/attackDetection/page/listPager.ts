/*
 * Ties one page and one village to the few operations needed to walk through a list of several
 * pages. A press does not check that the page has turned, so turning means press, then
 * waitForPage, then scrapePage. No position is kept here: the current page is read from the
 * paginator each time.
 */
import type { AttackedVillage } from '../../../game/attackRecord.ts';
import { LOOK_PAUSE_MS, waitForDocument } from '../../../game/waitForAddress.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { humanMouseClick } from '../../../utils/hand/click.ts';
import { pollUntil } from '../../../utils/pollUntil.ts';
import { type RallyPointPaginatorState, readPaginator } from './incomingList.page.ts';
import {
  type IncomingContextProof,
  proveIncomingAttacksContext,
  RALLY_POINT_CONTAINER_SELECTOR,
  type RallyPointPageRead,
  scrapeRallyPointIncomingAttacks,
} from './incomingList.ts';

/** A village's open list of incoming attacks, and the controls that turn its pages. */
export type ListPager = {
  scrapePage(): Promise<RallyPointPageRead>;
  proveContext(): Promise<IncomingContextProof>;
  readRallyPointPaginator(): Promise<RallyPointPaginatorState>;
  /** Throws what the hand throws. */
  press(control: PagerControl): Promise<unknown>;
  /** Whether that page shows in time. */
  waitForPage(pageNumber: number, timeoutMs: number): Promise<boolean>;
};

/**
 * Each name doubles as the CSS class of its button, since press builds the selector from it.
 */
export type PagerControl = 'next' | 'first' | 'previous';

const PAGINATOR = `${RALLY_POINT_CONTAINER_SELECTOR} div.paginator`;
const NO_PAGINATOR = {
  present: false,
  currentPage: null,
  nextEnabled: false,
  firstEnabled: false,
  previousEnabled: false,
};

export function createListPager(page: GamePage, village: AttackedVillage): ListPager {
  // A read that fails, for instance while the document is being replaced, counts as no paginator,
  // so the poll in waitForPage carries on instead of throwing.
  const readRallyPointPaginator = () => page.evaluate(readPaginator, PAGINATOR).catch(() => NO_PAGINATOR);

  return {
    readRallyPointPaginator,
    scrapePage: () => scrapeRallyPointIncomingAttacks(page, village),
    proveContext: () => proveIncomingAttacksContext(page),
    async press(control) {
      const target = page.locator(`${PAGINATOR} .${control}`).first();
      return humanMouseClick(page, target, { scrollOptions: { mayBeFar: true } });
    },
    async waitForPage(pageNumber, timeoutMs) {
      // Both waits share one time budget: with timeoutMs at 5000 and 3200 ms spent on polling,
      // about 1800 ms are left for the document, and never less than 1.
      const endsAt = performance.now() + timeoutMs;
      const isShown = async () => (await readRallyPointPaginator()).currentPage === pageNumber;
      // Without a paginator currentPage is null, which equals no page number, so the wait runs out
      // and answers false.
      if (!(await pollUntil(isShown, Boolean, { timeoutMs, pauseMs: LOOK_PAUSE_MS }))) return false;
      // A paginator above the list is there before the list is whole.
      await waitForDocument(page, Math.max(1, endsAt - performance.now()));
      return true;
    },
  };
}
