/*
 * Gathers the page functions a scan works with into one object. Those that need no dependencies
 * are passed on as imported, while the fresh page and the way to the incoming attacks are built
 * here from the given session and navigation.
 */
import type { Navigation } from '../../navigation/navigation.ts';
import type { GameSession } from '../../session/gameSession.ts';
import { createFreshPage, type FreshPageDeps } from './freshPage.ts';
import { hasRallyPointIncomingTables } from './incomingList.ts';
import { createIncomingNavigation } from './incomingNavigation.ts';
import { createListPager } from './listPager.ts';
import {
  isOtherVillageOpen,
  readPageIdentity,
  scrapeSidebarVillageCandidates,
  scrapeVillageMovementAttackCount,
  scrapeVillageSnapshot,
  verifyActiveVillageIsExpected,
} from './villageReaders.ts';

/** All that a scan does on the game page. None of it changes anything in the game. */
export type AttackPages = ReturnType<typeof createAttackPages>;

/**
 * `AttackPages` is derived from what this returns, so renaming a member here changes the type for
 * its users.
 */
export function createAttackPages(deps: FreshPageDeps & { session: GameSession; navigation: Navigation }) {
  const { session, navigation } = deps;

  // Session and navigation methods are taken off their objects, so they must not rely on `this`.
  return {
    detectAuthRequired: session.detectAuthRequired,
    classifyPage: session.classifyPage,
    ensureAuthenticatedGameWorld: session.ensureAuthenticatedGameWorld,
    switchVillage: navigation.switchVillage,
    navigateToVillageView: navigation.navigateToVillageView,
    captureDocumentBeforeScan: readPageIdentity,
    obtainFreshAttackScanPage: createFreshPage(deps),
    openIncomingAttacksOverview: createIncomingNavigation(navigation),
    scrapeSidebarVillageCandidates,
    scrapeVillageMovementAttackCount,
    scrapeVillageSnapshot,
    verifyActiveVillageIsExpected,
    isOtherVillageOpen,
    hasRallyPointIncomingTables,
    createListPager,
  };
}
