/*
 * Builds the one object through which the farm cycles read and work the farm-list page. Most
 * members are imported functions passed on as they are; the rest come from factories that are
 * called here, some of which need the page safety. FarmPage is derived from what createFarmPage
 * returns, so a member added or dropped here changes the type that the callers and the fake page
 * of the tests are checked against.
 */
import type { FarmPageSafety } from './farmPageSafety.ts';
import { createRefreshFarmListsPage } from './opening/listsReload.ts';
import { setCheckboxStateWithMouse } from './page/checkbox.ts';
import { createCleanPage } from './page/cleanPage.ts';
import { captureFarmListIdentity } from './page/farmListIdentity.ts';
import {
  countElements,
  getFarmListContainer,
  getFarmListName,
  readFarmList,
  readFarmListKey,
  readFarmLists,
  resolveFarmListWrapperByKey,
} from './page/farmLists.ts';
import { waitForUnitIconValue } from './page/footerTroops.ts';
import { getFarmListActivityState } from './page/listActivity.ts';
import { expandFarmListIfNeeded } from './page/listExpansion.ts';
import {
  snapshotStartButtonStates,
  waitForFarmListsDomStable,
  waitForStartButtonsToRecover,
} from './page/listsSettling.ts';
import {
  createTargetReacquisition,
  isTargetInteractable,
  resolveFarmListContainerForTarget,
} from './page/reacquisition.ts';
import { clearFarmTargetSelection, getSelectableRowIds, selectIndividualFarmTargets } from './page/rowBoxes.ts';
import { clickNativeSelectAll, findSelectAllCheckbox } from './page/selectAllBox.ts';
import { watchStartAnswer } from './page/startAnswer.ts';
import {
  getFarmListDiscoverySummary,
  getRunnableFarmListButtonIndexes,
  logFarmStartButtonDiagnostics,
  resolveSendAllFarmList,
  resolveStartButton,
} from './page/startButtons.ts';
import { createFarmStartPress, moveMouseToStartRaidButton } from './page/startPress.ts';
import { scrapeFarmListTargets } from './page/targetRows.ts';
import { selectFarmListTargets } from './page/targetSelection.ts';
import {
  moveToStartAll,
  pressStartAll,
  resolveStartAllButton,
  resolveStartAllPressPoint,
} from './startAll/startAllButton.ts';
import { createTargetDeactivation } from './startAll/targetDeactivation.ts';

/** All that the farm cycles read and do on the farm-list page. */
export type FarmPage = ReturnType<typeof createFarmPage>;

/**
 * The page safety goes to three factories: the start press, the reload of the lists and the
 * switching off of targets.
 */
export function createFarmPage({ pageSafety }: { pageSafety: FarmPageSafety }) {
  // Kept in a constant because it is used twice: its methods become members of the page and are
  // also handed to the target deactivation. Both thus work with the same start press, whatever it
  // keeps to itself.
  const startPress = createFarmStartPress({ pageSafety });
  // The spreads come first, and in an object literal the later key wins, so a function listed
  // below would replace one of the same name from a factory without a word.
  return {
    ...createCleanPage(),
    ...createTargetReacquisition(),
    ...startPress,
    refreshFarmListsPage: createRefreshFarmListsPage({ pageSafety }),
    deactivateFarmTarget: createTargetDeactivation({ pageSafety, ...startPress }),
    countElements,
    readFarmLists,
    readFarmList,
    readFarmListKey,
    getFarmListName,
    getFarmListContainer,
    resolveFarmListWrapperByKey,
    captureFarmListIdentity,
    getFarmListDiscoverySummary,
    getRunnableFarmListButtonIndexes,
    logFarmStartButtonDiagnostics,
    resolveStartButton,
    resolveSendAllFarmList,
    getFarmListActivityState,
    expandFarmListIfNeeded,
    scrapeFarmListTargets,
    resolveFarmListContainerForTarget,
    isTargetInteractable,
    waitForUnitIconValue,
    setCheckboxStateWithMouse,
    getSelectableRowIds,
    selectFarmListTargets,
    selectIndividualFarmTargets,
    clearFarmTargetSelection,
    findSelectAllCheckbox,
    clickNativeSelectAll,
    snapshotStartButtonStates,
    moveMouseToStartRaidButton,
    waitForFarmListsDomStable,
    watchStartAnswer,
    waitForStartButtonsToRecover,
    resolveStartAllButton,
    resolveStartAllPressPoint,
    pressStartAll,
    moveToStartAll,
  };
}
