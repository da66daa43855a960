/*
 * Checks the breaks page of the control panel in three ways: which rows a mode reveals, how a
 * refused save is shown, and how a refused switch falls back. Each test opens its own page through
 * `open`; the last two hand it canned answers keyed by command name, so the refusal comes whatever
 * was entered. Settings reach the page asynchronously, so the first two tests wait for a loaded
 * value before they touch the fields.
 */
import { expect, test } from 'vitest';
import { useControlPage } from './controlPage.fixture.ts';

const open = useControlPage();

test('a module shows the schedule that its mode gives it, and everything is saved', async () => {
  const page = await open('breaks');
  const mode = page.locator('#longBreakMode-build');
  const save = page.locator('#longBreakSettingsSave');
  const earlyReturn = page.locator('#longBreakEarlyReturnRow-build');
  const ownWindow = page.locator('#longBreakOwnRow-build');
  await expect.poll(() => page.locator('#longBreakDurationMax').inputValue()).toBe('45');
  // The limit follows from the longest break: with 45 minutes at most, an early return can be 44,
  // one less.
  expect(await page.locator('#longBreakEarlyReturn-build').getAttribute('max')).toBe('44');

  await mode.selectOption('own');
  expect([await earlyReturn.isVisible(), await ownWindow.isVisible()]).toEqual([false, true]);
  // Filled while 'own' still shows the row, because `fill` waits until its field is visible.
  await page.locator('#longBreakOwnIntervalMin-build').fill('2');
  await mode.selectOption('never');
  expect([await earlyReturn.isVisible(), await ownWindow.isVisible()]).toEqual([false, false]);

  await save.click();
  await page.locator('#longBreakSettingsSuccess:not(:empty)').waitFor();
  expect(await save.isDisabled()).toBe(true);
  const modules = await page.evaluate(async () => (await vurizozEzi?.getLongBreakSettings())?.settings.modules);
  // A hidden value is saved too: the 2 typed under 'own' arrives together with the mode 'never'.
  expect(modules?.build).toMatchObject({ mode: 'never', intervalMinHours: 2 });
});

test('every refused field is marked and named', async () => {
  const error = 'invalid-earlyReturnMinutes';
  const errors = [
    { field: 'modules.farm.earlyReturnMinutes', module: 'farm', error },
    { field: 'intervalMaxHours', module: null, error: 'invalid-interval-range' },
  ];
  const page = await open('breaks', { answers: { setLongBreakSettings: { success: false, error, errors } } });
  const field = page.locator('#longBreakEarlyReturn-farm');
  const list = page.locator('#longBreakSettingsFieldErrors li');
  // Typing before the loaded 0 is there would risk the settings overwriting the 45.
  await expect.poll(() => field.inputValue()).toBe('0');
  await field.fill('45');
  await page.locator('#longBreakSettingsSave').click();

  await expect
    .poll(() => list.allTextContents())
    .toEqual([expect.stringMatching(/^FARM: /), expect.stringMatching(/^Shared away window: /)]);
  // The locator yields document order, so the interval field comes first here, although the answer
  // and the list above begin with the farm.
  const marked = await page.locator('[aria-invalid="true"]').evaluateAll((inputs) => inputs.map(({ id }) => id));
  expect(marked).toEqual(['longBreakIntervalMax', 'longBreakEarlyReturn-farm']);
  expect(await field.inputValue()).toBe('45');
  expect(await page.locator('#longBreakSettingsError').innerText()).not.toBe('');

  await page.evaluate(() => {
    // Without the canned refusal the next save goes through, which must clear both the list and
    // the marks.
    delete controlPagePreview.answers.setLongBreakSettings;
  });
  await page.locator('#longBreakSettingsSave').click();
  await expect.poll(() => list.count()).toBe(0);
  expect(await page.locator('[aria-invalid="true"]').count()).toBe(0);
});

test('the switch for village visits goes back when its change is refused', async () => {
  const refused = { success: false, error: 'inspection-mode-active', message: '' };
  const page = await open('breaks', { answers: { setCombineVillageVisits: refused } });
  const latch = page.locator('#combineVillageVisitsEnabled');
  await latch.click();
  await page.locator('#combineVillageVisitsError', { hasText: 'Inspection mode is on' }).waitFor();
  expect([await latch.isChecked(), await latch.isEnabled()]).toEqual([false, true]);
});
