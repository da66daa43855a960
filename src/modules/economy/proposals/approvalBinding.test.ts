/*
 * Checks that approvals are bound to exactly one reviewed plan, world and village. A valid
 * candidate is built once while the module loads, by way of a real proposal and a real
 * materialized plan, and the tests then spoil one part of it at a time. They cover refusal to
 * create candidates and records, how approval ids are formed, and the detection of later changes.
 */
import { expect, test } from 'vitest';
import { projectedVillage } from '../village/village.fixture.ts';
import {
  type BuildApprovalCandidate,
  createApprovalCandidate,
  createApprovalRecord,
  validateApprovalCandidate,
  validateApprovalRecord,
} from './approvalBinding.ts';
import { createExpandedBuildProposal, materializeReviewedBuildProposal } from './buildProposal.ts';
import type { MaterializedBuildPlan } from './materializedPlan.ts';

/**
 * The plan raises the main building from level 1 to 2. Host and village id pass into the plan as
 * well, which is why changing them later causes a mismatch.
 */
const subject = {
  template: {
    id: 'plan',
    name: 'Plan',
    schemaVersion: 1 as const,
    tribeApplicability: 'any' as const,
    steps: [
      {
        id: 'main',
        type: 'building' as const,
        buildingKey: 'mainBuilding',
        slotPreference: { mode: 'auto' as const },
        targetLevel: 2,
      },
    ],
  },
  startingProjectedState: projectedVillage({ 26: ['mainBuilding', 1] }),
  context: {},
  intendedServerHost: 'https://ts1.example.com',
  intendedVillageId: '7',
};
/**
 * The proposal has to come first: materializing compares against its digest and records host and
 * village beside it, and a candidate is refused without them.
 */
const reviewedProposalDigest = createExpandedBuildProposal(subject).digest ?? '';
const materializedPlan = materializeReviewedBuildProposal({ ...subject, reviewedProposalDigest });
const withPlan = (changes: Partial<MaterializedBuildPlan>) => ({
  materializedPlan: { ...materializedPlan, ...changes },
});

/**
 * Throwing narrows the union to a real candidate and stops the whole file at load if the shared
 * setup is refused.
 */
function bind(): BuildApprovalCandidate {
  const candidate = createApprovalCandidate({ ...subject, materializedPlan });
  if (!candidate.ok) throw new Error(candidate.error.code);
  return candidate;
}

const candidate = bind();
const NOON = '2026-03-01T12:00:00.000Z';
const approveAt = (approvedAt: string) => createApprovalRecord({ candidate, decision: 'approved', approvedAt });

// Cases with two faults show which check comes first: a null reviewed digest is reported although
// the host is empty too. The last case asks for village 8 with a plan reviewed for 7, and the
// details name what was reviewed.
test.each<[string, unknown, object]>([
  ['approval-template-invalid', null, { template: null }],
  ['approval-template-invalid', [{ code: 'id-required' }], { template: { ...subject.template, id: undefined } }],
  ['approval-materialized-plan-invalid', [{ code: 'warnings-invalid' }], withPlan({ warnings: undefined })],
  ['approval-materialized-plan-not-ok', null, withPlan({ ok: false })],
  [
    'approval-reviewed-proposal-binding-required',
    null,
    { ...withPlan({ reviewedProposalDigest: null }), intendedServerHost: '' },
  ],
  ['approval-server-host-required', null, { intendedServerHost: '' }],
  ['approval-village-id-required', null, { intendedVillageId: '' }],
  [
    'approval-reviewed-proposal-binding-required',
    { reviewedProposalServerHost: 'https://ts1.example.com', reviewedProposalVillageId: '7' },
    { intendedVillageId: '8' },
  ],
])('binds nothing: %s %j', (code, details, changes) => {
  const refused = createApprovalCandidate({ ...subject, materializedPlan, ...changes });
  expect(refused).toMatchObject({ ok: false, content: null, digest: null, error: { code, details } });
});

// Each change overrides one argument of an otherwise acceptable call; the last leaves the content
// alone and replaces only the digest.
test.each([
  ['approval-decision-invalid', { decision: 'declined' }],
  ['approval-approved-at-required', { approvedAt: '' }],
  ['approval-approved-at-invalid', { approvedAt: 'yesterday' }],
  ['approval-candidate-digest-mismatch', { candidate: { ...candidate, digest: 'other' } }],
])('records nothing: %s', (code, changes) => {
  const refused = createApprovalRecord({ candidate, decision: 'approved', approvedAt: NOON, ...changes });
  expect(refused).toMatchObject({ ok: false, approvalId: null, candidate: null, error: { code } });
});

test('the content names the candidate, the time names the approval', () => {
  // The id hashes the candidate digest together with the time, so equal times give equal ids, and
  // a day later gives another id for the same candidate digest.
  const [first, same, later] = [NOON, NOON, '2026-03-02T12:00:00.000Z'].map(approveAt);
  expect(first?.approvalId).toMatch(/^[0-9a-f]{64}$/);
  expect(same?.approvalId).toBe(first?.approvalId);
  expect(later?.approvalId).not.toBe(first?.approvalId);
  expect(later?.candidateDigest).toBe(first?.candidateDigest);
});

// The two mismatches are found in different places: `candidateDigest: 'other'` differs from the
// candidate's own digest, while the edited village id leaves both digests equal and shows only
// when the content is hashed again.
test.each<[string, object]>([
  ['approval-record-invalid', { decision: 'declined' }],
  ['approval-record-invalid', { ok: false }],
  ['approval-candidate-digest-mismatch', { candidateDigest: 'other' }],
  [
    'approval-candidate-digest-mismatch',
    { candidate: { ...candidate, content: { ...candidate.content, intendedVillageId: '8' } } },
  ],
  ['approval-candidate-invalid', { candidate: { ...candidate, kind: 'other' } }],
])('a record that was touched is no approval: %s', (code, changes) => {
  expect(validateApprovalRecord({ ...approveAt(NOON), ...changes })).toEqual({ valid: false, errors: [{ code }] });
});

test('what was not touched is one', () => {
  expect(validateApprovalCandidate(candidate).valid).toBe(true);
  expect(validateApprovalRecord(approveAt(NOON)).valid).toBe(true);
});
