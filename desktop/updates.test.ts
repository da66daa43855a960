/*
 * Drives the update service from check through download to install, with real files, real
 * signatures and a feed that can be told to misbehave. The function arrange publishes a signed
 * release, starts the feed and builds the service on it; only starting programs and quitting are
 * mocked. Tests then spoil a setting, an answer of the feed or a staged file, and read the outcome
 * from result codes, the status and what is left on disk. The feed's list of requests shows how
 * far the service went: one for the manifest, a second for the artifact.
 */
import { generateKeyPairSync } from 'node:crypto';
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { resolveControlPlaneDeployment } from '../src/modules/controlPlane/deployment.ts';
import { computeFileSha512Base64 } from '../src/modules/updater/engines/artifactFile.ts';
import { createInstallerUpdateEngine } from '../src/modules/updater/engines/installerUpdateEngine.ts';
import { applyPortableUpdate } from '../src/modules/updater/engines/portableUpdateApplier.ts';
import { createPortableUpdateEngine } from '../src/modules/updater/engines/portableUpdateEngine.ts';
import { spawnDetached } from '../src/modules/updater/engines/spawnDetached.ts';
import type { SpawnDetached } from '../src/modules/updater/engines/updateEngine.ts';
import { createUpdateManifestFetcher } from '../src/modules/updater/manifestFetcher.ts';
import {
  resolveUpdateConfiguration,
  type UpdateDistribution,
} from '../src/modules/updater/plan/updateConfiguration.ts';
import { createUpdateScheduler } from '../src/modules/updater/updateScheduler.ts';
import { createUpdateService } from '../src/modules/updater/updateService.ts';
import { type FeedFault, startUpdateFeed } from '../world/updateFeed/updateFeed.ts';
import { publishRelease, stampManifest } from './releaseFile.ts';

/**
 * The version stands in the content so that a test can exchange it for "6.6.6": the length stays
 * the same, and only the hash gives the change away.
 */
const OLD = '#!/bin/sh\n# 0.1.0\n';
const NEW = '#!/bin/sh\n# 0.2.0\n';
/**
 * The target is fixed and handed to the configuration, so it doesn't depend on the machine that
 * runs the tests.
 */
const TARGET = { channel: 'dev', platform: 'win32', arch: 'x64' } as const;
const { privateKey, publicKey } = generateKeyPairSync('ed25519');

type Scene = Awaited<ReturnType<typeof arrange>>;

/**
 * The defaults describe an update that succeeds, so a test names only what it wants to be
 * different. A launcher of null stands for a portable program whose own path is unknown.
 */
async function arrange({
  distribution = 'portable' as UpdateDistribution,
  version = '0.2.0',
  signedBy = privateKey,
  limitMs = 60_000,
  launcher = 'C:\\a.exe' as string | null,
  fetchImpl = fetch,
  platform = 'win32',
  arch = 'x64',
} = {}) {
  const system = { ...TARGET, platform, arch };
  const folder = mkdtempSync(join(tmpdir(), 'updates-'));
  // The names are in the order of the variables on the left. The staging folder is only named
  // here, not created.
  const [target = '', released = '', stagingRoot = '', feedRoot = ''] = [
    'Taloven.exe',
    platform === 'darwin' ? 'new.zip' : 'new.exe',
    'updates',
    'feed',
  ].map((name) => join(folder, name));
  writeFileSync(target, OLD, { mode: 0o755 });
  writeFileSync(released, NEW);
  // The release may be signed with another key, while the service below trusts only the public
  // half of the usual pair.
  const published = await publishRelease(
    feedRoot,
    released,
    { ...system, distribution, version },
    { keyId: 'k', privateKey: signedBy },
  );
  const feed = await startUpdateFeed(feedRoot);
  vi.spyOn(console, 'log').mockReturnValue();
  // Registered with the test rather than called at its end, so it also runs when an expectation
  // fails. The feed is closed before its files are deleted.
  onTestFinished(() => {
    feed.close();
    rmSync(folder, { recursive: true });
    vi.restoreAllMocks();
  });

  const trustedUpdateKeys = [{ keyId: 'k', publicKeyPem: publicKey.export({ type: 'spki', format: 'pem' }) }];
  const update = { feedUrl: feed.url, trustedUpdateKeys, macCodeSigning: 'developer-id', distribution };
  const packageMetadata = { releaseChannel: 'dev', taloven: { update } };
  // Quitting does nothing here and would otherwise end the test run. The installation gets only 50
  // ms, because some tests wait for it to fail.
  const host = {
    fetchImpl,
    stagingRoot,
    quit: vi.fn(),
    spawnDetached: vi.fn<SpawnDetached>(async () => true),
    downloadTimeoutMs: limitMs,
    installTimeoutMs: 50,
  };
  const bot = { isPlaying: false };
  const service = createUpdateService({
    configuration: resolveUpdateConfiguration({
      ...system,
      packaged: true,
      packageMetadata,
      portableExecutablePath: launcher,
    }),
    currentVersion: '0.1.0',
    fetchManifest: createUpdateManifestFetcher({ fetchImpl, timeoutMs: limitMs }).fetchManifest,
    engine:
      distribution === 'portable'
        ? createPortableUpdateEngine({ ...host, targetExecutablePath: target })
        : createInstallerUpdateEngine(host),
    // Asked anew through a function, so a test can set isPlaying after the service has been built.
    isAutomationActive: () => bot.isPlaying,
  });
  // Before the first download there may be no staging folder, which counts as nothing staged.
  const stages = () => (existsSync(stagingRoot) ? readdirSync(stagingRoot) : []);
  return {
    service,
    feed,
    host,
    bot,
    folder,
    target,
    stages,
    manifest: join(published, 'update-manifest.json'),
    // The name of the stage is looked up at the call, so this is of use only after a download.
    staged: (name: string) => join(stagingRoot, stages()[0] ?? '', name),
    // Runs the replacement in this process, with no earlier process to wait for. What a test gives
    // comes last and so wins over the defaults, even over the stage and the mocks.
    apply: (given: object = {}) =>
      applyPortableUpdate({ ...host, stageId: stages()[0] ?? '', waitPid: null, ...given }),
    // Answers the result of the download only. Why a check found nothing has to be read from
    // lastCheckCode in its status.
    async download() {
      await service.checkForUpdates();
      return service.downloadUpdate();
    },
    // An installation can still fail after installUpdate has answered, so the status is watched
    // until it says so.
    async failure() {
      await vi.waitUntil(() => service.getStatus().phase === 'failed', { timeout: 5_000 });
      return service.getStatus().lastErrorCode;
    },
  };
}

test('a release keeps the control plane that its checkout names', () => {
  const trustedLeaseKeys = [{ keyId: 'plane', publicKeyPem: publicKey.export({ type: 'spki', format: 'pem' }) }];
  const packageMetadata = stampManifest(
    { name: 'taloven', taloven: { controlPlaneUrl: 'https://plane.example', trustedLeaseKeys } },
    { ...TARGET, distribution: 'portable', version: '0.2.0', buildId: 'b', feedUrl: '', trustedUpdateKeys: [] },
  );
  expect(packageMetadata).toMatchObject({ releaseChannel: 'dev', taloven: { update: { distribution: 'portable' } } });
  // The empty environment keeps settings of the machine out of it: the address and the keys can
  // only come from the stamped metadata.
  expect(resolveControlPlaneDeployment({ packaged: true, packageMetadata, env: {} })).toMatchObject({
    controlPlane: { ok: true, baseUrl: 'https://plane.example' },
    trust: { keys: trustedLeaseKeys },
  });
});

/**
 * Replaces the first occurrence only, and leaves the file as it was when the text isn't found.
 */
const edit = (path: string, from: string, to: string) =>
  writeFileSync(path, readFileSync(path, 'utf8').replace(from, to));
/**
 * Only a stalled answer has to run into the limit. The others keep the 60 seconds, so that a slow
 * machine doesn't turn them into timeouts.
 */
const limitFor = (fault: FeedFault) => (fault === 'stall' ? { limitMs: 1_500 } : {});

test.each<[FeedFault, string]>([
  ['missing', 'update-manifest-not-found'],
  ['broken', 'update-feed-http-error'],
  ['redirect', 'update-network-unavailable'],
  ['stall', 'update-network-unavailable'],
  ['oversize', 'update-manifest-too-large'],
  ['short', 'update-manifest-malformed'],
])('a manifest that is %s: %s', async (fault, code) => {
  const { service, feed } = await arrange(limitFor(fault));
  feed.faults.manifest = fault;
  expect(await service.checkForUpdates()).toMatchObject({
    ok: false,
    code,
    status: { phase: 'failed', lastErrorCode: code },
  });
  // After a failed check there is nothing to download, and the refusal costs no request: the feed
  // has still been asked just once.
  expect((await service.downloadUpdate()).code).toBe('update-not-available');
  expect(feed.asked).toHaveLength(1);
});

// The running version is 0.1.0, so 0.0.9 is a step back and 0.1.0 is no step at all. The edited
// manifest names a newer version, but its signature was made for 0.2.0.
test.each<{ code: string; setting?: Parameters<typeof arrange>[0]; spoil?: (scene: Scene) => unknown }>([
  { code: 'update-signature-invalid', setting: { signedBy: generateKeyPairSync('ed25519').privateKey } },
  { code: 'update-signature-invalid', spoil: ({ manifest }) => edit(manifest, '0.2.0', '0.3.0') },
  { code: 'update-downgrade-refused', setting: { version: '0.0.9' } },
  { code: 'update-up-to-date', setting: { version: '0.1.0' } },
  {
    code: 'update-manifest-target-mismatch',
    async spoil({ folder, manifest, target }) {
      const beta = { ...TARGET, channel: 'beta', distribution: 'portable', version: '0.2.0' } as const;
      // Signed with the trusted key, so the signature holds and the channel is what has to be
      // noticed.
      const other = await publishRelease(folder, target, beta, { keyId: 'k', privateKey });
      writeFileSync(manifest, readFileSync(join(other, 'update-manifest.json')));
    },
  },
])('nothing is fetched after $code', async ({ code, setting, spoil }) => {
  const scene = await arrange(setting);
  await spoil?.(scene);
  expect(await scene.download()).toMatchObject({ code: 'update-not-available', status: { lastCheckCode: code } });
  expect(scene.feed.asked).toHaveLength(1);
});

test.each<[FeedFault, UpdateDistribution, string]>([
  ['missing', 'portable', 'portable-update-download-failed'],
  ['redirect', 'portable', 'portable-update-download-failed'],
  ['stall', 'portable', 'portable-update-download-failed'],
  ['long', 'portable', 'portable-update-download-too-large'],
  ['short', 'portable', 'portable-update-artifact-integrity-failed'],
  ['altered', 'portable', 'portable-update-artifact-integrity-failed'],
  ['altered', 'installer', 'update-artifact-integrity-failed'],
])('an artifact that is %s leaves nothing of the %s', async (fault, distribution, code) => {
  const { service, feed, download, stages } = await arrange({ distribution, ...limitFor(fault) });
  feed.faults.artifact = fault;
  expect(await download()).toMatchObject({ ok: false, code });
  // The array is filled from left to right: the request count is read after the attempt to
  // install, which must add none to the manifest and the artifact.
  expect([stages(), (await service.installUpdate()).code, feed.asked.length]).toEqual([[], 'update-not-ready', 2]);
});

test('an answer from elsewhere is refused, also when the client has followed it there', async () => {
  // The redirect option comes after the caller's own and overrides it. The refusal therefore can't
  // rest on fetch stopping at the redirect; it has to come from the answer.
  const follow: typeof fetch = (address, options) => fetch(address, { ...options, redirect: 'follow' });
  const { service, feed, download } = await arrange({ fetchImpl: follow });
  feed.faults.artifact = 'redirect';
  expect((await download()).code).toBe('portable-update-download-redirect-refused');
  // The same service can check again after its download has failed.
  feed.faults.manifest = 'redirect';
  expect((await service.checkForUpdates()).code).toBe('update-feed-redirect-refused');
});

test('an update that this program could not install is found, but not offered for download', async () => {
  const { feed, download } = await arrange({ distribution: 'installer', platform: 'darwin', arch: 'arm64' });
  const code = 'update-engine-unavailable';
  // The check itself succeeds, so the phase is "available" rather than "failed", and the reason
  // stands beside it. Checking again stays possible.
  expect(await download()).toMatchObject({
    code,
    status: { phase: 'available', installUnsupportedCode: code, actions: { canCheck: true, canDownload: false } },
  });
  expect(feed.asked).toHaveLength(1);
});

// Here the download itself answers the reason, before it asks for the artifact: one request, for
// the manifest, and nothing staged.
test.each<{ code: string; setting?: Parameters<typeof arrange>[0]; spoil?: (scene: Scene) => unknown }>([
  { code: 'update-install-portable-executable-unresolved', setting: { launcher: null } },
  { code: 'portable-update-record-invalid', setting: { version: '0.2.0+7' } },
  { code: 'portable-update-replacement-not-writable', spoil: ({ target }) => rmSync(target) },
])('what could not be installed is not fetched: $code', async ({ code, setting, spoil }) => {
  const scene = await arrange(setting);
  spoil?.(scene);
  expect((await scene.download()).code).toBe(code);
  expect([scene.feed.asked.length, scene.stages()]).toEqual([1, []]);
});

describe.each(['portable', 'installer'] as const)('%s', (distribution) => {
  test('goes step by step, one at a time, and installs only beside a bot at rest', async () => {
    const { service, bot, host, failure } = await arrange({ distribution });
    const seen: string[] = [];
    service.subscribe(({ phase, progressPercent }) => seen.push(`${phase} ${progressPercent}`));
    // Both calls begin before either is awaited, so the second meets the first at work. It is
    // refused rather than queued or joined to the first.
    const [, secondCheck] = await Promise.all([service.checkForUpdates(), service.checkForUpdates()]);
    const [, secondDownload] = await Promise.all([service.downloadUpdate(), service.downloadUpdate()]);
    expect([secondCheck.code, secondDownload.code]).toEqual(['update-check-in-progress', 'update-busy']);
    // The refused calls leave no trace in this list: a second check or download would have
    // repeated its phases.
    expect(seen).toEqual(['checking null', 'available null', 'downloading 0', 'downloading 100', 'ready 100']);

    // Being blocked doesn't use up the download. The phase stays "ready", and the same staged file
    // is installed once the bot rests.
    bot.isPlaying = true;
    const status = { phase: 'ready', installBlockedByAutomation: true, actions: { canInstall: false } };
    expect(await service.installUpdate()).toMatchObject({ code: 'update-install-blocked-automation-active', status });
    bot.isPlaying = false;
    expect((await service.installUpdate()).code).toBe('update-install-started');
    // This program doesn't quit.
    expect(await failure()).toMatch(/(replacement|install)-failed/);
    // Two attempts to install, but one start and one quit: the blocked attempt did neither.
    expect([host.spawnDetached.mock.calls.length, host.quit.mock.calls.length]).toEqual([1, 1]);
  });

  test('a file swapped after the download is not started', async () => {
    const { service, host, download, staged, failure } = await arrange({ distribution });
    await download();
    // Both versions have five characters, so the size still fits and the file has to be hashed
    // again before it is started.
    edit(staged('new.exe'), '0.2.0', '6.6.6');
    await service.installUpdate();
    expect(await failure()).toContain('artifact-integrity-failed');
    expect(host.spawnDetached).not.toHaveBeenCalled();
  });

  test('the program stays when nothing could be started', async () => {
    const { service, host, download, failure } = await arrange({ distribution });
    // A start that failed is reported as false, not thrown. Quitting regardless would leave the
    // owner with no program running at all.
    host.spawnDetached.mockResolvedValue(false);
    await download();
    await service.installUpdate();
    expect(await failure()).toMatch(/(spawn|install)-failed/);
    expect(host.quit).not.toHaveBeenCalled();
  });
});

test.each<{ what: string; code: string; tamper: (staged: Scene['staged']) => Promise<void> }>([
  {
    what: 'a record that was aimed at another file',
    code: 'record-invalid',
    tamper: async (staged) => edit(staged('staged-update.json'), 'Taloven.exe', 'Other.exe'),
  },
  {
    what: 'a file that was exchanged together with its record',
    code: 'artifact-integrity-failed',
    async tamper(staged) {
      // The old hash is needed as the text to look for, so it is computed before the file changes.
      // Afterwards file and record agree with one another, and only what was learned from the
      // signed manifest can contradict them.
      const signed = await computeFileSha512Base64(staged('new.exe'));
      edit(staged('new.exe'), '0.2.0', '6.6.6');
      edit(staged('staged-update.json'), signed, await computeFileSha512Base64(staged('new.exe')));
    },
  },
])('$what refuses the install', async ({ code, tamper }) => {
  const { service, download, staged } = await arrange();
  await download();
  await tamper(staged);
  // These are refused in the answer itself and the phase stays "ready", unlike the swapped file
  // above, whose failure shows in the status later.
  expect(await service.installUpdate()).toMatchObject({ code: `portable-update-${code}`, status: { phase: 'ready' } });
});

// "holds" is what the program's file must contain in the end. When the new program can't be
// started, the old one is put back. Waiting for process.pid must time out, as that is the test's
// own process. A stageId of ".." would point out of the staging folder.
test.each<{ code: string; holds: string; given?: object; spoil?: (scene: Scene) => unknown }>([
  {
    code: 'applied',
    holds: NEW,
    // A leftover such as an interrupted run might leave beside the program; it has to be gone
    // after the apply.
    spoil: ({ target }) => writeFileSync(`${target}.taloven-update-0123456789ab.tmp`, ''),
  },
  { code: 'rolled-back', holds: OLD, given: { spawnDetached: async () => false } },
  { code: 'previous-process-still-running', holds: OLD, given: { waitPid: process.pid, waitForExitTimeoutMs: 10 } },
  { code: 'artifact-integrity-failed', holds: OLD, spoil: ({ staged }) => edit(staged('new.exe'), '0.2.0', '6.6.6') },
  { code: 'record-invalid', holds: OLD, spoil: ({ staged }) => edit(staged('staged-update.json'), '{', '{"more":1,') },
  { code: 'arguments-invalid', holds: OLD, given: { stageId: '..' } },
])('an apply run ends as $code, with nothing left beside the program', async ({ code, holds, given, spoil }) => {
  const scene = await arrange();
  await scene.download();
  spoil?.(scene);
  expect(await scene.apply(given)).toBe(`portable-update-${code}`);
  expect(readFileSync(scene.target, 'utf8')).toBe(holds);
  // The new.exe in this list is the one that arrange published from, not the staged copy. Capitals
  // sort before small letters.
  expect(readdirSync(scene.folder).sort()).toEqual(['Taloven.exe', 'feed', 'new.exe', 'updates']);
});

// The cases need a script's first line and the executable bit, which Windows doesn't go by. A
// program that ends at once with code 0 counts as started; one that may not be executed, or ends
// with 3, doesn't.
test.skipIf(process.platform === 'win32').each([
  { text: '#!/bin/sh\n', mode: 0o755, hasStarted: true },
  { text: '#!/bin/sh\n', mode: 0o644, hasStarted: false },
  { text: '#!/bin/sh\nexit 3\n', mode: 0o755, hasStarted: false },
])('$text with mode $mode has started: $hasStarted', async ({ text, mode, hasStarted }) => {
  const { folder } = await arrange();
  const command = join(folder, 'program');
  writeFileSync(command, text, { mode });
  expect(await spawnDetached({ command, args: [], cwd: folder })).toBe(hasStarted);
});

test('a subscriber that fails is told of, and keeps nothing from the others', async () => {
  const { service } = await arrange();
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  onTestFinished(() => warn.mockRestore());
  const phases: string[] = [];
  // The failing subscriber comes first, so the other one hears the phases only if the service goes
  // on after the error.
  service.subscribe(() => {
    throw new Error('gone');
  });
  service.subscribe(({ phase }) => phases.push(phase));
  await service.checkForUpdates();
  expect(phases).toEqual(['checking', 'available']);
  expect(warn).toHaveBeenCalledWith('⚠️ UPDATE | a status subscriber failed and was skipped');
});

test('the schedule checks after a minute and every six hours, but leaves a found update to its owner', async () => {
  const { service } = await arrange();
  const checkForUpdates = vi.fn(async () => ({ ok: true, code: '', status: service.getStatus() }));
  // A copy, so that the test can set the phase by hand. The check is a mock as well, so the
  // schedule never reaches the feed.
  const status = { ...service.getStatus() };
  const scheduler = createUpdateScheduler({ getStatus: () => status, checkForUpdates });
  // Faked only after arrange, whose files and feed need real time to pass.
  vi.useFakeTimers();
  scheduler.start();
  // A second start must not add a second set of timers, which would double the calls counted
  // below.
  scheduler.start();
  // The first check falls after 60 seconds and the second six hours later, which makes two. The
  // next six hours pass with the phase "available" and add none.
  vi.advanceTimersByTime(60_000 + 6 * 3_600_000);
  status.phase = 'available';
  vi.advanceTimersByTime(6 * 3_600_000);
  scheduler.stop();
  // No timer may be left after stop.
  expect([checkForUpdates.mock.calls.length, vi.getTimerCount()]).toEqual([2, 0]);
  vi.useRealTimers();
});
