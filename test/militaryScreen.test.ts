/*
 * Exercises the military settings view through its rendered fields. Each test opens the view with
 * the shared fixture and narrows to the card of one village by its id, so that a field name is
 * looked up inside that card. What a new status brings is polled for, while what typing changes at
 * once is read directly. The tests cover editing up to the save, a view that may only be read, and
 * a card whose village leaves the status and comes back.
 */
import { expect, test } from 'vitest';
import { useControlPage } from './controlPage.fixture.ts';
import { cardOf } from './training.fixture.ts';

const open = useControlPage();
const FIRST = '20418';
const SECOND = '20977';

test('what the owner types outlasts the status, is judged at the save, and goes with Reset', async () => {
  const screen = await open('military');
  const { card, field } = cardOf(screen, FIRST);
  const limits = [field('amountPerOrder', 'stable'), field('share', 'stable'), field('cropThreshold')];
  await expect.poll(() => field('state', 'stable').innerText()).toContain('(waiting for resources) · queue ends');
  expect(await field('unitId', 'workshop').isDisabled()).toBe(true);
  await field('rowEnabled', 'workshop').check();
  expect(await field('unitId', 'workshop').locator('option:checked').innerText()).toBe('7 · Ram');
  // 5 lies below the lower bound of 10 minutes, and the page complains of it only at the save
  // further down.
  await field('targetMinutes', 'workshop').fill('5');

  // A click from script leaves the focus where it is. A real pointer press would take it from the
  // field, and the check that the focused input still holds 5 would prove nothing.
  await screen.evaluate(() => document.querySelector<HTMLElement>('#militaryPageToggle')?.click());
  await expect.poll(() => screen.locator('#militaryPageToggleState').innerText()).toBe('OFF');
  expect(await screen.locator('input:focus').inputValue()).toBe('5');

  // No number any more, which must not pass for no limit.
  for (const limit of limits) await limit.press('e');
  await field('save').click();
  expect(await field('result').innerText()).toBe('Fix the marked fields, then save again.');
  expect(await field('buildingErrors', 'stable').innerText()).toMatch(/^Max units per order.* Resource share/);
  expect(await field('villageErrors').innerText()).toContain('Crop threshold');
  expect(await field('buildingErrors', 'workshop').innerText()).toContain('10 min to 48 h');
  // 10 is the lower bound itself, so the error goes while typing, without a second save. A warning
  // may still stand beside a value that is accepted.
  await field('targetMinutes', 'workshop').fill('10');
  expect(await field('buildingErrors', 'workshop').innerText()).toBe('');
  expect(await field('warning', 'workshop').innerText()).toContain('(30 min)');
  await field('reset').click();
  expect([await field('targetMinutes', 'workshop').inputValue(), await field('save').isDisabled()]).toEqual(['', true]);
  expect(await Promise.all(limits.map((limit) => limit.inputValue()))).toEqual(['40', '40', '']);
  expect(await card.locator('input:invalid').count()).toBe(0);

  const second = cardOf(screen, SECOND);
  await second.field('name').click();
  await second.field('removeExtra').click();
  await second.field('save').click();
  await expect.poll(() => second.field('result').innerText()).toBe('Saved.');
  expect(await second.card.locator('[data-extra-index]').count()).toBe(0);
});

test('without the right to edit, and without the states of the buildings, the settings are still shown', async () => {
  const answers = {
    getWorkspaceSharedState: { settings: { active: true, mayEdit: false }, operational: {} },
    getMilitaryEditorData: { success: false, reason: 'not-served' },
  };
  const screen = await open('military', { answers });
  const { card, field } = cardOf(screen, FIRST);
  await expect
    .poll(() => screen.locator('#militaryEditorDataNote').innerText())
    .toContain('cannot be shown: unknown error.');
  await screen.locator('#militaryEditorReadOnly').waitFor();
  // The fold buttons are left out of the count, so they may stay usable where no setting can be
  // changed.
  expect(await card.locator(':is(input, select, button:not(.tl-fold)):enabled').count()).toBe(0);
  expect(await field('state', 'barracks').innerText()).toBe('Visit plan unavailable.');
});

test('the card of a village that was gone for a moment follows it again', async () => {
  const screen = await open('military', { state: 'one' });
  const { field } = cardOf(screen, FIRST);
  const noVillages = screen.locator('#militaryEditorEmpty');
  const listVillages = (villages: object[]) =>
    screen.evaluate(async (listed) => {
      const status = await vurizozEzi?.getBotStatus();
      Object.assign(controlPagePreview.answers, { getBotStatus: { ...status, villages: listed } });
    }, villages);
  // Read before the list is emptied, because later answers are built from the emptied one and
  // could not give the village back.
  const [village] = await screen.evaluate(async () => (await vurizozEzi?.getBotStatus())?.villages ?? []);
  await expect.poll(() => field('cropThreshold').inputValue()).toBe('');

  await screen.locator('.nav-item[data-view="dashboard"]').click();
  await listVillages([]);
  // A missing attribute reads as null, so null means the notice is shown. This also works while
  // another view is open.
  await expect.poll(() => noVillages.getAttribute('hidden')).toBeNull();
  // The village returns with a new value. A card that only kept its old content would still show
  // the blank threshold instead of -250.
  await listVillages([{ ...village, military: { ...village?.military, cropThreshold: -250 } }]);
  await expect.poll(() => noVillages.getAttribute('hidden')).not.toBeNull();
  await screen.locator('.nav-item[data-view="military"]').click();
  await expect.poll(() => field('cropThreshold').inputValue(), { timeout: 5_000 }).toBe('-250');
});
