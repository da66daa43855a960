/*
 * Drives the settings forms of the control page in a browser and checks what happens to typed
 * values when rights, answers or screens change around them. A test opens a screen, edits a field
 * and then swaps entries of `controlPagePreview.answers` inside the page, which stand for the back
 * end's replies. Where the page must learn of a swap at once, the test also emits a workspace
 * event. The checks read the field, the unsaved mark, the foot with the save button and the marked
 * navigation item.
 */
import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import { useControlPage } from './controlPage.fixture.ts';

const open = useControlPage();

/** Whether the Tab key goes on from the foot of the form. */
const holdsKeyboard = (save: Locator) =>
  save.evaluate((button) => button.closest('.tl-save')?.contains(document.activeElement));

// The typed 7 has to survive in all five forms. They differ in the mark: the farm form drops it
// once editing is forbidden, while the other four keep showing it.
test.each([
  { screen: 'breaks', form: 'longBreakSettings', field: 'longBreakIntervalMin', isMarked: true },
  {
    screen: 'attackProtection',
    form: 'attackProtectionSettings',
    field: 'attackProtectionSettingBaseScanMin',
    isMarked: true,
  },
  { screen: 'npcExchange', form: 'npcSettings', field: 'npcSettingMinimumCrop', isMarked: true },
  { screen: 'market', form: 'marketSettings', field: 'marketSetting-offersCheckMinMinutes', isMarked: true },
  { screen: 'farm', form: 'farmSettings', field: 'farmSettingListCount', isMarked: false },
] as const)('$screen: who loses the right to edit keeps what is typed, marked as unsaved: $isMarked', async (row) => {
  const page = await open(row.screen);
  const field = page.locator(`#${row.field}`);
  const unsaved = page.locator(`#${row.form}Dirty`);
  // An empty field means that the stored settings have not arrived yet. Text typed before that
  // could be overwritten by the load.
  await expect.poll(() => field.inputValue()).not.toBe('');
  await field.fill('7');
  await unsaved.waitFor();

  // The event carries just its kind, so the page has to fetch the new rights itself. The answer
  // must therefore be swapped before the event goes out, or the page would read the old one.
  await page.evaluate(() => {
    const settings = { active: true, mayEdit: false };
    Object.assign(controlPagePreview.answers, { getWorkspaceSharedState: { settings, operational: {} } });
    controlPagePreview.emit('onWorkspaceStateChanged', { kind: 'settings-published' });
  });
  await expect.poll(() => field.isDisabled()).toBe(true);
  // The disabled field proves that the new rights have been drawn, so value and mark can be read
  // once, without polling.
  expect([await field.inputValue(), await unsaved.isVisible()]).toEqual(['7', row.isMarked]);
});

test('no test message is sent while the settings that it would use are being reset', async () => {
  const page = await open('attackProtection');
  const reset = page.locator('#attackProtectionSettingsReset');
  const send = page.locator('#attackProtectionTelegramTest');
  await expect.poll(() => page.locator('#attackProtectionSettingBaseScanMin').inputValue()).not.toBe('');
  expect(await send.isEnabled()).toBe(true);
  // A promise that does not settle keeps the reset under way for the rest of the test. The braces
  // matter: an arrow that returned the assignment would hand this promise to `evaluate`, which
  // would wait for it without end.
  await page.evaluate(() => {
    controlPagePreview.answers.resetAttackProtectionSettings = new Promise(() => {});
  });
  await reset.click();
  await page.locator('#modalConfirm').click();
  // The disabled reset button shows that the confirmed reset has begun. Looking at the send button
  // before that would prove nothing.
  await expect.poll(() => reset.isDisabled()).toBe(true);
  expect(await send.isDisabled()).toBe(true);
});

test('a token that is pasted while the screen still refreshes stays in its field', async () => {
  const page = await open('dashboard');
  // The token status stays open until the window receives an `answer` event, and then says that no
  // token is saved. This lets the test type while the refresh is still pending.
  await page.evaluate(() => {
    const getTelegramBotTokenStatus = new Promise((answer) => {
      window.addEventListener('answer', () => answer({ success: true, status: { saved: false } }));
    });
    Object.assign(controlPagePreview.answers, { getTelegramBotTokenStatus });
  });
  const field = (name: string) => page.locator(`#attackProtectionTelegramToken${name}`);
  await page.locator('.nav-item[data-view="attackProtection"]').click();
  await field('Replace').click();
  await field('Input').fill('123456:');
  await field('Cancel').waitFor();
  // The cancel button goes away once the late answer has been drawn. The input is read only after
  // that, because an earlier look would pass before the refresh had a chance to clear it.
  await page.evaluate(() => window.dispatchEvent(new Event('answer')));
  // Only beside a saved token can it be taken back.
  await field('Cancel').waitFor({ state: 'hidden' });
  expect(await field('Input').inputValue()).toBe('123456:');
});

test('after an import that could not be taken back, the forms show what is stored', async () => {
  const page = await open('system');
  const limit = page.locator('#npcSettingDailyMaxSpend');
  // The stored settings are copied with one changed value, so the form still gets a complete
  // answer. The import then reports a failure that was not rolled back, and the limit can show 77
  // only after the page has read the changed answer.
  await page.evaluate(async () => {
    const { answers } = controlPagePreview;
    const npc = await globalThis.vurizozEzi?.getNpcSettings();
    answers.getNpcSettings = { ...npc, settings: { ...npc?.settings, dailyMaxSpendGold: 77 } };
    const details = { rolledBack: false, notRestored: ['npcExchange'], backupFileName: 'backup.json' };
    answers.applySettingsImport = { success: false, error: 'settings-import-write-failed', details };
  });
  await page.locator('#settingsTransferImport').click();
  await page.locator('#settingsTransferConfirmApply').click();
  await page.locator('#settingsTransferError', { hasText: 'backup.json' }).waitFor();
  await expect.poll(() => limit.inputValue()).toBe('77');
});

// `savesUnchanged` marks the forms whose save button is enabled even without an edit. The test
// looks at whether the key is present, not at its value, so a row without that behaviour has to
// leave it out.
test.each([
  { screen: 'attackProtection', form: 'attackProtectionSettings', field: 'attackProtectionSettingBaseScanMin' },
  { screen: 'breaks', form: 'longBreakSettings', field: 'longBreakIntervalMin' },
  { screen: 'build', form: 'buildGold', field: 'buildGoldDailyCap', savesUnchanged: true },
  {
    screen: 'farm',
    form: 'farmScoutSettings',
    field: 'farmScoutMaxQueued',
    tab: 'farmTabCandidates',
    savesUnchanged: true,
  },
  { screen: 'farm', form: 'farmSettings', field: 'farmSettingListCount' },
  { screen: 'hero', form: 'heroAdventures', field: 'heroAdventuresMaxDuration', savesUnchanged: true },
  { screen: 'hero', form: 'heroSettings', field: 'heroSettingRadiusFields', savesUnchanged: true },
  { screen: 'market', form: 'marketSettings', field: 'marketSetting-starvationAlertHours' },
  { screen: 'npcExchange', form: 'npcSettings', field: 'npcSettingMinimumCrop' },
  { screen: 'system', form: 'browserProxy', field: 'browserProxyPort', savesUnchanged: true },
] as const)('$form: what waits to be saved stays in sight and marks its screen, until it is dropped', async (row) => {
  const page = await open(row.screen);
  if ('tab' in row) await page.locator(`#${row.tab}`).click();
  const field = page.locator(`#${row.field}`);
  const save = page.locator(`#${row.form}Save`);
  const drop = page.locator(`#${row.form}Drop`);
  const item = page.locator(`.nav-item[data-view="${row.screen}"]`);
  const marked = page.getByRole('button', { name: /unsaved changes$/ });
  await expect.poll(() => field.inputValue()).not.toBe('');
  const stored = await field.inputValue();
  // The order is save enabled, drop visible, number of marked screens. For `farmSettings` this
  // gives [false, false, 0], and for `buildGold` [true, false, 0]. The same triple must hold again
  // after the drop.
  const untouched = ['savesUnchanged' in row, false, 0];
  expect([await save.isEnabled(), await drop.isVisible(), await marked.count()]).toEqual(untouched);

  await field.fill('11');
  await page.evaluate(() => window.scrollTo(0, 0));
  await expect
    .poll(() => save.evaluate((button) => innerHeight - button.getBoundingClientRect().bottom))
    .toBeLessThan(12);
  expect(await save.isEnabled()).toBe(true);
  // The mark is looked up from another screen, because the owner has to see there that something
  // still waits. `getAttribute` fails when several elements match, so this also proves that just
  // one screen is marked.
  await page.locator('.nav-item[data-view="logs"]').click();
  expect(await marked.getAttribute('data-view')).toBe(row.screen);

  await item.click();
  await drop.click();
  await expect.poll(() => field.inputValue()).toBe(stored);
  expect([await save.isEnabled(), await drop.isVisible(), await marked.count()]).toEqual(untouched);
  // The drop button that was pressed is hidden now, which would throw the focus out of the form.
  // The foot has to hold it so that the Tab key goes on from there.
  await expect.poll(() => holdsKeyboard(save)).toBe(true);
});

test.each([
  { screen: 'military', form: '.tl-mil-village' },
  { screen: 'dual', form: '.tl-web-member' },
] as const)('$screen: of many forms the changed one has its foot in sight, and its screen is marked', async (row) => {
  const page = await open(row.screen);
  // The low window makes it likely that a form does not fit, so its foot has to be kept in sight.
  await page.setViewportSize({ width: 1280, height: 500 });
  const form = page.locator(row.form).first();
  const save = form.locator('.tl-save .tl-btn--primary');
  const marked = page.getByRole('button', { name: /unsaved changes$/ });
  const box = form.getByRole('checkbox').nth(1);
  await box.click();
  await box.evaluate((element) => element.scrollIntoView({ block: 'center' }));
  expect(await save.isEnabled()).toBe(true);
  // The result is the gap below the button: a lower edge at 480 in this window of 500 gives 20 and
  // passes, while one at 510 gives -10 and fails.
  expect(await save.evaluate((button) => innerHeight - button.getBoundingClientRect().bottom)).toBeGreaterThanOrEqual(
    0,
  );
  expect(await marked.getAttribute('data-view')).toBe(row.screen);

  // A second click puts the box back to its stored value. The mark must go with it, so a form
  // counts as changed by comparison and not because it was touched.
  await box.click();
  expect(await marked.count()).toBe(0);
});

// The dot matches no line break, so the limit and the Auto NPC part must stand on one line of the
// dialog, in this order.
test.each([
  { screen: 'npcExchange', form: 'npcSettings', told: /Daily limit \(15 gold\).*Auto NPC is on/i },
  { screen: 'attackProtection', form: 'attackProtectionSettings', told: /AutoDodge targets \(\d+\)/ },
] as const)(
  '$form: a reset names what it takes away, and does nothing without a yes',
  async ({ screen, form, told }) => {
    const page = await open(screen);
    const reset = page.locator(`#${form}Reset`);
    await expect.poll(() => reset.isEnabled()).toBe(true);
    await reset.click();
    expect(await page.locator('#modalBody').innerText()).toMatch(told);
    await page.locator('#modalCancel').click();
    // The success line is still empty after the cancel, so no reset was reported.
    expect(await page.locator(`#${form}Success`).textContent()).toBe('');
  },
);

test('an attack detection that is switched but not saved says neither ON nor OFF', async () => {
  const page = await open('attackProtection');
  const word = page.locator('#attackProtectionCardDetectionState');
  // The word has to show the stored state first, otherwise the empty text after the click could be
  // that of a card not yet filled.
  await expect.poll(() => word.textContent()).toBe('ON');
  await page.locator('#attackProtectionCardDetectionToggle').click();
  expect(await word.textContent()).toBe('');
});

test('saving the weights of the exchange keeps what was typed as exact values', async () => {
  const page = await open('npcExchange');
  const exact = page.locator('#npcExactClay');
  await expect.poll(() => exact.inputValue()).not.toBe('');
  await page.locator('#npcDistributionModeExact').click();
  // The exact value is typed first and then left behind by the switch to ratio mode, so the save
  // below happens while 4321 is out of use.
  await exact.fill('4321');
  await page.locator('#npcDistributionModeRatio').click();
  await page.locator('#npcRatioClay').fill('5');
  await page.locator('#npcSettingsSave').click();
  await page.locator('#npcSettingsSuccess', { hasText: 'saved' }).waitFor();
  await expect.poll(() => holdsKeyboard(page.locator('#npcSettingsSave'))).toBe(true);
  // The form has just been saved, yet the exact values were not part of it. The title on the mode
  // button tells the owner so, and going back to that mode brings up both 4321 and the unsaved
  // mark.
  expect(await page.locator('#npcDistributionModeExact').getAttribute('title')).toBe('unsaved changes');
  await page.locator('#npcDistributionModeExact').click();
  expect([await exact.inputValue(), await page.locator('#npcSettingsDirty').isVisible()]).toEqual(['4321', true]);
});

test('the market lists the villages of the first start, whatever was typed before it', async () => {
  const page = await open('dashboard');
  // The number of villages is taken before the list is emptied, so that the last check can compare
  // the table with the preview's own answer.
  const listed = await page.evaluate(async () => {
    const { answers } = controlPagePreview;
    const market = await globalThis.vurizozEzi?.getMarketSettings();
    answers.getMarketSettings = { ...market, villages: { rows: [], unlistedVillageIds: [] } };
    controlPagePreview.emit('onWorkspaceStateChanged', { kind: 'settings-applied' });
    return market?.villages.rows.length;
  });
  await page.locator('.nav-item[data-view="market"]').click();
  await page.locator('#marketVillagesEmpty').waitFor();
  const hours = page.locator('#marketSetting-starvationAlertHours');
  await hours.fill('7');
  // Removing the entry brings back the preview's own villages. No event announces it, so the page
  // has to ask again by itself, which is why this poll is given ten seconds.
  await page.evaluate(() => void delete controlPagePreview.answers.getMarketSettings);
  await expect.poll(() => page.locator('#marketVillageRows tr').count(), { timeout: 10_000 }).toBe(listed);
  expect([await hours.inputValue(), await page.locator('#marketSettingsDirty').isVisible()]).toEqual(['7', true]);
});
