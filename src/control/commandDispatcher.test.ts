/*
 * Checks the command dispatcher from outside, through executeControlCommand alone. createScene
 * builds a dispatcher for which everything is ready, and each test overrides just the conditions
 * it is about. The tests cover the order of the gates, the translation of a module's answer, the
 * options let through, and the lock that admits one command at a time. Console errors are
 * collected in one shared array, emptied before each test, so a test can also prove that nothing
 * was logged.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { createInspectionPolicy } from '../application/inspectionPolicy.ts';
import type { LifecycleState } from '../application/runtimeState.ts';
import type { SharedOperationalState } from '../application/sharedOperationalState.ts';
import { INACTIVE_SHARED_CONTROL } from '../application/unshared.fixture.ts';
import type { GamePage } from '../utils/gamePage.ts';
import type { JsonRecord } from '../utils/readers.ts';
import { type CommandRunners, createCommandDispatcher } from './commandDispatcher.ts';
import { CONTROL_COMMANDS } from './controlCommands.ts';

/**
 * Describes only what differs from a fully ready bot; fields left out take the defaults in
 * createScene.
 */
type Scene = {
  state?: LifecycleState;
  isInspecting?: boolean;
  hasPage?: boolean;
  villagesReady?: boolean;
  /** The gate's answer; null when it fails. */
  gameplay?: string | null;
  shared?: Partial<SharedOperationalState>;
  commands?: CommandRunners;
};

/**
 * An empty object is enough, since the dispatcher only checks that a page is there and hands it
 * on.
 */
const page = {} as GamePage;
const errors: string[] = [];

beforeEach(() => {
  // Empties the array in place, because the spy and the assertions hold on to this same array.
  errors.length = 0;
  vi.spyOn(console, 'error').mockImplementation((line) => errors.push(line));
});
afterEach(() => vi.restoreAllMocks());

/** A bot that can do everything; each test takes something away. */
function createScene({
  state = 'running',
  isInspecting = false,
  hasPage = true,
  villagesReady = true,
  gameplay = 'gameplay-allowed',
  shared,
  commands = {},
}: Scene = {}) {
  // Gives each known command a runner that succeeds. The answer has both ok and accepted because
  // some commands are judged by one and some by the other. A scene's own runners are spread over
  // these, so an entry set to undefined takes a runner away.
  const served = Object.keys(CONTROL_COMMANDS).map((name) => [name, () => ({ ok: true, accepted: true })]);
  return createCommandDispatcher({
    runtimeState: { getLifecycleState: () => state, isVillagesReady: () => villagesReady },
    inspectionPolicy: createInspectionPolicy({ isInspectionModeActive: () => isInspecting }),
    authorizeGameplay() {
      // Throwing here imitates a gate that is itself broken, which must end as a refusal and not
      // as permission.
      if (gameplay === null) throw new Error('no gate');
      return { allowed: gameplay === 'gameplay-allowed', code: gameplay } as never;
    },
    getActiveControlPage: () => (hasPage ? page : null),
    buildControlStatusSnapshot: () => 'snapshot',
    commands: { ...Object.fromEntries(served), ...commands },
    sharedOperationalState: { ...INACTIVE_SHARED_CONTROL, ...shared },
  });
}

/**
 * Turns shared control on with a toggle that succeeds; whatever else the dispatcher asks comes
 * from the inactive fixture.
 */
const SHARED = { isSharedControlActive: () => true, toggleModule: async () => ({ ok: true }) as const };

describe('the gates, in their order', () => {
  // Fails four gates at once: lifecycle, page, villages and gameplay. The reason a command then
  // gets shows which gate is asked first, and an accepted command shows that it passes none of
  // them.
  const nothing: Scene = {
    state: 'stopped',
    hasPage: false,
    villagesReady: false,
    gameplay: 'gameplay-blocked-app-not-ready',
  };

  // Rows build on each other. With everything missing, farm.run-now is refused as bot-not-ready;
  // with only the state set to running, the same command gets as far as the gameplay gate,
  // although the page is missing too. farm.toggle in that scene fails on the page instead, so it
  // does not ask for gameplay. The name toString guards against accepting names that every object
  // inherits.
  test.each<{ name: string; scene: Scene; reason: string | null }>([
    { name: 'farm.explode', scene: { ...nothing, isInspecting: true }, reason: 'unknown-command' },
    { name: 'toString', scene: {}, reason: 'unknown-command' },
    { name: 'farm.toggle', scene: { ...nothing, isInspecting: true }, reason: 'inspection-mode-active' },
    { name: 'automation.stop-all', scene: { isInspecting: true }, reason: 'inspection-mode-active' },
    { name: 'build.snapshot.refresh', scene: { isInspecting: true }, reason: null },
    { name: 'villageOverview.refresh', scene: { isInspecting: true }, reason: null },
    { name: 'villages.capital.refresh', scene: { isInspecting: true }, reason: null },
    { name: 'automation.stop-all', scene: nothing, reason: null },
    { name: 'farm.toggle', scene: { ...nothing, shared: SHARED }, reason: null },
    { name: 'sendAll.toggle', scene: { ...nothing, shared: SHARED }, reason: 'bot-not-ready' },
    { name: 'farm.run-now', scene: nothing, reason: 'bot-not-ready' },
    { name: 'farm.strategy.bounty', scene: { ...nothing, state: 'stopping' }, reason: null },
    { name: 'farm.toggle', scene: { state: 'stopping' }, reason: 'bot-not-ready' },
    { name: 'farm.run-now', scene: { ...nothing, state: 'running' }, reason: 'gameplay-blocked-app-not-ready' },
    { name: 'npcExchange.run-now', scene: { ...nothing, state: 'running' }, reason: 'gameplay-blocked-app-not-ready' },
    { name: 'npcExchange.run-now', scene: { gameplay: null }, reason: 'gameplay-gate-unavailable' },
    { name: 'farm.toggle', scene: { ...nothing, state: 'running' }, reason: 'no-active-page' },
    { name: 'autoDodge.toggle', scene: { hasPage: false }, reason: 'no-active-page' },
    { name: 'build.toggle', scene: { ...nothing, state: 'running' }, reason: null },
    { name: 'market.run-now', scene: { hasPage: false, villagesReady: false }, reason: 'no-active-page' },
    { name: 'market.run-now', scene: { villagesReady: false }, reason: 'villages-not-ready' },
    { name: 'npcExchange.run-now', scene: { villagesReady: false }, reason: 'villages-not-ready' },
    { name: 'villages.capital.refresh', scene: { villagesReady: false }, reason: 'villages-not-ready' },
    { name: 'hero.toggle', scene: { commands: { 'hero.toggle': undefined } }, reason: 'command-failed' },
  ])('$name: $reason', async ({ name, scene, reason }) => {
    const answer = await createScene(scene).executeControlCommand(name);
    // A null reason means the command must succeed. toMatchObject ignores further fields, because
    // this table is about the gates and not about the full answer.
    expect(answer).toMatchObject(
      reason === null ? { success: true, command: name, snapshot: 'snapshot' } : { success: false, reason },
    );
  });
});

test('the switches of a shared workspace change there, whether or not the bot plays', async () => {
  const toggleModule = vi.fn(async () => ({ ok: true }) as const);
  const { executeControlCommand } = createScene({
    state: 'stopped',
    hasPage: false,
    shared: { ...SHARED, toggleModule },
  });
  // Taken from the command table, so a newly added toggle is tried here without being listed.
  const toggles = Object.keys(CONTROL_COMMANDS).filter((name) => name.endsWith('.toggle'));
  for (const name of toggles) await executeControlCommand(name);
  // Toggles that belong to no shared module, such as sendAll.toggle, are refused because the bot
  // is stopped, and so leave no call. The order is that of the command table.
  expect(toggleModule.mock.calls.flat()).toEqual(['farm', 'build', 'military', 'hero', 'autoDodge', 'npc']);
});

// Shows how a raw answer is judged. A plain false from a toggle is a success whose result is
// false, not a failure. A retryAtMs of 5 is kept but NaN is dropped, and a snapshot inside a
// refusal never gets out. For npcExchange.run-now the accepted snapshot becomes the result.
test.each<{ name: string; answer: unknown; expected: JsonRecord }>([
  { name: 'farm.toggle', answer: false, expected: { success: true, result: false } },
  {
    name: 'farm.run-now',
    answer: { accepted: true, result: { count: 2 }, snapshot: 'old' },
    expected: { success: true, result: { count: 2 } },
  },
  {
    name: 'farm.run-now',
    answer: { accepted: false, reason: 'dodge-reserved', retryAtMs: 5, result: null, snapshot: 'old' },
    expected: { success: false, reason: 'dodge-reserved', retryAtMs: 5 },
  },
  { name: 'farm.run-now', answer: { accepted: false }, expected: { success: false, reason: 'command-failed' } },
  {
    name: 'build.snapshot.refresh',
    answer: { ok: false, reason: 'village-id-required', retryAtMs: Number.NaN },
    expected: { success: false, reason: 'village-id-required' },
  },
  {
    name: 'villages.capital.refresh',
    answer: { ok: false, reason: 'world-changed' },
    expected: { success: false, reason: 'world-changed', result: { ok: false, reason: 'world-changed' } },
  },
  {
    name: 'npcExchange.run-now',
    answer: { accepted: false, reason: 'confirmation-required', decision: { remaining: 0 }, snapshot: 'old' },
    expected: { success: false, reason: 'confirmation-required', decision: { remaining: 0 } },
  },
  {
    name: 'npcExchange.run-now',
    answer: { accepted: true, snapshot: 'npc' },
    expected: { success: true, result: 'npc' },
  },
  { name: 'market.run-now', answer: undefined, expected: { success: false, reason: 'command-failed', result: null } },
  {
    name: 'automation.stop-all',
    answer: { ok: false, code: 'shared-operational-state-conflict', current: { revision: 3 } },
    expected: { success: false, reason: 'shared-operational-state-conflict', current: { revision: 3 } },
  },
])('$name makes of $answer', async ({ name, answer, expected }) => {
  // Successful rows also expect the command name and the fresh snapshot. For a refusal this is
  // false, and spreading false adds nothing.
  const success = expected.success === true && { command: name, snapshot: 'snapshot' };
  const { executeControlCommand } = createScene({ commands: { [name]: async () => answer } });
  // toEqual rejects extra fields, so a leftover such as the old snapshot would fail the row.
  expect(await executeControlCommand(name)).toEqual({ ...expected, ...success });
  // A refusal that a module gives is an ordinary answer and must not be logged as an error.
  expect(errors).toEqual([]);
});

test('only two options reach a command, and a confirmation must be one', async () => {
  const run = vi.fn(() => ({ accepted: true }));
  const { executeControlCommand } = createScene({ commands: { 'npcExchange.run-now': run } });
  await executeControlCommand('npcExchange.run-now', { confirmed: 'true', villageId: '7', force: true });
  await executeControlCommand('npcExchange.run-now', { confirmed: true });
  // Only the boolean true counts as a confirmation, so the string 'true' arrives as false. The
  // village id passes unchanged, and force is dropped.
  expect(run.mock.calls).toEqual([
    [page, { confirmed: false, villageId: '7' }],
    [page, { confirmed: true, villageId: undefined }],
  ]);
});

test('one command at a time, and nothing holds up what only switches off', async () => {
  // Starts as an empty function so that the variable has a value for the type checker; the promise
  // callback runs at once and replaces it with the real resolve.
  let finishFarm = (_answer: object) => {};
  const farmRun = new Promise<object>((resolve) => {
    finishFarm = resolve;
  });
  // An object whose value the test flips, so that toggling hero first means switching off and
  // later switching on.
  const isHeroOn = { value: true };
  const { executeControlCommand } = createScene({
    shared: { ...SHARED, toggleDisarms: () => isHeroOn.value, setModule: async () => ({ ok: true }) },
    commands: { 'farm.run-now': () => farmRun },
  });
  // Deliberately not awaited: the dispatcher takes its lock before it first waits, so the farm run
  // is already in flight when the next command comes.
  const running = executeControlCommand('farm.run-now');
  expect(await executeControlCommand('sendAll.toggle')).toEqual({ success: false, reason: 'command-in-progress' });
  expect(await executeControlCommand('hero.toggle')).toMatchObject({ success: true });
  isHeroOn.value = false;
  // The same command that just passed is refused now, because with hero off the toggle would
  // switch it on.
  expect(await executeControlCommand('hero.toggle')).toEqual({ success: false, reason: 'command-in-progress' });
  expect(await executeControlCommand('automation.stop-all')).toMatchObject({ success: true });
  // Repeated after two commands that only switch off: their end must not release the lock the farm
  // run still holds.
  expect(await executeControlCommand('sendAll.toggle')).toEqual({ success: false, reason: 'command-in-progress' });

  finishFarm({ accepted: true });
  expect(await running).toMatchObject({ success: true });
  // Switching hero on works once the farm run has settled, which shows that the lock was released.
  expect(await executeControlCommand('hero.toggle')).toMatchObject({ success: true });
});

test('a command that throws, or gives no answer, frees the way for the next', async () => {
  const { executeControlCommand } = createScene({
    commands: {
      'build.toggle': () => {
        throw new Error('no disk');
      },
      'farm.run-now': () => null,
    },
  });
  for (const name of ['build.toggle', 'farm.run-now']) {
    // The second name would get command-in-progress if the first failure had left the lock set.
    expect(await executeControlCommand(name)).toEqual({ success: false, reason: 'command-failed' });
  }
  // Both failures are logged, with the thrown message or with a fixed text for a missing answer,
  // while the caller sees just command-failed.
  expect(errors).toEqual([
    '❌ CONTROL UI | Command "build.toggle" failed: no disk',
    '❌ CONTROL UI | Command "farm.run-now" failed: the module gave no answer',
  ]);
  expect(await executeControlCommand('military.toggle')).toMatchObject({ success: true });
});
