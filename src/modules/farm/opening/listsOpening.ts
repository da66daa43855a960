import type { GamePage } from '../../../utils/gamePage.ts';
import { restHand } from '../../../utils/pace.ts';
import { RALLY_POINT_NAVIGATION_CODE } from '../../navigation/rallyPoint.ts';
import type { EnsureSafePage, SafePage } from '../../navigation/safePage.ts';
import type { FarmCycleConfig } from '../farmCyclePlan.ts';
import { type FarmCycleResult, type FarmObstacle, skipFarm } from '../farmCycleResult.ts';
import type { FarmInterruption } from '../farmListPage.ts';
import { FARM_LIST_YIELD_CODE, type FarmListOpenResult, type FarmListVillageFallback } from './farmListVillages.ts';
import type { RefreshFarmListsPage } from './listsReload.ts';
import { describeFarmListOpenFailure } from './openFailure.ts';

/** Why a cycle ends before it has seen a list, and how the log puts it. */
type NotOpened = { interrupted: FarmInterruption } | { interrupted: null; result: FarmCycleResult; logged: string };

/** Brings the farm-list tab up, freshly loaded; null once it is there. */
export type OpenLists = (
  page: GamePage,
  config: Pick<FarmCycleConfig, 'onBuildingViewLoaded' | 'shouldStopFarm'>,
) => Promise<NotOpened | null>;

export type ListsOpeningDeps = {
  openFarmLists: FarmListVillageFallback['openFarmLists'];
  ensureSafePage: EnsureSafePage;
  refreshFarmListsPage: RefreshFarmListsPage;
};

const AUTH_REQUIRED = 'AUTH_REQUIRED';
const FARM_LIST_TAB = 'tt=99';

export function createListsOpening({
  openFarmLists,
  ensureSafePage,
  refreshFarmListsPage,
}: ListsOpeningDeps): OpenLists {
  /** The open tab showed no lists, as after the loss of the rally point: the next cycle takes the whole way. */
  let hasTabLostLists = false;

  return async function openLists(page, config) {
    const isOpen = !hasTabLostLists && page.url().includes(FARM_LIST_TAB);
    if (!isOpen) {
      const opening = await openFarmLists(page, config);
      if (!opening.success) return explainNotOpened(opening, config);
    }
    const safePage = await ensureSafePage(page);
    if (needsLogin(safePage)) return withoutLogin(safePage, 'authentication required.');
    if (!isOpen) {
      await restHand(2_000, 3_500);
      const stillSafe = await ensureSafePage(page);
      if (needsLogin(stillSafe)) return withoutLogin(stillSafe, 'authentication required after opening Farm List.');
    }
    const reload = await refreshFarmListsPage(page);
    hasTabLostLists = isOpen && !reload.success;
    if (reload.success) return null;
    // A lost session leads elsewhere, which says nothing of the lists.
    const obstacle = page.url().includes(FARM_LIST_TAB) ? reload.obstacle : undefined;
    return skip(reload.reason, `${reload.reason}.`, obstacle);
  };
}

function explainNotOpened(
  opening: FarmListOpenResult & { success: false },
  { shouldStopFarm }: Pick<FarmCycleConfig, 'shouldStopFarm'>,
): NotOpened {
  if (opening.reason === AUTH_REQUIRED) return withoutLogin(opening, 'authentication required.');
  if (opening.code === FARM_LIST_YIELD_CODE) return { interrupted: shouldStopFarm() ? 'stop' : 'yield' };
  if (opening.code === RALLY_POINT_NAVIGATION_CODE.TAB_NOT_FOUND) {
    const reason = describeFarmListOpenFailure(opening);
    console.warn(`⚠️ FARM | ${reason}`);
    return skip(reason, 'Farm List tab unavailable.', 'noListTab');
  }
  const reason = `Rally Point Farm List navigation failed (${opening.code})`;
  return skip(reason, `${reason}.`);
}

/** The navigation's own answer stands: the next session check logs in. */
function withoutLogin(result: FarmCycleResult, logged: string): NotOpened {
  return { interrupted: null, result, logged };
}

function skip(reason: string, logged: string, obstacle?: FarmObstacle): NotOpened {
  return { interrupted: null, result: { ...skipFarm(reason), obstacle }, logged };
}

/** Whatever else keeps the page from being a safe one shows when the lists are loaded. */
function needsLogin(page: SafePage): boolean {
  return !page.success && page.reason === AUTH_REQUIRED;
}
