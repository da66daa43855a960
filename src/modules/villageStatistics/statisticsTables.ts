/*
 * Turns the raw evidence from one statistics page into a snapshot with a state that later parsers
 * can rely on. One builder handles a page that was read, sorting its links into tabs, subtabs and
 * rejected ones. The other makes an empty snapshot of the same shape for a page that was not, so
 * callers need no special case.
 */
import type { StatisticsDocumentEvidence, TableEvidence } from './pageObservers.page.ts';
import { type DiscoveredRoute, discoverStatisticsRoutes, type StatisticsRoute } from './statisticsRoutes.ts';

/** One statistics page as it was seen: its tables, and the links that may lead further. */
export type StatisticsTableSnapshot = {
  route: StatisticsRoute;
  state: 'ready' | 'parse-incomplete' | 'unavailable';
  /** Null when the page is ready. */
  reason: string | null;
  title: string | null;
  observedAt: string;
  contentRootClasses: string[];
  tabs: DiscoveredRoute[];
  subtabs: DiscoveredRoute[];
  rejectedLinks: string[];
  tables: TableEvidence[];
};

/**
 * A page with a fault still keeps its title, links and tables, so `parse-incomplete` says what is
 * lacking without losing what was found.
 */
export function buildStatisticsTableSnapshot({
  route,
  evidence,
  observedAt,
  serverHost = null,
}: {
  route: StatisticsRoute;
  evidence: StatisticsDocumentEvidence;
  observedAt: string;
  serverHost?: string | null;
}): StatisticsTableSnapshot {
  const { contentRootPresent, contentRootClasses, title, navigationLinks, tables } = evidence;
  // Only accepted links become routes, and their `root` flag then puts each one in either `tabs`
  // or `subtabs`, never both.
  const { accepted, rejected } = discoverStatisticsRoutes(navigationLinks, { serverHost });
  // A missing content root is named first, even when there are no tables as well, because it is
  // the wider fault.
  const fault = !contentRootPresent ? 'content-root-missing' : tables.length === 0 ? 'no-tables-found' : null;
  return {
    route,
    state: fault ? 'parse-incomplete' : 'ready',
    reason: fault,
    title,
    observedAt,
    contentRootClasses,
    tabs: accepted.filter(({ root }) => root),
    subtabs: accepted.filter(({ root }) => !root),
    rejectedLinks: rejected,
    tables,
  };
}

/** Stands for a page that could not be read. */
export function unreadStatisticsPage(
  route: StatisticsRoute,
  reason: string,
  observedAt: string,
): StatisticsTableSnapshot {
  // The state `unavailable` is set only here; `buildStatisticsTableSnapshot` gives one of the
  // other two.
  return {
    route,
    state: 'unavailable',
    reason,
    title: null,
    observedAt,
    contentRootClasses: [],
    tabs: [],
    subtabs: [],
    rejectedLinks: [],
    tables: [],
  };
}
