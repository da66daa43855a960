/*
 * Checks the navigation module in a real browser: switching villages, reaching a safe page,
 * opening rally point tabs, finding the capital and reading the sidebar. The cases run side by
 * side and share only the browser and a counter of worlds; each gets a world, a tab and a
 * navigation of its own from the open fixture, which also closes them. A case sets the world's
 * switches, calls the navigation, and compares the answer with the page and with the ledger of
 * presses. Many cases expect a refusal, where the given reason and the number of presses made
 * before it matter equally.
 */
import type { Browser } from 'playwright-core';
import { afterAll, test as anyTest, beforeAll, expect, vi } from 'vitest';
import { createConfig } from '../src/config/config.ts';
import { classifyPage, detectAuthRequired } from '../src/game/pageState.ts';
import { createNavigation } from '../src/modules/navigation/navigation.ts';
import type { RallyPointTab } from '../src/modules/navigation/rallyPoint.ts';
import { recoverFromBlockingDialogOverlay } from '../src/modules/pageSafety/blockingDialog.ts';
import { hitsShowDialogOverlay } from '../src/modules/pageSafety/gameDialogs.ts';
import { createLostPageRecovery } from '../src/modules/pageSafety/lostPage.ts';
import { UNWATCHED } from '../src/modules/pageSafety/unwatched.fixture.ts';
import { readCompleteSidebarSet } from '../src/modules/villages/sidebarSet.ts';
import { asGamePage } from '../src/utils/gamePage.ts';
import { setHumanPace } from '../src/utils/pace.ts';
import type { Scenario } from '../world/scenario.ts';
import type { StatePatch } from '../world/switches.ts';
import { createPracticeWorld } from '../world/world.ts';
import { launchBrowser } from './browser.fixture.ts';
import { openSignedIn } from './signedIn.fixture.ts';

const OAKFORD = '20001';
const MILLBROOK = '20002';
const STONEHILL = '20003';
const VILLAGE_IDS = [{ id: OAKFORD }, { id: MILLBROOK }, { id: STONEHILL }];
/**
 * Without coordinates, so the capital has to be matched to a known village by its id.
 */
const KNOWN_VILLAGES = VILLAGE_IDS.map((village) => ({ ...village, x: null, y: null }));

let browser: Browser;
/** Worlds that are open side by side need domains of their own. */
let worlds = 0;

beforeAll(async () => {
  browser = await launchBrowser();
  setHumanPace(50);
  // Silenced once for the whole file. Restoring mocks after each case, as a sequential file could
  // do, would undo it for cases still running.
  vi.spyOn(console, 'log').mockImplementation(() => {});
});
afterAll(async () => {
  vi.restoreAllMocks();
  setHumanPace(1);
  await browser.close();
});

/**
 * A number in pages limits the states to that many pages; without it they stay until switched
 * again.
 */
type Setting = { scenario?: Scenario; states?: StatePatch; pages?: number };

/** Most cases wait for a page that takes its time, so they run side by side; each closes what it has opened. */
const test = anyTest.extend<{ open: typeof openWorld }>({
  // The fixture hands over a function and not a finished world, because each case chooses its own
  // address and setting.
  open: ({ onTestFinished }, use) =>
    use(async (address, setting) => {
      const opened = await openWorld(address, setting);
      // Taken from the case's own context, so that under concurrency the clean-up belongs to the
      // case that opened the tab.
      onTestFinished(() => opened.tab.context().close());
      return opened;
    }),
});

/** Signs in to a world of its own and opens a page of it; the states hold from that page on. */
async function openWorld(address: string, { scenario = {}, states = {}, pages }: Setting = {}) {
  // Raised before the first await, so two cases that start together cannot get the same number;
  // the first world is practice1.test.
  worlds += 1;
  const world = createPracticeWorld({ scenario, domain: `practice${worlds}.test` });
  world.switches.set(states, pages ? { pages } : {});
  const tab = await openSignedIn(browser, world, address);
  const page = asGamePage(tab);
  // Both session checks below need the addresses of this very world, since each case has its own
  // domain.
  const { lobbyUrl, worldUrl: gameWorldUrl } = world;
  const navigation = createNavigation({
    config: createConfig({}),
    session: {
      detectAuthRequired: (page) => detectAuthRequired(page, { lobbyUrl, gameWorldUrl }),
      classifyPage: (page) => classifyPage(page, { lobbyUrl }, { gameWorldUrl }),
    },
    lostPage: createLostPageRecovery(UNWATCHED),
    dialogs: { hitsShowDialogOverlay, recoverFromBlockingDialogOverlay },
    pageCover: { isPageCoverBlocking: () => false, reportPageCoverSuspect: () => {} },
    // Nothing is observed after a switch, so the successes below are reached without help from
    // that side.
    observeAfterSwitch: async () => ({ observed: false, reason: 'no-switch' }),
  });
  return {
    world,
    tab,
    page,
    navigation,
    /** Where the presses led; one that no hand made is told as such. */
    presses: () => world.ledger.of('press').map(({ trusted, leadsTo }) => (trusted ? leadsTo : 'not trusted')),
  };
}

test.concurrent('switches among the villages, each by one press on its entry', async ({ open }) => {
  const { page, navigation, presses } = await open('/dorf2.php');
  const activated = { success: true, clicked: true, reason: 'activated', presses: 1 };
  // Starts away from Oakford, which is active at first, and ends on it. Every step is thus a real
  // change, and the call after the loop meets a village that is active already.
  for (const villageId of [STONEHILL, MILLBROOK, OAKFORD]) {
    expect(await navigation.switchVillage(page, villageId)).toEqual({ ...activated, villageId });
    expect(await navigation.getCurrentActiveVillageId(page)).toBe(villageId);
  }
  const again = { success: true, clicked: false, reason: 'already-active', villageId: OAKFORD, presses: 0 };
  expect(await navigation.switchVillage(page, OAKFORD)).toEqual(again);
  // Three entries for four calls: the last call pressed nothing. The addresses also show that the
  // view stays /dorf2.php throughout.
  expect(presses()).toEqual([STONEHILL, MILLBROOK, OAKFORD].map((id) => `/dorf2.php?newdid=${id}`));
});

test.concurrent('switches on a page loaded anew when no press reaches the one that was open', async ({ open }) => {
  const { tab, page, navigation } = await open('/dorf1.php');
  // Caught in the capture phase on the window, every click loses its effect, so links lead
  // nowhere. The listener belongs to this document and is gone once the page is loaded anew, which
  // is what lets the switch succeed.
  await tab.evaluate(() => addEventListener('click', (press) => press.preventDefault(), true));
  expect(await navigation.switchVillage(page, MILLBROOK)).toMatchObject({ success: true, presses: 1 });
});

test.concurrent.for<{
  why: string;
  states?: StatePatch;
  pages?: number;
  /**
   * Any text, not just an id of this world; Stonehill when left out.
   */
  to?: string;
  expected: object;
  /**
   * Zero when left out, and it decides the expected success too: a row with a press must succeed,
   * one without must not.
   */
  pressed?: number;
}>([
  {
    why: 'a list that fills late',
    states: { frame: { villageList: 'late' } },
    expected: { success: true },
    pressed: 1,
  },
  {
    why: 'a page lost once: it is loaded anew',
    states: { frame: { document: 'lost' } },
    pages: 1,
    expected: { success: true, clicked: true },
    pressed: 1,
  },
  {
    why: 'a page that stays lost',
    states: { frame: { document: 'lost' } },
    expected: { clicked: false, reason: 'village-list-not-shown', activeVillageId: null },
  },
  {
    why: 'a village that is not listed',
    to: '1',
    expected: { reason: 'village-not-listed', activeVillageId: OAKFORD },
  },
  { why: 'an id that is none', to: '1"],a[href="', expected: { reason: 'unsafe-village-id' } },
  {
    why: 'a session that is over',
    states: { login: { session: 'lost' } },
    expected: { clicked: false, reason: 'AUTH_REQUIRED' },
  },
  {
    why: 'the lobby',
    states: { login: { session: 'lost', signedOutTo: 'lobby' } },
    expected: { clicked: false, reason: 'session-lost' },
  },
  {
    why: 'an entry under an unknown dialog',
    states: { frame: { dialog: 'news' } },
    expected: { clicked: false, reason: 'village-entry-not-pressed' },
  },
])('switches or says why not: $why', async ({ states, pages, to = STONEHILL, expected, pressed = 0 }, { open }) => {
  const { page, navigation, presses } = await open('/dorf1.php', { states, pages });
  // The row's own fields come last and would win over the derived success. The village asked for
  // is reported in refusals as well.
  expect(await navigation.switchVillage(page, to)).toMatchObject({ success: pressed > 0, villageId: to, ...expected });
  expect(presses()).toHaveLength(pressed);
});

test.concurrent('does not call a village active that the page does not mark, nor press again', async ({ open }) => {
  const { world, page, navigation, presses } = await open('/dorf1.php');
  // Switched after the page has loaded: the open page still marks Oakford and its entry can be
  // pressed, but the page that follows marks no village.
  world.switches.set({ frame: { activeVillage: 'unmarked' } });
  const unconfirmed = { success: false, clicked: true, reason: 'active-state-not-confirmed', activeVillageId: null };
  expect(await navigation.switchVillage(page, STONEHILL)).toEqual({ ...unconfirmed, villageId: STONEHILL });
  // One press although the result is unclear: the switch may have worked, and pressing again would
  // not settle it.
  expect(presses()).toHaveLength(1);
});

test.concurrent('knows whose page has opened, although the list fills late', async ({ open }) => {
  // No limit in pages, so the list is late on each page that the steps below open.
  const { page, navigation } = await open('/dorf1.php', { states: { frame: { villageList: 'late' } } });
  const expectedVillageId = OAKFORD;
  // Its result is not checked; it is there to leave a freshly opened inner page, on which the
  // active village is asked for at once.
  await navigation.openResourceFieldSlot(page, { slotId: 5, expectedGid: 2, expectedLevel: 7 });
  expect(await navigation.getCurrentActiveVillageId(page)).toBe(OAKFORD);
  // The expected village has to be confirmed on the new page, so an answer given before the list
  // has filled would not do.
  expect(await navigation.navigateToVillageView(page, 'building', { expectedVillageId })).toMatchObject({ ok: true });
  const slot = { slotId: 26, expectedGid: 15, expectedVillageId };
  expect(await navigation.openCityBuildingSlot(page, slot)).toMatchObject({ ok: true });
});

// Presses left out mean that none may happen. That holds for refusals and equally for a page that
// is safe already.
test.concurrent.for<{ why: string; address: string; states?: StatePatch; expected: object; pressed?: string[] }>([
  { why: 'it is on one', address: '/dorf2.php', expected: { success: true } },
  { why: 'the header leads there', address: '/profile/4711', expected: { success: true }, pressed: ['/dorf1.php'] },
  {
    why: 'the header is gone',
    address: '/profile/4711',
    states: { frame: { document: 'lost' } },
    expected: { success: false, reason: 'navigation-control-not-resolved' },
  },
  {
    why: 'an unknown dialog is open',
    address: '/profile/4711',
    states: { frame: { dialog: 'news' } },
    expected: { success: false, reason: 'resource-view-click-failed' },
  },
  {
    why: 'the session is over',
    address: '/profile/4711',
    states: { login: { session: 'lost' } },
    expected: { success: false, reason: 'AUTH_REQUIRED' },
  },
])(
  'brings the page to a safe place or says why not: $why',
  async ({ address, states, expected, pressed = [] }, { open }) => {
    const { page, navigation, presses } = await open(address, { states });
    // The address is read after the call has ended, so the reported url must be where the page
    // really stands, in success and in failure.
    expect(await navigation.ensureSafePage(page)).toMatchObject({ ...expected, url: page.url() });
    expect(presses()).toEqual(pressed);
  },
);

/**
 * The tabs add their own number to this address, such as &tt=2 for sending troops.
 */
const SLOT = '/build.php?id=39&gid=16';

test.concurrent('opens every tab of the rally point, late pages included', async ({ open }) => {
  const late: StatePatch = { village: { content: 'late' }, frame: { villageList: 'late' }, building: { page: 'late' } };
  const { world, page, navigation, presses } = await open('/dorf1.php', { states: late });
  // The numbers are those of the tt parameter; they do not follow the order of the tabs, as the
  // farm list has 99.
  const tabs = { overview: 1, 'send-troops': 2, simulator: 3, 'farm-list': 99 } as const;
  // Object.entries widens the keys to string, hence the cast back to the tab names.
  for (const [tab, number] of Object.entries(tabs) as [RallyPointTab, number][]) {
    // Made anew in each round, so that "exactly once" counts one opening. It rejects on purpose:
    // the opening must succeed even if the callback fails.
    const onBuildingViewLoaded = vi.fn(() => Promise.reject(new Error('not its business')));
    const opened = await navigation.openRallyPoint(page, { tab, expectedVillageId: OAKFORD, onBuildingViewLoaded });
    expect(opened).toEqual({ success: true, tab, url: `${world.worldUrl}${SLOT}&tt=${number}` });
    expect(onBuildingViewLoaded).toHaveBeenCalledExactlyOnceWith(page);
    // Each opening takes the whole way again: building view, slot, tab. That holds even when the
    // rally point is already open from the round before, and for the overview, whose tab is
    // pressed as well.
    expect(presses().slice(-3)).toEqual(['/dorf2.php', expect.stringContaining(SLOT), `${SLOT}&tt=${number}`]);
    // From here on pages come at once, so only the first round, the overview, goes through the
    // late ones.
    world.switches.set({ village: { content: 'ready' }, frame: { villageList: 'shown' }, building: { page: 'ready' } });
  }
  // Four tabs at three presses each make 12, so no round pressed more than its last three entries
  // show.
  expect(presses()).toHaveLength(3 * Object.keys(tabs).length);
});

test.concurrent.for<{
  why: string;
  /**
   * Written without its prefix: slot-failed stands for rally-point-slot-failed.
   */
  code: string;
  /**
   * Needed only where it differs from the full code, as when the session is over and the cause is
   * passed through.
   */
  reason?: string;
  details?: object;
  tab?: RallyPointTab;
  expectedVillageId?: string;
  scenario?: Scenario;
  states?: StatePatch;
  /**
   * Shows how far the way went: 0 stops before the building view, 1 after it, 2 after the slot and
   * 3 after the tab.
   */
  pressed: number;
}>([
  {
    why: 'another village is active',
    expectedVillageId: STONEHILL,
    code: 'village-mismatch',
    details: { activeVillageId: OAKFORD },
    pressed: 0,
  },
  {
    why: 'the village has none',
    scenario: { villages: { [OAKFORD]: { buildings: { 39: null } } } },
    code: 'slot-failed',
    details: { navigation: { code: 'navigation-slot-identity-mismatch', details: { mismatch: { gid: 0 } } } },
    pressed: 1,
  },
  {
    why: 'it has no farm lists',
    tab: 'farm-list',
    states: { rallyPoint: { farmListTab: 'missing' } },
    code: 'tab-not-found',
    pressed: 2,
  },
  {
    why: 'its page stays empty',
    states: { building: { page: 'missing' } },
    code: 'context-not-confirmed',
    pressed: 2,
  },
  {
    why: 'it opens for another village',
    expectedVillageId: OAKFORD,
    states: { building: { village: 'other' } },
    code: 'village-mismatch',
    pressed: 3,
  },
  {
    why: 'the header is gone',
    states: { frame: { headerButtons: 'otherAddress', document: 'lost' } },
    code: 'building-view-failed',
    details: { navigation: { code: 'navigation-control-not-resolved' } },
    pressed: 0,
  },
  {
    why: 'the session is over',
    states: { login: { session: 'lost' } },
    code: 'building-view-failed',
    reason: 'AUTH_REQUIRED',
    pressed: 0,
  },
])(
  'says why a tab of the rally point did not open: $why',
  async ({ code, details = {}, pressed, ...given }, { open }) => {
    // The default of reason is built from code, so a row that names only its code still has its
    // reason checked. A row without a village passes null.
    const { tab = 'overview', expectedVillageId = null, reason = `rally-point-${code}`, scenario, states } = given;
    const { page, navigation, presses } = await open('/dorf1.php', { scenario, states });
    const refused = await navigation.openRallyPoint(page, { tab, expectedVillageId });
    expect(refused).toMatchObject({ success: false, code: `rally-point-${code}`, reason, details });
    expect(presses()).toHaveLength(pressed);
  },
);

test.concurrent.for<{ answer: 'quick' | 'slow' }>([{ answer: 'quick' }, { answer: 'slow' }])(
  'proves the capital on a $answer profile page and returns to where the page was',
  async ({ answer }, { open }) => {
    // The parameter makes Millbrook active, a village other than the capital, so that returning to
    // the wrong village would show.
    const address = `/dorf2.php?newdid=${MILLBROOK}`;
    const { world, page, navigation, presses } = await open(address, { states: { profile: { answer } } });
    expect(await navigation.discoverCapitalVillageId(page, { knownVillages: KNOWN_VILLAGES })).toEqual({
      success: true,
      capitalId: OAKFORD,
      reason: null,
      restored: true,
      accountTribeId: 3,
    });
    expect(presses()).toEqual(['/profile/4711', '/dorf2.php']);
    // Restored means the same view, not the same address: the link back carries no newdid, and
    // Millbrook must be active all the same.
    expect(page.url()).toBe(`${world.worldUrl}/dorf2.php`);
    expect(await navigation.getCurrentActiveVillageId(page)).toBe(MILLBROOK);
  },
);

test.concurrent('takes no capital over from a doubtful profile', async ({ open }) => {
  const { world, page, navigation, presses } = await open('/dorf1.php');
  const discover = () => navigation.discoverCapitalVillageId(page, { knownVillages: KNOWN_VILLAGES });
  // Each key is a state of the profile, each value the reason it must lead to. No capital and two
  // capitals share one, as in both cases there is not exactly one.
  const doubts = {
    otherCapital: 'profile-capital-cross-check-failed',
    noCapital: 'profile-capital-not-unique',
    twoCapitals: 'profile-capital-not-unique',
    unknownVillage: 'profile-village-unknown',
    otherPlayer: 'profile-not-own',
  } as const;
  // One page serves all rounds in turn, which works because each failed attempt still has to come
  // back to /dorf1.php.
  for (const data of Object.keys(doubts) as (keyof typeof doubts)[]) {
    world.switches.set({ profile: { data } });
    expect(await discover()).toMatchObject({ success: false, capitalId: null, reason: doubts[data], restored: true });
    expect(presses().slice(-2)).toEqual(['/profile/4711', '/dorf1.php']);
  }
  // Five doubts at two presses each, there and back, make 10.
  expect(presses()).toHaveLength(2 * Object.keys(doubts).length);

  world.switches.set({ frame: { profileLink: 'none' } });
  // The open page was drawn while the link still existed; only a fresh one lacks it.
  await page.reload();
  // Counts as restored because the page was never left.
  expect(await discover()).toMatchObject({ success: false, reason: 'profile-link-not-found', restored: true });
});

test.concurrent('reads from the sidebar whose villages they are', async ({ open }) => {
  const { world, tab, page, navigation } = await open('/dorf1.php');
  const selectedWorldUrl = world.worldUrl;
  // The set is checked against the selected world, so the address given must be that of the world
  // the sidebar came from.
  const set = readCompleteSidebarSet(await navigation.readSidebar(page), { selectedWorldUrl });
  expect(set).toMatchObject({ ok: true, villages: VILLAGE_IDS, villageBoxesMatched: true });
  world.switches.set({ frame: { account: 'sitter' } });
  // The switch shows only on a page loaded after it.
  await tab.reload();
  const sitters = readCompleteSidebarSet(await navigation.readSidebar(page), { selectedWorldUrl });
  // The sidebar of a sitter is refused as a whole, so its villages are not taken for the player's
  // own.
  expect(sitters).toMatchObject({ ok: false, reason: 'sitter-session' });
});
