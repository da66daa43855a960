import type { BrowserContext } from 'playwright-core';
import type { ElementHandle, GamePage } from '../../utils/gamePage.ts';

/** What the bot asks of whatever shows the game: its own browser on a desktop, the app's page elsewhere. */
export type BrowserRuntime = {
  start(): Promise<GamePage>;
  stop(): Promise<void>;
  isStarted(): boolean;
  /** The one game page; null while there is none. */
  getTravianPage(): GamePage | null;
  /** Null where no browser of ours stands behind the page. */
  getContext(): BrowserContext | null;
  /** Hears, once for each start, that the browser went away by itself; by then nothing of it is left. */
  onGone?(listener: (failure: Error) => void): () => void;
  /** Types into a field of the login form, where the page's own typing won't do. */
  enterLoginField?(page: GamePage, entry: LoginFieldEntry): Promise<void>;
};

export type LoginFieldEntry = {
  handle: ElementHandle;
  selector: string;
  value: string;
  field: 'username' | 'password';
};
