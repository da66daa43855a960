/*
 * Walks to one tab of the active village's rally point by clicking through village centre,
 * building slot and tab link, and answers with the address or a refusal. walk takes the steps in
 * order and stops at the first that fails, with a code and details; null means arrival.
 * openRallyPoint wraps it, turns exceptions into a refusal and then asks the session whether a
 * login or the like is the cause. The village is compared both before the first click and after
 * the last, as it can change on the way.
 */
import { buildPageOf, PAGE_TABS } from '../../game/buildPage.ts';
import { RALLY_POINT_SLOT_ID } from '../../game/catalog/slotDomain.ts';
import { waitForElement } from '../../game/elements.ts';
import { awaitActiveVillageId } from '../../game/frame.ts';
import type { AuthRequired } from '../../game/pageState.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { RALLY_POINT_CONTENT } from '../rallyPoint/selectors.ts';
import type { GameSession } from '../session/gameSession.ts';
import { openBuildingSlot } from './buildingSlot.ts';
import { isNotLoaded, type NavigationDetails } from './navigationResult.ts';
import { clickWithProvenEffect } from './provenClick.ts';
import type { PressUntilHeard } from './unheardPress.ts';
import type { VillageViews } from './villageViews.ts';

export type RallyPointTab = keyof typeof RALLY_POINT_TAB_SELECTORS;

type RallyPointNavigationCode = (typeof RALLY_POINT_NAVIGATION_CODE)[keyof typeof RALLY_POINT_NAVIGATION_CODE];

export type RallyPointOptions = {
  tab: RallyPointTab;
  /** The village that must be active before and after; null for any. */
  expectedVillageId?: string | number | null;
  /** Gets the village centre on the way; what it does there is its own affair. */
  onBuildingViewLoaded?: ((page: GamePage) => unknown) | undefined;
};

export type RallyPointOpening =
  | { success: true; tab: RallyPointTab; url: string }
  | (RallyPointRefusal & {
      success: false;
      /** The code, unless the page turned out to need a login or a world. */
      reason: RallyPointNavigationCode | AuthRequired['reason'];
    });

/** Never throws. */
export type OpenRallyPoint = (page: GamePage, options: RallyPointOptions) => Promise<RallyPointOpening>;

type RallyPointRefusal = { code: RallyPointNavigationCode; details: NavigationDetails };

export const RALLY_POINT_NAVIGATION_CODE = {
  INVALID_TAB: 'rally-point-invalid-tab',
  VILLAGE_MISMATCH: 'rally-point-village-mismatch',
  BUILDING_VIEW_FAILED: 'rally-point-building-view-failed',
  SLOT_FAILED: 'rally-point-slot-failed',
  CONTEXT_NOT_CONFIRMED: 'rally-point-context-not-confirmed',
  TAB_NOT_FOUND: 'rally-point-tab-not-found',
  TAB_CLICK_FAILED: 'rally-point-tab-click-failed',
  TAB_CLICK_NOT_EFFECTIVE: 'rally-point-tab-click-not-effective',
  TAB_CONTEXT_NOT_CONFIRMED: 'rally-point-tab-context-not-confirmed',
  UNEXPECTED_ERROR: 'rally-point-unexpected-error',
} as const;

/** The tabs' links. */
export const RALLY_POINT_TAB_SELECTORS = {
  overview: `a${PAGE_TABS.tab}[href*="tt=1"]`,
  'send-troops': `a${PAGE_TABS.tab}[href*="tt=2"]`,
  simulator: `a${PAGE_TABS.tab}[href*="tt=3"]`,
  'farm-list': `a${PAGE_TABS.tab}[href*="tt=99"]`,
} as const;

const CODE = RALLY_POINT_NAVIGATION_CODE;
const RALLY_POINT_GID = 16;
/**
 * Matches whichever tabs the building's page has, so it shows that the rally point is open before
 * one tab is looked for.
 */
const TABS = `${buildPageOf(RALLY_POINT_GID)} a${PAGE_TABS.tab}`;
const SHOWN_TIMEOUT_MS = 10_000;

/** Opens a tab of the active village's rally point by the way a person takes: village centre, building, tab. */
export function createOpenRallyPoint({
  session,
  navigateToVillageView,
  pressUntilHeard,
}: {
  session: Pick<GameSession, 'detectAuthRequired'>;
  navigateToVillageView: VillageViews['navigateToVillageView'];
  pressUntilHeard: PressUntilHeard;
}): OpenRallyPoint {
  return async function openRallyPoint(page, options) {
    // walk is async, so even an exception in its first line arrives as a rejection and ends in
    // this catch.
    const refusal = await walk(page, options).catch((error) =>
      refuse(CODE.UNEXPECTED_ERROR, { message: safeErrorMessage(error) }),
    );
    if (!refusal) return { success: true, tab: options.tab, url: page.url() };
    // Asked after a refusal only. If this question fails too, the refusal's own code becomes the
    // reason; code and details stay as walk gave them in either case.
    const auth = await session.detectAuthRequired(page).catch(() => null);
    return { success: false, reason: auth?.reason ?? refusal.code, ...refusal };
  };

  /** Answers what stopped it, or null on arrival. */
  async function walk(
    page: GamePage,
    { tab, expectedVillageId = null, onBuildingViewLoaded }: RallyPointOptions,
  ): Promise<RallyPointRefusal | null> {
    // Tests own keys at run time, so a name such as "toString", which an object inherits, is
    // refused like an unknown tab.
    if (!Object.hasOwn(RALLY_POINT_TAB_SELECTORS, tab)) return refuse(CODE.INVALID_TAB, { tab });
    const otherVillage = await findOtherVillage(page, expectedVillageId);
    if (otherVillage) return otherVillage;

    const view = await navigateToVillageView(page, 'building');
    if (!view.ok) return refuse(CODE.BUILDING_VIEW_FAILED, { navigation: view });
    try {
      // Awaited, so the slot is not pressed while the callback may still be using the page.
      await onBuildingViewLoaded?.(page);
    } catch {
      // The way goes on all the same.
    }
    // The press is handed over as a function that goes to the village centre itself, so it can be
    // run again from wherever the page then is.
    const slot = await pressUntilHeard(page, 'build.php', () => openSlot(page), isNotLoaded);
    if (!slot.ok) return refuse(CODE.SLOT_FAILED, { navigation: slot });
    if (!(await waitForElement(page, TABS, SHOWN_TIMEOUT_MS))) return refuse(CODE.CONTEXT_NOT_CONFIRMED);

    const link = page.locator(RALLY_POINT_TAB_SELECTORS[tab]);
    // count() does not wait for anything; it relies on the wait for the tabs just above, which
    // gives the page time to show them.
    if ((await link.count()) === 0) return refuse(CODE.TAB_NOT_FOUND, { tab });
    const press = await clickWithProvenEffect(page, link);
    if (!press.clicked) return refuse(CODE.TAB_CLICK_FAILED, { tab });
    if (!press.effective) return refuse(CODE.TAB_CLICK_NOT_EFFECTIVE, { tab });
    // For the farm list, tt=99 in the address is enough. The other tabs, and a farm list without
    // that address, must show their content within 10 seconds.
    const isArrived =
      (tab === 'farm-list' && isFarmListAddress(page.url())) ||
      (await waitForElement(page, RALLY_POINT_CONTENT[tab], SHOWN_TIMEOUT_MS));
    if (!isArrived) return refuse(CODE.TAB_CONTEXT_NOT_CONFIRMED, { tab });
    // Reaching the tab is not yet success: with 7 expected and 8 active this gives the mismatch,
    // and its null is the null of arrival.
    return findOtherVillage(page, expectedVillageId);
  }

  /** From the village centre, which a page loaded anew may have left. */
  async function openSlot(page: GamePage) {
    const view = await navigateToVillageView(page, 'building');
    // Given back as if it were the slot's own answer, so the caller has one kind of result to
    // test.
    if (!view.ok) return view;
    return openBuildingSlot(page, { slotId: RALLY_POINT_SLOT_ID, expectedGid: RALLY_POINT_GID });
  }
}

async function findOtherVillage(
  page: GamePage,
  expectedVillageId: string | number | null,
): Promise<RallyPointRefusal | null> {
  // Without an expected village the page is not asked at all.
  if (expectedVillageId === null) return null;
  const activeVillageId = await awaitActiveVillageId(page);
  // Compared as text, so 7 and "7" agree. An active village that reads as null never equals a
  // string and counts as a mismatch.
  if (activeVillageId === String(expectedVillageId)) return null;
  return refuse(CODE.VILLAGE_MISMATCH, { expectedVillageId, activeVillageId });
}

function isFarmListAddress(url: string): boolean {
  // Compares the whole value, so tt=990 does not pass. An address that cannot be parsed throws
  // here and ends as the unexpected error of openRallyPoint.
  return new URL(url).searchParams.get('tt') === '99';
}

function refuse(code: RallyPointNavigationCode, details: NavigationDetails = {}): RallyPointRefusal {
  return { code, details };
}
