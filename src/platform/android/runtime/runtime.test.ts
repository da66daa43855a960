/*
 * Drives the composition, the runtime and the commands together against a scripted host, whose
 * facts and mocks stand for the device and the bot. The groups follow a run's life: handing over
 * the key, starting, ending, and asking for the status. Most cases break one thing and then check
 * the answer as well as what is left behind: page, lease, password and services.
 */
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { createScriptedHost, handoverOf } from '../host.fixture.ts';

type Host = ReturnType<typeof createScriptedHost>;

const LOGIN = { username: 'Ada', password: 'secret' };
/**
 * Matched partially, so a status may hold more fields. It stands for a device with no run, no
 * transition and no power policy in place.
 */
const DISARMED = { armed: false, transition: null, pagePower: { installed: false } };

beforeEach(() => {
  for (const method of ['warn', 'error'] as const) vi.spyOn(console, method).mockImplementation(() => {});
});

/**
 * Gives a host that is composed and has a stored login. The stop registered here runs after each
 * test that uses it, so a run left going doesn't keep its timer.
 */
async function readyHost(options?: Parameters<typeof createScriptedHost>[0]): Promise<Host> {
  const host = createScriptedHost(options);
  await host.init();
  host.credentialStore.save(LOGIN);
  onTestFinished(async () => void (await host.runtime.stop()));
  return host;
}

/**
 * A promise that the test settles by hand, to hold a step of the bot open. The executor runs at
 * once, so `open` is already set when the object is returned.
 */
function gate() {
  let open = () => {};
  return { opened: new Promise<void>((resolve) => (open = resolve)), open: () => open() };
}

describe('the key hand-over', () => {
  // The lengths 31 and 33 lie on either side of the accepted 32 bytes. The base64url row has the
  // right length but the wrong alphabet. `'true'` as a string doesn't count as available, and an
  // unknown code such as `Locked` is replaced by the general one, while `key-invalidated` is
  // passed on.
  test.each([
    [null, 'android-secure-key-malformed'],
    [[], 'android-secure-key-malformed'],
    [handoverOf(1, 31), 'android-secure-key-malformed'],
    [handoverOf(1, 33), 'android-secure-key-malformed'],
    [{ available: true, key: Buffer.alloc(32, 0xff).toString('base64url') }, 'android-secure-key-malformed'],
    [{ ...handoverOf(1), available: 'true' }, 'android-keystore-unavailable'],
    [{ available: false, code: 'Locked' }, 'android-keystore-unavailable'],
    [{ available: false, code: 'key-invalidated' }, 'key-invalidated'],
  ])('%j composes the bot without sealing, and a later one completes it', async (handover, secureStorageCode) => {
    const host = createScriptedHost();
    expect(await host.init(handover)).toMatchObject({ ok: true, secureStorageAvailable: false, secureStorageCode });
    expect(await host.init()).toMatchObject({ ok: true, secureStorageAvailable: true });
  });

  test('never swaps a key, and composes once however often it comes', async () => {
    const host = createScriptedHost();
    // Both calls are made before either has composed, which is the case the single flight exists
    // for.
    await Promise.all([host.init(), host.init()]);
    host.credentialStore.save(LOGIN);
    // First a different valid key, then no key at all: neither may disturb the state, and the
    // login saved under the first key must still be readable below.
    for (const handover of [handoverOf(2), null]) {
      expect(await host.init(handover)).toMatchObject({ secureStorageCode: 'android-secure-key-delivered' });
    }
    expect(host.credentialStore.read()).toEqual(LOGIN);
    expect(host.loadComposition).toHaveBeenCalledOnce();
    expect(host.composition.configureDesktop).toHaveBeenCalledOnce();
  });

  test('is not read on a root that is not the app’s, and is tried again after a failure', async () => {
    const host = createScriptedHost();
    host.facts.isPackaged = false;
    expect(await host.init()).toMatchObject({ code: 'android-composition-not-packaged', secureStorageCode: null });
    host.facts.isPackaged = true;
    // The services fail once, after the key was taken. The storage is therefore available while
    // the bot isn't configured, and the next hand-over completes it.
    host.composition.configureDesktop.mockImplementationOnce(() => JSON.parse(''));
    expect(await host.init()).toMatchObject({ code: 'android-composition-failed', secureStorageAvailable: true });
    expect(await host.runtime.start()).toEqual({ ok: false, code: 'android-runtime-not-configured' });
    expect(await host.init()).toMatchObject({ ok: true });
  });
});

describe('a start', () => {
  // The first three rows are refused in the preflight and carry its codes. The others get as far
  // as the bot, so their code is the lifecycle state in which it ended.
  test.each<[string, (host: Host) => unknown]>([
    ['android-runtime-platform-browser-not-adopted', ({ facts }) => (facts.isAdopted = false)],
    ['android-runtime-page-cover-guard-missing', ({ installedGuard }) => installedGuard.mockReturnValue('another')],
    [
      'android-runtime-gameplay-policy-refused:platform-gameplay-already-configured',
      ({ gameplay }) => gameplay.configure({ authorizeStart() {}, isWorkerAllowed() {} }, {}),
    ],
    ['error', ({ facts }) => (facts.isStorageReady = false)],
    ['error', ({ facts }) => (facts.isPackaged = false)],
    ['auth-failed', ({ bot }) => bot.enterGame.mockImplementation(async () => bot.moveTo('auth-failed'))],
    ['stopped', ({ bot }) => bot.start.mockRejectedValue(new Error('no'))],
  ])('that ends with %s keeps no page, no lease and no password', async (code, spoil) => {
    const host = await readyHost();
    spoil(host);
    expect(await host.ask('runtime-start')).toMatchObject([
      { kind: 'start', ok: false, code },
      { kind: 'status', requestId: null, status: DISARMED },
    ]);
    expect(host.facts).toMatchObject({ holdsLease: false, hasPage: false });
    // Falsy and not an exact value, because a start refused in the preflight never writes to the
    // configuration.
    expect(host.composition.platformAccess.config.password).toBeFalsy();
  });

  test('brings the login, the build’s workers and a clock for the breaks, and a stop takes them away', async () => {
    // Just these two timers are faked, so the break clock can be moved by hand while promises and
    // the rest run normally.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    onTestFinished(() => void vi.useRealTimers());
    const { runtime, gameplay, composition } = await readyHost({ modules: ['market', 'autoDodge', 'farm'] });
    const { config, isOnLongBreak } = composition.platformAccess;
    // The second call comes in the same tick and finds the first still starting; the next start,
    // after both, finds a run that is already active.
    expect(await Promise.all([runtime.start(), runtime.start()])).toMatchObject([
      { ok: true },
      { code: 'android-runtime-busy' },
    ]);
    expect(await runtime.start()).toEqual({ ok: false, code: 'android-runtime-already-active' });
    expect(config).toMatchObject(LOGIN);
    const workers = ['farm', 'market', 'autoDodge', 'hero', 'liveStatus'];
    // The build includes `market` and `autoDodge`, yet the phone allows neither; `liveStatus` is
    // allowed although it isn't among the modules.
    expect(workers.filter(gameplay.isWorkerAllowed)).toEqual(['farm', 'liveStatus']);

    // The break is polled every 30 seconds: 60 seconds give two polls, and the 60 seconds after
    // the stop must add none, hence exactly two below.
    vi.advanceTimersByTime(60_000);
    expect(await runtime.stop()).toEqual({ ok: true, code: null, state: 'stopped' });
    vi.advanceTimersByTime(60_000);
    expect(isOnLongBreak).toHaveBeenCalledTimes(2);
    expect(config).toMatchObject({ username: '', password: '' });
  });

  test('can be stopped, and no other slips in before both are over', async () => {
    const { runtime, bot, facts } = await readyHost();
    const entry = gate();
    bot.enterGame.mockReturnValueOnce(entry.opened);
    const starting = runtime.start();
    // Waits for the page, so that the stop meets a start that already has something to give back
    // and hangs on entering the game.
    await vi.waitUntil(() => facts.hasPage);
    const stopping = runtime.stop();
    // The stop already counts as requested while the first one is waiting, and a second stop is
    // turned away instead of queued.
    expect([runtime.isStopRequested(), (await runtime.stop()).code]).toEqual([true, 'android-runtime-busy']);
    entry.open();
    expect(await starting).toMatchObject({ ok: false, code: 'stopped' });
    expect(await stopping).toMatchObject({ ok: true });
    expect([facts.holdsLease, runtime.isActive()]).toEqual([false, false]);
  });
});

describe('the end of a run', () => {
  // Each row breaks a different condition of a good stop: the first rejects, the second resolves
  // but leaves the state at `error`. Both spoil one call, so the cleanup after the test can stop
  // normally.
  test.each<[string, (host: Host) => unknown]>([
    ['throws', ({ bot }) => bot.stop.mockRejectedValueOnce(new Error('no'))],
    ['runs out of time', ({ bot }) => bot.stop.mockImplementationOnce(async () => bot.moveTo('error'))],
  ])('is a failure when the stop %s; the lease goes back all the same', async (_, spoil) => {
    const host = await readyHost();
    await host.runtime.start();
    spoil(host);
    expect(await host.ask('runtime-stop')).toMatchObject([
      { kind: 'stop', ok: false, code: 'android-runtime-stop-failed' },
      { status: DISARMED },
    ]);
    expect(host.facts.holdsLease).toBe(false);
  });

  test('that nobody asked for disarms, and Start works again', async () => {
    const { runtime, bot, composition } = await readyHost();
    await runtime.start();
    // Happens outside any start or stop, so the runtime has to react to the state change itself.
    // It does so synchronously, which is why nothing is awaited before the checks.
    bot.moveTo('error');
    expect(runtime.status()).toMatchObject({ state: 'error', ...DISARMED });
    expect(composition.platformAccess.config.password).toBe('');
    expect(await runtime.start()).toMatchObject({ ok: true });
  });

  test('with the pipe also ends the services, though a stop was under way', async () => {
    const { runtime, bot, composition } = await readyHost();
    await runtime.start();
    const slowStop = gate();
    bot.stop.mockReturnValueOnce(slowStop.opened);
    // `close` has to wait for the plain stop and then stop again with the services; if it were
    // turned away as busy, `shutDown` wouldn't be called.
    const ends = Promise.all([runtime.stop(), runtime.close()]);
    slowStop.open();
    await ends;
    expect(composition.shutDown).toHaveBeenCalledOnce();
    await runtime.start();
    // The first call came with the hand-over, the second with this start, which resumes the
    // services that `close` had ended.
    expect(composition.configureDesktop).toHaveBeenCalledTimes(2);
  });
});

// A space or a length of 65 makes an id unacceptable. The host hasn't been initialised here, so a
// status can be had before the bot is composed.
test.each([
  ['a_1-b', 'a_1-b'],
  ['a b', null],
  ['a'.repeat(65), null],
])('a status asked as "%s" is answered as %s', async (requestId, echoed) => {
  expect(await createScriptedHost().ask('runtime-status', { requestId })).toMatchObject([{ requestId: echoed }]);
});
