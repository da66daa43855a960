/*
 * Reads farm lists from the page into plain views and finds the elements that belong to a list. A
 * reading runs one function inside the page, from the body for all lists or from an element for
 * its own list, and the keys are added afterwards on this side. Lookups run other page functions
 * and hand back element handles. Both the readings and the lookup by key take their selectors from
 * one shared table.
 */
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { ElementHandle, GamePage } from '../../../utils/gamePage.ts';
import { type FarmListKey, farmListKey, ROW_ID_PLACES, readFarmListKeyText } from '../farmListIdentity.ts';
import { type FarmListsView, type FarmListView, readFarmListsInPage } from './farmLists.page.ts';
import { elementOf } from './findElement.ts';
import { findContainerInPage, findInListInPage, findListInPage } from './finders.page.ts';
import {
  FARM_CHECKBOX_SELECTOR,
  FARM_LIST_ADD_TARGET_SELECTOR,
  FARM_LIST_CONTAINER_SELECTOR,
  FARM_LIST_HEADER_START_SELECTOR,
  FARM_LIST_ID_HANDLE_SELECTOR,
  FARM_LIST_NAME_SELECTOR,
  FARM_LIST_ROW_ID_INPUT_SELECTOR,
  FARM_LIST_SELECT_ALL_ID_INPUT_SELECTOR,
  FARM_LIST_STATUS_SELECTOR,
  FARM_LIST_WRAPPER_SELECTOR,
  FARM_ROW_DISABLED_CLASS,
  FARM_ROW_SLOT_CHECKBOX_SELECTOR,
  FARM_ROW_TARGET_LINK_SELECTOR,
  FARM_SLOT_ROW_SELECTOR,
  FARM_START_ALL_BUTTON_SELECTOR,
  FARM_START_BUTTON_SELECTOR,
  FARM_TARGET_ROW_SELECTOR,
  LAST_RAID_LOST_SELECTOR,
  LAST_RAID_STATE_SELECTOR,
  LAST_RAID_WON_WITH_LOSSES_SELECTOR,
  SELECT_ALL_BASE_SELECTOR,
} from './selectors.ts';

export type FarmListInputIds = FarmListView['inputIds'];

/**
 * Sent into the page as an argument, so it may hold only plain data such as strings and arrays.
 */
export const FARM_LISTS_SELECTORS = {
  wrapper: FARM_LIST_WRAPPER_SELECTOR,
  idHandle: FARM_LIST_ID_HANDLE_SELECTOR,
  name: FARM_LIST_NAME_SELECTOR,
  status: FARM_LIST_STATUS_SELECTOR,
  headerStart: FARM_LIST_HEADER_START_SELECTOR,
  addTarget: FARM_LIST_ADD_TARGET_SELECTOR,
  master: SELECT_ALL_BASE_SELECTOR,
  rowListId: FARM_LIST_ROW_ID_INPUT_SELECTOR,
  selectAllListId: FARM_LIST_SELECT_ALL_ID_INPUT_SELECTOR,
  row: FARM_TARGET_ROW_SELECTOR,
  rowIdPlaces: ROW_ID_PLACES,
  anyCheckbox: FARM_CHECKBOX_SELECTOR,
  slotCheckbox: FARM_ROW_SLOT_CHECKBOX_SELECTOR,
  targetLink: FARM_ROW_TARGET_LINK_SELECTOR,
  disabledClass: FARM_ROW_DISABLED_CLASS,
  lastRaidCell: 'td.lastRaid',
  lastRaidState: `td.lastRaid ${LAST_RAID_STATE_SELECTOR}`,
  lost: LAST_RAID_LOST_SELECTOR,
  wonWithLosses: LAST_RAID_WON_WITH_LOSSES_SELECTOR,
  startAll: FARM_START_ALL_BUTTON_SELECTOR,
};

/** All lists of the page as of one moment, with the rows that the start-all button sends; null when the page does not answer. */
export function readFarmLists(page: GamePage): Promise<FarmListsView | null> {
  // Only the row selector differs from the reading of a single list, so the rows of the two need
  // not match. The second handler of the promise covers a failed page read, not an error thrown
  // while the keys are added.
  const selectors = { ...FARM_LISTS_SELECTORS, row: FARM_SLOT_ROW_SELECTOR };
  return page.$eval('body', readFarmListsInPage, selectors).then(withKeys, () => null);
}

/** The list that holds an element, in one look; null when it is gone from the page. */
export async function readFarmList(inside: ElementHandle): Promise<FarmListView | null> {
  return viewFarmList(inside).catch(() => null);
}

export async function getFarmListName(container: ElementHandle | null): Promise<string | null> {
  try {
    // Uses the reading that still throws, since readFarmList would turn a failure into null and
    // the warning below would not be logged.
    return (container && (await viewFarmList(container)))?.name ?? null;
  } catch (error) {
    console.warn(`⚠️ Unable to read Farm List name: ${safeErrorMessage(error)}`);
    return null;
  }
}

export async function readFarmListKey(inside: ElementHandle | null): Promise<FarmListKey | null> {
  // An empty key, as a list of the older layout has, becomes null here, so callers have one value
  // for "no key".
  return (inside && (await readFarmList(inside)))?.key || null;
}

/** The list's id in the game, if everything on the page that tells it agrees. */
export function resolveFarmListIdFromSources({
  dragHandleId,
  inputIds,
}: {
  dragHandleId: string | null;
  inputIds: FarmListInputIds | null;
}): string | null {
  // Missing and empty sources have no say: an empty handle and a header box that says 77 leave
  // just 77.
  const said = [dragHandleId, ...(inputIds?.rowListIds ?? []), ...(inputIds?.selectAllListIds ?? [])].filter(Boolean);
  const id = said[0] ?? null;
  // Ids are compared as text, so 077 and 77 disagree and give null; so does an id with anything
  // but digits.
  return id !== null && /^\d+$/.test(id) && said.every((other) => other === id) ? id : null;
}

/** The list's element, looked up afresh; a proven one has nothing on it that tells another id. */
export async function resolveFarmListWrapperByKey(
  page: GamePage,
  key: FarmListKey | null,
  { isProven = false }: { isProven?: boolean } = {},
): Promise<ElementHandle | null> {
  if (!key) return null;
  const { wrapper, idHandle, rowListId, selectAllListId } = FARM_LISTS_SELECTORS;
  // Only a proven lookup passes the selectors of the boxes that carry a list id, those of the rows
  // and of the header joined into one.
  const idInput = isProven ? `${rowListId}, ${selectAllListId}` : null;
  const request = { ...readFarmListKeyText(key), wrapper, idHandle, idInput };
  return elementOf(page.evaluateHandle(findListInPage, request)).catch(() => null);
}

/** The first match within the list that holds an element. */
export function findInFarmList(inside: ElementHandle, selector: string): Promise<ElementHandle | null> {
  // Unlike in the lookup by key, a failed page call is not caught here and reaches the caller.
  return elementOf(inside.evaluateHandle(findInListInPage, { wrapper: FARM_LIST_WRAPPER_SELECTOR, selector }));
}

/** For the log: what cannot be counted is 0. */
export function countElements(scope: Pick<ElementHandle, '$$eval'>, selector: string): Promise<number> {
  return scope.$$eval(selector, (elements) => elements.length).catch(() => 0);
}

/** The element that holds the rows of a start button's list. */
export async function getFarmListContainer(startButton: ElementHandle): Promise<ElementHandle | null> {
  try {
    const container = await elementOf(
      startButton.evaluateHandle(findContainerInPage, {
        wrapper: FARM_LIST_WRAPPER_SELECTOR,
        container: FARM_LIST_CONTAINER_SELECTOR,
        startButton: FARM_START_BUTTON_SELECTOR,
        row: FARM_TARGET_ROW_SELECTOR,
        checkbox: FARM_CHECKBOX_SELECTOR,
      }),
    );
    if (!container) {
      console.log(`📋 Farm List DOM diagnostic: no container matched selector "${FARM_LIST_CONTAINER_SELECTOR}".`);
    }
    // A missing container and a failed lookup both give the caller null; only the log tells them
    // apart.
    return container;
  } catch (error) {
    console.warn(`⚠️ Unable to resolve Farm List container: ${safeErrorMessage(error)}`);
    return null;
  }
}

async function viewFarmList(inside: ElementHandle): Promise<FarmListView | null> {
  const { lists } = withKeys(await inside.evaluate(readFarmListsInPage, FARM_LISTS_SELECTORS));
  // Started from an element within a list, the reading holds that one list, or none if the element
  // is gone.
  return lists[0] ?? null;
}

function withKeys({ lists, startAllButtons }: ReturnType<typeof readFarmListsInPage>): FarmListsView {
  // The position serves only to build the key and is then dropped. A list that is not among the
  // page's wrappers has position -1 and gets an empty key, while the first wrapper has 0 and goes
  // through farmListKey.
  const named = lists.map(({ position, ...list }) => ({
    ...list,
    key: position < 0 ? '' : farmListKey({ position, listId: list.listId }),
  }));
  return { lists: named, startAllButtons };
}
