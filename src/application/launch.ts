import type { WorldDataGateway } from '../modules/farm/inactive/worldDataExchange.ts';
import { resolveStorageCategoryDir, STORAGE_CATEGORY } from '../modules/storage/categories.ts';
import type { BrowserRuntimeDeps } from './browser/createBrowserRuntime.ts';
import type { BrowserOptions } from './browser/openBrowser.ts';

/** How this run was started. It is settled before the system is composed, and read then. */
export type Launch = {
  /** The browser that plays; without one, whichever is found. */
  browserPath?: string | undefined;
  /** Where the profiles of browsers lie, when it isn't the data folder. */
  profilesFolder?: string | undefined;
  headless: boolean;
  /** Whether the game is the practice world. */
  isPractice?: boolean;
  /** Gets the game browser's context before its page opens anything. */
  prepareContext?: BrowserOptions['prepareContext'];
  /** Keeps the game's window from opening over another one. */
  findWindowPlace?: BrowserRuntimeDeps['findWindowPlace'];
  /** What the tab in front of the game says, in HTML; without it the game is always seen. */
  wordFrontPage?: ((language: string) => string) | undefined;
  /** Tells the world's daily data in place of the control plane. */
  worldDataGateway?: WorldDataGateway;
  /** Where the game's lobby is, when it isn't the game's own. */
  lobbyUrl?: string | undefined;
  username?: string | undefined;
  password?: string | undefined;
  /** Only for a released file; a checkout has none. */
  packaging?: Packaging | undefined;
};

/** What a released file knows of itself. */
export type Packaging = {
  platform: string;
  arch: string;
  /** The file that the owner launched, as its platform names it: it decides whether the build updates itself. */
  launcherPath: string;
  /** The file that an update replaces. */
  targetPath: string;
  stagingRoot: string;
  /** Ends the program in good order. */
  quit(): void;
};

let launch: Readonly<Launch> = Object.freeze({ headless: false });

export function configureLaunch(chosen: Launch): void {
  launch = Object.freeze({ ...chosen });
}

export const getLaunch = (): Readonly<Launch> => launch;

export const getProfilesFolder = (): string =>
  launch.profilesFolder ?? resolveStorageCategoryDir(STORAGE_CATEGORY.PROFILES);
