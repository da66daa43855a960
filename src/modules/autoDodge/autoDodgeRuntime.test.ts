/*
 * Runs the dodge's scheduler loop on simulated time with a scripted dodge in place of the one that
 * plays the game. Each test checks what becomes of the stored job, how often the dodge was tried
 * and what the owner hears. The page lock and the input gate are the program's own, while the
 * page's cover, the bot's state and the clock are set by hand. Seconds count from the start of a
 * test: the first attack lands at 100 and its troops are to leave at 40, so the moments chosen lie
 * just before or after those two.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import type { Config } from '../../config/config.ts';
import { createPageLock } from '../../core/pageLock.ts';
import { HOUR_MS } from '../../utils/durations.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { installPageInputGate, pageCoveredInputError } from '../../utils/pageInputGate.ts';
import { isBlockingPhase, type PageCoverPhase } from '../pageSafety/pageCoverPhase.ts';
import { createAutoDodgeRuntime } from './autoDodgeRuntime.ts';
import { buildResult, type Ending, interrupted, tooLate } from './dodge/dodgeResult.ts';
import type { DodgeHooks } from './dodge/dodgeRun.ts';
import { at, attackIn, setUpScheduler } from './dodge.fixture.ts';
import { DEPARTURE_FAILURE } from './form/confirmRaid.ts';

const SENT: Ending = { success: true, step: 'confirmed', reason: null, target: { x: -13, y: 3 } };
const NOTHING_FILLED = 'No troops could be filled (all zero, disabled, or inputs missing)';

/** One attack that lands in 100 s, so that its job is due at once. */
function setUp(dodge: (hooks: DodgeHooks) => Ending | Promise<Ending>) {
  const scene = setUpScheduler();
  const { config } = scene;
  // The runtime reads these through closures at each call, so a test can change the cover, the
  // permissions or the clock in the middle of a run. dodges counts the tries.
  const state = { phase: 'clear' as PageCoverPhase, isRunning: true, isAllowed: true, dodges: 0, followClock() {} };
  const told = { alerts: [] as string[], activity: [] as string[], reports: [] as string[] };
  const abort = new AbortController();
  const pageLock = createPageLock();
  installPageInputGate({ isBlocked: () => isBlockingPhase(state.phase) });
  // The loop would go on until its signal aborts, and the input gate is installed for the whole
  // module, so both have to be undone or they would reach into the next test.
  onTestFinished(() => {
    abort.abort();
    installPageInputGate(null);
  });
  scene.scheduler.scheduleAutoDodgeJob(attackIn(100));

  // Kept apart from the first runtime so that a restart can be played: a second runtime on a
  // restarted scheduler still writes to the same state and told.
  const compose = (scheduler = scene.scheduler) =>
    createAutoDodgeRuntime({
      config,
      scheduler,
      withPageLock: pageLock.withPageLock,
      isBotRunning: () => state.isRunning,
      isExecutionAllowed: () => state.isAllowed,
      getPageCoverPhase: () => state.phase,
      registry: { loadAndCleanRegistry: () => ({}) },
      observePassiveVillagePage: async () => null,
      followClock: () => state.followClock(),
      notifyDodgeFailure: async ({ reason }) => told.alerts.push(reason),
      feed: { recordActivity: ({ kind, params }) => told.activity.push(`${kind} ${params?.reason ?? ''}`.trim()) > 0 },
      reports: { jobEnded: ({ status }) => told.reports.push(status), jobsRestored() {}, troopsRead() {} },
      async runAutoDodgeForAttack(_page, attack, _timing, hooks) {
        // Raised before the scripted dodge is called, so a script finds its own number there,
        // starting at 1.
        state.dodges += 1;
        return buildResult(config.autoDodge.mode, attack, await dodge(hooks));
      },
    });
  const runtime = compose();
  return {
    ...scene,
    state,
    told,
    pageLock,
    compose,
    runtime,
    // Not awaited, because the loop ends only with the signal. The tests move time on instead.
    start: () => void runtime.runAutoDodgeSchedulerLoop({} as GamePage, { signal: abort.signal }),
    status: () => scene.stored().jobs.A.status,
  };
}

/**
 * The async variant also lets promises settle between timers, which the loop needs to get from one
 * step to the next.
 */
const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);

// The last column is set where troops really left, and the feed then gets troopsDodged. A dry run
// gets neither that nor an alert about soldiers left behind, since nobody was sent.
test.each<[Ending, string, string | null, boolean?]>([
  [SENT, 'executed', null, true],
  [{ ...SENT, dispatchLateness: 'late-sendable' }, 'executed-late', null, true],
  [{ ...SENT, leftBehind: ['t1'] }, 'executed', 'troops-left-behind', true],
  [{ ...SENT, isDryRun: true, leftBehind: ['t1'] }, 'executed', null],
  [{ step: 'confirmation', reason: DEPARTURE_FAILURE.stayed }, 'failed', 'troops-stayed'],
  [{ step: 'confirmation', reason: DEPARTURE_FAILURE.unknown }, 'failed', 'departure-unproven'],
  [{ step: 'prepare', reason: 'No troops available to send' }, 'skipped-no-troops', 'no-troops'],
  [interrupted('attack-cancelled'), 'cancelled', null],
  [{ step: 'attack-not-listed', reason: 'attack-not-listed' }, 'cancelled', null],
  [tooLate('late-before-confirm'), 'late', 'late'],
])('a dodge that ends as %j leaves its job %s, with the alert %s', async (ending, status, alert, isDodged) => {
  const scene = setUp(({ onConfirmPress }) => {
    // Matches both "confirmed" and "confirmation", the steps behind the press, so that the job has
    // been marked as pressed before such an ending arrives.
    if (ending.step.startsWith('confirm')) onConfirmPress();
    return ending;
  });
  scene.start();
  await pass(10);
  expect([scene.status(), scene.state.dodges]).toEqual([status, 1]);
  // filter drops the parts that do not apply. A full send leaves just troopsDodged, and one that
  // left soldiers behind adds dodgeFailed after it. A cancelled job does not appear in the
  // reports.
  expect(scene.told).toEqual({
    alerts: alert ? [alert] : [],
    activity: [isDodged && 'troopsDodged', alert && `dodgeFailed ${alert}`].filter(Boolean),
    reports: status === 'cancelled' ? [] : [status],
  });
  expect(scene.runtime.buildAutoDodgeSnapshotForUI()).toMatchObject({ status, nearestJob: null });
});

// 99 is more tries than fit in before the attack lands, so those rows fail to the end. One failed
// try that is made good stays silent, while a second one of the same kind is told.
test.each<[failure: Ending | Error, failures: number, status: string, alerts: string[]]>([
  [{ step: 'prepare', reason: NOTHING_FILLED }, 1, 'executed', []],
  [{ step: 'prepare', reason: NOTHING_FILLED }, 2, 'executed', ['dom']],
  [{ step: 'prepare', reason: NOTHING_FILLED }, 99, 'failed', ['dom']],
  [{ step: 'switch-village', reason: 'login-failed', loginFailed: true }, 99, 'failed', ['login']],
  [new Error('The page is gone'), 1, 'executed', []],
  [new Error('The page is gone'), 99, 'failed', ['unexpected-error']],
])('after %j before Confirm, %i time(s), the job is %s and the owner hears of %j', async (...row) => {
  const [failure, failures, status, alerts] = row;
  const scene = setUp(({ onConfirmPress, onConfirmSpared }) => {
    // onConfirmSpared takes the announced press back, and only that lets the job be tried again.
    // Without it, a throw after onConfirmPress ends the job for good.
    onConfirmPress();
    // The count includes the current try, so with 2 failures the third try is the one that
    // succeeds.
    if (scene.state.dodges > failures) return SENT;
    onConfirmSpared();
    if (failure instanceof Error) throw failure;
    return failure;
  });
  scene.start();
  await pass(101);
  expect([scene.status(), scene.told.alerts, scene.told.reports]).toEqual([status, alerts, [status]]);
  // The rows that fail to the end leave open how many tries fitted in.
  if (failures < 99) expect(scene.state.dodges).toBe(failures + 1);
});

// The first two rows report their active time themselves, and the border lies between 15 and 16 s.
// A throw reports none, so what counts is the time after second 40: 55 gives 15 s and is still
// urgent, 57 gives 17 s and is not.
test.each([
  { seconds: 15, isCutShort: true },
  { seconds: 16, isCutShort: false },
  // The troops leave at second 40, and have waited until then.
  { seconds: 55, throws: true, isCutShort: true },
  { seconds: 57, throws: true, isCutShort: false },
])('a scan after $seconds s of a dodge in vain is cut short for the next try: $isCutShort', async (row) => {
  const scene = setUp(async () => {
    await new Promise((done) => setTimeout(done, row.seconds * 1000));
    if (row.throws) throw new Error('The button is gone');
    return { step: 'prepare', reason: NOTHING_FILLED, activeDurationMs: row.seconds * 1000 };
  });
  scene.start();
  await pass(1);
  // Asked for while the first dodge is still running, so the scan gets the page when that dodge
  // ends. After 5 s it looks whether anyone of higher priority is waiting, which is what would cut
  // it short.
  const scan = scene.pageLock.withPageLock(
    async () => {
      await new Promise((done) => setTimeout(done, 5_000));
      return scene.pageLock.hasWaiterAbove('HIGH');
    },
    { priority: 'HIGH' },
  );
  await pass(row.seconds + 5);
  // The second try comes in every row; the difference is whether it pushes the scan aside or waits
  // for its end.
  expect([await scan, scene.state.dodges]).toEqual([row.isCutShort, 2]);
});

// The page is held for 20 s while the loop keeps ticking. At second 15 there must be a single
// waiter, not one for each tick that has passed.
test('a page that is held for long is asked for once', async () => {
  const scene = setUp(() => SENT);
  void scene.pageLock.withPageLock(() => new Promise((done) => setTimeout(done, 20_000)));
  scene.start();
  await pass(15);
  expect(scene.pageLock.getPageLockSnapshot().waiters).toHaveLength(1);
});

// Without a target the dodge is not even started and the job stays scheduled, with one alert
// however many ticks go by. Once the target is back, the tries fail for another reason, and the
// earlier alert must not swallow that one.
test('what the owner has to set is told once, and what fails after that is news', async () => {
  const scene = setUp(() => ({ step: 'prepare', reason: NOTHING_FILLED }));
  const { targetsByVillageId } = scene.config.autoDodge;
  scene.config.autoDodge.targetsByVillageId = {};
  scene.start();
  await pass(30);
  expect([scene.status(), scene.state.dodges, scene.told.alerts]).toEqual(['scheduled', 0, ['no-target']]);
  scene.config.autoDodge.targetsByVillageId = targetsByVillageId;
  await pass(71);
  expect([scene.status(), scene.told.alerts]).toEqual(['failed', ['no-target', 'dom']]);
});

const STUCK: Ending = { step: 'prepare', reason: NOTHING_FILLED };
const SIGNED_OUT: Ending = { step: 'auth', reason: 'login-failed', loginFailed: true };
const SOME_STAY: Ending = { ...SENT, leftBehind: ['t1'] };

/**
 * One entry in tries for each try. "covered" is a try that fails because a cover goes up, and
 * lastWord is the newest activity, by default the failure that was told last.
 */
type Story = { what: string; tries: (Ending | 'covered')[]; hears: string[]; lastWord?: string };

// Troubles are told by kind. A lone STUCK is silent and a second one is told, while a cover or a
// lost sign-in is told at its first appearance. A kind that was told is not repeated, even with
// another kind in between, as the last story shows.
test.each<Story>([
  { what: 'one try fails', tries: [STUCK, SENT], hears: [], lastWord: 'troopsDodged' },
  { what: 'one try fails, and some soldiers stay', tries: [STUCK, SOME_STAY], hears: ['troops-left-behind'] },
  {
    what: 'the same failure comes again and again, and some soldiers stay',
    tries: [STUCK, STUCK, STUCK, STUCK, SOME_STAY],
    hears: ['dom', 'troops-left-behind'],
  },
  {
    what: 'tries fail, and the game does not take the send',
    tries: [STUCK, STUCK, { step: 'confirmation', reason: DEPARTURE_FAILURE.stayed }],
    hears: ['dom', 'troops-stayed'],
  },
  {
    what: 'he lifts a cover, tries fail, and some soldiers stay',
    tries: ['covered', STUCK, STUCK, STUCK, SOME_STAY],
    hears: ['page-covered', 'dom', 'troops-left-behind'],
  },
  {
    what: 'he signs in, and tries fail',
    tries: [SIGNED_OUT, SIGNED_OUT, SIGNED_OUT, STUCK, STUCK, SENT],
    hears: ['login', 'dom'],
    lastWord: 'troopsDodged',
  },
  {
    what: 'tries fail, and then he has to lift a cover and sign in',
    tries: [STUCK, STUCK, 'covered', SIGNED_OUT, STUCK, SENT],
    hears: ['dom', 'page-covered', 'login'],
    lastWord: 'troopsDodged',
  },
])('when $what, the owner hears $hears', async ({ tries, hears, lastWord = `dodgeFailed ${hears.at(-1)}` }) => {
  const scene = setUp(({ onConfirmPress }) => {
    // Tries beyond the list would succeed, but the count checked at the end has to match the list,
    // so an extra try still fails the test.
    const ending = tries[scene.state.dodges - 1] ?? SENT;
    if (ending === 'covered') {
      scene.state.phase = 'covered';
      // The cover lifts itself after 5 s. The try ends like STUCK, yet the owner hears of the
      // cover, because the phase is still "covered" when the ending is judged.
      setTimeout(() => Object.assign(scene.state, { phase: 'clear' }), 5_000);
      return STUCK;
    }
    if (ending.step.startsWith('confirm')) onConfirmPress();
    return ending;
  });
  scene.start();
  await pass(60);
  expect([scene.state.dodges, scene.told.alerts]).toEqual([tries.length, hears]);
  expect(scene.told.activity.at(-1)).toBe(lastWord);
});

// An alert given during a dry run must not silence the same failure in live mode, where it costs
// troops. Hence "dom" is expected twice, though nothing but the mode has changed.
test('what has failed in a dry run is news once troops are to leave', async () => {
  const scene = setUp(() => STUCK);
  scene.config.autoDodge.mode = 'confirm-dry-run';
  scene.start();
  await pass(20);
  expect(scene.told.alerts).toEqual(['dom']);
  scene.config.autoDodge.mode = 'live';
  await pass(20);
  expect(scene.told.alerts).toEqual(['dom', 'dom']);
});

// Second 39 is just before the troops would leave, and nothing has been told by then. By 101 the
// attack has landed, and the job has failed without a single try.
test('a dodge that is switched off ends as a failure, which the owner hears of when the troops would leave', async () => {
  const scene = setUp(() => SENT);
  scene.config.autoDodge.enabled = false;
  scene.start();
  await pass(39);
  expect(scene.told.alerts).toEqual([]);
  await pass(62);
  expect([scene.status(), scene.state.dodges, scene.told.alerts]).toEqual(['failed', 0, ['refused']]);
});

// Job A lands at 100 and B to E at the given second, which makes five dodges, or six where the
// first fails and is tried again. The other four find nobody at home. That is told once, and not
// at all if the first dodge got everybody away, since an empty village is then what was wanted.
test.each<[string, number, Ending, string[], number?]>([
  ['got everybody away', 101, SENT, []],
  ['got everybody away', 400, SENT, []],
  ['left some at home', 101, { ...SENT, leftBehind: ['t1'] }, ['troops-left-behind', 'no-troops']],
  ['left some at home', 400, { ...SENT, leftBehind: ['t1'] }, ['troops-left-behind', 'no-troops']],
  ['found nobody', 101, { step: 'prepare', reason: 'No troops available to send' }, ['no-troops']],
  ['failed', 101, { step: 'prepare', reason: NOTHING_FILLED }, ['no-troops'], 6],
])('when the first dodge %s and others land at second %i, the owner hears each thing once', async (...row) => {
  const [, second, first, alerts, dodges = 5] = row;
  const scene = setUp(({ onConfirmPress }) => {
    if (scene.state.dodges > 1) return { step: 'prepare', reason: 'No troops available to send' };
    if (first.success) onConfirmPress();
    return first;
  });
  for (const key of 'BCDE') scene.scheduler.scheduleAutoDodgeJob(attackIn(second, key));
  scene.start();
  await pass(second);
  expect([scene.state.dodges, scene.told.alerts]).toEqual([dodges, alerts]);
  expect(scene.told.activity.filter((told) => told !== 'troopsDodged')).toEqual(
    alerts.map((it) => `dodgeFailed ${it}`),
  );
});

// The alert needs the switch on, a mode that sends troops, and a target; an owner without one of
// these expects no dodge. A and B land together at 400, so three reports give one alert, while C
// at 15 is a wave of its own.
test.each<[Partial<Config['autoDodge']>, boolean]>([
  [{ enabled: true }, true],
  [{ enabled: true, mode: 'confirm-dry-run' }, false],
  [{ enabled: true, targetsByVillageId: {} }, false],
  [{ enabled: false }, false],
])('an owner who set %j hears of an attack that has no dodge, once a wave: %j', async (settings, isTold) => {
  const { config, runtime, told } = setUp(() => SENT);
  Object.assign(config.autoDodge, settings);
  for (const key of 'ABA') runtime.reportUndodgedAttack(attackIn(400, key), 'not-on-this-device');
  runtime.reportUndodgedAttack(attackIn(15, 'C'), 'late');
  await runtime.whenFailureAlertsSettled();
  expect(told.alerts).toEqual(isTold ? ['not-on-this-device', 'late'] : []);
});

// The error's text is read from the file at the moment of the throw. "stored: true" therefore
// proves that the mark was written before onConfirmPress returned, early enough for a crash right
// after the press.
test('a dodge that throws once Confirm may be pressed is not repeated, and the press was on disk before', async () => {
  const scene = setUp(({ onConfirmPress }) => {
    onConfirmPress();
    throw new Error(`stored: ${scene.stored().jobs.A.confirmPressStarted}`);
  });
  scene.start();
  await pass(101);
  expect(scene.stored().jobs.A).toMatchObject({ status: 'failed', result: { reason: 'stored: true' } });
  expect([scene.state.dodges, scene.told.alerts]).toEqual([1, ['unexpected-error']]);
});

// The clock jumps before the loop starts, and followClock moves the jobs by the same amount.
// Without that, the job would seem long past at +2 h and two hours away at -2 h.
test.each([-2, 2])('with the clock set by %i h, the troops leave when they would have', async (hours) => {
  const scene = setUp(() => SENT);
  let setByMs = hours * HOUR_MS;
  scene.state.followClock = () => {
    scene.scheduler.moveJobs(setByMs);
    // The jump is passed on once; another tick would otherwise move the jobs again.
    setByMs = 0;
  };
  vi.setSystemTime(at(0) + setByMs);
  scene.start();
  await pass(10);
  expect([scene.status(), scene.told.alerts]).toEqual(['executed', []]);
});

// The stop comes in the middle of the dodge, which learns of it through checkInterruption and ends
// as interrupted. After that the bot runs but may not act, so the job waits untouched even though
// its time passes.
test('a stop gives the job back; nothing happens to it until the bot may play again', async () => {
  const scene = setUp(({ checkInterruption }) => {
    scene.state.isRunning = false;
    const interruption = checkInterruption({ allowYield: true });
    return interruption ? interrupted(interruption) : SENT;
  });
  scene.start();
  await pass(1);
  Object.assign(scene.state, { isRunning: true, isAllowed: false });
  await pass(95);
  // 1 and 95 seconds have gone by, so it is second 96, 56 s after the troops should have left at
  // 40. The snapshot already calls the job late, while its stored status changes only once the bot
  // may act again.
  expect(scene.runtime.buildAutoDodgeSnapshotForUI()).toMatchObject({
    status: 'countdown',
    nearestJob: { secondsUntilDispatch: -56, status: 'late' },
  });
  scene.state.isAllowed = true;
  await pass(3);
  expect([scene.status(), scene.state.dodges, scene.told.alerts]).toEqual(['late', 1, ['late']]);
});

// The preparer rejects whenever the page is taken, before the dodge can start. The loop has to
// survive this and ask again, three times in 8 s, but the owner gets one alert. With the preparer
// gone, the same job goes through.
test('a page that can not be made ready is asked for at every tick, and the owner hears of it', async () => {
  const scene = setUp(() => SENT);
  const makeReady = vi.fn(() => Promise.reject(new Error('The page does not wake up')));
  scene.pageLock.setPageLockHoldPreparer(makeReady);
  scene.start();
  await pass(8);
  expect([makeReady.mock.calls.length, scene.told.alerts]).toEqual([3, ['unexpected-error']]);
  scene.pageLock.setPageLockHoldPreparer(null);
  await pass(2);
  expect(scene.status()).toBe('executed');
});

// The order of the two hooks matters: the cancel request is in force until the attack has been
// seen in a fresh list. onAttackListed outweighs it, so the second check finds no reason to stop.
test('a cancel request interrupts the dodge, unless a fresh read lists the attack', async () => {
  const answers: unknown[] = [];
  const scene = setUp(({ checkInterruption, onAttackListed }) => {
    scene.scheduler.cancelAutoDodgeJobByAttackKey('A');
    answers.push(checkInterruption({ allowYield: false }));
    onAttackListed({});
    answers.push(checkInterruption({ allowYield: false }));
    return SENT;
  });
  scene.start();
  await pass(1);
  expect(answers).toEqual(['attack-cancelled', null]);
});

// While the cover is only suspected, the job is held after its first try: at second 30 there has
// been just that one. A page that turns out clear lets the second try succeed. In the other rows
// the owner hears of the cover once, and the job has failed by second 90.
test.each<[PageCoverPhase, number, string, string[], dodges: number]>([
  ['clear', 40, 'executed', [], 2],
  ['covered', 80, 'scheduled', ['page-covered'], 2],
  ['covered', 90, 'failed', ['page-covered'], 3],
  ['suspected', 90, 'failed', ['page-covered'], 2],
])(
  'a suspected cover that turns out %s holds the job; by second %i it is %s',
  async (phase, second, status, alerts, dodges) => {
    const scene = setUp(({ onConfirmPress }) => {
      if (scene.state.phase !== 'clear') return { step: 'prepare', reason: NOTHING_FILLED };
      onConfirmPress();
      return SENT;
    });
    scene.state.phase = 'suspected';
    scene.start();
    await pass(30);
    expect([scene.status(), scene.state.dodges]).toEqual(['scheduled', 1]);
    scene.state.phase = phase;
    // The second in the table counts from the start of the test, and 30 of them are already over.
    await pass(second - 30);
    expect([scene.status(), scene.state.dodges, scene.told.alerts]).toEqual([status, dodges, alerts]);
  },
);

// Before the press, a cover holds a job for another try. After it the troops may be on their way,
// so the count must stay at 1 even when the page is clear again. An ending that names its own
// reason keeps it; the thrown input error is told as a cover.
test.each([
  { how: 'answers', alert: 'departure-unproven' },
  { how: 'throws', alert: 'page-covered' },
])('once Confirm is pressed, not even a cover lets a dodge that $how be tried again', async ({ how, alert }) => {
  const scene = setUp(({ onConfirmPress }) => {
    onConfirmPress();
    scene.state.phase = 'suspected';
    if (how === 'throws') throw pageCoveredInputError('after Confirm');
    return { step: 'confirmation', reason: DEPARTURE_FAILURE.unknown };
  });
  scene.start();
  await pass(10);
  scene.state.phase = 'clear';
  await pass(30);
  expect([scene.status(), scene.state.dodges, scene.told.alerts]).toEqual(['failed', 1, [alert]]);
});

// A job left with the press begun may or may not have sent its troops, so it is not repeated, and
// the owner is asked to look while the attack is still to come. An untouched job found at second
// 60 has missed second 40 and is late. After the landing at 100 there is nothing left to warn of.
test.each([
  { left: { status: 'executing', confirmPressStarted: true }, second: 50, alerts: ['outcome-unknown'] },
  { left: { status: 'executing', confirmPressStarted: true }, second: 101, alerts: [] },
  { left: {}, second: 60, alerts: ['late'] },
  { left: {}, second: 101, alerts: [] },
])('a restart at second $second on a job left as $left alerts $alerts', async ({ left, second, alerts }) => {
  const scene = setUp(() => SENT);
  scene.leave('A', left);
  vi.setSystemTime(at(second));
  // The second runtime reads what the first one's scheduler left on disk, but its alerts land in
  // the same told.
  const runtime = scene.compose(scene.restart());
  runtime.restoreAutoDodgeJobsFromDisk();
  // Restoring does not wait for the alerts to go out, so the test has to, before it looks at them.
  await runtime.whenFailureAlertsSettled();
  expect(scene.told.alerts).toEqual(alerts);
});
