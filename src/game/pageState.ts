import type { GamePage } from '../utils/gamePage.ts';
import { hostOf, httpsOrigin } from './addresses.ts';
import { PAGE_SIGNS, type PageSigns, readPageSigns } from './pageSigns.page.ts';

/** Where in the game a page is. */
export const PAGE_STATES = {
  /** A page of the selected world, in its whole frame. */
  GAME_READY: 'GAME_READY',
  /** The selected world, but its page is not whole: still loading, or lost. */
  GAME_PAGE: 'GAME_PAGE',
  LOBBY_AUTHENTICATED: 'LOBBY_AUTHENTICATED',
  AUTH_REQUIRED: 'AUTH_REQUIRED',
  UNKNOWN: 'UNKNOWN',
} as const;

export type PageState = (typeof PAGE_STATES)[keyof typeof PAGE_STATES];

export type PagePlace = { state: PageState; url: string };

export type AuthRequired = { success: false; reason: 'WORLD_NOT_SELECTED' | 'AUTH_REQUIRED'; url: string };

type GameAddresses = { lobbyUrl: string; gameWorldUrl: string | null };

/** A page that can't be read now, such as one that is just being left, is unknown. */
export async function classifyPage(
  page: GamePage,
  { lobbyUrl }: Pick<GameAddresses, 'lobbyUrl'>,
  { gameWorldUrl }: Pick<GameAddresses, 'gameWorldUrl'>,
): Promise<PagePlace> {
  const signs = await page.evaluate(readPageSigns, PAGE_SIGNS).catch(() => null);
  const url = page.url();
  return { state: signs ? pageStateOf(url, signs, { lobbyUrl, gameWorldUrl }) : PAGE_STATES.UNKNOWN, url };
}

export function pageStateOf(url: string, signs: PageSigns, { lobbyUrl, gameWorldUrl }: GameAddresses): PageState {
  const host = hostOf(url);
  if (host && host === hostOf(lobbyUrl)) {
    if (signs.accountAvatars) return PAGE_STATES.LOBBY_AUTHENTICATED;
    return signs.passwordField ? PAGE_STATES.AUTH_REQUIRED : PAGE_STATES.UNKNOWN;
  }
  if (!host || !gameWorldUrl || host !== hostOf(gameWorldUrl)) return PAGE_STATES.UNKNOWN;
  if (isLoginAddress(url, gameWorldUrl) || (signs.passwordField && !isVillagePage(url))) {
    return PAGE_STATES.AUTH_REQUIRED;
  }
  return signs.gameFrame ? PAGE_STATES.GAME_READY : PAGE_STATES.GAME_PAGE;
}

/** Why the page can't be played on as it is; null when it looks signed in. Reads only, and fails when it can't. */
export async function detectAuthRequired(
  page: GamePage,
  { lobbyUrl, gameWorldUrl }: GameAddresses,
): Promise<AuthRequired | null> {
  const url = page.url();
  if (!gameWorldUrl) return { success: false, reason: 'WORLD_NOT_SELECTED', url };
  // The login page of a strange network is none of the game's, and is left like any other lost page.
  if (![lobbyUrl, gameWorldUrl].map(domainOf).includes(domainOf(url))) return null;
  const isRequired =
    isLoginAddress(url, gameWorldUrl) ||
    (!isVillagePage(url) && (await page.evaluate(readPageSigns, PAGE_SIGNS)).passwordField);
  return isRequired ? { success: false, reason: 'AUTH_REQUIRED', url } : null;
}

/** Whether another game world than the selected one is open: the owner may play several. */
export async function isOtherWorldOpen(page: GamePage, { lobbyUrl, gameWorldUrl }: GameAddresses): Promise<boolean> {
  const host = hostOf(page.url());
  if (!host || !gameWorldUrl || [lobbyUrl, gameWorldUrl].map(hostOf).includes(host)) return false;
  const signs = await page.evaluate(readPageSigns, PAGE_SIGNS).catch(() => null);
  return signs?.gameFrame === true;
}

/** The address of the game world that is open, whichever it is. */
export async function readOpenWorldUrl(page: GamePage, lobbyUrl: string): Promise<string | null> {
  const signs = await page.evaluate(readPageSigns, PAGE_SIGNS).catch(() => null);
  const host = hostOf(page.url());
  if (!signs?.gameFrame || !host || host === hostOf(lobbyUrl)) return null;
  return httpsOrigin(new URL(page.url()).origin);
}

/** What the pages of one owner have in common; the worlds of some countries have another than the lobby. */
function domainOf(url: string): string | undefined {
  return hostOf(url)?.split('.').slice(-2).join('.');
}

/** A signed-in player is never shown the bare root of the world. */
function isLoginAddress(url: string, gameWorldUrl: string): boolean {
  const bare = (address: string) => address.replace(/\/+$/, '');
  return bare(url) === bare(gameWorldUrl) || url.includes('login.php');
}

/** A village view or a building's page. */
export function isVillagePage(url: string): boolean {
  return ['dorf1.php', 'dorf2.php', 'build.php'].some((name) => url.includes(name));
}
