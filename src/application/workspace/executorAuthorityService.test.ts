/*
 * Runs the executor authority service against a simulated control plane, with time moved on by the
 * tests. Each test opens a plane, joins one or more devices through run, breaks or changes
 * something on the plane, lets time pass and then compares the recorded stops and the public
 * state. Stops are pairs of seconds since the opening and a code, so the expected numbers follow
 * from the 30 s heartbeat, the 10 s request timeout, the 120 s lease and its 15 s margin.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import type { ControlPlane } from '../../../world/controlPlane/controlPlane.ts';
import { LEASE_FAULTS } from '../../../world/controlPlane/faults.ts';
import type { ControlMode, Device } from '../../../world/controlPlane/model.ts';
import { openPlaneInTime } from '../../modules/workspace/planeInTime.fixture.ts';
import { createExecutorAuthorityService } from './executorAuthorityService.ts';

const HOUR = 3_600_000;

// Vitest runs the function returned here after each test, which gives the console back.
beforeEach(() => {
  for (const level of ['log', 'warn'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  return () => vi.restoreAllMocks();
});

async function open(controlMode: ControlMode, skewMs = 0) {
  const { plane, join: joinAs, pass } = await openPlaneInTime({ controlMode });
  const begunAt = Date.now();
  // Counted on this machine's clock, so a skewed plane does not shift the expected seconds.
  const seconds = (at = Date.now()) => (at - begunAt) / 1_000;
  const dana = plane.addDual('Dana');
  plane.clock.skew(skewMs);

  function run(device: Device) {
    const { deviceAuth, folder } = joinAs(device);
    const stops: [second: number, code: string][] = [];
    const unintended: string[] = [];
    let isPlaying = false;
    const executor = createExecutorAuthorityService({
      deviceAuth,
      isGameplayRunning: () => isPlaying,
      async onAuthorityLost({ code, isIntended }) {
        stops.push([seconds(), code]);
        if (!isIntended) unintended.push(code);
        // Cleared before the release is awaited, so that the service already sees an idle device
        // while it gives the lease up.
        isPlaying = false;
        await executor.release();
      },
    });
    executor.start();
    return {
      ...executor,
      folder,
      stops,
      unintended,
      mayPlay: () => executor.getPublicState().hasAuthority,
      async play(shouldAbort = () => false) {
        // Set before the gate is passed, so the service takes the device for a playing one during
        // the whole start. A loss in the meantime sets it back to false, and the &&= below keeps a
        // late success from reviving it.
        isPlaying = true;
        const { ok, code } = await executor.prepareGameplayStart({ shouldAbort });
        isPlaying &&= ok;
        return code;
      },
    };
  }
  return { plane, pass, dana, run, seconds };
}

test.each([
  ['owner', 'OWNER_ONLY', 'free', 'executor-ready'],
  ['owner', 'SHARED', 'free', 'executor-ready'],
  ['owner', 'DUAL_ONLY', 'free', 'CONTROL_NOT_ELIGIBLE'],
  ['owner', 'SHARED', 'dana', 'CONTROL_HELD_ELSEWHERE'],
  ['owner', 'OWNER_ONLY', 'down', 'executor-not-required'],
  ['owner', 'OWNER_ONLY', 'down at the claim', 'executor-not-required'],
  ['owner', 'OWNER_ONLY', 'suspended', 'ACCESS_SUSPENDED'],
  ['owner', 'SHARED', 'down', 'NETWORK_ERROR'],
  ['owner', 'SHARED', 'down at the claim', 'NETWORK_ERROR'],
  ['dana', 'SHARED', 'free', 'executor-awaiting-owner-assignment'],
  ['dana', 'SHARED', 'dana', 'executor-ready'],
  ['dana', 'OWNER_ONLY', 'free', 'CONTROL_NOT_ELIGIBLE'],
  ['dana', 'OWNER_ONLY', 'down', 'NETWORK_ERROR'],
] as const)('%s starts under %s, control being %s: %s', async (who, mode, control, code) => {
  const { plane, dana, run } = await open(mode);
  if (control === 'dana') plane.controller.grant(dana);
  // Plain 'down' fails the first read already; 'down at the claim' lets the read through and fails
  // the acquire alone. An owner who shares nothing may start in both cases, and one who shares in
  // neither.
  if (control.startsWith('down')) plane.fault('down', control === 'down' ? {} : { method: 'acquireController' });
  plane.workspace.isSuspended = control === 'suspended';
  const device = run(who === 'owner' ? plane.owner : dana);
  expect(await device.play()).toBe(code);
  expect(device.mayPlay()).toBe(['executor-ready', 'executor-not-required'].includes(code));
  // A dual waits to be assigned a lease and does not ask for one, whatever the row.
  expect(plane.calls('acquireController', dana)).toEqual([]);
});

// An unreadable identity stands for a member whose role is unknown. Coordination is then required,
// so an unreachable plane refuses the start instead of letting the owner play without a lease.
test.each(['', '{', '{"kind":"other"}'])('an identity file that holds %j is no leave to play alone', async (text) => {
  const { plane, run } = await open('OWNER_ONLY');
  const owner = run(plane.owner);
  writeFileSync(join(owner.folder, 'workspace-identity.json'), text);
  plane.fault('down');
  expect([await owner.play(), owner.mayPlay()]).toEqual(['NETWORK_ERROR', false]);
});

test('an owner remembers that he shares, for the day that the control plane is down', async () => {
  const { plane, run } = await open('OWNER_ONLY');
  const owner = run(plane.owner);
  plane.workspace.controlMode = 'SHARED';
  // This read is what teaches the device about SHARED. With the plane down afterwards, no answer
  // can tell it so again, and the refusal has to come from what was kept.
  await owner.refresh();
  owner.invalidateIdentity();
  plane.fault('down');
  expect(await owner.play()).toBe('NETWORK_ERROR');
});

test.each(LEASE_FAULTS)('%s: the lease is handed back at a start, and ends the game at a heartbeat', async (fault) => {
  const { plane, run, pass } = await open('OWNER_ONLY');
  const owner = run(plane.owner);
  plane.fault(fault);
  // No live lease on the plane shows that the one without valid proof was given back, not merely
  // ignored on this side.
  expect([await owner.play(), owner.mayPlay(), plane.controller.live()]).toEqual([
    'LEASE_SIGNATURE_INVALID',
    false,
    null,
  ]);
  plane.mend();
  await owner.play();
  plane.fault(fault);
  // One second past the first heartbeat, which is due at 40 - 10 = 30 s.
  await pass(31_000);
  expect([owner.stops, plane.controller.live()]).toEqual([[[30, 'LEASE_SIGNATURE_INVALID']], null]);
});

// A strict lease ends with its first failed heartbeat: at 30 s if the plane is down, at 30 + 10 =
// 40 s if the request has to time out. A tracking lease outlives failed heartbeats until 120 - 15
// = 105 s. An hour of skew either way changes none of this, because the expiry is kept by this
// machine's clock.
test.each(
  [-HOUR, HOUR].flatMap((skewMs) => [
    ['SHARED', 'down', skewMs, [30, 'NETWORK_ERROR']] as const,
    ['SHARED', 'slow', skewMs, [40, 'NETWORK_ERROR']] as const,
    ['OWNER_ONLY', 'down', skewMs, [105, 'executor-lease-lapsed']] as const,
  ]),
)('under %s, with the plane %s and %i ms ahead, the holder stops at %j', async (mode, fault, skewMs, stop) => {
  const { plane, run, pass } = await open(mode, skewMs);
  const owner = run(plane.owner);
  await owner.play();
  plane.fault(fault);
  // Stops one millisecond short, to prove that the device may play right up to the expected
  // second.
  await pass(stop[0] * 1_000 - 1);
  expect(owner.mayPlay()).toBe(true);
  await pass(20_000);
  plane.mend();
  await pass(300_000);
  expect([owner.stops, owner.mayPlay(), owner.holdsLease()]).toEqual([[stop], false, false]);
  // The lapsed lease keeps LOST in sight, since settleIdlePhase writes nothing while lapsed is
  // set. After a failed heartbeat the idle phase is free to follow the next read.
  expect(owner.getPublicState().phase).toBe(mode === 'SHARED' ? 'AVAILABLE' : 'LOST');
  expect(await owner.play()).toBe('executor-ready');
});

test.each([-HOUR, 0, HOUR])(
  'after a transfer the two never play at once, the plane being %i ms ahead',
  async (skewMs) => {
    const { plane, dana, run, pass, seconds } = await open('SHARED', skewMs);
    const owner = run(plane.owner);
    const dual = run(dana);
    await owner.play();
    await pass(10_000);
    plane.controller.grant(dana);
    // By second 25 the dual has adopted its lease in the background, without having been started,
    // and is held back by the fence.
    await pass(15_000);
    expect(dual.getPublicState()).toMatchObject({ phase: 'HANDOVER_WAIT', holding: true, hasAuthority: false });

    const started = dual.play().then((code) => [code, seconds()]);
    const abandoned = dual.play(() => true);
    await pass(100_000);
    expect(owner.stops).toEqual([[30, 'CONTROL_LOST']]);
    // The owner's lease dates from second 0 and was displaced at 10, before any heartbeat, so it
    // runs out at 120 and the dual starts then. The owner has stopped at his heartbeat at 30,
    // which leaves 90 s between the two. The abandoned start ends at its first look at
    // shouldAbort.
    expect([await started, await abandoned]).toEqual([['executor-ready', 120], 'executor-start-aborted']);
  },
);

test('a lease that is taken away during the fence ends the start', async () => {
  const { plane, dana, run, pass } = await open('SHARED');
  plane.controller.grant(plane.owner);
  plane.controller.grant(dana);
  const started = run(dana).play();
  await pass(1_000);
  // The dual is still behind the fence, holding a lease that the plane now withdraws. Once the
  // device learns of it, the wait loop finds no lease and refuses with the code on show instead of
  // waiting the fence out.
  plane.controller.displace();
  await pass(31_000);
  expect(await started).toBe('executor-awaiting-owner-assignment');
});

test('who gave a lease up does not take it back because the release was not heard', async () => {
  const { plane, dana, run, pass } = await open('SHARED');
  plane.controller.grant(dana);
  const dual = run(dana);
  await dual.play();
  plane.fault('down', { times: 1 });
  expect(await dual.release()).toEqual({ ok: false, released: true, code: 'NETWORK_ERROR' });
  // The plane still counts the lease as the dual's, as 60 s is well within its 120 s. Its id is
  // among the lost ones, so neither the background nor the new start takes it back.
  await pass(60_000);
  expect([await dual.play(), dual.holdsLease()]).toEqual(['executor-awaiting-owner-assignment', false]);
});

test('a claim that is answered after a release is handed back; two at once keep their one lease', async () => {
  const { plane, run, pass } = await open('SHARED');
  const owner = run(plane.owner);
  plane.fault('slow', { method: 'acquireController', ms: 2_000 });
  const late = owner.takeControl();
  await pass(1_000);
  await owner.release();
  await pass(1_000);
  // The claim was sent at 0, the release came at 1 s and the answer at 2 s. Keeping the lease
  // would leave an idle device in control, hence no live lease on the plane.
  expect([(await late).code, plane.controller.live()]).toEqual(['executor-claim-superseded', null]);

  const both = Promise.all([owner.takeControl(), owner.takeControl()]);
  // Each acquire still takes 2 s, so both calls finishing in this time shows that they do not
  // queue one after the other.
  await pass(2_000);
  expect((await both).map(({ ok }) => ok)).toEqual([true, true]);
  expect(plane.controller.live()?.device).toBe(plane.owner);
});

test.each([
  ['free', []],
  ['taken', [[35, 'CONTROL_HELD_ELSEWHERE']]],
  ['given to the duals', [[35, 'CONTROL_NOT_ELIGIBLE']]],
  ['suspended', [[35, 'ACCESS_SUSPENDED']]],
  ['granted without proof', [[35, 'LEASE_SIGNATURE_INVALID']]],
])('an owner who plays offline finds control %s when the plane is back', async (control, stops) => {
  const { plane, run, pass } = await open('OWNER_ONLY');
  const owner = run(plane.owner);
  plane.fault('down');
  await owner.play();
  await pass(10_000);
  plane.mend();
  // Another device of the same member counts as elsewhere too: control belongs to a device, not to
  // a person.
  if (control === 'taken') plane.controller.grant(plane.addDevice(plane.owner.member, 'Laptop'));
  if (control === 'given to the duals') plane.workspace.controlMode = 'DUAL_ONLY';
  if (control === 'granted without proof') plane.fault('wrongSignature', { method: 'acquireController' });
  plane.workspace.isSuspended = control === 'suspended';
  await pass(30_000);
  // The owner started without a lease at 0, and the plane is back at 10. If control is free he
  // gains a lease without interruption; otherwise the game ends at 35, with the reason that the
  // read or the claim gave.
  expect([owner.stops, owner.holdsLease()]).toEqual([stops, control === 'free']);
});

test('an owner who starts without a lease waits for the device that he displaced', async () => {
  const { plane, dana, run, pass, seconds } = await open('SHARED');
  plane.controller.grant(dana);
  plane.controller.displace();
  plane.workspace.controlMode = 'OWNER_ONLY';
  // With the claim failing, the owner may start as one who needs no lease. The fence from the
  // displaced dual still applies, so he is let through at 120 and not at once.
  plane.fault('down', { method: 'acquireController' });
  const started = run(plane.owner)
    .play()
    .then((code) => [code, seconds()]);
  await pass(130_000);
  expect(await started).toEqual(['executor-not-required', 120]);
});

test('a start that was stopped while it took control goes no further', async () => {
  const { plane, run } = await open('SHARED');
  // Nobody was displaced, so there is no fence and the wait loop is skipped; the check at the very
  // end of the gate catches the abort.
  expect(await run(plane.owner).play(() => true)).toBe('executor-start-aborted');
});

test('a look shows at once that another device has the lease; one that is older than the lease decides nothing', async () => {
  const { plane, run, pass } = await open('SHARED');
  const owner = run(plane.owner);
  plane.fault('slow', { method: 'getController', times: 1, ms: 2_000 });
  const late = owner.refresh();
  await pass(1_000);
  await owner.play();
  await pass(1_000);
  await late;
  // The slow read was asked at 0 and answered at 2 s, while the lease was taken at 1 s. Its news
  // that nobody holds control is older than the lease and must not end it.
  expect([owner.stops, owner.holdsLease()]).toEqual([[], true]);

  plane.controller.grant(plane.addDevice(plane.owner.member, 'Laptop'));
  await owner.refresh();
  expect(owner.stops).toEqual([[2, 'CONTROL_LOST']]);
});

test('a lease lasts from when it was asked for, and once it has lapsed the owner may start without the plane', async () => {
  const { plane, run, pass } = await open('OWNER_ONLY');
  const owner = run(plane.owner);
  plane.fault('slow', { method: 'acquireController', ms: 4_000 });
  const started = owner.play();
  await pass(4_000);
  expect(await started).toBe('executor-ready');
  plane.fault('down', { method: 'heartbeatController' });
  plane.fault('down', { method: 'getController' });
  // The lease was asked for at 0 and granted at 4 s. Counted from the request it lapses at 105;
  // counted from the answer it would be 109, later than the plane may allow.
  await pass(110_000);
  expect([owner.stops, owner.mayPlay()]).toEqual([[[105, 'executor-lease-lapsed']], false]);
  expect([await owner.play(), owner.mayPlay()]).toEqual(['executor-not-required', true]);
});

test('an answer about the lease of an earlier run does not touch that of the next', async () => {
  const { plane, run, pass } = await open('SHARED');
  const owner = run(plane.owner);
  await owner.play();
  plane.fault('slow', { method: 'heartbeatController', times: 1, ms: 2_000 });
  // The heartbeat sent at 30 is answered at 32, and in between, at 31, the first lease is released
  // and a second one taken.
  await pass(31_000);
  await owner.release();
  await owner.play();
  await pass(60_000);
  expect([owner.stops, owner.mayPlay()]).toEqual([[], true]);
});

test.each<[string, ControlMode, (plane: ControlPlane) => unknown, string[]]>([
  ['is down', 'SHARED', (plane) => plane.fault('down'), ['NETWORK_ERROR']],
  [
    'has forgotten the lease and gives no other',
    'OWNER_ONLY',
    (plane) => [plane.controller.release(), plane.fault('down', { method: 'acquireController' })],
    ['CONTROL_LOST'],
  ],
  ['has suspended the account', 'SHARED', ({ workspace }) => (workspace.isSuspended = true), ['ACCESS_SUSPENDED']],
  ['has another device play', 'SHARED', (plane) => plane.controller.grant(plane.addDual('Eve')), []],
])('where the plane %s under %s, the holder stops, intended or not', async (_, mode, befall, unintended) => {
  const { plane, run, pass } = await open(mode);
  const owner = run(plane.owner);
  await owner.play();
  befall(plane);
  await pass(31_000);
  expect([owner.stops.length, owner.unintended]).toEqual([1, unintended]);
});

test.each<[ControlMode, other: string | null, unintended: string[], playsOn: boolean]>([
  ['OWNER_ONLY', null, [], true],
  ['SHARED', null, ['executor-lease-lapsed'], false],
  ['SHARED', 'Eve', [], false],
])('a device that slept past its lease under %s may not play (now plays: %s)', async (mode, other, ...then) => {
  const { plane, run } = await open(mode);
  const owner = run(plane.owner);
  await owner.play();
  // Moving the system time fires no timers, much as a sleeping machine runs none. At exactly 105 s
  // authority is already gone, without a heartbeat or a read having noticed.
  vi.setSystemTime(Date.now() + 105_000);
  expect(owner.mayPlay()).toBe(false);
  vi.setSystemTime(Date.now() + HOUR);
  if (other) plane.controller.grant(plane.addDual(other));
  await owner.refresh();
  expect([owner.unintended, owner.mayPlay()]).toEqual(then);
});

test('an owner who plays alone takes a forgotten lease anew, and turns strict when he begins to share', async () => {
  const { plane, run, pass } = await open('OWNER_ONLY');
  const owner = run(plane.owner);
  await owner.play();
  plane.controller.release();
  plane.fault('slow', { method: 'acquireController', ms: 2_000 });
  await pass(31_000);
  // The heartbeat at 30 finds the lease forgotten and the new claim is under way until 32.
  // Authority is suspended meanwhile, but the game is not stopped.
  expect(owner.mayPlay()).toBe(false);
  await pass(1_000);
  expect([owner.stops, owner.mayPlay(), owner.getPublicState().holdMode]).toEqual([[], true, 'tracking']);
  plane.workspace.controlMode = 'SHARED';
  expect(await owner.refresh()).toMatchObject({ phase: 'ACTIVE', holdMode: 'strict' });
});

test('in the background a member backs off while it fails, and an idle owner who shares nothing never asks', async () => {
  const { plane, dana, run, pass, seconds } = await open('OWNER_ONLY');
  const dual = run(dana);
  run(plane.owner);
  plane.fault('down');
  await pass(180_000);
  dual.stop();
  await pass(180_000);
  // The gaps are 15, 30, 60 and 60 s: the delay doubles up to a minute. Nothing follows the stop
  // at 180, and the owner adds no request of his own to the ledger.
  expect(plane.ledger.map(({ at }) => seconds(at))).toEqual([5, 20, 50, 110, 170]);
});
