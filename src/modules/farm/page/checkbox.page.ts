import type { Box, PageElement } from '../../../utils/gamePage.ts';
import type { RowIdPlaces } from '../farmListIdentity.ts';

export type CheckboxView = {
  /** Tells this box from every other; a page that is drawn anew may put another one into the same element. */
  identity: string;
  isChecked: boolean;
  isEnabled: boolean;
  isVisible: boolean;
};

type ClickTargetKind = 'label[for]' | 'closest label' | 'checkbox wrapper' | 'checkbox input';

/** What a click on a checkbox would go to, for the log. */
export type ClickTargetView = {
  kind: ClickTargetKind;
  /** Its tag and first class. */
  name: string;
  box: Box;
  checkboxBox: Box;
  /** What the page finds at its middle. */
  hit: { x: number; y: number; name: string } | null;
};

export function readCheckboxInPage(checkbox: PageElement, idPlaces: RowIdPlaces): CheckboxView | null {
  if (!checkbox.isConnected || !(checkbox instanceof HTMLInputElement)) return null;
  const { width, height } = checkbox.getBoundingClientRect();
  const row = checkbox.closest('tr, li');
  const ids = idPlaces.map(([of, name]) => (of === 'row' ? row : checkbox)?.getAttribute(name));
  return {
    identity: JSON.stringify([checkbox.dataset.farmListId, ...ids]),
    isChecked: checkbox.checked,
    isEnabled: !checkbox.matches(':disabled, [aria-disabled="true"]'),
    isVisible: width > 0 && height > 0 && getComputedStyle(checkbox).visibility === 'visible',
  };
}

/**
 * What a person would click to tick a box: a label that the page itself ties to it, else the box. What dresses a box
 * takes a click for it only where the box itself can't be hit.
 */
export function findClickTargetInPage(checkbox: PageElement, as: 'element' | 'view'): Element | ClickTargetView | null {
  const boxOf = (element: Element): Box => {
    const { x, y, width, height } = element.getBoundingClientRect();
    return { x, y, width, height };
  };
  const isVisible = (element: Element) => {
    const { width, height } = boxOf(element);
    return width > 0 && height > 0 && getComputedStyle(element).visibility === 'visible';
  };
  const nameOf = ({ tagName, classList }: Element) => [tagName.toLowerCase(), ...[...classList].slice(0, 1)].join('.');
  const labels = checkbox instanceof HTMLInputElement ? [...(checkbox.labels ?? [])] : [];
  const parents = [checkbox.parentElement, checkbox.parentElement?.parentElement];
  const isOutOfReach = () => {
    const { pointerEvents, clip, clipPath } = getComputedStyle(checkbox);
    const { right, bottom, left, top } = checkbox.getBoundingClientRect();
    const isCutOff = (parent: Element | null | undefined) => {
      const frame = parent && getComputedStyle(parent).overflow !== 'visible' ? parent.getBoundingClientRect() : null;
      return frame && (right <= frame.left || left >= frame.right || bottom <= frame.top || top >= frame.bottom);
    };
    const isOffThePage = right + scrollX <= 0 || bottom + scrollY <= 0;
    return pointerEvents === 'none' || clip !== 'auto' || clipPath !== 'none' || isOffThePage || parents.some(isCutOff);
  };
  const candidates: [ClickTargetKind, Element | null | undefined][] = [
    ['label[for]', labels.find(({ htmlFor }) => htmlFor)],
    ['closest label', labels.find((label) => label.contains(checkbox))],
    ['checkbox input', isOutOfReach() ? null : checkbox],
    [
      'checkbox wrapper',
      [...parents, parents[1]?.parentElement].find(
        (parent) => parent && /checkbox/i.test(parent.className) && isVisible(parent),
      ),
    ],
    ['checkbox input', checkbox],
  ];
  for (const [kind, element] of candidates) {
    if (!element || !isVisible(element)) continue;
    if (as === 'element') return element;
    const box = boxOf(element);
    const [x, y] = [Math.round(box.x + box.width / 2), Math.round(box.y + box.height / 2)];
    const hit = document.elementFromPoint(x, y);
    return { kind, name: nameOf(element), box, checkboxBox: boxOf(checkbox), hit: hit && { x, y, name: nameOf(hit) } };
  }
  return null;
}
