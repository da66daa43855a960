/*
 * Resolves a target noted earlier to its present list container and row checkbox. The list is
 * looked up by list id, then by list index through that list's start button, and only with neither
 * by element id and element index. The row is then searched by target id inside that container. A
 * known list id or index makes the search strict, so the caller gets either both elements or
 * neither. One created instance remembers which lists it has logged, and that memory lasts until
 * it is cleared.
 */
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { ElementHandle, GamePage } from '../../../utils/gamePage.ts';
import { type FarmListIdentity, keyOfListId } from '../farmListIdentity.ts';
import type { FarmListCandidate } from '../farmListRow.ts';
import { readCheckbox } from './checkbox.ts';
import { getFarmListContainer, resolveFarmListWrapperByKey } from './farmLists.ts';
import { elementOf } from './findElement.ts';
import { findIdentifiedContainerInPage } from './finders.page.ts';
import { findRowCheckbox } from './rowBoxes.ts';
import { FARM_CHECKBOX_SELECTOR, FARM_LIST_CONTAINER_SELECTOR, FARM_TARGET_ROW_SELECTOR } from './selectors.ts';
import { resolveStartButton } from './startButtons.ts';

type ReacquiredTarget = { container: ElementHandle | null; checkbox: ElementHandle | null };

type TargetPlace = Pick<FarmListCandidate, 'targetId' | 'rowIndex'> & FarmListIdentity;

/** Finds targets again on a page that the game draws anew while it is worked on. Changes nothing there. */
export type TargetReacquisition = {
  reacquireTarget(page: GamePage, target: TargetPlace): Promise<ReacquiredTarget>;
  /** The log tells each list once, until this is called. */
  forgetLoggedReacquisitions(): void;
};

export function createTargetReacquisition(): TargetReacquisition {
  const loggedLists = new Set<number | null>();

  return {
    forgetLoggedReacquisitions: () => loggedLists.clear(),

    async reacquireTarget(page, target) {
      const { targetId, listId, listIndex: position } = target;
      // An empty list id counts as none, while index 0 counts as known, so only the index is
      // compared with null.
      const isStrict = Boolean(listId) || position !== null;
      const container = await resolveFarmListContainerForTarget(page, target);
      const checkbox = container && (await findTargetCheckbox(container, target, isStrict));
      // Without a strict identity the container may come back with a null checkbox, and nothing is
      // logged here.
      if (!isStrict) return { container, checkbox };

      if (!loggedLists.has(position)) {
        loggedLists.add(position);
        console.log(
          `🔍 Target reacquire | Farm List meta index: ${position} | Target: ${targetId} | ` +
            `Container resolved: ${container !== null} | Checkbox resolved: ${checkbox !== null}`,
        );
      }
      if (checkbox) return { container, checkbox };
      // A container without the box means that the target's row was not found in that list; both
      // elements are then withheld so that nobody works on a list that may be the wrong one.
      const why = container
        ? `resolved container does not match Farm List meta index ${position}`
        : `could not resolve Farm List container for meta index ${position}`;
      console.log(`🔍 Target ${targetId} skipped: ${why}.`);
      return { container: null, checkbox: null };
    },
  };
}

/** The target's list, wherever it stands by now. */
export async function resolveFarmListContainerForTarget(
  page: GamePage,
  { targetId, listId, listIndex, ...element }: TargetPlace,
): Promise<ElementHandle | null> {
  if (listId) return resolveFarmListWrapperByKey(page, keyOfListId(listId), { isProven: true });
  if (listIndex !== null) {
    const start = await resolveStartButton(page, listIndex);
    return start && getFarmListContainer(start.button);
  }
  console.log(`⚠️ Farm List target ${targetId}: farmListMetaIndex missing, using legacy identity fallback.`);
  return reacquireFarmListContainer(page, element);
}

async function reacquireFarmListContainer(
  page: GamePage,
  { elementId, elementIndex }: Pick<FarmListIdentity, 'elementId' | 'elementIndex'>,
): Promise<ElementHandle | null> {
  // With neither value there is nothing to search by; an index of 0 still goes on to the search.
  if (elementId === null && elementIndex === null) return null;
  try {
    return await elementOf(
      page.evaluateHandle(findIdentifiedContainerInPage, {
        elementId,
        elementIndex,
        container: FARM_LIST_CONTAINER_SELECTOR,
        row: FARM_TARGET_ROW_SELECTOR,
        checkbox: FARM_CHECKBOX_SELECTOR,
      }),
    );
  } catch (error) {
    // A failed lookup ends like an unsuccessful one, so callers have only null to handle.
    console.warn(`⚠️ Unable to reacquire Farm List container: ${safeErrorMessage(error)}`);
    return null;
  }
}

/**
 * A missing box, or one that cannot be read, counts as not interactable.
 */
export async function isTargetInteractable(checkbox: ElementHandle | null): Promise<boolean> {
  const box = checkbox && (await readCheckbox(checkbox));
  return box ? box.isVisible && box.isEnabled : false;
}

async function findTargetCheckbox(
  container: ElementHandle,
  { targetId, rowIndex }: TargetPlace,
  isStrict: boolean,
): Promise<ElementHandle | null> {
  try {
    const checkbox = await findRowCheckbox(container, targetId);
    // A strict search stops at the id. Rows move, so the row now at index 2 may show another
    // target than the one noted there.
    if (checkbox || isStrict) return checkbox;
    // An index past the last row gives undefined, which the next line turns into null.
    const row = (await container.$$(FARM_TARGET_ROW_SELECTOR))[rowIndex];
    return (await row?.$(FARM_CHECKBOX_SELECTOR)) ?? null;
  } catch (error) {
    console.warn(`⚠️ Unable to reacquire target row (slotId=${targetId}): ${safeErrorMessage(error)}`);
    return null;
  }
}
