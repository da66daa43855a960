import type { GamePage, PageCapabilities } from '../../../utils/gamePage.ts';
import { trackHandles } from '../../../utils/handleScope.ts';
import { createListeners } from '../../../utils/listeners.ts';
import type { LineTransport } from '../transport/lineTransport.ts';
import { type BackgroundControl, createBackgroundControl } from './backgroundControl.ts';
import { createBridgeClient, isBridgeMissing, type PageStats, script } from './bridgeClient.ts';
import { createDocumentWatch } from './documentWatch.ts';
import { createQueries, valueHandleOf } from './elementHandle.ts';
import { createLocator } from './locator.ts';
import { pageClosed, unsupported } from './pageErrors.ts';
import { createPageEvents } from './pageEvents.ts';
import { createPageNavigation, type PageNavigation } from './pageNavigation.ts';
import { createFinger, createKeyboard } from './touchInput.ts';

/** The game page of the Android app: all that a desktop's page offers the bot, and what only a phone needs. */
export type GeckoPage = GamePage &
  PageNavigation &
  BackgroundControl & {
    /** Where the document says it is; only the game's pages and the probe page have a bridge to ask. */
    readBridgeLocation(): Promise<{ bridge: true; href: string } | { bridge: false; href: null }>;
    /** Hears that the page crashed, or is closed for good: by the app, or with the pipe. */
    onGone(listener: (failure: Error) => void): () => void;
    readonly stats: Readonly<PageStats>;
  };

export type GeckoPageOptions = {
  transport: Pick<LineTransport, 'request' | 'onEvent' | 'isClosed'>;
  /** Addresses whose origins `goto` may reach, asked anew each time. */
  allowedOrigins(): readonly string[];
  /** Asked before every touch, scroll and key; throws where none may reach the page. */
  inputGate(site: string): void;
  idlePausing?: boolean;
};

const CAPABILITIES: PageCapabilities = { networkResponses: false, hover: false, mouseDrag: false, wheelNotchPx: 400 };

export function createGeckoPage({
  transport,
  allowedOrigins,
  inputGate,
  idlePausing = true,
}: GeckoPageOptions): GeckoPage {
  const watch = createDocumentWatch(transport.isClosed());
  const bridge = createBridgeClient(transport, watch);
  const mainFrame = { url: () => watch.now().url };
  const { on, off, tell } = createPageEvents(mainFrame);
  const gone = createListeners<[Error]>();
  const input = { transport, inputGate, viewport: bridge.viewport };

  transport.onEvent((event) => {
    if (watch.now().isClosed) return;
    watch.note(event);
    tell(event);
    if (event.name === 'close') gone.notify(pageClosed());
    if (event.name === 'crash') gone.notify(watch.now().failure ?? pageClosed());
  });

  const page: GeckoPage = {
    ...createPageNavigation({ transport, watch, allowedOrigins }),
    ...createBackgroundControl(transport, { idlePausing }),
    ...createQueries(bridge),
    capabilities: CAPABILITIES,
    stats: bridge.stats,
    mouse: createFinger(input),
    keyboard: createKeyboard(input),
    on,
    off,
    onGone: gone.add,
    url: mainFrame.url,
    mainFrame: () => mainFrame,
    failedAddress: () => (watch.now().isErrorPage ? watch.now().url : null),
    isClosed: () => watch.now().isClosed,
    viewportSize: bridge.viewport,
    locator: (css) => createLocator(bridge, [{ css }]),
    evaluate: (read, argument) => bridge.ask({ op: 'evaluate', ...script(read, argument) }),
    evaluateHandle: async (read, argument) =>
      valueHandleOf(bridge, await bridge.ask({ op: 'evaluateHandle', ...script(read, argument) })),
    $eval: (css, read, argument) =>
      bridge.ask({ op: 'evaluate', target: [{ css }], describe: css, ...script(read, argument) }),
    waitForFunction: (test, argument, options) =>
      bridge.askUntil({ op: 'test', ...script(test, argument) }, { ...options, willDo: Boolean }),
    waitForResponse: () => Promise.reject(unsupported('watching responses')),
    async readBridgeLocation() {
      try {
        return { bridge: true, href: await bridge.askNow<string>({ op: 'location' }) };
      } catch (error) {
        if (!isBridgeMissing(error)) throw error;
        return { bridge: false, href: null };
      }
    },
  };
  trackHandles(page);
  return page;
}
