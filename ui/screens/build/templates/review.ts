/*
 * Keeps the one review that is current and moves it from preview through approval to queueing.
 * Each step takes hold of the review object at its start, checks the state, sends its command and
 * writes the answer into that same object, redrawing after each change. A reset puts IDLE in its
 * place, so pending steps go on writing into an object that current() no longer returns. Choosing
 * a template, closing, a change of village and the loss of the chosen template all reset.
 */
import type { ProposalError } from '../../../../src/control/build/proposalAnswers.ts';
import type { CommandObject } from '../../../../src/control/commandObjectTypes.ts';
import type { BuildProposal } from '../../../../src/modules/economy/proposals/buildProposal.ts';
import { generateBuildProposalApprovalEventId } from '../../../parts/build/approvalEventId.ts';
import { approvalErrorOf, errorOf } from '../../../parts/build/errors.ts';
import { isBusyReviewState, type ReviewState } from '../../../parts/build/reviewBanner.ts';

/** One template on its way from the preview through the approval into the bot's queue of one village. */
export type TemplateReview = {
  /** Null while nothing is reviewed. */
  readonly scope: { readonly templateId: string; readonly villageId: string } | null;
  /**
   * Only ready allows approval and only approved allows queueing. A review that is changed,
   * blocked or in error needs a new preview to go on.
   */
  state: Exclude<ReviewState, 'nothing-to-add'>;
  proposal: BuildProposal | null;
  /**
   * Set once the approval is granted, and sent whole with the queue command.
   */
  approval: { approvalRecord: unknown; approvalEventId: string } | null;
  error: (ProposalError & { proposalChanged?: boolean }) | null;
  /**
   * A success is told from a refusal by the presence of addedTasks.
   */
  queueOutcome: { addedTasks: number; alreadyImported: boolean } | ProposalError | null;
};

export type TemplateReviews = ReturnType<typeof createTemplateReviews>;

export type TemplateReviewsDeps = {
  commands: Pick<
    CommandObject,
    'getBuildTemplates' | 'previewBuildTemplateProposal' | 'approveBuildTemplateProposal' | 'queueBuildTemplateProposal'
  >;
  villageId(): string | null;
  redraw(): void;
  onReset(): void;
  refreshStatus(): Promise<void>;
};

/**
 * Shared by all resets, so it must not be written to. preview() copies it, and the other steps
 * return before any change when the state is idle.
 */
const IDLE: Readonly<TemplateReview> = {
  scope: null,
  state: 'idle',
  proposal: null,
  approval: null,
  error: null,
  queueOutcome: null,
};

/** Every answer is written into the review that asked for it, so one that comes late lands where nobody looks. */
export function createTemplateReviews({ commands, villageId, redraw, onReset, refreshStatus }: TemplateReviewsDeps) {
  let templates: readonly { id: string; name: string }[] = [];
  let selectedTemplateId: string | null = null;
  let review: TemplateReview = IDLE;

  return {
    current: () => ({ templates, selectedTemplateId, review }),
    loadTemplates: loadBuildProposalTemplates,
    preview,
    approve,
    queue,

    choose(templateId: string) {
      selectedTemplateId = templateId;
      resetBuildProposalReviewState();
      redraw();
    },

    close() {
      // A review with a command under way cannot be closed, though choosing a template or changing
      // the village still ends it.
      if (isBusyReviewState(review.state)) return;
      resetBuildProposalReviewState();
      redraw();
    },

    /** A review never outlives a change of the village shown, not even an approved one. */
    follow() {
      // Does not redraw, so a redraw may call it without starting another one.
      if (review.scope && review.scope.villageId !== villageId()) resetBuildProposalReviewState();
    },
  };

  function resetBuildProposalReviewState(): void {
    review = IDLE;
    onReset();
  }

  async function loadBuildProposalTemplates(): Promise<void> {
    const answer = await commands.getBuildTemplates().catch(() => null);
    // A failed load leaves an empty list, which also drops the selection and the review below.
    templates = answer?.success ? answer.templates.map(({ id, name }) => ({ id, name })) : [];
    if (selectedTemplateId !== null && !templates.some(({ id }) => id === selectedTemplateId)) {
      selectedTemplateId = null;
      resetBuildProposalReviewState();
    }
    // Without a selection the first template is taken, or null when there is none.
    selectedTemplateId ??= templates[0]?.id ?? null;
    redraw();
  }

  async function preview(): Promise<void> {
    const shownVillageId = villageId();
    if (selectedTemplateId === null || shownVillageId === null) return;
    const scope = { templateId: selectedTemplateId, villageId: shownVillageId };
    // A fresh copy for each preview, since change() alters the object it is given.
    const mine: TemplateReview = { ...IDLE, scope };
    // Must come before the assignment to review, because the reset would otherwise replace the new
    // review with IDLE.
    resetBuildProposalReviewState();
    review = mine;
    change(mine, { state: 'previewing' });
    const answer = await commands.previewBuildTemplateProposal(scope.templateId, scope.villageId).catch(() => null);
    if (!answer?.ok) return change(mine, { state: 'error', error: errorOf(answer?.error, 'preview-failed') });
    const { proposal } = answer;
    // One blocker is enough to rule out approval, but the proposal is kept so that the plan can
    // still be shown.
    change(mine, { proposal, state: proposal.content.work.blockers.length > 0 ? 'blocked' : 'ready' });
  }

  async function approve(): Promise<void> {
    const mine = review;
    const { scope, proposal, state } = mine;
    if (state !== 'ready' || !scope || !proposal) return;
    const approvalEventId = generateBuildProposalApprovalEventId();
    // The digest names the exact proposal that was on show, and the answer may report that it has
    // changed since.
    const asked = { ...scope, reviewedProposalDigest: proposal.digest, approvedAt: new Date().toISOString() };
    // Set before the first await, so a second click finds the state no longer ready and returns.
    change(mine, { state: 'approving' });
    const answer = await commands.approveBuildTemplateProposal(asked).catch(() => null);
    if (answer?.ok) {
      change(mine, { state: 'approved', approval: { approvalRecord: answer.approvalRecord, approvalEventId } });
    } else if (answer?.changed) {
      // The new proposal replaces the reviewed one on screen, but it is not approved by this step;
      // the owner has to preview again first.
      change(mine, { state: 'changed', proposal: answer.newProposal ?? null });
    } else {
      change(mine, { state: 'error', error: approvalErrorOf(answer) });
    }
  }

  async function queue(): Promise<void> {
    const mine = review;
    const { scope, approval, state } = mine;
    if (state !== 'approved' || !scope || !approval) return;
    change(mine, { state: 'queuing' });
    const asked = { villageId: scope.villageId, ...approval };
    const answer = await commands.queueBuildTemplateProposal(asked).catch(() => null);
    if (answer?.ok) {
      const { addedTasks, alreadyImported } = answer;
      change(mine, { state: 'queued', queueOutcome: { addedTasks, alreadyImported } });
      // Runs even when the review was reset meanwhile, because the village's queue has been
      // answered as extended either way.
      await refreshStatus();
    } else {
      const queueOutcome = errorOf(answer?.blocker, 'queue-failed');
      // The banner's error gets the code alone, while queueOutcome keeps the rest for the result
      // line.
      change(mine, { state: 'error', error: { code: queueOutcome.code }, queueOutcome });
    }
  }

  function change(mine: TemplateReview, changes: Partial<TemplateReview>): void {
    Object.assign(mine, changes);
    redraw();
  }
}
