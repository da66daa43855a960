/*
 * Runs the switches service against a simulated control plane under simulated time, with an owner
 * and a dual called Dana. A test lets a device catch up, changes the workspace behind its back or
 * makes requests fail, and then compares the workspace's switches with those on the device. The
 * recurring rule is that switching off must get through or wait its turn, while switching on needs
 * a workspace that agrees. Queue and classification are kept by real stores in the device's
 * folder, so a restart can be played by building the service again.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join as joinPath } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import type { ControlMode, Device } from '../../../world/controlPlane/model.ts';
import { normalizeOperationalState } from '../../modules/controlPlane/answers/operationalState.ts';
import { openPlaneInTime } from '../../modules/workspace/planeInTime.fixture.ts';
import { createQueuedDisarmStore } from '../../modules/workspace/queuedDisarmStore.ts';
import { createSharedModeClassificationStore } from '../../modules/workspace/sharedModeClassificationStore.ts';
import { createSharedOperationalStateService } from './sharedOperationalStateService.ts';
import { SHARED_OPERATIONAL_STATE_CODE as CODE } from './switches/terms.ts';

const WRITE = 'updateOperationalState';

// Vitest runs the returned function after each test, which gives the console back and undoes other
// spies.
beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  return () => vi.restoreAllMocks();
});

/**
 * Passes through the normalizer, so that expected states can be compared whole with toEqual.
 */
const stateOf = (on: string[], autoDodgeMode = 'prepare-only') =>
  normalizeOperationalState({ modules: Object.fromEntries(on.map((module) => [module, true])), autoDodgeMode });

/**
 * Starts with an unseeded workspace at revision 0 and Dana as a member who may edit.
 */
async function open(controlMode: ControlMode = 'OWNER_ONLY') {
  const { plane, join, pass } = await openPlaneInTime({ controlMode });
  const dana = plane.addDual('Dana', { canEditSettings: true });
  const { switches } = plane.documents;

  function run(device: Device, own = stateOf([]), { hasHistory = false } = {}) {
    const { deviceAuth, folder } = join(device);
    // The state is what acts in memory and stored is what was persisted. Both begin equal, and
    // tests tell them apart where a write is refused.
    const local = { state: own, stored: own, isRefused: false };
    const files = { folder: () => folder, isPersistenceBlocked: () => false };
    const store = createSharedModeClassificationStore(files);
    // Builds a new service over the same stores and the same local switches. Called again as
    // restart, it loses what the former service held in memory but finds its files.
    const load = () =>
      createSharedOperationalStateService({
        deviceAuth,
        getExecutorState: () => ({ role: null, coordinationRequired: false }),
        readLocalState: () => local.state,
        // Without persist the last argument is false, which Object.assign ignores, so stored keeps
        // its old value.
        applyLocalState: (state, { persist }) => Object.assign(local, { state }, persist && { stored: state }),
        isLocalApplyRefused: () => local.isRefused,
        classificationStore: store,
        disarmStore: createQueuedDisarmStore(files),
        hasSharedHistory: () => hasHistory,
      });
    return { ...load(), local, store, restart: load, queueFile: joinPath(folder, 'queued-disarm.json') };
  }

  /** Another device writes. */
  const elsewhere = (on: string[], mode?: string) =>
    Object.assign(switches, { content: stateOf(on, mode), revision: switches.revision + 1 });

  return {
    plane,
    pass,
    dana,
    switches,
    run,
    elsewhere,
    // Raises the revision before Dana's device reads, so she finds seeded switches and not the
    // empty revision 0.
    async inStep(on: string[], mode?: string) {
      elsewhere(on, mode);
      const device = run(dana);
      await device.refresh();
      return device;
    },
  };
}

// With the plane down, only the control mode, the remembered classification and the history can
// decide. A remembered SOLO outweighs both DUAL_ONLY and a shared history; with nothing
// remembered, either of these two is enough to leave the owner pending.
test.each([
  { mode: 'OWNER_ONLY', remembered: null, hasHistory: false, pending: false },
  { mode: 'OWNER_ONLY', remembered: null, hasHistory: true, pending: true },
  { mode: 'DUAL_ONLY', remembered: null, hasHistory: false, pending: true },
  { mode: 'OWNER_ONLY', remembered: 'SHARED', hasHistory: false, pending: true },
  { mode: 'DUAL_ONLY', remembered: 'SOLO', hasHistory: true, pending: false },
] as const)('an owner without a network: %j', async ({ mode, remembered, hasHistory, pending }) => {
  const { plane, run } = await open(mode);
  const owner = run(plane.owner, stateOf([]), { hasHistory });
  if (remembered) owner.store.save(plane.workspace.id, remembered);
  plane.fault('down');
  expect(await owner.refresh()).toMatchObject({ active: false, pending });
});

// Both rows leave the owner with build and confirm-dry-run. The workspace follows only if Dana is
// still a member; if he turns out to be alone, it keeps farm, build and live.
test.each([
  { isAlone: false, workspace: stateOf(['build'], 'confirm-dry-run') },
  { isAlone: true, workspace: stateOf(['farm', 'build'], 'live') },
])('a pending owner can only switch off; alone: $isAlone', async ({ isAlone, workspace }) => {
  const { plane, dana, switches, run, elsewhere } = await open();
  elsewhere(['farm', 'build'], 'live');
  // A revoked member no longer counts, which leaves the owner alone.
  dana.member.isRevoked = isAlone;
  const owner = run(plane.owner, stateOf(['farm', 'build'], 'live'), { hasHistory: true });

  expect(await owner.toggleModule('hero')).toEqual({ ok: false, code: CODE.PENDING });
  // Refused although live is already the mode here: while pending, asking for live is never taken
  // as a step down.
  expect(await owner.setAutoDodgeMode('live')).toEqual({ ok: false, code: CODE.PENDING });
  expect(await owner.toggleModule('farm')).toMatchObject({ ok: true, pending: true });
  expect(await owner.setAutoDodgeMode('confirm-dry-run')).toMatchObject({ ok: true, pending: true });
  // So far the changes were made on the device alone, and no request has gone out.
  expect(plane.ledger).toEqual([]);

  expect(await owner.refresh()).toMatchObject({ active: !isAlone, pending: false });
  expect([switches.content, owner.local.state]).toEqual([workspace, stateOf(['build'], 'confirm-dry-run')]);
  // The finding is remembered, so a later start without a network need not be pending for an owner
  // known to be alone.
  expect(owner.store.load(plane.workspace.id)).toBe(isAlone ? 'SOLO' : 'SHARED');
});

// The first refresh uses up one failed write. With one fault the toggle can therefore seed first
// and then publish its OFF; with three the seed fails once more and the OFF is queued. In both
// rows attackDetection, autoDodge and the live mode must survive.
test.each([
  { why: 'the seed is tried again first', times: 1, answer: { ok: true, changed: true } },
  { why: 'without it the OFF acts here alone', times: 3, answer: { ok: true, queued: true } },
])("an owner's OFF before his switches are seeded switches off nothing else: $why", async ({ times, answer }) => {
  const { plane, switches, run } = await open();
  const owner = run(plane.owner, stateOf(['farm', 'attackDetection', 'autoDodge'], 'live'));
  const others = stateOf(['attackDetection', 'autoDodge'], 'live');
  plane.fault('down', { method: WRITE, times });
  await owner.refresh();
  expect(await owner.toggleModule('farm')).toMatchObject(answer);
  expect(owner.local.state).toEqual(others);
  // Two passes, since a remaining fault may still spoil the first of them.
  await owner.refresh();
  await owner.refresh();
  expect([switches.content, owner.local.state]).toEqual([others, others]);
});

// The workspace is still at revision 0, so the owner's own switches become its content. By then
// farm is off and attackDetection is on, and exactly that is seeded.
test('what a pending owner had switched off goes with his seed, and nothing else does', async () => {
  const { plane, switches, run } = await open();
  const owner = run(plane.owner, stateOf(['farm', 'attackDetection']), { hasHistory: true });
  expect(await owner.toggleModule('farm')).toMatchObject({ ok: true, pending: true });
  await owner.refresh();
  expect([switches.content, owner.local.state]).toEqual([stateOf(['attackDetection']), stateOf(['attackDetection'])]);
});

// The OFF belonged to the time when he played alone. Once Dana is back, the workspace's farm
// applies to him again, and his old OFF must not switch it off for both.
test('what an owner alone had switched off is not sent when somebody joins him', async () => {
  const { plane, dana, switches, run, elsewhere } = await open();
  elsewhere(['farm']);
  dana.member.isRevoked = true;
  const owner = run(plane.owner, stateOf(['farm']), { hasHistory: true });
  await owner.toggleModule('farm');
  await owner.refresh();
  dana.member.isRevoked = false;
  // Forces the question about members; a plain refresh asks only when a probe is due.
  expect(await owner.refreshSoon()).toMatchObject({ active: true });
  expect([switches.content, owner.local.state]).toEqual([stateOf(['farm']), stateOf(['farm'])]);
});

// Revision 0 means that nobody has seeded yet. Until the owner's write succeeds he keeps farm,
// autoDodge and live, while Dana's own hero goes off, because her device may run only what the
// workspace has armed.
test('only the owner seeds the switches; he plays on until that succeeds, and a member arms nothing', async () => {
  const { plane, dana, switches, run } = await open();
  const own = stateOf(['farm', 'autoDodge'], 'live');
  const owner = run(plane.owner, own);
  const dual = run(dana, stateOf(['hero']));
  plane.fault('down', { method: WRITE, times: 1 });
  await Promise.all([owner.refresh(), dual.refresh()]);
  expect([switches.revision, owner.local.state, dual.local.state]).toEqual([0, own, stateOf([])]);

  await owner.refresh();
  await dual.refresh();
  // Checks stored, not only state: what the workspace says is persisted on the member's device.
  expect([switches.revision, dual.local.stored]).toEqual([1, own]);
});

// The device knows revision 1 while the workspace has moved to 2, so its first write conflicts. If
// farm is still on there, the OFF is written a second time; if it is already off, nothing is left
// to write. An ON goes back to the caller with the current revision, since somebody else may have
// wanted it off.
test.each([
  {
    why: 'an OFF is tried again',
    isOn: false,
    meanwhile: ['farm', 'hero'],
    answer: { ok: true, changed: true },
    writes: 2,
  },
  {
    why: 'an OFF that is met is done',
    isOn: false,
    meanwhile: ['hero'],
    answer: { ok: true, changed: false },
    writes: 1,
  },
  {
    why: 'an ON is not',
    isOn: true,
    meanwhile: ['hero'],
    answer: { code: CODE.CONFLICT, current: { revision: 2 } },
    writes: 1,
  },
])('after a conflict $why', async ({ isOn, meanwhile, answer, writes }) => {
  const { plane, switches, inStep, elsewhere } = await open();
  // Starts with farm in the opposite position, so that the request is a real change.
  const dual = await inStep(isOn ? [] : ['farm']);
  elsewhere(meanwhile);
  expect(await dual.setModule('farm', isOn)).toMatchObject(answer);
  expect(plane.calls(WRITE)).toHaveLength(writes);
  expect([switches.content, dual.local.state]).toEqual([stateOf(['hero']), stateOf(['hero'])]);
});

// The queue holds a stop of everything and a step down to confirm-dry-run. Meanwhile the workspace
// gets farm and npc in prepare-only. Both modules go off before hero goes on, npc too although it
// was armed after the stop. The mode stays at prepare-only, because the queued one would raise it.
test('what was switched off without a network goes ahead of the next change, and never raises the mode', async () => {
  const { plane, switches, inStep, elsewhere } = await open();
  const dual = await inStep(['farm', 'build'], 'live');
  const mend = plane.fault('down');
  // An ON is not queued: it fails at once and must be asked for again.
  expect(await dual.setModule('hero', true)).toEqual({ ok: false, code: CODE.UNREACHABLE, cause: 'NETWORK_ERROR' });
  // Stopping everything clears the modules but leaves the mode as it was.
  expect(await dual.stopAll()).toMatchObject({ ok: true, queued: true, state: stateOf([], 'live') });
  expect(await dual.setAutoDodgeMode('confirm-dry-run')).toMatchObject({ ok: true, queued: true });

  mend();
  elsewhere(['farm', 'npc']);
  expect(await dual.setModule('hero', true)).toMatchObject({ ok: true, changed: true });
  expect([switches.content, dual.local.state]).toEqual([stateOf(['hero']), stateOf(['hero'])]);
});

// Only an intact file of this workspace that is recent enough switches farm off after the restart.
// In the other three rows the queue is passed over, and farm and hero stay on here and there.
test.each([
  { file: 'as it was', rewrite: (text: string) => text, on: ['hero'] },
  { file: 'broken', rewrite: () => '{', on: ['farm', 'hero'] },
  {
    file: "another workspace's",
    // The lookbehind keeps the key, while the match takes the value with its closing quote, so the
    // replacement has to bring a quote of its own.
    rewrite: (text: string) => text.replace(/(?<="workspaceId": ").*?"/, 'other"'),
    on: ['farm', 'hero'],
  },
  {
    file: 'of last year',
    // Matches just the leading digits of the timestamp, which are its year.
    rewrite: (text: string) => text.replace(/(?<="queuedAt": ")\d+/, (year) => String(Number(year) - 1)),
    on: ['farm', 'hero'],
  },
])('what was switched off without a network is told after a restart; its file is $file', async ({ rewrite, on }) => {
  const { plane, switches, inStep } = await open();
  const { setModule, restart, local, queueFile } = await inStep(['farm', 'hero'], 'live');
  // One fault is enough: the OFF uses it up, and the refresh after the restart gets through.
  plane.fault('down', { times: 1 });
  await setModule('farm', false);
  writeFileSync(queueFile, rewrite(readFileSync(queueFile, 'utf8')));
  await restart().refresh();
  expect([switches.content, local.state]).toEqual([stateOf(on, 'live'), stateOf(on, 'live')]);
});

// The queued stop is a minute older than the change made elsewhere, so the later decision wins and
// farm stays on beside hero.
test('what an earlier run has switched off no longer counts once somebody has switched anew', async () => {
  const { plane, pass, switches, elsewhere, inStep } = await open();
  const { stopAll, restart } = await inStep(['farm']);
  plane.fault('down', { times: 1 });
  await stopAll();
  await pass(60_000);
  elsewhere(['farm', 'hero']);
  // The helper raises only the revision; the time of the change, against which the queue's age is
  // measured, must be set by hand.
  Object.assign(switches, { updatedAt: Date.now() });
  await restart().refresh();
  expect(switches.content).toEqual(stateOf(['farm', 'hero']));
});

test('a leave right after a restart takes along what was still to be told', async () => {
  const { plane, inStep } = await open();
  const { stopAll, restart, queueFile } = await inStep(['farm']);
  plane.fault('down', { times: 1 });
  await stopAll();
  expect(existsSync(queueFile)).toBe(true);
  // The new service has neither refreshed nor queued anything itself, yet its reset must remove
  // the file of the former run. Otherwise that stop could be sent after the leave.
  restart().reset();
  expect(existsSync(queueFile)).toBe(false);
});

// The OFF for farm is on its way for three seconds when the one for build fails and joins the
// queue. When the first write ends, only what it carried may leave the queue; clearing it whole
// would lose build.
test('an OFF that is queued while earlier ones are being published is not lost', async () => {
  const { plane, pass, switches, inStep } = await open();
  const dual = await inStep(['farm', 'build']);
  plane.fault('down', { times: 1 });
  await dual.setModule('farm', false);
  // Slows the write alone, so that after one second the publish is what is still under way.
  plane.fault('slow', { method: WRITE, times: 1, ms: 3_000 });
  const refreshed = dual.refresh();
  await pass(1_000);
  plane.fault('down', { times: 1 });
  await dual.setModule('build', false);
  await pass(3_000);
  await refreshed;
  // The write's answer still has build on, but the queued OFF must keep it off here until it is
  // told.
  expect(dual.local.state).toEqual(stateOf([]));
  await dual.refresh();
  expect(switches.content).toEqual(stateOf([]));
});

// Neither the refused stop nor the one made without a network may hold: after the next read farm
// runs again, as the workspace says. Being without the right is reported through mayEdit and not
// as an error.
test('who may not edit changes nothing, and takes the workspace as it is', async () => {
  const { plane, dana, inStep } = await open();
  const dual = await inStep(['farm']);
  dana.member.canEditSettings = false;
  expect(await dual.stopAll()).toMatchObject({ ok: false, code: CODE.NOT_PERMITTED });
  plane.fault('down', { times: 1 });
  await dual.stopAll();
  expect(await dual.refresh()).toMatchObject({ mayEdit: false, lastError: null });
  expect(dual.local.state).toEqual(stateOf(['farm']));
});

// The read left while farm was on, and its answer comes back after farm went off here. Applying it
// would arm farm again, whether a newer write or a reset had switched it off.
test.each(['its own write', 'a reset'])('a slow read does not undo %s', async (what) => {
  const { plane, pass, inStep } = await open();
  const dual = await inStep(['farm']);
  plane.fault('slow', { times: 1, ms: 3_000 });
  const refreshed = dual.refresh();
  await pass(1_000);
  if (what === 'a reset') dual.reset();
  else await dual.setModule('farm', false);
  await pass(3_000);
  await refreshed;
  expect(dual.local.stored).toEqual(stateOf([]));
});

// The workspace has farm off and hero on. Farm stops at once in memory although it stays stored,
// while arming hero has to wait until writing is possible again.
test('while nothing may be written here, an OFF acts in memory and the rest waits', async () => {
  const { inStep, elsewhere } = await open();
  const dual = await inStep(['farm']);
  dual.local.isRefused = true;
  elsewhere(['hero'], 'live');
  expect((await dual.refresh()).lastError).toBe(CODE.LOCAL_APPLY_REFUSED);
  expect(dual.local).toMatchObject({ state: stateOf([]), stored: stateOf(['farm']) });

  dual.local.isRefused = false;
  elsewhere([]);
  await dual.refresh();
  expect(dual.local.stored).toEqual(stateOf([]));
});

// A control plane may report fewer modules than this device has, or lack the route altogether. The
// first refuses just the unknown module; the second leaves the mode shared but the control
// inactive, so even a stop is declined.
test('an older control plane: a module that it does not know, and no switches at all', async () => {
  const { plane, pass, switches, inStep } = await open();
  const dual = await inStep([]);
  switches.content = { modules: { farm: false }, autoDodgeMode: 'live' };
  await dual.refresh();
  expect(await dual.toggleModule('hero')).toEqual({ ok: false, code: CODE.MODULE_UNSUPPORTED });

  const route = plane.documents.methods.getOperationalState;
  Object.assign(route ?? {}, { route: 'GET /nowhere' });
  dual.start();
  // One second short of the 600 s recheck, hence a single request.
  await pass(599_000);
  expect(plane.calls('/api/v1/workspace/operational-state')).toHaveLength(1);
  expect(dual.getPublicState()).toMatchObject({ active: true, supported: false, controlActive: false });
  expect(await dual.stopAll()).toEqual({ ok: false, code: CODE.INACTIVE });
});

// Only farm is reported by the workspace, so the seed drops the owner's hero. Later an OFF for
// hero is queued while hero is known, and must not be sent once it has vanished from the answer.
test('an older control plane is sent no module that it does not know', async () => {
  const { plane, switches, run } = await open();
  const modules = { farm: false };
  switches.content = { modules, autoDodgeMode: 'prepare-only' };
  const owner = run(plane.owner, stateOf(['farm', 'hero']));
  await owner.refresh();
  expect(switches.content.modules).toEqual({ farm: true });

  switches.content = stateOf(['hero']);
  await owner.refresh();
  plane.fault('down', { times: 1 });
  expect(await owner.setModule('hero', false)).toMatchObject({ queued: true });
  switches.content = { modules, autoDodgeMode: 'prepare-only' };
  await owner.refresh();
  expect(switches.content.modules).toEqual(modules);
});

// Five failures wait 15, 30, 60, 120 and again 120 seconds, which puts the first good read at 345.
// From there the poll returns to 15 seconds.
test('the poll backs off while reads fail, and tells only what is new', async () => {
  const { plane, pass, dana, run, elsewhere } = await open();
  elsewhere(['farm']);
  const dual = run(dana);
  const told: unknown[] = [];
  const begunAt = Date.now();
  dual.subscribe(({ lastError, revision }) => told.push(lastError ?? revision));
  plane.fault('down', { times: 5 });
  dual.start();
  await pass(380_000);
  // The next read would be due at 390 s, so the extra minute proves that stopping cancels it.
  dual.stop();
  await pass(60_000);
  expect(plane.ledger.map(({ at }) => (at - begunAt) / 1_000)).toEqual([0, 15, 45, 105, 225, 345, 360, 375]);
  // Five failed reads tell the error once, and the repeated good reads tell revision 1 once.
  expect(told).toEqual([CODE.UNREACHABLE, 1]);
});
