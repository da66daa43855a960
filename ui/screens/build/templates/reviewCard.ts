/*
 * Connects the review card's elements to the template reviews. The clicks and the template choice
 * only call the reviews; the returned function does the drawing, reading the current review anew
 * each time and deriving texts, plan and disabled buttons from its state. It keeps no review state
 * of its own, so it has to be called again after every change.
 */
import { createPlanReview } from '../../../parts/build/planTable.ts';
import { drawReviewBanner, isBusyReviewState } from '../../../parts/build/reviewBanner.ts';
import { createChoices } from '../../../parts/choices.ts';
import { setClassName, setDisabled, setHidden, setText, showText } from '../../../parts/draw.ts';
import { buttonById, byId, selectById } from '../../../parts/elements.ts';
import { letGo } from '../../../parts/letGo.ts';
import type { BuildFrame } from '../frame.ts';
import type { TemplateReviews } from './review.ts';
import {
  getBuildProposalBannerText,
  getBuildProposalMetaText,
  getBuildProposalQueueResultText,
} from './reviewTexts.ts';

/** A template as it would be built in the village shown; nothing is queued before it is approved here. */
export function startTemplateReviewCard(frame: BuildFrame, reviews: TemplateReviews): () => void {
  const card = byId('buildProposalCard');
  const banner = byId('buildProposalStateBanner');
  const choice = selectById('buildProposalTemplateSelect');
  const meta = byId('buildProposalMeta');
  const result = byId('buildProposalQueueResult');
  const preview = buttonById('buildProposalPreviewButton');
  const close = buttonById('buildProposalCloseButton');
  const approve = buttonById('buildProposalApproveButton');
  const queue = buttonById('buildProposalQueueButton');
  const drawChoices = createChoices(choice);
  const drawPlan = createPlanReview({ prefix: 'buildProposal', hasReason: true });

  choice.addEventListener('change', () => reviews.choose(choice.value));
  preview.addEventListener('click', () => letGo(reviews.preview()));
  // Can be passed on directly: close() takes no arguments and does not use this.
  close.addEventListener('click', reviews.close);
  approve.addEventListener('click', () => letGo(reviews.approve()));
  queue.addEventListener('click', () => letGo(reviews.queue()));

  return function renderBuildProposalReviewPanel() {
    // Comes before current(), so that a review of another village is reset first and not drawn
    // once more.
    reviews.follow();
    const { templates, selectedTemplateId, review } = reviews.current();
    const { state } = review;
    setHidden(card, state === 'idle');
    // With nothing under review the card is hidden, and the rest of the drawing is skipped.
    if (card.hidden) return;

    const villageId = frame.villageId();
    // Gathers what a preview depends on, for the meta line. Without a village the lookup uses an
    // empty key.
    const has = {
      village: villageId !== null,
      template: selectedTemplateId !== null,
      snapshot: frame.build()?.snapshotsByVillageId[villageId ?? ''],
    };
    // While inspection is active, approving and queueing are barred but a preview stays possible.
    // A status that is not there yet counts as not inspecting.
    const isReadOnly = frame.page.status.current()?.inspection.active ?? false;
    drawChoices(
      templates.map(({ id, name }) => ({ value: id, label: name || id })),
      selectedTemplateId ?? '',
    );
    setDisabled(preview, isBusyReviewState(state) || !has.template || !has.village);
    setDisabled(close, isBusyReviewState(state));
    // The same state checks stand in the reviews themselves; here they only keep the buttons in
    // step with them.
    setDisabled(approve, state !== 'ready' || isReadOnly);
    setDisabled(queue, state !== 'approved' || isReadOnly);
    drawReviewBanner(banner, state, getBuildProposalBannerText(review, frame.reconciledState()));
    showText(meta, getBuildProposalMetaText(has));
    // Null when there is no proposal, as during a preview or after it failed.
    drawPlan(review.proposal?.content.work ?? null);
    setText(result, getBuildProposalQueueResultText(review));
    setClassName(result, state === 'error' ? 'tl-error' : 'tl-success');
  };
}
