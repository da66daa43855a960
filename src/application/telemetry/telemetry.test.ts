/*
 * Checks the chain from module events to the operational report: the health recorder keeps a
 * record per module, the lifecycle tracker ties a start time and an error message to the runtime
 * state, and the builder joins such sources into one report. Fixed clocks and small stub sources
 * make the results exact. The last tests measure a valid report or game part in bytes and set the
 * cap at, just above or just below that size.
 */
import { expect, test } from 'vitest';
import {
  reportAutoDodgeJobHealth,
  reportAutoDodgeLateOnRestore,
  reportNpcCheckHealth,
  reportQueueTaskHealth,
  reportSessionUnavailable,
  reportWorkerCycleHealth,
} from '../../core/moduleHealth.ts';
import { jsonBytes } from '../../modules/gameTelemetry/gamePart.ts';
import { createRuntimeState } from '../runtimeState.ts';
import { createLifecycleSinceTracker } from './lifecycleSince.ts';
import { createModuleHealthRecorder, type ModuleHealth } from './moduleHealthRecorder.ts';
import { createOperationalTelemetryBuilder, type OperationalTelemetrySources } from './operationalTelemetry.ts';

const NOTHING = { lastOkAt: null, lastErrorCode: null, lastErrorAt: null, errorStreak: 0 };
/**
 * The default time 5 is the recorder's clock in the health test. Rows that pass 3 expect the
 * completion time that the report itself brought.
 */
const failed = (lastErrorCode: string, errorStreak = 1, lastErrorAt = 5) => ({
  lastErrorCode,
  errorStreak,
  lastErrorAt,
});

/**
 * Runs one whole cycle. Several task errors in it still count as one failure: 'FIRST' and 'SECOND'
 * give a streak of 1, with the later code kept.
 */
function cycle(recorder: ModuleHealth, key: string, ...taskErrors: string[]): void {
  recorder.beginCycle(key);
  for (const code of taskErrors) reportQueueTaskHealth(recorder, key, { threw: true, error: { code } });
  reportWorkerCycleHealth(recorder, key, {});
}
const npc = (lastStatus: string) => (recorder: ModuleHealth) =>
  reportNpcCheckHealth(recorder, { lastStatus, lastCompletedAt: 3, lastResult: { reason: 'It went wrong' } });
const dodge = (status: string) => (recorder: ModuleHealth) =>
  reportAutoDodgeJobHealth(recorder, () => ({ status, completedAt: 3 }), 'job');

test.each<[why: string, key: string, report: (recorder: ModuleHealth) => void, record: object]>([
  ['a cycle fails once', 'military', (one) => cycle(one, 'military', 'FIRST', 'SECOND'), failed('SECOND')],
  [
    'an ok ends the streak and leaves the error',
    'build',
    (one) => [['BAD'], ['BAD'], []].map((errors) => cycle(one, 'build', ...errors)),
    { ...failed('BAD', 0), lastOkAt: 5 },
  ],
  [
    'a cycle without a session is not ok',
    'farm',
    (one) => {
      // The cycle is closed as usual after the session was reported missing, and that closing must
      // not set lastOkAt.
      one.beginCycle('farm');
      reportSessionUnavailable(one, 'farm');
      reportWorkerCycleHealth(one, 'farm', { result: null });
    },
    failed('SESSION_UNAVAILABLE'),
  ],
  ['the hero has no record', 'hero', (one) => cycle(one, 'hero', 'BAD'), {}],
  ['a check that was off', 'npc', npc('disabled'), {}],
  ['a check without need', 'npc', npc('skipped-below-threshold'), { lastOkAt: 3 }],
  ['a failed check', 'npc', npc('failed'), failed('UNCLASSIFIED', 1, 3)],
  ['a dodge without troops', 'autoDodge', dodge('skipped-no-troops'), { lastOkAt: 3 }],
  ['a cancelled dodge', 'autoDodge', dodge('cancelled'), {}],
  ['a failed dodge', 'autoDodge', dodge('failed'), failed('AUTODODGE_FAILED', 1, 3)],
  [
    'more late dodges than are counted',
    'autoDodge',
    (one) => [2_000, 1].map((lateOnRestoreCount) => reportAutoDodgeLateOnRestore(one, { lateOnRestoreCount })),
    failed('AUTODODGE_LATE', 1_000),
  ],
])('health: %s', (_why, key, report, record) => {
  const recorder = createModuleHealthRecorder({ now: () => 5 });
  report(recorder);
  // Each row names only the fields that differ from an untouched record, so {} means that the
  // event left no trace.
  expect(recorder.getModuleHealth(key)).toEqual({ ...NOTHING, ...record });
});

test('an error message belongs to the state that it came with', () => {
  const runtimeState = createRuntimeState({ now: () => 1 });
  const tracker = createLifecycleSinceTracker({ runtimeState, now: () => 2 });
  // Each start passes through 'starting', and the message is set before the final state is
  // entered.
  const startInto = (state: 'error' | 'auth-failed' | 'running', message?: string) => {
    runtimeState.moveTo('starting');
    if (message) runtimeState.setLastErrorMessage(message);
    runtimeState.moveTo(state);
    return tracker.getCurrentStateErrorMessage();
  };
  expect(tracker.getSince()).toBe(1);
  // The calls run in order on one shared state. The second brings no message and must yield null,
  // not the 'one' of the start before it.
  const messages = [startInto('error', 'one'), startInto('auth-failed'), startInto('auth-failed', 'two')];
  expect([...messages, startInto('running'), tracker.getSince()]).toEqual(['one', null, 'two', null, 2]);
});

const GAME = { schema: 1, builtAt: 'now' } as const;

/**
 * A change replaces single sources. The defaults mix valid values with ones that the report must
 * tidy or leave out, such as the channel 'nightly' and the arch 'X 64'.
 */
function report(change: Partial<OperationalTelemetrySources> = {}) {
  const desired = { farm: true, build: false, military: false, npc: false, attackDetection: true, autoDodge: false };
  return createOperationalTelemetryBuilder({
    getAppVersion: () => '1.2.3-beta.1',
    getReleaseChannel: () => 'nightly',
    isPackaged: () => false,
    getPlatform: () => 'linux',
    getArch: () => 'X 64',
    getRuntimeState: () => 'error',
    getRuntimeSince: () => 0,
    isInspectionActive: () => false,
    getRuntimeLastError: () => 'gameplay-start-refused',
    getWorldHost: () => ' TS1.travian.com ',
    getLocalHostname: () => 'desk',
    getDesiredModules: () => desired,
    // Throws for 'build' alone. The expected report then lacks only that module's `effective`, so
    // one failing source doesn't cost the rest.
    isModuleEffective: (key) => (key === 'build' ? expect.unreachable() : false),
    healthRecorder: createModuleHealthRecorder(),
    getGame: () => null,
    now: () => 1_000,
    ...change,
  }).build();
}

test('a report holds what its sources say validly', () => {
  const entry = (desired: boolean) => ({ desired, effective: false, ...NOTHING });
  const on = entry(true);
  const off = entry(false);
  const build = { desired: false, ...NOTHING };
  // The strict comparison also fails on keys that hold undefined, so a rejected value has to be
  // absent altogether.
  expect(report()).toStrictEqual({
    schema: 1,
    sentAt: '1970-01-01T00:00:01.000Z',
    app: { version: '1.2.3-beta.1', packaged: false, platform: 'linux' },
    runtime: {
      state: 'error',
      since: '1970-01-01T00:00:00.000Z',
      inspection: false,
      lastErrorCode: 'GAMEPLAY_START_REFUSED',
    },
    world: { host: 'ts1.travian.com' },
    modules: { farm: on, build, military: off, npc: off, attackDetection: on, autoDodge: off },
  });
});

test.each([null, 'www.travian.com', 'lobby.legends.travian.com', 'ts1.example.com', 'desk.travian.com'])(
  '%s is no world',
  (host) => expect(report({ getWorldHost: () => host })?.world).toEqual({ host: null }),
);

// A part that fits to the byte stays, and one byte less drops it. The last row's longer text adds
// 12 bytes, well within the 99 to spare, so its content and not its size is the reason.
test.each([
  { outcome: { game: GAME }, spare: 0, game: GAME },
  { outcome: { game: GAME }, spare: -1, gameDroppedCode: 'GAME_OVER_CAP' },
  { outcome: { droppedCode: 'GAME_OVER_CAP' }, spare: 0, gameDroppedCode: 'GAME_OVER_CAP' },
  { outcome: { game: { ...GAME, builtAt: 'travian_session' } }, spare: 99, gameDroppedCode: 'GAME_SECRET_DROPPED' },
] as const)('a game part $outcome with $spare bytes to spare', ({ outcome, spare, ...expected }) => {
  const { game, gameDroppedCode } = report({ getGame: () => outcome, gameMaxBytes: jsonBytes(GAME) + spare }) ?? {};
  expect({ game, gameDroppedCode }).toEqual(expected);
});

test('there is no report that is too large, or in which something looks secret', () => {
  const maxBytes = jsonBytes(report() ?? {});
  // The cap was measured without a game part, so adding one must not cost the whole report.
  expect(report({ maxBytes, getGame: () => ({ game: GAME }) })).not.toBeNull();
  expect(report({ maxBytes: maxBytes - 1 })).toBeNull();
  // A suspicious text outside the game part voids the entire report, whereas inside it only the
  // game part is dropped.
  expect(report({ getRuntimeLastError: () => 'TRAVIAN_PASSWORD' })).toBeNull();
});
