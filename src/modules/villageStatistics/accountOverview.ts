/*
 * Builds one snapshot of the account from a sidebar reading and the statistics pages visited. The
 * sidebar yields the villages and the capability; each page yields its tables, from which the
 * overview and training pages are parsed further. Faults are gathered along the way, while the
 * overall state is judged at the end from the registry, the capability and the page states alone.
 * A snapshot can therefore be 'ready' and still carry errors.
 */
import type { SidebarRead } from './observeInPage.ts';
import type { StatisticsDocumentEvidence } from './pageObservers.page.ts';
import { parseSidebarVillageRegistry, type SidebarVillageRegistry } from './sidebarVillages.ts';
import {
  evaluateVillageStatisticsCapability,
  isVillageStatisticsAvailable,
  type VillageStatisticsCapability,
} from './statisticsCapability.ts';
import { OVERVIEW_ROUTE, STATISTICS_ROOT_ROUTES, type StatisticsRoute, TRAINING_ROUTE } from './statisticsRoutes.ts';
import {
  buildStatisticsTableSnapshot,
  type StatisticsTableSnapshot,
  unreadStatisticsPage,
} from './statisticsTables.ts';
import { parseTroopTrainingPage, type ResolveBuildingName, type TroopTrainingPage } from './troopTrainingPage.ts';
import { parseVillageOverviewPage, type VillageOverviewPage } from './villageOverviewPage.ts';

/** What one refresh of the village statistics learned about the whole account; kept in memory only. */
export type AccountOverviewSnapshot = AccountOverviewVerdict & {
  schemaVersion: typeof ACCOUNT_OVERVIEW_SCHEMA_VERSION;
  serverHost: string | null;
  /** When the refresh began. */
  observedAt: string;
  capabilities: { villageStatistics: VillageStatisticsCapability };
  overview: VillageOverviewPage | null;
  training: TroopTrainingPage | null;
  statisticsPages: Record<StatisticsRoute, StatisticsTableSnapshot & { parentRoute: StatisticsRoute | null }>;
  rootRoutes: StatisticsRoute[];
  /**
   * A route can appear more than once, because its tables and what was parsed out of them are
   * judged separately.
   */
  errors: { route: StatisticsRoute; reason: string; details?: Readonly<Record<string, string>> }[];
  /** How the statistics were reached, when they were visited. */
  observation?: { method: 'ui-navigation'; restored: boolean };
} & Pick<SidebarVillageRegistry, 'villageSlots' | 'activeVillageId' | 'villages'>;

/**
 * State and reason are paired in a union, so a mismatched pair doesn't compile, and only 'ready'
 * goes without a reason.
 */
type AccountOverviewVerdict =
  | { state: 'ready'; reason: null }
  | { state: 'partial'; reason: 'statistics-parse-incomplete' }
  | { state: 'plus-not-confirmed'; reason: 'plus-not-confirmed' }
  | { state: 'unavailable'; reason: 'statistics-route-unavailable' | 'statistics-read-failed' }
  | { state: 'session-unavailable'; reason: 'sidebar-unavailable' };

/** One visit to a statistics page. */
export type StatisticsPageRead = {
  route: StatisticsRoute;
  parentRoute: StatisticsRoute | null;
  observedAt: string;
} & ({ ok: true; effectiveUrl: string; evidence: StatisticsDocumentEvidence } | { ok: false; reason: string });

export type AccountOverviewInput = {
  serverHost: string | null;
  observedAt: string;
  sidebar: SidebarRead;
  /**
   * Left out, it counts as no visits, which gives 'statistics-route-unavailable' once the sidebar
   * and the capability have passed.
   */
  pages?: readonly StatisticsPageRead[];
  resolveBuildingName?: ResolveBuildingName;
};

const ACCOUNT_OVERVIEW_SCHEMA_VERSION = 1;

export function buildAccountOverviewSnapshot({
  serverHost,
  observedAt,
  sidebar,
  pages = [],
  resolveBuildingName,
}: AccountOverviewInput): AccountOverviewSnapshot {
  // A failed reading goes on as null evidence, so the snapshot is still built in full and ends as
  // 'session-unavailable'.
  const evidence = sidebar.ok ? sidebar.evidence : null;
  const villageStatistics = evaluateVillageStatisticsCapability(evidence, { serverHost });
  const registry = parseSidebarVillageRegistry(evidence);
  const { villageSlots, activeVillageId, villages } = registry;
  const statisticsPages: AccountOverviewSnapshot['statisticsPages'] = {};
  const errors: AccountOverviewSnapshot['errors'] = [];
  let overview: VillageOverviewPage | null = null;
  let training: TroopTrainingPage | null = null;

  for (const read of pages) {
    const { route, parentRoute } = read;
    const page = read.ok
      ? buildStatisticsTableSnapshot({ ...read, serverHost })
      : unreadStatisticsPage(route, read.reason, read.observedAt);
    // Pages are kept by route but errors in a list: a route visited twice keeps its last page and
    // the faults of both visits.
    statisticsPages[route] = { ...page, parentRoute };
    noteFault(route, page.reason);
    // A page that wasn't read is not parsed, so overview stays null and the failed visit is noted
    // just once.
    if (read.ok && route === OVERVIEW_ROUTE) {
      overview = parseVillageOverviewPage(page);
      noteFault(route, overview.reason);
    }
    if (read.ok && route === TRAINING_ROUTE) {
      training = parseTroopTrainingPage(page, { resolveBuildingName });
      noteFault(route, training.reason);
    }
  }

  const highlightedVillageId = overview?.highlightedVillageId;
  // Both ids have to be known, since a missing one is no disagreement. With 101 active in the
  // sidebar and 102 highlighted, the error is added and the state stays as it is.
  if (activeVillageId && highlightedVillageId && activeVillageId !== highlightedVillageId) {
    errors.push({
      route: OVERVIEW_ROUTE,
      reason: 'overview-highlight-mismatch',
      details: { sidebarActiveVillageId: activeVillageId, overviewHighlightedVillageId: highlightedVillageId },
    });
  }

  // The verdict counts the stored pages, not the visits, so a repeated route counts once. The root
  // routes are copied, so changing the snapshot's list leaves the shared one alone.
  return {
    schemaVersion: ACCOUNT_OVERVIEW_SCHEMA_VERSION,
    serverHost,
    observedAt,
    ...judge(registry, villageStatistics, Object.values(statisticsPages)),
    capabilities: { villageStatistics },
    villageSlots,
    activeVillageId,
    villages,
    overview,
    training,
    statisticsPages,
    rootRoutes: [...STATISTICS_ROOT_ROUTES],
    errors,
  };

  function noteFault(route: StatisticsRoute, reason: string | null): void {
    if (reason) errors.push({ route, reason });
  }
}

/** Whether the snapshot says something about the villages. */
export function isUsableAccountOverviewState(state: string): boolean {
  // Takes plain text, so the store's 'loading' can be asked about too; it is not usable.
  return state === 'ready' || state === 'partial';
}

/** A page counts as ready once its tables were seen, whatever could be read out of them. */
function judge(
  { available }: SidebarVillageRegistry,
  capability: VillageStatisticsCapability,
  pages: readonly StatisticsTableSnapshot[],
): AccountOverviewVerdict {
  // The first check that applies names the verdict: with neither a sidebar nor pages, the answer
  // is 'session-unavailable' and says nothing of the pages.
  if (!available) return { state: 'session-unavailable', reason: 'sidebar-unavailable' };
  if (!isVillageStatisticsAvailable(capability)) return { state: 'plus-not-confirmed', reason: 'plus-not-confirmed' };
  // Has to come before the counts are compared: with no pages, 0 of 0 would pass as 'ready'.
  if (pages.length === 0) return { state: 'unavailable', reason: 'statistics-route-unavailable' };
  const ready = pages.filter(({ state }) => state === 'ready');
  if (ready.length === pages.length) return { state: 'ready', reason: null };
  // One ready page of two gives 'partial'; none of two falls through to 'statistics-read-failed'.
  if (ready.length > 0) return { state: 'partial', reason: 'statistics-parse-incomplete' };
  return { state: 'unavailable', reason: 'statistics-read-failed' };
}
