/*
 * Wires the review card to the build object and draws it from that object's state. Presses on its
 * buttons go to the build object, and the returned function shows the result: banner, request,
 * summary, plan, queue result and the buttons that fit the state. The upgrade-all dialog and the
 * draft section are started here too and get the same state, so the parts of the card agree within
 * one draw.
 */
import { translate } from '../../../i18n/translate.ts';
import { createPlanReview } from '../../../parts/build/planTable.ts';
import { drawReviewBanner, isBusyReviewState } from '../../../parts/build/reviewBanner.ts';
import { setDisabled, setHidden, setTitle, showText } from '../../../parts/draw.ts';
import { buttonById, byId } from '../../../parts/elements.ts';
import { letGo } from '../../../parts/letGo.ts';
import type { BuildFrame } from '../frame.ts';
import { createLines } from '../lines.ts';
import type { SlotModel } from '../slots/slotModel.ts';
import type { DirectBuild } from './directBuild.ts';
import { startDraftSection } from './draftSection.ts';
import { createMessageLine } from './messageLine.ts';
import {
  describeQueueOutcome,
  describeReviewState,
  getDirectPendingRequestLine,
  getDirectPreviewSummaryLines,
} from './reviewTexts.ts';
import { startUpgradeAll } from './upgradeAll.ts';

/** What the owner has asked for, as it would be built; nothing is queued before it is approved here. */
export function startReviewCard(frame: BuildFrame, direct: DirectBuild, slotModel: SlotModel): () => void {
  const card = byId('buildDirectReviewCard');
  const banner = byId('buildDirectStateBanner');
  const pending = byId('buildDirectPendingRequest');
  const previewAgain = buttonById('buildDirectRepreviewButton');
  const close = buttonById('buildDirectCloseButton');
  const reviewNote = byId('buildDirectReviewNote');
  const approve = buttonById('buildDirectApproveButton');
  const queue = buttonById('buildDirectQueueButton');
  const drawSummary = createLines('buildDirectSummary');
  const drawPlan = createPlanReview({ prefix: 'buildDirect', hasReason: false });
  const drawResult = createMessageLine('buildDirectQueueResult', 'tl-success');
  const drawUpgradeAll = startUpgradeAll(frame, direct);
  const drawDraft = startDraftSection(frame, direct, slotModel);

  close.addEventListener('click', direct.close);
  previewAgain.addEventListener('click', () => letGo(direct.previewAgain()));
  approve.addEventListener('click', () => letGo(direct.approve()));
  queue.addEventListener('click', () => letGo(direct.queue()));

  return () => {
    const state = direct.state();
    const { review, items, isCommitting, isLocked, isReviewOfDraft } = state;
    const { request } = review;
    const modelError = slotModel.errorCode();
    const isReadOnly = frame.page.status.current()?.inspection.active ?? false;
    // This comes before the early return below, so the start button of the dialog follows the
    // state even while the card is hidden.
    drawUpgradeAll(state);
    // The card shows as soon as there is a review, a draft item, a notice or a model error,
    // because each of them has its text inside the card.
    setHidden(card, review.state === 'idle' && items.length === 0 && !review.notice && modelError === null);
    if (card.hidden) return;

    const { text, tooltip } = describeReviewState(review, frame.reconciledState());
    drawReviewBanner(banner, review.state, text);
    setTitle(banner, tooltip);
    const failure = modelError && translate('buildDirect.reason', { code: modelError });
    const isQueued = review.state === 'queued';
    // Once queued, the request is no longer pending and its line goes; a model error can still
    // stand alone, without the separator.
    const underReview = request && !isQueued && getDirectPendingRequestLine(request);
    showText(pending, [underReview, failure].filter(Boolean).join(' | '));
    drawSummary(getDirectPreviewSummaryLines(review, frame.page.status.current()?.villages ?? []));
    drawPlan(review.preview?.proposal.content.work ?? null);
    drawResult(describeQueueOutcome(review));
    drawDraft(state, isReadOnly);

    // A draft has its own button, which approves and queues at once.
    const isDraft = request ? request.kind === 'draft' : items.length > 0;
    // A draft can be previewed again while it has items and no commit is running; other requests
    // only need to exist. With an idle review and two draft items the request is null, yet the
    // draft is the subject.
    const hasSubject = isDraft ? items.length > 0 && !isCommitting : request !== null;
    setDisabled(previewAgain, !hasSubject || isBusyReviewState(review.state));
    // Approving needs "ready" and queuing needs "approved". As the review has one state at a time,
    // at most one of the two buttons is enabled.
    setDisabled(approve, review.state !== 'ready' || isReadOnly || isCommitting);
    setDisabled(queue, review.state !== 'approved' || isReadOnly || isCommitting);
    // A draft is put away with "Clear".
    setHidden(close, isReviewOfDraft || (review.state === 'idle' && !review.notice));
    setDisabled(close, isLocked || isBusyReviewState(review.state));
    setHidden(reviewNote, isQueued);
    // A queued draft offers no new preview, while another queued request can be previewed again.
    setHidden(previewAgain, isQueued && isDraft);
    setHidden(approve, isDraft);
    setHidden(queue, isDraft);
  };
}
