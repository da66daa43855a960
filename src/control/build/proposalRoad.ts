/*
 * Computes a build proposal for one template in one village and, at approval, computes it again
 * and compares it with the digest that was reviewed. Both steps first work out the same starting
 * state from the village, the game's queue and the bot's queue. Both also refuse a plan that an
 * unclear entry of the game's queue could concern. An approval that passes ends in a record, which
 * the caller has to hand to the task store.
 */
import type { DirectVillage } from '../../modules/economy/direct/directVillage.ts';
import {
  APPROVAL_DECISION,
  createApprovalCandidate,
  createApprovalRecord,
} from '../../modules/economy/proposals/approvalBinding.ts';
import {
  type BuildProposalInput,
  createExpandedBuildProposal,
  MATERIALIZED_PLAN_BLOCKER_CODE,
  materializeReviewedBuildProposal,
} from '../../modules/economy/proposals/buildProposal.ts';
import type { PlanEntry } from '../../modules/economy/proposals/materializedPlan.ts';
import {
  createProposalStartingProjectedState,
  findUnclearQueueEntryConcerningPlan,
} from '../../modules/economy/proposals/proposalStartState.ts';
import type { BotBuildTaskStore } from '../../modules/economy/store/storeTypes.ts';
import type { BotBuildTask } from '../../modules/economy/tasks/botBuildTask.ts';
import type { BuildScope } from '../../modules/economy/tasks/taskEnvelope.ts';
import type { BuildTemplate } from '../../modules/economy/templates/buildTemplate.ts';
import { applyQueuedBuildTasksToProjectedState } from '../../modules/economy/village/buildQueuedTaskProjection.ts';
import { errorCode } from '../../utils/errors.ts';
import type { ProposalRefusal, TemplateApprovalAnswer, TemplatePreviewAnswer } from './proposalAnswers.ts';

/** A saved template or a resolved direct request, in one village. */
export type ProposalSubject = {
  /**
   * For a direct request this is the plan spec it was resolved to.
   */
  readonly template: BuildTemplate;
  readonly villageId: string;
  /**
   * The reading the whole call works on; it isn't read again between the steps.
   */
  readonly place: DirectVillage;
  /** Its steps are the rows of a draft, which a refusal then names. */
  readonly draft?: boolean;
};

export type Review = { readonly reviewedProposalDigest: string; readonly approvedAt: string };

export type ProposalRoadDeps = {
  taskStore: Pick<BotBuildTaskStore, 'loadScopedQueue'>;
  getSelectedGameWorldUrl: () => string | null;
};

/** Preview and approval, the same for every source. Both compute everything anew and store nothing. */
export function createProposalRoad({ taskStore, getSelectedGameWorldUrl }: ProposalRoadDeps) {
  return {
    preview(subject: ProposalSubject): TemplatePreviewAnswer {
      const input = resolveProposalStartingState(subject);
      // Tells a refusal from an input by the `error` field, which an input doesn't have.
      if ('error' in input) return input;
      const answer = createExpandedBuildProposal(input);
      const error = answer.ok && findUnclearEntry(subject, answer.proposal.content.work.entries);
      // Withholds the digest along with the proposal, so that the caller gets nothing it could
      // send back for approval.
      return error ? { ok: false, proposal: null, digest: null, error } : answer;
    },

    approve(subject: ProposalSubject, { reviewedProposalDigest, approvedAt }: Review): TemplateApprovalAnswer {
      const input = resolveProposalStartingState(subject);
      if ('error' in input) return input;
      // Builds the plan from the present input and checks it against the digest. It also fails
      // when the digest matches but the work is blocked, so a failure doesn't by itself mean a
      // change.
      const plan = materializeReviewedBuildProposal({ ...input, reviewedProposalDigest });
      if (!plan.ok) {
        const { blockers, newProposal = null } = plan;
        // The new proposal would be shown to the owner, so it has to pass the same check as a
        // preview. Where one is found unclear, it is dropped and `proposalChanged` says why the
        // old one no longer holds.
        const error = newProposal && findUnclearEntry(subject, newProposal.content.work.entries);
        if (error) return { ok: false, changed: false, proposalChanged: true, newProposal: null, blockers: [], error };
        // True for a digest that no longer matches. Blocked work such as
        // 'resource-group-no-fields' leaves it false, and the blockers give the reason.
        const changed = blockers.some(({ code }) => code === MATERIALIZED_PLAN_BLOCKER_CODE.PROPOSAL_CHANGED);
        return { ok: false, changed, newProposal, blockers, error: null };
      }
      // Needed even after a matching digest, because a digest can be computed without going
      // through `preview`.
      const error = findUnclearEntry(subject, plan.entries);
      if (error) return { ok: false, error };

      // Binds the plan to the same starting state, world and village it was just built from.
      const candidate = createApprovalCandidate({ ...input, materializedPlan: plan });
      if (!candidate.ok) return { ok: false, error: candidate.error };
      const approvalRecord = createApprovalRecord({ candidate, decision: APPROVAL_DECISION.APPROVED, approvedAt });
      return approvalRecord.ok ? { ok: true, approvalRecord, plan } : { ok: false, error: approvalRecord.error };
    },
  };

  /** A proposal starts after all that the game and the bot have queued already. */
  function resolveProposalStartingState({
    template,
    villageId,
    place,
  }: ProposalSubject): BuildProposalInput | ProposalRefusal {
    // The context is whatever the place holds besides the state, so a field added to the place
    // enters the proposal as well.
    const { reconciledState, ...context } = place;
    const observed = createProposalStartingProjectedState(reconciledState);
    if (!observed.ok) return refuse('reconciled-state-incomplete', { reason: observed.reason });
    const serverHost = getSelectedGameWorldUrl();
    if (!serverHost) return refuse('world-not-selected');
    const tasks = loadVillageBuildTasksForProposal({ serverHost, villageId });
    if ('error' in tasks) return tasks;
    // Applies the bot's tasks on top of the observed state. With a task for level 4 already
    // waiting, a proposal for level 5 has just the last step left to add.
    const queued = applyQueuedBuildTasksToProjectedState({ projectedState: observed.state, tasks });
    if (!queued.ok) return refuse('reconciled-state-incomplete', { reason: queued.reason });
    return {
      template,
      startingProjectedState: queued.state,
      context,
      intendedServerHost: serverHost,
      intendedVillageId: villageId,
    };
  }

  function loadVillageBuildTasksForProposal(scope: BuildScope): readonly BotBuildTask[] | ProposalRefusal {
    try {
      // A queue that was never written has no envelope and counts as empty.
      return taskStore.loadScopedQueue(scope).envelope?.tasks ?? [];
    } catch (error) {
      // A queue that can't be read must not pass for an empty one, or the proposal would plan work
      // that is already waiting.
      return refuse('build-queue-unreadable', { errorCode: errorCode(error) });
    }
  }
}

export function refuse(code: string, details?: object): ProposalRefusal {
  // Leaves `details` out altogether when there are none, so the field isn't present as undefined.
  return { ok: false, error: details ? { code, details } : { code } };
}

/**
 * Preview and approval share this check, so they judge a plan against the game's queue by the same
 * rule.
 */
function findUnclearEntry({ place: { reconciledState }, draft }: ProposalSubject, entries: readonly PlanEntry[]) {
  return findUnclearQueueEntryConcerningPlan({ reconciledState, entries, draft });
}
