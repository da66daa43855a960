/*
 * Serves made-up game pages to a real browser tab and checks how the page-safety functions name
 * what lies on top, which dialogs they close and which they leave alone. A test hands its markup
 * to `open`, which puts it into `body`; the route answers every request with that text, and the
 * functions then judge the live layout. Navigations and input events inside the page feed one
 * counter, so a test can prove that nothing was touched. Tab, markup, counter and installed guard
 * are shared, so the tests have to run one after another.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { recoverFromBlockingDialogOverlay } from '../src/modules/pageSafety/blockingDialog.ts';
import { dismissDialog } from '../src/modules/pageSafety/dismissDialog.ts';
import { isUnidentifiedOverlayShown } from '../src/modules/pageSafety/gameDialogs.ts';
import { installPageCoverGuard } from '../src/modules/pageSafety/installedGuard.ts';
import { checkPage } from '../src/modules/pageSafety/pageCheck.ts';
import { createPageCoverGuard } from '../src/modules/pageSafety/pageCoverGuard.ts';
import { UNWATCHED } from '../src/modules/pageSafety/unwatched.fixture.ts';
import { asGamePage } from '../src/utils/gamePage.ts';
import { setHumanPace } from '../src/utils/pace.ts';
import { launchBrowser } from './browser.fixture.ts';

/**
 * The layout is part of the tests. The body is taller than the 720 px window so that it can
 * scroll, and the navigation is positioned absolutely, so it scrolls away with the page. Overlay
 * and cover are fixed, so they stay in view, with the cover stacked above the overlay.
 */
const STYLE = `<style>
  body { margin: 0; height: 3000px }
  #navigation { position: absolute; left: 430px; top: 14px }
  #navigation a { display: inline-block; width: 64px; height: 64px; border-radius: 50% }
  .dialogOverlay { display: none }
  .dialogOverlay.dialogVisible { display: block; position: fixed; inset: 0; z-index: 1000 }
  .dialogWrapper { position: absolute; left: 340px; top: 180px; width: 600px; height: 200px }
  .dialogCancelButton { position: absolute; right: 8px; top: 8px; width: 24px; height: 24px }
  #verificationCover { position: fixed; inset: 0; z-index: 2147483000 }
</style>`;
const HEADER = `<div id="navigation"><a href="#1"><i>Fields</i></a><a href="#2">Village</a></div>`;
const CONTENT = `<div style="padding: 300px 0 1500px"><a href="#3">Farm list</a></div><button>Send</button>`;
const LOGIN = `<form><input name="name"><input name="password" type="password"><button>Login</button></form>`;
const COVER = `<div id="verificationCover"><p>Please confirm that you are human.</p><button>Confirm</button></div>`;
const TILE = `<div id="tileDetails">A tile</div>`;
const EXCHANGE = `<div id="build" class="exchangeResources">Exchange</div>`;
const NEWS = `<div class="newsDialog">News <button>Cancel</button></div>`;
/**
 * Removing the overlay is what makes a press provable. Returning false keeps the link from
 * following its "#", which would count as a navigation.
 */
const CLOSES = `this.closest('.dialogOverlay').remove(); return false`;

/**
 * An empty `state` drops the class that displays the overlay, so the dialog is in the document but
 * not visible. `onCancel` decides whether a press on the cancel button has an effect.
 */
const dialog = (content: string, onCancel = CLOSES, state = 'dialogVisible') =>
  `<div class="dialogOverlay ${state}"><div class="dialogWrapper"><div class="dialog">
    <a class="dialogCancelButton" href="#" onclick="${onCancel}"></a>${content}</div></div></div>`;

let browser: Browser;
let page: Page;
/**
 * Read by the route when a request arrives, not when a test begins. Changing it after `open`
 * therefore leaves the shown page alone and decides what a reload will bring.
 */
let body = '';
/** What a hand did on the page, and loads. */
let touches = 0;

// Route, exposed function and init script have to be in place before the first navigation. The
// init script runs again in each new document, so the listeners survive reloads.
beforeAll(async () => {
  browser = await launchBrowser();
  page = await browser.newPage({ viewport: { width: 1280, height: 720 } });
  await page.route('**/*', (route) => route.fulfill({ contentType: 'text/html', body }));
  const noteTouch = () => {
    touches += 1;
  };
  page.on('framenavigated', noteTouch);
  await page.exposeFunction('noteTouch', noteTouch);
  await page.addInitScript(() => {
    for (const type of ['pointermove', 'pointerdown', 'wheel', 'keydown']) {
      // Listening on the window in the capture phase sees an event before the page's own elements
      // do, so a handler that stops it further down can't hide a touch.
      window.addEventListener(type, () => Reflect.get(window, 'noteTouch')(), { capture: true, passive: true });
    }
  });
  setHumanPace(20);
});

afterAll(async () => {
  setHumanPace(1);
  await browser.close();
});

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
});

// The guard is installed for the whole module, so one left behind would also watch the next test's
// page.
afterEach(() => {
  installPageCoverGuard(null);
  vi.restoreAllMocks();
});

async function open(content: string, address = '/dorf1.php') {
  body = `<!DOCTYPE html><html><head>${STYLE}</head><body>${content}</body></html>`;
  await page.goto(`https://ts1.example.com${address}`);
  // The navigation above has itself been counted, so the count starts again here.
  touches = 0;
  return asGamePage(page);
}

test.each([
  { shows: 'a game page', content: HEADER + CONTENT, finding: 'header-free' },
  { shows: 'a hidden dialog', content: HEADER + dialog(NEWS, '', ''), finding: 'header-free' },
  { shows: 'the cover', content: HEADER + CONTENT + COVER, finding: 'foreign-element' },
  { shows: 'the cover over a tile', content: HEADER + dialog(TILE) + COVER, finding: 'foreign-element' },
  { shows: 'the cover over a login form', content: LOGIN + COVER, finding: 'foreign-element' },
  { shows: 'a map tile', content: HEADER + dialog(TILE), finding: 'identified-dialog' },
  { shows: 'the merchant exchange', content: HEADER + dialog(EXCHANGE), finding: 'identified-dialog' },
  { shows: 'an unknown dialog', content: HEADER + dialog(NEWS), finding: 'unidentified-dialog' },
  {
    shows: 'an unknown dialog over a tile',
    content: HEADER + dialog(TILE) + dialog(NEWS),
    finding: 'unidentified-dialog',
  },
  { shows: 'a login form', content: LOGIN, finding: 'no-header' },
  { shows: 'an empty page', content: '', finding: 'no-header' },
  {
    shows: 'a lobby in a frame of its own',
    content: `<main style="position:fixed;inset:0">${LOGIN}</main>`,
    finding: 'no-header',
  },
])('finds "$finding" on a page that shows $shows, scrolled or not', async ({ content, finding }) => {
  const game = await open(content);
  expect(await checkPage(game)).toMatchObject({ finding });
  // At 1,400 px the navigation, which ends 78 px from the top, is far out of view. The finding
  // must not change with that.
  await page.evaluate(() => window.scrollTo(0, 1_400));
  expect(await checkPage(game)).toMatchObject({ finding });
  // Only an unknown dialog counts here: neither the cover nor a known dialog may be reported as
  // one.
  expect(await isUnidentifiedOverlayShown(game)).toBe(finding === 'unidentified-dialog');
});

const DEAF = 'return false';
/**
 * The cancel button is sought only inside the wrapper that holds the exchange, so another dialog's
 * button can't match.
 */
const exchange = {
  dialogSelector: '.dialogWrapper #build.exchangeResources',
  cancelSelector: '.dialogWrapper:has(#build.exchangeResources) .dialogCancelButton:visible',
  context: 'exchange',
};

// A press that leaves the dialog standing is "close-unproven", and a reload that brings it back is
// "reload-unproven". A tile is a known dialog elsewhere, but not the one these selectors name, so
// here it ends as "unidentified-dialog".
test.each([
  { content: '', allowReload: false, via: 'already-closed' },
  { content: dialog(EXCHANGE), allowReload: false, via: 'closed' },
  { content: dialog(EXCHANGE, DEAF), allowReload: false, via: 'close-unproven' },
  { content: dialog(EXCHANGE, DEAF), afterReload: '', allowReload: true, via: 'reloaded' },
  { content: dialog(EXCHANGE, DEAF), allowReload: true, via: 'reload-unproven' },
  { content: dialog(EXCHANGE).replace('dialogCancelButton', ''), allowReload: false, via: 'no-close-button' },
  { content: dialog(TILE), allowReload: true, via: 'unidentified-dialog' },
  { content: dialog(NEWS), allowReload: true, via: 'unidentified-dialog' },
  { content: dialog(EXCHANGE) + COVER, allowReload: true, via: 'page-covered' },
])('ends as $via', async ({ content, afterReload, allowReload, via }) => {
  const game = await open(HEADER + content);
  const guard = createPageCoverGuard({ ...UNWATCHED, getPage: () => game });
  installPageCoverGuard(guard);
  // Set after `open`, so the dialog is on the first page and gone only from a reloaded one. The
  // check is for undefined because an empty string is a real case: a header with no dialog.
  if (afterReload !== undefined) body = HEADER + afterReload;

  const dismissed = ['already-closed', 'closed', 'reloaded'].includes(via);
  expect(await dismissDialog(game, { ...exchange, allowReload })).toEqual({ dismissed, via });
  if (via === 'unidentified-dialog' || via === 'page-covered') {
    await page.evaluate(() => 'whatever the page told before this answer has arrived');
    // Pointer moves and loads count too, so zero means that the page was not even reloaded,
    // although the case allows it.
    expect(touches).toBe(0);
    expect(guard.getPhase()).toBe('suspected');
  }
  guard.stop();
});

test('clears a known dialog out of the way although it raised a suspicion, and ends that', async () => {
  const game = await open(HEADER + dialog(TILE), '/karte.php');
  const guard = createPageCoverGuard({ ...UNWATCHED, getPage: () => game });
  installPageCoverGuard(guard);
  // The suspicion is raised before the recovery, which must still close the tile and bring the
  // guard back to "clear".
  guard.reportSuspect('header-point-check');
  const lines: string[] = [];
  const log = (line: string) => lines.push(line);

  expect(await recoverFromBlockingDialogOverlay(game, { context: 'header view=resource', log })).toEqual({
    dismissed: true,
    via: 'closed',
  });
  expect(lines).toEqual(['🧭 NAV | dialog overlay blocking header view=resource → closed → retry']);
  expect(guard.getPhase()).toBe('clear');

  // The same tab now shows a tile without a cancel button. The log grows by a second line, which
  // must say that no retry follows.
  await open(HEADER + dialog(TILE).replace('dialogCancelButton', ''), '/karte.php');
  await recoverFromBlockingDialogOverlay(game, { context: 'map', log });
  expect(lines[1]).toBe('🧭 NAV | dialog overlay blocking map → not dismissed (no-close-button) → no retry');
  guard.stop();
});
