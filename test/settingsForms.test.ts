import { expect, test } from 'vitest';
import { useControlPage } from './controlPage.fixture.ts';

const open = useControlPage();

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
  await expect.poll(() => field.inputValue()).not.toBe('');
  await field.fill('7');
  await unsaved.waitFor();

  await page.evaluate(() => {
    const settings = { active: true, mayEdit: false };
    Object.assign(controlPagePreview.answers, { getWorkspaceSharedState: { settings, operational: {} } });
    controlPagePreview.emit('onWorkspaceStateChanged', { kind: 'settings-published' });
  });
  await expect.poll(() => field.isDisabled()).toBe(true);
  expect([await field.inputValue(), await unsaved.isVisible()]).toEqual(['7', row.isMarked]);
});

test('no test message is sent while the settings that it would use are being reset', async () => {
  const page = await open('attackProtection');
  const reset = page.locator('#attackProtectionSettingsReset');
  const send = page.locator('#attackProtectionTelegramTest');
  await expect.poll(() => page.locator('#attackProtectionSettingBaseScanMin').inputValue()).not.toBe('');
  expect(await send.isEnabled()).toBe(true);
  await page.evaluate(() => {
    controlPagePreview.answers.resetAttackProtectionSettings = new Promise(() => {});
  });
  await reset.click();
  await expect.poll(() => reset.isDisabled()).toBe(true);
  expect(await send.isDisabled()).toBe(true);
});

test('a token that is pasted while the screen still refreshes stays in its field', async () => {
  const page = await open('dashboard');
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
  await page.evaluate(() => window.dispatchEvent(new Event('answer')));
  // Only beside a saved token can it be taken back.
  await field('Cancel').waitFor({ state: 'hidden' });
  expect(await field('Input').inputValue()).toBe('123456:');
});

test('after an import that could not be taken back, the forms show what is stored', async () => {
  const page = await open('system');
  const limit = page.locator('#npcSettingDailyMaxSpend');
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
