import type { BrowserOptions } from './browser/openBrowser.ts';

/** How this run was started. It is settled before the system is composed, and read then. */
export type Launch = {
  /** The browser that plays; without one, whichever is found. */
  browserPath?: string | undefined;
  headless: boolean;
  /** Gets the game browser's context before its page opens anything. */
  prepareContext?: BrowserOptions['prepareContext'];
  /** Where the game's lobby is, when it isn't the game's own. */
  lobbyUrl?: string | undefined;
  username?: string | undefined;
  password?: string | undefined;
};

let launch: Readonly<Launch> = Object.freeze({ headless: false });

export function configureLaunch(chosen: Launch): void {
  launch = Object.freeze({ ...chosen });
}

export const getLaunch = (): Readonly<Launch> => launch;
