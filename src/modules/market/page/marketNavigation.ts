/*
 * Opens the send and the offer tab of the marketplace for a village that has to be active already,
 * and tells how it got there or why it failed. Both openers share one frame: check the village,
 * keep a fitting open tab or go there, then check the village again. The send tab is reached by
 * opening the building, and the offer tab by way of the send tab and a press on its own link.
 * Failures travel back as values, and an exception on the way becomes `UNEXPECTED_ERROR`.
 */
import { isOnPage } from '../../../game/elements.ts';
import { LOOK_PAUSE_MS } from '../../../game/waitForAddress.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { pollUntil } from '../../../utils/pollUntil.ts';
import type { Navigation } from '../../navigation/navigation.ts';
import {
  type BuildingNavigation,
  type BuildingOpeningFailure,
  MARKETPLACE,
  openBuilding,
} from '../../navigation/openBuilding.ts';
import { log } from '../marketLog.ts';
import {
  ACTIVE_VILLAGE_ID_SELECTOR,
  OFFER_TAB_CONTEXT_SELECTORS,
  OFFER_TAB_SELECTOR,
  SEND_RESOURCES_CONTEXT_SELECTORS,
  SEND_TAB_SELECTOR,
} from './selectors.ts';

/** The ways to the active village's marketplace; they never throw. */
export type MarketNavigation = { openSendResources: OpenTab; openOfferTab: OpenTab };

/**
 * `expectedVillageId` is only compared with the active village. Nothing here switches to it, so
 * the caller has to activate the village first.
 */
type OpenTab = (
  page: GamePage,
  /** `isAnew` leaves a tab that is open already. */
  options: { expectedVillageId: string; isAnew?: boolean },
) => Promise<MarketNavigationResult>;

type MarketNavigationResult = { ok: true; wayIn: MarketWayIn; url: string } | MarketNavigationFailure;

/**
 * `quickLinkAttempted` is set only when opening the building itself failed.
 */
type MarketNavigationFailure = {
  ok: false;
  code: MarketNavigationCode;
  details: Readonly<Record<string, unknown>>;
  quickLinkAttempted?: boolean;
};

/**
 * For the offer tab this can be the way to the send tab: `already-open` may mean that the send tab
 * stood open and the offer link was pressed from there.
 */
export type MarketWayIn = 'already-open' | 'quick-link' | 'dorf2';

export type MarketNavigationCode = (typeof MARKET_NAVIGATION_CODE)[keyof typeof MARKET_NAVIGATION_CODE];

export type MarketNavigationDeps = BuildingNavigation &
  Pick<Navigation, 'clickWithProvenEffect' | 'getCurrentActiveVillageId'>;

type Tab = typeof SEND_TAB | typeof OFFER_TAB;

/**
 * `NO_MARKETPLACE` is more than a label: `readVillageOffers` notes the village as one without a
 * marketplace when it sees this code.
 */
export const MARKET_NAVIGATION_CODE = {
  NO_MARKETPLACE: 'no-marketplace',
  BUILDING_VIEW_FAILED: 'market-building-view-failed',
  SLOT_FAILED: 'market-slot-failed',
  TAB_NOT_FOUND: 'market-send-tab-not-found',
  TAB_CLICK_FAILED: 'market-send-tab-click-failed',
  CONTEXT_NOT_CONFIRMED: 'market-send-context-not-confirmed',
  VILLAGE_MISMATCH: 'market-village-mismatch',
  UNEXPECTED_ERROR: 'market-navigation-unexpected-error',
  OFFER_TAB_NOT_FOUND: 'market-offer-tab-not-found',
  OFFER_TAB_CLICK_FAILED: 'market-offer-tab-click-failed',
  OFFER_CONTEXT_NOT_CONFIRMED: 'market-offer-context-not-confirmed',
} as const;

/** Where two stand, nobody knows which one is meant. */
const OPENING_CODES: Partial<Record<BuildingOpeningFailure, MarketNavigationCode>> = {
  'building-absent': MARKET_NAVIGATION_CODE.NO_MARKETPLACE,
  'village-centre-slot-ambiguous': MARKET_NAVIGATION_CODE.NO_MARKETPLACE,
  'village-centre-unavailable': MARKET_NAVIGATION_CODE.BUILDING_VIEW_FAILED,
};

/**
 * Bounds both the arrival at the building and the wait for a tab's content.
 */
const CONTEXT_TIMEOUT_MS = 10_000;
/**
 * Five minutes. An open tab older than this is reached anew.
 */
const OPEN_TAB_MAX_AGE_MS = 300_000;

/**
 * All selectors in `context` have to be on the page before the tab counts as open.
 */
const SEND_TAB = {
  link: SEND_TAB_SELECTOR,
  context: SEND_RESOURCES_CONTEXT_SELECTORS,
  notFound: MARKET_NAVIGATION_CODE.TAB_NOT_FOUND,
  clickFailed: MARKET_NAVIGATION_CODE.TAB_CLICK_FAILED,
  notConfirmed: MARKET_NAVIGATION_CODE.CONTEXT_NOT_CONFIRMED,
};

const OFFER_TAB = {
  link: OFFER_TAB_SELECTOR,
  context: OFFER_TAB_CONTEXT_SELECTORS,
  notFound: MARKET_NAVIGATION_CODE.OFFER_TAB_NOT_FOUND,
  clickFailed: MARKET_NAVIGATION_CODE.OFFER_TAB_CLICK_FAILED,
  notConfirmed: MARKET_NAVIGATION_CODE.OFFER_CONTEXT_NOT_CONFIRMED,
};

export function createMarketNavigation(navigation: MarketNavigationDeps): MarketNavigation {
  // Built first because the offer tab's opener goes through it.
  const openSendResources = opener(SEND_TAB, reachSendTab);

  return {
    openSendResources,
    openOfferTab: opener(OFFER_TAB, async (page, expectedVillageId) => {
      const reached = await openSendResources(page, { expectedVillageId });
      // `pressTab` gives null on success, so `??` passes a failure on and otherwise falls back to
      // the way in.
      return reached.ok ? ((await pressTab(page, OFFER_TAB)) ?? reached.wayIn) : reached;
    }),
  };

  function opener(tab: Tab, reach: typeof reachSendTab): OpenTab {
    return async (page, { expectedVillageId, isAnew = false }) => {
      try {
        const before = await checkVillage(page, expectedVillageId, 'before-navigation');
        if (before) return before;
        // The village id is also read from the page itself, so an open tab that shows another
        // village is not kept.
        const isThere = !isAnew && (await isOpen(page, tab)) && (await readPageVillageId(page)) === expectedVillageId;
        const wayIn = isThere && (await isRecent(page)) ? 'already-open' : await reach(page, expectedVillageId);
        // A way in is a string and a failure an object, so the type alone tells them apart.
        if (typeof wayIn !== 'string') return wayIn;
        // Getting there can load new pages, so the village is compared once more before the tab is
        // reported as open.
        const after = await checkVillage(page, expectedVillageId, 'after-navigation');
        return after ?? { ok: true, wayIn, url: page.url() };
      } catch (error) {
        return failure(MARKET_NAVIGATION_CODE.UNEXPECTED_ERROR, { message: safeErrorMessage(error) });
      }
    };
  }

  async function reachSendTab(page: GamePage, villageId: string): Promise<MarketWayIn | MarketNavigationFailure> {
    const opened = await openBuilding(page, navigation, MARKETPLACE, {
      readyTimeoutMs: 0,
      arrivalTimeoutMs: CONTEXT_TIMEOUT_MS,
      expectedVillageId: villageId,
      isAbsenceChecked: true,
      log,
    });
    if (!opened.success) {
      // Reasons without an entry of their own in `OPENING_CODES` end up as `SLOT_FAILED`; the
      // details keep the full answer.
      const code = OPENING_CODES[opened.reason] ?? MARKET_NAVIGATION_CODE.SLOT_FAILED;
      return { ...failure(code, { navigation: opened }), quickLinkAttempted: opened.isLinkTried };
    }
    // After the quick link the send tab gets time to appear; on the other way one look is enough.
    // If it isn't shown, its link is pressed.
    const isShown = opened.via === 'quick-link' ? waitForTab(page, SEND_TAB) : isOpen(page, SEND_TAB);
    const failed = (await isShown) ? null : await pressTab(page, SEND_TAB);
    return failed ?? (opened.via === 'quick-link' ? 'quick-link' : 'dorf2');
  }

  // Null means success. It fails in three stages, each with its own code: the link isn't there,
  // the click had no effect, or the tab's content did not appear in time.
  async function pressTab(page: GamePage, tab: Tab): Promise<MarketNavigationFailure | null> {
    if (!(await isOnPage(page, tab.link))) return failure(tab.notFound, { selector: tab.link });
    const press = await navigation.clickWithProvenEffect(page, page.locator(tab.link).first());
    // Without a click there is no address to report, so `url` is null.
    if (!press.effective) return failure(tab.clickFailed, { url: press.clicked ? press.urlAfter : null });
    return (await waitForTab(page, tab)) ? null : failure(tab.notConfirmed, { url: page.url() });
  }

  async function checkVillage(page: GamePage, expectedVillageId: string, stage: string) {
    const observedVillageId = await navigation.getCurrentActiveVillageId(page);
    // Only an exact match passes, so a village id that could not be found out counts as a
    // mismatch.
    if (observedVillageId === expectedVillageId) return null;
    return failure(MARKET_NAVIGATION_CODE.VILLAGE_MISMATCH, { stage, expectedVillageId, observedVillageId });
  }
}

async function isOpen(page: GamePage, { context }: Tab): Promise<boolean> {
  // The selectors are looked for side by side, and one that is missing is enough for the tab to
  // count as not open.
  const found = await Promise.all(Object.values(context).map((selector) => isOnPage(page, selector)));
  return found.every(Boolean);
}

/** A tab left open still shows the stock and the offers of the time when it came. */
async function isRecent(page: GamePage): Promise<boolean> {
  // A failed evaluation gives 0, which makes the page look decades old and so not recent. A page
  // loaded 240,000 ms ago is recent, one loaded 360,000 ms ago is not.
  const loadedAtMs = await page.evaluate(() => performance.timeOrigin).catch(() => 0);
  return Date.now() - loadedAtMs <= OPEN_TAB_MAX_AGE_MS;
}

function waitForTab(page: GamePage, tab: Tab): Promise<boolean> {
  return pollUntil(() => isOpen(page, tab), Boolean, { timeoutMs: CONTEXT_TIMEOUT_MS, pauseMs: LOOK_PAUSE_MS });
}

async function readPageVillageId(page: GamePage): Promise<string | null> {
  // The default covers a page without a matching element; of several, the first one counts.
  const [id = null] = await readAttributes(page, ACTIVE_VILLAGE_ID_SELECTOR, 'data-did');
  return id;
}

function readAttributes(page: GamePage, selector: string, name: string): Promise<(string | null)[]> {
  // The attribute's name is passed as an argument because the callback runs in the page and can't
  // see `name`. A failed evaluation reads like a page without such elements.
  return page
    .$$eval(selector, (elements, attribute) => elements.map((element) => element.getAttribute(attribute)), name)
    .catch(() => []);
}

function failure(code: MarketNavigationCode, details: MarketNavigationFailure['details']): MarketNavigationFailure {
  return { ok: false, code, details };
}
