/*
 * Reads one fact from one element, chosen by the operation's name, and judges visibility. The
 * reads of a field's state first go through controlOf, which turns a label into its control and
 * refuses an element that has left the document; the other reads take the element as it is.
 */
import type { ElementRead } from '../src/platform/android/page/bridgeProtocol.ts';
import { Failure } from './failure.ts';

export const ELEMENT_READS: Readonly<Record<ElementRead, (element: Element, name: string) => unknown>> = {
  attribute: (element, name) => element.getAttribute(name),
  textContent: (element) => element.textContent,
  inputValue(element) {
    const field = controlOf(element);
    if (!field.matches('input, textarea, select') || !('value' in field)) throw new Error('The element is no field');
    return field.value;
  },
  isEnabled(element) {
    const control = controlOf(element);
    // The nearest aria-disabled decides, the element's own included: "false" on an inner element
    // wins over "true" further out.
    return !control.matches(':disabled') && control.closest('[aria-disabled]')?.ariaDisabled !== 'true';
  },
  isChecked(element) {
    const box = controlOf(element);
    if (box.matches('input[type="checkbox"], input[type="radio"]')) return box.matches(':checked');
    // Anything with aria-checked counts as a box; "mixed" reads as not checked.
    if (box.ariaChecked === null) throw new Error('The element is no checkbox or radio button');
    return box.ariaChecked === 'true';
  },
  boundingBox(element) {
    // Without a rendered box the answer is null, not a rectangle of zeros.
    if (element.getClientRects().length === 0) return null;
    const { x, y, width, height } = element.getBoundingClientRect();
    return { x, y, width, height };
  },
};

/** It takes room and is not hidden; being transparent or covered doesn't count. */
export function isVisible(element: Element): boolean {
  const style = getComputedStyle(element);
  // Such an element has no box of its own, so one visible child is enough.
  if (style.display === 'contents') return [...element.children].some(isVisible);
  const { width, height } = element.getBoundingClientRect();
  return width > 0 && height > 0 && style.visibility === 'visible' && element.checkVisibility();
}

/** A label stands for its control. One that the page has drawn anew has no state to tell. */
function controlOf(element: Element): Element {
  if (!element.isConnected) throw new Failure('handle-stale', 'The element is no longer in the document');
  return (element instanceof HTMLLabelElement && element.control) || element;
}
