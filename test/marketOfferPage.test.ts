/*
 * Loads hand-written markup into a real browser page and checks what the readers of the offer tab
 * and of the create-offer dialog make of it. The markup is nested from small builders, cell to row
 * to table to offerTab and option to picker to form, whose defaults can be read, so a case changes
 * just the part it is about. The browser and its page are shared, and on() replaces the content
 * before each reading, so no case depends on the one before.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { offerTabOn } from '../src/modules/market/offers/tab/offerTab.ts';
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
 * The free merchants are wrapped in invisible direction marks by default, and the capacity has a
 * grouping comma. Both must be stripped before the numbers are read: 20 of 20, and 1,000.
 */
const offerTab = (table = '', free = '\u202D20\u202C / 20', capacity = '1,000') =>
  `<div id="marketplaceOffer"><div class="merchantsInformation"><p class="available"><b class="value">${free}</b></p>
    <p class="capacity"><b class="value">${capacity}</b></p></div>${table}</div>`;
const table = (...rows: string[]) => `<table class="offers"><tbody>${rows.join('')}</tbody></table>`;
const cell = (side: string, icon: string, amount: string) =>
  `<td class="${side}"><div class="inlineIcon"><i class="${icon}"></i><span>${amount}</span></div></td>`;
/**
 * The wanted side comes first in the row, so a reader that went by position instead of class would
 * swap the two sides. The amounts use a no-break space and a dot as separators, for 1,200 and
 * 1,500.
 */
const row = (icon = 'r1 lumber_small', amount = '1.500', merchants = '<td class="merchants"> 2 </td>') =>
  `<tr>${cell('wanted', 'crop_small', '1\u00A0200')}${cell('offered', icon, amount)}${merchants}</tr>`;
/**
 * The first input has no village id, so the reader has to find the one that carries data-did.
 */
const NAME_BOX = '<div id="sidebarBoxActiveVillage"><p id="villageName"><input><input data-did="7"></p></div>';

/**
 * An empty state leaves the button without the active class, which is how an option that is not
 * chosen looks.
 */
const option = (classes: string, state = 'active') =>
  `<div class="resource ${classes}"><button class="selectResource ${state}"></button></div>`;
/**
 * By default iron is chosen and clay is not. The amount has a direction mark before it and a blank
 * after it, and still has to read as 900.
 */
const picker = (options = option('iron') + option('clay', ''), input = '<input value="\u202D900 ">') =>
  `<div class="resourcePicker">${options}<p class="inputRatio"><b class="nominator">${input}</b></p></div>`;
const form = (pickers = picker() + picker(), rest = '') => `<form id="createOfferForm">${pickers}${rest}</form>`;
const create = (attributes: string) => `<p class="actionButtons"><button ${attributes}></button></p>`;

async function on(markup: string) {
  await tab.setContent(markup);
  return offerTabOn(asGamePage(tab));
}

// Expected objects name only the keys that matter. Rows count from 0, and one bad row rejects the
// whole table: a good row 0 does not save the bad row 1. A tab without a table means no offers,
// whereas a table without rows is an error, as its rows may not be drawn yet.
test.each([
  ['no tab', '', { reason: 'offer-context-missing' }],
  ['not drawn yet', '<div id="marketplaceOffer"></div>', { reason: 'offer-merchants-unreadable' }],
  ['more free than there are', offerTab('', '21/20'), { reason: 'offer-merchants-unreadable' }],
  ['merchants who carry nothing', offerTab('', '1/2', '0'), { reason: 'offer-capacity-unreadable' }],
  ['an empty table', offerTab(table()), { reason: 'offer-table-without-rows' }],
  ['an unknown icon', offerTab(table(row(), row('xlumber_small'))), { reason: 'offer-row-unreadable', row: 1 }],
  ['an amount of 0', offerTab(table(row('clay_small', '0'))), { reason: 'offer-row-unreadable', row: 0 }],
  ['no merchants cell', offerTab(table(row('clay_small', '1', ''))), { reason: 'offer-row-unreadable' }],
  [
    'no table, no name box',
    offerTab(),
    { activeVillageId: null, offers: [], merchants: { available: 20, total: 20, capacityPerMerchant: 1_000 } },
  ],
  [
    'sides by their class, amounts however grouped',
    NAME_BOX + offerTab(table(row())),
    {
      activeVillageId: '7',
      offers: [
        { offered: { resource: 'lumber', amount: 1_500 }, wanted: { resource: 'crop', amount: 1_200 }, merchants: 2 },
      ],
    },
  ],
])('the offer tab: %s', async (_, markup, is) => {
  expect(await (await on(markup)).readOffers()).toMatchObject(is);
});

// The dialog needs exactly two pickers, the first for what is given and the second for what is
// wanted. A null says that the element is absent, which differs from false: without a button
// createDisabled is null, with a free one it is false. A chosen resource of unknown name stays in
// the list as null, so it still counts as a choice.
test.each([
  ['no form', '', { reason: 'create-offer-form-missing' }],
  ['one picker', form(picker()), { reason: 'create-offer-form-unreadable' }],
  ['three pickers', form(picker().repeat(3)), { reason: 'create-offer-form-unreadable' }],
  [
    'neither options nor button',
    form(),
    { give: { active: ['iron'], amount: 900, inputDisabled: false }, maxTimeChecked: null, createDisabled: null },
  ],
  [
    'an unnamed choice, a grouped amount, no input',
    form(picker(option('iron') + option('gold'), '<input disabled value="1,000">') + picker('', '')),
    { give: { active: ['iron', null], amount: 1_000, inputDisabled: true }, want: { active: [], inputDisabled: null } },
  ],
  [
    'its options',
    form(undefined, `<input type="checkbox" name="maxTime"><input type="checkbox" name="ownAlliance" checked>`),
    { maxTimeChecked: false, ownAllianceChecked: true },
  ],
  ['a free button', form(undefined, create('class="create"')), { createDisabled: false }],
  ['a button off by class', form(undefined, create('class="create disabled"')), { createDisabled: true }],
  ['a button off by attribute', form(undefined, create('class="create" disabled')), { createDisabled: true }],
])('the dialog: %s', async (_, markup, is) => {
  expect(await (await on(markup)).readForm()).toMatchObject(is);
});
