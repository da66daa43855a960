/*
 * Runs the account operations of an owner and of a second member, Dana, against one control plane
 * fixture. Each device has its own credentials, executor service and mocked host, while both act
 * on the same workspace and lease. The tests arrange the lease through the plane, ask through an
 * operation, then compare the answer with what the plane recorded and what the host was asked to
 * do. They cover refusals, confirmation, release, transfer, leaving and the end of sharing.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { ControlMode, Device } from '../../../world/controlPlane/model.ts';
import { openPlaneInTime } from '../../modules/workspace/planeInTime.fixture.ts';
import type { DualConfirmation } from './account/terms.ts';
import { createDualOperations } from './dualOperations.ts';
import { createExecutorAuthorityService } from './executorAuthorityService.ts';

type Scene = Awaited<ReturnType<typeof open>>;
/**
 * The first two fill the test's title; `ask` gets a scene of its own, so a row may change it
 * freely.
 */
type Row = [code: string, why: string, ask: (scene: Scene) => Promise<unknown>];

beforeEach(() => {
  for (const level of ['log', 'warn'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  // Vitest runs a function returned from beforeEach after the test, so the silenced console does
  // not leak into the next one.
  return () => vi.restoreAllMocks();
});

async function open(controlMode: ControlMode = 'SHARED') {
  const { plane, join } = await openPlaneInTime({ controlMode });
  const dana = plane.addDual('Dana');

  // Called once for each device. Both results share `plane`, so what one device changes the other
  // finds at its next request.
  function run(device: Device) {
    const { deviceAuth } = join(device);
    const executor = createExecutorAuthorityService({
      deviceAuth,
      isGameplayRunning: () => false,
      async onAuthorityLost() {},
    });
    // By default the person says yes and the bot is already stopped; a test overrides just the
    // answer it is about.
    const host = {
      confirm: vi.fn(async (_: DualConfirmation) => true),
      isBotStopped: vi.fn(() => true),
      stopBot: vi.fn(async () => {}),
      onWorkspaceSwitched: vi.fn(),
    };
    // The spread copies references to the mocks. Reprogramming `host.confirm` later still takes
    // effect, but assigning a new function to `host` would not.
    const operations = createDualOperations({
      ...host,
      deviceAuth,
      executorAuthority: executor,
      observeCollaboration() {},
      sharedSettings: { getOverview: vi.fn(), publishLocal: vi.fn(), applyRemote: vi.fn(), reset() {} },
    });
    return { ...operations, host, deviceAuth };
  }

  // Reads are filtered out by their 'get' prefix, so an empty list means that nothing was asked to
  // change. It is computed at each call, from the ledger as it then stands.
  const writes = () => plane.ledger.map(({ method }) => method).filter((method) => !method.startsWith('get'));
  return { plane, dana, writes, owner: run(plane.owner), dual: run(dana) };
}

test.each<Row>([
  ['dual-input-invalid', 'a cursor as text', ({ owner }) => owner.getAuditPage({ cursor: '3' })],
  ['dual-input-invalid', 'a path as id', ({ owner }) => owner.revokeMember({ memberId: '../a' })],
  [
    'dual-input-invalid',
    'a flag as text',
    ({ owner }) => owner.setSettingsPolicy({ allowAllDualsToEditSettings: 'yes' }),
  ],
  [
    'dual-input-invalid',
    'a blank designation',
    ({ owner }) => owner.setControlMode({ controlMode: 'SHARED', designatedControllerMemberId: '' }),
  ],
  ['dual-target-unknown', 'a stranger', ({ owner }) => owner.revokeMember({ memberId: 'nobody' })],
  [
    'dual-target-unknown',
    'a member for a device',
    ({ owner, dana }) => owner.forceTransfer({ targetDeviceId: dana.member.id }),
  ],
  ['dual-nothing-to-release', 'a free lease', ({ owner }) => owner.forceRelease()],
  ['dual-owner-cannot-leave', 'the owner', ({ owner }) => owner.leaveWorkspace()],
  ['PERMISSION_DENIED', 'a release by a member', ({ dual }) => dual.forceRelease()],
  ['PERMISSION_DENIED', 'a transfer by a member', ({ dual, dana }) => dual.forceTransfer({ targetDeviceId: dana.id })],
  ['PERMISSION_DENIED', 'an end by a member', ({ dual }) => dual.disableSharedAccess()],
  [
    'dual-target-already-holds-control',
    'the holder',
    ({ plane, owner, dana }) => owner.forceTransfer({ targetDeviceId: plane.controller.grant(dana).device.id }),
  ],
  [
    'dual-target-not-eligible',
    'one who has gone',
    ({ owner, dana }) => {
      // Revoked only after the scene is open. The plane still knows the device, hence 'not
      // eligible' and not 'unknown' as for a stranger's id.
      dana.member.isRevoked = true;
      return owner.forceTransfer({ targetDeviceId: dana.id });
    },
  ],
])('%s for %s, without a dialog or a change', async (code, _, ask) => {
  const scene = await open();
  // Compares the whole answer: a `serverReason` or `details` with a value would fail the row.
  expect(await ask(scene)).toEqual({ ok: false, code });
  expect([scene.writes(), scene.owner.host.confirm.mock.calls, scene.dual.host.confirm.mock.calls]).toEqual([
    [],
    [],
    [],
  ]);
});

test('no dangerous step is taken without a yes', async () => {
  const { plane, dana, owner, dual, writes } = await open();
  // Dana has to hold the lease, or the forced release would end early with
  // 'dual-nothing-to-release'. It also makes the owner's device a valid target for the transfer.
  plane.controller.grant(dana);
  // With a bot that still runs, a leave that went ahead without the yes would show up as a call of
  // `stopBot`.
  dual.host.isBotStopped.mockReturnValue(false);
  for (const { host } of [owner, dual]) host.confirm.mockResolvedValue(false);
  const answers = await Promise.all([
    owner.revokeMember({ memberId: dana.member.id }),
    owner.forceRelease(),
    owner.forceTransfer({ targetDeviceId: plane.owner.id }),
    owner.disableSharedAccess(),
    dual.leaveWorkspace(),
  ]);
  // One expected refusal for each answer, so all five operations have to report the cancellation
  // alike.
  expect(answers).toEqual(answers.map(() => ({ ok: false, code: 'dual-cancelled' })));
  expect([writes(), dual.host.stopBot.mock.calls]).toEqual([[], []]);
});

test('the overview adopts a lease that was given to this device, and never shows its id', async () => {
  const { plane, dana, dual } = await open();
  // Granted on the plane's side, so the device learns of it only when it asks for the overview.
  const lease = plane.controller.grant(dana);
  const overview = await dual.getOverview();
  expect(overview).toMatchObject({
    controller: { isSelf: true },
    executor: { holding: true },
    identity: { role: 'DUAL' },
  });
  // Searches the whole serialized answer, so the id would be found in a nested field too.
  expect(JSON.stringify(overview)).not.toContain(lease.id);
  expect(await dual.releaseControl()).toMatchObject({ released: true, executor: { holding: false } });
  // The stop is requested even though `isBotStopped` answers true.
  expect(dual.host.stopBot).toHaveBeenCalledOnce();
});

test('a device that plays gives control back only by stopping', async () => {
  const { plane, dana, dual, writes } = await open();
  plane.controller.grant(dana);
  // Adopts the lease first; without this the device would hold nothing that it could give back.
  await dual.getOverview();
  dual.host.isBotStopped.mockReturnValue(false);
  // `stopBot` is a mock that ends nothing, so the lease is still held and `released` is absent. In
  // the list below, 1 is the single stop and false means that no release was sent beside it.
  expect(await dual.releaseControl()).toEqual({ ok: true, executor: expect.objectContaining({ holding: true }) });
  expect([dual.host.stopBot.mock.calls.length, writes().includes('releaseController')]).toEqual([1, false]);
});

test("the owner's rights reach the control plane and its audit", async () => {
  const { plane, dana, owner, dual } = await open();
  const memberId = dana.member.id;
  // The reason 'forbidden' shows that the control plane itself refused, unlike a refusal made on
  // the device.
  expect(await dual.getAuditPage({})).toMatchObject({ code: 'PERMISSION_DENIED', serverReason: 'forbidden' });
  await owner.setSettingsPermission({ memberId, canEditSettings: true });
  await owner.setSettingsPolicy({ allowAllDualsToEditSettings: true });
  await owner.setControlMode({ controlMode: 'DUAL_ONLY', designatedControllerMemberId: memberId });
  // A forced release needs a holder, so Dana gets the lease just before it.
  plane.controller.grant(dana);
  await owner.forceRelease();
  await owner.setExecutorEligibility({ memberId, canBecomeExecutor: false });
  expect(await owner.revokeMember({ memberId })).toEqual({ ok: true });

  expect(dana.member).toMatchObject({ canEditSettings: true, canBecomeExecutor: false, isRevoked: true });
  // The designation outlives the revocation, while the lease is gone.
  expect([plane.workspace.designatedControllerMemberId, plane.controller.live()]).toEqual([memberId, null]);
  // Null is a valid cursor here, whereas the text '3' is refused as invalid input.
  expect(await owner.getAuditPage({ cursor: null })).toMatchObject({ events: { length: 8 }, nextCursor: null });
});

test.each<[why: string, meanwhile: (scene: Scene) => unknown, answer: object]>([
  [
    'the lease became free',
    ({ plane }) => plane.controller.release(),
    { ok: true, completedSteps: ['control-mode', 'eligibility', 'transfer'] },
  ],
  [
    'a device that was not shown took it',
    ({ plane }) => plane.controller.grant(plane.addDevice(plane.owner.member, 'Laptop')),
    { code: 'CONTROL_STATE_CHANGED', failedStep: 'transfer', completedSteps: ['control-mode', 'eligibility'] },
  ],
  [
    'a step fails',
    ({ plane }) => plane.fault('down', { method: 'setMemberControlEligibility' }),
    { code: 'NETWORK_ERROR', failedStep: 'eligibility', completedSteps: ['control-mode'] },
  ],
])('a transfer that needs preparation, when %s', async (_, meanwhile, answer) => {
  const scene = await open('OWNER_ONLY');
  const { plane, dana, owner } = scene;
  // Together with 'OWNER_ONLY' this calls for both preparations: the mode has to change and Dana
  // has to become eligible before the transfer itself.
  dana.member.canBecomeExecutor = false;
  plane.controller.grant(plane.owner);
  // The world changes while the dialog is open, after its contents were gathered and before the
  // first step is taken.
  owner.host.confirm.mockImplementation(async () => {
    meanwhile(scene);
    return true;
  });
  const outcome = await owner.forceTransfer({ targetDeviceId: dana.id });
  expect(outcome).toMatchObject(answer);
  // Checks both directions: Dana holds control after a success and does not after a failure, even
  // where earlier steps stay done.
  expect(plane.controller.live()?.device === dana).toBe(outcome.ok);
});

// Each row breaks one stage of the leave: stopping the bot, releasing the lease, then ending the
// membership.
test.each<[code: string, cause: (scene: Scene) => unknown]>([
  ['dual-stop-failed', ({ dual }) => dual.host.isBotStopped.mockReturnValue(false)],
  ['dual-release-unconfirmed', ({ plane }) => plane.fault('down', { method: 'releaseController' })],
  ['NETWORK_ERROR', ({ plane }) => plane.fault('down', { method: 'leaveWorkspaceMembership' })],
])('a leave that ends as %s keeps the membership and the credential', async (code, cause) => {
  const scene = await open();
  const { plane, dana, dual } = scene;
  plane.controller.grant(dana);
  cause(scene);
  expect(await dual.leaveWorkspace()).toMatchObject({ ok: false, code });
  // Whichever stage fails, the device can still sign in as a member and try again.
  expect([dana.member.isRevoked, dual.deviceAuth.hasCredentialFile()]).toEqual([false, true]);
  expect(dual.host.onWorkspaceSwitched).not.toHaveBeenCalled();
});

test('an owner who ends shared access waits for the member who was playing', async () => {
  const { plane, dana, owner } = await open();
  plane.controller.grant(dana);
  // Dana is the one member to be revoked, hence the count of 1. She held the lease, so the owner
  // is told of a displaced executor and has 120,000 ms to wait.
  expect(await owner.disableSharedAccess()).toMatchObject({
    ok: true,
    changed: true,
    sharedAccess: 'DISABLED',
    revokedMemberCount: 1,
    displacedExecutor: true,
    executor: { handoverRemainingMs: 120_000 },
  });
  expect(owner.host.onWorkspaceSwitched).toHaveBeenCalledOnce();
});
