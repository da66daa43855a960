/*
 * Runs the actions and loads of the shared account screen against made-up commands, with no
 * elements. `open` builds the state, loads everything once and returns the buttons, the mocks and
 * `shown`, which builds the view model anew from the state at each call. The tests swap single
 * commands or hold an answer back, to fix what happens when answers overlap, fail, hang or are
 * refused.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { DualAuditAnswer, DualOverviewAnswer } from '../../../src/application/workspace/account/terms.ts';
import { type CommandTargets, createCommandObject } from '../../../src/control/commandObject.ts';
import { sharedAccountCommands } from '../../preview/sharedAccount.ts';
import { madeUpEvent, madeUpOverview } from '../../preview/sharedAccountRecords.ts';
import { createDualActions } from './actions.ts';
import { createDualLoads } from './loads.ts';
import { buildDualViewModel } from './model/pageModel.ts';
import { createDualViewUiState } from './model/state.ts';

const { executor } = madeUpOverview();

afterEach(() => {
  vi.useRealTimers();
});

/** The screen without its elements, loaded once; `answers` may be changed on the way. */
async function open(replaced: CommandTargets = {}) {
  const answers = { ...sharedAccountCommands('owner'), ...replaced };
  // Each wrapper looks its command up by name at the moment of the call. That is why a test can
  // assign to `answers` after `open` and the actions use the new one.
  const following = Object.keys(answers).map((name) => [
    name,
    (...args: unknown[]) => Reflect.get(answers, name)(...args),
  ]);
  const commands = createCommandObject(Object.fromEntries(following));
  const ui = createDualViewUiState();
  const nothing = async () => {};
  const reset = vi.fn();
  const confirm = vi.fn(async () => true);
  const common = { ui, commands, draw() {} };
  const loads = createDualLoads({ ...common, workspace: { load: nothing }, webAccess: { load: nothing, reset } });
  const actions = createDualActions({ ...common, loads, confirm, status: { refresh: nothing } });
  await loads.refreshEverything();
  return { ui, answers, loads, reset, confirm, ...actions, shown: () => buildDualViewModel(ui) };
}

/**
 * A promise that the test settles by hand through `give`. The executor runs at once, so `give` is
 * the real resolver before the return. Left alone, it stands for a call that hangs.
 */
function later<Answer>() {
  let give: (answer: Answer) => void = () => {};
  const answer = new Promise<Answer>((resolve) => {
    give = resolve;
  });
  return { answer: () => answer, give };
}

test('of two overviews the later one counts, also when it arrives first', async () => {
  const { answers, loads, shown } = await open();
  const slow = later<DualOverviewAnswer>();
  answers.getDualOverview = slow.answer;
  // The slow overview arrives last but was asked for first, so the holder 'ravi-1' from the later
  // request must stay.
  const first = loads.poll();
  answers.getDualOverview = () => madeUpOverview({ holder: 'ravi-1' });
  await loads.followWorkspaceChange();
  slow.give(madeUpOverview());
  await first;
  expect(shown().ready?.summary.controller?.label).toBe('Ravi · Office desk');
});

test('a service that answers only after the next poll has begun is not shown as it was before', async () => {
  const { answers, loads, shown } = await open();
  const hung = later<DualOverviewAnswer>();
  answers.getDualOverview = hung.answer;
  const first = loads.poll();
  // The second poll never gets an answer. If only the newest request counted, the failure from the
  // first would be dropped and the screen would go on as before.
  answers.getDualOverview = later<DualOverviewAnswer>().answer;
  void loads.poll();
  hung.give({ ok: false, code: 'NETWORK_ERROR', executor, identity: null });
  await first;
  expect(shown()).toMatchObject({ problemKey: 'dual.problem.network', ready: null });
});

test.each<[string, DualOverviewAnswer, boolean]>([
  ['a network failure', { ok: false, code: 'NETWORK_ERROR', executor, identity: null }, false],
  ['a lost credential', { ok: false, code: 'CREDENTIAL_ABSENT', executor, identity: null }, true],
  ['another viewer', madeUpOverview({ viewer: 'dana-1' }), true],
])('after %s (%#) a page of activity that was still out', async (_, overview, isForgotten) => {
  const { ui, answers, loads, buttons, reset } = await open();
  const slow = later<DualAuditAnswer>();
  answers.getDualAuditPage = slow.answer;
  answers.getDualOverview = () => overview;
  // Two presses while the page is out. A kept list ends with six events and no reset of the web
  // access; a forgotten one stays empty, though the page arrives afterwards.
  const older = [buttons.loadMoreAudit(), buttons.loadMoreAudit()];
  await loads.poll();
  slow.give({ ok: true, events: [madeUpEvent('MEMBER_JOINED')], nextCursor: null });
  await Promise.all(older);
  expect([ui.audit.events.length, reset.mock.calls.length]).toEqual(isForgotten ? [0, 1] : [6, 0]);
});

// Cancelling is no error and leaves no text. With `left` false a notice stands beside the error;
// with `left` true the error stands alone and the workspace is forgotten, which the single reset
// shows.
test.each([
  ['dual-cancelled', false, null, null],
  ['dual-release-unconfirmed', false, 'dual.problem.releaseUnconfirmed', 'dual.notice.leaveNotCompleted'],
  ['dual-leave-cleanup-failed', true, 'dual.problem.leaveCleanupFailed', null],
] as const)('a leave that ends with %s', async (code, left, error, notice) => {
  const { buttons, shown, reset } = await open({ leaveDualWorkspace: () => ({ ok: false, code, left }) });
  await buttons.leaveWorkspace();
  expect(shown()).toMatchObject({ actionErrorKey: error, actionNoticeKey: notice });
  expect(reset).toHaveBeenCalledTimes(left ? 1 : 0);
});

test('a transfer goes only to another active device; where it stopped is said until the next action', async () => {
  const transfer = vi.fn(() => ({ ok: false, code: 'NETWORK_ERROR', failedStep: 'eligibility' }) as const);
  const { transferTo, setPolicy, shown } = await open({ forceTransferDualControl: transfer });
  // The first two never reach the command, because `transferTo` stops at a choice that is missing,
  // disabled or already checked.
  for (const device of ['olive-1', 'marta-1', 'dana-2']) await transferTo(device);
  expect(transfer.mock.calls).toEqual([[{ targetDeviceId: 'dana-2' }]]);
  expect(shown()).toMatchObject({ actionStepKey: 'dual.executor.failedStep.eligibility', actionNoticeKey: null });
  await setPolicy(true);
  expect(shown()).toMatchObject({ actionStepKey: null, actionErrorKey: null, actionNoticeKey: 'dual.notice.saved' });
});

test.each([
  { action: 'revokeMember', command: 'revokeDualMember', why: 'a dialog may be open' },
  { action: 'releaseControl', command: 'releaseDualControl', why: 'the bot stops first' },
] as const)('$action keeps others out until its limit, which is longer as $why', async ({ action, command }) => {
  vi.useFakeTimers();
  const hang = vi.fn(later<never>().answer);
  // One mock stands behind both commands, so a single call proves that the policy change was
  // turned away while the first action was busy.
  const { buttons, setPolicy, shown } = await open({ [command]: hang, setDualSettingsPolicy: hang });
  const both = [buttons[action]('ravi'), setPolicy(true)];
  await vi.advanceTimersByTimeAsync(239_000);
  expect([hang.mock.calls.length, shown().ready?.isBusy]).toEqual([1, true]);
  // This completes 240 000 ms, the longer limit. The ordinary one of 20 000 ms would have ended
  // the action well before the check above.
  await vi.advanceTimersByTimeAsync(1000);
  await Promise.all(both);
  expect(shown()).toMatchObject({ actionErrorKey: 'dual.problem.timeout', ready: { isBusy: false } });
});

test('a decision names the revision that was shown; a call that fails is a problem like any other', async () => {
  const publish = vi.fn(() => Promise.reject(new Error('gone')));
  const { buttons, shown } = await open({ publishDualSharedSettings: publish });
  await buttons.publishSettings();
  // 14 is the revision of the loaded settings. The rejection is caught in the bridge and reaches
  // the state as a code.
  expect([publish.mock.calls, shown().actionErrorKey]).toEqual([
    [[{ expectedRevision: 14 }]],
    'dual.problem.unavailable',
  ]);
});

test('all is stopped only after a yes, and a refusal stands in the card until it is reloaded', async () => {
  const code = 'shared-operational-state-conflict';
  const { ui, answers, buttons, confirm } = await open({ stopAllAutomation: () => ({ ok: false, code }) });
  confirm.mockResolvedValueOnce(false);
  await buttons.stopAll();
  expect(ui.operational.errorCode).toBeNull();
  // Only the first answer of `confirm` was replaced, so this one is a yes. The code outlasts the
  // load that `stopAll` does itself; the reload button clears it.
  await buttons.stopAll();
  expect([ui.operational.errorCode, ui.actionNoticeKey]).toEqual([code, null]);
  await buttons.reloadOperational();
  expect(ui.operational.errorCode).toBeNull();
  answers.stopAllAutomation = () => ({ ok: true });
  await buttons.stopAll();
  expect(ui.actionNoticeKey).toBe('dual.notice.stoppedAll');
});
