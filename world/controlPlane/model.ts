/*
 * Gives the shape of a workspace with its members and devices, and the rules that derive rights
 * from it. The rules keep no state and compute afresh at each call, so a changed field takes
 * effect at the next question.
 */
import { randomBytes } from 'node:crypto';

export type Role = 'OWNER' | 'DUAL';
export type ControlMode = (typeof CONTROL_MODES)[number];

export type Member = {
  id: string;
  name: string;
  role: Role;
  isRevoked: boolean;
  canEditSettings: boolean;
  canBecomeExecutor: boolean;
};

/**
 * `member` is the same object as in the workspace's list: other code compares the two by identity,
 * and a revocation shows through the device at once.
 */
export type Device = { id: string; name: string; member: Member; credential: string; lastSeenAt: number | null };

/** Tests may change all of it. */
export type Workspace = {
  id: string;
  name: string;
  worldHost: string | null;
  isSuspended: boolean;
  controlMode: ControlMode;
  /**
   * Counts only in the mode DUAL_ONLY.
   */
  designatedControllerMemberId: string | null;
  allowAllDualsToEditSettings: boolean;
  members: Member[];
  devices: Device[];
};

export const CONTROL_MODES = ['OWNER_ONLY', 'DUAL_ONLY', 'SHARED'] as const;

/**
 * Eight bytes make 16 hex digits after the kind and the underscore.
 */
export const mintId = (kind: string) => `${kind}_${randomBytes(8).toString('hex')}`;

export const activeDuals = ({ members }: Workspace) =>
  members.filter(({ role, isRevoked }) => role === 'DUAL' && !isRevoked);

export const sharedAccessOf = (workspace: Workspace) => (activeDuals(workspace).length > 0 ? 'ENABLED' : 'DISABLED');

export function mayHoldControl({ controlMode, designatedControllerMemberId }: Workspace, member: Member): boolean {
  if (member.isRevoked) return false;
  if (member.role === 'OWNER') return controlMode !== 'DUAL_ONLY';
  // If `m2` is designated, `m2` may hold control even without canBecomeExecutor, and no other dual
  // may. Without a designation the next line decides by eligibility.
  if (controlMode === 'DUAL_ONLY' && designatedControllerMemberId) return designatedControllerMemberId === member.id;
  return controlMode !== 'OWNER_ONLY' && member.canBecomeExecutor;
}

export function mayEditSettings({ allowAllDualsToEditSettings }: Workspace, member: Member): boolean {
  return member.role === 'OWNER' || allowAllDualsToEditSettings || member.canEditSettings;
}

/** Whom an answer speaks to. */
export function viewerOf(workspace: Workspace, { id: deviceId, member }: Device) {
  const ofOwner = [
    ...['administer-workspace', 'manage-members', 'manage-devices', 'manage-control-policy', 'assign-executor'],
    ...['manage-settings-policy', 'read-audit-log'],
  ];
  const privileges = [
    'operate-gameplay',
    'request-control',
    ...(mayEditSettings(workspace, member) ? ['edit-workspace-settings'] : []),
    ...(member.role === 'OWNER' ? ofOwner : []),
  ];
  return { memberId: member.id, deviceId, role: member.role, privileges };
}
