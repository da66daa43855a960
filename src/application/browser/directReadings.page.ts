import type { Box, ElementState, PageElement } from '../../utils/gamePage.ts';

/** A selector to look for within what was found so far, or the index of the one match to keep. */
export type Step = string | number;

export type OnlyMatch = {
  visibleBox: Box | null;
  attribute: string | null;
  /** Null for what is no field, and for what is no box to tick. */
  value: string | null;
  isChecked: boolean | null;
  /** Null where it takes more to tell. */
  isEnabled: boolean | null;
};

export function followSteps(steps: readonly Step[]): ParentNode[] {
  const take = (found: ParentNode[], step: Step) =>
    typeof step === 'number'
      ? found.slice(step, step + 1 || undefined)
      : [...new Set(found.flatMap((scope) => [...scope.querySelectorAll(step)]))];
  return steps.reduce(take, [document]);
}

/** Null unless exactly one element matches. */
export function describeOnlyMatch([element, other]: PageElement[], attribute: string): OnlyMatch | null {
  if (!element || other) return null;
  const isShown = element.checkVisibility({ visibilityProperty: true });
  const { x, y, width, height } = isShown ? element.getBoundingClientRect() : new DOMRect();
  const visibleBox = width > 0 && height > 0 ? { x, y, width, height } : null;
  const input = element instanceof HTMLInputElement ? element : null;
  const isField = element instanceof HTMLTextAreaElement || element instanceof HTMLSelectElement;
  return {
    visibleBox,
    attribute: element.getAttribute(attribute),
    value: isField ? element.value : (input?.value ?? null),
    isChecked: input?.matches('[type="checkbox"], [type="radio"]') ? input.checked : null,
    isEnabled: element.closest('[aria-disabled]') ? null : !element.matches(':disabled'),
  };
}

/** Whether the page already is as somebody waits for it to be. */
export function isAsAwaited({ selector, state }: { selector: string; state: ElementState }): boolean {
  const element = document.querySelector(selector);
  if (!element) return state === 'detached' || state === 'hidden';
  if (state !== 'visible') return state === 'attached';
  const isShown = element.checkVisibility({ visibilityProperty: true });
  const { width, height } = isShown ? element.getBoundingClientRect() : new DOMRect();
  return width > 0 && height > 0;
}
