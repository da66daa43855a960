/*
 * Joins the template editor to the review card around one shared reviews object. The editor hands
 * it a template to preview and has it load the templates again on closing. A settings import
 * reloads both sides, and a first load is started here without being waited for.
 */
import { isBusyReviewState } from '../../../parts/build/reviewBanner.ts';
import { buttonById, byId } from '../../../parts/elements.ts';
import { letGo } from '../../../parts/letGo.ts';
import type { BuildFrame } from '../frame.ts';
import { startTemplateEditor } from './editorView.ts';
import { createTemplateReviews } from './review.ts';
import { startTemplateReviewCard } from './reviewCard.ts';

/** The template editor, and the review to which it hands a template. */
export function startBuildTemplates(frame: BuildFrame) {
  const { commands, status, settingsImport, workspace } = frame.page;
  const reviews = createTemplateReviews({
    commands,
    villageId: frame.villageId,
    redraw: frame.redraw,
    onReset: frame.forgetRefreshFailure,
    refreshStatus: status.refresh,
  });
  const render = startTemplateReviewCard(frame, reviews);
  const editor = startTemplateEditor(frame, { onClosed: reviews.loadTemplates, handOver });

  buttonById('buildPageOpenTemplates').addEventListener('click', () => letGo(editor.open()));
  settingsImport.follow(editor.reload);
  settingsImport.follow(reviews.loadTemplates);
  workspace.register({ isDirty: editor.isDirty, reload: editor.reload, noteChangedElsewhere() {}, render() {} });
  letGo(reviews.loadTemplates());

  return { render, isBusy: () => isBusyReviewState(reviews.current().review.state) };

  async function handOver(templateId: string): Promise<void> {
    // An id that is not among the templates loaded so far ends the hand-over silently, with the
    // previous choice left in place.
    if (!reviews.current().templates.some(({ id }) => id === templateId)) return;
    reviews.choose(templateId);
    await reviews.preview();
    // Comes after the awaited preview, so a preview that rejects leaves the page where it was.
    byId('buildProposalCard').scrollIntoView({ block: 'start', behavior: 'smooth' });
  }
}
