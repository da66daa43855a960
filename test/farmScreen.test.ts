/*
 * Drives the farm page of the control screen in a browser and checks what its owner sees there:
 * names edited by keyboard, interval fields that correct each other, a toggle whose command is
 * still under way, and the words shown where there is nothing to send or list. The test of "Run
 * FARM now" starts a whole bot with a practice world, because its message depends on what the farm
 * finds. The others open the page through the shared fixture, which can also replace an answer of
 * the back end.
 */
import { expect, test } from 'vitest';
import { useControlPage } from './controlPage.fixture.ts';
import { startBot } from './rig/rig.ts';

const open = useControlPage();

test('farm lists are named and taken away with the keyboard alone', async () => {
  const page = await open('farm');
  const chips = page.locator('#farmSettingYellowSwordList .tl-chip > span');
  const name = page.locator('#farmSettingYellowSwordInput');
  const error = page.locator('#farmSettingsError');
  const unsaved = page.locator('#farmSettingsDirty');
  await expect.poll(() => chips.allTextContents()).toEqual(['Oases north', 'Old neighbours', 'Night round']);

  // The text differs from "Night round" in case and outer spaces alone, yet counts as a duplicate.
  // The error quotes it trimmed, the field keeps it as typed, and the form does not count as
  // changed.
  await name.fill(' night ROUND ');
  await name.press('Enter');
  expect(await error.textContent()).toContain('“night ROUND”');
  expect(await name.inputValue()).toBe(' night ROUND ');
  expect(await unsaved.isVisible()).toBe(false);

  await page.getByRole('button', { name: 'Remove Old neighbours' }).press('Enter');
  // The chip is gone, and its button with it, so focus has to pass to the next chip's button;
  // otherwise a keyboard user would lose their place.
  expect(await page.evaluate(() => document.activeElement?.getAttribute('aria-label'))).toBe('Remove Night round');
  expect(await unsaved.isVisible()).toBe(true);

  await name.fill('Old neighbours');
  await name.press('Enter');
  // A name that is added again goes to the end, not back to its former place.
  expect(await chips.allTextContents()).toEqual(['Oases north', 'Night round', 'Old neighbours']);
  expect([await error.textContent(), await name.inputValue()]).toEqual(['', '']);

  await page.locator('#farmSettingsReset').click();
  await page.locator('#modalConfirm').click();
  await unsaved.waitFor({ state: 'hidden' });
  expect(await chips.allTextContents()).toEqual(['Oases north', 'Old neighbours', 'Night round']);
});

test('minutes are put in order when a field is left', async () => {
  const page = await open('farm');
  const shortest = page.locator('#farmSettingIntervalMin');
  const longest = page.locator('#farmSettingIntervalMax');
  await expect.poll(() => shortest.inputValue()).toBe('20');
  await shortest.fill('40');
  await shortest.press('Tab');
  // The field just left wins: its 40 stays, and the longest has to end one above it, at 41.
  expect([await shortest.inputValue(), await longest.inputValue()]).toEqual(['40', '41']);
});

test('Send All stays where the owner put it until the back end answers', async () => {
  const page = await open('farm');
  const word = page.locator('#farmSendAllState');
  // OFF shows that the stored state has arrived, so the click below cannot be mistaken for it.
  await word.filter({ hasText: 'OFF' }).waitFor();
  await page.locator('#farmSendAllToggle').click();
  expect(await page.locator('#farmSendAllToggle').isChecked()).toBe(true);
  await word.filter({ hasText: 'ON' }).waitFor();
  expect(await page.locator('#farmSendAllToggle').isChecked()).toBe(true);
});

const NEVER_RAIDED = { x: -16, y: 5, unit: 't1', count: 25 } as const;

test.each([
  { why: 'no target is worth a raid', settings: { farmingStrategy: 'roi' } },
  {
    why: 'more lists would start than may',
    settings: { sendAllEnabled: true, sendAllStartMode: 'start-all', farmListCount: 1 },
  },
])('who presses "Run FARM now" hears when nothing was sent: $why', async ({ settings }) => {
  const farmLists = {
    701: { targets: [NEVER_RAIDED] },
    702: { targets: [NEVER_RAIDED] },
    703: null,
    704: null,
    705: null,
  };
  await using bot = await startBot({ scenario: { incoming: [], farmLists }, files: { 'config/farm.json': settings } });
  const screen = await bot.screen('farm');
  await bot.atRest();
  await screen.locator('#farmPageRunNow').click();
  await screen.locator('#commandError', { hasText: 'No farm list was sent' }).waitFor();
  // The message alone could be mistaken, so the game's own record must show no departure either.
  expect(bot.changes('troops set out')).toEqual([]);
});

// A list that could not be had and a list that is empty are told apart, though both come with no
// entries.
test.each([
  { deactivatedTargets: { available: false, entries: [] }, shown: 'N.A.' },
  { deactivatedTargets: { available: true, entries: [] }, shown: 'The bot has not deactivated any target.' },
])('without targets the card says "$shown"', async ({ deactivatedTargets, shown }) => {
  const page = await open('farm', {
    answers: { getFarmSettings: { success: true, settings: {}, deactivatedTargets } },
  });
  await page.locator('#farmDeactivatedEmpty', { hasText: shown }).waitFor();
  expect(await page.locator('#farmDeactivatedTable').isVisible()).toBe(false);
});
