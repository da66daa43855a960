import { join } from 'node:path';
import type { BrowserSide, OpenPages } from '../browser.ts';
import { followClock, keepClock } from '../clock.page.ts';
import { closeNews, showCover, watchHand } from '../watch.page.ts';
import { installBridge } from './extension.ts';
import { launchFirefox, type Tab } from './firefox.ts';
import { INPUT_ACTIONS } from './input.ts';
import { isGone, type Message } from './messages.ts';
import { tellNavigations } from './navigations.ts';
import { type Network, openNetwork } from './network.ts';

/** The app's one game page: a tab of Firefox with the bridge in it, in front of the practice world. */
export type GameView = OpenPages & {
  /** Takes a request for a navigation or for input. */
  perform(request: Message): Promise<void>;
  /** Passes the `spec` of an `eval` request to the bridge, and answers what that answers. */
  order(spec: unknown): Promise<Message>;
  /** Runs a script in the page, behind the bridge's back, and answers its JSON value. */
  run(expression: string): Promise<unknown>;
  blank(): Promise<unknown>;
  setOnline: Network['setOnline'];
  close(): Promise<void>;
};

export type GameViewOptions = {
  executable: string;
  /** For the browser's own files. */
  folder: string;
  /** Where `page/` was built to. */
  bridgeFolder: string;
  viewport: { width: number; height: number };
  /** Hears the events for the back end. */
  tell(message: Message): void;
};

const BINDING = 'tellPracticeWorld';

export async function openGameView(world: BrowserSide, options: GameViewOptions): Promise<GameView> {
  const { executable, folder, bridgeFolder, viewport, tell } = options;
  const network = await openNetwork(world, join(bridgeFolder, 'probe'));
  const firefox = await launchFirefox({ executable, folder, proxyPort: network.port }).catch((error) => {
    network.close();
    throw error;
  });
  const { context } = await firefox.call<{ context: string }>('browsingContext.create', { type: 'tab' });
  const tab = { firefox, context };
  await firefox.call('browsingContext.setViewport', { context, viewport });
  await watchWorld(tab, world);
  const tellInOrder = await tellNavigations(tab, tell);
  const bridge = await installBridge(firefox, network, { built: join(bridgeFolder, 'extension'), folder });

  const call = <A>(read: (argument: A) => void, argument: A) =>
    run(`(${read})(${JSON.stringify(argument)})`).catch(isGone);
  const navigate = (url: unknown, wait = 'none') => firefox.call('browsingContext.navigate', { context, url, wait });

  // Under ids of its own: an answer may come when another back end counts its requests.
  const orders = new Map<unknown, (answer: Message) => void>();
  let lastOrder = 0;

  bridge.on('error', isGone).on('message', (data) => {
    const message: Message = JSON.parse(String(data));
    if (message.type === 'event') tellInOrder(message);
    orders.get(message.id)?.(message);
    orders.delete(message.id);
    if (message.name !== 'domcontentloaded') return;
    if (world.cover()) void call(showCover, world.cover());
    if (world.skippedMs() > 0) void call(followClock, world.skippedMs());
  });

  return {
    run,
    blank: () => navigate('about:blank', 'complete'),
    order: (spec) =>
      new Promise((resolve) => {
        orders.set(++lastOrder, resolve);
        bridge.send(JSON.stringify({ id: lastOrder, spec }));
      }),
    async perform(request) {
      // What becomes of a navigation is told by its events.
      if (request.cmd === 'navigate') navigate(request.url).catch(isGone);
      else if (request.cmd === 'open-probe') navigate(network.probeUrl).catch(isGone);
      else if (request.cmd === 'reload') firefox.call('browsingContext.reload', { context }).catch(isGone);
      else {
        const actions = [Reflect.get(INPUT_ACTIONS, String(request.cmd))(request)];
        await firefox.call('input.performActions', { context, actions });
      }
    },
    showSwitched({ frame }) {
      void call(showCover, world.cover());
      if (frame?.dialog === 'none') void call(closeNews, null);
    },
    showTime: async () => void (await call(followClock, world.skippedMs())),
    setOnline: network.setOnline,
    async close() {
      await firefox.quit();
      network.close();
    },
  };

  async function run(expression: string): Promise<unknown> {
    type Outcome = { result?: { value?: string }; exceptionDetails?: { text: string } };
    const { result, exceptionDetails } = await firefox.call<Outcome>('script.evaluate', {
      expression: `(async () => JSON.stringify(await (${expression})))()`,
      target: { context },
      awaitPromise: true,
    });
    if (exceptionDetails) throw new Error(exceptionDetails.text);
    return result?.value === undefined ? undefined : JSON.parse(result.value);
  }
}

/** Gives each page of the world its watch on presses and its clock, before its own scripts run. */
async function watchWorld({ firefox, context }: Tab, world: BrowserSide): Promise<void> {
  await firefox.on<{ data: { value: string } }>('script.message', ({ data }) => world.onHand(JSON.parse(data.value)));
  await firefox.call('script.addPreloadScript', {
    contexts: [context],
    arguments: [{ type: 'channel', value: { channel: 'hand' } }],
    functionDeclaration: `(send) => {
      if (!location.hostname.endsWith('.${world.domain}')) return;
      window.${BINDING} = (report) => send(JSON.stringify(report));
      (${watchHand})('${BINDING}');
      (${keepClock})(${world.pagePace});
    }`,
  });
}
