/*
 * Runs the build proposal commands against a temporary store and a temporary template library,
 * with a village that the tests can change between two calls. The usual path is a preview whose
 * digest goes into an approval, whose record then goes into the queue. Many tests alter the
 * village, world, library or files between two of these steps and check that the later step
 * notices. The rest cover what is queued for a request, refused input and inspection mode.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { createInspectionPolicy } from '../../application/inspectionPolicy.ts';
import { placeOf } from '../../modules/economy/direct/directVillage.fixture.ts';
import { createExpandedBuildProposal } from '../../modules/economy/proposals/buildProposal.ts';
import { createProposalStartingProjectedState } from '../../modules/economy/proposals/proposalStartState.ts';
import { temporaryStore } from '../../modules/economy/store/temporaryStore.fixture.ts';
import { NOW, SCOPE } from '../../modules/economy/tasks/tasks.fixture.ts';
import { templateOf, temporaryLibrary } from '../../modules/economy/templates/templates.fixture.ts';
import { fieldsAt, newVillage } from '../../modules/economy/village/newVillage.fixture.ts';
import type { ReconciledBuildState } from '../../modules/economy/village/reconciledBuildState.ts';
import { createStoragePersistencePolicy } from '../../modules/storage/persistencePolicy.ts';
import { createBuildProposalCommands } from './proposalCommands.ts';

/**
 * What the commands see at the moment of a call. A null `state` is a village without a usable
 * reading, a null `world` means none is chosen, and `storage` is the status handed to the
 * persistence policy.
 */
type Now = { state: ReconciledBuildState | null; world: string | null; isInspecting: boolean; storage: string };

const { villageId } = SCOPE;
const allFields = (targetLevel: number) => ({ kind: 'resource-group-upgrade-to-level', group: 'all', targetLevel });

vi.spyOn(console, 'log').mockImplementation(() => {});

/**
 * Builds one set of commands with its own store and library, so tests don't share queued tasks or
 * templates. The library starts with the single template 'wood'.
 */
function village(state = newVillage()) {
  const { store } = temporaryStore();
  const { library, folder } = temporaryLibrary();
  library.saveBuildTemplates([templateOf('wood')]);
  // The dependencies below read this object through closures at call time. Changing its fields
  // therefore takes effect on commands that already exist.
  const now: Now = { state, world: SCOPE.serverHost, isInspecting: false, storage: 'ready' };
  const requestBuildWake = vi.fn();
  const commands = createBuildProposalCommands({
    library,
    taskStore: store,
    readVillage: () => placeOf(now.state),
    getSelectedGameWorldUrl: () => now.world,
    requestBuildWake,
    inspectionPolicy: createInspectionPolicy({ isInspectionModeActive: () => now.isInspecting }),
    persistencePolicy: createStoragePersistencePolicy(() => ({ evaluated: true, skipped: false, status: now.storage })),
  });
  const preview = () => commands.previewBuildTemplateProposalCommand({ templateId: 'wood', villageId });
  // The digest is `unknown` so that a test can also send none at all.
  const approve = (reviewedProposalDigest: unknown) =>
    commands.approveBuildTemplateProposalCommand({
      templateId: 'wood',
      villageId,
      reviewedProposalDigest,
      approvedAt: NOW,
    });
  // A refused approval has no record, so queuing it gives `ok: false` instead of throwing. The
  // event id is the same each time, which lets a test send one approval twice.
  const queue = (approval: { ok: boolean; approvalRecord?: unknown }) =>
    commands.queueDirectBuildProposalCommand({
      villageId,
      approvalRecord: approval.approvalRecord,
      approvalEventId: 'event',
    });
  // Reads the store anew for the fixed scope, whatever world `now` holds. It is null as long as
  // nothing has been queued.
  const envelope = () => store.loadScopedQueue(SCOPE).envelope;
  return {
    ...commands,
    now,
    store,
    library,
    folder,
    requestBuildWake,
    preview,
    approve,
    queue,
    envelope,
    actions: () => envelope()?.tasks.map(({ action }) => action),
    /** The whole road of one direct request. */
    ask(request: unknown) {
      // A refused preview leaves the digest undefined. The approval then refuses as well, and the
      // failure reaches the caller as the queue's `ok: false`.
      const { digest: reviewedProposalDigest } = commands.previewDirectBuildProposalCommand({ villageId, request });
      return queue(
        commands.approveDirectBuildProposalCommand({ villageId, request, reviewedProposalDigest, approvedAt: NOW }),
      );
    },
  };
}

type Village = ReturnType<typeof village>;

test('an approved template is queued once, however often it is sent, and only then wakes the worker', () => {
  const here = village();
  const approval = here.approve(here.preview().digest);
  // Approval alone stores nothing; the envelope appears with the import.
  expect(here.envelope()).toBeNull();
  const first = here.queue(approval);
  expect(first).toEqual({
    ok: true,
    alreadyImported: false,
    addedTasks: 1,
    taskIds: [expect.any(String)],
    blocker: null,
  });
  // The second sending returns the same task ids but adds no task, so a caller can repeat it after
  // an uncertain answer.
  expect(here.queue(approval)).toEqual({ ...first, alreadyImported: true, addedTasks: 0 });
  // Two sendings, one wake: the second added 0 tasks, and the wake depends on that count being
  // above 0.
  expect(here.requestBuildWake.mock.calls).toEqual([['task-added', SCOPE]]);
  // The new preview starts after the queued task. The template's goal is already met there, which
  // leaves a valid plan without entries.
  expect(here.preview().proposal?.content.work).toMatchObject({ ok: true, entries: [] });
});

// Pairs a request with fields of the last task it should put into the queue. Relative requests
// must come out as fixed levels: one level more on slot 26 becomes target level 2, and the same on
// slot 2 becomes target level 1. The draft's last task carries 'draft-step-2', since steps count
// from 1.
test.each([
  [
    { kind: 'building-upgrade-one-level', slotId: 26 },
    { slotId: 26, targetLevel: 2 },
  ],
  [
    { kind: 'building-upgrade-to-level', slotId: 26, targetLevel: 5 },
    { slotId: 26, targetLevel: 5 },
  ],
  [
    { kind: 'building-upgrade-to-max', slotId: 26 },
    { slotId: 26, targetLevel: 20 },
  ],
  [
    { kind: 'building-construct', slotId: 19, buildingKey: 'marketplace', targetLevel: 2 },
    { type: 'construct-building', slotId: 19, targetLevel: 2 },
  ],
  [
    { kind: 'building-construct-max', slotId: 30, buildingKey: 'cranny' },
    { slotId: 30, buildingKey: 'cranny', targetLevel: 10 },
  ],
  [
    { kind: 'resource-field-upgrade-one-level', slotId: 2 },
    { type: 'upgrade-resource-field-to-level', slotId: 2, targetLevel: 1 },
  ],
  [
    { kind: 'resource-field-upgrade-to-level', slotId: 2, targetLevel: 4 },
    { slotId: 2, targetLevel: 4 },
  ],
  [
    { kind: 'resource-field-upgrade-to-max', slotId: 2 },
    { slotId: 2, targetLevel: 10 },
  ],
  [
    { ...allFields(3), group: 'clay' },
    { group: 'clay', affectedSlotIds: [5, 6, 16, 18], targetLevel: 3 },
  ],
  [
    { kind: 'village-upgrade-all-to-max', includeResourceFields: true },
    { slotId: 26, targetLevel: 20 },
  ],
  [
    { kind: 'draft', items: [allFields(1), { kind: 'building-upgrade-one-level', slotId: 26 }] },
    { slotId: 26, templateStepId: 'draft-step-2' },
  ],
])('%j is queued after what it needs first', (request, last) => {
  const here = village();
  expect(here.ask(request)).toMatchObject({ ok: true });
  // Looks at the last task because prerequisites are queued ahead of the work that was asked for.
  expect(here.actions()?.at(-1)).toMatchObject(last);
});

test('all fields are one task, a higher level continues it, and its gold mark goes to what it needs first', () => {
  const here = village();
  here.ask(allFields(4));
  // The draft is resolved with the level 4 task already in the queue, so it adds one task for
  // level 5 and doesn't repeat the first.
  here.ask({ kind: 'draft', items: [allFields(5)] });
  // The slot ids 1 to 18, which a task for all fields has to cover.
  const affectedSlotIds = Array.from({ length: 18 }, (_, index) => index + 1);
  expect(here.actions()).toMatchObject([4, 5].map((targetLevel) => ({ group: 'all', targetLevel, affectedSlotIds })));

  here.ask({ ...allFields(7), finishWithGold: true });
  const { tasks = [], taskMeta = {} } = here.envelope() ?? {};
  expect(tasks.at(-1)?.action).toMatchObject({ group: 'all', targetLevel: 7 });
  // Two older tasks and the level 7 task make 3, so more than 3 proves that at least one
  // prerequisite was put in between.
  expect(tasks.length).toBeGreaterThan(3);
  // The tasks at index 0 and 1 were queued earlier without gold and must stay unmarked. From index
  // 2 on, everything belongs to the gold request, prerequisites included.
  expect(tasks.map(({ id }) => taskMeta[id]?.finishWithGold === true)).toEqual(tasks.map((_, index) => index >= 2));
});

// Ways in which the basis of a reviewed proposal can shift: the village, the game's queue, the
// bot's own queue, the template or the world. Each has to alter the digest, even when the change
// does not touch the template's own fields.
test.each<[string, (here: Village) => unknown]>([
  ['a level was reached', ({ now }) => Object.assign(now, { state: newVillage({ 26: ['mainBuilding', 2] }) })],
  [
    'the owner ordered something by hand',
    ({ now }) => Object.assign(now, { state: newVillage({ 26: ['mainBuilding', 1, true] }, [['mainBuilding', 2]]) }),
  ],
  ['an unclear order came up elsewhere', ({ now }) => Object.assign(now, { state: newVillage({}, [['ironMine', 7]]) })],
  ['other work was queued', (here) => here.ask({ kind: 'building-upgrade-one-level', slotId: 26 })],
  ['the template was edited', ({ library }) => library.saveBuildTemplates([templateOf('wood', 3)])],
  ['another world was chosen', ({ now }) => Object.assign(now, { world: 'https://ts2.example.org' })],
])('a review is worthless once %s', (_, change) => {
  const here = village();
  const { digest } = here.preview();
  change(here);
  // Taken after the change, to show that the refusal offers exactly what a new preview would.
  const fresh = here.preview().digest;
  expect(here.approve(digest)).toMatchObject({ ok: false, changed: true, newProposal: { digest: fresh }, error: null });
  // The way on after such a refusal is to approve the new digest.
  expect(here.approve(fresh).ok).toBe(true);
});

test('a direct request is resolved again at its approval', () => {
  const here = village();
  const asked = { villageId, request: { kind: 'building-upgrade-one-level', slotId: 26 } };
  const { digest: reviewedProposalDigest } = here.previewDirectBuildProposalCommand(asked);
  // From level 1 the request meant level 2. With level 2 reached, the same words mean level 3, so
  // the old digest can no longer match.
  here.now.state = newVillage({ 26: ['mainBuilding', 2] });
  const approval = here.approveDirectBuildProposalCommand({ ...asked, reviewedProposalDigest, approvedAt: NOW });
  expect(approval).toMatchObject({ ok: false, changed: true });
});

test('no plan is shown or approved that an unclear order could concern', () => {
  const here = village();
  const { digest } = here.preview();
  // An unclear woodcutter order touches the plan of the 'wood' template, unlike the iron mine
  // order above, which merely changes the digest.
  here.now.state = newVillage({}, [['woodcutter', 7]]);
  const error = { code: 'direct-request-unclear-queue-entry' };
  expect(here.preview()).toMatchObject({ ok: false, proposal: null, error });
  // The digest is out of date too, yet the unclear order takes precedence: `changed` stays false
  // and no new proposal is offered, because that one may not be approved either.
  expect(here.approve(digest)).toMatchObject({
    ok: false,
    changed: false,
    proposalChanged: true,
    newProposal: null,
    error,
  });

  // The draft names fields only, while the unclear order is for a warehouse. The clash therefore
  // comes through an entry generated for the second item, which is reported as `itemIndex` 1
  // counting from 0.
  here.now.state = newVillage({ 19: ['warehouse', 1] }, [['warehouse', 7]]);
  const items = [allFields(1), allFields(7)];
  expect(here.previewDirectBuildProposalCommand({ villageId, request: { kind: 'draft', items } }).error).toMatchObject({
    code: 'direct-request-draft-item-invalid',
    details: { itemIndex: 1, itemError: { ...error, details: { origin: 'generated' } } },
  });
});

// A preview withholds the digest of such a plan, so the test computes it directly from the same
// inputs. The digest then matches, and approval must still stop at its own check for unclear
// entries.
test('nor is such a plan approved by a digest that came about elsewhere', () => {
  // Splits the place the way the commands do; any other context would give another digest.
  const { reconciledState, ...context } = placeOf(newVillage({}, [['woodcutter', 7]]));
  const start = createProposalStartingProjectedState(reconciledState);
  const { digest } = createExpandedBuildProposal({
    template: templateOf('wood'),
    startingProjectedState: start.state,
    context,
    intendedServerHost: SCOPE.serverHost,
    intendedVillageId: villageId,
  });
  const here = village(newVillage({}, [['woodcutter', 7]]));
  // The exact comparison matters: a `changed` or `proposalChanged` field would mean that the
  // digest had not matched and another branch had answered.
  expect(here.approve(digest)).toEqual({
    ok: false,
    error: { code: 'direct-request-unclear-queue-entry', details: expect.anything() },
  });
});

test('blocked work is shown, and not approved', () => {
  // All 18 fields are alike here, which leaves the template's group without a single field to
  // upgrade.
  const here = village(newVillage(fieldsAt(0, 'F'.repeat(18))));
  const { digest, proposal } = here.preview();
  expect(proposal?.content.work.ok).toBe(false);
  // `changed` is false because the digest still matches; the blocked work itself is the reason for
  // the refusal.
  expect(here.approve(digest)).toMatchObject({
    ok: false,
    changed: false,
    newProposal: null,
    blockers: [{ code: 'resource-group-no-fields' }],
  });
});

// Each entry spoils one source that both steps depend on. In the last one, `ask` comes first so
// that a queue file exists to be overwritten; its result is an object and therefore truthy, so the
// write follows.
test.each<[string, (here: Village) => unknown]>([
  ['reconciled-state-incomplete', ({ now }) => Object.assign(now, { state: null })],
  ['world-not-selected', ({ now }) => Object.assign(now, { world: null })],
  ['template-not-found', ({ library }) => library.saveBuildTemplates([])],
  ['template-library-load-failed', ({ folder }) => writeFileSync(join(folder, 'templates.json'), '{')],
  [
    'build-queue-unreadable',
    (here) => here.ask(allFields(1)) && writeFileSync(here.store.resolveScopedQueueFilePath(SCOPE), '{'),
  ],
])('%s stops preview and approval', (code, spoil) => {
  const here = village();
  // Taken while all is still in order, so the approval has a digest and gets as far as the spoiled
  // source.
  const { digest } = here.preview();
  spoil(here);
  expect([here.preview(), here.approve(digest)]).toMatchObject([{ error: { code } }, { error: { code } }]);
});

// Conditions that arise between approval and queuing. The first three are caught before the store
// is called; with another world the store itself finds that the record belongs to a different
// scope.
test.each<[string, Partial<Now>]>([
  ['inspection-mode-active', { isInspecting: true }],
  ['storage-persistence-blocked-storage-invalid', { storage: 'storage-invalid' }],
  ['world-not-selected', { world: null }],
  ['bot-build-task-store-approval-scope-mismatch', { world: 'https://ts2.example.org' }],
])('%s: an approval is not queued', (code, change) => {
  const here = village();
  const approval = here.approve(here.preview().digest);
  Object.assign(here.now, change);
  expect(here.queue(approval)).toMatchObject({ ok: false, blocker: { code } });
  // A refused import must leave neither a stored task nor a wake behind.
  expect([here.envelope(), here.requestBuildWake.mock.calls]).toEqual([null, []]);
});

test('inspection mode shows everything and approves nothing', () => {
  const here = village();
  here.now.isInspecting = true;
  const refusal = { ok: false, changed: false, error: { code: 'inspection-mode-active' } };
  // The direct approval is called without any input and still answers with the mode, because the
  // mode is checked before the fields are read.
  expect([here.approve(here.preview().digest), here.approveDirectBuildProposalCommand()]).toEqual([refusal, refusal]);
  // The number 7 comes back as the text '7', since village ids are turned into text on the way in.
  expect(here.getDirectBuildSlotActionsCommand({ villageId: 7 })).toMatchObject({ ok: true, villageId: '7' });
  expect(here.getDirectBuildEmptySlotChooserCommand({ villageId, slotId: 21 }).ok).toBe(true);
});

// Input that is missing or of the wrong kind. The digest 'a' is enough to pass the first check and
// reach the one for the time, where 'soon' fails; the slot id '21' fails because it is text and
// not a number.
test.each<[string, (here: Village) => unknown]>([
  ['template-id-required', (here) => here.previewBuildTemplateProposalCommand()],
  ['village-id-required', (here) => here.previewDirectBuildProposalCommand({ villageId: '' })],
  ['reviewed-digest-required', (here) => here.approve(undefined)],
  [
    'approved-at-required',
    (here) => here.approveDirectBuildProposalCommand({ villageId, reviewedProposalDigest: 'a', approvedAt: 'soon' }),
  ],
  ['slot-id-required', (here) => here.getDirectBuildEmptySlotChooserCommand({ villageId, slotId: '21' })],
])('%s', (code, ask) => {
  // An exact match, so these refusals carry no `details` field.
  expect(ask(village())).toEqual({ ok: false, error: { code } });
});
