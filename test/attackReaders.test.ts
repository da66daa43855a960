/*
 * Shows small pieces of game markup in a real browser and compares what the page readers make of
 * them. `show` stores the markup and opens an address; the route from `beforeAll` answers every
 * request of the tab with that markup, so the game itself is never asked. Tab and markup are
 * shared by all tests, which therefore have to run one after another. The query is part of the
 * input, as the proof of the list also looks at the address.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import {
  proveIncomingAttacksContext,
  scrapeRallyPointIncomingAttacks,
} from '../src/modules/attackDetection/page/incomingList.ts';
import { createListPager } from '../src/modules/attackDetection/page/listPager.ts';
import {
  scrapeSidebarVillageCandidates,
  scrapeVillageMovementAttackCount,
  scrapeVillageSnapshot,
  verifyActiveVillageIsExpected,
} from '../src/modules/attackDetection/page/villageReaders.ts';
import { asGamePage, type GamePage } from '../src/utils/gamePage.ts';
import { launchBrowser } from './browser.fixture.ts';

/**
 * The village that the readers are told they are looking at. Its id is also the target of an
 * attack whose table names none.
 */
const VILLAGE = { villageId: '7', villageName: 'Home' };
const FILTER = '<button class="iconFilter"><img class="filterCategory1"></button>';
const RAID = '<table class="troop_details inRaid"></table>';
const ATTACKS_ONLY = 'filter=1&subfilters=1';

const overview = (content: string) => `<div class="data rallyPointOverviewContainer">${content}</div>`;
const attack = (content: string) => overview(`<table class="troop_details inAttack">${content}</table>`);
const infos = (content: string) => attack(`<tbody class="infos"><tr><td>${content}</td></tr></tbody>`);
/**
 * Each pair becomes one row of the movements box: the class of its icon tells the kind of
 * movement, and the text holds the number.
 */
const box = (...rows: [icon: string, text: string][]) =>
  `<div class="villageInfobox movements"><table id="movements">${rows
    .map(
      ([icon, text]) =>
        `<tr><td class="typ"><img class="${icon}"></td><td><div class="mov"><span class="a1">${text}</span></div></td></tr>`,
    )
    .join('')}</table></div>`;

let browser: Browser;
let tab: Page;
let markup = '';

beforeAll(async () => {
  browser = await launchBrowser();
  tab = await browser.newPage();
  // The markup is read when a request comes in and not when the route is set up, so one route
  // serves all tests.
  await tab.route('**/*', (route) => route.fulfill({ contentType: 'text/html; charset=utf-8', body: markup }));
});
afterAll(() => browser.close());

/**
 * The markup must be in place before the tab is sent off, because the answer is made from it
 * during `goto`.
 */
async function show(body: string, query = ATTACKS_ONLY): Promise<GamePage> {
  markup = body;
  await tab.goto(`https://game.test/build.php?${query}`);
  return asGamePage(tab);
}

// In the first row several links carry an id: 770 comes from the link in the role cell, and 451
// from the headline link with a text, past the mark link and the empty one. Direction marks
// vanish, the hard space becomes a blank, and U+2212 before 12 gives -12. For the timer
// `data-value` goes before `value`, so 125 beats 130; an empty or unreadable one falls back to 95,
// where a plain conversion of the empty text would give 0, an attack landing now.
test.each([
  [
    attack(`<thead><tr><td class="role"><a href="/profile/3">Bo</a><a href="/karte.php?d=770">\u202ARaven\u00A0Hollow\u202C</a></td>
      <td class="troopHeadline"><a class="markAttack" href="/karte.php?d=1" onclick="Travian.markAttackSymbol(987)"></a><b><a href="/karte.php?d=2"></a></b><a href="/karte.php?d=451">Bo attacks Home</a></td></tr></thead>
      <tbody class="units"><tr><th class="coords"><i class="coordinateX">(\u202D\u2212\u202D12\u202C</i><i class="coordinateY">\u200E34)</i></th></tr></tbody>`),
    {
      movementId: '987',
      sourceVillageId: '770',
      sourceVillageName: 'Raven Hollow',
      sourceVillageCoords: { x: -12, y: 34 },
      targetVillageId: '451',
      movementTitle: 'Bo attacks Home',
    },
  ],
  [
    overview(`${RAID}<table class="troop_details inSupply"></table>`),
    {
      movementId: null,
      targetVillageId: '7',
      targetVillageDid: '7',
      secondsUntilArrival: null,
      timerText: '',
      exactArrivalTime: null,
    },
  ],
  [
    infos('<span class="timer" data-value="125" value="130">0:02:05</span>'),
    { secondsUntilArrival: 125, timerText: '0:02:05' },
  ],
  [infos('<span class="timer" data-value="abc" value="95"></span>'), { secondsUntilArrival: 95 }],
  [infos('<span class="timer" data-value="" value="95"></span>'), { secondsUntilArrival: 95 }],
  [infos('<div class="at"><span>at \u202D7:05:09\u202C</span> o’clock</div>'), { exactArrivalTime: '7:05:09' }],
  [infos('<div class="at">tomorrow</div>'), { exactArrivalTime: null }],
])('attack table %#', async (body, read) => {
  // `toMatchObject` compares the length of an array too, so the supply table beside the raid must
  // not show up as a second attack.
  expect(await scrapeRallyPointIncomingAttacks(await show(body), VILLAGE)).toMatchObject({ attacks: [read] });
});

// The heading is found whatever its case, and its 12 is taken, not the 3 of the village's own
// troops. A heading in another language costs just the count, but a page without the overview
// container is a failed read.
test.each([
  [
    overview('<h4 class="spacer">Own (3)</h4><h4 class="spacer">INCOMING troops (\u202D12\u202C)</h4>'),
    { success: true, summaryCount: 12 },
  ],
  [overview('<h4 class="spacer">Ankommende Truppen (12)</h4>'), { success: true, summaryCount: null }],
  [RAID, { success: false, attacks: [] }],
])('list %#', async (body, read) => {
  expect(await scrapeRallyPointIncomingAttacks(await show(body), VILLAGE)).toMatchObject(read);
});

// Each row after the first spoils one condition of the complete page, so each reason is tied to
// its own cause. An empty list counts as unproven too: it doesn't show that no attack is coming.
test.each([
  [null, overview(FILTER + RAID), ATTACKS_ONLY],
  ['overview-container-missing', FILTER + RAID, ATTACKS_ONLY],
  ['incoming-filter-control-missing', overview(RAID), ATTACKS_ONLY],
  ['incoming-filter-not-active', overview(FILTER + RAID), 'filter=1'],
  [
    'non-attack-movements-present',
    overview(`${FILTER + RAID}<table class="troop_details inSupply"></table>`),
    ATTACKS_ONLY,
  ],
  ['incoming-attack-tables-missing', overview(FILTER), ATTACKS_ONLY],
])('what is wrong with the list: %s', async (reason, body, query) => {
  expect(await proveIncomingAttacksContext(await show(body, query))).toEqual(
    reason ? { proven: false, reason } : { proven: true },
  );
});

// Image, span and button stand side by side, so the controls must be known by class and not by
// tag. "page 12" gives 12, and the missing "previous" counts as disabled.
test('a paginator of any elements', async () => {
  const controls =
    '<img class="first disabled"><span class="number currentPage">page 12</span><button class="next"></button>';
  const pager = createListPager(await show(overview(`<div class="paginator">${controls}</div>`)), VILLAGE);
  expect(await pager.readRallyPointPaginator()).toEqual({
    present: true,
    currentPage: 12,
    nextEnabled: true,
    firstEnabled: false,
    previousEnabled: false,
  });
});

// Rows with the icon att1 are added up, 1 + 3 = 4, and the 9 of att2 stays out. One text that
// can't be read spoils the whole count, since a 1 in place of 3 would hide attacks.
test.each([
  [box(['att1', '1 Attack'], ['att1', '\u202D3\u202C attacks'], ['att2', '9 Attacks']), { count: 4 }],
  [box(['def1', '2 Reinforcements']), { count: 0 }],
  [box(['att1', '1 Attack'], ['att1', '2 Angriffe']), { reason: 'unparseable-attack-count-text:2 Angriffe' }],
  [box(['att1', '']), { reason: 'unparseable-attack-count-text:empty' }],
  ['<div class="villageInfobox movements"></div>', { reason: 'movements-box-missing' }],
])('movements box %#', async (body, read) => {
  expect(await scrapeVillageMovementAttackCount(await show(body))).toMatchObject(read);
});

test('sidebar and stock, whole or in part', async () => {
  const page = await show(`<div id="sidebarBoxVillageList">
      <div class="listEntry village attack" data-did="7"><i class="name"> Home </i><i class="coordinateX">(\u22123</i></div>
      <div class="listEntry village active" data-did="8"></div><div class="listEntry village" data-did=" "></div></div>
    <div id="stockBar"><div class="warehouse"><div class="capacity"><i class="value">\u202D80'000\u202C</i></div></div>
      <a id="stockBarResource1">9<i class="value">1,234</i></a><a id="stockBarResource2">5 678</a><a id="stockBarResource3">12.345</a><a id="stockBarResource4">\u221212</a></div>`);
  // The third entry has a blank id and is dropped. Coordinates are read one by one, so a missing Y
  // leaves X at -3.
  expect((await scrapeSidebarVillageCandidates(page)).villages).toEqual([
    { ...VILLAGE, villageCoords: { x: -3, y: null }, attackPresent: true },
    { villageId: '8', villageName: null, villageCoords: { x: null, y: null }, attackPresent: false },
  ]);
  expect([await verifyActiveVillageIsExpected(page, '8'), await verifyActiveVillageIsExpected(page, '7')]).toEqual([
    true,
    false,
  ]);
  // Comma, blank, dot and apostrophe all separate thousands here, and the inner value element wins
  // over the loose 9 before it. Crop may be negative, and the granary, which the page lacks, is
  // null and not 0.
  const resources = {
    lumber: 1_234,
    clay: 5_678,
    iron: 12_345,
    crop: -12,
    warehouseCapacity: 80_000,
    granaryCapacity: null,
  };
  // The caller asks for village 7, but the page shows 8 as active, and the snapshot must bear the
  // id of the village whose stock it holds.
  expect(await scrapeVillageSnapshot(page, VILLAGE)).toMatchObject({ snapshot: { villageId: '8', resources } });
  expect(await scrapeSidebarVillageCandidates(await show(''))).toMatchObject({ success: false });
});
