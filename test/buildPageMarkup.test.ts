/*
 * Puts small fragments of game markup into a real browser page and checks what the page readers
 * make of them. One browser and one tab serve the whole run: show replaces the body of that tab
 * and returns it as a game page, which the test then hands to a reader. Because the body is
 * replaced as a whole, no case sees the markup of the one before it. The tables pair an odd form
 * with its reading, and where a form is contradictory they expect null, a warning or a named
 * reason instead of a guess.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { MOVEMENTS } from '../src/game/frame.ts';
import {
  constructActionIdentityHolds,
  readConstructActionIdentity,
} from '../src/modules/economy/executor/choicePage.ts';
import { observeConstructionActionCapability } from '../src/modules/economy/executor/constructionActionReader.ts';
import { readDorf2SlotObservation } from '../src/modules/economy/reading/centreSlotReader.ts';
import { getTravianBuildQueue } from '../src/modules/economy/reading/gameQueueReader.ts';
import {
  readTroopMovementsInPage,
  readTroopsAtHomeInPage,
} from '../src/modules/economy/reading/passive/troops.page.ts';
import { readTroopMovements, readTroopsAtHome } from '../src/modules/economy/reading/passive/troops.ts';
import { readProductionPerHour } from '../src/modules/economy/reading/production.ts';
import { getVillageBuildQueueLimit } from '../src/modules/economy/reading/queueLimitReader.ts';
import { getEconomySnapshot, getUpgradeCostFromPage } from '../src/modules/economy/reading/stockReader.ts';
import { readResourceFieldAnchorsInPage } from '../src/modules/economy/reading/village.page.ts';
import { asGamePage, type GamePage } from '../src/utils/gamePage.ts';
import { launchBrowser } from './browser.fixture.ts';

let browser: Browser;
let tab: Page;

beforeAll(async () => {
  browser = await launchBrowser();
  tab = await browser.newPage();
  // The route has to stand before goto, so that the navigation itself is answered from here with
  // an empty body. The tab still ends up with a dorf2.php address, although nothing was fetched
  // from a server.
  await tab.route('**/*', (route) => route.fulfill({ contentType: 'text/html', body: '<body></body>' }));
  await tab.goto('https://ts1.example.com/dorf2.php');
});
afterAll(() => browser.close());

/** Forms of the game's pages that the practice world never writes. */
async function show(markup: string): Promise<GamePage> {
  // Assigning innerHTML drops the former content and parses the new one, so an onclick in the
  // markup is there to be read but does not run by itself. The tagName is returned because a plain
  // string can be passed back from the browser, where the element itself would be of no use.
  await tab.$eval('body', (body, html) => Object.assign(body, { innerHTML: html }).tagName, markup);
  return asGamePage(tab);
}

/**
 * The four amounts in four forms: grouped by a dot between invisible direction marks, grouped by
 * spaces, held in the value of an input, and negative. The 0 and the -5 are real amounts and must
 * not be taken for missing ones.
 */
const STOCK = '<i id="l1">\u202d1.234\u202c</i><i id="l2"> 12 345 </i><input id="l3" value="0"><i id="l4">-5</i>';

// Where a bar holds two values, the one inside the capacity element counts: 1200, not 1. The last
// row has a bar that says "n/a" beside a readable 600, and expects null: a bar that is present but
// unreadable is not replaced by the older form.
test.each([
  ['<p id="stockBar$"><b class="value">1</b><b class="capacity"><b class="value">1,200</b></b></p>', 1200],
  ['<p id="stockBar$"><b class="value">900</b> of 5</p>', 900],
  ['<p id="stockBar$">800</p>', 800],
  ['<p class="%"><b class="capacity"><b class="value">700</b></b></p>', 700],
  ['<p class="%Capacity">600</p>', 600],
  ['<p id="stockBar$">n/a</p><p class="%Capacity">600</p>', null],
])('the storages of %s hold %s', async (form, capacity) => {
  // "stockBar$" becomes "stockBarWarehouse" and "%Capacity" becomes "warehouseCapacity", so one
  // form serves both storages.
  const of = (name: string) => form.replaceAll('$', name).replaceAll('%', name.toLowerCase());
  expect(await getEconomySnapshot(await show(STOCK + of('Warehouse') + of('Granary')))).toEqual({
    currentResources: { wood: 1234, clay: 12_345, iron: 0, crop: -5 },
    maxCapacity: { warehouse: capacity, granary: capacity },
  });
});

test('a stock of which one amount is missing is unknown', async () => {
  // Renaming l3 takes away the iron amount alone, yet the whole stock is expected to be null, so
  // that no caller reckons with three known amounts and a gap.
  expect((await getEconomySnapshot(await show(STOCK.replace('l3', 'l9')))).currentResources).toBeNull();
});

// A separator counts only between full groups of three digits and only if it is the same
// throughout: "1 234 567" is a number, while "1,23" and "1,234.567" are not. A negative price,
// lumber named twice and lumber not named at all are unknown as well.
test.each([
  [['\u202d1.234\u202c'], 1234],
  [['1 234 567'], 1_234_567],
  [['1,23'], null],
  [['12\u00a0345'], 12_345],
  [['1,234.567'], null],
  [['-5'], null],
  [['5', '5'], null],
  [[], null],
])('a price of %j lumber reads %s', async (texts, wood) => {
  const entry = (icon: number, text: string) =>
    `<p class="inlineIcon resource"><i class="r${icon}Big"></i><b class="value">${text}</b></p>`;
  // Each text becomes a lumber entry of its own, so two texts give lumber twice and an empty list
  // leaves it out. The other four icons read 7 in each case, which leaves lumber as the sole cause
  // of a null.
  const entries = [...texts.map((text) => entry(1, text)), ...[2, 3, 4, 5].map((icon) => entry(icon, '7'))].join('');
  const page = await show(`<div class="contractWrapper"><div class="resourceWrapper charges">${entries}</div></div>`);
  // A null lumber makes the expected cost null as a whole. The shortcut with && works because no
  // row expects a price of 0. The entry of icon 5 has no place in the result.
  expect(await getUpgradeCostFromPage(page)).toEqual(wood && { wood, clay: 7, iron: 7, crop: 7 });
});

const CANCEL = 'showCancelBuildingDialog(12, 7);';

// The handler must be one single cancel call with an id above 0; spaces within it do no harm, but
// a second call or a statement before it leaves the event id null. The seconds come from the
// attributes, not from the text 0:02:00, which is the same in each row. If both attributes are
// there they must agree: 120 against 119 gives null and a mismatch warning, while a lone 0 is a
// valid time.
test.each([
  [CANCEL, 'value="120"', { eventId: 12, remainingSeconds: 120 }, []],
  [` showCancelBuildingDialog( 12 ,7)`, 'data-value="0"', { queueEntryId: '12', remainingSeconds: 0 }, []],
  [CANCEL, 'value="120" data-value=""', { remainingSeconds: null }, ['timer-invalid']],
  [CANCEL, 'value="120" data-value="119"', { remainingSeconds: null }, ['timer-mismatch']],
  [CANCEL + CANCEL, '', { eventId: null }, ['event-id-invalid', 'timer-missing']],
  ['showCancelBuildingDialog(0, 7)', 'value="1"', { eventId: null }, ['event-id-invalid']],
  [`ask(); ${CANCEL}`, 'value="1"', { eventId: null }, ['event-id-invalid']],
])('a queue row with %s and a timer of %s', async (onclick, timer, entry, warnings) => {
  // The name is broken over two lines and shares its paragraph with the level, so the reader has
  // to join the white space and split off "5. Stufe" as level 5. The second, empty list must add
  // no entry, since toMatchObject also compares the length of arrays.
  const page = await show(`<div class="buildingList"><ul><li><a></a><a onclick="${onclick}"></a>
    <p class="name">Main\n Building <b class="lvl">5. Stufe</b></p>
    <p class="buildDuration"><b class="timer" ${timer}>0:02:00</b></p></li></ul></div><div class="buildingList"></div>`);
  expect(await getTravianBuildQueue(page)).toMatchObject({
    entries: [{ buildingName: 'Main Building', targetLevel: 5, displayTime: '0:02:00', ...entry }],
    warnings: warnings.map((warning) => `travian-build-queue-${warning}`),
  });
});

// An empty body may be a page that is still loading, so its count is unknown. Once a building slot
// is on the page, the missing list means that nothing is being built, and the count is 0.
test('no list is an empty queue only on a view that has been drawn', async () => {
  expect(await getTravianBuildQueue(await show(''))).toMatchObject({ complete: false, activeCount: null });
  expect(await getTravianBuildQueue(await show('<p class="buildingSlot">'))).toMatchObject({
    complete: true,
    activeCount: 0,
  });
});

const slot = (wrapper: string, anchor: string) => `<div class="buildingSlot" ${wrapper}><a ${anchor}></a></div>`;
const MAIN = 'data-aid="26" data-gid="15"';

// The rows settle which source wins: data-aid goes before the id in the address, and the wrapper's
// data-aid before the anchor's. An unknown gid 99 is kept, but without a building key. Two
// drawings of one slot that differ only in underConstruction give one slot with that part null. A
// contradiction about the state itself, such as an empty slot with level 3, rejects the slot.
test.each([
  [slot('', 'href="build.php?id=26" class="gid15 level3 maxLevel"'), { buildingKey: 'mainBuilding', isMaxLevel: true }],
  [slot('', 'href="build.php?id=20" data-aid="26" class="gid99 level3"'), { gid: 99, buildingKey: null }],
  [slot('data-aid="26" data-gid="0"', 'data-aid="20" class="emptyBuildingSlot"'), { empty: true }],
  [slot('data-aid="26"', ''), { empty: true }],
  ['<div class="buildingSlot emptyBuildingSlot" data-aid="26" data-gid="0"><a></a></div>', { empty: true }],
  [slot(MAIN, 'class="level3"') + slot(MAIN, 'class="level3 underConstruction"'), { underConstruction: null }],
  [slot('data-aid="26" data-gid="0"', ''), 'ambiguous-slot-state'],
  [slot(MAIN, 'class="emptyBuildingSlot level3"'), 'ambiguous-slot-state'],
  [slot(MAIN, 'class="level" data-level="x"'), 'invalid-slot-state'],
])('the slot %s reads %j', async (markup, expected) => {
  const { slots, diagnostics } = await readDorf2SlotObservation(await show(markup));
  // A string as the expected value stands for a refusal: no slot is returned, and one rejection
  // carries that string as its reason. An object stands for one accepted slot 26 and no rejection.
  expect(slots).toMatchObject(typeof expected === 'string' ? [] : [{ slotId: 26, ...expected }]);
  expect(diagnostics?.rejectedObservations).toMatchObject(typeof expected === 'string' ? [{ reason: expected }] : []);
  // Accepted or rejected, slot 26 has been dealt with by the main reader, so it must not turn up
  // again among the candidates that only the wider scan finds.
  expect(diagnostics?.broaderScanOnlyCandidates.map(({ slotIdCandidate }) => slotIdCandidate)).not.toContain('26');
});

test('a slot drawn in a new way is named in the diagnostics, without the rest of its address', async () => {
  const page = await show('<p class="gid5"><a href="/build.php?id=30&secret=1&gid=5"></a></p>');
  // The id and gid stay in the reported address and the parameter "secret" is dropped, so
  // diagnostics do not carry values that are not needed to name the slot.
  expect((await readDorf2SlotObservation(page)).diagnostics?.broaderScanOnlyCandidates).toEqual([
    { slotIdCandidate: '30', href: '/build.php?id=30&gid=5', dataAid: null, classNames: ['gid5'] },
  ]);
});

test('fields, production, troops and movements in their odd forms', async () => {
  // Cells and rows are left open on purpose of brevity; the HTML parser closes them when the next
  // one begins or the table ends.
  const production = (icon: string, text: string) =>
    `<tr><td class="ico"><i class="${icon}"></i><td class="num">${text}`;
  const unit = (id: string, count: string) => `<tr><td><img class="unit ${id}"><td class="num">${count}`;
  const header = '<tr><th class="troopMovements">';
  const movement = (type: string, count: string, timer: string) =>
    `<tr><td class="typ"><img class="${type}"><td><div class="mov"><span>${count}</span></div><div class="dur_r"><b class="timer" value="${timer}"></b></div>`;
  const page =
    await show(`<a href="build.php?id=7" data-aid="5" class="gid2"></a><a href="build.php?id=8" class="gid4 level3"></a>
    <a href="build.php?id=26" class="gid15 level3"></a><p>Romans</p>
    <table id="production">${production('r1', '1')}${production('r1', '2')}${production('r2', '1.500')}${production('r4', '\u221230')}</table>
    <table id="troops">${unit('uhero', '1')}${unit('u21', '5')}${unit('u40', '?')}${unit('u51', '7')}</table>
    <table id="movements">${header}${header}${movement('def1', '1.234 Angriffe', '3:00')}${movement('att2', '12345', ' 360 ')}</table>`);

  // The first link takes its id from data-aid, 5 and not 7, and has no level class, which reads as
  // level 0. The link with id 26 is a building in the centre and is left out.
  expect(await page.$$eval('a', readResourceFieldAnchorsInPage)).toMatchObject([
    { aid: '5', level: 0 },
    { aid: '8', level: 3 },
  ]);
  // Wood is listed twice and iron not at all, and both are null rather than a sum or a 0. The crop
  // uses the typographic minus sign, which must still give -30.
  expect(await readProductionPerHour(page)).toEqual({ wood: null, clay: 1500, iron: null, crop: -30 });
  // The total of 12 is 5 and 7: the hero is listed but not counted, and the unreadable count of
  // u40 adds nothing. A unit of an unknown kind still counts.
  expect(readTroopsAtHome(await page.evaluate(readTroopsAtHomeInPage))).toMatchObject({
    troopTotal: 12,
    units: [{ kind: 'hero' }, { kind: 'troop', tribe: 'gaul' }, { kind: 'animal', count: null }, { kind: 'unknown' }],
  });
  // "1.234 Angriffe" gives 1234 in spite of the word after it. A timer value of "3:00" is not a
  // number of seconds and reads null, whereas spaces around 360 are ignored. The first row's
  // section had to be assumed, the second's follows from its picture.
  expect(readTroopMovements(await page.evaluate(readTroopMovementsInPage, MOVEMENTS)).rows).toMatchObject([
    { section: 'unknown', assumed: true, count: 1234, seconds: null },
    { section: 'outgoing', kind: 'attack', assumed: false, count: 12_345, seconds: 360 },
  ]);
  // The page names the Romans, and three orders at a time are expected with Plus. If nothing is
  // known of Plus, the careful answer is 1.
  expect(await getVillageBuildQueueLimit(page, { hasTravianPlus: true })).toBe(3);
  expect(await getVillageBuildQueueLimit(page, {})).toBe(1);
});

// The attempted level is 4, so a button for level 5 is refused. A label may stand in the value
// attribute, and a waiting loop inside the "none" element does not count. Finishing at once, gold
// and purple buttons, videos, demolition, training and the second section are ruled out, whatever
// the case or spacing of the words.
test.each([
  ['<button class="green" value="Ausbau auf Stufe 4"></button><span class="none">(waiting loop)</span>', 'build-now'],
  ['<button class="build">Upgrade to level 4</button> (Waiting loop)', 'waiting-loop'],
  ['<button class="build">Upgrade to level 5</button>', 'target-level-mismatch'],
  ['<button class="build">Finish immediately</button>', 'no-actionable-control'],
  ['<button class="build"><i class="finishNow"></i>Build</button>', 'no-actionable-control'],
  ['<button class="green Gold">Build</button>', 'no-actionable-control'],
  ['<button class="build Purple">Build</button>', 'no-actionable-control'],
  ['<button class="build" onclick="videofeature . openVideo()">Build</button>', 'no-actionable-control'],
  ['<p class="section2"><button class="build">Build</button></p>', 'no-actionable-control'],
  ['<button class="build" onclick="Demolish()">Build</button>', 'no-actionable-control'],
  [
    '<button class="green startTraining">Build</button><button class="green" type="Submit">Go</button>',
    'no-actionable-control',
  ],
])('the upgrade block with %s is %s', async (buttons, expected) => {
  const page = await show(
    `<div id="build" class="gid10 level3"><div class="upgradeBuilding"><div class="section1">${buttons}</div></div></div>`,
  );
  const upgradeBlock = { expectedGid: 10, expectedLevel: 3 };
  const { reason, capability } = await observeConstructionActionCapability(page, {
    attemptedTargetLevel: 4,
    upgradeBlock,
  });
  // A refusal has a reason and a usable button has a capability, so one expected column covers
  // both outcomes.
  expect(reason ?? capability).toBe(expected);
});

const ORDER = "'dorf2.php?id=27&gid=10&action=build'";

// The order holds for one single assignment to the expected address within a known list. The same
// handler in "build_list_soon", the order given twice, or an address on another host does not
// hold, although slot 27 and gid 10 match in all four rows.
test.each([
  [`location = ${ORDER}`, 'list', true],
  [`location = ${ORDER}`, 'build_list_soon', false],
  [`location = ${ORDER}; location.href = ${ORDER}`, 'list', false],
  [`location = ${ORDER.replace('dorf2', '//elsewhere.example.com/dorf2')}`, 'list', false],
])('a button that does %s in #%s orders the building: %s', async (onclick, list, holds) => {
  const page = await show(`<div id="${list}"><p class="section1"><button onclick="${onclick}"></button></p></div>`);
  const identity = await readConstructActionIdentity(page.locator('button'), { slotId: 27, gid: 10 });
  expect(constructActionIdentityHolds(identity)).toBe(holds);
});
