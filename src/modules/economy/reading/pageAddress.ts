import { resolveServerKey } from '../../../game/serverKey.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { readOr } from '../../../utils/readOr.ts';
import type { VillageView } from '../village/buildingSnapshot.ts';

type AddressedPage = Pick<GamePage, 'url'>;

export function currentVillageView(page: AddressedPage): VillageView | null {
  return villageViewOf(page.url());
}

export function villageViewOf(url: string): VillageView | null {
  if (url.includes('dorf1.php')) return 'resource';
  return url.includes('dorf2.php') ? 'building' : null;
}

/** Whether the page belongs to a world, named with its scheme or as a bare host. */
export function verifyServerHostOnPage(page: AddressedPage, intendedServerHost: string): boolean {
  return readOr(() => serverKeyOf(page.url()), null) === resolveServerKey(intendedServerHost);
}

export function serverKeyOf(url: string): string | null {
  const host = URL.canParse(url) ? new URL(url).hostname : '';
  return host ? resolveServerKey(host) : null;
}

export function isBuildPageUrl(url: string): boolean {
  return URL.canParse(url) && /(^|\/)build\.php$/.test(new URL(url).pathname);
}

/** As much of an address as may be stored: its path, the slot and the building. */
export function sanitizeUrlForEvidence(url: string): string | null {
  if (!URL.canParse(url)) return null;
  const { pathname, searchParams } = new URL(url);
  return withSlotAndBuilding(pathname, (name) => searchParams.get(name));
}

/** The same for the text of a link. */
export function sanitizeLink(href: string): string | null {
  return href ? withSlotAndBuilding(href.split('?')[0] ?? '', (name) => digitsOfParameter(href, name)) : null;
}

export function digitsOfParameter(href: string, name: string): string | null {
  return new RegExp(`[?&]${name}=(\\d+)`).exec(href)?.[1] ?? null;
}

function withSlotAndBuilding(path: string, read: (name: string) => string | null): string {
  const pairs = ['id', 'gid'].filter((name) => read(name)).map((name) => `${name}=${read(name)}`);
  return pairs.length > 0 ? `${path}?${pairs.join('&')}` : path;
}
