import type { Browser, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { autoDodgeDefaults } from '../src/config/protection.ts';
import { verifyAttackStillListed } from '../src/modules/autoDodge/dodge/attackListing.ts';
import { createRunDodge } from '../src/modules/autoDodge/dodge/runDodge.ts';
import { prepareSendTroopsRaid } from '../src/modules/autoDodge/form/sendTroopsForm.ts';
import { selectAvailableTroopCounts, typesLeftBehind } from '../src/modules/autoDodge/form/troopSelection.ts';
import type { DodgeJobTiming } from '../src/modules/autoDodge/jobs/timing.ts';
import { readDeparture } from '../src/modules/rallyPoint/departure.ts';
import { scrapeOwnVillageTroops } from '../src/modules/rallyPoint/ownTroops.ts';
import { SOLDIER_KEYS, waveField } from '../src/modules/rallyPoint/selectors.ts';
import { readConfirmPage, readSendForm } from '../src/modules/rallyPoint/sendPages.ts';
import { asGamePage, type GamePage } from '../src/utils/gamePage.ts';
import { readField, typeIntoField } from '../src/utils/hand/typing.ts';
import { setHumanPace } from '../src/utils/pace.ts';
import { installPageInputGate } from '../src/utils/pageInputGate.ts';
import { launchBrowser } from './browser.fixture.ts';

let browser: Browser;
let tab: Page;

beforeAll(async () => {
  setHumanPace(50);
  vi.spyOn(console, 'log').mockImplementation(() => {});
  browser = await launchBrowser();
  tab = await browser.newPage();
});
// The typing test installs a gate of its own; left in place, it would block typing in later tests.
afterEach(() => installPageInputGate(null));
afterAll(() => browser.close());

async function show(markup: string): Promise<GamePage> {
  await tab.setContent(`<body style="margin: 200px">${markup}</body>`);
  return asGamePage(tab);
}

/**
 * `did` and `ort` are equal for troops that belong where they stand. Guests differ, as with 7 and
 * 20001 below.
 */
const troopTable = (did: number, ort: number, cells: string[]) =>
  `<table class="troop_details" data-did="${did}" data-ort="${ort}"><tbody class="units last">
    <tr id="unitRowAtTown">${cells.map((cell) => `<td class="unit">${cell}</td>`).join('')}</tr></tbody></table>`;

test('typing replaces what a field holds, and ends at the key at which the page is covered', async () => {
  const page = await show('<input id="x" value="120">');
  const field = page.locator('#x');
  await typeIntoField(page, field, '-34', { site: 'TEST typing' });
  // A field that isn't there reads as null, which keeps it apart from an empty one.
  expect([await readField(field), await readField(page.locator('#y'))]).toEqual(['-34', null]);

  // The cover comes with the first typed character. "7" has been written by then, "8" is refused,
  // and the old "-34" is already gone, so the field ends as "7".
  let isCovered = false;
  installPageInputGate({ isBlocked: () => isCovered });
  const type = async (key: string) => {
    await tab.keyboard.type(key);
    isCovered = true;
  };
  // Everything but the keyboard is still reached through the prototype, so the function under test
  // works on the real tab.
  const covering = Object.create(page, {
    keyboard: { value: { type, press: (key: string) => tab.keyboard.press(key) } },
  });
  await expect(typeIntoField(covering, field, '789', { site: 'TEST typing' })).rejects.toThrow('TEST typing');
  expect(await readField(field)).toBe('7');
});

test('own troops are those that belong where they stand', async () => {
  const guests = troopTable(7, 20001, ['99']);
  // Direction marks and the no-break space are dropped, so the first cell reads as 1120. "-" and
  // "-5" both count as 0, and with the 6 the total is 1126. Types without a cell, such as t11, are
  // 0 as well.
  const page = await show(guests + troopTable(20001, 20001, ['\u202D1\u00A0120\u202C', '-', '-5', '6']));
  expect((await scrapeOwnVillageTroops(page)).troops).toMatchObject({
    did: '20001',
    t1: 1120,
    t2: 0,
    t3: 0,
    t4: 6,
    t11: 0,
    total: 1126,
    unitCellCount: 4,
  });
  expect((await scrapeOwnVillageTroops(await show(guests))).success).toBe(false);
});

test.each([
  ['left', 'all are gone', troopTable(1, 1, ['0', '0'])],
  ['left', 'more of one type have come home meanwhile', troopTable(1, 1, ['80', '0'])],
  ['stayed', 'all are there', troopTable(1, 1, ['50', '6'])],
  ['unknown', 'the page is of another village', troopTable(2, 2, ['0', '0'])],
  ['unknown', 'the table has no counts', troopTable(1, 1, [])],
  ['unknown', 'the counts can not be read', troopTable(1, 1, ['0.1k', '6?'])],
])('troops have %s when %s', async (departure, _, markup) => {
  // At home were 50 of t1 and 6 of t2. With 80 and 0 the troops still count as left, because t2
  // fell from 6 to 0 whatever came home in t1. A missing or unreadable count proves nothing and
  // gives "unknown".
  expect(await readDeparture(await show(markup), { villageId: '1', atHome: { t1: 50, t2: 6 } })).toBe(departure);
});

const unit = (key: string, field: string, count: string, icon = 'u21') =>
  `<tr><td><img class="unit ${icon}"><input name="troop[${key}]" ${field}> ${count}</td></tr>`;
/**
 * Writes into the element just before the link, so the input must stay its direct predecessor in
 * `unit`. What is shown and what is written are separate, which lets a row disagree with itself.
 */
const fills = (shown: string, filled: string) =>
  `<a href="#" onclick="this.previousElementSibling.value = '${filled}'; return false">${shown}</a>`;
/**
 * Each row is one way a count can go: t5 writes nothing, t6 writes 29 where 30 is shown, and t7
 * shows a shortened number. t9 and t10 are left out altogether.
 */
const UNITS = `<table id="troops">${[
  unit('t1', '', fills('(1,234)', '1234')),
  unit('t2', 'class="disabled"', '<span class="none">0</span>'),
  unit('t3', '', ''),
  unit('t4', '', fills('0', '0')),
  unit('t5', '', fills('30', '')),
  unit('t6', '', fills('30', '29')),
  unit('t7', '', fills('1.2k', '1200')),
  unit('t8', '', fills('–', '5')),
  unit('t11', '', fills('1', '1'), 'uhero'),
].join('')}</table>`;

test('the send form is read as it stands now, and not at all when it is there twice', async () => {
  const form = `<div class="a2b"><form action="/send">${UNITS}<input id="xCoordInput" value="1">
    <input type="radio" name="eventType" value="3" checked><input type="radio" name="eventType" value="4"></form></div>`;
  const page = await show(form);
  // Filling and checking change the live state but not the markup, which still says 1 and has "3"
  // checked. Reading "-12" and 4 proves that attributes are not what is read.
  await tab.fill('#xCoordInput', '-12');
  await tab.check('[value="4"]');
  const read = await readSendForm(page);
  expect(read).toMatchObject({
    root: { formActions: ['/send'], heroIcons: 1, xInputs: 1, yInputs: 0, okButtons: 0 },
    values: { x: '-12', y: null, villageName: null },
    eventTypeChecked: { 3: false, 4: true },
    heroEnabled: true,
  });
  expect(read.root?.units.slice(0, 3)).toMatchObject([
    { key: 't1', available: '(1,234)', disabled: false, iconClasses: ['unit', 'u21'] },
    { key: 't2', available: '0', countLink: null, disabled: true },
    { key: 't3', available: null },
  ]);
  // With two forms there is no telling which one would be sent, so no root is returned.
  expect((await readSendForm(await show(form + form))).root).toBeNull();
});

test('a type counts as filled only when the game wrote its whole count; the hero is never touched', async () => {
  const selection = await selectAvailableTroopCounts(await show(UNITS));
  // "1.2k" stands for a range of counts, and 1200 fits it. t6 is refused because 29 is not the 30
  // that its exact count promises.
  expect(selection.verifiedValues).toEqual({ t1: 1234, t7: 1200 });
  // In the order of the types: t2, t3, t4, t5, t6, t8, t9 and t10. The hero is not among them.
  expect(selection.skippedTypes.map(({ reason }) => reason)).toEqual([
    'input-disabled',
    'no-clickable-count',
    'zero-available',
    'value-not-filled',
    'value-mismatch',
    'zero-available',
    'input-missing',
    'input-missing',
  ]);
  // t1 was filled in full. t3 is named because 2 are known to be at home, t5 and t6 because the
  // form shows 30 of each although neither could be filled.
  expect(typesLeftBehind(selection, { t1: 1234, t3: 2 })).toEqual(['t3', 't5', 't6']);
  expect(await tab.inputValue('[name="troop[t11]"]')).toBe('');
});

// The button changes a field on mouseenter, after the form was filled but before the click. A name
// added by the game is accepted; an x that turns from -13 into 7 stops the dodge before Continue
// is pressed.
test.each([
  { why: "the game adds the target's name", field: 'enterVillageName', reason: null },
  { why: 'a key falls into the target', field: 'xCoordInput', reason: 'form-changed' },
])('a dodge whose form changes as the pointer comes to its button, since $why', async ({ field, reason }) => {
  const page = await show(`<a class="tabItem" href="#tt=2">Send troops</a><table id="troops"><tr><td>
      <input name="troop[t1]"> <a href="#" onclick="this.previousElementSibling.value = 12">12</a></td></tr></table>
    <input id="enterVillageName"><input id="xCoordInput"><input id="yCoordInput">
    <input type="radio" name="eventType" value="4"><button id="ok" onmouseenter="${field}.value = 7"
      onclick="troops.outerHTML = '<form id=troopSendForm><button id=confirmSendTroops></button></form>'">Send</button>`);
  const raid = { troops: { t1: 12 }, target: { x: -13, y: 3 }, isDryRun: false };
  expect(await prepareSendTroopsRaid(page, raid)).toMatchObject({ reason, clickedContinue: reason === null });
});

test('the confirmation page tells its fields, their doubles and whose the target is', async () => {
  const page = await show(`<form id="troopSendForm">
    <input type="hidden" name="x" value="1"><input type="hidden" name="x" value="2"><input name="y" value="3">
    <table id="short_info"><tr><td><a href="/karte.php?x=2">Oasis</a></td></tr><tr><td><strong> Nature </strong></td></tr>
      <tbody class="options"><tr><td><input type="radio" name="mission" value="1" checked></td></tr></tbody></table>
    <span id="in">\u202D0:05:07\u202C</span><button id="confirmSendTroops"></button></form>`);
  // x is there twice: the hidden fields keep the last value, "2", the inputs the first, "1", and
  // the name is listed as a double. The link leads to a map field, so it is no player link, and
  // the owner is taken from the trimmed bold text.
  expect((await readConfirmPage(page)).content).toMatchObject({
    hidden: { x: '2' },
    duplicates: ['x'],
    inputs: { x: '1', y: '3' },
    inText: '0:05:07',
    atText: null,
    targetHref: '/karte.php?x=2',
    playerLinks: 0,
    playerStrong: 'Nature',
    confirmButtons: 1,
    radios: [{ name: 'mission', value: '1', checked: true, inOptions: true }],
  });
});

// Finding 7 is enough even without a count. Its absence is believed only if the different readable
// ids add up to the count: one row of one will do, one of two or the same id twice will not. With
// no rows and a count of 0, an attack flag on the village still makes it inconclusive.
test.each([
  { ids: ['8', '7'], count: null, flag: '', found: 'listed' },
  { ids: ['8'], count: 1, flag: 'attack', found: 'absent' },
  { ids: [], count: 0, flag: '', found: 'absent' },
  { ids: [], count: 0, flag: 'attack', found: 'inconclusive' },
  { ids: ['8'], count: null, flag: '', found: 'inconclusive' },
  { ids: ['8'], count: 2, flag: '', found: 'inconclusive' },
  { ids: ['8', '8'], count: 2, flag: '', found: 'inconclusive' },
  { ids: [''], count: 1, flag: '', found: 'inconclusive' },
])('attack 7 among $ids of $count, flag "$flag", is $found', async ({ ids, count, flag, found }) => {
  // The id stands only in the onclick text, so an empty one gives a row whose attack can't be
  // named.
  const row = (id: string) =>
    `<table class="troop_details inRaid"><tr><td class="troopHeadline"><a class="markAttack" onclick="markAttackSymbol(${id})"></a></td></tr></table>`;
  const page = await show(`<div class="data rallyPointOverviewContainer">${ids.map(row).join('')}</div>
    <div id="sidebarBoxVillageList"><div class="listEntry village ${flag}" data-did="1"></div></div>`);
  const attack = {
    attackKey: 'A',
    movementId: '7',
    targetVillageDid: '1',
    targetVillageId: null,
    targetVillageName: null,
  };
  expect((await verifyAttackStillListed(page, attack, count)).status).toBe(found);
});

/**
 * What the confirmation page must hold for the dodge to go on: the configured target, and 5 of t1
 * with 0 of every other type.
 */
const CONFIRM_FIELDS = {
  eventType: 4,
  x: -13,
  y: 3,
  [waveField('villageId')]: 1,
  ...Object.fromEntries(SOLDIER_KEYS.map((key) => [waveField(key), key === 't1' ? 5 : 0])),
};
/** All that a dodge meets, on one page; Confirm empties the village. */
const DODGE_PAGE = `<div id="sidebarBoxVillageList"><div class="listEntry village active" data-did="1"></div></div>
  <div class="rallyPointOverviewContainer">${troopTable(1, 1, ['5'])}</div><a class="tabItem" href="#tt=2">Send</a>
  <table id="troops">${unit('t1', '', fills('5', '5'))}</table><input id="xCoordInput"><input id="yCoordInput">
  <input type="radio" name="eventType" value="4"><button id="ok">Continue</button><form id="troopSendForm">
    ${Object.entries(CONFIRM_FIELDS).map(([name, value]) => `<input type="hidden" name="${name}" value="${value}">`)}
    <button type="button" id="confirmSendTroops" onclick="document.querySelector('td.unit').textContent = '0'; this.form.remove()">Confirm</button></form>`;

/**
 * Each change strikes at another moment: `markup` before the page is shown, `targetAtForm` when
 * the rally point is opened, `atConfirm` at the last check before the press.
 */
type DodgeChange = { markup?: [string, string]; atConfirm?: Partial<DodgeJobTiming>; targetAtForm?: null };

// The times in the table are taken when the tests are collected, so the attack's arrival is
// already past when its case reaches Confirm. The early case moves the dispatch an hour ahead,
// well beyond the 600 s of tolerance.
test.each<[why: string, ends: string, change: DodgeChange]>([
  ['all is right', 'confirmed', {}],
  [
    'the page would send others too',
    'confirmation',
    { markup: ['name="troops[0][t2]" value="0"', 'name="troops[0][t2]" value="1"'] },
  ],
  ['the attack lands within 10 s', 'late-before-confirm', { atConfirm: { attackArrivalAt: Date.now() } }],
  ['it is too early again', 'late-before-confirm', { atConfirm: { dispatchAt: Date.now() + 3_600_000 } }],
  ['the owner takes the target back meanwhile', 'missing-target', { targetAtForm: null }],
])('a dodge in which %s ends as %s', async (_, step, { markup: [from, to] = ['', ''], atConfirm, targetAtForm }) => {
  // Without a change both strings are empty, and the replacement leaves the markup as it is.
  const page = await show(DODGE_PAGE.replace(from, to));
  const timing = { dispatchAt: Date.now(), attackArrivalAt: Date.now() + 600_000, dueToleranceSeconds: 600 };
  const config = { autoDodge: { ...autoDodgeDefaults(), enabled: true, mode: 'live' as const }, villages: [] };
  config.autoDodge.targetsByVillageId = { 1: { x: -13, y: 3 } };
  // Session and navigation succeed at once and press nothing, so the outcome depends on the page,
  // the timing and the config alone.
  const dodge = createRunDodge({
    config,
    session: {
      leaveOtherWorld: async () => true,
      detectAuthRequired: async () => null,
      classifyPage: async () => ({ state: 'GAME_PAGE', url: '' }),
      ensureAuthenticatedGameWorld: async () => ({ success: true, reason: null, state: 'GAME_READY' }),
      runLoginFlow: async () => true,
    },
    navigation: {
      ensureSafePage: async () => ({ success: true, url: '' }),
      switchVillage: async (_page, villageId) => ({
        success: true,
        clicked: false,
        villageId,
        reason: 'already-active',
        presses: 0,
      }),
      async openRallyPoint(_page, { tab }) {
        // Takes the target away after the dodge has begun. "missing-target" comes out only if the
        // config is read again once the form is open.
        if (targetAtForm === null) config.autoDodge.targetsByVillageId = {};
        return { success: true, tab, url: '' };
      },
    },
  });
  const attack = {
    attackKey: 'A',
    movementId: null,
    targetVillageDid: '1',
    targetVillageId: null,
    targetVillageName: null,
  };
  const result = await dodge(page, attack, timing, {
    checkInterruption({ allowYield }) {
      // Changes the very object that the dodge was given, so the new times count at once. A call
      // that allows no yielding marks the moment before Confirm. Where a case has no `atConfirm`,
      // nothing is assigned.
      if (!allowYield) Object.assign(timing, atConfirm);
      return null;
    },
    hurryIfNeeded() {},
    onAttackListed() {},
    onTooEarly() {},
    onConfirmPress() {},
    onConfirmSpared() {},
  });
  // Confirm is what sets the first unit cell to 0. A 5 in every other case therefore proves that
  // the button was not pressed, whatever step the result names.
  expect([result.step, await tab.textContent('td.unit')]).toEqual([step, step === 'confirmed' ? '0' : '5']);
});
