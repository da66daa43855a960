/*
 * Finds the one box that selects a whole list, and ticks it. Candidates are fetched as handles and
 * then classified by a second call inside the page, and the two results are matched by index. Only
 * a single header candidate is accepted, or a lone candidate when the classification failed;
 * otherwise the caller gets no handle. Ticking takes such a handle and reads the box afterwards to
 * decide on success.
 */
import { createLogger } from '../../../logging/logger.ts';
import type { ElementHandle, GamePage } from '../../../utils/gamePage.ts';
import { readCheckbox, type SetCheckboxState, setCheckboxStateWithMouse } from './checkbox.ts';
import { countElements, readFarmList } from './farmLists.ts';
import { rowBoxesOf } from './rowBoxes.ts';
import { classifyMastersInPage, type MasterPlace } from './selectAllBox.page.ts';
import {
  FARM_CHECKBOX_SELECTOR,
  FARM_LIST_FOOTER_SELECTOR,
  FARM_LIST_HEADER_SELECTOR,
  FARM_TARGET_ROW_SELECTOR,
  SELECT_ALL_BASE_SELECTOR,
  SUMMED_TROOPS_SELECTOR,
} from './selectors.ts';

/** The box, when it is proven to be the list's own, and how many candidates there were. */
export type SelectAllMasterMatch = { handle: ElementHandle | null; count: number };

export type FindSelectAllCheckbox = (
  container: ElementHandle,
  elementId?: string | null,
) => Promise<SelectAllMasterMatch>;

/**
 * The reason is given only when there was no handle to click.
 */
export type SelectAllClickResult = {
  success: boolean;
  finalState: boolean | null;
  reason?: 'select-all-checkbox-missing';
};

export type SelectAllClickOptions = {
  listLabel?: string;
  setCheckboxState?: SetCheckboxState;
  /** Where the box is found again for a second try. */
  container?: ElementHandle | null;
  /**
   * Narrows the renewed search in the same way as the first one; it has no effect without a
   * container.
   */
  elementId?: string | null;
  findSelectAllCheckbox?: FindSelectAllCheckbox;
};

/**
 * Both ancestor lists cover several layouts; a candidate inside none of them is placed by its
 * position relative to the rows.
 */
const HEADER_ANCESTOR_SELECTOR = `thead.includedHeader, thead, .includedHeader, .listHeader, ${FARM_LIST_HEADER_SELECTOR}`;
const FOOTER_ANCESTOR_SELECTOR = `tfoot, ${SUMMED_TROOPS_SELECTOR}, .footer, .listFooter, ${FARM_LIST_FOOTER_SELECTOR}, .raidListFooter`;

const log = createLogger('FARM', '🌾');

function buildSelectAllSelector(elementId: string | null): string {
  // With elementId 701 the selector ends in [data-farm-list-id="701"]; with null or an empty id it
  // matches any select-all box in the container.
  return elementId ? `${SELECT_ALL_BASE_SELECTOR}[data-farm-list-id="${elementId}"]` : SELECT_ALL_BASE_SELECTOR;
}

function classifySelectAllMasterCandidates(
  container: ElementHandle,
  selector: string,
  rowSelector: string,
): Promise<MasterPlace[] | null> {
  // Null tells a failed evaluation apart from an empty result.
  return container
    .evaluate(classifyMastersInPage, {
      candidate: selector,
      row: rowSelector,
      header: HEADER_ANCESTOR_SELECTOR,
      footer: FOOTER_ANCESTOR_SELECTOR,
    })
    .catch(() => null);
}

/**
 * The select-all box in the list's header, of those that name the list as its element does; none where it cannot be told
 * which one that is.
 */
export const findSelectAllCheckbox: FindSelectAllCheckbox = async (container, elementId = null) => {
  const selector = buildSelectAllSelector(elementId);
  const candidates = await container.$$(selector).catch(() => []);
  const places = await classifySelectAllMasterCandidates(container, selector, FARM_TARGET_ROW_SELECTOR);
  // The page may change between the two queries. If the lengths differ, or the classification is
  // null, an index no longer proves which handle a place belongs to.
  const isClassified = places?.length === candidates.length;
  const countOf = (place: MasterPlace) => (isClassified ? places.filter((each) => each === place).length : 'n/a');

  const [result, handle] = choose();
  const total = await countElements(container, FARM_CHECKBOX_SELECTOR);
  const list = await readFarmList(container);
  log.info(
    `Select-all master resolution | total: ${total} | row: ${list ? rowBoxesOf(list).length : 0} | ` +
      `header: ${countOf('header')} | footer: ${countOf('footer')} | result: ${result}`,
  );
  // A chosen box counts as 1 even if footer candidates exist; on rejection the count is that of
  // all candidates, so two header boxes and one footer box give null and 3.
  return { handle, count: handle ? 1 : candidates.length };

  function choose(): [result: string, handle: ElementHandle | null] {
    if (candidates.length === 0) return ['rejected (not-found)', null];
    if (!isClassified) {
      // A lone candidate needs no place to be told apart, so it is accepted even unclassified.
      const [only = null, ...others] = candidates;
      return others.length === 0 ? ['found (unclassified)', only] : ['rejected (classification-unavailable)', null];
    }
    // Boxes in rows, in the footer or in unknown places are passed over and do not make the choice
    // ambiguous: header, footer, row still yields the first.
    const [inHeader = null, ...others] = candidates.filter((_, index) => places[index] === 'header');
    if (!inHeader) return ['rejected (no-header-candidate)', null];
    return others.length === 0 ? ['found', inHeader] : ['rejected (master-checkbox-ambiguous)', null];
  }
};

/** Ticks a list's select-all box; success means that the box reads so afterwards. */
export async function clickNativeSelectAll(
  page: GamePage,
  selectAllHandle: ElementHandle | null,
  {
    listLabel = 'Farm List',
    setCheckboxState = setCheckboxStateWithMouse,
    container = null,
    elementId = null,
    findSelectAllCheckbox: find = findSelectAllCheckbox,
  }: SelectAllClickOptions = {},
): Promise<SelectAllClickResult> {
  if (!selectAllHandle) return { success: false, finalState: null, reason: 'select-all-checkbox-missing' };
  // Without a container there is nowhere to search again, so the click gets no way to reacquire
  // the box.
  const { success } = await setCheckboxState(page, selectAllHandle, true, {
    logLabel: `${listLabel} select-all checkbox`,
    ...(container && { reacquireCheckbox: async () => (await find(container, elementId)).handle }),
  });
  const finalState = (await readCheckbox(selectAllHandle))?.isChecked ?? null;
  // An unreadable box gives null, which is not taken for ticked.
  return { success: success && finalState === true, finalState };
}
