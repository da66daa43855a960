import { join, resolve } from 'node:path';
import { createLogger } from '../../logging/logger.ts';
import type { ProxyLaunch } from '../../modules/proxy/browserProxyService.ts';
import { CodedError } from '../../utils/errors.ts';
import { asGamePage, type GamePage } from '../../utils/gamePage.ts';
import { trackHandles } from '../../utils/handleScope.ts';
import { letGo } from '../../utils/letGo.ts';
import { createListeners } from '../../utils/listeners.ts';
import { singleFlight } from '../../utils/singleFlight.ts';
import { browserFailure, explainEnd } from './browserFailure.ts';
import type { BrowserRuntime } from './browserRuntime.ts';
import { directLine } from './directLine.ts';
import { readDirectly } from './directReadings.ts';
import { createFrontTab, type GameView } from './frontTab.ts';
import { listenForHang } from './hungPage.ts';
import { forgetOldRequests } from './oldRequests.ts';
import { type BrowserOptions, type OpenBrowser, openBrowser } from './openBrowser.ts';
import { type PageEnd, untilPageIsGone } from './pageEnd.ts';
import { shareTrips } from './sharedTrips.ts';
import { keepUnseenPageDrawn } from './unseenPage.ts';

export type BrowserRuntimeDeps = BrowserOptions & {
  /** Where browser profiles lie; the game session lives on in one of them. */
  profilesFolder: () => string;
  /** Says how this browser may reach the game. */
  decideProxy: (signal: AbortSignal) => Promise<ProxyLaunch>;
  /** Makes sure that the page's navigation is followed. */
  trackNavigation: (page: GamePage) => void;
  /** Where the window is to go once it is open; null where it is well placed. */
  findWindowPlace?: ((window: WindowBounds) => Promise<WindowPlace | null>) | undefined;
  /** Whether a start is under way, which works on the page without holding it. */
  isStarting?: () => boolean;
  /** The tab in front of the game; without it the game is always seen. */
  frontTab?: FrontTabDeps | undefined;
};

type FrontTabDeps = {
  /** What it says, in HTML. */
  getContent: () => string;
  /** How the game has to lie now. */
  getView: () => GameView;
  /** Tells when either may have changed. */
  onChange(listener: () => void): void;
};

export type WindowPlace = { left: number; top: number };
/** In pixels of the screen. */
export type WindowBounds = WindowPlace & { width: number; height: number };

export type DesktopBrowserRuntime = BrowserRuntime &
  Required<Pick<BrowserRuntime, 'onGone'>> & {
    /** For an owner who has turned from the game to his own page. Answers whether that brought its window to the front. */
    coverGame(): Promise<boolean>;
  };

type Run = { abort: AbortController; opened: Promise<OpenBrowser> };

const PROFILE = 'travian_session';

const log = createLogger('BROWSER', '🌐');

/** The desktop browser that plays the game: one at a time, on a profile that keeps the game session. */
export function createBrowserRuntime(deps: BrowserRuntimeDeps): DesktopBrowserRuntime {
  const gone = createListeners<[Error]>();
  let run: Run | null = null;
  let browser: OpenBrowser | null = null;
  let frontTab: ReturnType<typeof createFrontTab> | null = null;

  deps.frontTab?.onChange(() => letGo(arrangeTabs()));

  const closing = singleFlight(async () => {
    browser = null;
    run?.abort.abort(browserFailure('browser-start-stopped', 'The browser was stopped while it was starting'));
    const opened = await run?.opened.catch(() => null);
    await opened?.close();
    run = null;
  });

  return {
    stop: closing.run,
    isStarted: () => browser !== null,
    getTravianPage: () => browser && asGamePage(browser.page),
    getContext: () => browser?.context ?? null,
    onGone: gone.add,
    coverGame: async () => (browser && (await frontTab?.coverAgain())) ?? false,

    async start() {
      if (closing.isRunning()) await closing.run();
      if (run) throw browserFailure('browser-already-started', 'Browser runtime is already started');
      const abort = new AbortController();
      run = { abort, opened: open(abort.signal) };
      try {
        const opened = await run.opened;
        abort.signal.throwIfAborted();
        const page = use(opened);
        await placeWindow(opened).catch(() => log.warn('The window could not be moved.'));
        await arrangeTabs();
        abort.signal.throwIfAborted();
        return page;
      } catch (error) {
        await closing.run();
        throw error;
      }
    },
  };

  async function placeWindow({ devTools }: OpenBrowser): Promise<void> {
    if (!deps.findWindowPlace) return;
    const { windowId, bounds } = await devTools.send('Browser.getWindowForTarget');
    const { left = 0, top = 0, width = 0, height = 0 } = bounds;
    const place = await deps.findWindowPlace({ left, top, width, height });
    if (place) await devTools.send('Browser.setWindowBounds', { windowId, bounds: place });
  }

  async function arrangeTabs(): Promise<void> {
    if (browser && deps.frontTab) await frontTab?.show(deps.frontTab.getView());
  }

  async function open(signal: AbortSignal): Promise<OpenBrowser> {
    const decision = await deps.decideProxy(signal);
    signal.throwIfAborted();
    if (!decision.ok) throw new CodedError(decision.code, decision.code);
    return openBrowser(join(resolve(deps.profilesFolder()), PROFILE), deps, decision.proxy, signal);
  }

  function use(opened: OpenBrowser): GamePage {
    const page = asGamePage(opened.page);
    const devTools = directLine(opened.devTools);
    shareTrips(page, devTools);
    readDirectly(page);
    trackHandles(page);
    forgetOldRequests(opened.page);
    keepUnseenPageDrawn(opened, deps.isStarting);
    deps.trackNavigation(page);
    browser = opened;
    frontTab = deps.frontTab ? createFrontTab(opened, deps.frontTab.getContent) : null;
    letGo(untilPageIsGone(opened).then(lose));
    const stopListening = listenForHang(devTools, () => {
      log.warn('The game page no longer answers.');
      lose('crashed');
    });
    return page;

    function lose(end: PageEnd): void {
      stopListening();
      if (browser !== opened) return;
      const failure = explainEnd(end);
      log.warn(`${failure.message}.`);
      letGo(closing.run().then(() => gone.notify(failure)));
    }
  }
}
