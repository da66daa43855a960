/*
 * Runs the live status reader and the village statistics runtime in a real browser against a
 * practice world, and compares what they read with figures worked out from the world's own model.
 * Each test first calls open, which fills the shared world and tab; villageOf, runtimeFor and the
 * URL callbacks read those variables when called, so nothing may use them earlier. What the code
 * did to the page is judged by the ledger of presses, which the tests compare by count and order.
 * The browser is shared by the whole file, while the context of a tab is closed after each test.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { NEVER_RESERVED } from '../src/core/collaborators.fixture.ts';
import { createPageLock } from '../src/core/pageLock.ts';
import { createLoneLiveStatus } from '../src/modules/liveStatus/liveStatus.fixture.ts';
import { createVillageViews } from '../src/modules/navigation/villageViews.ts';
import { observeInPage } from '../src/modules/villageStatistics/observeInPage.ts';
import { observeStatisticsDocumentEvidence } from '../src/modules/villageStatistics/pageObservers.page.ts';
import { createVillageStatisticsRuntime } from '../src/modules/villageStatistics/statisticsRuntime.ts';
import { buildStatisticsTableSnapshot } from '../src/modules/villageStatistics/statisticsTables.ts';
import { parseTroopTrainingPage } from '../src/modules/villageStatistics/troopTrainingPage.ts';
import { asGamePage } from '../src/utils/gamePage.ts';
import { setHumanPace } from '../src/utils/pace.ts';
import { capacityOf, freeCropOf, productionOf } from '../world/model/stock.ts';
import { merchantsOf } from '../world/model/trade.ts';
import type { Amounts } from '../world/model/types.ts';
import type { Scenario } from '../world/scenario.ts';
import type { StatePatch } from '../world/switches.ts';
import { createPracticeWorld, type PracticeWorld } from '../world/world.ts';
import { launchBrowser } from './browser.fixture.ts';
import { openSignedIn } from './signedIn.fixture.ts';

/**
 * Kept as text, as the readers report ids; the world holds ids that villageOf turns into text
 * before comparing.
 */
const OAKFORD = '20001';
/**
 * The order counts: lists of villages are compared with it as a whole, and its last entry is the
 * village that the first test leaves active.
 */
const ALL = [OAKFORD, '20002', '20003'];

let browser: Browser;
let world: PracticeWorld;
let tab: Page;

/**
 * Built once for all tests, since it keeps no world: the page comes with each call. Dialogs and
 * page covers are answered with fixed values, so navigation here meets no obstacle of that kind.
 */
const { navigateToVillageView } = createVillageViews({
  dialogs: {
    hitsShowDialogOverlay: () => false,
    recoverFromBlockingDialogOverlay: async () => ({ dismissed: false, via: 'already-closed' }),
  },
  pageCover: { isPageCoverBlocking: () => false, reportPageCoverSuspect: vi.fn() },
});

beforeAll(async () => {
  browser = await launchBrowser();
  // The pace is set for the module and not for a page, so it holds for all tests here until
  // afterAll puts 1 back.
  setHumanPace(50);
});
afterAll(async () => {
  setHumanPace(1);
  await browser.close();
});
afterEach(async () => {
  vi.restoreAllMocks();
  // Closes the context of the tab opened last, so a test that called open twice would leave its
  // first one behind.
  await tab.context().close();
});

/** Signs in to a world in which time stands still, and opens a page of it. */
async function open(
  address: string,
  { scenario = {}, states = {} }: { scenario?: Scenario; states?: StatePatch } = {},
) {
  // Undone by restoreAllMocks after each test, hence set again on every call.
  vi.spyOn(console, 'log').mockImplementation(() => {});
  // The clock gives the same instant on each call, so stocks do not grow between the moment a page
  // is read and the moment the test computes the expected value.
  world = createPracticeWorld({ scenario, clock: () => Date.UTC(2030, 0, 1) });
  // Set before the sign-in, so the requested address is already served with these states.
  world.switches.set(states);
  tab = await openSignedIn(browser, world, address);
  // A function and not a list, so that a test sees the presses made up to the moment it asks.
  return { page: asGamePage(tab), presses: () => world.ledger.of('press') };
}

function villageOf(id: string) {
  const village = world.state().villages.find((one) => String(one.id) === id);
  // Without this a mistyped id would surface later as a puzzling mismatch on undefined.
  if (!village) throw new Error(`No village ${id}`);
  // Hands out the world's own record, not a copy; the training test relies on that when it adds an
  // order to it.
  return village;
}

/**
 * Amounts are positional: wood, clay, iron, crop. Fractions are rounded down before comparing, so
 * 12.9 counts as 12 and a negative -3.2 as -4.
 */
const byResource = ([wood, clay, iron, crop]: Amounts) => ({
  wood: Math.floor(wood),
  clay: Math.floor(clay),
  iron: Math.floor(iron),
  crop: Math.floor(crop),
});

test('reads the values of each village from the page it is shown on, and presses nothing', async () => {
  const { page, presses } = await open('/dorf1.php');
  const { observeLoadedPage, store } = createLoneLiveStatus({
    getPage: () => page,
    getSelectedGameWorldUrl: () => world.worldUrl,
  });
  // All villages are visited before any is checked, which proves that reading one village does not
  // overwrite the snapshot of another.
  for (const id of ALL) {
    await tab.goto(`${world.worldUrl}/dorf1.php?newdid=${id}`);
    await expect(observeLoadedPage(page, { source: 'build' })).resolves.toMatchObject({
      ok: true,
      observation: {
        accountVillageIds: ALL,
        accountIsSitter: false,
        sidebarVillageSlots: { current: 3, max: 5 },
        pageHost: 'ts1.practice.test',
      },
    });
  }

  for (const id of ALL) {
    const village = villageOf(id);
    // Capacities stand in the order of the resources: the first (wood) gives the warehouse, the
    // fourth (crop) the granary.
    const [warehouse, , , granary] = capacityOf(village);
    expect(store.getVillageSnapshot(id)).toMatchObject({
      name: village.name,
      coordinates: { x: village.x, y: village.y },
      resources: byResource(village.stock),
      capacity: { warehouse, granary },
      production: byResource(productionOf(world.state(), village)),
      freeCrop: freeCropOf(world.state(), village),
      source: 'build',
    });
  }
  const { player } = world.state();
  expect(store.getProjection()).toMatchObject({
    activeVillageId: ALL.at(-1),
    account: {
      gold: { value: player.gold },
      silver: { value: player.silver },
      tribe: { value: { id: 3, name: 'Gauls' } },
      plusActive: { value: true },
    },
  });
  // The pages were opened by address, so a single entry here would come from the reader itself.
  expect(presses()).toEqual([]);
});

// Only the fields named in expected are compared with the observation. A value that cannot be
// known is expected as null and not as a guess: the sitter's plusActive is null, although the
// world's player is set to have no Plus.
test.each<{ states: StatePatch; scenario?: Scenario; expected: object; why: string }>([
  {
    states: { frame: { activeVillage: 'unmarked' } },
    expected: { ok: true, village: null, villageReason: 'active-village-not-marked' },
    why: 'no village gets a stock that may be another one’s',
  },
  {
    states: { frame: { document: 'lost', villageData: 'missing' } },
    expected: { village: null, villageReason: 'sidebar-not-observed' },
    why: 'a lost page has no sidebar',
  },
  {
    states: { frame: { stock: 'unreadable' } },
    expected: { ok: true, village: { resources: { wood: 12_345 } } },
    why: 'the scripts of the page know what the stock bar does not show',
  },
  {
    states: { frame: { account: 'sitter' } },
    scenario: { player: { plus: false } },
    expected: { accountIsSitter: true, account: { plusActive: null } },
    why: 'a sitter without Plus',
  },
])('live status: $why', async ({ states, scenario, expected }) => {
  const { page } = await open('/dorf1.php', { states, scenario });
  const { observeLoadedPage } = createLoneLiveStatus({ getPage: () => page });
  // Compares the observation alone, because a row may expect ok inside it or leave it open.
  expect((await observeLoadedPage(page)).observation).toMatchObject(expected);
});

/**
 * Each call makes a runtime with a page lock of its own, so no test inherits a held lock or an
 * earlier snapshot.
 */
const runtimeFor = (timeoutMs?: number) =>
  createVillageStatisticsRuntime({
    navigationDriver: { navigateToVillageView, timeoutMs },
    onOverviewRecorded() {},
    resolveBuildingName: () => null,
    canNavigate: () => ({ ok: true }),
    canStartPageHold: NEVER_RESERVED,
    getSelectedGameWorldUrl: () => world.worldUrl,
    withPageLock: createPageLock().withPageLock,
  });

// Starts on the building view on purpose: coming back must then press that view's link, where the
// table below, which starts on /dorf1.php, expects the resource view.
test('visits the overview by the links of the page and comes back to the village centre', async () => {
  const { page, presses } = await open('/dorf2.php', {
    scenario: {
      incoming: [{ on: 20001, from: { x: -3, y: 12 }, kind: 'raid', troops: { t1: 60 }, travelsSeconds: 900 }],
    },
  });
  const { runVillageStatisticsRefreshQueueCycle, getAccountOverviewProjection } = runtimeFor();
  await expect(runVillageStatisticsRefreshQueueCycle(page)).resolves.toMatchObject({
    ok: true,
    snapshot: {
      state: 'ready',
      errors: [],
      villageSlots: { current: 3, max: 5 },
      observation: { method: 'ui-navigation', restored: true },
    },
  });

  // With no snapshot the overview becomes undefined, so the next assertion fails with a readable
  // difference instead of a destructuring error.
  const { overview } = getAccountOverviewProjection().snapshot ?? {};
  expect(overview).toMatchObject({ complete: true, highlightedVillageId: OAKFORD });
  expect(overview?.villages.map(({ villageId }) => villageId)).toEqual(ALL);
  // An empty list would pass this loop unseen; the comparison of ids just above rules that out.
  for (const { villageId, merchants } of overview?.villages ?? []) {
    const { free, all } = merchantsOf(world.state(), villageOf(villageId));
    expect(merchants).toMatchObject({ state: 'observed', available: free, capacity: all });
  }
  // The one raid of the scenario heads for 20001, hence one att1 entry with count 1 here and none
  // for the second village.
  expect(overview?.villages[0]).toMatchObject({
    name: 'Oakford',
    attacks: { state: 'observed', entries: [{ classTokens: ['att1'], count: 1 }] },
    constructionActivity: { state: 'observed', entries: [{ href: '/dorf1.php?newdid=20001' }] },
    troopTrainingActivity: { state: 'none' },
  });
  expect(overview?.villages[1]).toMatchObject({ attacks: { state: 'none' }, constructionActivity: { state: 'none' } });
  // Matching an array also demands equal length, so exactly two presses are allowed: one there,
  // one back.
  expect(presses()).toMatchObject([
    { element: 'a.villageStatistics', leadsTo: '/village/statistics', trusted: true },
    { element: 'a.village.buildingView', trusted: true },
  ]);
  expect(page.url()).toBe(`${world.worldUrl}/dorf2.php`);
});

test.each<{
  address?: string;
  /**
   * A row may leave this and the scenario out: undefined passed on to open falls back to its empty
   * defaults.
   */
  states?: StatePatch;
  scenario?: Scenario;
  expected: object;
  /**
   * The full sequence of pressed elements. With another tab open last it is three long: the
   * statistics link, the tab of the overview, then the way back.
   */
  pressed: string[];
  why: string;
}>([
  {
    scenario: { player: { plus: false } },
    expected: { state: 'plus-not-confirmed', overview: null },
    pressed: [],
    why: 'without Plus nothing is pressed',
  },
  {
    address: '/village/statistics',
    expected: { state: 'ready', observation: { restored: true } },
    pressed: ['a.village.resourceView'],
    why: 'the overview is open already',
  },
  {
    states: { statistics: { opensOn: 'resources' } },
    expected: { state: 'ready' },
    pressed: ['a.villageStatistics', 'a', 'a.village.resourceView'],
    why: 'another tab was open last',
  },
  {
    states: { statistics: { opensOn: 'resources', overviewTab: 'hidden' } },
    expected: {
      state: 'unavailable',
      errors: [{ route: '/village/statistics/overview', reason: 'statistics-overview-tab-not-found' }],
      observation: { restored: true },
    },
    pressed: ['a.villageStatistics', 'a.village.resourceView'],
    why: 'the tab of the overview is hidden',
  },
  {
    states: { statistics: { table: 'missing' } },
    expected: {
      state: 'unavailable',
      reason: 'statistics-read-failed',
      overview: { reason: 'overview-table-missing' },
    },
    pressed: ['a.villageStatistics', 'a.village.resourceView'],
    why: 'the page has no table',
  },
  {
    states: { statistics: { rows: 'cellMissing' } },
    expected: { state: 'ready', overview: { villages: [{ constructionActivity: { state: 'unknown' } }, {}, {}] } },
    pressed: ['a.villageStatistics', 'a.village.resourceView'],
    why: 'a cell is missing',
  },
])('statistics: $why', async ({ address = '/dorf1.php', states, scenario, expected, pressed }) => {
  const { page, presses } = await open(address, { states, scenario });
  const { runVillageStatisticsRefreshQueueCycle } = runtimeFor();
  // The cycle reports ok even where the snapshot is unavailable: having run and having found an
  // overview are separate answers.
  await expect(runVillageStatisticsRefreshQueueCycle(page)).resolves.toMatchObject({ ok: true, snapshot: expected });
  expect(presses().map(({ element }) => element)).toEqual(pressed);
});

test('reads how long each training building is busy', async () => {
  const { page } = await open('/dorf1.php');
  const oakford = villageOf(OAKFORD);
  const startsAt = world.state().now;
  // Three units at 103,000 ms each take 309,000 ms, so the order ends 309 seconds after now. It
  // must be added before the page is loaded, as the table is read from that page.
  oakford.training.push({
    id: 9_001,
    gid: 19,
    unit: 't1',
    count: 3,
    finished: 0,
    msEach: 103_000,
    endsAt: startsAt + 309_000,
  });
  const route = '/village/statistics/troops/training';
  await tab.goto(world.worldUrl + route);
  // Only this step touches the page. The two below work on the returned evidence, so the table is
  // built and parsed outside the browser.
  const evidence = await observeInPage(page, observeStatisticsDocumentEvidence);
  // The same instant at which the world's clock stands; the finishing time is counted from it.
  const snapshot = buildStatisticsTableSnapshot({ route, evidence, observedAt: '2030-01-01T00:00:00.000Z' });
  // String turns the building number into its own name, which is why '19' is expected below.
  const { complete, columns, villages } = parseTroopTrainingPage(snapshot, { resolveBuildingName: String });
  expect(complete).toBe(true);
  expect(columns.map(({ buildingType }) => buildingType)).toEqual([19, 20, 21]);
  // One row for each village, its cells in the order of the columns above; the added order is the
  // only one shown with a duration.
  expect(villages.map(({ cells }) => cells.map(({ state }) => state))).toEqual([
    ['duration', 'dot', 'none'],
    ['dot', 'none', 'none'],
    ['none', 'none', 'none'],
  ]);
  // 309 seconds are 5 minutes and 9 seconds, so midnight becomes 00:05:09.
  expect(villages[0]?.cells[0]).toMatchObject({
    gid: 19,
    buildingName: '19',
    remainingSeconds: 309,
    finishesAt: '2030-01-01T00:05:09.000Z',
  });
});
