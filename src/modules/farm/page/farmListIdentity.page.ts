import type { PageElement } from '../../../utils/gamePage.ts';
import type { FarmListIdentity } from '../farmListRow.ts';

/** What names a list's container on the page: an id of its own, else its place among the containers with targets. */
export function readFarmListIdentityInPage(
  container: PageElement,
  selectors: { container: string; row: string; checkbox: string },
): FarmListIdentity {
  const { listId, farmListId } = container.dataset;
  const id = container.id || listId || farmListId || container.dataset.id;
  if (id) return { id, index: null };
  const index = [...document.querySelectorAll(selectors.container)]
    .filter((element) => element.querySelector(selectors.row) && element.querySelector(selectors.checkbox))
    .indexOf(container);
  return { id: null, index: index < 0 ? null : index };
}
