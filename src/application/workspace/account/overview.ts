/*
 * Gives the page its view of the workspace and pages of the audit log. The overview joins the
 * stored identity, a fresh collaboration read and the local executor state, and passes the read on
 * to the shared operational state. Identity and controller are cut down before they go out.
 */
import { normalizeAuditPageResponse } from '../../../modules/controlPlane/answers/audit.ts';
import type { Controller } from '../../../modules/controlPlane/answers/controller.ts';
import { asCount } from '../../../modules/controlPlane/answers/values.ts';
import type { WorkspaceIdentity } from '../../../modules/workspace/deviceAuthService.ts';
import type { Account } from './accountCalls.ts';
import {
  DUAL_OPERATION_CODE as CODE,
  type DualAuditAnswer,
  type DualController,
  type DualIdentity,
  type DualOverviewAnswer,
  refuse,
} from './terms.ts';

const AUDIT_PAGE_SIZE = 50;

/** Who is in the workspace, which device plays, and what they all did. */
export function createOverview(account: Account) {
  const { deviceAuth, executorAuthority } = account;

  return {
    async getOverview(): Promise<DualOverviewAnswer> {
      // Kept for a failed read, whose answer still shows the identity and the executor.
      const before = executorAuthority.getPublicState();
      const stored = deviceAuth.getWorkspaceIdentity();
      const identity = stored && identityProjection(stored);
      const read = await account.readCollaboration();
      if (!read.ok) return { ...read, identity, executor: before };

      account.observeCollaboration(read.answer);
      const { viewer, workspace, settings, members, controller, sharedAccess } = read.answer;
      // The control plane and this device disagree on who holds the lease, for example after it
      // was taken away. The executor state returned below is read after this refresh.
      if (isHeldByViewer(controller) !== executorAuthority.holdsLease()) await account.refreshExecutor();
      return {
        ok: true,
        identity,
        viewer,
        workspace,
        settings,
        members,
        sharedAccess,
        controller: controller && toRendererController(controller),
        executor: executorAuthority.getPublicState(),
      };
    },
    async getAuditPage(input: { cursor?: unknown }): Promise<DualAuditAnswer> {
      const cursor = asCount(input.cursor);
      // A missing cursor becomes null and asks for the first page. Any other value that asCount
      // doesn't return unchanged is refused, so a bad cursor can't pass as a missing one.
      if (cursor !== (input.cursor ?? null)) return refuse(CODE.INPUT_INVALID);
      const read = await account.ask('getAuditLog', { limit: AUDIT_PAGE_SIZE, cursor }, normalizeAuditPageResponse);
      return read.ok ? { ok: true, ...read.answer } : read;
    },
  };
}

export function isHeldByViewer(controller: Controller | null): boolean {
  return controller?.status === 'held' && controller.isSelf;
}

function identityProjection(identity: WorkspaceIdentity): DualIdentity {
  // Picked field by field, so a field added to the stored identity doesn't reach the page
  // unnoticed.
  const { workspaceId, memberId, deviceId, role, workspaceName, deviceName } = identity;
  return { workspaceId, memberId, deviceId, role, workspaceName, deviceName };
}

function toRendererController(controller: Controller): DualController {
  // Here it is the other way round: whatever isn't named is passed on, so a new field that the
  // page shouldn't get has to be added to this list.
  const { leaseId: _lease, releasedAt: _released, serverNow: _now, ...shown } = controller;
  return shown;
}
