/*
 * Gathers raw facts from the adventure page's document and returns them as plain data. The
 * functions take their selectors as an argument and otherwise use only the document and their own
 * locals, so they can run inside the page. They do not judge: counts, empty lists and nulls keep
 * what is odd visible for the parser. One function reads the whole list, one reads a single row
 * together with the page's counts, and one tells whether the drawing has settled.
 */
import type { HeroPageSelectors } from '../heroPageSelectors.ts';

export type AdventureListEvidence = {
  observedAtMs: number;
  pathname: string;
  pagePresent: boolean;
  /**
   * Texts of the scripts that contain the adventures call. All matches are kept, so that the
   * parser can refuse more than one.
   */
  scripts: string[];
  tableCount: number;
  /** Empty unless there is exactly one table. */
  rows: (AdventureRowEvidence & { placeAlt: string | null })[];
  /**
   * One inner list of class names for each icon.
   */
  heroStateIcons: string[][];
  started: { classes: string[]; timerText: string | null; arrivalText: string | null }[];
};

export type AdventureRowEvidence = {
  placeClasses: string[];
  dangerIcons: string[][];
  exploreButtons: number;
  /** Null unless the row has exactly one button. */
  exploreDisabled: boolean | null;
  durationText: string | null;
};

/** One row, and the counts which prove that the nth button belongs to the nth row. */
export type AdventureRowRead = {
  pathname: string;
  rowCount: number;
  buttonCount: number;
  startedCount: number;
  /**
   * Null when the index lies beyond the last row.
   */
  row: AdventureRowEvidence | null;
};

export function readAdventureListEvidenceInPage(selectors: HeroPageSelectors): AdventureListEvidence {
  const all = (selector: string) => [...document.querySelectorAll(selector)];
  const textOf = (element: Element | null | undefined) => element?.textContent?.trim() ?? null;
  const tableCount = all(selectors.adventureTable).length;

  return {
    observedAtMs: Date.now(),
    pathname: location.pathname,
    pagePresent: all(selectors.adventurePage).length === 1,
    scripts: [...document.querySelectorAll('script')]
      .map((script) => script.textContent ?? '')
      .filter((text) => text.includes(selectors.adventuresCall)),
    tableCount,
    rows: (tableCount === 1 ? all(selectors.adventureRows) : []).map((row) => {
      // A missing picture gives a null `placeAlt`, a picture without the attribute gives an empty
      // text.
      const picture = row.querySelector('td.place img');
      // A button counts as off by the native state or by the class. With no button or with
      // several, the state stays null, since it would be unclear whose state it is.
      const buttons = row.querySelectorAll(`${selectors.exploreCell} button`);
      return {
        placeClasses: [...(picture?.classList ?? [])],
        placeAlt: picture && (picture.getAttribute('alt') ?? ''),
        dangerIcons: [...row.querySelectorAll('td.difficulty i')].map(({ classList }) => [...classList]),
        exploreButtons: buttons.length,
        exploreDisabled: buttons.length === 1 ? (buttons[0]?.matches(':disabled, .disabled') ?? null) : null,
        durationText: textOf(row.querySelector('td.duration .duration')),
      };
    }),
    heroStateIcons: all(`${selectors.adventurePage} > ${selectors.heroState} i`).map(({ classList }) => [...classList]),
    started: all(selectors.adventureStarted).map((block) => {
      // The arrival text is that of the timer's parent and so contains the timer's own text too;
      // both are kept so that the parser can tell them apart.
      const timer = block.querySelector(`${selectors.heroState} ${selectors.arrivalTimer}`);
      return { classes: [...block.classList], timerText: textOf(timer), arrivalText: textOf(timer?.parentElement) };
    }),
  };
}

export function readAdventureRowInPage({
  index,
  selectors,
}: {
  index: number;
  selectors: HeroPageSelectors;
}): AdventureRowRead {
  const rows = document.querySelectorAll(selectors.adventureRows);
  const row = rows[index];
  // A missing row falls back to an empty list. With two buttons, `further` holds one, so the count
  // is 2 and the disabled state null.
  const [button, ...further] = row?.querySelectorAll(`${selectors.exploreCell} button`) ?? [];
  return {
    pathname: location.pathname,
    rowCount: rows.length,
    buttonCount: document.querySelectorAll(selectors.exploreButtons).length,
    startedCount: document.querySelectorAll(selectors.adventureStarted).length,
    row: row
      ? {
          placeClasses: [...(row.querySelector('td.place img')?.classList ?? [])],
          dangerIcons: [...row.querySelectorAll('td.difficulty i')].map(({ classList }) => [...classList]),
          exploreButtons: button ? 1 + further.length : 0,
          exploreDisabled: button && further.length === 0 ? button.matches(':disabled, .disabled') : null,
          durationText: row.querySelector('td.duration .duration')?.textContent?.trim() ?? null,
        }
      : null,
  };
}

/**
 * Tells whether the page has drawn as many rows as the caller expects. With 3 expected and 2 drawn
 * it is false; with 0 expected, both an empty table and no table pass.
 */
export function isAdventureListSettledInPage({
  expectedRows,
  selectors,
}: {
  expectedRows: number;
  selectors: HeroPageSelectors;
}): boolean {
  const count = (selector: string) => document.querySelectorAll(selector).length;
  // A started adventure settles the page at once, whatever number of rows was expected.
  if (count(selectors.adventureStarted) > 0) return true;
  return count(selectors.adventureTable) <= 1 && count(selectors.adventureRows) === expectedRows;
}
