import type { PageElement } from '../../../utils/gamePage.ts';
import type { FarmListKey } from '../farmListIdentity.ts';
import type { FARM_LISTS_SELECTORS } from './farmLists.ts';

/** One farm list as the page shows it. */
export type FarmListView = {
  /** Empty for a list of the older layout. */
  key: FarmListKey;
  /** As the header's drag handle says; perhaps empty. */
  listId: string | null;
  name: string | null;
  collapsed: boolean;
  expanded: boolean;
  statusText: string | null;
  startText: string | null;
  addTargetText: string | null;
  /** Ticked boxes of any kind. */
  tickedCount: number;
  masterTicked: boolean;
  /** The list's id as the boxes of the rows and of the header say it. */
  inputIds: { rowListIds: string[]; selectAllListIds: string[] };
  rows: FarmListRowView[];
};

/** One target row; its place in the list is its place among the rows. */
export type FarmListRowView = {
  slotId: string | null;
  listId: string | null;
  active: boolean;
  lastRaidCell: boolean;
  lastRaidState: boolean;
  /** "red" for a lost raid, "yellow" for one won with losses. */
  lastRaid: 'red' | 'yellow' | null;
  targetName: string | null;
  coordinates: { x: number; y: number } | null;
  /** Null for a row without a box of its own. */
  box: { id: string | null; ticked: boolean; usable: boolean } | null;
};

export type FarmListsView = { lists: FarmListView[]; startAllButtons: { disabled: boolean }[] };

/** A list with its place among all lists of the page, which a list of the older layout has not: -1. */
type ShownFarmList = Omit<FarmListView, 'key'> & { position: number };

/** Reads the list that holds an element, or from the body all lists of the page; an element that is gone has none. */
export function readFarmListsInPage(from: PageElement, selectors: typeof FARM_LISTS_SELECTORS) {
  const wrappers = [...document.querySelectorAll(selectors.wrapper)];
  const cleanText = (element: Element | null) =>
    element?.textContent?.replace(/[\u200E\u200F\u202A-\u202E\u2066-\u2069]/g, '').trim() ?? null;
  const isDisabled = (element: Element) => element.matches(':disabled, [disabled], .disabled, [aria-disabled="true"]');
  const idsOf = (list: Element, selector: string) =>
    [...list.querySelectorAll<HTMLElement>(selector)].map(({ dataset }) => dataset.farmListId ?? '');

  const readBox = (row: HTMLElement) => {
    const box = row.querySelector<HTMLInputElement>(selectors.anyCheckbox);
    if (!box || box.dataset.checkAll === 'true') return null;
    const ids = selectors.rowIdPlaces.map(([of, name]) => (of === 'row' ? row : box).getAttribute(name));
    const { width, height } = box.getBoundingClientRect();
    return {
      id: ids.find(Boolean) ?? null,
      ticked: box.checked,
      usable: !isDisabled(box) && width > 0 && height > 0 && getComputedStyle(box).visibility === 'visible',
    };
  };

  const readRow = (row: HTMLElement): FarmListRowView => {
    const slot = row.querySelector<HTMLElement>(selectors.slotCheckbox);
    const link = row.querySelector(selectors.targetLink);
    const place = link?.getAttribute('href')?.match(/[?&]x=(-?\d+)&y=(-?\d+)/);
    const isYellow = row.querySelector(selectors.wonWithLosses) !== null;
    return {
      slotId: slot?.dataset.slotId ?? null,
      listId: slot?.dataset.farmListId ?? null,
      active: !row.classList.contains(selectors.disabledClass),
      lastRaidCell: row.querySelector(selectors.lastRaidCell) !== null,
      lastRaidState: row.querySelector(selectors.lastRaidState) !== null,
      lastRaid: row.querySelector(selectors.lost) ? 'red' : isYellow ? 'yellow' : null,
      targetName: cleanText(link) || null,
      coordinates: place ? { x: Number(place[1]), y: Number(place[2]) } : null,
      box: readBox(row),
    };
  };

  const readList = (list: Element): ShownFarmList => {
    return {
      position: wrappers.indexOf(list),
      listId: list.querySelector<HTMLElement>(selectors.idHandle)?.dataset.list ?? null,
      name: cleanText(list.querySelector(selectors.name)) || null,
      collapsed: list.classList.contains('collapsed'),
      expanded: list.classList.contains('expanded'),
      statusText: cleanText(list.querySelector(selectors.status)),
      startText: cleanText(list.querySelector(selectors.headerStart)),
      addTargetText: cleanText(list.querySelector(selectors.addTarget)),
      tickedCount: list.querySelectorAll(`${selectors.anyCheckbox}:checked`).length,
      masterTicked: list.querySelector(`${selectors.master}:checked`) !== null,
      inputIds: {
        rowListIds: idsOf(list, selectors.rowListId),
        selectAllListIds: idsOf(list, selectors.selectAllListId),
      },
      rows: [...list.querySelectorAll<HTMLElement>(selectors.row)].map(readRow),
    };
  };

  const own = from.closest(selectors.wrapper) ?? from;
  return {
    lists: from === document.body ? wrappers.map(readList) : from.isConnected ? [readList(own)] : [],
    startAllButtons: [...document.querySelectorAll(selectors.startAll)].map((button) => ({
      disabled: isDisabled(button),
    })),
  };
}
