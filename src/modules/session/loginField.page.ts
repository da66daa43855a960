import type { PageElement } from '../../utils/gamePage.ts';

/** The field's text itself never leaves the page. */
export function readLoginField(field: PageElement): { isFocused: boolean; length: number } {
  return {
    isFocused: document.activeElement === field,
    length: field instanceof HTMLInputElement ? field.value.length : 0,
  };
}
