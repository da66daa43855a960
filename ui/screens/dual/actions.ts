/*
 * Carries out what the owner presses on the shared account screen. An action that changes
 * something passes through `run` or `stopAll`, which let one through at a time by `ui.busyAction`,
 * call the back end with a time limit, write the outcome into `ui` and load the state anew. The
 * helpers before `run` add what is needed first: `decide` a settings revision, `transferTo` a
 * valid choice. Callers get no outcome back; it is read from `ui`.
 */
import type { DualTransferStep } from '../../../src/application/workspace/account/terms.ts';
import type { TextKey } from '../../i18n/dictionaries.ts';
import { translate } from '../../i18n/translate.ts';
import type { Page } from '../../shell/page.ts';
import { callDualBridge, DUAL_VIEW_LIFECYCLE_TIMEOUT_MS, DUAL_VIEW_TIMEOUT_MS } from './bridge.ts';
import type { DualLoads } from './loads.ts';
import { buildDualViewModel } from './model/pageModel.ts';
import type { DualUi } from './model/state.ts';

export type DualActions = ReturnType<typeof createDualActions>;

/** What a button names in its `data-dual-action`. */
export type ButtonAction = keyof DualActions['buttons'];

export type DualActionsDeps = Pick<Page, 'commands' | 'confirm'> & {
  ui: DualUi;
  loads: DualLoads;
  status: Pick<Page['status'], 'refresh'>;
  draw(): void;
};

/**
 * `left` may be true on a failure as well: the workspace was left, but the operation did not end
 * well.
 */
type Outcome =
  | { ok: true; left?: boolean; changed?: boolean }
  | { ok: false; code: string; left?: boolean; failedStep?: DualTransferStep };

/**
 * A plain key is shown on success only. A function is asked on failure too, and may return null
 * for no notice.
 */
type Notice = TextKey | ((outcome: Outcome) => TextKey | null);

/** One at a time. Those that remove or preempt somebody are confirmed by the back end, in the host's own dialog. */
export function createDualActions({ ui, commands, loads, status, confirm, draw }: DualActionsDeps) {
  return {
    buttons: {
      refresh: loads.refreshEverything,
      loadMoreAudit: loads.loadOlderAudit,
      reloadOperational() {
        // Cleared here and not by the load, because `stopAll` loads right after storing a refusal
        // that has to stay visible.
        ui.operational.errorCode = null;
        return loads.loadOperationalState();
      },
      stopAll,
      releaseControl: () => runLong('releaseControl', commands.releaseDualControl, 'dual.notice.controlReleased'),
      forceRelease: () => runLong('forceRelease', commands.forceReleaseDualControl, 'dual.notice.forceReleased'),
      revokeMember: (memberId: string) =>
        runLong('revokeMember', () => commands.revokeDualMember(memberId), 'dual.notice.memberRevoked'),
      publishSettings: () =>
        decide('publishSettings', commands.publishDualSharedSettings, 'dual.notice.settingsPublished'),
      applySettings: () => decide('applySettings', commands.applyDualSharedSettings, 'dual.notice.settingsApplied'),
      leaveWorkspace: () => runLong('leaveWorkspace', commands.leaveDualWorkspace, dualLeaveNoticeKey),
      disableSharedAccess: () => runLong('disableSharedAccess', commands.disableDualSharedAccess, dualDisableNoticeKey),
    },
    setPolicy: (allowAll: boolean) =>
      run('settingsPolicy', () => commands.setDualSettingsPolicy(allowAll), 'dual.notice.saved'),
    setPermission: (memberId: string, mayEdit: boolean) =>
      run('settingsPermission', () => commands.setDualSettingsPermission(memberId, mayEdit), 'dual.notice.saved'),
    transferTo,
  };

  async function transferTo(deviceId: string): Promise<void> {
    // A choice is only a request: the radios go back to the holder until an overview names another.
    draw();
    const rows = buildDualViewModel(ui).ready?.members ?? [];
    const option = rows.flatMap(({ radio, devices }) => radio ?? devices).find((one) => one.deviceId === deviceId);
    // An unknown device, a disabled one and the present holder cause no request.
    if (!option || option.disabled || option.checked) return;
    await runLong('forceTransfer', () => commands.forceTransferDualControl(deviceId), 'dual.notice.transferred');
  }

  // Names the revision held at the press, so the back end is told which settings the decision is
  // about. With no settings loaded nothing is sent.
  async function decide(name: string, call: (revision: number) => Promise<Outcome>, notice: Notice): Promise<void> {
    const { settings } = ui.shared;
    if (settings) await run(name, () => call(settings.revision), notice);
  }

  async function stopAll(): Promise<void> {
    const isConfirmed = await confirm({
      title: translate('dual.operational.stopAllConfirm.title'),
      body: translate('dual.operational.stopAllConfirm.body'),
      cancelLabel: translate('dual.confirm.cancel'),
      confirmLabel: translate('dual.operational.stopAll'),
    });
    // Another action may have begun while the dialog was open, so busy is tested after the answer.
    if (!isConfirmed || ui.busyAction) return;
    ui.operational.errorCode = null;
    const answer = await whileBusy('stopAll', () => callDualBridge(commands.stopAllAutomation));
    if (answer.ok) ui.actionNoticeKey = 'dual.notice.stoppedAll';
    else ui.operational.errorCode = answer.code;
    await loads.loadOperationalState();
    await status.refresh();
  }

  function runLong(name: string, call: () => Promise<Outcome>, notice: Notice): Promise<void> {
    return run(name, call, notice, DUAL_VIEW_LIFECYCLE_TIMEOUT_MS);
  }

  // The test of `busyAction` and its setting in `whileBusy` have no await between them, so of two
  // calls in a row the second returns without a request. A cancelled call writes neither error nor
  // notice, but is followed by a refresh as well.
  async function run(name: string, call: () => Promise<Outcome>, notice: Notice, timeoutMs = DUAL_VIEW_TIMEOUT_MS) {
    if (ui.busyAction) return;
    const outcome: Outcome = await whileBusy(name, () => callDualBridge(call, timeoutMs));
    // Depends on `left` and not on `ok`, and comes before the refresh, so that the new state is
    // loaded after the old one is dropped.
    if (outcome.left) loads.forgetWorkspace();
    if (outcome.ok) {
      ui.actionNoticeKey = typeof notice === 'string' ? notice : notice(outcome);
    } else if (outcome.code !== 'dual-cancelled') {
      ui.actionErrorCode = outcome.code;
      ui.actionStep = outcome.failedStep ?? null;
      ui.actionNoticeKey = typeof notice === 'string' ? null : notice(outcome);
    }
    await loads.refreshEverything();
  }

  // `call` must not reject, or `busyAction` would stay set and block later actions; both callers
  // wrap theirs in `callDualBridge`, which turns failures into answers. Earlier messages are
  // cleared and drawn before the wait.
  async function whileBusy<Answer>(name: string, call: () => Promise<Answer>): Promise<Answer> {
    ui.busyAction = name;
    ui.actionErrorCode = null;
    ui.actionNoticeKey = null;
    ui.actionStep = null;
    draw();
    const answer = await call();
    ui.busyAction = null;
    return answer;
  }
}

/**
 * On a failure with `left` true the error stands alone, since saying that the leave was not
 * completed would be wrong.
 */
function dualLeaveNoticeKey({ ok, left }: Outcome): TextKey | null {
  if (ok) return 'dual.notice.left';
  return left ? null : 'dual.notice.leaveNotCompleted';
}

function dualDisableNoticeKey(outcome: Outcome): TextKey | null {
  if (!outcome.ok) return null;
  return outcome.changed ? 'dual.notice.sharedAccessDisabled' : 'dual.notice.sharedAccessAlreadyDisabled';
}
