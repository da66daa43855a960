/*
 * Collects an account overview by going from the current game page to the statistics overview and
 * back. The sidebar is observed first, and the snapshot built from it decides whether to go on.
 * Opening the page takes at most two presses, one in the sidebar and one on the overview tab, and
 * each must reach an accepted route. An opening failure is handed on as a reason, so that the
 * snapshot can record it and the way back is still taken.
 */
import type { VillageViewKey } from '../../game/frame.ts';
import { LOOK_PAUSE_MS, waitForDocument } from '../../game/waitForAddress.ts';
import type { GamePage, Locator } from '../../utils/gamePage.ts';
import { humanMouseClick } from '../../utils/hand/click.ts';
import { nowIso } from '../../utils/isoTime.ts';
import { pollUntil } from '../../utils/pollUntil.ts';
import type { VillageViews } from '../navigation/villageViews.ts';
import {
  type AccountOverviewSnapshot,
  buildAccountOverviewSnapshot,
  type StatisticsPageRead,
} from './accountOverview.ts';
import { observeInPage, observeSidebar } from './observeInPage.ts';
import { OBSERVED, observeStatisticsDocumentEvidence } from './pageObservers.page.ts';
import { isVillageStatisticsAvailable } from './statisticsCapability.ts';
import {
  normalizeStatisticsRoute,
  OVERVIEW_ROUTE,
  STATISTICS_ROUTE_PREFIX,
  type StatisticsRoute,
} from './statisticsRoutes.ts';
import type { ResolveBuildingName } from './troopTrainingPage.ts';

/** How the collector moves about in the game. */
export type StatisticsNavigation = Pick<VillageViews, 'navigateToVillageView'> & {
  /**
   * Its result is ignored; only a rejection counts as a failed press.
   */
  clickLocator?: (page: GamePage, locator: Locator) => Promise<unknown>;
  /** For each page to load after its link was pressed. */
  timeoutMs?: number;
};

type CollectOptions = StatisticsNavigation & {
  serverHost: string | null;
  now?: () => string;
  resolveBuildingName?: ResolveBuildingName;
};

export type CollectAccountOverview = (page: GamePage, options: CollectOptions) => Promise<AccountOverviewSnapshot>;

/**
 * Each of these ends up as the `reason` of the failed page read.
 */
type OpeningFailure =
  | 'statistics-link-not-found'
  | 'statistics-link-click-failed'
  | 'statistics-page-not-loaded'
  | 'statistics-overview-tab-not-found';

type RouteTest = (route: StatisticsRoute) => boolean;

/** A link that must lead to an accepted route, which its press must then reach. */
type Step = { selector: string; accepts: RouteTest; missing: OpeningFailure };

const SIDEBAR_LINK: Step = {
  selector: `a${OBSERVED.statisticsLink}[href]`,
  // Any tab will do here, because the overview tab is pressed afterwards if another one opened.
  accepts: () => true,
  missing: 'statistics-link-not-found',
};
/**
 * The selector only asks for an address with this ending; `accepts` then demands the exact route.
 */
const OVERVIEW_TAB: Step = {
  selector: `${OBSERVED.content} a[href$="${OVERVIEW_ROUTE}"]`,
  accepts: (route) => route === OVERVIEW_ROUTE,
  missing: 'statistics-overview-tab-not-found',
};
const ACTIVE_OVERVIEW_TAB_SELECTOR = `${OBSERVED.content} a.active[href$="${OVERVIEW_ROUTE}"]`;
const STATISTICS_PAGE_TIMEOUT_MS = 15_000;

/**
 * Visits the game's statistics overview by the page's own links and returns to a village view. Whoever calls it holds
 * the page. Without proof that the account has the statistics nothing is pressed.
 */
export const collectAccountOverview: CollectAccountOverview = async (page, options) => {
  const { serverHost, now = nowIso, resolveBuildingName, navigateToVillageView } = options;
  // The time of the first look at the sidebar. The page read gets a later time of its own.
  const observedAt = now();
  const sidebar = await observeSidebar(page);
  const known = { serverHost, observedAt, sidebar, resolveBuildingName };
  // Serves three purposes: it holds the proof needed to go on, it is the answer when that proof is
  // lacking, and it remembers the active village for the way back.
  const unvisited = buildAccountOverviewSnapshot(known);
  if (!isVillageStatisticsAvailable(unvisited.capabilities.villageStatistics)) return unvisited;

  // Has to be noted before the page is left. An address without dorf2.php counts as the resource
  // view.
  const view: VillageViewKey = page.url().includes('dorf2.php') ? 'building' : 'resource';
  const failure = await openStatisticsOverview(page, options);
  // Called after a failed opening too, where it only wraps the failure as a read.
  const read = await readLoadedOverview(page, now(), failure);
  // A failed return must not cost the collected data, so a rejection just becomes `restored:
  // false`.
  const restored = await navigateToVillageView(page, view, { expectedVillageId: unvisited.activeVillageId }).then(
    ({ ok }) => ok,
    () => false,
  );
  return {
    ...buildAccountOverviewSnapshot({ ...known, pages: [read] }),
    observation: { method: 'ui-navigation', restored },
  };
};

async function openStatisticsOverview(
  page: GamePage,
  { serverHost, clickLocator = humanMouseClick, timeoutMs = STATISTICS_PAGE_TIMEOUT_MS }: CollectOptions,
): Promise<OpeningFailure | null> {
  // A function rather than a value, because the address changes with each press. A page address
  // includes its host, so it is a route only if `serverHost` names that host.
  const loadedRoute = () => normalizeStatisticsRoute(page.url(), { serverHost });
  // On a statistics page already, the sidebar link is not needed.
  if (!loadedRoute()) {
    const failure = await follow(SIDEBAR_LINK);
    if (failure) return failure;
  }
  // The route is read again after the first press. With /village/statistics/resources loaded the
  // overview tab is pressed; with the overview loaded nothing more is.
  return (await showsOverview(page, loadedRoute())) ? null : follow(OVERVIEW_TAB);

  async function follow({ selector, accepts, missing }: Step): Promise<OpeningFailure | null> {
    const link = page.locator(selector).first();
    // Tested before the press, so a link that leads anywhere else is left alone.
    if (!(await leadsTo(link, accepts))) return missing;
    try {
      await clickLocator(page, link);
    } catch {
      return 'statistics-link-click-failed';
    }
    const reached = await pollUntil(loadedRoute, (route) => route !== null && accepts(route), {
      timeoutMs,
      pauseMs: LOOK_PAUSE_MS,
    });
    // Polling can end without an accepted route, so its result is tested once more before it
    // counts as success.
    if (reached === null || !accepts(reached)) return 'statistics-page-not-loaded';
    await waitForDocument(page);
    return null;
  }

  // A link that is absent, invisible or fails to answer is treated like one that leads elsewhere:
  // the caller reports it as missing.
  async function leadsTo(link: Locator, accepts: RouteTest): Promise<boolean> {
    try {
      if ((await link.count()) === 0 || !(await link.isVisible())) return false;
      const route = normalizeStatisticsRoute(await link.getAttribute('href'), { serverHost });
      return route !== null && accepts(route);
    } catch {
      return false;
    }
  }
}

/** The bare address of the statistics shows whichever tab was open last. */
async function showsOverview(page: GamePage, route: StatisticsRoute | null): Promise<boolean> {
  // Any other address is decided by comparison alone. The overview with a query such as ?page=2
  // does not count, so its tab is pressed again.
  if (route !== STATISTICS_ROUTE_PREFIX) return route === OVERVIEW_ROUTE;
  // A failed count becomes 0, which at worst costs one more press of the tab.
  const activeTabs = await page
    .locator(ACTIVE_OVERVIEW_TAB_SELECTOR)
    .count()
    .catch(() => 0);
  return activeTabs > 0;
}

async function readLoadedOverview(
  page: GamePage,
  observedAt: string,
  failure: OpeningFailure | null,
): Promise<StatisticsPageRead> {
  const read = { route: OVERVIEW_ROUTE, parentRoute: null, observedAt };
  if (failure) return { ...read, ok: false, reason: failure };
  await waitForDocument(page);
  try {
    const evidence = await observeInPage(page, observeStatisticsDocumentEvidence);
    // `effectiveUrl` can differ from `route`, since the bare statistics address may be what shows
    // the overview.
    return { ...read, ok: true, effectiveUrl: page.url(), evidence };
  } catch {
    // An error during observation becomes a failed read, so the collector still goes back to the
    // village view.
    return { ...read, ok: false, reason: 'observe-failed' };
  }
}
