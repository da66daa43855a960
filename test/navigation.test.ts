/*
 * Checks navigation against a practice world in a real browser: going between the village views,
 * opening resource fields and building slots, and pressing only what is proven to be the right
 * target. One browser, world and signed-in tab serve all tests, so each test opens its own
 * starting page and the hooks undo spies and routes. Pages of buildings are replaced by tiny
 * documents, while presses are read from the world's ledger. Many cases expect a refusal with a
 * certain code and no press at all.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { openBuildingSlot } from '../src/modules/navigation/buildingSlot.ts';
import { openCityBuildingSlot } from '../src/modules/navigation/citySlot.ts';
import { clickWithProvenEffect } from '../src/modules/navigation/provenClick.ts';
import { openResourceFieldSlot } from '../src/modules/navigation/resourceFieldSlot.ts';
import { createVillageViews } from '../src/modules/navigation/villageViews.ts';
import { recoverFromBlockingDialogOverlay } from '../src/modules/pageSafety/blockingDialog.ts';
import { hitsShowDialogOverlay } from '../src/modules/pageSafety/gameDialogs.ts';
import { asGamePage, type GamePage } from '../src/utils/gamePage.ts';
import { moveMouseToPoint } from '../src/utils/hand/pointer.ts';
import { setHumanPace } from '../src/utils/pace.ts';
import type { StatePatch } from '../world/switches.ts';
import { createPracticeWorld, type PracticeWorld } from '../world/world.ts';
import { launchBrowser } from './browser.fixture.ts';
import { openSignedIn } from './signedIn.fixture.ts';

const OAKFORD = '20001';
const STONEHILL = '20003';

let browser: Browser;
let world: PracticeWorld;
let tab: Page;
let page: GamePage;

/**
 * The cover check is stubbed to find nothing, so a cover has to be noticed by the click itself.
 * The mock records whether one was suspected.
 */
const reportPageCoverSuspect = vi.fn();
const { navigateToVillageView, clickVillageViewControl, resolveVillageViewControl } = createVillageViews({
  dialogs: { hitsShowDialogOverlay, recoverFromBlockingDialogOverlay },
  pageCover: { isPageCoverBlocking: () => false, reportPageCoverSuspect },
});

beforeAll(async () => {
  browser = await launchBrowser();
  // Slot 39 of Stonehill is emptied for the rally point test, which needs one village with that
  // building and one without.
  world = createPracticeWorld({ scenario: { villages: { [STONEHILL]: { buildings: { 39: null } } } } });
  tab = await openSignedIn(browser, world);
  page = asGamePage(tab);
  // The pace is set for the whole process and not for this tab, which is why it is put back to 1
  // at the end.
  setHumanPace(50);
});
afterAll(async () => {
  setHumanPace(1);
  await browser.close();
});
beforeEach(async () => {
  // Keeps the output quiet and records it as well: several tests read the navigation log from this
  // spy.
  vi.spyOn(console, 'log').mockImplementation(() => {});
  // The page shows the gid its address asks for: build.php?id=39&gid=16 gives gid16, and an
  // address without a gid gives gid0.
  await answerBuildPages(({ searchParams }) => buildPage(searchParams.get('gid') ?? 0));
});
afterEach(async () => {
  vi.restoreAllMocks();
  // Without this, a suspicion reported in one test would count in the next one that looks at the
  // number of calls.
  reportPageCoverSuspect.mockClear();
  await tab.unrouteAll();
});

/** Only what proves a building's page: the building and the active village. */
const buildPage = (gid: string | number, villageId = OAKFORD) =>
  `<div class="villageList"><p class="listEntry village active" data-did="${villageId}"></p></div><i id="build" class="gid${gid}"></i>`;

/** Puts documents of our own in the place of every building's page. */
async function answerBuildPages(write: (address: URL) => string) {
  // Playwright asks the route added last first, so a test can call this again and replace the
  // answers set before it.
  await tab.route('**/build.php?*', (route) =>
    route.fulfill({ contentType: 'text/html', body: write(new URL(route.request().url())) }),
  );
}

/** Opens a view of a village in the given states; what was pressed before doesn't count. */
async function open(view: string, { village = OAKFORD, states = {} }: { village?: string; states?: StatePatch } = {}) {
  // Set before the page is loaded, so that the states shape the page the test starts from.
  world.switches.set(states, { pages: 1 });
  await tab.goto(`${world.worldUrl}/${view}.php?newdid=${village}`);
  // The ledger runs on through all tests. Its length is noted here and cut off later, and presses
  // is a function so that it reads the ledger at the time it is called.
  const before = world.ledger.of('press').length;
  return { presses: () => world.ledger.of('press').slice(before) };
}

test('goes to and fro between the village views by the header alone', async () => {
  const { presses } = await open('dorf1');
  const there = await navigateToVillageView(page, 'building', { expectedVillageId: Number(OAKFORD) });
  expect(there).toEqual({ ok: true, clicked: true, url: `${world.worldUrl}/dorf2.php` });
  expect(await navigateToVillageView(page, 'building')).toMatchObject({ ok: true, clicked: false });
  // The village is judged on the page that was reached, so this refusal comes after a press. That
  // is why the ledger below also holds the press on the resource button.
  expect(await navigateToVillageView(page, 'resource', { expectedVillageId: STONEHILL })).toEqual({
    ok: false,
    code: 'navigation-village-identity-mismatch',
    details: { view: 'resource', expectedVillageId: STONEHILL, observedVillageId: OAKFORD },
  });
  expect(presses()).toMatchObject([
    { element: 'a.village.buildingView', trusted: true },
    { element: 'a.village.resourceView', trusted: true },
  ]);
});

test.each([
  { view: 'building', address: 'dorf2', drawn: '#villageContent .buildingSlot' },
  { view: 'resource', address: 'dorf1', drawn: '#resourceFieldContainer' },
] as const)('has reached the $view view only once the game has drawn it', async ({ view, address, drawn }) => {
  const states: StatePatch = { village: { content: 'late' } };
  await open(address, { states });
  expect(await navigateToVillageView(page, view)).toMatchObject({ ok: true, clicked: false });
  // Counted once, without polling: if the navigation had answered before the content was drawn,
  // this would find nothing.
  expect(await tab.locator(drawn).count()).toBeGreaterThan(0);

  await open(address === 'dorf1' ? 'dorf2' : 'dorf1');
  // The states are set again after the opposite view has loaded, so that the page reached by the
  // press is the late one this time.
  world.switches.set(states, { pages: 1 });
  expect(await navigateToVillageView(page, view)).toMatchObject({ ok: true, clicked: true });
  expect(await tab.locator(drawn).count()).toBeGreaterThan(0);
});

test.each<{ states: StatePatch; code: string; why: string }>([
  {
    states: { frame: { headerButtons: 'otherAddress' } },
    code: 'navigation-control-not-resolved',
    why: 'leads elsewhere',
  },
  { states: { frame: { dialog: 'news' } }, code: 'navigation-click-failed', why: 'lies under an unknown dialog' },
  { states: { frame: { cover: 'up' } }, code: 'navigation-click-failed', why: 'lies under a cover' },
])('presses nothing when the header button $why', async ({ states, code }) => {
  const { presses } = await open('dorf2', { states });
  expect(await navigateToVillageView(page, 'resource')).toMatchObject({ ok: false, code });
  expect(presses()).toEqual([]);
  // Works in both directions: the two covered buttons must lead to a report, and the button with
  // another address, which never gets as far as a click, must not.
  expect(reportPageCoverSuspect.mock.calls.length > 0).toBe(code === 'navigation-click-failed');
});

test.each(['login', 'lobby'] as const)('waits no longer for a view once the game shows the %s', async (signedOutTo) => {
  await open('dorf1');
  // Set after the view is open, so the session is lost on the page that the press leads to.
  world.switches.set({ login: { session: 'lost', signedOutTo } }, { pages: 1 });
  const begunAt = performance.now();
  expect(await navigateToVillageView(page, 'building')).toMatchObject({ code: 'navigation-context-not-loaded' });
  expect(performance.now() - begunAt).toBeLessThan(10_000);
  // The tab is shared, so the test signs in again through the lobby. Otherwise every later test
  // would start without a session.
  await tab.goto(world.lobbyUrl);
  await tab.click('button.playNow');
  await tab.waitForSelector('#navigation');
});

test('closes a dialog it knows, then presses the button below', async () => {
  const { presses } = await open('dorf1');
  await tab.evaluate(() => {
    const dialog = document.createElement('div');
    dialog.className = 'dialogOverlay dialogVisible';
    dialog.innerHTML = `<div class="dialogWrapper"><a class="dialogCancelButton"></a><div id="tileDetails">A tile</div></div>`;
    // The dialog goes only when its cancel link is pressed, so the button below can be reached
    // only after that press.
    dialog.querySelector('a')?.addEventListener('click', () => dialog.remove());
    document.body.append(dialog);
  });
  expect(await navigateToVillageView(page, 'building')).toMatchObject({ ok: true, clicked: true });
  // The order counts: the dialog is closed first, and then the button is pressed a single time.
  expect(presses().map(({ element }) => element)).toEqual(['a.dialogCancelButton', 'a.village.buildingView']);
});

test.each([
  { moves: 1, ok: true },
  { moves: 9, ok: false },
])('follows a button that moves away $moves times only once', async ({ moves, ok }) => {
  const { presses } = await open('dorf1');
  // The pointer may still rest on the button, and could not enter it.
  await moveMouseToPoint(page, { x: 640, y: 600 });
  await tab.evaluate((times) => {
    const button = document.querySelector<HTMLElement>('#navigation .buildingView');
    let left = times;
    button?.addEventListener('pointerenter', () => {
      // The count drops before its parity is read. With 1 move, left becomes 0 and the button
      // shifts by 200px, then stays. With 9, left becomes 8 and it shifts to 200px, then 7 brings
      // it back to 0, and so on, so the second try misses too.
      if (left-- > 0) button.style.translate = `${left % 2 ? 0 : 200}px`;
    });
  }, moves);
  const control = await resolveVillageViewControl(page, 'building');
  const result = await clickVillageViewControl(page, control, { view: 'building' });
  expect(result).toMatchObject(ok ? { ok } : { ok, reason: 'pre-press-point-check-failed' });
  // The page tells of a press while the hand already rests.
  await expect.poll(presses).toHaveLength(ok ? 1 : 0);
  // A page still on its way would come between the next test and the page it opens.
  if (ok) await tab.waitForURL('**/dorf2.php');
  // Expected in both cases, since the first try fails either way. They differ in the retry, which
  // finds the button at rest after 1 move and still moving with 9.
  expect(vi.mocked(console.log).mock.calls.flat()).toContain(
    '🧭 NAV | header view=building retry=1 reason=pre-press-point-check-failed settled=yes',
  );
});

test('opens a resource field that is what it should be, and no other', async () => {
  const { presses } = await open('dorf1');
  const field = { slotId: 5, expectedGid: 2, expectedLevel: 7 };
  // The field has level 7. Asking for level 6 must be refused from the village view alone, before
  // anything is pressed, and the mismatch names the level that was found.
  expect(await openResourceFieldSlot(page, { ...field, expectedLevel: 6 })).toMatchObject({
    code: 'navigation-slot-identity-mismatch',
    details: { slotId: 5, mismatch: { level: 7 } },
  });
  expect(presses()).toEqual([]);
  expect(await openResourceFieldSlot(page, field)).toMatchObject({
    ok: true,
    pageKind: 'field-page',
    evidence: { urlPath: '/build.php?id=5', page: { buildContainer: true, buildGid: 2 } },
  });
  expect(presses()).toMatchObject([{ trusted: true }]);
});

/**
 * The options come from the signature of the function, so the cases change with it. The reason
 * only completes the test title and is taken out before the call.
 */
type CityCase = Parameters<typeof openCityBuildingSlot>[1] & { states?: StatePatch; why: string };

test.each<CityCase & { pageKind: string }>([
  { slotId: 26, expectedGid: 15, pageKind: 'building-page', why: 'a building' },
  {
    slotId: 26,
    states: { village: { shapes: 'coveringHalf' } },
    pageKind: 'building-page',
    why: 'half under its neighbour',
  },
  { slotId: 27, expectEmpty: true, pageKind: 'construction-choice-page', why: 'an empty slot' },
  { slotId: 40, pageKind: 'building-page', why: 'the wall' },
])('opens slot $slotId of the village centre: $why', async ({ states, pageKind, why: _, ...slot }) => {
  const { presses } = await open('dorf2', { states });
  // All places drawn by chance could lie under the neighbour.
  const corners = [0, 0, 1, 1, 0, 1, 1, 0];
  // The first eight draws are fixed extremes and each later one is 0.5, which makes the chosen
  // points the same in every run. The operator has to be ?? because 0 is a wanted draw, and ||
  // would turn it into 0.5.
  const random = () => corners.shift() ?? 0.5;
  const opened = await openCityBuildingSlot(page, { ...slot, random, expectedVillageId: OAKFORD });
  expect(opened).toMatchObject({ ok: true, pageKind, evidence: { urlPath: `/build.php?id=${slot.slotId}` } });
  expect(presses()).toMatchObject([{ trusted: true, leadsTo: expect.stringContaining(`id=${slot.slotId}`) }]);
});

// A mismatch holds what was found and not what was expected: slot 26 has gid 15, so asking for 10
// reports 15. Asking for an empty slot and a gid at once contradicts itself and is refused as
// invalid input.
test.each<CityCase & { code: string; details?: object }>([
  {
    slotId: 26,
    expectedGid: 10,
    code: 'slot-identity-mismatch',
    details: { mismatch: { gid: 15 } },
    why: 'another building',
  },
  { slotId: 26, expectEmpty: true, code: 'slot-identity-mismatch', why: 'built on' },
  {
    slotId: 27,
    expectEmpty: true,
    expectedGid: 10,
    code: 'slot-not-resolved',
    details: { reason: 'invalid-input' },
    why: 'asked for both',
  },
  { slotId: 26, states: { village: { content: 'late' } }, code: 'slot-not-resolved', why: 'not drawn yet' },
  {
    slotId: 26,
    states: { village: { shapes: 'coveringAll' } },
    code: 'slot-point-check-failed',
    details: { phase: 'pre-move' },
    why: 'under its neighbour',
  },
  {
    slotId: 40,
    expectEmpty: true,
    code: 'wall-click-target-unproven',
    details: { reason: 'wall-construct-unsupported' },
    why: 'no wall to raise',
  },
  {
    slotId: 40,
    expectedGid: 10,
    code: 'wall-click-target-unproven',
    details: { reason: 'expected-gid-not-a-wall' },
    why: 'no wall',
  },
  {
    slotId: 40,
    states: { village: { wall: 'handlerOnWrapper' } },
    code: 'wall-click-target-unproven',
    details: { reason: 'non-path-handler' },
    why: 'reacts everywhere',
  },
  {
    slotId: 40,
    states: { village: { wall: 'handlerWithoutType' } },
    code: 'wall-click-target-unproven',
    details: { reason: 'no-shape-path' },
    why: 'names no type',
  },
])('presses nothing at slot $slotId: $why', async ({ states, code, details = {}, why: _, ...slot }) => {
  const { presses } = await open('dorf2', { states });
  const refused = await openCityBuildingSlot(page, slot);
  // The slot is part of the details in every refusal, also in the cases that list no details of
  // their own.
  expect(refused).toMatchObject({
    ok: false,
    code: `navigation-${code}`,
    details: { slotId: slot.slotId, ...details },
  });
  expect(presses()).toEqual([]);
  // The refusal must be the last thing logged, so nothing further was tried after it.
  expect(vi.mocked(console.log).mock.lastCall?.[0]).toMatch(/^🏗 BUILD NAV BLOCKED \| slot=\d+ reason=/);
});

// Here the slot is right and the page behind it is wrong. The wall case names no expected gid, and
// a page of gid 10 is still not taken for the wall.
test.each<CityCase & { code: string; markup: string }>([
  {
    slotId: 27,
    expectEmpty: true,
    markup: buildPage(10),
    code: 'slot-page-not-proven',
    why: 'a building',
  },
  { slotId: 40, markup: buildPage(10), code: 'slot-page-not-proven', why: 'another building' },
  {
    slotId: 26,
    expectedVillageId: OAKFORD,
    markup: buildPage(15, STONEHILL),
    code: 'village-identity-mismatch',
    why: 'another village',
  },
])('does not take $why for the page of slot $slotId', async ({ markup, code, why: _, ...slot }) => {
  await open('dorf2');
  // Takes the place of the route from the hook, so the given markup is served whatever gid the
  // address asks for.
  await answerBuildPages(() => markup);
  expect(await openCityBuildingSlot(page, slot)).toMatchObject({ ok: false, code: `navigation-${code}` });
});

test('opens the wall by its other half when something lies over the first', async () => {
  await open('dorf2');
  await tab.evaluate(() => {
    const crowd = document.createElement('div');
    // The box is 640px wide and reaches from 230px to 460px down, over one part of the wall. The
    // log must then name path=1 as the one whose point passed the check.
    crowd.style.cssText = 'position:absolute;left:0;top:230px;width:640px;height:230px';
    document.querySelector('#villageContent')?.append(crowd);
  });
  expect(await openCityBuildingSlot(page, { slotId: 40 })).toMatchObject({ ok: true });
  expect(vi.mocked(console.log).mock.calls.join()).toContain('point-check=ok path=1');
});

test('opens the rally point by its link, and says when there is none', async () => {
  const rallyPoint = { slotId: 39, expectedGid: 16 };
  await open('dorf2', { village: STONEHILL });
  // Stonehill's slot 39 was emptied in the scenario, so the gid found is 0 where 16 is expected.
  expect(await openBuildingSlot(page, rallyPoint)).toMatchObject({
    code: 'navigation-slot-identity-mismatch',
    details: { mismatch: { gid: 0 } },
  });
  await open('dorf2');
  expect(await openBuildingSlot(page, rallyPoint)).toEqual({
    ok: true,
    url: `${world.worldUrl}/build.php?id=39&gid=16`,
  });
});

test('takes a press for done once the page has gone where it leads', async () => {
  await open('dorf1');
  // Read before the click, because the address of the page changes with it.
  const urlBefore = page.url();
  const entry = page.locator(`.listEntry[data-did="${STONEHILL}"] a`);
  const urlAfter = `${world.worldUrl}/dorf1.php?newdid=${STONEHILL}`;
  expect(await clickWithProvenEffect(page, entry)).toEqual({ clicked: true, effective: true, urlBefore, urlAfter });
});
