/*
 * Plays an owner and a dual against one simulated workspace, each with settings, a sync state and
 * a service of its own. Most scenes bring both to revision 1, let one side move or a request go
 * slow, and then check what the other side takes, keeps or asks about. What matters throughout is
 * that no settings are silently overwritten: neither newer ones by an old answer nor an owner's
 * own ones by the workspace's.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import type { Device } from '../../../world/controlPlane/model.ts';
import { FARM_SETTINGS_DEFAULTS } from '../../modules/farm/farmSettings.ts';
import { createDevice, diskFull, HOST } from '../../modules/settingsTransfer/device.fixture.ts';
import { openPlaneInTime } from '../../modules/workspace/planeInTime.fixture.ts';
import { createSharedSettingsStateStore } from '../../modules/workspace/sharedSettingsStateStore.ts';
import type { LocalWriteRefusal } from './settings/terms.ts';
import { createSharedSettingsSyncService } from './sharedSettingsSyncService.ts';

const READ = 'getWorkspaceSettings';
const WRITE = 'updateWorkspaceSettings';
const DEFAULT_COUNT = FARM_SETTINGS_DEFAULTS.farmListCount;

async function open({ isShared = true } = {}) {
  // Registered from within the running test, so every scene that is opened cleans up its spies by
  // itself.
  onTestFinished(() => void vi.restoreAllMocks());
  const { plane, join, pass } = await openPlaneInTime();
  const dana = plane.addDual('Dana', { canEditSettings: true });
  // Both devices read this one object through callbacks, so a test can change the sharing in the
  // middle of a scene.
  const account = { isShared, isOpen: false };

  function run(member: Device) {
    const device = createDevice();
    const { deviceAuth, folder } = join(member);
    const facts: { refusal: LocalWriteRefusal | null } = { refusal: null };
    const stateStore = createSharedSettingsStateStore({ folder: () => folder, isPersistenceBlocked: () => false });
    const sync = createSharedSettingsSyncService({
      deviceAuth,
      stateStore,
      learnWorld: async () => true,
      getDocumentService: () => device.shared,
      isSharedModeActive: () => account.isShared,
      isSharingOpen: () => account.isOpen,
      // The owner's device is the executor, so outside shared mode the dual's passes do nothing.
      isThisDeviceTheExecutor: () => member === plane.owner,
      getRole: () => member.member.role,
      refuseLocalWrite: () => facts.refusal,
    });
    const events: string[] = [];
    sync.subscribe(({ kind, revision }) => events.push(`${kind} ${revision}`));
    const setHere = (patch: object) => device.farm.update(patch, device.config);
    return {
      ...sync,
      device,
      facts,
      events,
      setHere,
      count: () => device.farm.effective().farmListCount,
      syncedRevision: () => stateStore.loadSharedSettingsState(plane.workspace.id)?.lastSyncedRevision,
      // Sends the whole section as this device sees it now, with the patch on top. A save
      // therefore carries old values for whatever has not arrived here yet. Another commitLocal
      // can play a disk that fails.
      save: (patch: object, commitLocal = () => setHere(patch)) =>
        sync.publishSection({
          sectionKey: 'farm',
          nextValue: { ...device.farm.effective(), ...patch },
          commitLocal,
        }),
    };
  }

  return { plane, pass, dana, account, owner: run(plane.owner), dual: run(dana) };
}

/** Both devices at revision 1. */
async function openInStep(options: { isShared?: boolean } = {}) {
  // The owner's publish turns revision 0 into 1 and the dual applies it, so both have recorded 1.
  const scene = await open(options);
  await scene.owner.publishLocal({ expectedRevision: 0 });
  await scene.dual.applyRemote({ expectedRevision: 1 });
  return scene;
}

// The read starts at revision 1, the save makes 2 during the wait, and the old answer arrives
// afterwards. Taking it would bring back the default count and record revision 1.
test('a slow read of an older revision is not applied over what the device has published since', async () => {
  const { plane, pass, owner } = await openInStep();
  plane.fault('slow', { method: READ, times: 1, ms: 3_000 });
  const passed = owner.syncNow();
  await pass(1_000);
  expect(await owner.save({ farmListCount: 9 })).toMatchObject({ success: true, sharedRevision: 2 });
  await pass(3_000);
  expect([await passed, owner.count(), owner.syncedRevision()]).toEqual(['IN_SYNC', 9, 2]);
  expect(owner.getPublicState().revision).toBe(2);
});

// The second save is composed at 0.5 s, while the first one's count of 9 has not yet been
// committed here, so its section still holds the default count. It has to end in a conflict; sent
// on top of revision 2 it would undo the 9.
test('a save that was composed before an earlier one had arrived here does not undo it', async () => {
  const { plane, pass, owner } = await openInStep();
  plane.fault('slow', { method: WRITE, times: 1, ms: 1_000 });
  const first = owner.save({ farmListCount: 9 });
  await pass(500);
  plane.fault('slow', { method: READ, times: 1, ms: 1_000 });
  const second = owner.save({ sendAllEnabled: true });
  await pass(2_000);
  expect(await first).toMatchObject({ success: true, sharedRevision: 2 });
  expect(await second).toMatchObject({ error: 'shared-settings-conflict', current: { revision: 2 } });
  expect([plane.documents.settings.content.farm, owner.count()]).toMatchObject([{ farmListCount: 9 }, 9]);
});

// Both requests are under way when the device leaves. Their late answers may neither change the
// settings nor write a state again for the workspace that was just forgotten.
test('a read that a leave has overtaken applies and remembers nothing', async () => {
  const { plane, pass, owner, dual } = await openInStep();
  await owner.save({ farmListCount: 9 });
  plane.fault('slow', { ms: 3_000 });
  const asked = Promise.all([dual.syncNow(), dual.getOverview()]);
  await pass(1_000);
  dual.reset({ forgetWorkspaceId: plane.workspace.id });
  await pass(3_000);
  expect(await asked).toEqual([null, { ok: false, code: 'shared-settings-identity-unavailable' }]);
  expect([dual.count(), dual.syncedRevision(), dual.mayEdit()]).toEqual([DEFAULT_COUNT, undefined, null]);
});

test('the owner seeds an empty document, and a member takes it at the next look', async () => {
  const { pass, owner, dual } = await open();
  owner.setHere({ farmListCount: 9 });
  dual.start();
  await pass(1_000);
  // The dual has looked at the empty document and left it alone: a member neither seeds it nor
  // applies it.
  expect([await owner.syncNow(), owner.events, dual.events]).toEqual(['IN_SYNC', ['settings-published 1'], []]);
  await pass(90_000);
  expect([dual.count(), dual.events]).toEqual([9, ['settings-applied 1']]);
});

// A device without a recorded position counts as moved on both sides, so it finds DIVERGED and
// does not overwrite its count of 4. Two passes at revision 1 raise one event, and revision 2
// raises the next.
test.each([
  ['publishLocal', 4],
  ['applyRemote', 9],
] as const)('an owner who never synced is asked once a revision, and chooses with %s', async (choice, count) => {
  const { owner, dual } = await open();
  owner.setHere({ farmListCount: 4 });
  await dual.publishLocal({ expectedRevision: 0 });
  expect([await owner.syncNow(), await owner.syncNow()]).toEqual(['DIVERGED', 'DIVERGED']);
  await dual.save({ farmListCount: 9 });
  await owner.syncNow();
  expect(owner.events).toEqual(['settings-decision-required 1', 'settings-decision-required 2']);

  expect((await owner[choice]({ expectedRevision: 2 })).ok).toBe(true);
  await dual.syncNow();
  expect([owner.count(), dual.count(), owner.getPublicState().notice]).toEqual([count, count, null]);
  // Once the owner has chosen, his position is recorded and marked, so the next change reaches him
  // without a question.
  await dual.save({ farmListCount: 2 });
  expect([await owner.syncNow(), owner.count()]).toEqual(['IN_SYNC', 2]);
});

// Nothing moved, only the workspace, only the device, or both: the four rows walk through the
// classification. The executor takes a newer revision by itself only if its own settings have not
// moved; otherwise it keeps its 4 and raises a decision.
test.each([
  { here: null, there: null, status: 'IN_SYNC', notice: undefined, count: DEFAULT_COUNT },
  { here: null, there: 9, status: 'REMOTE_NEWER', notice: 'applied', count: 9 },
  { here: 4, there: null, status: 'LOCAL_CHANGED', notice: 'decision-required', count: 4 },
  { here: 4, there: 9, status: 'DIVERGED', notice: 'decision-required', count: 4 },
])('outside shared mode the executor finds $status', async ({ here, there, status, notice, count }) => {
  const { owner, dual } = await openInStep({ isShared: false });
  if (here) owner.setHere({ farmListCount: here });
  if (there) await dual.save({ farmListCount: there });
  expect(await owner.getOverview()).toMatchObject({ settings: { status } });
  expect([await owner.syncNow(), await dual.syncNow()]).toEqual([status, null]);
  expect([owner.getPublicState().notice?.kind, owner.count()]).toEqual([notice, count]);
});

test('what an owner has set while he played alone is his to keep when he shares again', async () => {
  const { account, owner, dual } = await openInStep();
  account.isShared = false;
  owner.setHere({ farmListCount: 4 });
  // This pass sees settings that differ while nobody shares them and takes away the mark. Without
  // it the later pass could treat the 4 as an ordinary change of a synced device.
  await owner.syncNow();
  account.isShared = true;
  await dual.save({ sendAllEnabled: true });
  expect([await owner.syncNow(), owner.count(), owner.events.at(-1)]).toEqual([
    'DIVERGED',
    4,
    'settings-decision-required 2',
  ]);

  // Equal content is IN_SYNC whatever the recorded revision says, and recording it drops the open
  // question.
  owner.setHere({ farmListCount: DEFAULT_COUNT, sendAllEnabled: true });
  expect([await owner.syncNow(), owner.getPublicState().notice]).toEqual(['IN_SYNC', null]);
});

// While it is open whether he shares at all, a save needs no workspace and succeeds even with the
// network down. Later the pass answers DIVERGED although the workspace still stands at revision 1,
// so the 4 is neither published nor replaced without him.
test('what an owner saves while sharing is still open stays on his device, and he is asked about it', async () => {
  const { plane, account, owner, dual } = await openInStep();
  account.isOpen = true;
  const mend = plane.fault('down');
  expect(await owner.save({ farmListCount: 4 })).toMatchObject({ success: true });
  mend();
  account.isOpen = false;
  expect([await owner.syncNow(), owner.getPublicState().notice]).toMatchObject(['DIVERGED', { revision: 1 }]);
  await dual.save({ farmListCount: 9 });
  expect([await owner.syncNow(), owner.count()]).toEqual(['DIVERGED', 4]);
  // The first event is the publish that brought the scene into step.
  expect(owner.events.slice(1)).toEqual(['settings-decision-required 1', 'settings-decision-required 2']);
});

test('whole settings go out and come in only on the revision that was shown', async () => {
  const { owner, dual } = await openInStep();
  await dual.save({ farmListCount: 9 });
  const conflict = { attemptedRevision: 1, currentRevision: 2 };
  // A string is refused and not converted, even if it names the right revision.
  expect(await owner.publishLocal({ expectedRevision: '2' })).toMatchObject({
    code: 'shared-settings-revision-invalid',
  });
  // Revision 2 is current, but this device has synced only 1. Publishing would overwrite a count
  // of 9 that it never took.
  expect(await owner.publishLocal({ expectedRevision: 2 })).toMatchObject({ code: 'shared-settings-stale-local' });
  // Here the expectation itself is outdated, so the answer names both revisions and keeps the
  // conflict in the settings.
  expect(await owner.publishLocal({ expectedRevision: 1 })).toMatchObject({ conflict, settings: { conflict } });
  expect(await owner.applyRemote({ expectedRevision: 1 })).toEqual({
    ok: false,
    code: 'shared-settings-revision-changed',
    revision: 2,
  });
  await dual.save({ farmListCount: 8 });
  // The conflict spoke of revision 2 and goes once 3 has been read.
  expect(await owner.getOverview()).toMatchObject({ settings: { revision: 3, conflict: null } });
  owner.facts.refusal = 'inspection-mode';
  expect(await owner.applyRemote({ expectedRevision: 3 })).toMatchObject({ reason: 'inspection-mode' });
  // A refusal of local writes stops the pass as well, hence null and the default count.
  expect([await owner.syncNow(), owner.count()]).toEqual([null, DEFAULT_COUNT]);
});

type Scene = Awaited<ReturnType<typeof open>>;

// Each cause acts on a scene in step, just before the save. A broken answer to the write counts as
// unreachable like a network that is down, and an exception while composing becomes a failed
// publish instead of escaping to the caller.
test.each<[error: string, cause: (scene: Scene) => unknown]>([
  ['inspection-mode', ({ dual }) => Object.assign(dual.facts, { refusal: 'inspection-mode' })],
  ['shared-settings-not-permitted', ({ dana }) => Object.assign(dana.member, { canEditSettings: false })],
  ['shared-settings-unreachable', ({ plane }) => plane.fault('down')],
  ['shared-settings-unreachable', ({ plane }) => plane.fault('broken', { method: WRITE })],
  ['shared-settings-conflict', ({ owner }) => owner.save({ farmListCount: 4 })],
  [
    'shared-settings-publish-failed',
    ({ dual }) => vi.spyOn(dual.device.shared, 'composeSectionPatch').mockImplementation(diskFull),
  ],
])('a save that is refused as %s changes nothing on the device', async (error, cause) => {
  const scene = await openInStep();
  await cause(scene);
  expect(await scene.dual.save({ farmListCount: 9 })).toMatchObject({ success: false, error, reason: error });
  // The recorded revision stays at 1, so a refused save does not pass for a synced one.
  expect([scene.dual.count(), scene.dual.syncedRevision()]).toEqual([DEFAULT_COUNT, 1]);
});

// At revision 0 there is no document that a single section could be added to, so the save sends
// the full payload with the new count in it.
test("the owner's first save brings all his settings along", async () => {
  const { plane, owner } = await open();
  expect(await owner.save({ farmListCount: 9 })).toMatchObject({ success: true, sharedRevision: 1 });
  const { farm, ...others } = owner.device.shared.buildPayload();
  expect(plane.documents.settings.content).toEqual({ ...others, farm: { ...Object(farm), farmListCount: 9 } });
});

// The value is checked before anything is sent, which the unchanged revision 1 shows.
test('a section that no device could apply never reaches the workspace', async () => {
  const { plane, dual } = await openInStep();
  expect(await dual.save({ farmListCount: 'many' })).toMatchObject({ error: 'settings-file-invalid-value' });
  expect([plane.documents.settings.revision, dual.count()]).toEqual([1, DEFAULT_COUNT]);
});

// The workspace is written first and stands at 2 when the local commit throws. The failure still
// reports that revision, and since the device has recorded only 1, the next pass fetches the 9.
test('a save that the workspace took and the disk did not arrives with the next pass', async () => {
  const { dual } = await openInStep();
  expect(await dual.save({ farmListCount: 9 }, diskFull)).toEqual({
    success: false,
    error: 'persistence-failed',
    message: 'disk full',
    sharedRevision: 2,
  });
  expect([dual.syncedRevision(), await dual.syncNow(), dual.count()]).toEqual([1, 'IN_SYNC', 9]);
});

// An empty farm section does not fit the expected structure. As a failed apply records nothing,
// the second pass meets the same revision again, tries again and raises a second event.
test('a document that this device cannot apply is tried again, and nothing is recorded', async () => {
  const { plane, dual } = await openInStep();
  const { settings } = plane.documents;
  Object.assign(settings, { revision: 2, content: { ...settings.content, farm: {} } });
  expect([await dual.syncNow(), await dual.syncNow(), dual.syncedRevision()]).toEqual(['DIVERGED', 'DIVERGED', 1]);
  expect(dual.getPublicState().notice).toEqual({
    kind: 'apply-failed',
    revision: 2,
    code: 'settings-file-invalid-structure',
  });
  expect(dual.events.slice(1)).toEqual(['settings-apply-failed 2', 'settings-apply-failed 2']);
});

// Without a world the dual has to skip the farm list names, although it takes the rest of the
// revision. Once it has a host, the farm section must be looked at anew, or its next save of that
// section could send it without Oases.
test('what was passed over for want of a world is taken once the device has one', async () => {
  const { plane, owner, dual } = await open();
  const yellowSwordFarmListNames = ['Oases'];
  dual.device.world.host = null;
  await owner.save({ yellowSwordFarmListNames });
  await dual.syncNow();
  dual.device.world.host = HOST;
  await dual.syncAnew(['farm']);
  await dual.save({ farmListCount: 9 });
  expect(plane.documents.settings.content.farm).toMatchObject({ farmListCount: 9, yellowSwordFarmListNames });
});
