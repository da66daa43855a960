/*
 * Tests how a bot run starts, stops, fails and is started again, under fake timers. createBot
 * joins the real run, application and runtime state to collaborators that write what they are
 * asked into one list of events, and what reaches the owner into another. State transitions go
 * into the same list as the calls, so a test can compare the exact order of both. Timed waits pass
 * when a test advances the clock; promises are held open and settled by hand to bring about stops
 * and failures at a chosen moment.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { StorageFacts } from '../modules/storage/runtimeStorage.ts';
import { CodedError } from '../utils/errors.ts';
import { createBotApplication } from './botApplication.ts';
import { type BotRunDeps, createBotRun } from './botRun.ts';
import type { BotWorker } from './botWorker.ts';
import { authorizeGameplay } from './gameplayGate.ts';
import { createRuntimeState } from './runtimeState.ts';

const READY = { skipped: false, evaluated: true, gameplayStartAllowed: true, status: 'ready' } as StorageFacts;
/**
 * In the order in which a start goes through them. The words are also the entries in the events,
 * and the stop test runs once for each.
 */
const PHASES = ['authorize', 'browser', 'cover', 'session', 'villages'] as const;

type Phase = (typeof PHASES)[number];

beforeEach(() => {
  // Deadlines of a minute and retries within an hour then cost no real time. The console is
  // silenced because many of these runs are meant to fail.
  vi.useFakeTimers();
  for (const level of ['log', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** A bot whose collaborators only note what they are asked; a held phase goes on when its page or its signal ends. */
function createBot({ hold, ...overrides }: Partial<BotRunDeps> & { hold?: Phase } = {}) {
  const events: string[] = [];
  const told: string[] = [];
  const runtimeState = createRuntimeState();
  runtimeState.onTransition((state) => events.push(state));
  let held = hold ?? null;
  let isOpen = false;
  // Does nothing until a phase is held; from then on it resolves the promise on which that phase
  // waits.
  let letGoOfPhase = () => {};
  let loseBrowser = (_: Error) => {};
  const allowAnotherLogin = vi.fn();

  const pass = async (phase: Phase) => {
    events.push(phase);
    // The phase is written down before it is held, so a test can see from the last event where the
    // start is waiting.
    if (phase === held) await new Promise<void>((resolve) => (letGoOfPhase = resolve));
  };
  // The overrides come last and replace a collaborator as a whole. One for gameplayPolicy, say,
  // has to bring both of its functions.
  const run = createBotRun({
    runtimeState,
    inspectionMode: { isActive: () => false },
    establishStorage: () => READY,
    lostPage: { stop() {} },
    catchUp: { async beforeBrowser() {}, async afterVillages() {} },
    gameplayPolicy: {
      isWorkerAllowed: () => true,
      async authorizeStart({ shouldAbort }) {
        // Closing a browser cannot end this phase, as none is open yet. It asks every 100 ms
        // whether the start is to be given up, and lets go if so.
        const poll = setInterval(() => shouldAbort() && letGoOfPhase(), 100);
        await pass('authorize');
        clearInterval(poll);
        return { ok: true };
      },
    },
    // The real gate, with both conditions met; the refusal test leaves one of them out.
    authorizeGameplay: () => authorizeGameplay({ storageReady: true, appReady: true }),
    browser: {
      async start() {
        await pass('browser');
        // Open only once the phase is over, so a stop that comes earlier writes no "browser
        // closed".
        isOpen = true;
        return {} as never;
      },
      async stop() {
        // Written when an open browser is closed, so a repeated stop leaves no second entry.
        if (isOpen) events.push('browser closed');
        isOpen = false;
        // A phase that waits on its page ends when the browser closes, and the held one does the
        // same here.
        letGoOfPhase();
      },
      onGone(listener) {
        loseBrowser = listener;
        return () => {};
      },
    },
    pageCover: { untilPageIsFree: () => pass('cover').then(() => true), stop() {} },
    session: {
      establishGameSession: () => pass('session').then(() => ({ success: true, reason: null, state: 'GAME_READY' })),
    },
    villageSync: { syncVillagesFromSidebar: () => pass('villages').then(() => ({ synced: true })) },
    workers: [worker('farm')],
    executor: { release: async () => events.push('executor released') },
    feed: { recordActivity: ({ kind }) => told.push(kind) > 0 },
    // Messages share the list with the kinds of recorded activities, so a test sees which of the
    // two came first.
    async sendOwnerMessage(text) {
      told.push(text);
      return { success: true, partial: false };
    },
    pageLock: { resetPageLockGeneration() {}, whenIdle: async () => {} },
    ...overrides,
  });
  const application = createBotApplication({
    runtimeState,
    run,
    browser: { isStarted: () => isOpen },
    session: { allowAnotherLogin },
    getStatus: runtimeState.getLifecycleState,
    getNextDeparture: () => Number.POSITIVE_INFINITY,
    onOwnerStart() {},
  });

  return {
    ...application,
    runtimeState,
    events,
    told,
    allowAnotherLogin,
    getWorkerNames: run.getWorkerNames,
    // Concerns later passes: a phase that is waiting already is not released by this.
    goOn() {
      held = null;
    },
    loseBrowser(failure: Error) {
      // A browser that went away by itself is no longer open, so the stop that follows does not
      // write that it was closed.
      isOpen = false;
      loseBrowser(failure);
    },
  };

  function worker(name: string): BotWorker {
    return { name, start: untilAborted, reset: () => events.push(`${name} reset`) };
  }
}

/**
 * Ends without an error once the signal aborts. It only listens, so a signal that was aborted
 * before the call would leave it waiting.
 */
function untilAborted(_: unknown, { signal }: { signal: AbortSignal }): Promise<void> {
  return new Promise((resolve) => signal.addEventListener('abort', () => resolve()));
}

test('starts the urgent worker before the villages are read, and the others after', async () => {
  const started: string[] = [];
  const note = (name: string, rest: Partial<BotWorker> = {}): BotWorker => ({
    name,
    // The bot is assigned further down. That works because a worker starts no earlier than
    // bot.start().
    start: (page, options) => {
      started.push(`${name}, villages ${bot.runtimeState.isVillagesReady() ? 'ready' : 'unknown'}`);
      return untilAborted(page, options);
    },
    ...rest,
  });
  const bot = createBot({
    workers: [note('farm'), note('autoDodge', { isUrgent: true, restore: () => started.push('jobs restored') })],
  });

  expect(await bot.start()).toBe('running');
  expect(started).toEqual(['jobs restored', 'autoDodge, villages unknown', 'farm, villages ready']);
  // The state turns to running between the session and the villages, which is where the urgent
  // worker gets its early start.
  expect(bot.events).toEqual(['starting', 'authorize', 'browser', 'cover', 'session', 'running', 'villages']);
});

test.each([
  { why: 'inspection mode', overrides: { inspectionMode: { isActive: () => true } } },
  {
    why: 'the platform',
    overrides: {
      gameplayPolicy: {
        authorizeStart: async () => ({ ok: true }),
        isWorkerAllowed: (name: string) => name === 'attackDetection',
      },
    },
  },
])('leaves out the workers that $why does not allow', async ({ overrides }) => {
  // Inspection mode keeps the second worker for its flag, the platform for its name; farm has
  // neither on its side.
  const workers = [
    { name: 'farm', start: untilAborted },
    { name: 'attackDetection', start: untilAborted, runsInInspection: true },
  ];
  const bot = createBot({ workers, ...overrides });
  await bot.start();
  expect(bot.getWorkerNames()).toEqual(['attackDetection']);
});

test.each(PHASES)('a stop during the phase "%s" ends the start, and the next one plays', async (hold) => {
  const bot = createBot({ hold });
  const start = bot.start();
  // Long enough for the start to reach the held phase, and short of the first poll at 100 ms.
  await vi.advanceTimersByTimeAsync(10);
  expect(bot.events.at(-1)).toBe(hold);

  // Both calls are made before either is over, and both have to end in the same answer.
  const stops = Promise.all([bot.stop(), bot.stop()]);
  // A start during a stop is refused at once; it is not kept for later.
  await expect(bot.start()).rejects.toThrow('Cannot start while the application is stopping.');
  // Covers the poll that frees the "authorize" phase; the other phases are let go when the browser
  // is stopped.
  await vi.advanceTimersByTimeAsync(1_000);
  expect(await stops).toEqual(['stopped', 'stopped']);
  expect(await start).toBe('stopped');
  expect(bot.isBotFullyStopped()).toBe(true);
  expect(bot.events.slice(-2)).toEqual(['executor released', 'stopped']);
  // Together with the line before, this proves that "stopped" comes once, and after everything has
  // been given back.
  expect(bot.events.slice(0, -2)).not.toContain('stopped');

  // Without this the second start would wait in the same phase again.
  bot.goOn();
  expect(await bot.start()).toBe('running');
  expect(bot.getWorkerNames()).toEqual(['farm']);
});

test('starts once however often it is asked, and stops in order', async () => {
  const bot = createBot();
  expect(await Promise.all([bot.start(), bot.start()])).toEqual(['running', 'running']);
  expect(await bot.start()).toBe('running');
  expect(bot.events.filter((event) => event === 'browser')).toHaveLength(1);

  // Emptied in place, because the collaborators push into this very array.
  bot.events.length = 0;
  expect(await bot.stop()).toBe('stopped');
  // The second stop adds nothing: the list below holds the events of one stop for both calls.
  expect(await bot.stop()).toBe('stopped');
  expect(bot.events).toEqual(['stopping', 'browser closed', 'farm reset', 'executor released', 'stopped']);
  expect(await bot.start()).toBe('running');
});

test('a stop that nobody wanted keeps its reason, unless somebody wants one meanwhile', async () => {
  const bot = createBot();
  // Starts the bot, calls the given stops in the same turn so that they overlap, and answers the
  // reason that is left.
  const reasonAfter = async (...stops: (() => Promise<unknown>)[]) => {
    await bot.start();
    await Promise.all(stops.map((stop) => stop()));
    return bot.runtimeState.getStateReason();
  };
  const loseControl = () => bot.stop('control-lost');
  expect(await reasonAfter(loseControl)).toBe('control-lost');
  await bot.stop();
  expect(bot.runtimeState.getStateReason()).toBeNull();
  // Whichever of the two comes first, a stop that somebody wanted clears the reason.
  expect(await reasonAfter(loseControl, bot.stop)).toBeNull();
  expect(await reasonAfter(bot.stop, loseControl)).toBeNull();
});

test.each<{ why: string; overrides: Partial<BotRunDeps>; message: string }>([
  {
    why: 'storage is blocked',
    overrides: { establishStorage: () => ({ ...READY, gameplayStartAllowed: false, status: 'storage-conflict' }) },
    message: 'The data folder is not ready (storage-conflict), so nothing is played.',
  },
  {
    why: 'the start is refused',
    overrides: {
      gameplayPolicy: { isWorkerAllowed: () => true, authorizeStart: async () => ({ ok: false, code: 'no-control' }) },
    },
    message: 'no-control',
  },
  {
    why: 'the gameplay gate is shut',
    overrides: { authorizeGameplay: () => authorizeGameplay({ storageReady: true }) },
    message: 'gameplay-blocked-app-not-ready',
  },
  {
    why: 'a step fails',
    overrides: { session: { establishGameSession: () => Promise.reject(new Error('page crashed')) } },
    message: 'page crashed',
  },
])('a start ends in error with everything given back when $why', async ({ overrides, message }) => {
  const bot = createBot(overrides);
  expect(await bot.start()).toBe('error');
  expect(bot.runtimeState.getLastErrorMessage()).toBe(message);
  // Nothing is left over from the failed start, although it got a different distance in each case:
  // from blocked storage to a session with an open browser.
  expect(bot.isBotFullyStopped()).toBe(true);
  expect(bot.events.at(-1)).toBe('executor released');
  // Whoever asked for the start has its answer, so no activity is recorded and no message sent. A
  // run that fails later is told, as a test below shows.
  expect(bot.told).toEqual([]);
});

test('a verification on the way into the game is waited for, and the start goes on', async () => {
  // Two tries find the page covered and the third succeeds. Each try waits for a free page first,
  // which makes three "cover" events for three answers.
  const answers = ['page-covered', 'page-covered', null] as const;
  const tries = answers.values();
  const bot = createBot({
    session: {
      async establishGameSession() {
        const reason = tries.next().value ?? null;
        return { success: reason === null, reason, state: 'GAME_READY' };
      },
    },
  });
  expect(await bot.start()).toBe('running');
  expect(bot.events.filter((event) => event === 'cover')).toHaveLength(answers.length);
});

test('a refused login leaves the browser open until the next start or stop', async () => {
  // Turned over between the two starts, as if the login had been put right meanwhile.
  let isKnown = false;
  const bot = createBot({
    session: {
      establishGameSession: async () => ({
        success: isKnown,
        reason: isKnown ? null : 'login-refused',
        state: 'UNKNOWN',
      }),
    },
  });
  expect(await bot.start()).toBe('auth-failed');
  // The open browser counts: the bot has ended its start but is not fully stopped.
  expect(bot.isBotFullyStopped()).toBe(false);
  expect(bot.events).not.toContain('browser closed');

  isKnown = true;
  expect(await bot.start()).toBe('running');
  // The browser left open is closed once, by the second start, before a run goes on with a new
  // one.
  expect(bot.events.filter((event) => event === 'browser closed')).toHaveLength(1);
  // Control of the account, once given back, would have to be won anew.
  expect(bot.events).not.toContain('executor released');
});

test('a refused login is made again for the owner alone', async () => {
  const bot = createBot({
    session: { establishGameSession: async () => ({ success: false, reason: 'login-refused', state: 'UNKNOWN' }) },
  });
  expect(await bot.startAgain()).toBe('auth-failed');
  // A start made on the owner's behalf must not permit another login after a refusal; his own
  // start does so once.
  expect(bot.allowAnotherLogin).not.toHaveBeenCalled();
  expect(await bot.start()).toBe('auth-failed');
  expect(bot.allowAnotherLogin).toHaveBeenCalledOnce();
});

test('the workspace is heard before the browser opens, and the villages count as known when it was heard again', async () => {
  const bot = createBot({
    catchUp: {
      beforeBrowser: async () => void bot.events.push('workspace heard'),
      // Reads the flag at the moment of the second hearing. It is still false there, so the
      // villages become ready only after this has finished.
      afterVillages: async () => void bot.events.push(`again, villages ready: ${bot.runtimeState.isVillagesReady()}`),
    },
  });
  await bot.start();
  expect(bot.events.slice(1, 4)).toEqual(['authorize', 'workspace heard', 'browser']);
  expect(bot.events.slice(-2)).toEqual(['villages', 'again, villages ready: false']);
});

test('a stop turns away who waits for the page, and closes the browser when nobody is at work any more', async () => {
  // Gives back a function that writes the event when it is called, so it can stand in for a
  // collaborator's method.
  const note = (event: string) => () => void bot.events.push(event);
  const bot = createBot({
    workers: [{ name: 'farm', start: untilAborted, whenIdle: async () => bot.events.push('task over') }],
    pageLock: { resetPageLockGeneration: note('waiters turned away'), whenIdle: async () => note('page let go')() },
    pageCover: { untilPageIsFree: async () => true, stop: note('cover forgotten') },
    lostPage: { stop: note('lost page forgotten') },
  });
  await bot.start();
  bot.events.length = 0;
  await bot.stop();
  // The order is the point: the browser stays open until the task is over and the page let go, and
  // the executor is released after it has closed.
  expect(bot.events).toEqual([
    'stopping',
    'waiters turned away',
    'task over',
    'page let go',
    'cover forgotten',
    'lost page forgotten',
    'browser closed',
    'executor released',
    'stopped',
  ]);
});

test.each([
  { why: 'a worker fails', message: 'Worker build failed: out of bricks', reason: 'worker-failed' },
  { why: 'the browser goes away', message: 'The browser was closed or has crashed', reason: 'browser-gone' },
])('the whole run ends, and its owner hears of it, when $why', async ({ message, reason }) => {
  let failWorker = (_: Error) => {};
  // The worker runs until the test rejects its promise, which is how a failure in the middle of
  // play is brought about.
  const build: BotWorker = { name: 'build', start: () => new Promise((_, reject) => (failWorker = reject)) };
  const farm: BotWorker = { name: 'farm', start: untilAborted };
  const bot = createBot({ workers: [farm, build] });
  await bot.start();

  if (message.startsWith('Worker')) failWorker(new Error('out of bricks'));
  else bot.loseBrowser(new CodedError(reason, message));
  // Advancing by 0 ms lets the pending promise callbacks run, and with them the end of the run.
  await vi.advanceTimersByTimeAsync(0);
  expect([bot.getStatus(), bot.runtimeState.getStateReason()]).toEqual(['error', reason]);
  expect(bot.runtimeState.getLastErrorMessage()).toBe(message);
  // When the browser went first, this is the worker's late failure as a result, and it must not
  // replace the first message. In the other case the promise is settled already and nothing
  // happens.
  failWorker(new Error('the page is gone'));
  await vi.advanceTimersByTimeAsync(0);
  expect(bot.runtimeState.getLastErrorMessage()).toBe(message);
  expect(bot.getWorkerNames()).toEqual([]);
  expect(bot.isBotFullyStopped()).toBe(true);
  // The activity is recorded first, then the message goes out.
  expect(bot.told).toEqual(['runFailed', expect.stringContaining('The bot has stopped')]);
  expect(await bot.start()).toBe('running');
});

test.each([
  ['stands still', 3],
  ['plays again', 1],
])('while the bot %s, its owner is told %d times until a message arrives', async (then, times) => {
  const lost = { success: false, partial: false };
  const sendOwnerMessage = vi.fn(async () => ({ success: true, partial: false }));
  // The first two messages are lost and the third arrives, hence three calls while the bot stands
  // still.
  sendOwnerMessage.mockResolvedValueOnce(lost).mockResolvedValueOnce(lost);
  const bot = createBot({ sendOwnerMessage });
  await bot.start();
  bot.loseBrowser(new CodedError('browser-gone', 'The connection is gone'));
  await vi.advanceTimersByTimeAsync(0);
  // A new start ends the repeats, so the first lost message remains the only one.
  if (then === 'plays again') await bot.start();
  // An hour leaves room for the repeats, and also shows that none follow after one has arrived.
  await vi.advanceTimersByTimeAsync(60 * 60_000);
  expect(sendOwnerMessage).toHaveBeenCalledTimes(times);
});

test('whoever starts the bot again hears of its failures, and decides when the owner does', async () => {
  const bot = createBot();
  const heard = vi.fn();
  // The listener takes over the telling: the failure is still recorded as an activity, but the
  // message waits until the returned function is called.
  const tellOwner = bot.heedFailures(heard);
  await bot.start();
  bot.loseBrowser(new Error('gone'));
  await vi.advanceTimersByTimeAsync(0);
  expect([heard.mock.calls.length, bot.told]).toEqual([1, ['runFailed']]);
  // An owner who has stopped it leaves no reason behind.
  expect(bot.runtimeState.getStateReason()).toBe('unexpected-error');
  tellOwner();
  await vi.advanceTimersByTimeAsync(0);
  expect(bot.told).toEqual(['runFailed', expect.stringContaining('The bot has stopped')]);
});

test('a worker that does not end costs the browser, and holds back the next start until it has ended', async () => {
  let endWorker = () => {};
  const stuck: BotWorker = {
    name: 'farm',
    // Takes no notice of the signal, so nothing but endWorker can end it.
    start: () => new Promise<void>((resolve) => (endWorker = resolve)),
    reset: () => bot.events.push('farm reset'),
  };
  const bot = createBot({ workers: [stuck] });
  await bot.start();
  bot.events.length = 0;

  const stop = bot.stop();
  // After 59 seconds the stop still waits for the worker. At 60 it gives up, closes the browser
  // and ends in an error instead of "stopped".
  await vi.advanceTimersByTimeAsync(59_000);
  expect(bot.events).toEqual(['stopping']);
  await vi.advanceTimersByTimeAsync(1_000);
  expect(await stop).toBe('error');
  expect(bot.events).toEqual(['stopping', 'browser closed', 'farm reset', 'executor released', 'error']);

  // The expectation is attached before the clock moves, so the rejection has a handler when it
  // comes.
  const refused = expect(bot.start()).rejects.toThrow('Previous run did not stop within 60000ms; start refused.');
  await vi.advanceTimersByTimeAsync(60_000);
  await refused;
  expect([bot.getStatus(), bot.runtimeState.getStateReason()]).toEqual(['error', 'previous-run-not-over']);

  // The earlier worker is still at work, so this start waits its minute as well. The stop asked
  // for meanwhile cannot shorten that, but it clears the reason.
  const stoppedStart = expect(bot.start()).rejects.toThrow('start refused');
  const secondStop = bot.stop();
  await vi.advanceTimersByTimeAsync(60_000);
  await stoppedStart;
  expect([await secondStop, bot.runtimeState.getStateReason()]).toEqual(['error', null]);

  // Once the old worker has ended, nothing holds back a start, and no reset is needed in between.
  endWorker();
  expect(await bot.start()).toBe('running');
});

test('a start that waits for an earlier run can be stopped', async () => {
  let endWorker = () => {};
  const bot = createBot({
    workers: [{ name: 'farm', start: () => new Promise<void>((resolve) => (endWorker = resolve)) }],
  });
  await bot.start();
  bot.loseBrowser(new Error('gone'));
  // Start and stop are called in the same turn, while the worker of the lost run has not ended
  // yet.
  const start = bot.start();
  const stop = bot.stop();
  endWorker();
  expect(await stop).toBe('stopped');
  expect(await start).toBe('stopped');
  // The one entry belongs to the first run: the second start was stopped before it came to open a
  // browser.
  expect(bot.events.filter((event) => event === 'browser')).toHaveLength(1);
});
