/*
 * Drives the farm screen of the control page in a browser and checks its Candidates tab: paging,
 * rows that survive a failed load, scouting from a village row, the starting point for distances,
 * and the scout settings. The tests begin with `openCandidates`, which returns once a first player
 * row is drawn. Failures and late answers are made by replacing entries of
 * `controlPagePreview.answers` inside the page, so the screen meets them as ordinary replies.
 */
import { expect, test } from 'vitest';
import { useControlPage } from './controlPage.fixture.ts';

const open = useControlPage();

async function openCandidates() {
  const page = await open('farm');
  await page.getByRole('tab', { name: 'Candidates' }).click();
  const players = page.locator('tr.tl-candidate');
  await players.first().waitFor();
  return { page, players };
}

test('a long list comes in pages, and stays when a load fails', async () => {
  const { page, players } = await openCandidates();
  // Without an upper distance limit the list outgrows one page. Waiting for the button keeps the
  // count below from being taken on the shorter list.
  await page.locator('#farmCandidatesDistanceTo').fill('');
  await page.getByRole('button', { name: /^Show \d+ more$/ }).waitFor();
  expect(await players.count()).toBe(200);
  await page.getByRole('button', { name: 'Show 200 more' }).click();
  expect([await players.count(), await page.locator('#farmCandidatesMore').isVisible()]).toEqual([400, false]);

  // Replaces this one answer only; later loads of the finder fail while the other answers stay as
  // they were.
  await page.evaluate(() => Object.assign(controlPagePreview.answers, { getFarmInactiveFinder: { ok: false } }));
  await page.locator('#farmCandidatesPopulationTo').fill('2.5');
  await page.getByText('the previous result is shown').waitFor();
  // The rows outlive the failure, but the list is back from 400 to its first 200, and one input is
  // marked as invalid.
  expect([await players.count(), await page.locator('.settings-input-invalid').count()]).toEqual([200, 1]);
});

test('what is typed under a player outlasts a load; scouts are cancelled, and need a village to come from', async () => {
  const { page } = await openCandidates();
  await page.getByRole('button', { name: 'Show villages' }).first().click();
  const village = page.locator('tr.tl-candidate-village').first();
  const scout = village.getByRole('button', { name: 'Scout' });
  await page.getByLabel('Scouts per village').fill('0');
  // Pressing the tab again brings the load; the 0 typed before must still be there, because the
  // next press is refused over it.
  await page.getByRole('tab', { name: 'Candidates' }).click();
  await scout.click();
  await village.getByText('Enter a whole number of scouts').waitFor();

  await page.getByLabel('Scouts per village').fill('3');
  await scout.click();
  await page.getByText('Scout queue: 1 of 10').waitFor();
  await village.getByRole('button', { name: 'Cancel' }).click();
  await village.getByText('Resources and troops: cancelled', { exact: true }).waitFor();
  expect(await village.getByRole('alert').textContent()).toBe('');
  await village.getByRole('button', { name: 'Open in browser' }).click();
  await page.getByText('the practice world exists only inside this app').waitFor();

  // Takes signed digits that stand right before `|` or `)`, so a text ending in "(-14|-3)" gives x
  // = "-14" and y = "-3".
  const [x = '', y = ''] = (await village.locator('.tl-candidate-name').innerText()).match(/-?\d+(?=[|)])/g) ?? [];
  await page.locator('#farmCandidatesMeasureFrom').selectOption('custom');
  await page.getByLabel('X coordinate').fill(x);
  await page.getByLabel('Y coordinate').fill(y);
  await village.getByText(`from (${x}|${y})`).waitFor();
  // A custom point is no village of the owner, so there is nowhere to send scouts from.
  expect(await scout.isDisabled()).toBe(true);
});

test('a row opens wherever it is pressed, and distances are measured from where the owner says', async () => {
  const { page, players } = await openCandidates();
  await players.first().locator('.tl-cell-name').click();
  await page.locator('tr.tl-candidate-village').first().waitFor();
  // `count` doesn't wait, so Enter must have folded the row by the time the key press returns.
  await players.first().getByRole('button').press('Enter');
  expect(await page.locator('tr.tl-candidate-village').count()).toBe(0);

  const measure = page.locator('#farmCandidatesMeasureFrom');
  await measure.selectOption({ label: 'Holt (-28|47)' });
  await players.first().getByText('from Holt').waitFor();
  await page.reload();
  expect(await measure.inputValue()).toBe('nearest');
});

test('what is typed while the scout settings are being saved stays, marked as unsaved', async () => {
  const { page } = await openCandidates();
  const field = (name: string) => page.locator(`#farmScout${name}`);
  // The stored settings have to be in the form first, so that the typing below changes loaded
  // values.
  await expect.poll(() => field('PauseMax').inputValue()).not.toBe('');
  await page.evaluate(async () => {
    const stored = await globalThis.vurizozEzi?.getFarmScoutSettings();
    const answer = { ...stored, settings: { ...stored?.settings, maxQueued: 7 } };
    // The save stays open until the page hears `answer`, which leaves time to type into another
    // field meanwhile.
    const setFarmScoutSettings = new Promise((resolve) => {
      window.addEventListener('answer', () => resolve(answer));
    });
    Object.assign(controlPagePreview.answers, { setFarmScoutSettings });
  });
  await field('MaxQueued').fill('07');
  await field('SettingsSave').click();
  await field('PauseMax').fill('99');
  await page.evaluate(() => window.dispatchEvent(new Event('answer')));
  await field('SettingsStatus').getByText('Saved').waitFor();
  // The saved 7 replaces the typed "07", while 99, typed after the save was pressed, stays and
  // keeps the form unsaved.
  expect([await field('MaxQueued').inputValue(), await field('PauseMax').inputValue()]).toEqual(['7', '99']);
  expect(await field('SettingsDirty').isVisible()).toBe(true);
});
