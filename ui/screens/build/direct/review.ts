import type {
  DirectPreviewAnswer,
  ProposalError,
  QueueProposalAnswer,
} from '../../../../src/control/build/proposalAnswers.ts';
import type { CommandObject } from '../../../../src/control/commandObjectTypes.ts';
import type { DirectBuildRequest } from '../../../../src/modules/economy/direct/directBuildRequest.ts';
import { generateBuildProposalApprovalEventId } from '../../../parts/build/approvalEventId.ts';
import { approvalErrorOf, errorOf } from '../../../parts/build/errors.ts';
import type { ReviewState } from '../../../parts/build/reviewBanner.ts';

/** One request on its way from the preview through the approval into the bot's queue. */
export type DirectBuildReview = {
  readonly villageId: string | null;
  readonly request: DirectBuildRequest | null;
  state: ReviewState;
  preview: DirectPreview | null;
  approval: { approvalRecord: unknown; approvalEventId: string } | null;
  error: (ProposalError & { proposalChanged?: boolean }) | null;
  queueOutcome: DirectQueueOutcome | null;
  /** Why the draft did not change as asked. */
  notice: ProposalError | null;
};

type DirectPreview = Extract<DirectPreviewAnswer, { ok: true }>;

export type DirectQueueOutcome = { failed: false; addedTasks: number } | ({ failed: true } & ProposalError);

export type DirectReviewsDeps = {
  commands: Pick<
    CommandObject,
    'previewDirectBuildProposal' | 'approveDirectBuildProposal' | 'queueDirectBuildProposal'
  >;
  villageId(): string | null;
  redraw(): void;
  /** Also for a review that the owner has left meanwhile. */
  onQueued(villageId: string, request: DirectBuildRequest): Promise<void>;
};

/**
 * The screen's one review. Every answer is written into the review that asked for it, so one that comes late lands
 * where nobody looks; only what became of an import is kept until the owner returns to its village.
 */
export function createDirectReviews({ commands, villageId: shownVillageId, redraw, onQueued }: DirectReviewsDeps) {
  const lateByVillageId = new Map<string | null, DirectBuildReview>();
  let review = idleReview(null);

  return {
    current: () => review,
    reset,
    preview: runBuildDirectPreview,
    approve,
    queue,
    /** A review never outlives a change of the village shown. */
    follow() {
      if (review.villageId !== shownVillageId()) reset();
      const late = lateByVillageId.get(review.villageId);
      if (!late || review.state !== 'idle') return;
      lateByVillageId.delete(review.villageId);
      // A failed request stays the subject, so that no new preview hides the failure.
      review = { ...late, preview: null, notice: null, request: late.queueOutcome?.failed ? late.request : null };
    },
    /** A press that can't go on leaves its reason. */
    fail(code: string) {
      review = { ...review, state: 'error', error: { code } };
      redraw();
    },
  };

  function reset(): void {
    review = idleReview(shownVillageId());
  }

  async function runBuildDirectPreview(villageId: string, request: DirectBuildRequest): Promise<DirectBuildReview> {
    const mine: DirectBuildReview = { ...idleReview(villageId), request, state: 'previewing' };
    review = mine;
    redraw();
    const answer = await commands.previewDirectBuildProposal({ villageId, request }).catch(() => null);
    if (answer?.ok) change(mine, { preview: answer, state: resolveReviewStateAfterPreview(answer) });
    else change(mine, { state: 'error', error: errorOf(answer?.error, 'preview-failed') });
    return mine;
  }

  async function approve(mine = review): Promise<void> {
    const { villageId, request, preview, state } = mine;
    if (state !== 'ready' || villageId === null || !request || !preview) return;
    const approvalEventId = generateBuildProposalApprovalEventId();
    change(mine, { state: 'approving' });
    const asked = { villageId, request, reviewedProposalDigest: preview.digest, approvedAt: new Date().toISOString() };
    const answer = await commands.approveDirectBuildProposal(asked).catch(() => null);
    if (answer?.ok)
      change(mine, { state: 'approved', approval: { approvalRecord: answer.approvalRecord, approvalEventId } });
    else if (answer?.changed) change(mine, { state: 'changed', preview: null });
    else change(mine, { state: 'error', error: approvalErrorOf(answer) });
  }

  async function queue(mine = review): Promise<void> {
    const { villageId, request, approval, state } = mine;
    if (mine !== review || state !== 'approved' || villageId === null || !request || !approval) return;
    change(mine, { state: 'queuing' });
    const queueOutcome = toOutcome(
      await commands.queueDirectBuildProposal({ villageId, ...approval }).catch(() => null),
    );
    if (mine !== review) lateByVillageId.set(villageId, mine);
    const queued = queueOutcome.failed ? null : onQueued(villageId, request);
    change(
      mine,
      queueOutcome.failed ? { queueOutcome, state: 'error', error: queueOutcome } : { queueOutcome, state: 'queued' },
    );
    await queued;
  }

  function change(mine: DirectBuildReview, changes: Partial<DirectBuildReview>): void {
    Object.assign(mine, changes);
    redraw();
  }
}

function idleReview(villageId: string | null): DirectBuildReview {
  return {
    villageId,
    request: null,
    state: 'idle',
    preview: null,
    approval: null,
    error: null,
    queueOutcome: null,
    notice: null,
  };
}

/** A plan without a step can't be approved. */
function resolveReviewStateAfterPreview({ proposal }: DirectPreview): ReviewState {
  const { ok, blockers, entries } = proposal.content.work;
  if (blockers.length > 0 || !ok) return 'blocked';
  return entries.length === 0 ? 'nothing-to-add' : 'ready';
}

function toOutcome(answer: QueueProposalAnswer | null): DirectQueueOutcome {
  if (answer?.ok) return { failed: false, addedTasks: answer.addedTasks };
  return { failed: true, ...errorOf(answer?.blocker, 'queue-failed') };
}
