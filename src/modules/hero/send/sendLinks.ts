import { RAID_EVENT_TYPE } from '../../rallyPoint/selectors.ts';

const RELATIVE_BASE = 'https://relative.invalid';
const ROUTING_QUERY_KEYS = ['gid', 'tt', 'eventType'] as const;

/** Null for a link that names a host of its own. */
export function relativeLink(href: string | null): URL | null {
  const link = href && URL.canParse(href, RELATIVE_BASE) ? new URL(href, RELATIVE_BASE) : null;
  return link?.origin === RELATIVE_BASE ? link : null;
}

export function isRaidLinkHref(href: string): boolean {
  const query = relativeLink(href)?.searchParams;
  return query?.get('eventType') === RAID_EVENT_TYPE && query.has('targetMapId');
}

/** As much of an address as a log line may show: which page it is, and never the target. */
export function routingPathOf(href: string): string | null {
  if (!URL.canParse(href)) return null;
  const { protocol, pathname, searchParams } = new URL(href);
  if (protocol !== 'https:' && protocol !== 'http:') return /^[a-z][a-z-]{0,19}:$/.test(protocol) ? protocol : null;
  if (!/^\/[\w./-]{0,63}$/.test(pathname)) return null;
  const keys = ROUTING_QUERY_KEYS.filter((key) => /^\d{1,3}$/.test(searchParams.get(key) ?? ''));
  const query = keys.map((key) => `${key}=${searchParams.get(key)}`).join('&');
  return query ? `${pathname}?${query}` : pathname;
}
