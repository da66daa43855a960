/*
 * Builds the Android program into a temporary folder, launches its back end on a simulated phone
 * and hands tests the means to drive it. `buildForAndroid` comes first, and its result goes into
 * `openAndroidApp`. The simulated date is kept here as `clock`, and the back end is held in step
 * with it over a local socket: `until` writes an order to skip, reads how much was skipped and
 * moves `clock` as far. `pass` and the waiting in tests rest on that loop.
 */
import { execFile } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { createInterface } from 'node:readline';
import { setTimeout as sleep } from 'node:timers/promises';
import { pathToFileURL } from 'node:url';
import { promisify } from 'node:util';
import { build } from 'esbuild';
import { REPOSITORY_ROOT_DIR } from '../src/modules/storage/appManifest.ts';
import type { AndroidRuntimeStatus } from '../src/platform/android/runtime/androidRuntime.ts';
import { createAndroidSafeStorage } from '../src/platform/android/secrets/safeStorage.ts';
import { asRecord, type JsonRecord } from '../src/utils/readers.ts';
import { startControlPlane } from '../world/controlPlane/controlPlane.ts';
import type { Scenario } from '../world/scenario.ts';
import type { SkipOrder } from './androidTime.fixture.ts';
import { openPhone } from './phone.fixture.ts';
import { createSkippingClock } from './rig/skippingClock.ts';
import { HOUR, SECOND } from './rig/stage.ts';

export type AndroidBuild = Awaited<ReturnType<typeof buildForAndroid>>;
export type AndroidApp = Awaited<ReturnType<typeof openAndroidApp>>;

const PAGE_PACE = 20;
/**
 * Upper limit of a single order to skip, so that a condition is looked at anew after each stride.
 */
const STRIDE_MS = 10 * SECOND;
/**
 * Counts real time, so a wait gives up even when the simulated date stands still.
 */
const PATIENCE_MS = 150 * SECOND;
/**
 * A real pause after an order that skipped nothing, which lets work under way go on.
 */
const GLANCE_MS = 20;

/** The program as the build script makes it, in a folder of its own and without any package beside it. */
export async function buildForAndroid() {
  const folder = mkdtempSync(join(tmpdir(), 'taloven-app-'));
  const dist = join(folder, 'dist');
  const script = `import { build } from './scripts/build.mjs'; await build(${JSON.stringify({ dist, checksTypes: false })});`;
  // Code given by `-e` resolves its relative imports from the working directory, so this has to be
  // the repository.
  await promisify(execFile)(process.execPath, ['--input-type=module', '-e', script], { cwd: REPOSITORY_ROOT_DIR });
  const timePreload = join(dist, 'test', 'time.js');
  await build({
    entryPoints: [join(REPOSITORY_ROOT_DIR, 'test', 'androidTime.fixture.ts')],
    outfile: timePreload,
    bundle: true,
    format: 'esm',
    platform: 'node',
    plugins: [
      {
        name: 'the-built-program',
        // Seen from dist/test, `../src/` leads into the built program, so these imports only
        // change from ts to js and stay outside the bundle. Bundled in, the modules would be
        // second copies with state of their own.
        setup: ({ onResolve }) =>
          onResolve({ filter: /^\.\.\/src\// }, ({ path }) => ({ path: path.replace(/ts$/, 'js'), external: true })),
      },
    ],
  });

  return {
    timePreload: pathToFileURL(timePreload).href,
    entry: join(dist, 'src', 'platform', 'android', 'main.js'),
    webView: { uiFolder: join(dist, 'ui'), shimFolder: join(dist, 'ui_android') },
    /** What its package.json says of the product, beyond the checkout's. */
    describeAs(taloven: object): void {
      // Read afresh from the checkout on each call, so what an earlier call wrote does not pile
      // up.
      const manifest = JSON.parse(readFileSync(join(REPOSITORY_ROOT_DIR, 'package.json'), 'utf8'));
      Object.assign(manifest.taloven, taloven);
      writeFileSync(join(folder, 'package.json'), JSON.stringify(manifest));
    },
    remove: () => rmSync(folder, { recursive: true, force: true }),
  };
}

/** The app on a phone, with a world, a control plane and one date for all three. Its folder is still empty. */
export async function openAndroidApp(built: AndroidBuild, scenario: Scenario) {
  const opened = await openPhone({ scenario, pagePace: PAGE_PACE });
  const { phone, world, scratch } = opened;
  const clock = createSkippingClock({
    booksSavedTime: false,
    pagePace: 1,
    onSkip: world.skip,
    showTime: world.showTime,
  });
  const time = { ...clock.join(() => false), now: clock.now };
  const plane = await startControlPlane({ time });
  const appData = join(scratch, 'data');
  const key = randomBytes(32);
  // Port 0 lets the system pick a free one, which the back end learns through CLOCK_PORT.
  const clockServer = createServer().listen(0, '127.0.0.1');
  await once(clockServer, 'listening');
  // Listens before the launch, since a connection made during it would otherwise be missed; the
  // promise is awaited afterwards.
  const dialled = once(clockServer, 'connection');
  let calls = 0;

  mkdirSync(appData);
  // The control plane's details exist only once it has started, and they must be in the manifest
  // before the launch.
  built.describeAs(plane.manifest.taloven);
  const backEnd = await phone.launch({
    entry: built.entry,
    appData,
    imports: [built.timePreload],
    env: { CLOCK_PORT: String(asRecord(clockServer.address())?.port), PAGE_PACE: String(PAGE_PACE) },
  });
  // Orders are short lines that each wait for an answer, so none should be held back to be sent
  // with more.
  const toClock: Socket = (await dialled)[0].setNoDelay();
  const fromClock = createInterface({ input: toClock });

  return {
    phone,
    world,
    plane,
    appData,
    backEnd,
    key,
    call,
    until,
    now: clock.now,
    handOverKey: () =>
      phone.ask('host-init', { type: 'host' }, { secureStorage: { available: true, key: key.toString('base64') } }),
    start: () => phone.ask('runtime-start', { kind: 'start' }),
    stop: () => phone.ask('runtime-stop', { kind: 'stop' }),
    async status(): Promise<AndroidRuntimeStatus> {
      // Shares its counter with `call`, so no two requests carry the same number.
      const requestId = `status-${++calls}`;
      // `Object` turns a missing status into an empty object, so a test fails at its own
      // expectation.
      return Object((await phone.ask('runtime-status', { requestId }, { requestId })).status);
    },
    /** Joining a workspace happens outside this program; this is what it leaves in the folder. */
    joinWorkspace(): void {
      const storage = createAndroidSafeStorage();
      // The same key that `handOverKey` delivers, so that the back end can decrypt these records.
      storage.replaceKey(key);
      for (const [name, record] of Object.entries(plane.filesOf(plane.owner, storage.encryptString))) {
        // A name may lead into a subfolder, and the data folder starts out empty.
        mkdirSync(dirname(join(appData, name)), { recursive: true });
        writeFileSync(join(appData, name), JSON.stringify(record));
      }
    },
    async pass(ms: number): Promise<void> {
      // `ms` must stay well below the four hours after which `until` gives up. Time moves in
      // strides, so a little more than `ms` may pass.
      const endsAt = clock.now() + ms;
      await until(() => clock.now() >= endsAt);
    },
    /** Lets go of the back end's date, which would keep its process alive. */
    releaseClock: () => void toClock.end(),
    async [Symbol.asyncDispose]() {
      toClock.destroy();
      clockServer.close();
      await opened[Symbol.asyncDispose]();
      plane[Symbol.dispose]();
      time.leave();
    },
  };

  /** An operation of the control page, as the app relays it. Answers its value; a refusal is a failure. */
  async function call(method: string, ...args: unknown[]): Promise<JsonRecord> {
    const requestId = `call-${++calls}`;
    const { ok, value, code } = await phone.ask('ui-call', { requestId }, { requestId, method, args });
    if (!ok) throw new Error(`${method} was refused: ${code}`);
    return Object(value);
  }

  /** Skips the time in which nobody works, until the condition answers something. */
  async function until<T>(condition: () => T | Promise<T>): Promise<NonNullable<T>> {
    // One limit is for a condition that does not come true in simulated time, the other for a date
    // that hardly moves.
    const endsAt = clock.now() + 4 * HOUR;
    const givesUpAt = performance.now() + PATIENCE_MS;
    while (clock.now() < endsAt && performance.now() < givesUpAt) {
      const answer = await condition();
      // A falsy answer, 0 and an empty text included, means not yet.
      if (answer) return answer;
      const order: SkipOrder = { upToMs: STRIDE_MS, heldRequests: plane.countHeldRequests(plane.owner) };
      toClock.write(`${JSON.stringify(order)}\n`);
      // The answer is the total skipped so far, not the last step: 25000 against 20000 here leaves
      // 5000 to catch up. Only one `until` may run at a time, as two would both take the same line
      // for their answer.
      const skippedMs = Number((await once(fromClock, 'line'))[0]);
      if (skippedMs === clock.skippedMs()) await sleep(GLANCE_MS);
      // Repeats until both totals agree, so a jump that covers part of the gap is followed by
      // another.
      while (clock.skippedMs() < skippedMs) clock.jump(clock.now() + skippedMs - clock.skippedMs());
      await clock.show();
    }
    // A function in a template text prints its source, so the error shows which condition was
    // missed.
    throw new Error(`Waited in vain: ${condition}\n${backEnd.output().split('\n').slice(-40).join('\n')}`);
  }
}
