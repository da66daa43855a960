/*
 * Describes what the build commands answer when a proposal is previewed, approved or queued, and
 * when a slot's choices are asked for. Previews and approvals are unions told apart by `ok`.
 * Template and direct requests share the same base shapes, and the direct ones add what the
 * request was resolved to.
 */
import type { ResolvedDirectBuildRequest } from '../../modules/economy/direct/directBuildRequest.ts';
import type { DirectSlotActionModel, EmptySlotChooser } from '../../modules/economy/direct/slotPanelTypes.ts';
import type { PlanFinding } from '../../modules/economy/planning/planFinding.ts';
import type { BuildApprovalRecord } from '../../modules/economy/proposals/approvalBinding.ts';
import type { BuildProposal } from '../../modules/economy/proposals/buildProposal.ts';
import type { MaterializedBuildPlan } from '../../modules/economy/proposals/materializedPlan.ts';

export type ProposalError = { readonly code: string; readonly details?: unknown };
export type ProposalRefusal = { ok: false; error: ProposalError };

/** Ok also when the work is blocked: `proposal.content.work` says that. */
type Preview = { ok: true; proposal: BuildProposal; digest: string; error: null };
/**
 * Both fields may be absent or null, so a caller can read `digest` before it checks `ok`.
 */
type PreviewRefusal = ProposalRefusal & { proposal?: null; digest?: null };

export type TemplatePreviewAnswer = Preview | PreviewRefusal;
export type DirectPreviewAnswer =
  (Preview & { planSpecId: string; resolved: ResolvedDirectBuildRequest }) | PreviewRefusal;

type Approved = { ok: true; approvalRecord: BuildApprovalRecord; plan: MaterializedBuildPlan };

type ApprovalRefusal = {
  ok: false;
  /** The village or the template is no longer the one reviewed; `newProposal` is what holds now. */
  changed?: boolean;
  newProposal?: BuildProposal | null;
  /** It has changed, and now touches an unclear entry of the game's queue. */
  proposalChanged?: true;
  blockers?: readonly PlanFinding[];
  /**
   * Null when the reasons are in `blockers`, as for a changed proposal or blocked work.
   */
  error: ProposalError | null;
};

export type TemplateApprovalAnswer = Approved | ApprovalRefusal;
export type DirectApprovalAnswer = (Approved & { planSpecId: string }) | ApprovalRefusal;

type Imported = { alreadyImported: boolean; addedTasks: number; taskIds: readonly string[] };

/**
 * A refusal made before the store is asked has no import counts, hence the `Partial`; one made by
 * the store carries them.
 */
export type QueueProposalAnswer =
  | ({ ok: true; blocker: null } & Imported)
  | ({ ok: false; blocker: ProposalError & { message?: string } } & Partial<Imported>);

export type SlotActionsAnswer =
  { ok: true; villageId: string; model: DirectSlotActionModel; error: null } | ProposalRefusal;

export type EmptySlotChooserAnswer = EmptySlotChooser | ProposalRefusal;
