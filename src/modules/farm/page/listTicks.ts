/*
 * Unticks the rows of one farm list and tells whether the list is proven clean. It starts from a
 * given view or a fresh read, opens the list or pauses for its rows where the state proves nothing
 * yet, then unticks by the select-all box, row by row, or both. After each step the list is read
 * again, and the result comes from that reading, not from what the clicks reported. Failures of
 * the clicks are swallowed for the same reason: ticks they leave show up in the next read.
 */
import { createLogger } from '../../../logging/logger.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { ElementHandle, GamePage } from '../../../utils/gamePage.ts';
import { restHand } from '../../../utils/pace.ts';
import type { ShouldInterrupt } from '../farmListPage.ts';
import { parseFarmListTargetTotal } from '../farmListTargetTotal.ts';
import { setCheckboxStateWithMouse } from './checkbox.ts';
import type { FarmListView } from './farmLists.page.ts';
import { readFarmList } from './farmLists.ts';
import { expandFarmListIfNeeded } from './listExpansion.ts';
import { clearFarmTargetSelection, rowBoxesOf } from './rowBoxes.ts';
import { findSelectAllCheckbox } from './selectAllBox.ts';

type FarmListTickState = {
  collapsed: boolean;
  rowCount: number;
  rowCheckboxCount: number;
  checkedIds: string[];
  /** Ticked boxes of any kind, select-all included. */
  checkedInputCount: number;
  masterChecked: boolean;
  targetTotal: number | null;
};

/**
 * The clean flag separates the two shapes. The remaining ids come only with 'ticks-remain', and
 * the empty mark only where a total of 0 targets was read.
 */
export type CleanResult =
  | { clean: true; reason: null; cleared: number; empty?: true }
  | { clean: false; reason: CleanPageFailure; cleared: number; remainingIds?: string[] };

type CleanPageFailure = (typeof CLEAN_PAGE_FAILURE)[keyof typeof CLEAN_PAGE_FAILURE];

export type ClearTicksOptions = {
  listLabel?: string;
  shouldInterrupt?: ShouldInterrupt;
  /** The list as it was read just now, if it was. */
  seen?: FarmListView | null;
};

export const CLEAN_PAGE_FAILURE = Object.freeze({
  UNREADABLE: 'tick-state-unreadable',
  COLLAPSED_UNREADABLE: 'collapsed-list-unreadable',
  NO_ROWS_RENDERED: 'no-rows-rendered',
  TICKS_REMAIN: 'ticks-remain',
  LIST_NOT_FOUND: 'list-not-found',
} as const);

const ROWS_PAUSE = [500, 1_000] as const;
/** More ticks than this go by the select-all box: one by one they take a second each, while a dodge may wait. */
const MOST_SINGLE_UNTICKS = 3;

const log = createLogger('FARM', '🌾');

async function readFarmListTickState(wrapper: ElementHandle): Promise<FarmListTickState | null> {
  const list = await readFarmList(wrapper);
  return list && tickStateOf(list);
}

/** Removes every tick of one list; it counts as clean only as far as the page, read again, shows it so. */
export async function clearFarmListTicks(
  page: GamePage,
  wrapper: ElementHandle,
  { listLabel = 'Farm List', shouldInterrupt, seen }: ClearTicksOptions = {},
): Promise<CleanResult> {
  // A given view replaces the first read and can settle the answer alone, so it must be current.
  let state = seen ? tickStateOf(seen) : await readFarmListTickState(wrapper);
  if (!state) return unclean('UNREADABLE');
  // A collapsed list without ticks need not be opened if its rows are in the page. Without rows,
  // only a known total of 0 proves it empty; an unknown total leads on to opening it.
  if (state.collapsed && state.checkedInputCount === 0) {
    if (state.rowCount > 0) return clean();
    if (isProvenEmpty(state)) return CLEAN_AND_EMPTY;
  }
  if (state.collapsed) {
    await expandFarmListIfNeeded(page, wrapper, listLabel, { shouldInterrupt });
    state = await readFarmListTickState(wrapper);
    if (!state) return unclean('UNREADABLE');
    // A list that stays collapsed but shows its row boxes can still be judged, so only one without
    // boxes ends here.
    if (state.collapsed && state.rowCheckboxCount === 0) return unclean('COLLAPSED_UNREADABLE');
  }
  if (state.rowCheckboxCount === 0) {
    // Rows can be drawn late, so a list without boxes gets one pause and a second read before it
    // is judged.
    await restHand(...ROWS_PAUSE);
    state = await readFarmListTickState(wrapper);
    if (!state) return unclean('UNREADABLE');
    if (state.rowCheckboxCount === 0) return isProvenEmpty(state) ? CLEAN_AND_EMPTY : unclean('NO_ROWS_RENDERED');
  }
  return untickRows(page, wrapper, state, listLabel);
}

async function untickRows(
  page: GamePage,
  wrapper: ElementHandle,
  shown: FarmListTickState,
  listLabel: string,
): Promise<CleanResult> {
  const ticked = shown.checkedIds.length;
  let state: FarmListTickState | null = shown;
  // Three ticks among ten rows go one by one, four go by the select-all box. Three of three with
  // the select-all ticked go by it too, as one click clears them all.
  if ((shown.masterChecked && ticked === shown.rowCheckboxCount) || ticked > MOST_SINGLE_UNTICKS) {
    await untickMaster(page, wrapper, listLabel);
    state = await readFarmListTickState(wrapper);
  }
  if (state && state.checkedIds.length > 0) {
    // What a click reports does not count: the list is read again.
    await clearFarmTargetSelection(page, wrapper, { listLabel: `${listLabel} (clean page)` }).catch(() => {});
    state = await readFarmListTickState(wrapper);
  }
  if (!state) return unclean('UNREADABLE');
  const remainingIds = state.checkedIds;
  if (remainingIds.length === 0) return clean(ticked);
  // With five ticks before and two left, three were cleared. The floor of 0 covers a select-all
  // that ticked the rest and then failed: four before and ten after would give -6.
  return { ...unclean('TICKS_REMAIN'), cleared: Math.max(0, ticked - remainingIds.length), remainingIds };
}

async function untickMaster(page: GamePage, wrapper: ElementHandle, listLabel: string): Promise<void> {
  // The same lookup serves as the way to find the box again if its handle goes stale during the
  // two clicks.
  const find = async () => (await findSelectAllCheckbox(wrapper)).handle;
  try {
    const master = await find();
    if (!master) return;
    const options = { logLabel: `${listLabel} select-all (clean page)`, reacquireCheckbox: find };
    // With only some rows ticked the box itself is not: it ticks the rest first.
    await setCheckboxStateWithMouse(page, master, true, options);
    await setCheckboxStateWithMouse(page, master, false, options);
  } catch (error) {
    log.warn(`Clean page | ${listLabel}: select-all untick failed (${safeErrorMessage(error)}).`);
  }
}

function tickStateOf(list: FarmListView): FarmListTickState {
  const boxes = rowBoxesOf(list);
  return {
    collapsed: list.collapsed,
    rowCount: list.rows.length,
    rowCheckboxCount: boxes.length,
    checkedIds: boxes.filter(({ ticked }) => ticked).map(({ id }) => id),
    checkedInputCount: list.tickedCount,
    masterChecked: list.masterTicked,
    targetTotal: parseFarmListTargetTotal(list.statusText, list.startText, list.addTargetText),
  };
}

/**
 * An unknown total is null, not 0, so it never proves a list empty.
 */
function isProvenEmpty({ rowCount, checkedInputCount, targetTotal }: FarmListTickState): boolean {
  return rowCount === 0 && checkedInputCount === 0 && targetTotal === 0;
}

const CLEAN_AND_EMPTY: CleanResult = { clean: true, reason: null, cleared: 0, empty: true };

function clean(cleared = 0): CleanResult {
  return { clean: true, reason: null, cleared };
}

function unclean(failure: keyof typeof CLEAN_PAGE_FAILURE): CleanResult & { clean: false } {
  return { clean: false, reason: CLEAN_PAGE_FAILURE[failure], cleared: 0 };
}
