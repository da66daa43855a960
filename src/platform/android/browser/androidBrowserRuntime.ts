/*
 * Offers the app's single page through the browser runtime interface. Starting prepares power,
 * sets up the navigation tracker and runs the entry to the game page, in that order; stopping only
 * lowers a flag. That flag decides whether the page is handed out and whether its loss is passed
 * on to listeners.
 */
import type { BrowserRuntime } from '../../../application/browser/browserRuntime.ts';
import { getNavigationTracker } from '../../../modules/navigation/navigationTracker.ts';
import { CodedError } from '../../../utils/errors.ts';
import { createListeners } from '../../../utils/listeners.ts';
import type { GeckoPage } from '../page/geckoPage.ts';
import { pageClosed } from '../page/pageErrors.ts';
import { ensureGamePage } from './gamePageEntry.ts';
import type { AndroidLoginInput } from './loginInput.ts';
import type { PagePowerPolicy } from './pagePowerPolicy.ts';

export type AndroidBrowserRuntime = Readonly<Required<BrowserRuntime>>;

export type AndroidBrowserRuntimeDeps = {
  page: GeckoPage;
  power: Pick<PagePowerPolicy, 'prepare'>;
  enterLoginField: AndroidLoginInput;
  lobbyUrl(): string;
  shouldAbortStart(): boolean;
};

class AndroidBrowserRuntimeError extends CodedError {
  override name = 'AndroidBrowserRuntimeError';
}

/** The app's one page where the desktop has a browser: there is nothing to launch, and nothing to close. */
export function createAndroidBrowserRuntime({
  page,
  power,
  enterLoginField,
  lobbyUrl,
  shouldAbortStart,
}: AndroidBrowserRuntimeDeps): AndroidBrowserRuntime {
  const gone = createListeners<[Error]>();
  let isStarted = false;

  page.onGone((failure) => {
    // A loss before a start or after a stop isn't reported, and once one is reported the flag is
    // down until the next start.
    if (!isStarted) return;
    isStarted = false;
    gone.notify(failure);
  });

  const runtime: AndroidBrowserRuntime = {
    async start() {
      if (isStarted) {
        throw new AndroidBrowserRuntimeError(
          'android-browser-runtime-already-started',
          'Browser runtime is already started',
        );
      }
      await power.prepare({ label: 'android-runtime-start' });
      getNavigationTracker(page);
      await ensureGamePage({ page, entryUrl: lobbyUrl(), shouldAbort: shouldAbortStart });
      // A loss during the steps above reaches no listener, as the flag is still down, so it has to
      // fail the start here.
      if (page.isClosed()) throw pageClosed();
      // Set last, so that a failed start can be tried again without a stop.
      isStarted = true;
      return page;
    },
    async stop() {
      isStarted = false;
    },
    isStarted: () => isStarted,
    getTravianPage: () => (isStarted ? page : null),
    getContext: () => null,
    onGone: gone.add,
    // The page that the caller passes is ignored in favour of the only one there is.
    enterLoginField: (_page, entry) => enterLoginField(page, entry),
  };
  return Object.freeze(runtime);
}
