/*
 * Derives the whole page model from the screen's state, without changing it. Messages are worked
 * out on each call, while `ready` is filled only when the overview is a good answer, so a problem
 * text can stand beside a workspace that is still shown. Texts mostly leave here as keys, to be
 * translated when they are drawn.
 */
import type { DualOverview, DualTransferStep } from '../../../../src/application/workspace/account/terms.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { translate } from '../../../i18n/translate.ts';
import { dualProblemKey, isDualControlPlaneUnconfigured } from '../../../parts/dualProblems.ts';
import { buildDualExecutorStatus, buildDualSummaryModel, isOwnerView } from './control.ts';
import { buildDualMemberRows } from './members.ts';
import { dualShortId } from './names.ts';
import type { DualUi } from './state.ts';

export type DualViewModel = {
  loadingKey: TextKey | null;
  problemKey: TextKey | null;
  isUnavailable: boolean;
  /** The membership has ended, but this device still keeps its files: only another leave takes them away. */
  mayFinishLeave: boolean;
  actionErrorKey: TextKey | null;
  actionNoticeKey: TextKey | null;
  actionStepKey: TextKey | null;
  /** Null while there is no workspace to show. */
  ready: ReadyModel | null;
};

/**
 * Taken from the builder's return type, so a field added there reaches the views without a second
 * declaration.
 */
export type ReadyModel = ReturnType<typeof buildReadyModel>;

const DUAL_VIEW_TRANSFER_STEP_KEYS: Record<DualTransferStep, TextKey> = {
  'control-mode': 'dual.executor.failedStep.controlMode',
  eligibility: 'dual.executor.failedStep.eligibility',
  transfer: 'dual.executor.failedStep.transfer',
};

export function buildDualViewModel(ui: DualUi): DualViewModel {
  // This one load error has a card of its own, so it must not also appear as a problem text.
  const isUnavailable = isDualControlPlaneUnconfigured(ui.loadErrorCode);
  const mayFinishLeave = isFormerMember(ui);
  // The loading text belongs to the first load alone: once `loaded` is set, a repeated load leaves
  // the page without it. The step key needs both an error and a step, so a leftover step says
  // nothing by itself.
  return {
    loadingKey: ui.loading && !ui.loaded ? 'dual.loading' : null,
    problemKey: isUnavailable ? null : dualProblemKey(ui.loadErrorCode),
    isUnavailable,
    mayFinishLeave,
    actionErrorKey: dualProblemKey(ui.actionErrorCode),
    actionNoticeKey: mayFinishLeave ? null : ui.actionNoticeKey,
    actionStepKey: ui.actionErrorCode && ui.actionStep ? DUAL_VIEW_TRANSFER_STEP_KEYS[ui.actionStep] : null,
    ready: ui.overview?.ok ? buildReadyModel(ui.overview, ui.busyAction !== null) : null,
  };
}

function isFormerMember({ overview }: DualUi): boolean {
  // An answer without an identity fails the last test, and so does a revoked device whose role is
  // not DUAL.
  return overview?.ok === false && overview.code === 'DEVICE_REVOKED' && overview.identity?.role === 'DUAL';
}

function buildReadyModel(overview: DualOverview, isBusy: boolean) {
  const isOwner = isOwnerView(overview);
  // Leaving and disabling shared access exclude each other: the first is for those who aren't the
  // owner, the second for the owner while access is ENABLED.
  return {
    overview,
    isOwner,
    isBusy,
    accountLine: dualAccountLine(overview),
    summary: buildDualSummaryModel(overview),
    executor: buildDualExecutorStatus(overview),
    members: buildDualMemberRows(overview),
    settingsAccess: { allowAll: overview.workspace.allowAllDualsToEditSettings, editable: isOwner },
    manage: { leave: !isOwner, disableSharedAccess: isOwner && overview.sharedAccess === 'ENABLED' },
  };
}

function dualAccountLine({ workspace, identity, sharedAccess }: DualOverview): string {
  // The name falls back to the one in the identity, then to the short id. A missing world gets a
  // text, whereas an empty shared access is filtered out together with its separator.
  return [
    workspace.name ?? identity?.workspaceName ?? dualShortId(workspace.id),
    workspace.worldHost ?? translate('dual.account.worldUnbound'),
    sharedAccess && `${translate('dual.account.sharedAccess')}: ${translate(`dual.sharedAccess.${sharedAccess}`)}`,
  ]
    .filter(Boolean)
    .join(' · ');
}
