/** An absolute path below the village statistics with its query, never a host or a fragment. */
export type StatisticsRoute = string;

export type StatisticsLink = { href: string; text?: string; active?: boolean };

export type DiscoveredRoute = {
  route: StatisticsRoute;
  label: string | null;
  active: boolean;
  /** Whether it is one of the four main tabs. */
  root: boolean;
};

type RouteOptions = {
  /** The selected game world; without it only links without a host are allowed. */
  serverHost?: string | null;
};

export const STATISTICS_ROUTE_PREFIX = '/village/statistics';
export const OVERVIEW_ROUTE = '/village/statistics/overview';
export const TRAINING_ROUTE = '/village/statistics/troops/training';
export const STATISTICS_ROOT_ROUTES: readonly StatisticsRoute[] = [
  OVERVIEW_ROUTE,
  '/village/statistics/resources',
  '/village/statistics/culturepoints',
  '/village/statistics/troops',
];

const MAX_DISCOVERED_ROUTES = 24;
/** A host that no game page can name. */
const NO_HOST = 'game-page.invalid';

/** The route of a link that the statistics reader may follow; null for every other link. */
export function normalizeStatisticsRoute(
  href: string | null,
  { serverHost = null }: RouteOptions = {},
): StatisticsRoute | null {
  const base = `https://${NO_HOST}`;
  if (!href?.trim() || !URL.canParse(href, base)) return null;
  const { protocol, host, pathname, search } = new URL(href, base);
  if (protocol !== 'https:' && protocol !== 'http:') return null;
  if (host !== NO_HOST && host !== resolveHost(serverHost)) return null;
  const path = pathname.replace(/\/+$/, '');
  if (path !== STATISTICS_ROUTE_PREFIX && !path.startsWith(`${STATISTICS_ROUTE_PREFIX}/`)) return null;
  return path + search;
}

/** Sorts the links of a statistics page into routes that may be followed and links that may not. */
export function discoverStatisticsRoutes(
  links: readonly StatisticsLink[],
  { serverHost = null, exclude = [] }: RouteOptions & { exclude?: readonly StatisticsRoute[] } = {},
): { accepted: DiscoveredRoute[]; rejected: string[] } {
  const accepted = new Map<StatisticsRoute, DiscoveredRoute>();
  const rejected: string[] = [];
  for (const { href, text, active = false } of links) {
    const route = normalizeStatisticsRoute(href, { serverHost });
    if (!route) {
      if (href.trim()) rejected.push(href.trim());
    } else if (!exclude.includes(route) && !accepted.has(route) && accepted.size < MAX_DISCOVERED_ROUTES) {
      accepted.set(route, { route, label: text || null, active, root: isRootStatisticsRoute(route) });
    }
  }
  return { accepted: [...accepted.values()], rejected };
}

function isRootStatisticsRoute(route: StatisticsRoute): boolean {
  return STATISTICS_ROOT_ROUTES.includes(route);
}

function resolveHost(server: string | null): string | null {
  const text = server?.trim();
  if (!text) return null;
  const host = URL.canParse(text) ? new URL(text).host : text.replace(/^\/+/, '').split('/')[0];
  return host?.toLowerCase() || null;
}
