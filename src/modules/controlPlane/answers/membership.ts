/*
 * Reads the answers to leaving a workspace and to switching off its shared access. Both are
 * accepted only when the body itself confirms the act, not merely its success.
 */
import { normalizeController } from './controller.ts';
import { asCount, asIdentifier, asSuccess, asTimestamp } from './values.ts';
import { asControlMode, asSharedAccess } from './workspaceModel.ts';

export function normalizeLeaveMembershipResponse(raw: unknown) {
  const body = asSuccess(raw);
  if (body?.left !== true) return null;
  return Object.freeze({
    left: true,
    memberId: asIdentifier(body.memberId),
    workspaceId: asIdentifier(body.workspaceId),
  });
}

export function normalizeDisableSharedAccessResponse(raw: unknown) {
  const body = asSuccess(raw);
  const controlMode = asControlMode(body?.controlMode);
  const sharedAccess = asSharedAccess(body?.sharedAccess);
  // The resulting mode and access must be readable too, because callers get them as non-null; the
  // count, time and controller may be null.
  if (body?.disabled !== true || !controlMode || !sharedAccess) return null;
  return Object.freeze({
    disabled: true,
    changed: body.changed === true,
    workspaceId: asIdentifier(body.workspaceId),
    controlMode,
    sharedAccess,
    revokedMemberCount: asCount(body.revokedMemberCount),
    displacedExecutor: body.displacedExecutor === true,
    serverNow: asTimestamp(body.serverNow),
    controller: normalizeController(body.controller),
  });
}
