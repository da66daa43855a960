import type { BrowserContext, Page } from 'playwright-core';
import { followClock, keepClock } from './clock.page.ts';
import type { HandReport } from './ledger.ts';
import type { OpenCover } from './pages/frame/cover.ts';
import { SESSION_COOKIE } from './pages/gate/gate.ts';
import type { Request } from './server.ts';
import { withFilesInside } from './staticFiles.ts';
import type { StatePatch } from './switches.ts';
import type { Answer } from './visit.ts';
import { closeNews, showCover, watchHand } from './watch.page.ts';

export type BrowserSide = {
  domain: string;
  answer(request: Request): Answer;
  /** Somebody pressed, typed or turned the wheel on a page. */
  onHand(report: HandReport): void;
  /** The cover that lies over every page now, if any. */
  cover(): OpenCover | null;
  /** All the time that was skipped so far. */
  skippedMs(): number;
  /** Answers come, and the pages' own timers run, so many times quicker. */
  pagePace: number;
};

/** Brings the pages that are open up to date. */
export type OpenPages = {
  showSwitched(patch: StatePatch): void;
  showTime(): Promise<void>;
};

const BINDING = 'tellPracticeWorld';
const PAGE_DELAY_MS = { least: 30, most: 70 };

/**
 * Serves the world to every page of a browser context and refuses whatever else they ask for: nothing leaves the
 * machine.
 */
export async function serveTo(context: BrowserContext, world: BrowserSide): Promise<OpenPages> {
  const isOurs = (url: string) => new URL(url).hostname.endsWith(`.${world.domain}`);
  const redirected = new Set<string>();

  const answerTo = async (request: Request): Promise<Answer> => {
    const cookies = await context.cookies(request.url);
    const session = cookies.find(({ name }) => name === SESSION_COOKIE)?.value;
    if (request.isDocument) await pause(between(PAGE_DELAY_MS) / world.pagePace);
    const answer = world.answer({ ...request, session });
    const skipped = { 'server-timing': `skipped;dur=${world.skippedMs()}` };
    if (answer.delayMs) await pause(answer.delayMs / world.pagePace);
    if (answer.headers.location) redirected.add(new URL(answer.headers.location, request.url).href);
    const body = world.pagePace > 1 && typeof answer.body === 'string' ? withFilesInside(answer.body) : answer.body;
    return { ...answer, body, headers: { ...answer.headers, ...skipped } };
  };

  await context.exposeBinding(BINDING, (_source, report: HandReport) => world.onHand(report));
  await context.addInitScript(watchHand, BINDING);
  await context.addInitScript(keepClock, world.pagePace);
  await context.route('**/*', (route) => {
    const request = route.request();
    const answered = async () => {
      const method = request.method();
      const url = request.url();
      const body = request.postData();
      const answer = await answerTo({ method, url, body, isDocument: request.isNavigationRequest() });
      await route.fulfill({ status: answer.status, headers: answer.headers, body: answer.body });
    };
    return (isOurs(request.url()) ? answered() : route.abort()).catch(pageIsGone);
  });
  await followRedirects(context, world.domain, redirected, answerTo);

  const bringCover = (page: Page) => page.evaluate(showCover, world.cover()).catch(pageIsGone);
  const bringTime = (page: Page) => page.evaluate(followClock, world.skippedMs()).catch(pageIsGone);
  const watch = (page: Page) =>
    page.on('domcontentloaded', bringCover).on('domcontentloaded', () => world.skippedMs() > 0 && bringTime(page));
  context.pages().forEach(watch);
  context.on('page', watch);
  return {
    showSwitched({ frame }) {
      for (const page of context.pages()) {
        bringCover(page);
        if (frame?.dialog === 'none') page.evaluate(closeNews).catch(pageIsGone);
      }
    },
    async showTime() {
      await Promise.all(context.pages().map(bringTime));
    },
  };
}

/** Routes never see the request that follows a redirect; it passes them on its way out, and is caught here. */
async function followRedirects(
  context: BrowserContext,
  domain: string,
  redirected: Set<string>,
  answerTo: (request: Request) => Promise<Answer>,
): Promise<void> {
  const session = await context.browser()?.newBrowserCDPSession();
  if (!session) throw new Error('The practice world needs a Chromium it can follow redirects in');

  session.on('Fetch.requestPaused', ({ requestId, request: { method, url }, resourceType }) => {
    const answered = async () => {
      const { status, headers, body } = await answerTo({ method, url, isDocument: resourceType === 'Document' });
      await session.send('Fetch.fulfillRequest', {
        requestId,
        responseCode: status,
        responseHeaders: Object.entries(headers).map(([name, value]) => ({ name, value })),
        body: Buffer.from(body).toString('base64'),
      });
    };
    const passed = () => session.send('Fetch.continueRequest', { requestId });
    (redirected.delete(url) ? answered() : passed()).catch(pageIsGone);
  });
  await session.send('Fetch.enable', { patterns: [{ urlPattern: `https://*.${domain}/*` }] });
  context.on('close', () => session.detach().catch(pageIsGone));
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
const between = ({ least, most }: typeof PAGE_DELAY_MS) => least + Math.random() * (most - least);

/** A page may close or move on while its answer is under way: nobody waits for it then. */
const pageIsGone = (): void => {};
