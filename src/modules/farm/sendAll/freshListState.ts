import type { ElementHandle, GamePage } from '../../../utils/gamePage.ts';
import type { FarmListIdentity } from '../farmListIdentity.ts';
import type { FarmListActivityState } from '../farmListPage.ts';
import type { FarmPage } from '../farmPage.ts';

/** A list as it is on the page now, or why it could not be told. */
export type FreshFarmListState = FoundFarmList | { container: null; reason: ReadFailure };

export type FoundFarmList = { container: ElementHandle; name: string | null; activity: FarmListActivityState };

type ReadFailure = 'start-button-missing' | 'stale-wrapper' | 'button-state-read-failed';

const ATTEMPTS = 2;

/** Looks a second time when the page was being drawn anew. */
export async function resolveFreshFarmListState(
  farmPage: FarmPage,
  page: GamePage,
  identity: Pick<FarmListIdentity, 'listId'> & { listIndex: number },
): Promise<FreshFarmListState> {
  let reason: ReadFailure = 'start-button-missing';
  for (let attempt = 1; attempt <= ATTEMPTS; attempt += 1) {
    const container = (await farmPage.resolveSendAllFarmList(page, identity))?.container;
    if (!container) continue;
    const activity = await farmPage.getFarmListActivityState(container);
    if (activity.outcome !== 'stale-wrapper' && activity.outcome !== 'button-state-read-failed') {
      return { container, name: await farmPage.getFarmListName(container), activity };
    }
    reason = activity.outcome;
  }
  return { container: null, reason };
}
