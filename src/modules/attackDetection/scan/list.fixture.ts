/*
 * An in-memory list pager for tests, whose methods share one page number.
 */
import type { IncomingAttack } from '../../../game/attackRecord.ts';
import type { ListPager, PagerControl } from '../page/listPager.ts';

const ROWS_A_PAGE = 10;

/** The rally point's list over whatever `getRows` answers at the moment; `onTurn` sees every press. */
export function createListOf(
  getRows: () => IncomingAttack[],
  onTurn: (control: PagerControl) => void = () => {},
): ListPager {
  let page = 1;
  return {
    proveContext: async () => ({ proven: true }),
    // Compares at once and ignores the timeout, so a press that does nothing shows up as a page
    // that never came.
    waitForPage: async (wanted) => page === wanted,
    scrapePage: async () => ({
      success: true,
      attacks: getRows().slice((page - 1) * ROWS_A_PAGE, page * ROWS_A_PAGE),
      summaryCount: getRows().length,
    }),
    readRallyPointPaginator: async () => ({
      present: true,
      currentPage: page,
      nextEnabled: page * ROWS_A_PAGE < getRows().length,
      firstEnabled: page > 1,
      previousEnabled: page > 1,
    }),
    async press(control) {
      // The page moves before `onTurn` runs, so rows changed there already show in the next
      // scrape, as if they had changed during loading.
      page = { next: page + 1, previous: page - 1, first: 1 }[control];
      onTurn(control);
    },
  };
}
