/*
 * Checks which sections of long pages are folded and that the owner's own choice outlasts what
 * redraws them: a change of view, another chosen village, a refresh or a dialog. Headings are
 * judged by aria-expanded, steps by whether they can be seen.
 */
import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import { useControlPage } from './controlPage.fixture.ts';

const open = useControlPage();

const isOpen = (heading: Locator) => heading.getAttribute('aria-expanded');

test('of thirty villages the chosen one is open, and what the owner has opened stays so', async () => {
  const screen = await open('military', { state: 'thirty' });
  const headings = screen.locator('#militaryEditorVillages .tl-fold');
  // Other buttons may bear a village's name, so the match is narrowed to the fold headings.
  const villageOf = (name: string) => screen.getByRole('button', { name, exact: true }).and(headings);
  await villageOf('Ravenstead').waitFor();
  expect(await screen.locator('#militaryEditorVillages .tl-fold[aria-expanded="true"]').allInnerTexts()).toEqual([
    'Ravenstead',
  ]);

  await villageOf('Holt').focus();
  await screen.keyboard.press('Enter');
  // One village is opened with Enter and the other closed with Space, so both keys and both
  // directions must survive the change of view.
  await villageOf('Ravenstead').press('Space');
  await screen.locator('.nav-item[data-view="data"]').click();
  await screen.locator('.nav-item[data-view="military"]').click();
  expect(await Promise.all(['Ravenstead', 'Holt'].map((name) => isOpen(villageOf(name))))).toEqual(['false', 'true']);

  await screen.evaluate(() => window.scrollTo(0, document.body.scrollHeight));
  await screen.locator('#shellVillageTrigger').click();
  await screen.getByRole('option', { name: 'Tallow Field 4' }).click();
  await expect.poll(() => isOpen(villageOf('Tallow Field 4'))).toBe('true');
  // A heading without a box gives -1 and fails the check below, which wants its top edge inside
  // the window.
  const { y = -1 } = (await villageOf('Tallow Field 4').boundingBox()) ?? {};
  expect([y >= 0, y < (screen.viewportSize()?.height ?? 0)]).toEqual([true, true]);
  expect(await isOpen(villageOf('Holt'))).toBe('true');
});

test('of two hundred tasks the first few show their steps, the others when the owner asks', async () => {
  const screen = await open('queue', { state: 'longQueue' });
  const tasks = screen.locator('.queue-group-card');
  await tasks.first().waitFor();
  const steps = tasks.nth(100).locator('.queue-step-row').first();
  // Three steps are visible on the whole page, and none of them belongs to the hundred and first
  // task.
  expect([await screen.locator('.queue-step-row:visible').count(), await steps.isVisible()]).toEqual([3, false]);
  await tasks.nth(100).locator('.tl-fold').press('Enter');
  // Redrawn every second.
  await screen.waitForTimeout(1_100);
  expect(await steps.isVisible()).toBe(true);
  await tasks.nth(100).getByRole('button', { name: 'Delete' }).click();
  await screen.locator('#modalCancel').click();
  expect(await steps.isVisible()).toBe(true);
});
