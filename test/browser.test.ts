/*
 * Starts real browsers on a temporary profile folder and checks how the runtime starts, stops,
 * uses a proxy and reports a browser that ended by itself. `browserWith` builds each runtime and
 * notes it in `started`, so that the cleanup after a test stops it before the folder goes. That
 * folder also appears in the command lines of the browser processes, which is how `processes`
 * finds leftovers and `send` finds its target. Start failures are compared by error code, mostly
 * through `failure`.
 */
import { once } from 'node:events';
import { chmodSync, existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { BrowserContext } from 'playwright-core';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type BrowserRuntimeDeps, createBrowserRuntime } from '../src/application/browser/createBrowserRuntime.ts';
import { giveUpUnansweredPages } from '../src/application/browser/unansweredPages.ts';
import { withPageLock } from '../src/core/pageLock.ts';
import { errorCode } from '../src/utils/errors.ts';
import { wait } from '../src/utils/wait.ts';

/**
 * Without this file system `processes` returns an empty list, so checks for leftovers pass at once
 * and the tests that need signals are skipped.
 */
const LISTS_PROCESSES = existsSync('/proc/self/cmdline');

let folder: string;
let started: ReturnType<typeof createBrowserRuntime>[];

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'taloven-browser-'));
  started = [];
});
// Browsers stop first because they work in the folder that is removed next. The real timers come
// back here, so a test that fails halfway doesn't leave faked ones to the next.
afterEach(async () => {
  for (const browser of started) await browser.stop();
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  vi.useRealTimers();
});

/**
 * `deps` is spread last, so a test replaces just what it names. Runtimes of one test share the
 * same profile folder, which the check for a profile in use relies on.
 */
function browserWith(deps: Partial<BrowserRuntimeDeps> = {}) {
  const browser = createBrowserRuntime({
    executablePath: process.env.TALOVEN_BROWSER ?? '/usr/bin/chromium',
    headless: true,
    profilesFolder: () => folder,
    decideProxy: async () => ({ ok: true, proxy: null }),
    trackNavigation: () => {},
    ...deps,
  });
  started.push(browser);
  return browser;
}

/** The processes that run on this test's profiles, where the system lists them as files. */
function processes(): number[] {
  if (!LISTS_PROCESSES) return [];
  // Names that aren't numbers, such as `cpuinfo`, become NaN and fail `pid > 0`, so only process
  // entries are read.
  return readdirSync('/proc')
    .map(Number)
    .filter((pid) => pid > 0 && commandLine(pid).includes(folder));
}

/**
 * A process can end between the listing and this read. The empty text then doesn't contain the
 * folder, and the process drops out of the list.
 */
function commandLine(pid: number): string {
  try {
    return readFileSync(`/proc/${pid}/cmdline`, 'utf8');
  } catch {
    return '';
  }
}

/** To the browser itself, which started before its helpers. */
function send(signal: NodeJS.Signals): void {
  // Takes the lowest process id as the oldest. It needs a running browser: with an empty list
  // `Math.min` gives Infinity, which is no process id.
  process.kill(Math.min(...processes()), signal);
}

/**
 * Success becomes 'none' and a rejection its code. Since the handler is attached at once, a start
 * that fails while the test is still waiting isn't reported as an unhandled rejection.
 */
const failure = (operation: Promise<unknown>) => operation.then(() => 'none', errorCode);

test('with a further tab in its window, the game page is drawn for whoever works on it', async () => {
  const sent: string[] = [];
  const browser = browserWith({
    async prepareContext(context) {
      const open = context.newCDPSession.bind(context);
      // Replaces the context's method so that sessions opened from here on note their commands and
      // still pass them on. The originals are bound because they are called detached from their
      // objects.
      context.newCDPSession = async (page) => {
        const devTools = await open(page);
        const send = devTools.send.bind(devTools);
        devTools.send = (command, ...rest) => {
          sent.push(command);
          return send(command, ...rest);
        };
        return devTools;
      };
    },
  });
  await browser.start();
  await browser.getContext()?.newPage();
  // The drawing must have begun by the time the lock is held, and must have ended once the lock is
  // released, which is why the second check stands outside.
  await withPageLock(() => expect(sent).toContain('Page.startScreencast'));
  expect(sent).toContain('Page.stopScreencast');
});

test('plays on one page, keeps the session, and leaves no process behind', async () => {
  const browser = browserWith({
    prepareContext: (context) => context.route('**/*', (route) => route.fulfill({ body: 'the game' })),
  });
  expect([browser.isStarted(), browser.getTravianPage(), browser.getContext()]).toEqual([false, null, null]);

  const page = await browser.start();
  expect(browser.getTravianPage()).toBe(page);
  expect(page.viewportSize()).toEqual({ width: 1280, height: 720 });
  expect(await failure(browser.start())).toBe('browser-already-started');
  await page.goto('https://game.example/');
  expect(await page.evaluate(() => document.body.textContent)).toBe('the game');
  // `expires` counts in seconds, here a little under three hours ahead. A cookie with an expiry is
  // kept in the profile, so it can outlive the restart below.
  const session = { name: 'session', value: 'mine', url: page.url(), expires: Date.now() / 1_000 + 9_999 };
  await browser.getContext()?.addCookies([session]);

  await browser.stop();
  expect([browser.isStarted(), browser.getTravianPage()]).toEqual([false, null]);
  await expect.poll(processes).toEqual([]);

  await browser.start();
  expect(await browser.getContext()?.cookies()).toMatchObject([{ name: 'session', value: 'mine' }]);
});

type Stop = () => unknown;

// A row gives either a delay after which the test itself stops the browser, or dependencies that
// call `stop` from within a step of the start.
test.each<{ phase: string; afterMs?: number; deps?: (stop: Stop) => Partial<BrowserRuntimeDeps> }>([
  { phase: 'at once', afterMs: 0 },
  { phase: 'with the browser about to run', afterMs: 20 },
  { phase: 'with the browser running', afterMs: 300 },
  {
    phase: 'while the proxy is checked',
    deps: (stop) => ({
      decideProxy: (signal) => {
        // Deferred so that the abort listener is in place first. A stop called directly could fire
        // the signal before anyone listens, and the promise would never settle.
        setImmediate(stop);
        return new Promise((_, reject) => signal.addEventListener('abort', () => reject(signal.reason)));
      },
    }),
  },
  { phase: 'while its context is prepared', deps: (stop) => ({ prepareContext: async () => void stop() }) },
])('stops a start $phase', async ({ afterMs, deps }) => {
  // The callback may name `browser` before it is assigned, because it runs only once the start is
  // under way.
  const browser = browserWith(deps?.(() => browser.stop()));
  const outcome = failure(browser.start());
  // Compared with undefined because 0 is a real delay, that of the row 'at once'.
  if (afterMs !== undefined) {
    await wait(afterMs);
    await browser.stop();
  }
  expect(await outcome).toBe('browser-start-stopped');
  expect(browser.isStarted()).toBe(false);
  await expect.poll(processes).toEqual([]);
});

test.runIf(LISTS_PROCESSES)('stops a browser that hangs, while it starts and later', async () => {
  const stuck = join(folder, 'stuck');
  // Stands in for a browser that runs but never gets ready.
  writeFileSync(stuck, '#!/bin/sh\nsleep 1000\n');
  chmodSync(stuck, 0o755);
  const hanging = browserWith({ executablePath: stuck });
  const outcome = failure(hanging.start());
  await wait(300);
  await hanging.stop();
  expect(await outcome).toBe('browser-start-stopped');

  const browser = browserWith();
  await browser.start();
  // A process can't catch this signal. The frozen browser answers no request to close, so `stop`
  // must end it by other means.
  send('SIGSTOP');
  await browser.stop();
  await expect.poll(processes).toEqual([]);
});

test('names what keeps a browser from starting', async () => {
  expect(await failure(browserWith({ executablePath: join(folder, 'none') }).start())).toBe('browser-missing');
  await browserWith().start();
  // The browser started just above still holds the profile in the shared folder.
  expect(await failure(browserWith().start())).toBe('browser-profile-in-use');
  const refused = browserWith({ decideProxy: async () => ({ ok: false, code: 'proxy-unreachable' }) });
  await expect(refused.start()).rejects.toThrow(/^proxy-unreachable$/);
});

test('reaches the game only through its proxy, with the login', async () => {
  const proxy = createServer(({ url, headers }, answer) => {
    // The first request may come without the login; the 407 asks the browser for it.
    const isKnown = headers['proxy-authorization'] === `Basic ${Buffer.from('ann:s3cret').toString('base64')}`;
    answer.writeHead(isKnown ? 200 : 407, { 'Proxy-Authenticate': 'Basic realm="proxy"' }).end(`asked for ${url}`);
  });
  await once(proxy.listen(0, '127.0.0.1'), 'listening');
  const server = `http://127.0.0.1:${(proxy.address() as AddressInfo).port}`;
  const access = { server, username: 'ann', password: 's3cret' };

  const page = await browserWith({ decideProxy: async () => ({ ok: true, proxy: access }) }).start();
  await page.goto('http://game.example/');
  // For plain http a browser sends its proxy the full address, so this echo shows that the request
  // went there and that the host needn't exist.
  expect(await page.evaluate(() => document.body.textContent)).toBe('asked for http://game.example/');
  // Open connections are cut first, since the browser, still running, could otherwise keep the
  // server from closing.
  proxy.closeAllConnections();
  proxy.close();
});

test('a page that the server never sends holds nobody for good', async () => {
  // Answers only the start page; a request for `/never` stays open without a reply.
  const server = createServer(({ url }, answer) => void (url === '/' && answer.end('<a href="/never">Go</a>')));
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const browser = browserWith();
  const page = await browser.start();
  const [tab] = browser.getContext()?.pages() ?? [];
  await page.goto(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`);
  if (tab) giveUpUnansweredPages(tab, await tab.context().newCDPSession(tab), 500);

  // `noWaitAfter` keeps the click from waiting for the navigation it sets off, which gets no
  // answer.
  await tab?.click('a', { noWaitAfter: true });
  await wait(100);
  expect(await page.evaluate(() => document.body.textContent)).toBe('Go');
  expect(await page.locator('a').count()).toBe(1);
  server.closeAllConnections();
  server.close();
});

test.runIf(LISTS_PROCESSES).each([
  { how: 'killed', code: 'browser-gone', end: () => send('SIGKILL') },
  {
    how: 'left with a crashed page',
    code: 'browser-gone',
    end: (context: BrowserContext | null) =>
      void context
        ?.pages()[0]
        ?.goto('chrome://crash')
        .catch(() => {}),
  },
  {
    how: 'closed',
    code: 'browser-closed',
    end: (context: BrowserContext | null) => context?.pages()[0]?.close(),
  },
  { how: 'quit', code: 'browser-closed', end: () => send('SIGTERM') },
  {
    how: 'hung by a script of the page',
    code: 'browser-gone',
    end: async (context: BrowserContext | null) => {
      // The loop blocks the page, so this call can't return by itself; it settles when the browser
      // is ended, and its error is swallowed below.
      const hanging = context?.pages()[0]?.evaluate(() => {
        for (;;);
      });
      await wait(200);
      // The loop has had 200 ms to begin. Advancing the faked intervals by two minutes lets the
      // watch on the page notice without a real wait.
      vi.advanceTimersByTime(2 * 60_000);
      await hanging?.catch(() => {});
    },
  },
])('tells once that the browser was $how, and starts anew', async ({ code, end }) => {
  // Only intervals are faked, so other timers keep real time; `shouldAdvanceTime` lets the faked
  // ones run along with it.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'], shouldAdvanceTime: true });
  const browser = browserWith();
  const heard: unknown[] = [];
  const told = new Promise<void>((resolve) => {
    browser.onGone((gone) => {
      // Noted at the moment of the call: the runtime must already count as stopped when it tells.
      heard.push(errorCode(gone), browser.isStarted());
      resolve();
    });
  });
  await browser.start();
  await end(browser.getContext());
  await told;
  await expect.poll(processes).toEqual([]);

  await browser.start();
  await browser.stop();
  // Compared after a further start and an ordinary stop, so a second report, or one about the
  // wanted stop, would lengthen the list.
  expect(heard).toEqual([code, false]);
});
