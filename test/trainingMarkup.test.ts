/*
 * Checks the readers and page steps of training against small pieces of markup, without the
 * practice world. The helpers build a form, a queue table, a unit block, a quick link or a village
 * centre as strings; show puts them into one shared tab and hands it over as a game page. Tables
 * of cases then pin down what is accepted and what is refused, mostly that a doubtful value
 * becomes null or a named reason instead of a guess. Navigation is replaced by a stub, so that a
 * result tells which way was chosen.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { TrainingBuildingType } from '../src/config/village.ts';
import { formSentBy } from '../src/game/forms.ts';
import {
  openTrainingBuildingForActiveVillage,
  type TrainingRoute,
} from '../src/modules/military/page/openTrainingBuilding.ts';
import { enterAndVerifyTrainingAmount } from '../src/modules/military/page/orderEntry.ts';
import { createTrainingPageSide, type PageSideNavigation } from '../src/modules/military/page/pageSide.ts';
import { readTrainingPage } from '../src/modules/military/page/trainingPage.ts';
import { getTrainMaxForUnit, planTraining } from '../src/modules/military/singleBarracks/planTraining.ts';
import { asGamePage, type GamePage } from '../src/utils/gamePage.ts';
import { setHumanPace } from '../src/utils/pace.ts';
import { launchBrowser } from './browser.fixture.ts';

let browser: Browser;
/**
 * Shared by the tests here: each show replaces the whole content, so a page must not be used after
 * the next one is shown.
 */
let tab: Page;

beforeAll(async () => {
  setHumanPace(50);
  vi.spyOn(console, 'log').mockImplementation(() => {});
  browser = await launchBrowser();
  tab = await browser.newPage();
});
afterAll(() => browser.close());

/** Forms of the game's pages that the practice world never writes. */
async function show(markup: string): Promise<GamePage> {
  await tab.setContent(`<body style="margin: 200px">${markup}</body>`);
  return asGamePage(tab);
}

/**
 * The two lists are separate because the same unit may stand in both.
 */
const form = (favourites = '', others = '') =>
  `<form name="snd"><div class="trainUnits"><div id="favouriteTroops">${favourites}</div><div id="nonFavouriteTroops">${others}</div></div></form>`;
/**
 * The closing row holds the number 5 but is no order, so a reader that takes it for one gives a
 * wrong end.
 */
const table = (...rows: string[]) =>
  `<table class="under_progress"><tbody>${rows.join('')}<tr class="next"><td>5</td></tr></tbody></table>`;
/**
 * The argument closes the span's opening tag itself, so a case can set attributes, text or both.
 */
const row = (timer: string) => `<tr><td class="dur"><span class="timer" ${timer}</span></td></tr>`;
const icon = (name: string, value: string) => `<div><i class="${name}"></i><span class="value">${value}</span></div>`;
/**
 * Takes the number that a click fills in and the number shown apart from each other, so that a
 * case can make them disagree.
 */
const maxLink = (filled: number, text: string) => `<a onclick="$(this).find('input').val( ${filled} )">${text}</a>`;
/**
 * Three of the four costs. Used alone it makes a block whose cost is incomplete, which must be
 * read as null.
 */
const COSTS = icon('r1Big', '1,100') + icon('r2Big', '2') + icon('r3Big', '3');
const unit = (
  cta: string,
  costs = COSTS + icon('r4Big', '0'),
) => `<div class="innerTroopWrapper" data-troopid="t3"><div class="details">
  <div class="tit"><a><img class="unit u23"></a><a> Pathfinder</a><span class="furtherInfo">(Present: \u202d1.234\u202c)</span></div>
  <div class="resourceWrapper">${costs}${icon('cropConsumptionBig', '2')}</div>
  <div class="inlineIcon duration"><span class="value">27:00:05</span></div><div class="cta"><input name="t3">${cta}</div></div></div>`;

// The latest end counts, 2,400 among 120, 2,400 and 900. A clock text is used where no attribute
// has a number: 1:02:03 is 3,723 s. A table without a form, a table without orders, or one
// unreadable time such as 1:02 or 1:60:00 makes the whole answer null, since the true end could be
// later.
test.each([
  [form(), 0],
  [table(row('value="9">')), null],
  [form() + table(), null],
  [form() + table(row('value="120">'), row('value="2400">'), row('value="900">')), 2_400],
  [form() + table(row('value="x" data-value="75">0:00:01')), 75],
  [form() + table(row('>1:02:03')), 3_723],
  [form() + table(row('value="9">'), row('>1:02')), null],
  [form() + table(row('>1:60:00')), null],
])('the queue of page %# ends in the seconds it proves', async (markup, endSeconds) => {
  expect((await readTrainingPage(await show(markup))).queue.endSeconds).toBe(endSeconds);
});

// A maximum counts only if one link both shows and fills in the same number: 11 against 12, a text
// in brackets or two links give null. Dots, commas and direction marks around a number are
// dropped, and a duration may pass a day: 27:00:05 is 97,205 s.
test.each([
  [
    unit(maxLink(0, '0')),
    { max: 0, name: 'Pathfinder', present: 1_234, unitClass: 'u23', secondsPerUnit: 97_205, upkeep: 2 },
  ],
  [unit(maxLink(1_200, '1,200'), COSTS), { max: 1_200, cost: null }],
  [unit(maxLink(11, '12')), { max: null, cost: { r1: 1_100, r2: 2, r3: 3, r4: 0 } }],
  [unit(maxLink(12, '(12)')), { max: null }],
  [unit(maxLink(12, '12').repeat(2)), { max: null }],
])('unit block %# is read, and wins over its twin in the other list', async (block, expected) => {
  // The twin offers 7 in the second list. Exactly one unit may come back, and it must be the one
  // from the favourites.
  expect((await readTrainingPage(await show(form(block, unit(maxLink(7, '7')))))).units).toMatchObject([expected]);
});

test('stock, production, storage and an order are read as the game writes them', async () => {
  // Only the plain number 5.5 is taken over. The quoted "6", the l4 entry and the block under a
  // quoted maxStorage all come back as null.
  const script =
    '<script>var resources = { production: {"l1": 5.5, "l2": "6", "l4": 9}, "maxStorage": {"l1": 800} };</script>';
  const order = `<tr><td class="desc"><img class="unit u21"> 1\u00a0200 Phalanx</td><td class="dur"><span class="timer" value="5"></span></td>
    <td class="fin"><span>9:05</span></td></tr>`;
  // A negative stock is refused as null, while free crop may be negative, here with a typographic
  // minus sign. The missing l3 is null and not zero.
  const stock = '<i id="l1">-5</i><i id="l2">12.345</i><i id="stockBarFreeCrop">\u22121.050</i>';
  expect(await readTrainingPage(await show(form() + table(order) + stock + script))).toMatchObject({
    queue: { rows: [{ unitClass: 'u21', count: 1_200, seconds: 5, finishClock: '9:05', cancellable: false }] },
    stock: { r1: null, r2: 12_345, r3: null, freeCrop: -1_050 },
    production: { r1: 5.5, r2: null, r4: null },
    maxStorage: { r1: null },
  });
});

/**
 * The village view and the village check succeed at once, but opening a slot fails. The reason
 * village-centre-slot-open-failed therefore means that the step before it found one slot and tried
 * to open it.
 */
const navigation: PageSideNavigation = {
  navigateToVillageView: async () => ({ ok: true, clicked: false, url: '' }),
  openCityBuildingSlot: async () => ({ ok: false, code: 'navigation-slot-not-resolved', details: {} }),
  ensureSafePage: async () => ({ success: true, url: '' }),
  verifyActiveVillage: async () => true,
};
const box = (link = '') => `<div id="sidebarBoxActiveVillage">${link}</div>`;
/**
 * The click changes only the address's hash, which leaves a trace without leaving the page.
 * Attributes of a case come first, and HTML keeps the first of two equal attributes, so a case may
 * put in an onclick of its own.
 */
const link = (attributes: string) =>
  box(`<a ${attributes} onclick="location.hash = Math.random(); return false">to the barracks</a>`);
const centre = (...slots: [string, number][]) =>
  `<div id="villageContent">${slots.map(([id, gid]) => `<div class="buildingSlot" data-aid="${id}" data-gid="${gid}"></div>`).join('')}</div>`;
const NAMED = 'data-load-tooltip-data="BarracksManagement"';
const ARRIVED = '<div id="build" class="gid19"></div>';
const CENTRE = centre(['22', 19]);

// Arrival needs both a changed address and the building's page; either one alone is not confirmed.
// A disabled link counts as proof of absence only without a tooltip or building address; otherwise
// the village centre decides. There the same slot listed twice is one slot, but two slots are
// ambiguous. With the route quick-link nothing else is tried, except for the great barracks, which
// are looked up in the centre all the same.
test.each<[string, string, TrainingRoute?, TrainingBuildingType?]>([
  ['quick-link', link('href="/build.php?gid=19"') + ARRIVED],
  ['quick-link-arrival-not-confirmed', link('href="/build.php?gid=19"'), 'quick-link'],
  ['quick-link-arrival-not-confirmed', link('href="/build.php?gid=19" onclick="return false"') + ARRIVED, 'quick-link'],
  ['building-absent', link(`class="disabled" href="#" ${NAMED}`) + CENTRE],
  [
    'village-centre-slot-open-failed',
    link(`class="disabled" href="#" data-load-tooltip="quickLink" ${NAMED}`) + CENTRE,
  ],
  ['village-centre-slot-open-failed', link(`class="disabled" href="?gid=19" ${NAMED}`) + CENTRE],
  ['village-centre-slot-open-failed', link('href="?gid=190"') + CENTRE],
  ['village-centre-slot-open-failed', box() + box() + CENTRE],
  ['quick-link-unavailable', box() + CENTRE, 'quick-link'],
  ['village-centre-slot-open-failed', box() + centre(['22', 19], ['22', 19])],
  ['village-centre-slot-ambiguous', link('href="?gid=19"') + centre(['22', 19], ['23', 19]), 'village-centre'],
  ['village-centre-slots-unreadable', box() + centre(['x', 19])],
  ['village-centre-slots-unreadable', box()],
  ['building-absent', CENTRE, 'quick-link', 'greatBarracks'],
])('opening ends with "%s", case %#', async (expected, markup, route, type = 'barracks') => {
  // Only the case that should arrive gets a long wait. The others use up their whole timeout, so
  // theirs is short.
  const options = { readyTimeoutMs: 0, arrivalTimeoutMs: expected === 'quick-link' ? 5_000 : 300, route };
  const opened = await openTrainingBuildingForActiveVillage(await show(markup), navigation, { type }, options);
  expect(opened.success ? opened.via : opened.reason).toBe(expected);
});

test('the barracks of another village, where the owner had gone, are not trained in and prove no order', async () => {
  const page = await show(link('href="/build.php?gid=19"') + ARRIVED);
  // Answers as if village 20002 were the active one, whatever the caller expects.
  const elsewhere: PageSideNavigation = { ...navigation, verifyActiveVillage: async (_, id) => id === '20002' };
  const open = (expectedVillageId: string) =>
    openTrainingBuildingForActiveVillage(page, elsewhere, { type: 'barracks' }, { expectedVillageId });
  expect(await open('20001')).toMatchObject({ success: false });
  expect(await open('20002')).toMatchObject({ success: true, via: 'quick-link' });
  const { readAfterPress } = createTrainingPageSide(page, elsewhere);
  // A page read in the wrong village gives null, so its queue cannot be taken as proof of the
  // order.
  expect([await readAfterPress('20001'), await readAfterPress('20002')]).toEqual([null, expect.anything()]);
});

// The second field rewrites 12 to 012 once and marks that in its title, so the retry succeeds.
// With maxlength 1 only one digit stays. The last two cases close the tag and add another field: a
// visible t4 that holds 7 changes the order, a hidden one does not.
test.each([
  ['', { success: true, retried: false }],
  [
    `oninput="if (this.value === '12' && !this.title) this.title = this.value = '012'"`,
    { success: true, retried: true },
  ],
  ['maxlength="1"', { success: false, reason: 'amount-verification-failed' }],
  ['><input name="t4" value="7"', { success: false, reason: 'form-changed' }],
  ['><input type="hidden" name="tab" value="7"', { success: true }],
])('an amount typed into a field with %j', async (attributes, expected) => {
  const page = await show(`<form name="snd"><input name="t3" value="0" ${attributes}></form>`);
  const order = { unitId: 'u3', amount: 12 };
  expect(await enterAndVerifyTrainingAmount(page, formSentBy(page, 'input'), order)).toMatchObject(expected);
});

// A max or data-max attribute wins over the link's 9, and 1.234 is read as 1,234. A bracketed 37
// wins over the 9 that the click fills in, and where the text has no number the click's 15 is
// used. An empty element is passed over for the next one. The last field has u3 only among other
// classes and yields 0.
test.each([
  [`<div class="cta"><input name="t3" max="12">${maxLink(9, '9')}</div>`, 12],
  [`<div class="row"><input name="u3" data-max="1.234"></div>`, 1_234],
  [`<div class="details"><input class="u3">${maxLink(9, '(37)')}</div>`, 37],
  [`<p><input name="t3"><a onclick='$.find("input").val(15)'>all</a></p>`, 15],
  [`<p><input name="t3"><b class="max"></b><b class="maxUnits" data-max="8"></b></p>`, 8],
  [`<div class="cta"><input class="text unit u3">${maxLink(9, '9')}</div>`, 0],
])('the simple plan finds the maximum of page %#', async (markup, max) => {
  expect(await getTrainMaxForUnit(await show(markup), 'u3')).toBe(max);
});

test('the simple plan names amount, field and button', async () => {
  const page = await show(link('href="?gid=19"') + ARRIVED + form(unit(maxLink(25, '25'))));
  const deps = {
    config: { maxTrainingQueueTime: 14_400, batchSize: 10 },
    navigation,
    detectAuthRequired: async () => null,
  };
  // The batch size decides, 10 out of a possible 25. Unit 3 belongs to the field t3.
  expect(await planTraining(page, deps, { unitId: 3 })).toMatchObject({
    action: 'train',
    amount: 10,
    selector: 'input[name="t3"]',
  });
});
