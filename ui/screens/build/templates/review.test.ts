/*
 * Drives the template review through preview, approval and queueing against the preview commands,
 * with single commands replaced where a failure is wanted. The first test checks the texts that
 * each outcome leads to; the others check which steps are refused in which state, and what happens
 * to answers that arrive after the review has ended. startReview builds the reviews with a village
 * that a test can switch and a counter for status refreshes.
 */
import { expect, test, vi } from 'vitest';
import { type CommandTargets, createCommandObject } from '../../../../src/control/commandObject.ts';
import { translate } from '../../../i18n/translate.ts';
import { SCENES } from '../../../preview/scenes.ts';
import { templateCommands } from '../../../preview/templates.ts';
import { createTemplateReviews } from './review.ts';
import { getBuildProposalBannerText, getBuildProposalQueueResultText } from './reviewTexts.ts';

/**
 * Stands for a command that rejects, which makes the review use its own fallback code for that
 * step.
 */
const lost = () => Promise.reject(new Error('gone'));
const INSPECTING = { code: 'inspection-mode-active' };

async function startReview(targets: CommandTargets = {}) {
  const { status } = SCENES.calm({ now: Date.now() });
  // Mutable on purpose: villageId() reads it on every call, so a test can change the village while
  // a command is pending.
  const at = { villageId: status.build.lastUpdatedVillageId, polls: 0 };
  const commands = createCommandObject({ ...templateCommands(status), ...targets });
  const reviews = createTemplateReviews({
    commands,
    villageId: () => at.villageId,
    // Each redraw follows the village, as the review card does when it draws itself.
    redraw: (): void => reviews.follow(),
    onReset() {},
    async refreshStatus() {
      at.polls += 1;
    },
  });
  await reviews.loadTemplates();
  // review is a function because a reset puts another object in place; a reference kept from
  // earlier would show the abandoned review.
  return { reviews, commands, at, review: () => reviews.current().review };
}

test.each<{ targets: CommandTargets; banner: string; result?: string }>([
  { targets: { previewBuildTemplateProposal: lost }, banner: 'Error: preview-failed' },
  { targets: { approveBuildTemplateProposal: lost }, banner: 'Error: approve-failed' },
  {
    targets: {
      // Both a blocker and an error are given, to pin down that the blocker's code wins.
      approveBuildTemplateProposal: () => ({ ok: false, blockers: [{ code: 'first' }], error: { code: 'x' } }),
    },
    banner: 'Error: first',
  },
  {
    targets: { previewBuildTemplateProposal: () => ({ ok: false, error: { code: 'reconciled-state-incomplete' } }) },
    banner: 'Error: The last read of the village is not complete, so no action can be offered.',
  },
  {
    targets: { queueBuildTemplateProposal: lost },
    banner: 'Error: queue-failed',
    result: 'Queue Template failed: queue-failed',
  },
  {
    targets: { queueBuildTemplateProposal: () => ({ ok: false, blocker: INSPECTING }) },
    banner: translate('inspection.blocked.build'),
    result: translate('inspection.blocked.build'),
  },
  {
    targets: {
      // A repeated import still counts as success: no tasks are added, and the result line says
      // so.
      queueBuildTemplateProposal: () => ({
        ok: true,
        blocker: null,
        alreadyImported: true,
        addedTasks: 0,
        taskIds: [],
      }),
    },
    banner: translate('buildProposal.state.queued'),
    result: 'Queued 0 task(s) (already imported - no duplicate created).',
  },
])('the three steps end with "$banner"', async ({ targets, banner, result = '' }) => {
  const { reviews, review } = await startReview(targets);
  // All three steps run in every case. After a failure the later ones return at once because the
  // state does not fit, so the first error stays in the banner.
  for (const step of [reviews.preview, reviews.approve, reviews.queue]) await step();
  expect([getBuildProposalBannerText(review(), null), getBuildProposalQueueResultText(review())]).toEqual([
    banner,
    result,
  ]);
});

test('a blocked template is not approved, and an approved one is queued once', async () => {
  const queueBuildTemplateProposal = vi.fn();
  const { reviews, commands, review } = await startReview({ queueBuildTemplateProposal });
  await reviews.preview();
  await reviews.approve();
  // The first call sets the state to queuing before it awaits anything, so the second no longer
  // finds an approved review and sends nothing.
  await Promise.all([reviews.queue(), reviews.queue()]);
  expect(queueBuildTemplateProposal).toHaveBeenCalledOnce();

  const template = review().proposal?.content.templateSnapshot;
  const slotPreference = { mode: 'auto' };
  const brewery = { id: 'brewery', type: 'building', buildingKey: 'brewery', slotPreference, targetLevel: 1 };
  // Leaves the brewery as the template's only step, which the next preview reports as blocked. The
  // approval after it then has no effect.
  await commands.saveBuildTemplate(template?.id ?? '', { ...template, steps: [brewery] });
  for (const step of [reviews.preview, reviews.approve]) await step();
  expect(review().state).toBe('blocked');
});

test('a template that changed after the preview is shown anew, and approved only after another', async () => {
  const { reviews, commands, review } = await startReview();
  await reviews.preview();
  const reviewed = review().proposal?.content.templateSnapshot;
  await commands.saveBuildTemplate(reviewed?.id ?? '', { ...reviewed, steps: reviewed?.steps.slice(0, 1) });
  // The first approval is answered with the changed proposal. The second approval and the queueing
  // do nothing, because changed is neither ready nor approved.
  for (const step of [reviews.approve, reviews.approve, reviews.queue]) await step();
  // One entry, since the saved template was cut down to its first step: the new proposal is
  // already the one on show.
  expect([review().state, review().proposal?.content.work.entries.length]).toEqual(['changed', 1]);
  for (const step of [reviews.preview, reviews.approve]) await step();
  expect(review().state).toBe('approved');
});

test('another template, another village or a deletion ends the review, and its late answer is not shown', async () => {
  const { reviews, commands, at, review } = await startReview();
  const previewing = reviews.preview();
  // Choosing resets the review while the preview is still pending, so its answer is written into
  // an object that is no longer current.
  reviews.choose('stores');
  await previewing;
  expect(review()).toMatchObject({ state: 'idle', proposal: null });

  await reviews.preview();
  await commands.deleteBuildTemplate('stores');
  await reviews.loadTemplates();
  expect([review().state, reviews.current().selectedTemplateId]).toEqual(['idle', 'growth']);

  for (const step of [reviews.preview, reviews.approve]) await step();
  const queuing = reviews.queue();
  // The queue command is already on its way. Its answer triggers a redraw, which notices the other
  // village and resets the review.
  at.villageId = 'another';
  await queuing;
  // The status was refreshed once all the same, because the tasks were queued even though the
  // review is gone.
  expect([review().state, at.polls]).toEqual(['idle', 1]);
});
