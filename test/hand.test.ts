/*
 * Drives a real browser tab through the hand's clicking, scrolling, typing and dragging, and
 * judges each action by what the page itself recorded. One tab is shared by the tests and answers
 * every address with the same test page, which is loaded anew before each test, so layout changes
 * and recorded events do not carry over. A press counts as proven when mousedown, mouseup and
 * click arrive in that order on the expected element. Refusals are checked in two parts: the error
 * code or result that comes back, and the events that did or did not reach the page.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { createLogger } from '../src/logging/logger.ts';
import { errorCode } from '../src/utils/errors.ts';
import { asGamePage, type GamePage } from '../src/utils/gamePage.ts';
import { type ClickOptions, humanMouseClick } from '../src/utils/hand/click.ts';
import { isDeaf } from '../src/utils/hand/deafPage.ts';
import { createDebugCursorControl } from '../src/utils/hand/debugCursor.ts';
import { clickPointWithDispatchEvidence } from '../src/utils/hand/dispatchEvidence.ts';
import { humanMouseDrag } from '../src/utils/hand/drag.ts';
import { scrollOptionsForDistance } from '../src/utils/hand/farScroll.ts';
import { getMouseController } from '../src/utils/hand/mouseController.ts';
import { smoothScrollIntoSafeView } from '../src/utils/hand/scroll.ts';
import { clearAndType } from '../src/utils/hand/typing.ts';
import { wheelScrollWithin } from '../src/utils/hand/wheelScrollWithin.ts';
import { setHumanPace } from '../src/utils/pace.ts';
import { installPageInputGate } from '../src/utils/pageInputGate.ts';
import { launchBrowser } from './browser.fixture.ts';

/**
 * Each element sets one situation for the hand. The cover over "partly" is 130 px wide on a 160 px
 * button, so only x 430 to 460 can be hit, while "wholly" has no open point. "inside" sits 1200 px
 * down a 200 px high box that itself starts at 1500 px, so both the page and the box must scroll.
 * "flees" jumps between 900 and 500 px on each mousemove, whereas "dodges" settles at 900. The
 * capturing listeners on the window note an event before any handler on the element can stop it.
 */
const PAGE = `<!doctype html>
<style>
  body { margin: 0; height: 9000px; position: relative }
  body > * { position: absolute; left: 300px; width: 160px; height: 40px }
  .over { background: #ccc; z-index: 1 }
  #list { top: 1500px; height: 200px; overflow: auto }
  #list button { margin-top: 1200px }
</style>
<button id="header" style="top: 10px">Header</button>
<button id="plain" style="top: 250px">Plain</button>
<button id="partly" style="top: 320px">Partly covered</button><div class="over" style="top: 310px; width: 130px; height: 60px"></div>
<button id="wholly" style="top: 400px">Covered</button><div class="over" style="top: 390px; height: 60px"></div>
<button id="dodges" style="top: 250px; left: 600px">Moves once</button>
<button id="flees" style="top: 320px; left: 600px">Always moves</button>
<button id="vanishes" style="top: 400px; left: 600px">Vanishes</button>
<label id="label" for="box" style="top: 470px; background: #eee; z-index: 1">Label</label><input id="box" type="checkbox" style="top: 470px">
<div id="slot" style="top: 540px"><a id="link" style="display: block; height: 40px">Slot</a><i id="shape" style="position: absolute; inset: 0"></i></div>
<div id="list"><button id="inside">In a list</button><p style="height: 900px"></p></div>
<button id="far" style="top: 8000px">Far down</button>
<script>
  const seen = [];
  for (const type of ['mousedown', 'mouseup', 'click']) {
    addEventListener(type, (event) => seen.push([type, event.target.id, event.isTrusted].join(' ')), true);
  }
  const by = (id) => document.getElementById(id);
  by('dodges').addEventListener('mousemove', (event) => { event.currentTarget.style.left = '900px' });
  by('flees').addEventListener('mousemove', ({ currentTarget: it }) => { it.style.left = it.offsetLeft > 700 ? '500px' : '900px' });
  by('vanishes').addEventListener('mousemove', (event) => event.currentTarget.remove());
</script>`;

const NOT_ON_TARGET = 'HUMAN_MOUSE_POINT_NOT_ON_TARGET';

const ADDRESS = 'https://hand.test/';

let browser: Browser;
let tab: Page;
let page: GamePage;

// The route fulfils every request with PAGE, so nothing leaves the machine, and a link to
// /elsewhere ends on a fresh copy of the same page.
beforeAll(async () => {
  browser = await launchBrowser();
  tab = await browser.newPage({ viewport: { width: 1280, height: 720 } });
  await tab.route('**/*', (route) => route.fulfill({ contentType: 'text/html', body: PAGE }));
  page = asGamePage(tab);
  setHumanPace(50);
});
afterAll(() => browser.close());

beforeEach(() => tab.goto(ADDRESS));
// The gate outlives a page load, so it has to be taken out here, or the cover set up by one test
// would block the input of the next.
afterEach(() => installPageInputGate(null));

/**
 * The string is evaluated in the page's global scope, where the script's const "seen" is visible
 * although it is no property of window.
 */
const events = () => tab.evaluate<string[]>('seen');
const pressOn = (id: string) => [`mousedown ${id} true`, `mouseup ${id} true`, `click ${id} true`];
/**
 * Turns success into null and a failure into its code, so a test that expects a code also fails
 * when the operation goes through.
 */
const codeOf = (operation: Promise<unknown>) => operation.then(() => null, errorCode);

// "hit" names the element that receives the events and falls back to the id. It differs where
// something else lies on top of the target, as the label does over the box, and hitTestAccept then
// has to name what may be pressed instead.
test.each<{ id: string; options?: ClickOptions; hit?: string; why: string }>([
  { id: 'plain', why: 'in full view' },
  { id: 'header', why: 'at the top, where the page cannot scroll further' },
  { id: 'partly', why: 'mostly covered: on the open part' },
  { id: 'dodges', why: 'moved while the pointer came: followed' },
  { id: 'inside', why: 'hidden in a scrolling list out of view' },
  { id: 'box', hit: 'label', options: { hitTestAccept: 'label' }, why: 'a checkbox under its label' },
  { id: 'link', hit: 'shape', options: { hitTestAccept: '#slot' }, why: 'under the shape of the same slot' },
  {
    id: 'link',
    hit: 'shape',
    options: { hitTestAccept: { selector: 'i', within: '#slot' } },
    why: 'within one holder',
  },
  { id: 'far', options: { scrollOptions: { maxStepPx: 1_200, maxAttempts: 10 } }, why: 'far down the page' },
  { id: 'far', options: { scrollOptions: { mayBeFar: true } }, why: 'far down, found out by the hand' },
])('presses $id ($why)', async ({ id, options, hit = id }) => {
  await humanMouseClick(page, page.locator(`#${id}`), options);
  // Only the first three events are compared, because pressing a label makes the browser send a
  // further click to its checkbox.
  expect((await events()).slice(0, 3)).toEqual(pressOn(hit));
  // Checked in every case: the box must be ticked through its label, and must stay unticked when
  // another element was the target.
  expect(await tab.locator('#box').isChecked()).toBe(id === 'box');
});

// The deadline rows differ in kind: 80 ms runs out while waiting for an element that does not
// exist, 150 ms while travelling to one at 8000 px, and 1.5 is refused as a value.
test.each<{ id: string; options?: ClickOptions; code: string | null; why: string }>([
  { id: 'wholly', code: NOT_ON_TARGET, why: 'something lies over it' },
  { id: 'box', code: NOT_ON_TARGET, why: 'its label was not accepted' },
  { id: 'link', options: { hitTestAccept: '#list' }, code: NOT_ON_TARGET, why: 'the accepted element is another one' },
  { id: 'flees', code: NOT_ON_TARGET, why: 'it never keeps still' },
  { id: 'vanishes', code: NOT_ON_TARGET, why: 'it went away under the pointer' },
  { id: 'missing', options: { deadlineMs: 80 }, code: 'HUMAN_MOUSE_DEADLINE_EXCEEDED', why: 'the time ran out' },
  { id: 'far', options: { deadlineMs: 150 }, code: 'HUMAN_MOUSE_DEADLINE_EXCEEDED', why: 'too far for the time' },
  { id: 'plain', options: { deadlineMs: 1.5 }, code: 'HUMAN_MOUSE_DEADLINE_INVALID', why: 'no such deadline' },
])('presses nothing instead of $id: $why', async ({ id, options, code }) => {
  expect(await codeOf(humanMouseClick(page, page.locator(`#${id}`), options))).toBe(code);
  // An error code alone would not show that the button stayed up, so the page must not have seen
  // even a mousedown.
  expect(await events()).toEqual([]);
});

// A page is deaf when a pressed link should have led to another address and nothing came of it.
// The "#" row sets the limit: that link leads to no other page, so a cancelled click there proves
// nothing.
test.each([
  { address: '/elsewhere', isHeard: true, deaf: false },
  { address: '/elsewhere', isHeard: false, deaf: true },
  { address: '#', isHeard: false, deaf: false },
])(
  'after a press on a link to $address the page is deaf: $deaf (heard: $isHeard)',
  async ({ address, isHeard, deaf }) => {
    // The shape covers the link and has to go before the link can be hit itself. A handler that
    // returns false cancels the navigation, which is how an unheard press is played.
    await tab.evaluate(`{
    by('shape').remove();
    by('link').href = '${address}';
    by('link').onclick = () => ${isHeard};
  }`);
    await humanMouseClick(page, page.locator('#link'));
    // The navigation has to finish first, otherwise the goto below could cut it off.
    if (isHeard) await tab.waitForURL(`**${address}`);
    await expect.poll(() => isDeaf(page)).toBe(deaf);
    // Loading a page again must clear the mark, even for the row that was deaf a moment ago.
    await tab.goto(ADDRESS);
    expect(isDeaf(page)).toBe(false);
  },
);

test('waits for the answer of a busy page before it presses', async () => {
  // The first mousemove arms a delay, and the next elementFromPoint call then blocks the page for
  // 2.5 seconds. busyMs is set back before the loop, so just that one call is slow. The hand must
  // wait for the late answer instead of taking silence for a miss.
  await tab.evaluate(`{
    const find = document.elementFromPoint.bind(document);
    let busyMs = 0;
    addEventListener('mousemove', () => { busyMs = 2_500 }, { once: true });
    document.elementFromPoint = (x, y) => {
      const endsAt = performance.now() + busyMs;
      busyMs = 0;
      while (performance.now() < endsAt);
      return find(x, y);
    };
  }`);
  await humanMouseClick(page, page.locator('#plain'));
  expect(await events()).toEqual(pressOn('plain'));
});

test('touches nothing while the page is covered, also when the cover comes on the way', async () => {
  let asked = 0;
  // The first three questions are answered with "free" and all later ones with "covered", so the
  // click starts and is stopped on its way. The counter is not reset, so the scroll and the bare
  // click that follow are refused at their first question.
  installPageInputGate({ isBlocked: () => ++asked > 3 });
  expect(await codeOf(humanMouseClick(page, page.locator('#plain')))).toBe('page-covered');
  expect(await codeOf(smoothScrollIntoSafeView(page, page.locator('#far')))).toBe('page-covered');
  // The verifier agrees to everything, which shows that the gate decides before it and that the
  // pointer does not even move.
  const evidence = await clickPointWithDispatchEvidence(page, { x: 350, y: 270 }, { verifyBeforePress: () => true });
  expect(evidence).toMatchObject({ moved: false, errorPhase: 'page-covered' });
  expect(await events()).toEqual([]);
});

test('looks for a cover before it presses where no target is proven', async () => {
  let isNoticed = false;
  // The cover becomes known only once somebody calls checkPage. A result of "page-covered"
  // therefore proves that the operation looked at the page itself and did not rely on the last
  // known state.
  const checkPage = async () => {
    isNoticed = true;
  };
  installPageInputGate({ isBlocked: () => isNoticed, checkPage });
  const drag = await humanMouseDrag(page, { x: 100, y: 600 }, { x: 250, y: 500 });
  // The pointer has already travelled to the start, hence moved is true, but the look comes before
  // the button goes down.
  expect(drag).toMatchObject({ moved: true, downAttempted: false, errorPhase: 'page-covered' });
  // The look made by the drag has set the flag. Without this reset the next operation would be
  // blocked at once and would prove nothing about its own look.
  isNoticed = false;
  expect(await codeOf(getMouseController(page).pressAndRelease())).toBe('page-covered');
  isNoticed = false;
  expect(await codeOf(clearAndType(page, '4', { site: 'typing' }))).toBe('page-covered');
  expect(await events()).toEqual([]);
});

test('scrolls with the wheel until the target stands in the safe zone', async () => {
  const target = page.locator('#far');
  // The target lies at 8000 px in a window 720 px high, so the scroll options are derived from
  // that distance.
  const options = scrollOptionsForDistance(await target.boundingBox(), page.viewportSize());
  const result = await smoothScrollIntoSafeView(page, target, options);
  expect(result).toMatchObject({ success: true, reason: 'moved-into-safe-zone', scrolled: true, stable: true });
  // A missing box becomes 0 and fails the lower bound below.
  const top = result.afterBox?.y ?? 0;
  expect(top).toBeGreaterThanOrEqual(118.5);
  // With a target 40 px high, a top of 561.5 puts its lower edge at 601.5, which leaves 118.5 px
  // to the bottom of the window, the same margin as at the top.
  expect(top).toBeLessThanOrEqual(561.5);
  expect(await smoothScrollIntoSafeView(page, target)).toMatchObject({
    reason: 'already-in-safe-zone',
    scrolled: false,
  });
  expect(await smoothScrollIntoSafeView(page, page.locator('#missing'))).toMatchObject({ reason: 'no-bounding-box' });
});

test('turns the wheel beside a map that takes it, in the column of the target', async () => {
  // The pointer is parked at x 300 to 460 first, so the map that is added afterwards from x 200 to
  // 1100 lies right under it.
  await getMouseController(page).moveToLocator(page.locator('#plain'));
  // The target moves to x 1110 to 1270, a strip to the right of the map and still inside the 1280
  // px window. touch-action: none is the mark of an element that handles gestures itself.
  await tab.evaluate(`{
    const [map, entry] = [document.createElement('div'), by('far')];
    map.style.cssText = 'position: fixed; left: 200px; top: 0; width: 900px; height: 720px; touch-action: none';
    document.body.append(map);
    entry.style.left = '1110px';
  }`);
  await humanMouseClick(page, page.locator('#far'), { scrollOptions: { mayBeFar: true } });
  expect(await events()).toEqual(pressOn('far'));
});

// The bar covers y 470 to 720 with no gap and 454 to 704 with 16 px. The slot at 540 to 580 is
// under it both times, although a top of 540 would pass as safe on a page without a bar, so
// position alone must not decide.
test.each([0, 16])('scrolls a target out from under a bar that stays %i px off the edge', async (gap) => {
  await tab.evaluate(`{
    const banner = document.createElement('div');
    banner.style.cssText = 'position: fixed; inset: auto 0 ${gap}px; width: auto; height: 250px; z-index: 2';
    document.body.append(banner);
  }`);
  await humanMouseClick(page, page.locator('#link'), { hitTestAccept: '#slot' });
  expect(await events()).toEqual(pressOn('shape'));
});

test('says when the wheel moves nothing', async () => {
  // passive: false is needed because browsers treat wheel listeners on the window as passive by
  // default and would ignore preventDefault.
  await tab.evaluate("addEventListener('wheel', (event) => event.preventDefault(), { passive: false })");
  const result = await smoothScrollIntoSafeView(page, page.locator('#far'));
  // One gesture without effect is enough to give up; the hand does not keep turning the wheel.
  expect(result).toMatchObject({ success: false, reason: 'wheel-no-progress', wheel: { gestures: 1 } });
});

test('turns the wheel within a scrolling box', async () => {
  const readScrollTop = () => tab.evaluate<number>('by("list").scrollTop');
  const list = page.locator('#list');
  const down = await wheelScrollWithin(page, list, { direction: 'down', readScrollTop });
  expect(down).toMatchObject({ scrolled: true, before: 0 });
  expect(down.after).toBeGreaterThan(0);
  // Back at the top there is nowhere to go upwards, so the same call must report that nothing
  // moved.
  await tab.evaluate('by("list").scrollTop = 0');
  expect(await wheelScrollWithin(page, list, { direction: 'up', readScrollTop })).toMatchObject({
    scrolled: false,
    reason: 'wheel-no-progress',
  });
});

test('the controller presses where it moved to, and only while the target is still there', async () => {
  const mouse = getMouseController(page);
  // The controller belongs to the page: a second request gives the same object, so the position
  // and target it remembers are shared by its callers.
  expect(getMouseController(page)).toBe(mouse);
  const handle = await page.$('#plain');
  if (!handle) throw new Error('no button');

  await mouse.moveToLocator(handle);
  await mouse.pressAndRelease();
  expect(await events()).toEqual(pressOn('plain'));

  // The button drops from 250 to 600 px while the pointer stays where it was. The press must check
  // the remembered target again instead of trusting the earlier move.
  await tab.evaluate("by('plain').style.top = '600px'");
  expect(await codeOf(mouse.pressAndRelease())).toBe(NOT_ON_TARGET);

  const away = await mouse.moveAwayFrom(handle);
  expect(away.success).toBe(true);
  if (away.success) {
    // The resting point must have no control under it, neither directly nor as an ancestor of what
    // is hit there.
    const under = `document.elementFromPoint(${away.point.x}, ${away.point.y}).closest('button, label, input')`;
    expect(await tab.evaluate(under)).toBeNull();
  }
  expect(await mouse.moveAwayFrom(page.locator('#missing'))).toMatchObject({ reason: 'missing-box-or-viewport' });
  // Still the three events of the first press: the refused press and both moves away added none.
  expect(await events()).toHaveLength(3);
});

test('a click at a bare point is pressed only when it is verified', async () => {
  // This point lies inside the plain button, which spans x 300 to 460 and y 250 to 290.
  const at = { x: 350, y: 270 };
  // The pointer does move before the verifier is asked; its refusal holds back only the press. The
  // verifier may answer with an object or a plain boolean, at once or through a promise.
  expect(
    await clickPointWithDispatchEvidence(page, at, { verifyBeforePress: () => ({ ok: false, reason: 'off' }) }),
  ).toEqual({
    moved: true,
    dispatchAttempted: false,
    dispatchConfirmed: false,
    errorPhase: 'pre-press-verify',
    preVerify: { ok: false, reason: 'off' },
  });
  expect(await events()).toEqual([]);
  expect(await clickPointWithDispatchEvidence(page, at, { verifyBeforePress: async () => true })).toMatchObject({
    dispatchConfirmed: true,
    errorPhase: null,
  });
  expect(await events()).toEqual(pressOn('plain'));
});

test('a drag holds the button on its way and lets it go, also when it is stopped', async () => {
  // event.buttons is 1 while only the left button is down, so the sum counts the moves made with
  // it held, and moves before the press add nothing.
  await tab.evaluate("held = 0; addEventListener('mousemove', (event) => { held += event.buttons })");
  // The whole way runs left of x 300, where the page has no elements that could react.
  const from = { x: 100, y: 600 };
  const to = { x: 250, y: 500 };
  expect(await humanMouseDrag(page, from, to)).toEqual({
    moved: true,
    downAttempted: true,
    downDispatched: true,
    upDispatched: true,
    errorPhase: null,
    end: to,
  });
  expect(await tab.evaluate<number>('held')).toBeGreaterThanOrEqual(10);

  const stop = new AbortController();
  // Lets the page itself abort the drag at the first move with the button held, so the stop surely
  // falls in the middle.
  await tab.exposeFunction('stop', () => stop.abort());
  await tab.evaluate("addEventListener('mousemove', (event) => event.buttons && stop())");
  const stopped = await humanMouseDrag(page, from, to, { signal: stop.signal });
  // An abort must still release the button, or it would stay pressed for whatever comes next.
  expect(stopped).toMatchObject({ errorPhase: 'aborted', upDispatched: true });
  // Clicks are left out; what matters is that every mousedown is followed by its mouseup.
  expect((await events()).filter((event) => event.startsWith('mouse')).map((event) => event.split(' ')[0])).toEqual([
    'mousedown',
    'mouseup',
    'mousedown',
    'mouseup',
  ]);
});

test('a dot marks the pointer in development builds, also on the next page', async () => {
  const config = { debugCursor: false };
  const deps = { config, getPage: () => page, log: createLogger('TEST', '') };
  const control = createDebugCursorControl({ ...deps, isPackaged: false });
  const dot = tab.locator('#talovenDebugCursor');

  expect(await control.setEnabled(true)).toEqual({ success: true, available: true, enabled: true });
  // A new document loses everything drawn into the old one, so the dot has to be put there again
  // without another call.
  await tab.goto(ADDRESS);
  await dot.waitFor();
  await humanMouseClick(page, page.locator('#plain'));
  // The dot sits at the pointer, yet the button beneath must receive the press.
  expect(await events()).toEqual(pressOn('plain'));

  // A value that is not a boolean is refused, not read as true.
  expect(await control.setEnabled('no')).toMatchObject({ success: false, reason: 'debug-cursor-invalid-value' });
  expect(await control.setEnabled(false)).toEqual({ success: true, available: true, enabled: false });
  expect(await dot.count()).toBe(0);

  const packaged = createDebugCursorControl({ ...deps, isPackaged: true });
  expect(await packaged.setEnabled(true)).toEqual({
    success: false,
    reason: 'debug-cursor-unavailable-in-packaged-build',
    available: false,
    enabled: false,
  });
});
