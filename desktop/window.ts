import { statSync } from 'node:fs';
import { join } from 'node:path';
import type { BrowserContext, Page, Route } from 'playwright-core';
import type { WindowBounds, WindowPlace } from '../src/application/browser/createBrowserRuntime.ts';
import { directLine } from '../src/application/browser/directLine.ts';
import { listenForHang } from '../src/application/browser/hungPage.ts';
import { type OpenBrowser, openBrowser } from '../src/application/browser/openBrowser.ts';
import { type PageEnd, untilPageIsGone } from '../src/application/browser/pageEnd.ts';
import { COMMAND_EVENTS, COMMAND_OBJECT_NAME, COMMAND_OPERATIONS } from '../src/control/commandObject.ts';
import type { CommandObject } from '../src/control/commandObjectTypes.ts';
import { letGo } from '../src/utils/letGo.ts';
import { singleFlight } from '../src/utils/singleFlight.ts';
import { askBeforeClosing } from './closing.ts';
import { installCommandObject } from './commandObject.page.ts';
import { wordClosing } from './confirmations.ts';
import { createDialogs, type Dialogs } from './dialogs.ts';
import { createEventRelay } from './eventRelay.ts';
import { tellActs } from './ownersActs.page.ts';
import { createStatusRelay } from './statusRelay.ts';
import { findPlaceBeside } from './windowPlace.page.ts';

export type ControlWindowOptions = {
  commands: CommandObject;
  /** Hides the game that its owner has looked at; answers whether its window lies in front of this one now. */
  coverGame?: () => Promise<boolean>;
  /** Where the built control page lies. */
  pageFolder: string;
  profileFolder: string;
  browserPath?: string | undefined;
  headless?: boolean;
};

/** The window that shows the control page and gives it the command object. */
export type ControlWindow = {
  page: Page;
  dialogs: Dialogs;
  /** Where another window has to go so that both can be seen; null where they can. */
  findPlaceBeside(other: WindowBounds): Promise<WindowPlace | null>;
  /** Resolves when the window is gone, whoever closed it, or when its page hangs. */
  gone: Promise<PageEnd>;
  close(): Promise<void>;
};

/** Nobody can own this origin; its files come from the disk, through the browser's request routing. */
const ORIGIN = 'https://taloven.invalid';
const CONTROL_PAGE = `${ORIGIN}/index.html`;
const BINDING = 'callTaloven';
const NEXT_EVENTS = 'nextEvents';
const STATUS_CHANGE = 'statusChange';
const OWNER_ACTS = 'ownerActs';
const STARTS = ['startBot', 'continueSessionEstablishment', 'retrySessionEstablishment'];
/** What the window shows for the blink before the control page is there. */
const EMPTY_PAGE = 'data:text/html,<title>TALOVEN</title>';
/** Wide enough for the sidebar with its Start button. */
const WINDOW_SIZE = '1280,860';

export async function openControlWindow(
  { commands, coverGame, pageFolder, profileFolder, browserPath, headless }: ControlWindowOptions,
  signal: AbortSignal,
): Promise<ControlWindow> {
  const events = createEventRelay(commands, COMMAND_EVENTS);
  const relayStatus = createStatusRelay();
  const comeBackFromGame = singleFlight(async () => {
    if (await coverGame?.()) await page.bringToFront();
  });
  const browser = await openBrowser(
    profileFolder,
    {
      executablePath: browserPath,
      headless: headless ?? false,
      args: [`--app=${EMPTY_PAGE}`, `--window-size=${WINDOW_SIZE}`],
      viewport: null,
      followsDesk: true,
      prepareContext,
    },
    null,
    signal,
  );
  const { context, page } = browser;
  const gone = new Promise<PageEnd>((resolve) => {
    // Nobody can close a page that hangs: it would be asked first.
    const stopListening = listenForHang(directLine(browser.devTools), () => resolve('crashed'));
    letGo(untilPageIsGone(browser).then(resolve).then(stopListening));
  });
  letGo(gone.then(events.stop));
  keepTo(page);
  const dialogs = createDialogs(page);
  try {
    await askBeforeClosing(browser, async () => {
      const { settings } = await commands.getAppSettings();
      return dialogs.confirm(wordClosing(settings.language));
    });
    await showControlPage(browser);
  } catch (error) {
    await browser.close();
    throw error;
  }
  return {
    page,
    dialogs,
    findPlaceBeside: (other) => page.evaluate(findPlaceBeside, other),
    gone,
    close: browser.close,
  };

  async function prepareContext(context: BrowserContext): Promise<void> {
    await context.route('**/*', (route) => letGo(serve(route, pageFolder), () => letGo(route.abort())));
    await context.exposeBinding(BINDING, ({ page, frame }, operation: string, args: unknown[]) => {
      if (frame !== page.mainFrame() || !isControlPage(frame.url())) throw new Error('This page may not call Taloven.');
      if (operation === STATUS_CHANGE) return statusChangeSince(args[0]);
      return operation === NEXT_EVENTS ? events.next(args[0]) : call(operation, args);
    });
    await context.addInitScript(installCommandObject, {
      name: COMMAND_OBJECT_NAME,
      binding: BINDING,
      origin: ORIGIN,
      operations: COMMAND_OPERATIONS,
      subscriptions: COMMAND_EVENTS,
      nextEvents: NEXT_EVENTS,
      statusChange: STATUS_CHANGE,
    });
    await context.exposeBinding(OWNER_ACTS, () => letGo(comeBackFromGame.run()));
    await context.addInitScript(tellActs, OWNER_ACTS);
  }

  async function call(operation: string, args: unknown[]): Promise<string | undefined> {
    if (!isOperation(operation)) throw new Error(`There is no operation "${operation}".`);
    const answer = await Reflect.apply(commands[operation], undefined, args);
    if (STARTS.includes(operation)) letGo(comeBackToFront());
    return JSON.stringify(answer);
  }

  async function statusChangeSince(known: unknown): Promise<string> {
    return JSON.stringify(relayStatus(await commands.getBotStatus(), known));
  }

  /** The game's window has opened in front of this one. It stays there only where its owner has to act in the game. */
  async function comeBackToFront(): Promise<void> {
    const { bot } = await commands.getBotStatus();
    const { state } = await commands.getSessionSetupState();
    if (bot.state !== 'auth-failed' || state === 'world-selection-required') await page.bringToFront();
  }

  /** The window shows the control page and nothing else, wherever a link or a dropped file may lead. */
  function keepTo(page: Page): void {
    context.on('page', (other) => letGo(other.close()));
    page.on('framenavigated', (frame) => {
      if (frame === page.mainFrame() && !isControlPage(frame.url())) letGo(showControlPage(browser));
    });
  }
}

/** Leaves nothing to go back to: the mouse's back button would throw away all that is typed in the page. */
async function showControlPage({ page, devTools }: OpenBrowser): Promise<void> {
  await page.goto(CONTROL_PAGE);
  await devTools.send('Page.resetNavigationHistory');
}

async function serve(route: Route, folder: string): Promise<void> {
  const { origin, pathname } = new URL(route.request().url());
  const path = join(folder, pathname);
  if (origin !== ORIGIN) await route.abort('aborted');
  else if (statSync(path, { throwIfNoEntry: false })?.isFile()) await route.fulfill({ path });
  else await route.fulfill({ status: 404 });
}

function isControlPage(url: string): boolean {
  return URL.canParse(url) && new URL(url).origin === ORIGIN;
}

function isOperation(name: string): name is keyof typeof COMMAND_OPERATIONS {
  return Object.hasOwn(COMMAND_OPERATIONS, name);
}
