/*
 * Reads, ticks and unticks the boxes of a list's rows. Reading goes through one view of the whole
 * list, from which ids are normalized; changing goes through element handles that are looked up by
 * id just before use, as a redraw can leave an older handle pointing at nothing useful. Clearing
 * and ticking work strictly one row at a time and ask before each change whether to stop. A box
 * that cannot be found becomes a failed result and does not end the run.
 */
import type { ElementHandle, GamePage } from '../../../utils/gamePage.ts';
import { restHand } from '../../../utils/pace.ts';
import { ROW_ID_PLACES } from '../farmListIdentity.ts';
import type { CheckboxSetResult, FarmInterruption, RowClickResult, ShouldInterrupt } from '../farmListPage.ts';
import { readCheckbox, type SetCheckboxState, setCheckboxStateWithMouse } from './checkbox.ts';
import type { FarmListRowView, FarmListView } from './farmLists.page.ts';
import { readFarmList } from './farmLists.ts';
import { elementOf } from './findElement.ts';
import { findRowBoxInPage } from './finders.page.ts';
import { FARM_CHECKBOX_SELECTOR, FARM_TARGET_ROW_SELECTOR } from './selectors.ts';

/** Brings one row's box into a state; success means that the box reads so afterwards. */
export type RowClicker<Target = { targetId: string }> = (
  page: GamePage,
  target: Target,
  desiredState: boolean,
  options: { listLabel: string; container: ElementHandle | null; logLabel?: string },
) => Promise<RowClickResult>;

/**
 * Failed ids are also among the attempted ones; the interruption is set only when the run stopped
 * early.
 */
export type IndividualSelectionResult = {
  attemptedTargetIds: string[];
  failedTargetIds: string[];
  interrupted?: FarmInterruption;
};

/**
 * The range matters only while the delay is enabled.
 */
export type CheckboxPace = {
  humanLikeDelayEnabled?: boolean;
  checkboxDelayRange?: readonly [min: number, max: number];
};

/**
 * The id may be just the row's position, whereas ownId comes from the box itself and is null when
 * the box has none.
 */
type RowBox = { id: string; ownId: string | null; row: FarmListRowView; ticked: boolean; usable: boolean };

/** Ids are compared only after this. */
export function normalizeId(value: unknown): string {
  return String(value).trim();
}

export async function getSelectableRowIds(container: ElementHandle): Promise<string[]> {
  return (await readRowBoxes(container)).filter(({ usable }) => usable).map(({ id }) => id);
}

/**
 * Ticked boxes count here even when they are not usable, unlike in the list of selectable ids.
 */
export async function getCheckedRowIds(container: ElementHandle): Promise<string[]> {
  return (await readRowBoxes(container)).filter(({ ticked }) => ticked).map(({ id }) => id);
}

/** A list's rows with a box of their own; a box without any id goes by its row's place. */
export function rowBoxesOf({ rows }: FarmListView): RowBox[] {
  // The position counts rows without a box too: a row with box 11, a row without a box and a row
  // whose box has no id give the ids 11 and 2.
  return rows.flatMap((row, position) => {
    if (!row.box) return [];
    const { id, ticked, usable } = row.box;
    return [{ id: normalizeId(id ?? position), ownId: id && normalizeId(id), row, ticked, usable }];
  });
}

/** The box of the row that shows a target now, wherever the row stands. */
export function findRowCheckbox(container: ElementHandle, targetId: string): Promise<ElementHandle | null> {
  // The search runs inside the page, so the selectors and id places travel along as data.
  const request = {
    id: normalizeId(targetId),
    idPlaces: ROW_ID_PLACES,
    row: FARM_TARGET_ROW_SELECTOR,
    checkbox: FARM_CHECKBOX_SELECTOR,
  };
  return elementOf(container.evaluateHandle(findRowBoxInPage, request));
}

/** Unticks the ticked rows one after the other, all or only some; whoever needs proof reads the list again. */
export async function clearFarmTargetSelection(
  page: GamePage,
  container: ElementHandle,
  {
    listLabel = 'Farm List',
    setCheckboxState = setCheckboxStateWithMouse,
    onlyIds = null,
    shouldInterrupt = () => null,
  }: {
    listLabel?: string;
    setCheckboxState?: SetCheckboxState;
    onlyIds?: readonly string[] | null;
    /** The rest then stays ticked. */
    shouldInterrupt?: ShouldInterrupt;
  } = {},
): Promise<CheckboxSetResult[]> {
  // Null means every ticked row, but an empty array gives an empty set and therefore clears
  // nothing.
  const wanted = onlyIds && new Set(onlyIds.map(normalizeId));
  const results: CheckboxSetResult[] = [];
  for (const { id, ownId, ticked } of await readRowBoxes(container)) {
    // Only a box's own id is compared, so a box that goes by position 2 is not mistaken for a
    // wanted target 2.
    if (!ticked || (wanted && !(ownId && wanted.has(ownId)))) continue;
    if (shouldInterrupt()) break;
    // A lookup that throws counts as a box not found. The same function is handed on so that the
    // box can be found again during the click.
    const reacquireCheckbox = () => findRowCheckbox(container, id).catch(() => null);
    const checkbox = await reacquireCheckbox();
    const logLabel = `${listLabel} (clear stale selection)`;
    results.push(
      checkbox
        ? await setCheckboxState(page, checkbox, false, { logLabel, reacquireCheckbox })
        : { success: false, method: 'visible-click-unavailable', finalState: null },
    );
  }
  return results;
}

/** Ticks targets one by one; an interruption leaves the ticks made so far to the caller. */
export async function selectIndividualFarmTargets<Target extends { targetId: string }>(
  page: GamePage,
  targets: readonly Target[],
  {
    listLabel = 'Farm List',
    container = null,
    clickRowCheckbox = defaultClickRowCheckbox,
    humanLikeDelayEnabled = false,
    checkboxDelayRange = [200, 400],
    shouldInterrupt = () => null,
  }: CheckboxPace & {
    listLabel?: string;
    container?: ElementHandle | null;
    clickRowCheckbox?: RowClicker<Target>;
    shouldInterrupt?: ShouldInterrupt;
  } = {},
): Promise<IndividualSelectionResult> {
  const attemptedTargetIds: string[] = [];
  const failedTargetIds: string[] = [];
  for (const target of targets) {
    // Asked before the target is touched, so the interrupted target is not among the attempted
    // ones.
    const interrupted = shouldInterrupt();
    if (interrupted) return { attemptedTargetIds, failedTargetIds, interrupted };
    const { success } = await clickRowCheckbox(page, target, true, { listLabel, container });
    const id = normalizeId(target.targetId);
    attemptedTargetIds.push(id);
    if (!success) failedTargetIds.push(id);
    // The pause follows each attempt, failed or not, the last one included.
    if (humanLikeDelayEnabled) await restHand(...checkboxDelayRange);
  }
  return { attemptedTargetIds, failedTargetIds };
}

export const defaultClickRowCheckbox: RowClicker = async (page, { targetId }, desiredState, options) => {
  const { container, listLabel, logLabel = `${listLabel} target ${targetId}` } = options;
  if (!container) return { success: false, finalState: null, reason: 'container-missing' };
  const reacquireCheckbox = () => findRowCheckbox(container, targetId).catch(() => null);
  const checkbox = await reacquireCheckbox();
  if (!checkbox) return { success: false, finalState: null, reason: 'checkbox-not-found' };
  const { success } = await setCheckboxStateWithMouse(page, checkbox, desiredState, { logLabel, reacquireCheckbox });
  // The box is looked up anew after the click, since the click itself may have made the page
  // replace the row.
  const box = await reacquireCheckbox();
  const finalState = (box && (await readCheckbox(box)))?.isChecked ?? null;
  // Both the click and the fresh reading must agree; a box that has vanished reads as null and so
  // fails for either desired state.
  return { success: success && finalState === desiredState, finalState };
};

async function readRowBoxes(container: ElementHandle): Promise<RowBox[]> {
  const list = await readFarmList(container);
  // A list that cannot be read looks the same to callers as one without boxes.
  return list ? rowBoxesOf(list) : [];
}
