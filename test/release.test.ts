/*
 * Checks what the program says of its own release and how a packed one replaces itself with the
 * next. The first tests load the bot from the checkout or run the built back end bare. The later
 * ones share one folder, where `beforeAll` packs two versions and publishes the newer in a local
 * feed. Each of them installs the older version in a home of its own and runs it as a separate
 * process. Those processes append what they see to a notes file, which the tests poll.
 */
import { execFileSync, spawn } from 'node:child_process';
import { generateKeyPairSync } from 'node:crypto';
import { once } from 'node:events';
import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  watch,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { packRelease, publishRelease } from '../desktop/releaseFile.ts';
import { REPOSITORY_ROOT_DIR } from '../src/modules/storage/appManifest.ts';
import { createPortableUpdateEngine } from '../src/modules/updater/engines/portableUpdateEngine.ts';
import { startUpdateFeed, type UpdateFeed } from '../world/updateFeed/updateFeed.ts';
import { loadBot } from './rig/rig.ts';

/**
 * Packing and publishing both spread this in, and the launch in `ENTRY` names the same platform
 * and arch. The artifact address further down spells the same values out as
 * `dev/win32-x64/portable`, so a change here has to be made there too.
 */
const TARGET = { channel: 'dev', platform: 'win32', arch: 'x64', distribution: 'portable' } as const;

/** A release that takes itself for one on Windows, with an owner who updates an old one and notes what he sees. */
const ENTRY = `
import { appendFileSync } from 'node:fs';
import { runPackaged } from '../dist/desktop/packaged.js';
import { getLaunch } from '../dist/src/application/launch.js';
const [targetPath, ...args] = process.argv.slice(2);
const note = (seen) => appendFileSync(process.env.NOTES, JSON.stringify(seen) + '\\n');
const until = async (holds) => { while (!(await holds())) await new Promise((go) => setTimeout(go, 20)); };

async function own() {
  await until(() => getLaunch().packaging);
  const { commandObject: app } = await import('../dist/index.js');
  const { identity } = await app.getReleaseIdentity();
  note({ ...identity, language: (await app.getAppSettings()).settings.language });
  if (identity.version !== '0.1.0') return getLaunch().packaging.quit();
  await app.setLanguage('pl');
  await app.checkForUpdates();
  await app.downloadUpdate();
  await until(async () => (await app.getBotStatus()).bot.state === 'running');
  note((await app.installUpdate()).code);
  await app.stopBot();
  note((await app.installUpdate()).code);
}

if (args.length === 0) own();
const launched = { platform: 'win32', arch: 'x64', launcherPath: 'C:\\\\Taloven.exe', targetPath };
process.exit(await runPackaged(args.length === 0 ? ['--practice', '--headless', '--pace', '50'] : args, launched));
`;

test('a checkout shows its release line, has no updates and asks nobody', async () => {
  const asked: unknown[] = [];
  // Whatever is fetched leaves its address in `asked` before it fails, so even a call whose error
  // is swallowed shows up in the last check.
  await using bot = await loadBot({ fetch: async (address) => Promise.reject(asked.push(address)) });
  const screen = await bot.screen();
  await expect.poll(() => screen.locator('#releaseIdentityLine').textContent()).toMatch(/^v\d+\.\d+\.\d+ · Dev/i);
  expect(await bot.commands.checkForUpdates()).toMatchObject({
    code: 'update-runtime-not-packaged',
    status: { phase: 'disabled' },
  });
  // Seven hours pass, so that a check made on a timer would show as well as one made at the start.
  await bot.pass(7 * 3_600_000);
  expect(asked).toEqual([]);
});

test('a release of no known channel says so, and plays', async () => {
  await using bot = await loadBot({ env: { QUELMAR_RELEASE_CHANNEL: 'production' } });
  await bot.start();
  expect(await bot.commands.getReleaseIdentity()).toMatchObject({ identity: { channel: null, channelValid: false } });
});

test('the built back end loads with no packages beside it', () => {
  const folder = mkdtempSync(join(tmpdir(), 'bare-'));
  // No `node_modules` is copied, so a package that the build still imports by name at load would
  // make the child fail.
  for (const name of ['dist', 'package.json'])
    cpSync(join(REPOSITORY_ROOT_DIR, name), join(folder, name), { recursive: true });
  // The entry lies one folder down because its import of `../dist/index.js` is resolved from its
  // own place.
  const entry = join(folder, 'scripts', 'start.mjs');
  mkdirSync(dirname(entry));
  writeFileSync(entry, "console.log((await import('../dist/index.js')).botApplication.getStatus().bot.state)");
  // This replaces the environment instead of adding to it: the child gets none of the test run's
  // variables.
  const env = { TRAVIAN_APP_DATA_DIR: join(folder, 'data') };
  const said = execFileSync(process.execPath, [entry], { env, encoding: 'utf8' });
  // The folder goes before the check, so a wrong answer does not leave it behind.
  rmSync(folder, { recursive: true });
  expect(said).toMatch(/stopped\n$/);
});

describe.skipIf(process.platform !== 'linux')('a released file', () => {
  let folder: string;
  let feed: UpdateFeed;
  let published: string;
  const place = (...names: string[]) => join(folder, ...names);

  // The feed has to run before anything is packed, because its address goes into both files. They
  // carry the public key only; the private one stays in this process and signs what is published.
  beforeAll(async () => {
    folder = mkdtempSync(join(tmpdir(), 'release-'));
    feed = await startUpdateFeed(place('feed'));
    const { privateKey, publicKey } = generateKeyPairSync('ed25519');
    const trustedUpdateKeys = [{ keyId: 'k', publicKeyPem: String(publicKey.export({ type: 'spki', format: 'pem' })) }];
    for (const version of ['0.1.0', '0.2.0']) {
      packRelease(
        place(`${version}.exe`),
        { ...TARGET, version, buildId: `b${version}`, feedUrl: feed.url, trustedUpdateKeys },
        ENTRY,
      );
    }
    // Only 0.2.0 is published; 0.1.0 is just the file that gets installed. The result is the
    // folder in which the manifest lies.
    published = await publishRelease(
      place('feed'),
      place('0.2.0.exe'),
      { ...TARGET, version: '0.2.0' },
      { keyId: 'k', privateKey },
    );
  });
  // Detached processes may still be busy in the folder, hence the retries when removing it.
  afterAll(() => {
    feed.close();
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  });

  // Gives a test its own copy of 0.1.0, with data, temporary files and notes all under `home`, so
  // that two installs share nothing but the feed. `VITEST` is taken out of the environment, so the
  // program is not told that it runs under a test.
  function install(home: string) {
    const program = place(home, 'app', 'Taloven.exe');
    const notesPath = place(home, 'notes');
    cpSync(place('0.1.0.exe'), program);
    const { VITEST: _, ...inherited } = process.env;
    const env = {
      ...inherited,
      XDG_DATA_HOME: place(home),
      TMPDIR: place(home),
      NOTES: notesPath,
      QUELMAR_CONTROL_PORT: '0',
    };
    return {
      program,
      // Without arguments the entry plays the owner and writes notes; with arguments it only
      // passes them on. Detached, the child leads a process group of its own, which lets a test
      // kill it together with its children.
      start: (path = program, args: string[] = []) =>
        spawn(path, args, { env, cwd: place(home), stdio: 'ignore', detached: true }),
      // Each line is one JSON value. Until the first note there is no file, which counts as an
      // empty list.
      notes: () =>
        (existsSync(notesPath) ? readFileSync(notesPath, 'utf8').trim().split('\n') : []).map((line) =>
          JSON.parse(line),
        ),
      isAtRest: () => !readdirSync(place(home)).some((name) => name.startsWith('tmp.')),
    };
  }

  test('becomes the next release, with its settings', async () => {
    const { program, start, notes, isAtRest } = install('a');
    expect(await once(start(), 'exit')).toEqual([0, null]);
    // The process that was started is gone by now, and the next release is no child of this test,
    // so its notes and leftover temporary files are all there is to wait for.
    await expect.poll(() => notes().length === 4 && isAtRest(), { timeout: 60_000 }).toBe(true);
    // The first install is refused because the bot is running, the second goes through once it is
    // stopped. The last note comes from the new version, which quits right after it; its `pl` was
    // set under the old one.
    expect(notes()).toMatchObject([
      { version: '0.1.0', runtime: 'packaged', language: 'en' },
      'update-install-blocked-automation-active',
      'update-install-started',
      { version: '0.2.0', build: 'b0.2.0', language: 'pl' },
    ]);
    expect(readFileSync(program).equals(readFileSync(place('0.2.0.exe')))).toBe(true);
  });

  test('still starts after an apply run was killed in the middle', async () => {
    const { program, start, notes } = install('b');
    const stagingRoot = place('b', 'Taloven', 'updates');
    const { payload } = JSON.parse(readFileSync(join(published, 'update-manifest.json'), 'utf8'));
    const artifactUrl = `${feed.url}/dev/win32-x64/portable/0.2.0.exe`;
    // Stages the update from within the test, without running the old program. Only `download` is
    // called, so starting and quitting are left as stubs.
    const engine = createPortableUpdateEngine({
      stagingRoot,
      targetExecutablePath: program,
      fetchImpl: fetch,
      spawnDetached: async () => false,
      quit() {},
    });
    const { downloadedFile } = await engine.download({ ...payload, artifactUrl }, { onProgress() {} });

    const apply = start(downloadedFile, [`--taloven-apply-portable-update=${readdirSync(stagingRoot)[0]}`]);
    // The first `.tmp` name beside the program marks the middle of the replacement. The watcher
    // closes before the kill, so that it happens once.
    const watcher = watch(place('b', 'app'), (_, name) => {
      if (!name?.endsWith('.tmp')) return;
      watcher.close();
      // A negative number addresses the whole process group.
      process.kill(-Number(apply.pid), 'SIGKILL');
    });
    // An apply run that had finished before the kill would give an exit code here, and the test
    // would prove nothing.
    expect(await once(apply, 'exit')).toEqual([null, 'SIGKILL']);

    const again = start();
    // Either version will do, since the kill may fall on either side of the swap. What counts is
    // that the file in place is whole enough to start.
    await expect.poll(() => notes()[0]?.version).toMatch(/^0\.[12]\.0$/);
    again.kill('SIGTERM');
    await once(again, 'exit');
  });
});
