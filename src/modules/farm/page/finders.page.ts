import type { PageElement } from '../../../utils/gamePage.ts';
import type { RowIdPlaces } from '../farmListIdentity.ts';

/** Finders of single elements, each as the page is at that moment. */

/**
 * The list of an id, or the one without an id at a place. With `idInput`, these may tell the id too, and only when all
 * of these that tell one tell the same.
 */
export function findListInPage(request: {
  listId?: string;
  position?: number;
  wrapper: string;
  idHandle: string;
  idInput: string | null;
}): Element | null {
  const inputsOf = (list: Element) =>
    request.idInput ? [...list.querySelectorAll<HTMLElement>(request.idInput)].map((input) => input.dataset) : [];
  const idOf = (list: Element) =>
    list.querySelector<HTMLElement>(request.idHandle)?.dataset.list || inputsOf(list)[0]?.farmListId || undefined;
  const lists = [...document.querySelectorAll(request.wrapper)];
  const isWanted = (list: Element, place: number) =>
    idOf(list) === request.listId && (request.listId !== undefined || place === request.position);
  const list = lists.find(isWanted);
  const isAgreed = list && inputsOf(list).every(({ farmListId }) => !farmListId || farmListId === request.listId);
  return isAgreed ? list : null;
}

/** One of all matches, by its place. */
export function findMatchInPage({ selector, index }: { selector: string; index: number }): Element | null {
  return document.querySelectorAll(selector)[index] ?? null;
}

/** The first match in the list that holds an element. */
export function findInListInPage(from: PageElement, request: { wrapper: string; selector: string }): Element | null {
  return from.isConnected ? (from.closest(request.wrapper) ?? from).querySelector(request.selector) : null;
}

/** The only match within an element, or what holds that match; null for none and for several. */
export function findOnlyInPage(
  from: PageElement,
  request: { selector: string; holder: string | undefined },
): Element | null {
  const [only, ...others] = from.querySelectorAll(request.selector);
  if (!only || others.length > 0) return null;
  return request.holder ? only.closest(request.holder) : only;
}

/**
 * The box of the row that carries an id; a row whose box carries none goes by its place. A target can stand in a list
 * several times: then a ticked one.
 */
export function findRowBoxInPage(
  container: PageElement,
  request: { id: string; idPlaces: RowIdPlaces; row: string; checkbox: string },
): Element | null {
  const idOf = (row: HTMLElement, position: number) => {
    const box = row.querySelector<HTMLInputElement>(request.checkbox);
    if (!box || box.dataset.checkAll === 'true') return null;
    const ids = request.idPlaces.map(([of, name]) => (of === 'row' ? row : box).getAttribute(name));
    return (ids.find(Boolean) ?? String(position)).trim();
  };
  const rows = container.isConnected ? [...container.querySelectorAll<HTMLElement>(request.row)] : [];
  const boxes = rows
    .filter((row, position) => idOf(row, position) === request.id)
    .map((row) => row.querySelector<HTMLInputElement>(request.checkbox));
  return boxes.find((box) => box?.checked) ?? boxes[0] ?? null;
}

/** The element that holds the rows of a start button's list. */
export function findContainerInPage(
  button: PageElement,
  request: { wrapper: string; container: string; startButton: string; row: string; checkbox: string },
): Element | null {
  const wrapper = button.closest(request.wrapper);
  if (wrapper) return wrapper;

  const isUsable = (element: Element | null): element is Element =>
    element?.querySelector(request.row) != null && element.querySelector(request.checkbox) !== null;
  const around = button.closest(request.container);
  if (isUsable(around)) return around;
  const form = button instanceof HTMLButtonElement || button instanceof HTMLInputElement ? button.form : null;
  if (isUsable(form)) return form;

  const usable = [...document.querySelectorAll(request.container)].filter(isUsable);
  const atSamePlace = usable[[...document.querySelectorAll(request.startButton)].indexOf(button)];
  return atSamePlace ?? (usable.length === 1 ? usable[0] : null) ?? around;
}

/** The list container that an identity names; an id that nothing usable carries leaves it to the place. */
export function findIdentifiedContainerInPage(request: {
  elementId: string | null;
  elementIndex: number | null;
  container: string;
  row: string;
  checkbox: string;
}): Element | null {
  const isUsable = (element: Element) =>
    element.querySelector(request.row) !== null && element.querySelector(request.checkbox) !== null;
  if (request.elementId) {
    const value = CSS.escape(request.elementId);
    const named =
      document.getElementById(request.elementId) ??
      document.querySelector(`[data-list-id="${value}"], [data-farm-list-id="${value}"], [data-id="${value}"]`);
    if (named && isUsable(named)) return named;
  }
  if (request.elementIndex === null) return null;
  return [...document.querySelectorAll(request.container)].filter(isUsable)[request.elementIndex] ?? null;
}
