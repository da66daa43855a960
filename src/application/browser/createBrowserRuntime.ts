import { join, resolve } from 'node:path';
import { createLogger } from '../../logging/logger.ts';
import type { ProxyLaunch } from '../../modules/proxy/browserProxyService.ts';
import { CodedError } from '../../utils/errors.ts';
import { asGamePage, type GamePage } from '../../utils/gamePage.ts';
import { trackHandles } from '../../utils/handleScope.ts';
import { letGo } from '../../utils/letGo.ts';
import { createListeners } from '../../utils/listeners.ts';
import { singleFlight } from '../../utils/singleFlight.ts';
import { browserFailure } from './browserFailure.ts';
import type { BrowserRuntime } from './browserRuntime.ts';
import { directLine } from './directLine.ts';
import { readDirectly } from './directReadings.ts';
import { listenForHang } from './hungPage.ts';
import { forgetOldRequests } from './oldRequests.ts';
import { type BrowserOptions, type OpenBrowser, openBrowser } from './openBrowser.ts';
import { shareTrips } from './sharedTrips.ts';
import { keepUnseenPageDrawn } from './unseenPage.ts';

export type BrowserRuntimeDeps = BrowserOptions & {
  /** Where browser profiles lie; the game session lives on in one of them. */
  profilesFolder: () => string;
  /** Says how this browser may reach the game. */
  decideProxy: (signal: AbortSignal) => Promise<ProxyLaunch>;
  /** Makes sure that the page's navigation is followed. */
  trackNavigation: (page: GamePage) => void;
};

type Run = { abort: AbortController; opened: Promise<OpenBrowser> };

const PROFILE = 'travian_session';

const log = createLogger('BROWSER', '🌐');

/** The desktop browser that plays the game: one at a time, on a profile that keeps the game session. */
export function createBrowserRuntime(
  deps: BrowserRuntimeDeps,
): BrowserRuntime & Required<Pick<BrowserRuntime, 'onGone'>> {
  const gone = createListeners<[Error]>();
  let run: Run | null = null;
  let browser: OpenBrowser | null = null;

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

    async start() {
      if (closing.isRunning()) await closing.run();
      if (run) throw browserFailure('browser-already-started', 'Browser runtime is already started');
      const abort = new AbortController();
      run = { abort, opened: open(abort.signal) };
      try {
        const opened = await run.opened;
        abort.signal.throwIfAborted();
        return use(opened);
      } catch (error) {
        await closing.run();
        throw error;
      }
    },
  };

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
    keepUnseenPageDrawn(opened);
    deps.trackNavigation(page);
    browser = opened;
    opened.page.once('close', lose).once('crash', lose);
    opened.context.once('close', lose);
    const stopListening = listenForHang(devTools, () => {
      log.warn('The game page no longer answers.');
      lose();
    });
    return page;

    function lose(): void {
      stopListening();
      if (browser !== opened) return;
      log.warn('The browser was closed or has crashed.');
      const failure = browserFailure('browser-gone', 'The browser was closed or has crashed');
      letGo(closing.run().then(() => gone.notify(failure)));
    }
  }
}
