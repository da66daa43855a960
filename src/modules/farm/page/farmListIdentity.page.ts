import type { PageElement } from '../../../utils/gamePage.ts';
import type { FarmListIdentity } from '../farmListIdentity.ts';

/** What names a list's container on the page: an id of its own, else its place among the containers with targets. */
export function readFarmListIdentityInPage(
  container: PageElement,
  selectors: { container: string; row: string; checkbox: string },
): Pick<FarmListIdentity, 'elementId' | 'elementIndex'> {
  const { listId, farmListId } = container.dataset;
  const elementId = container.id || listId || farmListId || container.dataset.id;
  if (elementId) return { elementId, elementIndex: null };
  const index = [...document.querySelectorAll(selectors.container)]
    .filter((element) => element.querySelector(selectors.row) && element.querySelector(selectors.checkbox))
    .indexOf(container);
  return { elementId: null, elementIndex: index < 0 ? null : index };
}
