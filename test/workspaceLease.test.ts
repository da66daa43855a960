/*
 * Checks which device may play when an account is shared, by way of a lease that the control plane
 * gives out. Bots are loaded against a simulated service that can fail or run on a wrong clock,
 * and the world's ledger of presses shows when a device really acted. A device without proof of
 * its lease does not press. The exceptions tested are a device in no workspace and, while the
 * service is down, an owner who shares nothing. The last test runs the built program as a process
 * of its own and judges it by what it prints.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { cpSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { REPOSITORY_ROOT_DIR, readAppManifest } from '../src/modules/storage/appManifest.ts';
import { startControlPlane } from '../world/controlPlane/controlPlane.ts';
import { LEASE_FAULTS } from '../world/controlPlane/faults.ts';
import { createDataFolder } from './rig/folder.ts';
import { type Bot, HOUR, MINUTE, SECOND, seldomScans, startBot } from './rig/rig.ts';
import { filesOfMember, openWorkspace } from './rig/workspace.ts';

const NOT_HELD = 'gameplay-blocked-executor-not-held';
const QUICK = { pagePace: 20 };
const tune = seldomScans;

/**
 * A refused start is an answer, not an exception, so the state and the last error can be read from
 * the result.
 */
const tryStart = async (bot: Bot) => (await bot.until(bot.commands.startBot())).bot;
const untilStopped = (bot: Bot) => bot.until(() => bot.status().bot.state === 'stopped');
const failedRuns = async (bot: Bot) => (await bot.activity('runFailed')).length;

test('without a workspace nobody is asked, and nothing is waited for', async () => {
  const asked: unknown[] = [];
  await using bot = await startBot({
    ...QUICK,
    tune,
    // The promise never settles, so a start that waited for an answer would not get to running.
    fetch: (request) => new Promise(() => asked.push(request)),
  });
  await bot.pass(5 * MINUTE);
  expect([bot.status().bot.state, asked]).toEqual(['running', []]);
  expect(bot.backEnd.executorAuthority.getPublicState()).toMatchObject({ phase: 'NOT_REQUIRED', hasAuthority: true });
});

test('after a forced transfer the old device presses only before the fence, and the new one only after it', async () => {
  using shared = await openWorkspace({ controlMode: 'SHARED' }, QUICK);
  const { plane } = shared;
  const dana = plane.addDual('Dana');
  // The service's clock is an hour behind that of the devices, so the fence has to hold without
  // the two agreeing on the time.
  plane.clock.skew(-HOUR);
  await using owner = await shared.load(plane.owner, { tune });
  await using dual = await shared.load(dana, { tune, isNewcomer: true });
  const pressTimes = () => owner.world.ledger.of('press').map(({ at }) => at);

  await owner.start();
  await owner.atRest();
  expect(await tryStart(dual)).toMatchObject({ state: 'error', lastError: `${NOT_HELD}:CONTROL_HELD_ELSEWHERE` });

  const transfer = { expectedRevision: plane.controller.revision(), confirm: true, targetDeviceId: dana.id };
  await plane.ask(plane.owner, 'POST /workspace/controller/force-transfer', transfer);
  const transferredAt = owner.now();
  const fenceAt = Number(plane.controller.fenceAt());
  // This start is not awaited, because it cannot finish before the fence. The owner's device has
  // to be seen stopping in the meantime, and Dana's is still 'starting' then.
  const started = dual.commands.startBot();
  // The owner's device has not heard of it yet.
  await owner.run('villageOverview.refresh');
  await untilStopped(owner);
  const ofOwner = pressTimes();
  expect(owner.status().bot).toEqual({ state: 'stopped', lastError: `${NOT_HELD}:CONTROL_LOST` });
  // Losing control to a transfer does not count as a failed run, unlike the lapsed lease in a
  // later test.
  expect(await failedRuns(owner)).toBe(0);
  expect(dual.status().bot.state).toBe('starting');

  // Dana has to choose her world first, and keeps control meanwhile.
  await dual.until(started);
  const [world] = (await dual.commands.getSessionSetupState()).worlds;
  await dual.commands.selectGameWorld(String(world?.wuid));
  expect((await dual.commands.continueSessionEstablishment()).bot.state).toBe('running');

  // Both devices press in the same world, so one ledger holds the presses of both. The owner's had
  // ended when they were copied: if there were 12, Dana's begin at index 12.
  const ofDual = pressTimes().slice(ofOwner.length);
  // The order has to be transfer, the owner's last press, fence, Dana's first press. The first
  // comparison shows that the owner did press after the transfer, since otherwise the fence would
  // have had nothing to hold back.
  expect(ofOwner.at(-1)).toBeGreaterThan(transferredAt);
  expect(ofOwner.at(-1)).toBeLessThan(fenceAt);
  expect(ofDual[0]).toBeGreaterThan(fenceAt);
  expect(dual.files.read('config/selectedWorld.json')).toMatchObject({ workspaceId: plane.workspace.id });

  await dual.commands.stopBot();
  // Stopping gives the lease back, so nobody is left in control.
  expect(plane.controller.live()).toBeNull();
});

test('a lease that is not proven gives no press, and neither a redirect nor a log gets the credential', async () => {
  using shared = await openWorkspace({ controlMode: 'SHARED' }, QUICK);
  const { plane } = shared;
  await using bot = await shared.load(plane.owner);

  for (const fault of [...LEASE_FAULTS, 'redirect'] as const) {
    // The last fault is cleared first, so that each one is tested by itself.
    plane.mend();
    plane.fault(fault);
    // A redirect counts as a network error because it is not followed, and the check on
    // '/elsewhere' below confirms that nothing arrived there.
    const code = fault === 'redirect' ? 'NETWORK_ERROR' : 'LEASE_SIGNATURE_INVALID';
    expect(await tryStart(bot), fault).toMatchObject({ state: 'error', lastError: `${NOT_HELD}:${code}` });
  }
  // The refusal comes before the game is touched: there is no request, let alone a press.
  expect([bot.world.ledger.of('request'), bot.world.ledger.of('press')]).toEqual([[], []]);
  expect(plane.calls('/elsewhere')).toEqual([]);
  const told = [bot.log, await bot.commands.getLogHistory(), await bot.activity(), bot.status()];
  expect(JSON.stringify(told)).not.toContain(plane.owner.credential);
});

test('with the service down and its clock an hour ahead, only an owner who shares nothing plays on', async () => {
  using shared = await openWorkspace({}, QUICK);
  const { plane } = shared;
  plane.clock.skew(HOUR);
  await using owner = await shared.load(plane.owner, { tune });
  await using dual = await shared.load(plane.addDual('Dana'));

  await owner.start();
  plane.fault('down');
  const renewedAt = Number(plane.controller.live()?.heartbeatAt);
  await untilStopped(owner);
  // The owner does not stop at the first missed answer. More than 100 seconds lie between the last
  // renewal and the stop.
  expect(owner.now() - renewedAt).toBeGreaterThan(100 * SECOND);
  const lapsed = `${NOT_HELD}:executor-lease-lapsed`;
  expect(owner.status().bot).toEqual({ state: 'stopped', lastError: lapsed, reason: lapsed });
  // A lease that lapsed during play counts as a failed run. The count is 1 here and 2 after the
  // second outage.
  expect(await failedRuns(owner)).toBe(1);
  const unreachable = `${NOT_HELD}:NETWORK_ERROR`;
  expect(await tryStart(dual)).toMatchObject({ state: 'error', lastError: unreachable, reason: unreachable });

  // The service is still down, yet this start succeeds and lasts, because the owner's workspace is
  // not shared so far.
  await owner.start();
  await owner.pass(5 * MINUTE);
  expect(owner.status().bot.state).toBe('running');

  plane.workspace.controlMode = 'SHARED';
  plane.mend();
  // The owner's device has to reach the service and hold a lease again before the next outage.
  // From then on it is bound by the shared mode and stops.
  await owner.until(() => owner.backEnd.executorAuthority.holdsLease(), { withinMs: MINUTE });
  plane.fault('down');
  await untilStopped(owner);
  expect(await failedRuns(owner)).toBe(2);
  // That the workspace is shared has to survive the restart. The service is down as it was for the
  // start that succeeded above, but now the start is refused.
  await owner.restart({ stopped: true });
  expect(await tryStart(owner)).toMatchObject({ state: 'error', lastError: unreachable });
});

test('a router that reconnects at night ends no play, with the window open', async () => {
  using shared = await openWorkspace({ controlMode: 'SHARED' }, QUICK);
  const { plane } = shared;
  await using owner = await shared.load(plane.owner, { tune, startsAgain: true });
  await owner.start();
  plane.fault('down');
  await untilStopped(owner);
  plane.mend();
  // Nobody calls start a second time: the bot has to come back by itself within five minutes and
  // hold the lease again.
  await owner.until(() => owner.status().bot.state === 'running', { withinMs: 5 * MINUTE });
  expect(owner.backEnd.executorAuthority.holdsLease()).toBe(true);
});

test('a device does not enter another world than that of its workspace', async () => {
  // The workspace names another host than the bot's world. It is given in capitals and comes back
  // in small letters below, so the case of the letters is not what causes the mismatch.
  using shared = await openWorkspace({ name: 'Gauls', worldHost: 'TS2.practice.travian.com' }, QUICK);
  await using bot = await shared.load(shared.plane.owner);

  expect((await tryStart(bot)).state).toBe('auth-failed');
  expect((await bot.commands.getSessionSetupState()).worldContext?.reason).toBe('selected-world-host-mismatch');
  expect(await bot.commands.getWorkspaceContext()).toMatchObject({
    workspaceName: 'Gauls',
    worldHost: 'ts2.practice.travian.com',
  });
});

test("the back end as a program of its own asks for control, and doesn't play a member's account without it", async () => {
  using plane = await startControlPlane({ controlMode: 'SHARED' });
  const files = createDataFolder('ts1.practice.travian.com');
  const { scratch: cwd } = files;
  for (const [name, content] of Object.entries(filesOfMember(plane, plane.addDual('Dana')))) files.write(name, content);
  // The program runs from a copy in the scratch folder, so dist has to be built beforehand, and
  // what is tested is that build and not the sources.
  cpSync(join(REPOSITORY_ROOT_DIR, 'dist'), join(cwd, 'dist'), { recursive: true });
  // The entries of the plane come last and win over those of the app, so the copy turns to the
  // local service.
  writeFileSync(join(cwd, 'package.json'), JSON.stringify({ ...readAppManifest(), ...plane.manifest }));
  // This replaces the whole environment of the process, so nothing set on the machine reaches the
  // program.
  const env = {
    TRAVIAN_USERNAME: 'nobody',
    TRAVIAN_PASSWORD: 'nothing',
    TRAVIAN_APP_DATA_DIR: files.path(),
    // No browser at all: whatever goes wrong, the real game is not reached.
    TALOVEN_BROWSER: process.execPath,
    QUELMAR_CONTROL_PORT: '0',
  };
  const program = spawn(process.execPath, ['dist/index.js'], { cwd, env });
  // The exit is listened for from the start. If the program had already ended when the clean-up
  // began to listen, the wait there would never finish.
  const ended = once(program, 'exit');
  onTestFinished(async () => {
    program.kill('SIGKILL');
    // The folder is removed after the exit, since a program that still runs could go on writing to
    // it.
    await ended;
    files.remove();
  });

  let said = '';
  // Both streams are gathered into one text, because the message may come on either of them.
  for (const stream of [program.stdout, program.stderr]) stream.on('data', (text) => (said += text));
  await expect.poll(() => said).toContain(`${NOT_HELD}:executor-awaiting-owner-assignment`);
});
