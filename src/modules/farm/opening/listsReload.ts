/*
 * Reloads the open farm-list page and reports whether its lists are there to be read. Checks for
 * covering dialogs stand before and after the reload, and either one ends the refresh with a
 * failure instead of an exception. Pauses separate the steps, and a failed navigation is told
 * apart from a page that loads without lists.
 */
import { createLogger } from '../../../logging/logger.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { restHand, whenHandRested } from '../../../utils/pace.ts';
import type { FarmObstacle } from '../farmCycleResult.ts';
import type { FarmPageSafety } from '../farmPageSafety.ts';
import { FARM_START_BUTTON_SELECTOR } from '../page/selectors.ts';

type FarmListsReload = { success: true } | { success: false; reason: string; obstacle?: FarmObstacle };

/** Loads the open farm-list page anew, so that troops and lists are read from a fresh document. */
export type RefreshFarmListsPage = (page: GamePage) => Promise<FarmListsReload>;

const NAVIGATION_TIMEOUT_MS = 60_000;
const FARM_LIST_READY_TIMEOUT_MS = 10_000;

const log = createLogger('FARM', '🔄');

export function createRefreshFarmListsPage({ pageSafety }: { pageSafety: FarmPageSafety }): RefreshFarmListsPage {
  return async function refreshFarmListsPage(page) {
    log.info('Refreshing Farm Lists before troop capacity scan.');
    await restHand(800, 2_500);
    const isCovered = await pageSafety.refuseIfPageCovered(page, 'FARM Lists reload');
    // Has to come before the reload, which would take an unidentified dialog away with the old
    // document.
    if (isCovered || (await pageSafety.isUnidentifiedOverlayShown(page))) return leaveUntouched();
    await whenHandRested();
    try {
      // Returns once the document is parsed, which does not mean that the lists are there; hence
      // the wait for a start button below.
      await page.reload({ waitUntil: 'domcontentloaded', timeout: NAVIGATION_TIMEOUT_MS });
    } catch (error) {
      log.warn(`Farm Lists reload failed: ${safeErrorMessage(error)}`);
      return { success: false, reason: 'Farm Lists reload failed' };
    }
    try {
      // Attached is enough: the button must exist in the document but need not be visible.
      await page.waitForSelector(FARM_START_BUTTON_SELECTOR, {
        state: 'attached',
        timeout: FARM_LIST_READY_TIMEOUT_MS,
      });
    } catch (error) {
      log.warn(`Farm Lists did not become ready after reload: ${safeErrorMessage(error)}`);
      // The obstacle is named here and not for a failed reload, because here the page did load and
      // showed no lists.
      return { success: false, reason: 'Farm Lists not ready after reload', obstacle: 'noLists' };
    }
    await restHand(500, 1_500);
    // The fresh document may have brought up a dialog of its own.
    if (await pageSafety.isUnidentifiedOverlayShown(page)) return leaveUntouched();
    log.info('Farm Lists refreshed; troop availability will be read from fresh DOM.');
    return { success: true };
  };

  function leaveUntouched(): FarmListsReload {
    pageSafety.reportUnidentifiedDialogUntouched('FARM list refresh');
    return { success: false, reason: 'Farm Lists covered by an unidentified game dialog' };
  }
}
