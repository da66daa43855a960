/*
 * Checks on the control page, with prepared answers, that a build task without step rows can still
 * be removed when the plain delete is refused. The test strips the steps from the status answer
 * inside the page, waits for such a card and goes through both confirmations.
 */
import { test } from 'vitest';
import { useControlPage } from './controlPage.fixture.ts';

const open = useControlPage();

test('a task whose steps are unknown can be removed by force too', async () => {
  const details = { blockReason: 'task-unresolved-attempt' };
  const refusal = { ok: false, removed: false, blocker: { code: 'task-not-removable', details } };
  const page = await open('queue', {
    answers: { deleteBotBuildTask: refusal, forceDeleteBotBuildTask: { ok: true, removed: true, forced: true } },
  });
  await page.evaluate(async () => {
    const status = await globalThis.vurizozEzi?.getBotStatus();
    if (!status) return;
    const { queuePresentationByVillageId: shown } = status.build;
    const withoutSteps = Object.entries(shown).map(([id, village]) => {
      const groups = village?.groups?.map((group) => ({ ...group, steps: [] })) ?? [];
      return [id, { ...village, groups }];
    });
    const build = { ...status.build, queuePresentationByVillageId: Object.fromEntries(withoutSteps) };
    // Replaces the answer to later status requests; what is already drawn stays until the page
    // asks again.
    globalThis.controlPagePreview.answers.getBotStatus = { ...status, build };
  });
  // Only a card without step rows matches, so the click waits for the redraw.
  const card = page.locator('.queue-group-card:not(.queue-held-card):not(:has(.queue-step-row))').first();
  await card.getByRole('button', { name: 'Delete' }).click();
  await page.locator('#modalConfirm').click();
  await page.getByRole('alertdialog', { name: 'Force delete BUILD task?' }).waitFor();
  await page.locator('#modalConfirm').click();
  await page.getByText('BUILD task force-deleted').waitFor();
});
