/*
 * Plays through the life of one installed app, from a fresh folder without a key to a closed pipe.
 * The roads share `built` and `app`, run in the order they stand in and build on each other: the
 * key, the grant, the chosen world and the running state are left behind by earlier ones. Most
 * follow one pattern: note the length of the phone's message list, cause something, let simulated
 * time pass, then look at what the phone, the world or the control plane has recorded since.
 */
import { spawnSync } from 'node:child_process';
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, onTestFailed, test } from 'vitest';
import { MAX_LINE_LENGTH } from '../src/platform/android/transport/lineReader.ts';
import { VIEWS } from '../ui/shell/views.ts';
import { setMarching } from '../world/createWorld.ts';
import { type AndroidApp, type AndroidBuild, buildForAndroid, openAndroidApp } from './android.fixture.ts';
import { attackOn, OAKFORD } from './autoDodge.fixture.ts';
import { launchBrowser } from './browser.fixture.ts';
import { skipsAndroidRoads } from './phone.fixture.ts';
import { HOUR, MINUTE } from './rig/stage.ts';

/**
 * Quote, space, backslash and ampersand make the JSON and URL spellings differ from the plain one,
 * which the search for leaks relies on.
 */
const LOGIN = { username: 'Ada', password: 'p"ss w\\rd&7' };
const GRANT_REQUIRED = 'android-executor-grant-required';
const ONLY_ADVENTURES = { oases: { enabled: false }, adventures: { enabled: true } };

/**
 * Set once in `beforeAll` and shared by the tests, so a road run on its own lacks what earlier
 * ones set up.
 */
let built: AndroidBuild;
let app: AndroidApp;

/**
 * A change without a village is left out.
 */
const setOut = (kind: string) =>
  app.world.ledger
    .of('change')
    .filter(({ change, facts }) => change === 'troops set out' && facts.kind === kind && facts.village !== null);
/**
 * `mark` is an earlier length of `messages`. A message without `cmd` yields an empty list, which
 * `flatMap` drops.
 */
const requestsSince = (mark: number) => app.phone.messages.slice(mark).flatMap(({ cmd }) => cmd ?? []);
const command = (name: string) => app.call('executeCommand', name);

async function openWebView() {
  const browser = await launchBrowser();
  const page = await browser.newPage({ viewport: { width: 390, height: 800 }, hasTouch: true, isMobile: true });
  // Gathers errors for as long as the page is open, so `errorsOnAllScreens` also reports those
  // from before its call.
  const errors: string[] = [];
  // Both listeners are in place before the control page is shown, so errors while it loads count
  // too.
  page.on('pageerror', (error) => errors.push(String(error.stack)));
  page.on('console', (line) => line.type() === 'error' && errors.push(line.text()));
  await app.phone.showControlPage(page, built.webView);

  return { page, show, errorsOnAllScreens, [Symbol.asyncDispose]: () => browser.close() };

  async function show(view: string): Promise<void> {
    await page.locator('.tl-menu-button').tap();
    await page.locator(`.nav-item[data-view="${view}"]`).tap();
  }

  async function errorsOnAllScreens(): Promise<string[]> {
    for (const view of Object.keys(VIEWS)) {
      await show(view);
      // What the screen asked on being shown is answered before this.
      await page.evaluate(() => globalThis.vurizozEzi?.getBotStatus());
      // The viewport is 390 wide; a wider document would have to be scrolled sideways.
      if ((await page.evaluate(() => document.documentElement.scrollWidth)) > 390) errors.push(`${view} is too wide`);
    }
    return errors;
  }
}

/** One life of the app: each road goes on where the one before it ended. */
function road(name: string, go: () => Promise<void>): void {
  test(name, () => {
    // The back end outlives a single road, so its latest output is printed only for the one that
    // failed.
    onTestFailed(() => console.error(app.backEnd.output().split('\n').slice(-60).join('\n')));
    return go();
  });
}

describe.skipIf(skipsAndroidRoads())('on a phone', () => {
  beforeAll(async () => {
    built = await buildForAndroid();
    // Several worlds in the lobby make the first start stop for a choice, which a later road
    // answers.
    app = await openAndroidApp(built, {
      incoming: [],
      herdsGrow: false,
      player: { password: LOGIN.password },
      switches: { lobby: { worlds: 'several', playNow: 'refused' } },
    });
    // As a desktop of the workspace may have left the switches.
    const switches = { attackDetectionEnabled: false, autoDodgeEnabled: true };
    // No folder is made here: `config` must already exist, so this has to come after the app was
    // opened.
    writeFileSync(join(app.appData, 'config', 'attackProtection.json'), JSON.stringify(switches));
  }, 120_000);
  afterAll(async () => {
    // Both may be undefined when the set-up failed halfway; whatever was made is still cleaned up.
    // The app goes before the folder it runs from.
    await app?.[Symbol.asyncDispose]();
    built?.remove();
  });

  test('the entry runs nowhere else', () => {
    // Runs the built entry with plain Node, outside the simulated phone.
    const { status, stderr } = spawnSync(process.execPath, [built.entry], { encoding: 'utf8' });
    expect([status, stderr]).toEqual([
      1,
      `ANDROID HOST | start refused: androidMain runs only inside the Android app (platform ${process.platform})\n`,
    ]);
  });

  road('before the key every screen stands without errors', async () => {
    await using view = await openWebView();
    expect(await view.errorsOnAllScreens()).toEqual([]);
  });

  road('a fresh install passes its checks, shrugs off what is no message, and has every module off', async () => {
    const { phone } = app;
    const mark = phone.messages.length;
    // Broken JSON, a list, a number, an empty line, and a command named like a property that every
    // plain object inherits, which a careless lookup would find.
    phone.write(`{"type":"command"\n[1]\n7\n\n{"type":"command","name":"constructor"}\n`);
    // Names a real command but is longer than a line may be, so it must be dropped and start
    // nothing.
    phone.write(`{"type":"command","name":"runtime-start","pad":"${'x'.repeat(MAX_LINE_LENGTH)}"}\n`);
    expect(await app.status()).toMatchObject({ state: 'stopped', armed: false, transition: null, lifecycle: null });
    // Apart from `ui` messages, one log line and one runtime message are all that may come back
    // for the whole batch and the status request.
    expect(phone.messages.slice(mark).flatMap(({ type }) => (type === 'ui' ? [] : type))).toEqual(['log', 'runtime']);
    expect(await app.start()).toMatchObject({ ok: false, code: 'android-runtime-not-configured' });
    expect(await phone.ask('game-login-set', { kind: 'game-login' }, { payload: LOGIN })).toMatchObject({
      code: 'game-login-secure-storage-unavailable',
    });

    for (const check of ['selfcheck', 'input-probe']) {
      const { pass, lines } = await phone.ask(check, { type: 'report' });
      // The report's lines serve as the failure message, so a failed check tells what it found.
      expect(pass, String(lines)).toBe(true);
    }
    expect(await app.handOverKey()).toEqual({
      type: 'host',
      kind: 'init',
      ok: true,
      code: null,
      secureStorageAvailable: true,
      secureStorageCode: 'android-secure-key-delivered',
    });
    const off = { enabled: false };
    expect(await app.call('getBotStatus')).toMatchObject({ farm: off, hero: off, attackDetection: off });
  });

  // The three refusals differ in what is missing: first there is no workspace, then the control
  // plane is down, then its signature is wrong.
  road('without a grant nothing is opened or pressed, although a desktop would play alone', async () => {
    expect(await app.phone.ask('game-login-set', { kind: 'game-login' }, { payload: LOGIN })).toMatchObject({
      ok: true,
      code: 'game-login-saved',
      status: { saved: true, savedUnreadable: false, secureStorageAvailable: true },
    });
    const mark = app.phone.messages.length;
    // Checks each refusal in three places: the answer to the start, the runtime's status and the
    // last error shown to the user.
    const refusedFor = async (why: string) => {
      expect(await app.start()).toMatchObject({ ok: false, code: 'error' });
      expect(await app.status()).toMatchObject({ armed: false, pagePower: { installed: false } });
      const lastError = `gameplay-blocked-executor-not-held:${why}`;
      expect(await app.call('getBotStatus')).toMatchObject({ bot: { lastError } });
    };
    await refusedFor(GRANT_REQUIRED);
    expect(await command('farm.run-now')).toEqual({ success: false, reason: GRANT_REQUIRED });
    app.joinWorkspace();
    app.plane.fault('down');
    // The reason is the same as before joining, because no grant can be fetched while the control
    // plane is down.
    await refusedFor(GRANT_REQUIRED);
    app.plane.mend();
    app.plane.fault('wrongSignature');
    await refusedFor('LEASE_SIGNATURE_INVALID');
    app.plane.mend();
    // The first list covers the three refusals, the second the world's whole life so far: no
    // command reached the phone and no request the world.
    expect([requestsSince(mark), app.world.ledger.of('request')]).toEqual([[], []]);
  });

  road('the world is chosen, the login needs the screen, and the lease is held only while it plays', async () => {
    const { phone, plane } = app;
    expect(await app.start()).toMatchObject({ ok: false, code: 'auth-failed' });
    // The failed start must not leave a lease behind.
    expect(plane.controller.live()).toBeNull();
    expect(await app.call('getSessionSetupState')).toMatchObject({ state: 'world-selection-required' });
    expect(await app.call('selectGameWorld', '7b1e0c52-practice-1')).toMatchObject({ success: true });

    phone.hide();
    expect(await app.start()).toMatchObject({ ok: false, code: 'auth-failed' });
    // Looks through all messages since the launch, so the earlier failed start must not have asked
    // for attention either.
    expect(phone.messages.filter(({ kind }) => kind === 'attention')).toEqual([
      { type: 'runtime', kind: 'attention', code: 'android-login-needs-visible-page', field: 'username' },
    ]);
    phone.show();
    // Goes on from the halted login once the page is visible, without another start.
    expect(await app.call('continueSessionEstablishment')).toEqual({ ok: true, code: null, state: 'running' });
    expect(plane.controller.live()?.device).toBe(plane.owner);
    expect(await app.status()).toMatchObject({ state: 'running', armed: true, pagePower: { installed: true } });
    // Clearing is refused while the runtime is active, and the saved login must survive the
    // attempt.
    expect(await phone.ask('game-login-clear', { kind: 'game-login' })).toMatchObject({
      ok: false,
      code: 'android-runtime-already-active',
      status: { saved: true },
    });
  });

  road('it raids, goes on an adventure and warns of an attack, with a trusted finger, and never dodges', async () => {
    expect(await command('farm.toggle')).toMatchObject({ success: true });
    await app.until(() => setOut('raid').length > 0);
    // Asks until the command is accepted and stops at the first success, so the switch is flipped
    // back just once.
    await app.until(async () => (await command('farm.toggle')).success);

    expect(await app.call('saveHeroSettings', ONLY_ADVENTURES)).toMatchObject({ success: true });
    expect(await command('hero.toggle')).toMatchObject({ success: true });
    // Live mode takes the village's name as confirmation, and the request is repeated until it is
    // accepted.
    await app.until(async () => (await app.call('setHeroMode', { mode: 'live', confirmation: 'Oakford' })).success);
    await app.until(() => setOut('adventure').length > 0);
    // Switched off again so that adventures do not mix into what follows.
    await command('hero.toggle');

    // Placed in the world before detection is switched on, so the attack is already under way when
    // the app first looks.
    setMarching(app.world.state(), attackOn(OAKFORD, 3_600));
    const protection = {
      attackDetectionEnabled: true,
      autoDodgeMode: 'live',
      targetsByVillageId: { [OAKFORD]: { x: -11, y: 10 } },
    };
    expect(await app.call('setAttackProtectionSettings', protection)).toMatchObject({ success: true });
    // `until` hands back the found message itself, which is then compared whole.
    expect(await app.until(() => app.phone.messages.find(({ type }) => type === 'alert'))).toEqual({
      type: 'alert',
      kind: 'new-attack',
      count: 1,
      villageName: 'Oakford',
      arrival: expect.stringMatching(/^\d+:\d\d/),
    });
    // Dodging was asked for in live mode and is switched on in the settings file, yet it must be
    // refused, schedule nothing and be told in the journal.
    expect(await command('autoDodge.toggle')).toEqual({ success: false, reason: 'command-not-supported' });
    expect(await app.call('getBotStatus')).toMatchObject({ autoDodge: { scheduledCount: 0 } });
    const { events } = await app.call('getActivityJournal');
    const told = { kind: 'dodgeFailed', villageName: 'Oakford', params: { reason: 'not-on-this-device' } };
    expect(events).toContainEqual(expect.objectContaining(told));

    const presses = app.world.ledger.of('press');
    // Without enough presses the next check would hold for an empty list.
    expect(presses.length).toBeGreaterThan(8);
    expect(presses.filter(({ trusted }) => !trusted)).toEqual([]);
  });

  road('a hidden page is idled, resumed before the next cycle, and untouched after a failed resume', async () => {
    const { phone } = app;
    phone.hide();
    await app.until(phone.isIdle);
    let mark = phone.messages.length;
    await app.until(() => requestsSince(mark).includes('eval'));
    // The resume must come before anything is evaluated on the page.
    expect(requestsSince(mark)[0]).toBe('bg-resume');

    await app.until(phone.isIdle);
    phone.failResumes('paint-not-proven');
    mark = phone.messages.length;
    await app.pass(10 * MINUTE);
    // A set ignores how often it was tried, but it also fails if no resume was tried at all in
    // these ten minutes.
    expect(new Set(requestsSince(mark))).toEqual(new Set(['bg-resume']));
    expect(await app.status()).toMatchObject({ state: 'running', pagePower: { idledByPolicy: true } });

    phone.failResumes(null);
    // The mark is still the one from before the failures. As only resumes were seen up to here, an
    // `eval` found now must be new.
    await app.until(() => requestsSince(mark).includes('eval'));
    // Later roads expect a visible page.
    phone.show();
  });

  road('after a lapsed lease, a lost one and a crashed page, Start works again', async () => {
    const { phone, plane } = app;
    // Each mishap comes with the state it must end in: trouble with the lease stops the run, a
    // crashed page is an error.
    const mishaps = [
      ['stopped', () => plane.fault('down')],
      ['stopped', () => plane.fault('wrongSignature')],
      ['error', phone.crash],
    ] as const;
    for (const [state, happen] of mishaps) {
      const mark = phone.messages.length;
      await happen();
      // Takes the first status told after the mishap, without asking for one.
      const told = await app.until(() => phone.messages.slice(mark).find(({ kind }) => kind === 'status'));
      expect(told.status).toMatchObject({ state, armed: false, pagePower: { installed: false } });
      // Waits until the control plane also counts the lease as gone, so that the next start has to
      // obtain a new one.
      await app.until(() => !plane.controller.live());
      plane.mend();
      expect(await app.call('startBot')).toEqual({ ok: true, code: null, state: 'running' });
    }
  });

  road('the control page at 390 px saves farm settings, and its other screens refuse without errors', async () => {
    await using view = await openWebView();
    const { page, show } = view;
    for (const id of ['dashAutoDodgeCard', 'dashSecAutoDodge']) {
      await page.locator(`#${id}`).getByText('this device does not dodge').waitFor();
    }
    await show('farm');
    // An empty field means that the settings have not arrived; a value typed before that could be
    // overwritten.
    await expect.poll(() => page.locator('#farmSettingIntervalMax').inputValue()).not.toBe('');
    await page.locator('#farmSettingIntervalMax').fill('77');
    await page.locator('#farmSettingsSave').tap();
    await expect.poll(() => page.locator('#farmSettingsSuccess').innerText()).not.toBe('');
    // Reads the file itself, since the success text alone would not prove that the value was
    // stored.
    expect(readFileSync(join(app.appData, 'config', 'farm.json'), 'utf8')).toContain('77');

    // Visits the screens again, now with a login, a chosen world and saved settings behind them.
    expect(await view.errorsOnAllScreens()).toEqual([]);
    expect(await page.evaluate(() => globalThis.vurizozEzi?.getMarketSettings())).toMatchObject({
      ok: false,
      success: false,
      code: 'android-unsupported',
    });
    // Going through the screens must not add the stylesheet a second time.
    expect(await page.locator('link#talovenAndroidModulesStylesheet').count()).toBe(1);
  });

  road('the password is in no file, line or bundle, in any spelling', async () => {
    const { password } = LOGIN;
    // Plain, escaped as inside a JSON text without the outer quotes, and encoded as in a URL.
    const logged = [password, JSON.stringify(password).slice(1, -1), encodeURIComponent(password)];
    // The password has eleven bytes, just enough for a run of nine from offsets 0, 1 and 2. Nine
    // bytes make twelve Base64 characters without padding, so each run is found inside a longer
    // text.
    const bytes = Buffer.from(password);
    // In Base64 it reads in three ways, by what stands before it.
    const inBase64 = [0, 1, 2].map((skip) => bytes.subarray(skip, skip + 9).toString('base64'));
    // Joined with zero characters it reads as UTF-16 would when taken for UTF-8. The storage key
    // is searched for as well.
    const spellings = [
      ...logged,
      ...inBase64,
      bytes.toString('hex'),
      [...password].join('\0'),
      app.key.toString('base64'),
    ];
    // Planted on purpose beside the data folder, so the bundle has to redact it while the search
    // of files below does not meet it.
    writeFileSync(join(app.appData, '..', 'java-log.txt'), logged.map((text) => `typed ${text}\n`).join(''));

    const { text } = await app.phone.ask('log-bundle', { type: 'log-bundle' }, { payload: { sdkInt: 34 } });
    // Proves that the bundle holds real log lines, without which finding no password would mean
    // little.
    expect(text).toContain('FARM SETTINGS | Updated.');
    expect(text).toContain(`## java-log.txt (current)\n${'typed [REDACTED]\n'.repeat(3)}`);
    const files = readdirSync(app.appData, { recursive: true, withFileTypes: true }).filter((entry) => entry.isFile());
    // The file that holds the saved login must be among those searched.
    expect(files.map(({ name }) => name)).toContain('game-login-credentials.json');
    // Joins the files with what left the program by other ways: the bundle, its output, its
    // messages to the phone and its requests to the control plane.
    const everything = [
      ...files.map(({ parentPath, name }) => readFileSync(join(parentPath, name), 'utf8')),
      ...[String(text), app.backEnd.output(), JSON.stringify(app.phone.messages), JSON.stringify(app.plane.ledger)],
    ].join('\n');
    expect(spellings.filter((spelling) => everything.includes(spelling))).toEqual([]);
  });

  road('Stop All ends the run and switches off; a shut-down app starts again', async () => {
    expect(await command('automation.stop-all')).toMatchObject({ success: true, modulesOff: true, state: 'stopped' });
    expect(app.plane.controller.live()).toBeNull();
    expect(await app.call('getBotStatus')).toMatchObject({ attackDetection: { enabled: false } });

    expect(await app.phone.ask('runtime-shutdown', { kind: 'stop' })).toMatchObject({ ok: true, shutdown: true });
    // After the shutdown an hour must pass without a single further request to the control plane.
    const asked = app.plane.ledger.length;
    await app.pass(HOUR);
    expect(app.plane.ledger).toHaveLength(asked);
    expect(await app.start()).toMatchObject({ ok: true });
    await app.pass(MINUTE);
    // Covers the whole ledger, so it speaks for the earlier roads as well.
    expect(app.plane.ledger.filter(({ method }) => /relay|web/i.test(String(method)))).toEqual([]);
  });

  // Has to stay last: it closes the pipe and ends the back end that the other roads need.
  road('a navigation under its hands leaves no call hanging, and a closed pipe no worker and no lease', async () => {
    const { phone, plane } = app;
    const runFarm = async () => {
      // Listens before the command is sent, so that a quick `eval` is not missed.
      const isEvaluating = phone.next({ cmd: 'eval' });
      const answer = command('farm.run-now');
      await isEvaluating;
      // Wrapped in an object because an async function would wait for a bare promise, and the
      // caller wants to act while the command is still running.
      return { answer };
    };
    await command('farm.toggle');
    const { answer } = await runFarm();
    await phone.run('void location.reload()');
    // Only that an answer comes matters here, not what it says.
    await answer;

    await app.pass(MINUTE);
    // This answer is left unawaited, so the pipe closes in the middle of a run.
    await runFarm();
    // Without a live lease here, finding none at the end would prove nothing.
    expect(plane.controller.live()).not.toBeNull();
    // The clock's connection would keep the process alive by itself. From here on `pass` and
    // `until` can no longer be used.
    app.releaseClock();
    phone.cutOff();
    // It ends by itself only when no worker, heartbeat or other timer is left.
    await expect.poll(() => Promise.race([app.backEnd.exited, 'alive'])).toBe(0);
    expect(plane.controller.live()).toBeNull();
  });
});
