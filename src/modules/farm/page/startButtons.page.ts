/*
 * Reads the farm lists' start buttons from inside the browser page and hands back plain values, so
 * that callers needn't hold on to elements. The functions get their selectors as arguments and
 * define their helpers inside themselves, because code that is evaluated in a page can't reach
 * this module's scope. Nothing here clicks or changes the page.
 */
import type { PageElement } from '../../../utils/gamePage.ts';
import type { FarmListStartButtons, StartButtonDescription } from '../farmListPage.ts';

/** A list as its first start button leads to it. */
export type StartableList = {
  /** That button's place among all matches. */
  selectorIndex: number;
  /**
   * False for a list that only the legacy selector found. Such a list needs rows to count as
   * runnable.
   */
  isWrapper: boolean;
  /** It has a row and a checkbox in the page. */
  hasRows: boolean;
  /**
   * Read from the list's preferred button, which need not be the match at `selectorIndex`.
   */
  isDisabled: boolean;
  isVisible: boolean;
};

/** Every list that owns at least one of the matches of the start button selector, once. */
export function readStartableListsInPage(selectors: {
  startButton: string;
  wrapper: string;
  legacy: string;
  headerStart: string;
  start: string;
  row: string;
  checkbox: string;
}): StartableList[] {
  // Only the first match of a list is kept, so the indexes can have gaps: matches in lists A, A, B
  // give 0 and 2.
  const seen = new Set<Element>();
  return [...document.querySelectorAll(selectors.startButton)].flatMap((match, selectorIndex) => {
    const wrapper = match.closest(selectors.wrapper);
    const list = wrapper ?? match.closest(selectors.legacy);
    if (!list || seen.has(list)) return [];
    seen.add(list);
    // A header button speaks for the list before any other; the match itself is the last resort.
    const own = list.querySelector(selectors.headerStart) ?? list.querySelector(selectors.start) ?? match;
    const { width, height } = own.getBoundingClientRect();
    return {
      selectorIndex,
      isWrapper: wrapper !== null,
      hasRows: list.querySelector(selectors.row) !== null && list.querySelector(selectors.checkbox) !== null,
      isDisabled: own.matches(':disabled, .disabled, [aria-disabled="true"]'),
      isVisible: width > 0 && height > 0 && getComputedStyle(own).visibility !== 'hidden',
    };
  });
}

export function readStartButtonsInPage(
  container: PageElement,
  selectors: { wrapper: string; header: string; footer: string },
): Pick<FarmListStartButtons, 'wrapperConnected' | 'header' | 'footer'> {
  // `closest` also tests the container itself, so it may be the wrapper or lie within it.
  const list = container.closest(selectors.wrapper) ?? container;
  // A missing button gives nulls rather than false, which keeps "no button" apart from "not
  // disabled".
  const describe = (button: HTMLButtonElement | null): StartButtonDescription => ({
    exists: button !== null,
    connected: button?.isConnected ?? false,
    text: button?.textContent.trim() ?? null,
    className: button?.className ?? null,
    disabledProperty: button?.disabled ?? null,
    disabledAttr: button?.getAttribute('disabled') ?? null,
    ariaDisabled: button?.getAttribute('aria-disabled') ?? null,
    enabled: button !== null && !button.matches(':disabled, [disabled], .disabled, [aria-disabled="true"]'),
  });
  return {
    wrapperConnected: list.isConnected,
    header: describe(list.querySelector<HTMLButtonElement>(selectors.header)),
    footer: describe(list.querySelector<HTMLButtonElement>(selectors.footer)),
  };
}

/** Every list's id in page order, and whether its header's start button can be pressed now. */
export function readListStartsInPage(request: {
  wrapper: string;
  idHandle: string;
  headerStart: string;
}): { listId: string | null; canStart: boolean }[] {
  return [...document.querySelectorAll(request.wrapper)].map((list) => {
    // An empty id becomes null as well, so it can't match a real one.
    const listId = list.querySelector<HTMLElement>(request.idHandle)?.dataset.list || null;
    const start = list.querySelector(request.headerStart);
    const canStart = start !== null && !start.matches(':disabled, [disabled], .disabled, [aria-disabled="true"]');
    return { listId, canStart };
  });
}

/** What the page has that might be a start button, for the log. */
export function describeStartButtonsInPage(selectors: { matched: string; wrapperCandidates: string }) {
  const describe = (element: Element) => ({
    html: element.outerHTML.slice(0, 600),
    text: element.textContent?.trim() || (element instanceof HTMLInputElement ? element.value : ''),
    closestClasses: element.closest('form, div, section, li')?.className ?? null,
  });
  // Both the number of elements and the length of their HTML are capped to keep the log line
  // bounded.
  const first = (count: number, selector: string) =>
    [...document.querySelectorAll(selector)].slice(0, count).map(describe);
  return { matched: first(10, selectors.matched), wrapperCandidates: first(20, selectors.wrapperCandidates) };
}
