/*
 * Reads the answer that describes a shared workspace, from its viewer and settings down to the
 * devices of each member. The normalizers nest: members read their own devices, and readRecords
 * drops the entries for which they return null. Rights count only when they are literally true,
 * and most other damaged fields become null without harming their neighbours.
 */
import { asRecord, fieldsOf, type JsonRecord, oneOf } from '../../../utils/readers.ts';
import { normalizeController } from './controller.ts';
import { asCount, asIdentifier, asName, asSuccess, asTimestamp, readLastUpdate, readRecords } from './values.ts';
import { readEligibility, readViewer } from './viewer.ts';
import { asControlMode, asRole, asSharedAccess } from './workspaceModel.ts';

export type Collaboration = NonNullable<ReturnType<typeof normalizeCollaborationResponse>>;
export type Member = Collaboration['members'][number];
export type Device = Member['devices'][number];

/**
 * The cut comes before bad records are dropped, so the result can be shorter than 50 even when
 * more good members follow.
 */
const MOST_MEMBERS = 50;
const MOST_DEVICES = 50;

/**
 * Any other standing reads as null, and the member or device is kept all the same.
 */
const asStanding = oneOf(['ACTIVE', 'REVOKED']);

/** The workspace with all its members and devices. */
export function normalizeCollaborationResponse(raw: unknown) {
  const body = asSuccess(raw);
  const rights = fieldsOf(body?.viewer);
  const viewer = readViewer(rights);
  const workspace = normalizeWorkspace(fieldsOf(body?.workspace));
  // A viewer and a workspace are indispensable; without either the whole answer is refused, while
  // members, controller and settings may be missing.
  if (!body || !viewer || !workspace) return null;
  // Null when the answer has no settings record. If there is one, its revision can still be null
  // by itself.
  const settings = asRecord(body.settings);
  return Object.freeze({
    viewer: Object.freeze({
      ...viewer,
      canEditSettings: rights.canEditSettings === true,
      mayHoldControl: readEligibility(rights.mayHoldControl, rights.mayAcquireControl),
      mayAcquireControl: rights.mayAcquireControl === true,
      isActiveExecutor: rights.isActiveExecutor === true,
    }),
    workspace,
    settings: settings && Object.freeze({ revision: asCount(settings.revision), ...readLastUpdate(settings) }),
    members: readRecords(body.members, MOST_MEMBERS, normalizeMember),
    controller: normalizeController(body.controller),
    serverNow: asTimestamp(body.serverNow),
    sharedAccess: asSharedAccess(body.sharedAccess),
    operationalRevision: asCount(body.operationalRevision),
  });
}

function normalizeWorkspace(source: JsonRecord) {
  const id = asIdentifier(source.id);
  const controlMode = asControlMode(source.controlMode);
  // An unknown control mode costs the workspace, and with it the whole answer; an unknown status
  // only becomes null.
  if (!id || !controlMode) return null;
  return Object.freeze({
    id,
    name: asName(source.name),
    worldHost: asName(source.worldHost),
    status: oneOf(['ACTIVE', 'SUSPENDED'])(source.status),
    controlMode,
    designatedControllerMemberId: asIdentifier(source.designatedControllerMemberId),
    allowAllDualsToEditSettings: source.allowAllDualsToEditSettings === true,
  });
}

function normalizeMember(source: JsonRecord) {
  const memberId = asIdentifier(source.memberId);
  const role = asRole(source.role);
  // Null here removes this member alone from the list.
  if (!memberId || !role) return null;
  return Object.freeze({
    memberId,
    displayName: asName(source.displayName),
    role,
    status: asStanding(source.status),
    canEditSettings: source.canEditSettings === true,
    effectiveCanEditSettings: source.effectiveCanEditSettings === true,
    canBecomeExecutor: source.canBecomeExecutor === true,
    isActiveExecutor: source.isActiveExecutor === true,
    devices: readRecords(source.devices, MOST_DEVICES, normalizeDevice),
  });
}

function normalizeDevice(source: JsonRecord) {
  const deviceId = asIdentifier(source.deviceId);
  // Only the id is required, since a device without one could not be told apart from the others.
  if (!deviceId) return null;
  return Object.freeze({
    deviceId,
    displayName: asName(source.displayName),
    status: asStanding(source.status),
    lastSeenAt: asTimestamp(source.lastSeenAt),
    isActiveExecutor: source.isActiveExecutor === true,
  });
}
