/*
 * Ties each task of a village's queue to the approval record stored with its import, and refuses
 * with a code where that link fails. Binding only prepares the lookup; a record is proven when the
 * first task of its import is asked about, and the outcome is then reused. Refusals are returned
 * as values, so callers branch on ok.
 */
import { APPROVAL_DECISION, type BuildApprovalRecord, validateApprovalRecord } from '../proposals/approvalBinding.ts';
import type { BotBuildTask } from '../tasks/botBuildTask.ts';
import type { ReasonDetails } from '../tasks/reasonLike.ts';
import type { BotBuildTaskStoreEnvelope, BuildScope } from '../tasks/taskEnvelope.ts';

export type TaskApproval = { ok: true; approvalRecord: BuildApprovalRecord } | ApprovalRefusal;

/**
 * The code says which link failed, and details carries what is needed to explain it.
 */
export type ApprovalRefusal = { ok: false; code: (typeof CODE)[keyof typeof CODE]; details: ReasonDetails };

/** A village's stored queue, and what authorises each of its tasks. */
export type ApprovedQueue = BotBuildTaskStoreEnvelope & {
  resolveTaskApprovalBinding(task: BotBuildTask): TaskApproval;
};

export const TASK_APPROVAL_REFUSAL = {
  APPROVAL_BINDING_MISSING: 'approval-binding-missing',
  APPROVAL_BINDING_MISMATCH: 'approval-binding-mismatch',
  APPROVAL_BINDING_INVALID: 'approval-binding-invalid',
  APPROVAL_NOT_APPROVED: 'approval-not-approved',
  APPROVAL_SCOPE_MISMATCH: 'approval-scope-mismatch',
  APPROVAL_REVIEWED_PROPOSAL_MISSING: 'approval-reviewed-proposal-missing',
} as const;

const CODE = TASK_APPROVAL_REFUSAL;

/** Only the record stored with the import that made a task authorises it; no caller can supply another. */
export function bindApprovals(envelope: BotBuildTaskStoreEnvelope, scope: BuildScope): ApprovedQueue {
  // Proving a record digests its whole plan, so the tasks of one import share the proof.
  const provenByImport = new Map<string, TaskApproval>();

  // The resolver reads the envelope from the closure and not through this, so it keeps working
  // when the queue is spread into another object.
  return {
    ...envelope,
    resolveTaskApprovalBinding({ id: taskId }) {
      const importKey = envelope.taskMeta[taskId]?.provenance.importKey ?? '';
      const entry = envelope.imports[importKey];
      if (!entry) return refuse(CODE.APPROVAL_BINDING_MISSING, { taskId });
      // Membership belongs to the single task, so it is checked on each call and stays outside the
      // shared proof.
      if (!entry.taskIds.includes(taskId)) return refuse(CODE.APPROVAL_BINDING_MISMATCH, { taskId, importKey });
      // Refusals are kept as well as approvals. The result lasts as long as this bound queue, so a
      // changed record needs a new bindApprovals call.
      const approval = provenByImport.get(importKey) ?? proveRecord(entry.approvalRecord, scope);
      provenByImport.set(importKey, approval);
      return approval;
    },
  };
}

function proveRecord(approvalRecord: BuildApprovalRecord, { serverHost, villageId }: BuildScope): TaskApproval {
  // Validation goes first because the checks below read deep into the record's content.
  const { valid, errors } = validateApprovalRecord(approvalRecord);
  if (!valid) return refuse(CODE.APPROVAL_BINDING_INVALID, { errors });
  if (approvalRecord.decision !== APPROVAL_DECISION.APPROVED) return refuse(CODE.APPROVAL_NOT_APPROVED);

  const { intendedServerHost, intendedVillageId, materializedPlan } = approvalRecord.candidate.content;
  // Host and village must both match: approval for the same village id on another server is
  // refused.
  if (intendedServerHost !== serverHost || intendedVillageId !== villageId) {
    return refuse(CODE.APPROVAL_SCOPE_MISMATCH, {
      expected: { intendedServerHost: serverHost, intendedVillageId: villageId },
      actual: { intendedServerHost, intendedVillageId },
    });
  }
  if (!materializedPlan.reviewedProposalDigest) return refuse(CODE.APPROVAL_REVIEWED_PROPOSAL_MISSING);
  return { ok: true, approvalRecord };
}

function refuse(code: ApprovalRefusal['code'], details: ReasonDetails = {}): ApprovalRefusal {
  return { ok: false, code, details };
}
