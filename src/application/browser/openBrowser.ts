import { createRequire } from 'node:module';
import type { BrowserContext, CDPSession, Page } from 'playwright-core';
import type { BrowserProxy } from '../../modules/proxy/browserProxyService.ts';
import { letGo } from '../../utils/letGo.ts';
import { wait } from '../../utils/wait.ts';
import { browserFailure, explainLaunchFailure, PROFILE_IN_USE } from './browserFailure.ts';
import { watchForBrowserProcess } from './browserProcess.ts';
import { isProfileInUse, makeProfileFolder } from './profileInUse.ts';
import { giveUpUnansweredPages } from './unansweredPages.ts';

export type BrowserOptions = {
  /** The browser to run; without one, whichever the automation library has downloaded. */
  executablePath?: string | undefined;
  headless?: boolean;
  args?: string[];
  /** The page's own size; null lets it fill its window. */
  viewport?: { width: number; height: number } | null;
  /** Whether its pages are as dark and as lively as the owner's desk; otherwise they are told that it is light. */
  followsDesk?: boolean;
  /** Gets the browser's context before its page opens anything. */
  prepareContext?: (context: BrowserContext) => Promise<unknown>;
};

export type OpenBrowser = {
  context: BrowserContext;
  page: Page;
  devTools: CDPSession;
  /** Gives the browser a moment to write its profile down, then ends it by force. */
  close(): Promise<void>;
};

type Library = typeof import('playwright-core');

const VIEWPORT = { width: 1280, height: 720 };
/** The account and the tokens are none of the browser's business. */
const OWN_VARIABLE = /^(TRAVIAN|TELEGRAM|QUELMAR)_|^TALOVEN_CONTROL_PLANE/i;
const AS_THE_DESK = { colorScheme: null, contrast: null, forcedColors: null, reducedMotion: null } as const;
const EXPLANATION_MS = 1_000;
const CLOSE_GRACE_MS = 5_000;

/** Kept, since its files may be gone when the next browser is opened: packages can be installed anew meanwhile. */
let library: Library | null = null;

/** Opens a browser on a profile folder of its own; an abort, or any failure, leaves no process behind. */
export async function openBrowser(
  profileFolder: string,
  {
    executablePath,
    headless = false,
    args = [],
    viewport = VIEWPORT,
    followsDesk = false,
    prepareContext,
  }: BrowserOptions,
  proxy: BrowserProxy | null,
  signal: AbortSignal,
): Promise<OpenBrowser> {
  // Loaded late: where a host shows the game, the library can't even be loaded. An import would cost 15 MB more.
  library ??= createRequire(import.meta.url)('playwright-core') as Library;
  const { chromium } = library;
  if (await isProfileInUse(profileFolder)) throw browserFailure('browser-profile-in-use', PROFILE_IN_USE);
  makeProfileFolder(profileFolder);
  signal.throwIfAborted();
  const browserProcess = watchForBrowserProcess(profileFolder);
  signal.addEventListener('abort', browserProcess.end);
  try {
    const browser = await Promise.race([open(), exit()]);
    signal.throwIfAborted();
    return browser;
  } catch (error) {
    await browserProcess.end();
    signal.throwIfAborted();
    throw error;
  } finally {
    signal.removeEventListener('abort', browserProcess.end);
    browserProcess.stopWatching();
  }

  async function open(): Promise<OpenBrowser> {
    const context = await launch();
    await prepareContext?.(context);
    const page = context.pages()[0] ?? (await context.newPage());
    const devTools = await context.newCDPSession(page);
    giveUpUnansweredPages(page, devTools);
    return { context, page, devTools, close: () => close(context) };
  }

  /** The automation library explains most early ends, and waits forever after some. */
  async function exit(): Promise<never> {
    await browserProcess.exited;
    await wait(EXPLANATION_MS, EXPLANATION_MS, { signal });
    throw browserFailure('browser-launch-failed', 'The browser ended while it was starting');
  }

  async function launch(): Promise<BrowserContext> {
    try {
      return await chromium.launchPersistentContext(profileFolder, {
        headless,
        // A browser that was ended by force asks about it the next time.
        args: ['--hide-crash-restore-bubble', ...args],
        viewport,
        ...(followsDesk && AS_THE_DESK),
        env: browserEnvironment(),
        // The browser keeps the game in its sandbox; it can't do that for root.
        chromiumSandbox: process.getuid?.() !== 0,
        ...(executablePath && { executablePath }),
        ...(proxy && { proxy }),
        // An interrupt is the bot's to handle: it stops its work first, then the browser.
        handleSIGINT: false,
        handleSIGTERM: false,
        handleSIGHUP: false,
      });
    } catch (error) {
      throw explainLaunchFailure(error, profileFolder);
    }
  }

  async function close(context: BrowserContext): Promise<void> {
    const exited = new AbortController();
    letGo(context.close());
    letGo(browserProcess.exited.then(() => exited.abort()));
    await wait(CLOSE_GRACE_MS, CLOSE_GRACE_MS, { signal: exited.signal });
    await browserProcess.end();
  }
}

/** What any browser may know of this process's environment. */
export function browserEnvironment(): NodeJS.ProcessEnv {
  return Object.fromEntries(Object.entries(process.env).filter(([name]) => !OWN_VARIABLE.test(name)));
}
