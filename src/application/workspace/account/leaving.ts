/*
 * Ends a membership, either this device's own or, for the owner, everybody else's. Leaving goes
 * through a fixed order: find the workspace, confirm, stop the bot, give up control, tell the
 * control plane, and only then clear the local state. Each stage before the clearing can end the
 * attempt with the membership still stored here. Refusals which show that the member is already
 * out count as success, so an interrupted leave can be finished by repeating it.
 */
import {
  normalizeDisableSharedAccessResponse,
  normalizeLeaveMembershipResponse,
} from '../../../modules/controlPlane/answers/membership.ts';
import { readOr } from '../../../utils/readOr.ts';
import type { Account } from './accountCalls.ts';
import { isHeldByViewer } from './overview.ts';
import {
  DUAL_OPERATION_CODE as CODE,
  type DisableSharedAccessAnswer,
  type DualAnswer,
  type DualCode,
  type DualFailure,
  type LeaveAnswer,
  refuse,
} from './terms.ts';

/** So the control plane refuses whoever has left, also one who never heard its answer to his leave. */
const ALREADY_LEFT_REASONS = ['device-revoked', 'member-revoked'];

/**
 * A failure without a server reason, such as one made on this device, doesn't count as having
 * left.
 */
const hasLeft = ({ serverReason }: DualFailure) => ALREADY_LEFT_REASONS.includes(serverReason ?? '');

/** A member leaves, or the owner sends all away. Nothing is forgotten here before the control plane has done it. */
export function createLeaving(account: Account) {
  const { deviceAuth, executorAuthority } = account;
  const notifySwitched = () => readOr(account.onWorkspaceSwitched, null);

  return {
    async leaveWorkspace(): Promise<LeaveAnswer> {
      const target = await resolveLeaveTarget();
      if (!target.ok) return target;
      const { workspaceId, workspaceName } = target;
      if (!(await account.confirm({ kind: 'leave-workspace', workspaceName }))) return refuse(CODE.CANCELLED);

      // A rejected stop is swallowed because the check on the next line decides: what counts is
      // whether the bot has stopped.
      if (!account.isBotStopped()) await account.stopBot().catch(() => {});
      if (!account.isBotStopped()) return refuse(CODE.STOP_FAILED);
      const relinquished = await relinquishControl();
      if (!relinquished.ok) return relinquished;
      const left = await account.ask('leaveWorkspaceMembership', {}, normalizeLeaveMembershipResponse);
      // Other failures return before anything local is touched, so the member can try again.
      if (!left.ok && !hasLeft(left)) return { ...left, left: false };

      executorAuthority.invalidateIdentity();
      account.sharedSettings.reset({ forgetWorkspaceId: workspaceId });
      const forgotten = await deviceAuth.forgetDepartedMembership();
      notifySwitched();
      // The membership is over even if the local cleanup failed, hence `left: true` beside the
      // failure.
      return forgotten.ok ? { ok: true, left: true } : { ...refuse(CODE.LEAVE_CLEANUP_FAILED), left: true };
    },

    async disableSharedAccess(): Promise<DisableSharedAccessAnswer> {
      const read = await account.readAsOwner();
      if (!read.ok) return read;
      const workspaceName = read.answer.workspace.name;
      if (!(await account.confirm({ kind: 'disable-shared-access', workspaceName }))) return refuse(CODE.CANCELLED);
      const disabled = await account.ask('disableSharedAccess', {}, normalizeDisableSharedAccessResponse);
      if (!disabled.ok) return disabled;

      const { changed, sharedAccess, revokedMemberCount, displacedExecutor, controller, serverNow } = disabled.answer;
      // A member who was playing may not have heard of it yet.
      if (controller?.handoverNotBefore) {
        // The controller's own server time goes first, and that of the whole answer fills in when
        // it is null.
        executorAuthority.observeHandoverFence({ ...controller, serverNow: controller.serverNow ?? serverNow });
      }
      const executor = await account.refreshExecutor();
      notifySwitched();
      return { ok: true, changed, sharedAccess, revokedMemberCount, displacedExecutor, executor };
    },
  };

  async function resolveLeaveTarget(): Promise<DualAnswer<{ workspaceId: string; workspaceName: string | null }>> {
    const read = await account.readCollaboration();
    if (read.ok) {
      const { viewer, workspace } = read.answer;
      if (viewer.role !== 'DUAL') return refuse(CODE.OWNER_CANNOT_LEAVE);
      return { ok: true, workspaceId: workspace.id, workspaceName: workspace.name };
    }
    // The stored identity stands in only when the refusal itself says that this member is out. Any
    // other failed read is returned as it came.
    const stored = deviceAuth.getWorkspaceIdentity();
    return hasLeft(read) && stored?.role === 'DUAL' ? { ok: true, ...stored } : read;
  }

  /** The membership stays for as long as this device might still hold control. */
  async function relinquishControl(): Promise<DualAnswer<unknown, { cause?: DualCode }>> {
    // A failed release isn't final. The read below then decides whether the control plane still
    // sees this device as the holder.
    if (executorAuthority.holdsLease() && (await executorAuthority.release()).ok) return { ok: true };
    const read = await account.readCollaboration();
    if (!read.ok) return hasLeft(read) ? { ok: true } : { ...refuse(CODE.RELEASE_UNCONFIRMED), cause: read.code };
    const { controller } = read.answer;
    if (!isHeldByViewer(controller)) return { ok: true };
    // Without a lease id there is nothing to name in the release, so it stays unconfirmed and the
    // leave stops.
    const leaseId = controller?.leaseId;
    const isReleased = leaseId && (await account.tell('releaseController', { leaseId })).ok;
    return isReleased ? { ok: true } : refuse(CODE.RELEASE_UNCONFIRMED);
  }
}
