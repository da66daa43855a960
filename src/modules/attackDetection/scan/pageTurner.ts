/*
 * Moves a paged list forward by one page or back to its first, and answers either the page read or
 * the reason why not. Each press is preceded by a check of the time budget and of the caller's
 * stop reason, and followed by a wait for the expected page number. A page is scraped only after
 * the pager has proven its context. The budget runs from the creation of the turner, so all its
 * turns draw on the same minute.
 */
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { RallyPointPageRead } from '../page/incomingList.ts';
import type { ListPager, PagerControl } from '../page/listPager.ts';

/** Turns a list's pages for as long as the time lasts and nobody needs the page more. */
export type PageTurner = {
  toNextPage(currentPage: number | null): Promise<ListPage | Incomplete>;
  toFirstPage(): Promise<ListPage | Incomplete>;
};

export type ListPage = Extract<RallyPointPageRead, { success: true }>;

/** Why a list was not read to its end. */
export type Incomplete = { success: false; reason: IncompleteReason; detail: string | null };

export type IncompleteReason =
  | 'short-read-next-disabled'
  | 'page-cap'
  | 'time-budget'
  | 'stopped'
  | 'current-page-unreadable'
  | 'next-click-failed'
  | 'page-not-advanced'
  | 'context-unproven'
  | 'page-parse-failed'
  | 'total-changed'
  | 'total-changed-twice'
  | 'row-landed-during-walk'
  | 'first-page-not-reached';

const RALLY_POINT_PAGING_BUDGET_MS = 60_000;
const RALLY_POINT_PAGE_STEP_TIMEOUT_MS = 10_000;

/**
 * Has the same `success: false` shape as a failed read, so callers can tell it from a page by that
 * one field.
 */
export function incomplete(reason: IncompleteReason, detail: string | null = null): Incomplete {
  return { success: false, reason, detail };
}

export function createPageTurner(pager: ListPager, shouldStop: () => string | null): PageTurner {
  const startedAt = performance.now();
  const elapsedMs = () => performance.now() - startedAt;

  return {
    async toNextPage(currentPage) {
      // Comes first, so a stop or a spent budget is reported even when the page number is
      // unreadable as well.
      const hindrance = findHindrance();
      if (hindrance) return hindrance;
      // Without the current number there is no telling which page to wait for, so nothing is
      // pressed.
      if (currentPage === null) return incomplete('current-page-unreadable');
      const pressError = await press('next');
      if (pressError) return incomplete('next-click-failed', pressError);
      if (!(await waitForPage(currentPage + 1)))
        return incomplete('page-not-advanced', `expected page ${currentPage + 1}`);
      return readProvenPage();
    },
    async toFirstPage() {
      // Reads the paginator anew after each step, since the step changes both the page number and
      // the enabled controls. On page 1 it reads without pressing, so neither the time nor a stop
      // reason is checked there.
      for (;;) {
        const { currentPage, firstEnabled, previousEnabled } = await pager.readRallyPointPaginator();
        if (currentPage === null) return incomplete('current-page-unreadable', 'before returning to page 1');
        if (currentPage <= 1) return readProvenPage();
        if (!firstEnabled && !previousEnabled) return notReached('no enabled first or previous control');
        // One press is enough if the first-page control works. Otherwise it goes back singly, as
        // from 3 to 2 to 1, and checks for hindrances each time.
        const failure = await (firstEnabled ? stepBack('first', 1) : stepBack('previous', currentPage - 1));
        if (failure) return failure;
      }
    },
  };

  async function stepBack(control: PagerControl, toPage: number): Promise<Incomplete | null> {
    const hindrance = findHindrance();
    if (hindrance) return hindrance;
    const pressError = await press(control);
    if (pressError) return notReached(`${control}: ${pressError}`);
    return (await waitForPage(toPage)) ? null : notReached(`${control}: page ${toPage} not shown`);
  }

  function findHindrance(): Incomplete | null {
    if (elapsedMs() >= RALLY_POINT_PAGING_BUDGET_MS)
      return incomplete('time-budget', `${Math.round(elapsedMs() / 1_000)}s`);
    const stopReason = shouldStop();
    return stopReason ? incomplete('stopped', stopReason) : null;
  }

  /** Answers why it could not press, or null. */
  function press(control: PagerControl): Promise<string | null> {
    // A rejected press becomes a text. The fallback keeps that text from being empty, which the
    // callers would take for success.
    return pager.press(control).then(
      () => null,
      (error) => safeErrorMessage(error) || 'unknown error',
    );
  }

  function waitForPage(pageNumber: number): Promise<boolean> {
    // Waits 10 s at most, and less near the end of the budget: after 55 s, only 5 s are left.
    const leftMs = RALLY_POINT_PAGING_BUDGET_MS - elapsedMs();
    return pager.waitForPage(pageNumber, Math.min(RALLY_POINT_PAGE_STEP_TIMEOUT_MS, leftMs));
  }

  async function readProvenPage(): Promise<ListPage | Incomplete> {
    // A turned page may have ended up somewhere else, so its rows are not read until the context
    // is proven.
    const proof = await pager.proveContext();
    if (!proof.proven) return incomplete('context-unproven', proof.reason);
    const read = await pager.scrapePage();
    return read.success ? read : incomplete('page-parse-failed', read.reason);
  }
}

function notReached(detail: string): Incomplete {
  return incomplete('first-page-not-reached', detail);
}
