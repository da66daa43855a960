/*
 * Reads the document's size and a box's scroll position; the checks pass these functions to
 * `evaluate`.
 */
import type { PageElement } from '../../../utils/gamePage.ts';

export function readDocumentSummary(): { readyState: string; elements: number } {
  return { readyState: document.readyState, elements: document.querySelectorAll('body *').length };
}

export function readScrollTop(box: PageElement): number {
  return box.scrollTop;
}
