/*
 * Checks in a real browser page how the send tab is read, typed into and reached. Markup from
 * small builders goes through readSendResourcesPage, and its outgoing list on to
 * findMatchingTransports, which tells whether a given load is on its way to a given place. The
 * last test drives openSendResources with stubbed navigation, so that the markup and the reported
 * village ids alone decide the outcome. The browser and its page are shared, and each case sets
 * its own content first.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { findMatchingTransports } from '../src/modules/market/page/deliveryLists.ts';
import { createMarketNavigation, type MarketNavigationDeps } from '../src/modules/market/page/marketNavigation.ts';
import { MARKET_SEND_SELECTORS } from '../src/modules/market/page/selectors.ts';
import { readSendResourcesPage } from '../src/modules/market/page/sendPage.ts';
import { sendFormOn } from '../src/modules/market/send/sendForm.ts';
import { asGamePage } from '../src/utils/gamePage.ts';
import { launchBrowser } from './browser.fixture.ts';

let browser: Browser;
let tab: Page;

beforeAll(async () => {
  browser = await launchBrowser();
  tab = await browser.newPage();
});
afterAll(() => browser.close());

/**
 * The building's level is read from the class, here 20.
 */
const sendTab = (content: string) =>
  `<div id="build" class="gid17 level20"><div id="marketplaceSendResources">${content}</div></div>`;
/**
 * Without content a group shows the game's mark for an empty list, which is different from a list
 * that cannot be read.
 */
const group = (title: string, content = '<div class="noDelivery"></div>') =>
  `<div class="group"><div class="groupHeader"><span class="title">${title}</span></div>${content}</div>`;
const goods = (name: string, value: string) => `<i class="icon ${name}_small"></i><span class="value">${value}</span>`;
/**
 * A row to (-3, 12) whose timer, inside direction marks, reads 1:02:03, which is 3,600 + 120 + 3 =
 * 3,723 seconds. The load and the kind are left to the case, as they decide whether the row
 * matches.
 */
const route = (load: string, kind = 'transport') =>
  `<div class="route"><div class="routeHeader"><div class="otherVillage"><a href="/profile/1">Ada</a>
    <a href="/karte.php?x=-3&amp;y=12">Home</a></div></div><div class="delivery ${kind}">${load}</div>
    <div class="runs"><span class="value">2×</span></div>
    <div class="arriveInAt"><span class="timerReact">\u202D1:02:03\u202C</span></div></div>`;
const outgoing = (routes: string) => sendTab(group('Incoming') + group('Outgoing', routes));
/**
 * The amounts stand in the denominators, while the inputs stay without a value. Stock is therefore
 * readable and the typed amounts are null.
 */
const stock = (...amounts: string[]) =>
  ['lumber', 'clay', 'iron', 'crop']
    .map((name, i) => `<p class="inputRatio"><input name="${name}"><b class="denominator">${amounts[i]}</b></p>`)
    .join('');
/**
 * The load that the matching looks for: the three other resources must be zero, not merely
 * unknown.
 */
const ONLY_CROP = { wood: 0, clay: 0, iron: 0, crop: 500 };

async function read(markup: string) {
  await tab.setContent(markup);
  return readSendResourcesPage(asGamePage(tab));
}

// A null in the result means that the page does not tell, and it must not be confused with zero.
// One amount that cannot be read, such as -4, voids the whole stock. For merchants the smaller
// figure counts: 3 in the header and 2 on the form give 2 usable, and a capacity of 0 becomes
// null. Lists with familiar titles are found in any order. With unfamiliar ones the second of
// exactly two is taken as outgoing, and with three the choice is not made.
test.each([
  {
    why: 'no form',
    markup: '<div id="build" class="gid17"></div>',
    is: { reason: 'send-resources-context-not-confirmed', context: { building: true, sendResources: false } },
  },
  {
    why: 'a form not drawn yet',
    markup: sendTab(''),
    is: {
      marketplaceLevel: 20,
      stock: null,
      merchants: { usable: null },
      sendButton: { disabled: null },
      outgoing: null,
    },
  },
  {
    why: 'every way to group thousands',
    markup: sendTab(stock('1.234', '1,234', '1\u00A0234', '\u202D1234\u202C')),
    is: { stock: { wood: 1_234, clay: 1_234, iron: 1_234, crop: 1_234 }, amounts: { wood: null } },
  },
  { why: 'one amount with a sign', markup: sendTab(stock('1', '2', '3', '-4')), is: { stock: null } },
  {
    why: 'fewer merchants on the form than in the header',
    markup: sendTab(`<div class="merchantsInformation"><p class="available"><b class="value">3 / 20</b></p>
      <p class="capacity"><b class="value">0</b></p></div><div class="summary"><div>Title</div>
      <div><b class="nominator">1,500</b><b class="denominator">2,000</b></div>
      <div><b class="nominator">1</b><b class="denominator">2</b></div></div>`),
    is: { merchants: { total: 20, usable: 2, capacityPerMerchant: null }, summary: { totalNominator: 1_500 } },
  },
  {
    why: 'a typographic minus, and a complaint without the error class',
    markup: sendTab(`<input name="x" value="\u202D\u2212\u200B12\u202C"><input name="y" value="7a">
      <div class="targetSelectionValidation show">No.</div>
      <div class="targetWrapper"><p class="arrival"><b class="value">-</b></p></div>`),
    is: { target: { x: -12, y: null, hasError: false, errorMessage: 'No.', arrival: null, durationSeconds: null } },
  },
  {
    why: 'the second choice of deliveries',
    markup: sendTab('<input type="radio" name="deliveries"><input type="radio" name="deliveries" checked>'),
    is: { deliveriesCount: 2, singleDeliveryChecked: false },
  },
  {
    why: 'lists in another language',
    markup: sendTab(group('Ankommend') + group('Unterwegs')),
    is: {
      incoming: { title: 'Ankommend', expectedTotal: { crop: 0 } },
      outgoing: { empty: true, expectedTotal: null },
    },
  },
  { why: 'three such lists', markup: sendTab(group('A') + group('B') + group('C')), is: { outgoing: null } },
  {
    why: 'lists in another order',
    markup: sendTab(group('OUTGOING') + group('Routes') + group('Incoming')),
    is: { outgoing: { title: 'OUTGOING' } },
  },
  {
    why: 'a row that shows only what it carries',
    markup: outgoing(route(`<span class="value">9</span><i class="clay_small"></i>${goods('crop', '500')}`)),
    is: { outgoing: { readable: true, transports: [{ resources: null, runs: 2, arrivalInSeconds: 3_723 }] } },
    matches: 1,
  },
  {
    why: 'merchants on their way back',
    markup: outgoing(route(goods('crop', '500'), 'return')),
    is: { outgoing: { readable: true, returns: [{ resourcesMissingAsZero: ONLY_CROP }] } },
  },
  {
    why: 'a row with an amount that is none',
    markup: outgoing(route(goods('lumber', '?') + goods('crop', '500'))),
    is: { outgoing: { readable: false } },
  },
])('the send tab is read with $why', async ({ markup, is, matches = 0 }) => {
  // A failed reading has no lists, so null is passed on and must give no match. Only the row that
  // shows 500 crop and no other amount counts: its missing resources are taken as zero. The 9
  // stands before the clay icon and does not belong to it. Merchants on their way back carry the
  // same load but are no delivery, and a list with an unreadable amount matches nothing, although
  // its crop fits.
  const page = await read(markup);
  expect(page).toMatchObject(is);
  expect(findMatchingTransports(page.ok ? page.outgoing : null, { x: -3, y: 12 }, ONLY_CROP)).toHaveLength(matches);
});

test('a field under its own label is typed into', async () => {
  // The label lies over the entire field, so a click aimed at the field lands on the label
  // instead. Typing must still work, and has to replace the old 7 rather than add to it.
  const label = '<label for="x" style="position: absolute; inset: 0">X</label>';
  const field = `<input id="x" name="x" value="7" style="width: 100%">${label}`;
  await tab.setContent(sendTab(`<div style="position: relative">${field}</div>`));
  expect(await sendFormOn(asGamePage(tab)).type(MARKET_SEND_SELECTORS.x, '-12')).toBe(true);
  expect(await tab.inputValue('#x')).toBe('-12');
});

const slots = (...ids: string[]) =>
  `<div id="villageContent">${ids.map((id) => `<div class="buildingSlot" data-gid="17" data-aid="${id}"></div>`).join('')}</div>`;
const SLOT = slots('25');
/**
 * Names the village that the page was drawn for, which may differ from the one that the bot
 * believes to be active.
 */
const nameBox = (id: string) =>
  `<div id="sidebarBoxActiveVillage"><div id="villageName"><input data-did="${id}"></div></div>`;
/**
 * The inline handler cancels the click, so even an enabled link leads nowhere. A case can thus
 * tell a link that was tried from one that was left alone.
 */
const quickLink = (classes: string) =>
  `<div id="sidebarBoxActiveVillage"><a class="layoutButton ${classes}" href="?gid=17&t=5" onclick="return false">market</a></div>`;
/** A page that came before the marketplace stood still says so. */
const LINK_OF_NONE = `<div id="sidebarBoxActiveVillage">
  <a class="layoutButton disabled" href="#" data-load-tooltip-data='{"type":"MarketplaceManagement"}'></a></div>`;

// A send tab that is already open is used only if its name box shows the expected village. Drawn
// for village 2, or with a link from before the marketplace stood, it has to be reached again
// through dorf2. Two slots with a marketplace give no clear one to open, so the quick link is the
// last resort, and it is tried only when it is not disabled.
test.each([
  { markup: nameBox('1') + sendTab(''), is: { wayIn: 'already-open' } },
  { markup: nameBox('2') + sendTab('') + SLOT, is: { wayIn: 'dorf2' } },
  { markup: sendTab('') + SLOT + LINK_OF_NONE, is: { wayIn: 'dorf2' } },
  { markup: slots('25', '26') + quickLink('disabled'), is: { code: 'no-marketplace', quickLinkAttempted: false } },
  { markup: slots('25', '26') + quickLink(''), is: { code: 'no-marketplace', quickLinkAttempted: true } },
  { markup: `${SLOT}<div id="build" class="gid17"></div>`, is: { code: 'market-send-tab-not-found' } },
  {
    markup: `${SLOT}<div id="build" class="gid17"></div><div class="contentNavi"><a class="tabItem" href="?gid=17&t=5"></a></div>`,
    is: { code: 'market-send-tab-click-failed' },
  },
  { markup: '', active: ['2'], is: { code: 'market-village-mismatch', details: { stage: 'before-navigation' } } },
  { markup: sendTab('') + SLOT, active: ['1', '2'], is: { details: { stage: 'after-navigation' } } },
])('the way to the send tab, where no press has an effect: $is', async ({ markup, is, active = ['1', '1'] }) => {
  await tab.setContent(markup);
  const navigation: MarketNavigationDeps = {
    // Each call uses up one answer: the first is the check before the way, the second the one
    // after it. With '1' and then '2' the village changed on the way, so the tab must be refused
    // although it is there. Once the answers run out, the village is unknown.
    getCurrentActiveVillageId: async () => active.shift() ?? null,
    // This and the next stub report success without touching the page. What should appear after a
    // step has to be in the markup from the start.
    navigateToVillageView: async () => ({ ok: true, clicked: true, url: '' }),
    openCityBuildingSlot: async () => ({
      ok: true,
      url: '',
      pageKind: 'building-page',
      evidence: { urlPath: null, page: null },
    }),
    verifyActiveVillage: async () => true,
    // Says that the click did nothing, so a tab link that exists ends in
    // market-send-tab-click-failed, while a missing one ends in market-send-tab-not-found.
    clickWithProvenEffect: async () => ({ clicked: false, effective: false, urlBefore: '' }),
  };
  const { openSendResources } = createMarketNavigation(navigation);
  expect(await openSendResources(asGamePage(tab), { expectedVillageId: '1' })).toMatchObject(is);
});
