/*
 * Sorts select-all candidates by their known ancestors first, and by document order around the
 * rows when there are none. The result keeps the order of the candidates, so callers can pair the
 * two by index.
 */
import type { PageElement } from '../../../utils/gamePage.ts';

export type MasterPlace = 'row' | 'header' | 'footer' | 'unknown';

/** Where each candidate for a list's select-all box stands. */
export function classifyMastersInPage(
  container: PageElement,
  selectors: { candidate: string; row: string; header: string; footer: string },
): MasterPlace[] {
  const rows = [...container.querySelectorAll(selectors.row)];
  const first = rows[0];
  const last = rows.at(-1);
  return [...container.querySelectorAll(selectors.candidate)].map((candidate) => {
    if (candidate.closest(selectors.row)) return 'row';
    if (candidate.closest(selectors.footer)) return 'footer';
    if (candidate.closest(selectors.header)) return 'header';
    // The flag describes the row as seen from the candidate: a first row that follows puts the
    // candidate above all rows. A candidate between rows stays unknown.
    if (first && candidate.compareDocumentPosition(first) & Node.DOCUMENT_POSITION_FOLLOWING) return 'header';
    if (last && candidate.compareDocumentPosition(last) & Node.DOCUMENT_POSITION_PRECEDING) return 'footer';
    return 'unknown';
  });
}
