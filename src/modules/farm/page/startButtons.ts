/*
 * Finds the start buttons of farm lists from outside the page and turns them into handles that can
 * be pressed. One page read yields the lists that own a start button; the runnable ones among them
 * are addressed by their place, and that place leads back to a match of the start button selector.
 * A list with a known id is looked up by that id first, and the place serves only as a fallback.
 * Failures in the lookups are logged and answered with null, zeros or an empty array, while
 * `readListStarts` passes its rejection on.
 */
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { ElementHandle, GamePage } from '../../../utils/gamePage.ts';
import { type FarmListIdentity, keyOfListId } from '../farmListIdentity.ts';
import type { FarmListStart } from '../farmListPage.ts';
import { findInFarmList, getFarmListContainer, resolveFarmListWrapperByKey } from './farmLists.ts';
import { elementOf } from './findElement.ts';
import { findMatchInPage } from './finders.page.ts';
import {
  FARM_CHECKBOX_SELECTOR,
  FARM_LIST_HEADER_START_SELECTOR,
  FARM_LIST_ID_HANDLE_SELECTOR,
  FARM_LIST_SLOTS_SELECTOR,
  FARM_LIST_START_SELECTOR,
  FARM_LIST_WRAPPER_SELECTOR,
  FARM_START_BUTTON_SELECTOR,
  FARM_TARGET_ROW_SELECTOR,
  HEADER_START_BUTTON_SELECTOR,
  LEGACY_LIST_SELECTOR,
} from './selectors.ts';
import {
  describeStartButtonsInPage,
  readListStartsInPage,
  readStartableListsInPage,
  type StartableList,
} from './startButtons.page.ts';

/**
 * `discovered` is the sum of the other two; `disabled` also counts lists whose button can't be
 * seen.
 */
export type FarmListDiscovery = { discovered: number; active: number; disabled: number };

/**
 * Two list selectors times three kinds of button make six descendant selectors in one comma list.
 */
const CANDIDATES = [FARM_LIST_SLOTS_SELECTOR, FARM_LIST_WRAPPER_SELECTOR]
  .flatMap((list) => ['button', 'input[type="submit"]', '[role="button"]'].map((button) => `${list} ${button}`))
  .join(', ');

/** The places of the runnable lists' start buttons among all matches of the start button selector, in page order. */
export async function getRunnableFarmListButtonIndexes(page: GamePage): Promise<number[]> {
  try {
    const lists = await readStartableLists(page);
    // A wrapper qualifies even while its rows aren't in the page; a legacy list must show them.
    // Visibility plays no part here, unlike in the summary's count of active lists.
    return lists
      .filter(({ isWrapper, hasRows, isDisabled }) => (isWrapper || hasRows) && !isDisabled)
      .map(({ selectorIndex }) => selectorIndex);
  } catch (error) {
    console.warn(`⚠️ Unable to filter per-list Start Raid buttons: ${safeErrorMessage(error)}`);
    // A failed read looks the same to callers as a page without runnable lists.
    return [];
  }
}

/** The lists whose rows are in the page, counted for the log. */
export async function getFarmListDiscoverySummary(page: GamePage): Promise<FarmListDiscovery> {
  try {
    // Stricter than the filter for runnable lists: a wrapper without rows is left out, so
    // `discovered` can be lower than the number of places.
    const lists = (await readStartableLists(page)).filter(({ hasRows }) => hasRows);
    const active = lists.filter(({ isDisabled, isVisible }) => isVisible && !isDisabled).length;
    return { discovered: lists.length, active, disabled: lists.length - active };
  } catch (error) {
    console.warn(`⚠️ Unable to build Farm List discovery summary: ${safeErrorMessage(error)}`);
    return { discovered: 0, active: 0, disabled: 0 };
  }
}

/**
 * The start button of the runnable list at a place. Another list may have that place by now: whoever presses proves the
 * list first.
 */
export async function resolveStartButton(page: GamePage, listIndex: number): Promise<FarmListStart | null> {
  try {
    // Two ways of counting meet here: `listIndex` counts runnable lists, `index` counts matches of
    // the selector. With places [0, 2, 5], list 1 is match 2.
    const index = (await getRunnableFarmListButtonIndexes(page))[listIndex];
    if (index === undefined) return null;
    const request = { selector: FARM_START_BUTTON_SELECTOR, index };
    // The index holds only for the selector it was counted with. This is a second read of the
    // page, so a render in between can shift the matches.
    const button = await elementOf(page.evaluateHandle(findMatchInPage, request));
    return button && { button };
  } catch (error) {
    console.warn(
      `⚠️ Unable to resolve Start Raid button for Farm List meta index ${listIndex}: ${safeErrorMessage(error)}`,
    );
    return null;
  }
}

/** A list found by its own id, else by its place among the runnable lists. */
export async function resolveSendAllFarmList(
  page: GamePage,
  { listIndex, listId }: Pick<FarmListIdentity, 'listId'> & { listIndex: number },
): Promise<(FarmListStart & { container: ElementHandle | null }) | null> {
  try {
    // Without an id, or when the id leads nowhere, the place decides.
    const found = listId ? await findById(page, listId) : null;
    if (found) return found;
    const start = await resolveStartButton(page, listIndex);
    return start && { ...start, container: await getFarmListContainer(start.button) };
  } catch (error) {
    console.warn(`⚠️ Unable to resolve Send All Farm List (metaIndex=${listIndex}): ${safeErrorMessage(error)}`);
    return null;
  }
}

/** Every list's id in page order, and whether its header's start button can be pressed now. */
export function readListStarts(page: GamePage): Promise<{ listId: string | null; canStart: boolean }[]> {
  // Nothing is caught here; a caller has to handle a page that can't be read.
  return page.evaluate(readListStartsInPage, {
    wrapper: FARM_LIST_WRAPPER_SELECTOR,
    idHandle: FARM_LIST_ID_HANDLE_SELECTOR,
    headerStart: FARM_LIST_HEADER_START_SELECTOR,
  });
}

/** Says what the page has instead, when a cycle finds no runnable list. */
export async function logFarmStartButtonDiagnostics(page: GamePage): Promise<void> {
  try {
    const found = await page.evaluate(describeStartButtonsInPage, {
      matched: FARM_START_BUTTON_SELECTOR,
      wrapperCandidates: CANDIDATES,
    });
    console.log(`📋 Farm Start button diagnostics | ${JSON.stringify(found)}`);
  } catch (error) {
    console.warn(`⚠️ Unable to collect Farm Start button diagnostics: ${safeErrorMessage(error)}`);
  }
}

async function findById(
  page: GamePage,
  listId: string,
): Promise<(FarmListStart & { container: ElementHandle }) | null> {
  // A failed read counts as no match and so leads to the lookup by place.
  const lists = await readListStarts(page).catch(() => []);
  const matches = lists.filter((list) => list.listId === listId).length;
  // An id that two lists carry is as useless as one that none has: either could be the wrong list.
  if (matches !== 1) {
    console.warn(
      `⚠️ Send All: stable Farm List id "${listId}" no longer uniquely resolvable (matches: ${matches}); falling back to positional lookup.`,
    );
    return null;
  }
  const container = await resolveFarmListWrapperByKey(page, keyOfListId(listId));
  // Only a button that matches the header selector is accepted here. Whether it is enabled isn't
  // asked, so a resting button is returned too.
  const button = container && (await findInFarmList(container, HEADER_START_BUTTON_SELECTOR).catch(() => null));
  if (button) return { button, container };
  console.warn(
    `⚠️ Send All: stable Farm List id "${listId}" resolved but its wrapper/button could not be acquired; falling back to positional lookup.`,
  );
  return null;
}

/**
 * Shared by the places and the summary, so both judge the same matches by the same selectors.
 */
function readStartableLists(page: GamePage): Promise<StartableList[]> {
  return page.evaluate(readStartableListsInPage, {
    startButton: FARM_START_BUTTON_SELECTOR,
    wrapper: FARM_LIST_WRAPPER_SELECTOR,
    legacy: LEGACY_LIST_SELECTOR,
    headerStart: HEADER_START_BUTTON_SELECTOR,
    start: FARM_LIST_START_SELECTOR,
    row: FARM_TARGET_ROW_SELECTOR,
    checkbox: FARM_CHECKBOX_SELECTOR,
  });
}
