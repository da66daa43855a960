/*
 * Starts navigations and waits for them to arrive, judging by what the document watch shows.
 * `goto`, `reload` and `openInputProbe` send an order and wait alongside it; the other methods
 * only watch. An arrival needs the right document or address and the wanted load stage at the same
 * moment.
 */
import { CodedError } from '../../../utils/errors.ts';
import type { GamePage, LoadState, NavigationOptions } from '../../../utils/gamePage.ts';
import type { JsonRecord } from '../../../utils/readers.ts';
import type { LineTransport } from '../transport/lineTransport.ts';
import type { DocumentWatch, ShownDocument } from './documentWatch.ts';
import { limitOf, PAGE_ERROR_CODE, pageClosed } from './pageErrors.ts';

export type PageNavigation = Pick<
  GamePage,
  'goto' | 'reload' | 'waitForLoadState' | 'waitForNavigation' | 'waitForURL'
> & {
  /** Shows the app's own page on which input can be tried. */
  openInputProbe(): Promise<void>;
};

export type PageNavigationDeps = {
  transport: Pick<LineTransport, 'request'>;
  watch: DocumentWatch;
  /** Addresses whose origins `goto` may reach, asked anew each time. */
  allowedOrigins(): readonly string[];
};

export function createPageNavigation({ transport, watch, allowedOrigins }: PageNavigationDeps): PageNavigation {
  return {
    async goto(url, options) {
      const origin = originOf(url);
      // Only origins are compared, so the path of an allowed address plays no part. The null check
      // comes first, or an unusable address would match an unusable entry in the list.
      if (!origin || !allowedOrigins().map(originOf).includes(origin)) {
        throw new CodedError(PAGE_ERROR_CODE.NAVIGATION_REFUSED, `The page may not go to ${origin ?? 'that address'}`);
      }
      await navigate('navigate', { url }, options);
    },
    reload: (options) => navigate('reload', {}, options),
    openInputProbe: () => navigate('open-probe', {}, { waitUntil: 'domcontentloaded' }),
    waitForLoadState: (state, { timeout } = {}) =>
      watch.until((shown) => hasReached(shown, state), 'the page to load', limitOf(timeout)),
    waitForNavigation(options) {
      // The count is taken at the call, so call this before the action that navigates; a change of
      // address within the document counts too.
      const { addresses } = watch.now();
      return arrival((shown) => shown.addresses > addresses, options);
    },
    waitForURL: (accepts, options) => arrival(({ url }) => URL.canParse(url) && accepts(new URL(url)), options),
  };

  /** The answer only says that the order was taken; the events that follow say what became of it. */
  async function navigate(cmd: string, payload: JsonRecord, options: NavigationOptions = {}): Promise<void> {
    // `note` replaces the shown object instead of changing it, so this snapshot keeps its old
    // counts.
    const before = watch.now();
    if (before.isClosed) throw pageClosed();
    // A new document always counts. A move within the same one, such as to a fragment, counts only
    // if it lands on exactly the address asked for; `reload` passes none and so needs a new
    // document.
    const isThere = (shown: ShownDocument) =>
      shown.documents > before.documents || (shown.addresses > before.addresses && shown.url === payload.url);
    // The watch starts before the order goes out, so no event slips by in between. Whichever fails
    // first ends the navigation.
    await Promise.all([arrival(isThere, options), transport.request(cmd, payload, limitOf(options.timeout))]);
  }

  function arrival(isThere: (shown: ShownDocument) => boolean, { waitUntil, timeout }: NavigationOptions = {}) {
    return watch.until((shown) => isThere(shown) && hasReached(shown, waitUntil), 'a navigation', limitOf(timeout));
  }
}

/** The network can't be watched here: a quiet one is a loaded page. */
function hasReached({ stage }: ShownDocument, state: LoadState = 'load'): boolean {
  // A finished load also satisfies a wait for an earlier stage.
  return stage === 'load' || stage === state;
}

function originOf(url: string): string | null {
  // Opaque origins, such as that of a blank page, all read as the text "null"; taken as they are,
  // they would equal one another.
  return URL.canParse(url) && new URL(url).origin !== 'null' ? new URL(url).origin : null;
}
