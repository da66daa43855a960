/*
 * Tries the controls of the Build page against prepared answers instead of a running bot. Each
 * test opens the page anew, works it through its buttons, and where the back end would have
 * changed something it replaces an entry of controlPagePreview.answers inside the page. What is
 * checked is how the screen follows: which tiles and dialogs are shown, whether a draft stays with
 * its village, and when figures and lists are asked for again.
 */
import { expect, test } from 'vitest';
import { useControlPage } from './controlPage.fixture.ts';

const open = useControlPage();

test('the filter, the dialogs and a change of the village', async () => {
  const page = await open('build');
  const tile = (slotId: number) => page.locator(`.tl-slot-tile[data-slot-id="${slotId}"]`);
  const panel = page.locator('#buildDirectPanelOverlay');
  const review = page.locator('#buildDirectReviewCard');
  const showVillage = (name: string) => page.locator('.tl-ops-village', { hasText: name }).click();

  // Waiting for a ready tile proves that the grid has been drawn. On an empty grid the count of 0
  // below would hold without the filter doing anything.
  await tile(19).filter({ hasText: 'READY' }).waitFor();
  await page.getByLabel('Only ready').check();
  expect(await page.locator('.tl-slot-tile:visible:not(.is-ready)').count()).toBe(0);

  await tile(19).click();
  // A click within the panel must not close it or lose the selected tile. The click near the
  // corner, at 5 by 5, lands on the overlay around the dialog and does both.
  await page.locator('#buildDirectPanelName').click();
  expect(await tile(19).getAttribute('class')).toContain('is-selected');
  await panel.click({ position: { x: 5, y: 5 } });
  expect([await panel.isVisible(), await page.locator('.tl-slot-tile.is-selected').count()]).toEqual([false, 0]);

  await tile(19).click();
  await page.getByRole('button', { name: 'Upgrade one level' }).click();
  await review.getByText('Ready to approve').waitFor();

  // Nobody has read the buildings of this one.
  await page.getByText('Advanced / Diagnostics').click();
  await showVillage('Clayford');
  await page.getByText('No slot is ready right now').waitFor();
  // The draft belongs to the village in which it was made, so its review disappears here. It is
  // not thrown away: further down it is back, with its row, when Ravenstead is shown again.
  expect(await review.isVisible()).toBe(false);
  await page.getByLabel('Only ready').uncheck();
  // Forty are the 18 fields and the 22 slots of the centre. Unread slots are drawn as unknown
  // instead of being left out.
  expect(await page.locator('.tl-slot-tile.is-unknown').count()).toBe(40);
  await tile(26).click();
  await panel.getByText('This slot has not been read yet.').waitFor();
  await panel.getByRole('button', { name: 'Cancel' }).click();

  await showVillage('Ravenstead');
  await review.getByText('1. Barracks (slot 19): 12 → 13').waitFor();
  // Row 1 is the whole draft, so removing it leaves nothing to review and the card goes away.
  await page.getByRole('button', { name: 'Remove row 1' }).click();
  await review.waitFor({ state: 'hidden' });
});

test('in inspection mode a draft can be reviewed, but not approved', async () => {
  const page = await open('build', { state: 'bad' });
  await page.getByRole('button', { name: 'Add to draft' }).click();
  await page.getByText('Ready to approve').waitFor();
  // Inspection mode stops at the approval: adding to the draft and the preview still work, and the
  // message says why the button is disabled.
  expect(await page.getByRole('button', { name: 'Approve all' }).isDisabled()).toBe(true);
  expect(await page.locator('#buildDirectDraftMessage').textContent()).toContain('Inspection mode is read-only');
});

test('the gold spent today follows presses in other villages, and the day', async () => {
  const page = await open('build');
  const untilSpent = (gold: number) => page.getByText(`Spent today: ${gold} / 50`).waitFor();
  // Keeps the other settings of the present answer and changes the amount spent. This alone does
  // not notify the page, which shows the new amount once it asks again.
  const tellSpent = (spentToday: number) =>
    page.evaluate(
      async (changes) => {
        const answer = await globalThis.vurizozEzi?.getBuildGoldSettings();
        controlPagePreview.answers.getBuildGoldSettings = { ...answer, ...changes };
      },
      { spentToday },
    );

  await untilSpent(2);
  await tellSpent(4);
  // A new finish in a village other than the one on the screen has to make the page ask again for
  // the gold spent, which takes the figure from 2 to 4.
  await page.evaluate(async () => {
    const status = await globalThis.vurizozEzi?.getBotStatus();
    const goldFinishByVillageId = { elsewhere: { press: { at: '2026-12-26T13:42:00Z' } } };
    controlPagePreview.answers.getBotStatus = { ...status, build: { ...status?.build, goldFinishByVillageId } };
  });
  await untilSpent(4);

  await tellSpent(0);
  // The status is left as it is, so the new day is what must make the page ask again. A fixed time
  // changes the date that the page reads while its timers go on running, so its regular work can
  // notice the change.
  await page.clock.setFixedTime(Date.now() + 24 * 3_600_000);
  await untilSpent(0);
});

test('a template that an imported file brought can be chosen at once', async () => {
  const page = await open('build');
  const choices = page.locator('#buildProposalTemplateSelect option');
  await page.locator('#buildPageOpenTemplates').click();
  await page.locator('#buildTemplateEditorList button').first().click();
  await page.locator('#buildTemplateEditorQueueTemplate').click();
  // Options of a closed select do not count as visible, so the wait is for their presence in the
  // document.
  await choices.filter({ hasText: 'Second month' }).waitFor({ state: 'attached' });

  await page.locator('.nav-item[data-view="system"]').click();
  // The answer is changed before the import is confirmed, so a list that is fetched afterwards
  // contains both the old template and the brought one.
  await page.evaluate(async () => {
    const answer = await globalThis.vurizozEzi?.getBuildTemplates();
    const [first] = answer?.success ? answer.templates : [];
    const templates = [first, { ...first, id: 'brought', name: 'From the file' }];
    controlPagePreview.answers.getBuildTemplates = { success: true, templates };
  });
  await page.locator('#settingsTransferImport').click();
  await page.locator('#settingsTransferConfirmApply').click();
  await page.locator('.nav-item[data-view="build"]').click();
  // Polled because the list may be filled a little after the view is shown. The page has not been
  // loaded again in between.
  await expect.poll(() => choices.allTextContents()).toEqual(['Second month', 'From the file']);
});

test('a double click makes one template, but adds two steps to it', async () => {
  const page = await open('build');
  const control = (name: string) => page.locator(`#buildTemplateEditor${name}`);
  const templates = control('List').getByRole('button');
  await page.locator('#buildPageOpenTemplates').click();
  await templates.first().click();
  // Counted before the double click, since the prepared answers already bring templates of their
  // own.
  const before = await templates.count();
  await control('Create').dblclick();
  // The empty list of steps shows that the new template is open, so the two steps go into it and
  // not into the template chosen before.
  await control('StepsEmpty').waitFor();
  await control('AddBuilding').dblclick();
  await expect.poll(() => page.locator('.tl-step').count()).toBe(2);
  // Counted at the very end, which gives a second template from the double click time to appear
  // and be noticed.
  expect(await templates.count()).toBe(before + 1);
});
