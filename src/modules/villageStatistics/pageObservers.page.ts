/*
 * Reads a page's DOM into plain objects of strings, booleans and lists, without judging what they
 * mean. For a statistics page the outer tables are taken one by one, then their rows, then their
 * cells, so the evidence nests the same way. The sidebar is read separately, and its result lacks
 * the village rows, which a caller has to add. Visible text on both paths goes through one reader
 * that skips scripts and styles and evens out white space, so later parsers can compare strings
 * directly.
 */
import { BUILD_PAGE } from '../../game/buildPage.ts';
import type { VillageRow } from '../../game/frame.page.ts';
import { FRAME } from '../../game/frame.ts';

/** What the sidebar of a game page shows, as it stands there. */
export type SidebarEvidence = {
  /** Whether the page has its village list. */
  sidebarPresent: boolean;
  /**
   * Candidates only: an entry may be a span, be disabled or lead elsewhere.
   */
  statisticsAnchors: StatisticsAnchor[];
  villageRows: VillageRow[];
  /** The title that counts the villages. */
  expansionSlotText: string | null;
};

export type StatisticsAnchor = {
  tag: string;
  href: string | null;
  classes: string[];
  text: string;
  ariaDisabled: string | null;
  hasDisabledAttribute: boolean;
};

/** What a loaded statistics page shows. */
export type StatisticsDocumentEvidence = {
  contentRootPresent: boolean;
  contentRootClasses: string[];
  title: string | null;
  navigationLinks: { href: string; text: string; active: boolean }[];
  tables: TableEvidence[];
};

export type TableEvidence = {
  id: string | null;
  classes: string[];
  headers: string[];
  /** Some columns are named only by an icon in their header. */
  headerCells: CellEvidence[];
  /**
   * Rows made up wholly of header cells are left out.
   */
  rows: TableRowEvidence[];
};

export type TableRowEvidence = { classes: string[]; cells: CellEvidence[] };

export type CellEvidence = {
  classes: string[];
  text: string;
  links: { href: string; text: string }[];
  images: { className: string; alt: string | null }[];
  /** Of everything inside the cell, each once. */
  classTokens: string[];
};

export const OBSERVED = {
  content: BUILD_PAGE.content,
  villageListBox: FRAME.villageListBox,
  statisticsLink: '.villageStatistics',
} as const;

/** No text and no class inside these is ever observed. */
export const NON_TEXT_TAGS = 'script, style, noscript, template';

/**
 * Walks the child nodes itself because `textContent` would include the contents of scripts and
 * styles. The pieces are joined without a separator, then each run of white space becomes one
 * space: " 12 ", a skipped style element and "/  20" give "12 / 20". Null gives an empty string.
 */
export function readSafeText(node: Node | null): string {
  const textIn = (parent: Node): string =>
    [...parent.childNodes]
      .map((child) => {
        if (child instanceof Text) return child.data;
        // Comment nodes are neither text nor elements, so they add nothing.
        return child instanceof Element && !child.matches(NON_TEXT_TAGS) ? textIn(child) : '';
      })
      .join('');
  return node ? textIn(node).replace(/\s+/g, ' ').trim() : '';
}

export function observeCellEvidence(cell: Element): CellEvidence {
  // Descendants only; the cell's own classes are kept apart in `classes`.
  const inside = [...cell.querySelectorAll(`:not(${NON_TEXT_TAGS})`)];
  return {
    classes: [...cell.classList],
    text: readSafeText(cell),
    links: [...cell.querySelectorAll('a[href]')].map((link) => ({
      href: link.getAttribute('href') ?? '',
      text: readSafeText(link),
    })),
    images: [...cell.querySelectorAll('img')].map((image) => ({
      className: image.className,
      alt: image.getAttribute('alt'),
    })),
    classTokens: [...new Set(inside.flatMap(({ classList }) => [...classList]))],
  };
}

/** Rows and cells of a table within the table are not its own. */
export function observeTableEvidence(table: HTMLTableElement): TableEvidence {
  // Rows without cells must go first: `every` is true for an empty list, so an empty row would
  // otherwise pass as a header.
  const rows = [...table.rows].filter(({ cells }) => cells.length > 0);
  // A row that mixes TH and TD cells counts as data, so a row label in a TH does not lose its row.
  const isHeader = ({ cells }: HTMLTableRowElement) => [...cells].every(({ tagName }) => tagName === 'TH');
  // The first full header row names the columns. Further ones are dropped from `rows` too, and a
  // table without any gets empty header lists.
  const headerCells = [...(rows.find(isHeader)?.cells ?? [])].map(observeCellEvidence);
  return {
    id: table.getAttribute('id'),
    classes: [...table.classList],
    headers: headerCells.map(({ text }) => text),
    headerCells,
    rows: rows
      .filter((row) => !isHeader(row))
      .map((row) => ({ classes: [...row.classList], cells: [...row.cells].map(observeCellEvidence) })),
  };
}

export function observeStatisticsDocumentEvidence(
  root: Document,
  selectors: typeof OBSERVED,
): StatisticsDocumentEvidence {
  const content = root.querySelector(selectors.content);
  // Without the content root the whole body is read, and `contentRootPresent` tells the two cases
  // apart.
  const observed = content ?? root.body;
  // Links inside tables are left out of the navigation because the cells already carry them. An
  // empty heading becomes a null title, the same as a missing one.
  return {
    contentRootPresent: content !== null,
    contentRootClasses: [...observed.classList],
    title: readSafeText(observed.querySelector('h1')) || null,
    navigationLinks: [...observed.querySelectorAll('a[href]')]
      .filter((link) => !link.closest('table'))
      .map((link) => ({
        href: link.getAttribute('href') ?? '',
        text: readSafeText(link),
        active: link.classList.contains('active'),
      })),
    tables: [...observed.querySelectorAll('table')]
      .filter((table) => !table.parentElement?.closest('table'))
      .map(observeTableEvidence),
  };
}

export function observeSidebarEvidence(
  root: Document,
  selectors: typeof OBSERVED,
): Omit<SidebarEvidence, 'villageRows'> {
  // Matches by class or by address, so that a span without an address is recorded as well as a
  // plain link. The search covers the whole document, so anchors can be found even when the
  // village list is absent.
  const anchors = root.querySelectorAll(
    `:is(a, span, button):is(${selectors.statisticsLink}, [href*="/village/statistics"])`,
  );
  const box = root.querySelector(selectors.villageListBox);
  // Keeps a missing element (null) distinct from one without text (empty string).
  const textOf = (element: Element | null | undefined) => (element ? readSafeText(element) : null);
  return {
    sidebarPresent: box !== null,
    statisticsAnchors: [...anchors].map((anchor) => ({
      tag: anchor.tagName.toUpperCase(),
      href: anchor.getAttribute('href'),
      classes: [...anchor.classList],
      text: readSafeText(anchor),
      ariaDisabled: anchor.getAttribute('aria-disabled'),
      hasDisabledAttribute: anchor.hasAttribute('disabled'),
    })),
    expansionSlotText: textOf(box?.querySelector('.expansionSlotInfo .boxTitle')),
  };
}
