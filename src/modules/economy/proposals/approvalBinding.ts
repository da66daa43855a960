/*
 * Ties a reviewed build plan to its template, server and village by a digest, and turns an
 * approval of it into a record that can be checked later. A candidate is made first, from a plan
 * that passed validation and was reviewed for the same host and village; a record then wraps that
 * candidate with a decision and a time. Validation hashes the stored content again and compares
 * digests. Failures are returned as values with a code, and the first failed check decides which.
 */
import { canonicalStringify } from '../../../game/catalog/canonicalJson.ts';
import { jsonCopy } from '../../../utils/jsonCopy.ts';
import { isNonEmptyText, isRecord, type JsonRecord } from '../../../utils/readers.ts';
import { sha256 } from '../../../utils/sha256.ts';
import { type BuildTemplate, validateBuildTemplate } from '../templates/buildTemplate.ts';
import { type MaterializedBuildPlan, validateMaterializedPlan } from './materializedPlan.ts';

/**
 * Part of the hashed content and compared on validation, so changing it makes candidates and
 * records stored under another number invalid.
 */
const APPROVAL_BINDING_SCHEMA_VERSION = 1;

export const APPROVAL_DECISION = { APPROVED: 'approved' } as const;

const APPROVAL_BINDING_ERROR_CODE = {
  TEMPLATE_INVALID: 'approval-template-invalid',
  MATERIALIZED_PLAN_INVALID: 'approval-materialized-plan-invalid',
  MATERIALIZED_PLAN_NOT_OK: 'approval-materialized-plan-not-ok',
  REVIEWED_PROPOSAL_BINDING_REQUIRED: 'approval-reviewed-proposal-binding-required',
  SERVER_HOST_REQUIRED: 'approval-server-host-required',
  VILLAGE_ID_REQUIRED: 'approval-village-id-required',
  DIGEST_COMPUTATION_FAILED: 'approval-digest-computation-failed',
  CANDIDATE_INVALID: 'approval-candidate-invalid',
  CANDIDATE_DIGEST_MISMATCH: 'approval-candidate-digest-mismatch',
  DECISION_INVALID: 'approval-decision-invalid',
  APPROVED_AT_REQUIRED: 'approval-approved-at-required',
  APPROVED_AT_INVALID: 'approval-approved-at-invalid',
  RECORD_INVALID: 'approval-record-invalid',
} as const;

type ApprovalBindingErrorCode = (typeof APPROVAL_BINDING_ERROR_CODE)[keyof typeof APPROVAL_BINDING_ERROR_CODE];

/**
 * `details` carries the validator's errors or the values that did not match, and null where the
 * code says enough.
 */
type ApprovalBindingError = { readonly code: ApprovalBindingErrorCode; readonly details: unknown };

/** What an approval stands for: this work, of this template, in this village of this world. */
export type BuildApprovalContent = {
  readonly kind: 'build-approval-candidate-content';
  readonly schemaVersion: typeof APPROVAL_BINDING_SCHEMA_VERSION;
  readonly templateSnapshot: BuildTemplate;
  readonly intendedServerHost: string;
  readonly intendedVillageId: string;
  readonly catalogIdentity: string | null;
  /**
   * The plan's `ok` and its reviewed host and village are left out: a candidate exists only if
   * `ok` held and both equalled the intended values stored above.
   */
  readonly materializedPlan: Pick<
    MaterializedBuildPlan,
    'schemaVersion' | 'templateId' | 'entries' | 'totals' | 'blockers' | 'warnings' | 'reviewedProposalDigest'
  >;
};

export type BuildApprovalCandidate = {
  readonly ok: true;
  readonly kind: 'build-approval-candidate';
  readonly schemaVersion: typeof APPROVAL_BINDING_SCHEMA_VERSION;
  readonly content: BuildApprovalContent;
  readonly digest: string;
  readonly error: null;
};

/** What authorises building. Whoever relies on it proves it again first. */
export type BuildApprovalRecord = {
  readonly ok: true;
  readonly kind: 'build-approval-record';
  readonly schemaVersion: typeof APPROVAL_BINDING_SCHEMA_VERSION;
  /** Tells approval events apart, as `candidateDigest` tells contents apart. */
  readonly approvalId: string;
  /**
   * Repeats `candidate.digest`; validation insists that the two agree.
   */
  readonly candidateDigest: string;
  readonly candidate: BuildApprovalCandidate;
  readonly decision: typeof APPROVAL_DECISION.APPROVED;
  readonly approvedAt: string;
  /**
   * Stored with the record, but enters neither the digest nor `approvalId`.
   */
  readonly approverEvidence: unknown;
  readonly error: null;
};

/** A refusal has the shape of what it refuses, with every member null. */
type Refused<T extends { readonly kind: string }> = Pick<T, Extract<'kind' | 'schemaVersion', keyof T>> & {
  /**
   * For a candidate this makes `content` and `digest` null. Callers can read the same members on
   * success and refusal, and tell them apart by `ok`.
   */
  readonly [member in Exclude<keyof T, 'ok' | 'kind' | 'schemaVersion' | 'error'>]: null;
} & { readonly ok: false; readonly error: ApprovalBindingError };

export type ApprovalValidation = { valid: boolean; errors: { code: ApprovalBindingErrorCode }[] };

export type BuildPlanDigest =
  | { readonly ok: true; readonly digest: string; readonly canonicalJSON: string; readonly error: null }
  | {
      readonly ok: false;
      readonly digest: null;
      readonly canonicalJSON: null;
      readonly error: { readonly code: 'approval-digest-computation-failed' };
    };

const CODE = APPROVAL_BINDING_ERROR_CODE;
const schemaVersion = APPROVAL_BINDING_SCHEMA_VERSION;

/**
 * The hash is taken over the canonical text, which is returned beside it. A value that has no
 * canonical text gives an error result instead of a digest.
 */
export function computeBuildPlanDigest(value: unknown): BuildPlanDigest {
  const canonicalJSON = canonicalStringify(value);
  if (canonicalJSON === null) {
    return { ok: false, digest: null, canonicalJSON, error: { code: CODE.DIGEST_COMPUTATION_FAILED } };
  }
  return { ok: true, digest: sha256(canonicalJSON), canonicalJSON, error: null };
}

/** Binds a reviewed, complete plan to its template, world and village. This is not yet an approval. */
export function createApprovalCandidate({
  template,
  materializedPlan: plan,
  intendedServerHost,
  intendedVillageId,
  catalogIdentity = null,
}: {
  readonly template: BuildTemplate | null;
  readonly materializedPlan: MaterializedBuildPlan | null;
  readonly intendedServerHost: string;
  readonly intendedVillageId: string;
  readonly catalogIdentity?: string | null;
}): BuildApprovalCandidate | Refused<BuildApprovalCandidate> {
  // The order of the checks is the order in which faults are reported. Template and plan are
  // validated at run time despite their types, before any of their members are relied on.
  if (!template) return refuseCandidate(CODE.TEMPLATE_INVALID);
  const templateCheck = validateBuildTemplate(template);
  if (!templateCheck.valid) return refuseCandidate(CODE.TEMPLATE_INVALID, templateCheck.errors);
  if (!plan) return refuseCandidate(CODE.MATERIALIZED_PLAN_INVALID);
  const planCheck = validateMaterializedPlan(plan);
  if (!planCheck.valid) return refuseCandidate(CODE.MATERIALIZED_PLAN_INVALID, planCheck.errors);
  // A plan can be well formed and still not `ok`, so validity alone does not let it through.
  if (!plan.ok) return refuseCandidate(CODE.MATERIALIZED_PLAN_NOT_OK);
  // A plan that was checked only against a simulation carries null here and cannot become a
  // candidate.
  if (!plan.reviewedProposalDigest) return refuseCandidate(CODE.REVIEWED_PROPOSAL_BINDING_REQUIRED);
  if (!intendedServerHost) return refuseCandidate(CODE.SERVER_HOST_REQUIRED);
  if (!intendedVillageId) return refuseCandidate(CODE.VILLAGE_ID_REQUIRED);
  // Missing values become null, which can never equal the intended host and village, since those
  // are known to be non-empty by now. A plan reviewed for village 7 and intended for 8 is refused,
  // with the reviewed pair in the details.
  const { reviewedProposalServerHost = null, reviewedProposalVillageId = null } = plan;
  if (reviewedProposalServerHost !== intendedServerHost || reviewedProposalVillageId !== intendedVillageId) {
    const details = { reviewedProposalServerHost, reviewedProposalVillageId };
    return refuseCandidate(CODE.REVIEWED_PROPOSAL_BINDING_REQUIRED, details);
  }

  const { templateId, entries, totals, blockers, warnings, reviewedProposalDigest } = plan;
  // These results, not the caller's plan, go into the content. The digest is computed from that
  // same content object, so digest and stored plan describe one value.
  const copied = jsonCopy({ entries, totals, blockers, warnings });
  const content: BuildApprovalContent = {
    kind: 'build-approval-candidate-content',
    schemaVersion,
    templateSnapshot: jsonCopy(template),
    intendedServerHost,
    intendedVillageId,
    catalogIdentity,
    materializedPlan: { schemaVersion: plan.schemaVersion, templateId, ...copied, reviewedProposalDigest },
  };
  // Hashed once the content is complete. The digest sits outside the content, so that validation
  // can repeat the calculation on `content` alone.
  const { digest, error } = computeBuildPlanDigest(content);
  if (error) return refuseCandidate(CODE.DIGEST_COMPUTATION_FAILED, [error]);
  return { ok: true, kind: 'build-approval-candidate', schemaVersion, content, digest, error: null };
}

/** Proves that nothing in a candidate has changed since it was made, and nothing else. */
export function validateApprovalCandidate(candidate: unknown): ApprovalValidation {
  // The shape comes first because the next step reads `content` and `digest` from an unknown
  // value.
  if (!isCandidateShaped(candidate)) return answer(CODE.CANDIDATE_INVALID);
  const { digest } = computeBuildPlanDigest(candidate.content);
  // Content that cannot be hashed any more counts as a mismatch, like content with a different
  // hash.
  return answer(digest === null || digest !== candidate.digest ? CODE.CANDIDATE_DIGEST_MISMATCH : null);
}

/** The owner's decision about a candidate, at the time the caller names. */
export function createApprovalRecord({
  candidate,
  decision,
  approvedAt,
  approverEvidence = null,
}: {
  readonly candidate: BuildApprovalCandidate;
  readonly decision: string;
  readonly approvedAt: string;
  readonly approverEvidence?: unknown;
}): BuildApprovalRecord | Refused<BuildApprovalRecord> {
  // The candidate is proved again before the decision is looked at, so a candidate altered since
  // its creation is refused whatever was decided.
  const { errors } = validateApprovalCandidate(candidate);
  const [firstError] = errors;
  if (firstError) return refuseRecord(firstError.code, errors);
  // Only an approval produces a record; a decision such as 'declined' ends as an error and leaves
  // nothing to store.
  if (decision !== APPROVAL_DECISION.APPROVED) return refuseRecord(CODE.DECISION_INVALID);
  if (!approvedAt) return refuseRecord(CODE.APPROVED_AT_REQUIRED);
  // Only the ability to parse is tested. The text is kept and hashed as given, so two spellings of
  // the same moment yield different approval ids.
  if (Number.isNaN(Date.parse(approvedAt))) return refuseRecord(CODE.APPROVED_AT_INVALID);
  // The id depends on the digest and the time alone: approving the same candidate at the same time
  // gives the same id, even with other evidence.
  return {
    ok: true,
    kind: 'build-approval-record',
    schemaVersion,
    approvalId: sha256(`${candidate.digest}:${approvedAt}`),
    candidateDigest: candidate.digest,
    candidate: jsonCopy(candidate),
    decision,
    approvedAt,
    approverEvidence: jsonCopy(approverEvidence),
    error: null,
  };
}

/** Every consumer asks this before it builds anything; one error means not approved. */
export function validateApprovalRecord(record: unknown): ApprovalValidation {
  if (!isRecordShaped(record)) return answer(CODE.RECORD_INVALID);
  // Links the record to its candidate; the call below links the candidate to its content. Both are
  // needed: editing `candidateDigest` fails here, while editing the content passes here and fails
  // there.
  if (record.candidate.digest !== record.candidateDigest) return answer(CODE.CANDIDATE_DIGEST_MISMATCH);
  return validateApprovalCandidate(record.candidate);
}

/**
 * Looks at the envelope only. The members of `content` are left to the digest comparison, and the
 * type is narrowed to a plain record, not to a candidate.
 */
function isCandidateShaped(candidate: unknown): candidate is JsonRecord {
  return (
    isRecord(candidate) &&
    candidate.kind === 'build-approval-candidate' &&
    candidate.schemaVersion === schemaVersion &&
    candidate.ok === true &&
    isRecord(candidate.content) &&
    isNonEmptyText(candidate.digest)
  );
}

/**
 * Requires the candidate to be a record, so that its digest can be read, but leaves the
 * candidate's own shape to its validator.
 */
function isRecordShaped(record: unknown): record is JsonRecord & { readonly candidate: JsonRecord } {
  return (
    isRecord(record) &&
    record.kind === 'build-approval-record' &&
    record.schemaVersion === schemaVersion &&
    record.ok === true &&
    isNonEmptyText(record.approvalId) &&
    isNonEmptyText(record.candidateDigest) &&
    isRecord(record.candidate) &&
    record.decision === APPROVAL_DECISION.APPROVED &&
    isNonEmptyText(record.approvedAt)
  );
}

/**
 * Derives both members from one code, so `valid` and `errors` cannot disagree and there is at most
 * one error.
 */
function answer(code: ApprovalBindingErrorCode | null): ApprovalValidation {
  return { valid: code === null, errors: code === null ? [] : [{ code }] };
}

function refuseCandidate(code: ApprovalBindingErrorCode, details: unknown = null): Refused<BuildApprovalCandidate> {
  const error = { code, details };
  return { ok: false, kind: 'build-approval-candidate', schemaVersion, content: null, digest: null, error };
}

/**
 * Lists the null members one by one; the return type makes a member added to the record but
 * forgotten here a type error.
 */
function refuseRecord(code: ApprovalBindingErrorCode, details: unknown = null): Refused<BuildApprovalRecord> {
  return {
    ok: false,
    kind: 'build-approval-record',
    schemaVersion,
    approvalId: null,
    candidateDigest: null,
    candidate: null,
    decision: null,
    approvedAt: null,
    approverEvidence: null,
    error: { code, details },
  };
}
