/*
 * Tests what importing an approved plan answers and leaves in the store: a first import, a
 * repeated one, a refused one and one that carries gold marks. The shared `request` is valid as it
 * stands, so a case replaces only the fields it is about. Each test opens a temporary store of its
 * own, so revisions and slots do not leak between cases.
 */
import { expect, test } from 'vitest';
import { createApprovalCandidate, createApprovalRecord } from '../proposals/approvalBinding.ts';
import { createExpandedBuildProposal, materializeReviewedBuildProposal } from '../proposals/buildProposal.ts';
import { wholeVillage } from '../proposals/wholeVillage.fixture.ts';
import { construct, group, NOW, SCOPE, upgrade } from '../tasks/tasks.fixture.ts';
import { approvalOf, queueActions } from './store.fixture.ts';
import { temporaryStore } from './temporaryStore.fixture.ts';

/**
 * Two targets on the same slot, 5 and then 10, become two tasks. The damaged-record case below
 * relies on the 10 being in the serialized record.
 */
const actions = [upgrade(26, 'mainBuilding', 5), upgrade(26, 'mainBuilding', 10)];
const approvalRecord = approvalOf(actions);
const request = { ...SCOPE, approvalRecord, approvalEventId: 'first', importedAt: NOW };
const { entries } = approvalRecord.candidate.content.materializedPlan;

test('an approval is queued once; the same content again only when nothing of it is left to do', () => {
  const { store, restart } = temporaryStore();
  const first = store.importApprovedPlan(request);
  expect(first).toMatchObject({ ok: true, addedTasks: 2, revision: 1, alreadyImported: false });
  expect(restart().loadScopedQueue(SCOPE).envelope).toEqual(first.envelope);

  const repeat = { ok: true, addedTasks: 0, alreadyImported: true, taskIds: first.taskIds };
  const second = { ...request, approvalEventId: 'second' };
  // The new event id gives another import key, so this is recognised by its content: the first
  // import still has unfinished tasks. Nothing is saved, hence revision 1 again.
  expect(store.importApprovedPlan(second)).toMatchObject({ ...repeat, revision: 1 });
  // Clearing takes away the unfinished work but not the memory of the import, so the first event
  // is still answered with its old task ids.
  store.clearScopedQueue(SCOPE);
  expect(store.importApprovedPlan(request)).toMatchObject(repeat);
  // With nothing left to do, the second event is a real import. Its ids derive from its own key,
  // so two old and two new ids make four.
  const again = store.importApprovedPlan(second);
  expect(new Set([...first.taskIds, ...again.taskIds]).size).toBe(4);
});

// The `:10,` to `:20,` replacement changes a target level without renewing any digest, which is
// what breaks the record's integrity. The other records are built through `approvalOf` and get
// past that check, so each reaches the later one it is meant for.
test.each([
  { approvalEventId: '', code: 'approval-event-id-required' },
  { importedAt: 'today', code: 'attempt-invalid' },
  {
    approvalRecord: JSON.parse(JSON.stringify(approvalRecord).replace(':10,', ':20,')),
    code: 'approval-record-invalid',
  },
  { approvalRecord: approvalOf(actions, { ...SCOPE, villageId: '8' }), code: 'approval-scope-mismatch' },
  {
    approvalRecord: approvalOf(actions, SCOPE, { reviewedProposalDigest: null }),
    code: 'reviewed-proposal-binding-missing',
  },
  { approvalRecord: approvalOf(actions, SCOPE, { blockers: [{ code: 'any' }] }), code: 'materialized-plan-blocked' },
  { approvalRecord: approvalOf([upgrade(3, 'mainBuilding', 5)]), code: 'materialized-plan-invalid' },
  { approvalRecord: approvalOf([], SCOPE, { entries: [...entries, ...entries] }), code: 'duplicate-task-id' },
  { approvalRecord: approvalOf([...actions, construct(20, 'barracks', 1)]), code: 'slot-already-reserved' },
])('refused as a whole: $code', ({ code, ...changes }) => {
  // The cranny holds slot 20 beforehand, which is what the barracks case runs into.
  const { store } = temporaryStore();
  queueActions(store, [construct(20, 'cranny', 1)]);
  expect(store.importApprovedPlan({ ...request, ...changes }).blocker?.code).toBe(`bot-build-task-store-${code}`);
  // Revision 1 is the cranny's own import. In the barracks case two good entries come before the
  // bad one, and they must not be stored either.
  expect(store.loadScopedQueue(SCOPE).revision).toBe(1);
});

test('all fields to 5 is accepted after all fields to 4', () => {
  const { store } = temporaryStore();
  // The new group covers the same slots 1 and 2 and goes one level further, so it continues the
  // stored task instead of competing for its slots.
  queueActions(store, [group('all', [1, 2], 4)]);
  const direct = approvalOf([group('all', [1, 2], 5)], SCOPE, { templateId: 'direct-1' });
  const { envelope } = store.importApprovedPlan({ ...request, approvalRecord: direct });
  expect(envelope?.tasks.map(({ source }) => source?.kind)).toEqual(['template', 'direct']);
});

test.each([true, false])(
  'with the template’s gold switch %s, a marked step hands its mark to what it needs',
  (isOn) => {
    const step = { type: 'building', slotPreference: { mode: 'auto' }, targetLevel: 1 } as const;
    // Only the second step carries a mark, so the cranny shows that marks do not spread to
    // unrelated steps.
    const steps = [
      { ...step, id: 'plain', buildingKey: 'cranny' },
      { ...step, id: 'marked', buildingKey: 'barracks', finishWithGold: true },
    ];
    const village = wholeVillage('roman', false);
    const subject = {
      ...village,
      template: { ...village.template, schemaVersion: 2 as const, finishWithGold: isOn, steps },
    };
    // The digest of the expanded proposal has to exist before the plan is materialized, because
    // the import refuses a plan without that binding.
    const reviewedProposalDigest = createExpandedBuildProposal(subject).digest ?? '';
    const materializedPlan = materializeReviewedBuildProposal({ ...subject, reviewedProposalDigest });
    const candidate = createApprovalCandidate({ ...subject, materializedPlan });
    if (!candidate.ok) throw new Error(candidate.error.code);

    const { store, restart } = temporaryStore();
    const approved = createApprovalRecord({ candidate, decision: 'approved', approvedAt: NOW });
    const { taskIds } = store.importApprovedPlan({ ...request, approvalRecord: approved });
    const { envelope } = restart().loadScopedQueue(SCOPE);
    const marks = taskIds.map((id) => [envelope?.taskMeta[id]?.finishWithGold, envelope?.taskMeta[id]?.goldMarkSource]);
    const inherited = {
      kind: 'inherited',
      fromTemplateStepId: 'marked',
      fromTemplateStepIndex: 1,
      fromTaskId: taskIds[3],
    };
    const none = [undefined, undefined];
    // With the switch on, the cranny stays unmarked, two prerequisites inherit from the barracks
    // at index 3, and the barracks has a mark without a source. With it off, the step's own mark
    // counts for nothing.
    expect(marks).toEqual(isOn ? [none, [true, inherited], [true, inherited], [true, undefined]] : Array(4).fill(none));

    const taskId = taskIds[1] ?? '';
    // Once somebody sets the mark by hand it is no longer inherited, so the source must not come
    // back with it.
    store.setScopedTaskFinishWithGold({ ...SCOPE, taskId, finishWithGold: false });
    const marked = store.setScopedTaskFinishWithGold({ ...SCOPE, taskId, finishWithGold: true });
    expect(marked.envelope?.taskMeta[taskId]).not.toHaveProperty('goldMarkSource');
  },
);
