/*
 * Works the protection screen as an owner does, by filling fields and pressing buttons, and checks
 * what the screen says as well as what the bot then has in force. Controls are found by the end of
 * their id, behind one common prefix. The screen follows the bot with a delay, so a state that
 * comes from the bot is polled, and a plain read stands where an earlier wait has settled it.
 * Before typing, a test waits until a control shows a loaded value.
 */
import { expect, test } from 'vitest';
import { attackOn, MILLBROOK, OAKFORD, REFUGE } from './autoDodge.fixture.ts';
import { skipIdleWait } from './rig/idleDodge.ts';
import { loadBot } from './rig/rig.ts';

const TOKEN = `123456:${'a'.repeat(35)}`;

test('an owner sets the defence up on its screen, hears from it, and sees his soldiers get away', async () => {
  // Keeps the address of each request, so the test can tell that the one notification went out and
  // nothing besides.
  const asked: string[] = [];
  await using bot = await loadBot({
    pagePace: 20,
    scenario: { incoming: [attackOn(OAKFORD, 900)] },
    async fetch(address) {
      asked.push(String(address));
      return Response.json({ ok: true, result: { message_id: 1 } });
    },
  });
  const screen = await bot.screen('attackProtection');
  const control = (name: string) => screen.locator(`#attackProtection${name}`);
  const says = (name: string, text: string) => expect.poll(() => control(name).innerText()).toContain(text);
  await expect.poll(() => control('SettingBaseScanMin').inputValue()).toBe('3');

  await control('SettingAutoDodgeMode').selectOption('live');
  await control('TargetVillageIdInput').fill(String(OAKFORD));
  await control('TargetXInput').fill(String(REFUGE.x));
  await control('TargetYInput').fill(String(REFUGE.y));
  await control('TargetAdd').click();
  // Telegram is on, and can tell nobody without a token.
  await expect.poll(() => control('TelegramTokenHint').getAttribute('class')).toContain('is-danger');
  await control('TelegramChatIdInput').fill('42');
  await control('TelegramChatIdInput').press('Enter');
  await control('TelegramTokenInput').fill('no token');
  // Text that doesn't have the form of a token blocks both buttons, so it can neither be stored
  // nor tried out.
  expect([await control('SettingsSave').isDisabled(), await control('TelegramTest').isDisabled()]).toEqual([
    true,
    true,
  ]);
  await control('TelegramTokenInput').fill(TOKEN);
  // 9 is below the lower limit of 15. The settings are refused as a whole, yet the token from the
  // same click is stored, as the hint shows, so the two are saved independently.
  await control('SettingSendBeforeMin').fill('9');
  await control('SettingSendBeforeMax').fill('60');
  await control('SettingsSave').click();
  await says('SettingsError', 'between 15 and 3600');
  await says('TelegramTokenHint', 'Saved on this device');
  expect(await control('SettingSendBeforeMin').getAttribute('aria-invalid')).toBe('true');

  await control('SettingSendBeforeMin').fill('59');
  await control('SettingsSave').click();
  await says('SettingsSuccess', 'Settings saved');
  await control('TelegramTest').click();
  await expect.poll(() => asked).toEqual([expect.stringContaining(`/bot${TOKEN}/sendMessage`)]);
  // Both looks are needed: the markup of a page doesn't contain what was typed into a field, so
  // the field is read by itself, and the rest of the page is searched for the token.
  expect([await control('TelegramTokenInput').inputValue(), (await screen.content()).includes(TOKEN)]).toEqual([
    '',
    false,
  ]);

  await bot.start();
  await control('AutoDodgeToggle').click();
  await bot.until(() => bot.status().autoDodge.nearestJob);
  await says('IncomingList', 'Oakford');
  await says('UpcomingList', 'Scheduled');
  // Each look first skips the dodge's idle wait and then reads the status, so the test needn't sit
  // out the time until the soldiers leave.
  await bot.until(() => skipIdleWait(bot).then(() => bot.status().autoDodge.latestTerminalStatus));
  await says('AutoDodgeLatestTerminal', 'Completed');
  expect(bot.changes('troops set out').filter(({ village }) => village === OAKFORD)).toHaveLength(1);

  // The switch changes just the form at first. Detection goes off when the form is saved.
  await control('CardDetectionToggle').click();
  await says('CardState', 'unsaved changes');
  await control('SettingsSave').click();
  await says('CardState', 'Disabled');

  // Add isn't pressed here. Saving takes up what still stands in the fields, and a destination
  // that is a village of the player's own is turned away on this path too.
  await control('TargetVillageIdInput').fill(String(MILLBROOK));
  await control('TargetXInput').fill('-10');
  await control('TargetYInput').fill('9');
  await control('SettingsSave').click();
  await says('SettingsError', 'one of your own villages');
});

test('a destination and a chat that stand in their fields when the owner saves are saved with the rest', async () => {
  await using bot = await loadBot();
  const screen = await bot.screen('attackProtection');
  const control = (name: string) => screen.locator(`#attackProtection${name}`);
  await expect.poll(() => control('SettingBaseScanMin').inputValue()).toBe('3');

  await control('SettingAutoDodgeMode').selectOption('live');
  await control('TargetVillageIdInput').fill('Oakfrod');
  // As they are copied from the game's page.
  await control('TargetXInput').fill('\u202D\u221213\u202C');
  await control('TargetYInput').fill('\u202D3\u202C');
  await control('TargetAdd').click();
  expect(await control('SettingsError').innerText()).toContain('"Oakfrod"');
  // The refused Add has left the coordinates in their fields, so the village is all that must be
  // corrected. Neither Add nor Enter follows, which leaves it to the save to collect the target
  // and the chat.
  await control('TargetVillageIdInput').fill(String(OAKFORD));
  await control('TelegramChatIdInput').fill('-10042');
  await control('SettingsSave').click();
  await expect.poll(() => control('TargetsList').innerText()).toContain(String(OAKFORD));
  expect(await control('TargetVillageIdInput').inputValue()).toBe('');
  expect(await control('TelegramChatIdInput').inputValue()).toBe('');
  expect(await control('TelegramChatIdList').innerText()).toContain('-10042');
  const { settings } = await bot.commands.getAttackProtectionSettings();
  // The X field held U+2212, the typographic minus sign, between two invisible direction marks. It
  // must arrive as the plain number -13, and Y as 3.
  expect(settings).toMatchObject({
    targetsByVillageId: { [OAKFORD]: { x: -13, y: 3 } },
    telegramChatIds: ['-10042'],
  });

  // The pattern matches every file name, so no write succeeds from here on, and the screen must
  // say so instead of reporting success.
  bot.refuseWrites(/./);
  await control('SettingBaseScanMin').fill('4');
  await control('SettingsSave').click();
  await control('SettingsError').getByText('Settings could not be saved').waitFor();
});

test('the switch on the screen follows "Stop all", and the next save leaves the detection off', async () => {
  await using bot = await loadBot();
  const screen = await bot.screen('attackProtection');
  const control = (name: string) => screen.locator(`#attackProtection${name}`);
  await expect.poll(() => control('CardDetectionToggle').isChecked()).toBe(true);

  await bot.commands.stopAllAutomation();
  await expect.poll(() => control('CardDetectionToggle').isChecked()).toBe(false);
  // A change in another field makes the form worth saving. The save must not bring back the "on"
  // that the switch showed before everything was stopped.
  await control('SettingSendBeforeMin').fill('45');
  await control('SettingsSave').click();
  await control('SettingsSuccess').filter({ hasText: 'Settings saved' }).waitFor();
  expect(bot.status().attackDetection.enabled).toBe(false);

  await control('CardDetectionToggle').click();
  await control('SettingsSave').click();
  await expect.poll(() => bot.status().attackDetection.enabled).toBe(true);
  await expect.poll(() => control('SettingSendBeforeMin').isEnabled()).toBe(true);
  // This value is not saved when the stop arrives. The switch has to follow the bot while the
  // typed 46 stays in its field.
  await control('SettingSendBeforeMin').fill('46');
  await bot.commands.stopAllAutomation();
  await expect.poll(() => control('CardDetectionToggle').isChecked()).toBe(false);
  expect(await control('SettingSendBeforeMin').inputValue()).toBe('46');
  await control('CardDetectionToggle').click();
  await control('SettingsSave').click();
  await expect.poll(() => bot.status().attackDetection.enabled).toBe(true);

  await expect.poll(() => control('SettingSendBeforeMin').isEnabled()).toBe(true);
  await control('SettingSendBeforeMin').fill('47');
  await bot.commands.stopAllAutomation();
  // This time nobody waits for the switch to follow, so the save may start from a form that still
  // shows "on". The stop must win all the same.
  await control('SettingsSave').click();
  // The mark for unsaved changes goes when the save is through, so the status below is read after
  // it and not during it.
  await expect.poll(() => control('SettingsDirty').isVisible()).toBe(false);
  expect(bot.status().attackDetection.enabled).toBe(false);
});
