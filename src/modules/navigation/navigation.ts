/*
 * Assembles the single object that offers the ways of moving through the game's pages. The parts
 * are built in order of need: the session-loss check feeds pressUntilHeard, which in turn goes
 * into the wrapped view navigation and the village switch. The remaining factories receive those
 * finished functions, so they share the same press handling as outside callers.
 */
import type { Config } from '../../config/config.ts';
import { awaitActiveVillageId, VILLAGE_VIEWS } from '../../game/frame.ts';
import type { LostPageRecovery } from '../pageSafety/lostPage.ts';
import type { GameSession } from '../session/gameSession.ts';
import type { VillageSwitchObserver } from '../villages/villageSwitchObserver.ts';
import { openBuildingSlot } from './buildingSlot.ts';
import { createCapitalDiscovery } from './capitalDiscovery.ts';
import { openCityBuildingSlot } from './citySlot.ts';
import type { HeaderClickDeps } from './headerClick.ts';
import { isNotLoaded } from './navigationResult.ts';
import { getNavigationTracker } from './navigationTracker.ts';
import { clickWithProvenEffect } from './provenClick.ts';
import { createOpenRallyPoint } from './rallyPoint.ts';
import { openResourceFieldSlot } from './resourceFieldSlot.ts';
import { createEnsureSafePage } from './safePage.ts';
import { createSessionLossCheck } from './sessionLoss.ts';
import { readSidebar } from './sidebar.ts';
import { createPressUntilHeard } from './unheardPress.ts';
import { createVillageActivation } from './villageActivation.ts';
import { createVillageSwitch, verifyActiveVillage } from './villageSwitch.ts';
import { createVillageViews, type VillageViews } from './villageViews.ts';

/**
 * Pick narrows session and lostPage to the methods named, so a caller may pass a smaller object
 * than the full service.
 */
export type NavigationDeps = HeaderClickDeps & {
  config: Config;
  session: Pick<GameSession, 'detectAuthRequired' | 'classifyPage'>;
  lostPage: Pick<LostPageRecovery, 'recoverLostPage' | 'leaveErrorPage' | 'noteGamePageWorking'>;
  /** Lets others read the page that a worker's switch has loaded. */
  observeAfterSwitch: VillageSwitchObserver['observeAfterSwitch'];
};

/** Every way through the game's pages. Whoever uses one holds the page lock; none takes it. */
export type Navigation = ReturnType<typeof createNavigation>;

export function createNavigation({
  config,
  session,
  lostPage,
  dialogs,
  pageCover,
  observeAfterSwitch,
}: NavigationDeps) {
  const views = createVillageViews({ dialogs, pageCover });
  const detectSessionLoss = createSessionLossCheck(session);
  const pressUntilHeard = createPressUntilHeard({ detectSessionLoss, lostPage });
  // Wraps the plain view navigation. The press is handed over as a function, so pressUntilHeard
  // decides when it runs, and isNotLoaded picks out the one failure code meaning that the page did
  // not come after a press.
  const navigateToVillageView: VillageViews['navigateToVillageView'] = (page, view, options) => {
    const navigate = () => views.navigateToVillageView(page, view, options);
    return pressUntilHeard(page, VILLAGE_VIEWS[view].urlFragment, navigate, isNotLoaded);
  };
  // Made once: the returned switchVillage, the capital discovery and the worker activation all use
  // this instance.
  const switchVillage = createVillageSwitch({ detectSessionLoss, lostPage, pressUntilHeard });

  // The spread must stay first. views has its own navigateToVillageView, and the later key
  // replaces it; in the other order callers would get the unwrapped one.
  return {
    ...views,
    navigateToVillageView,
    pressUntilHeard,
    openBuildingSlot,
    openCityBuildingSlot,
    openResourceFieldSlot,
    clickWithProvenEffect,
    getNavigationTracker,
    readSidebar,
    getCurrentActiveVillageId: awaitActiveVillageId,
    verifyActiveVillage,
    detectSessionLoss,
    switchVillage,
    ensureSafePage: createEnsureSafePage({ detectSessionLoss, lostPage, navigateToVillageView }),
    openRallyPoint: createOpenRallyPoint({ session, navigateToVillageView, pressUntilHeard }),
    discoverCapitalVillageId: createCapitalDiscovery({ navigateToVillageView, switchVillage }),
    activateVillageForWorker: createVillageActivation({ config, session, switchVillage, observeAfterSwitch }),
  };
}
