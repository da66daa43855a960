/*
 * Reads who holds control of a workspace and what the viewer may do about it. normalizeController
 * serves this answer and others that carry a controller, while safeHolderDetails reads the shorter
 * form. Results are frozen, and a right is granted only by a literal true.
 */
import { asRecord, fieldsOf, oneOf } from '../../../utils/readers.ts';
import { asCount, asIdentifier, asSuccess, asTimestamp } from './values.ts';
import { readEligibility, readViewer } from './viewer.ts';
import { asControlMode, CONTROLLER_STATUS } from './workspaceModel.ts';

export type Controller = NonNullable<ReturnType<typeof normalizeController>>;
export type ControllerAnswer = NonNullable<ReturnType<typeof normalizeControllerResponse>>;
export type Holder = Readonly<{ memberId: string | null; deviceId: string; expiresAt: string | null }>;

/** Which device may play. */
export function normalizeController(raw: unknown) {
  const source = fieldsOf(raw);
  const status = oneOf(Object.values(CONTROLLER_STATUS))(source.status);
  // Without a known status the other fields say nothing reliable, so null stands for the whole
  // controller.
  if (!status) return null;
  return Object.freeze({
    status,
    holderMemberId: asIdentifier(source.holderMemberId),
    holderDeviceId: asIdentifier(source.holderDeviceId),
    leaseId: asIdentifier(source.leaseId),
    revision: asCount(source.revision),
    acquiredAt: asTimestamp(source.acquiredAt),
    heartbeatAt: asTimestamp(source.heartbeatAt),
    expiresAt: asTimestamp(source.expiresAt),
    releasedAt: asTimestamp(source.releasedAt),
    handoverNotBefore: asTimestamp(source.handoverNotBefore),
    isSelf: source.isSelf === true,
    serverNow: asTimestamp(source.serverNow),
  });
}

export function normalizeControllerResponse(raw: unknown) {
  const body = asSuccess(raw);
  const controlMode = asControlMode(body?.controlMode);
  const rights = fieldsOf(body?.viewer);
  const viewer = readViewer(rights);
  // The controller is not among the requirements: an answer whose controller does not read is
  // still returned, with null in its place. The control mode must match exactly, so 'shared' in
  // small letters is refused.
  if (!body || !controlMode || !viewer) return null;
  return Object.freeze({
    controlMode,
    designatedControllerMemberId: asIdentifier(body.designatedControllerMemberId),
    serverNow: asTimestamp(body.serverNow),
    controller: normalizeController(body.controller),
    viewer: Object.freeze({
      ...viewer,
      mayHoldController: readEligibility(rights.mayHoldController, rights.mayAcquire),
      mayAcquire: rights.mayAcquire === true,
    }),
    /** As it came, for the check of its signature; never for a screen. */
    leaseEnvelope: asRecord(body.lease),
  });
}

/** The holder that a refusal names. */
export function safeHolderDetails(raw: unknown): Holder | null {
  const source = fieldsOf(raw);
  const memberId = asIdentifier(source.memberId);
  const deviceId = asIdentifier(source.deviceId);
  // A holder needs both ids; one without the other gives null. The expiry may be missing and is
  // then null.
  return memberId && deviceId ? Object.freeze({ memberId, deviceId, expiresAt: asTimestamp(source.expiresAt) }) : null;
}
