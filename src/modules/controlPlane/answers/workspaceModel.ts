/*
 * Holds the closed sets of words for roles, control modes, privileges, modules and dodge modes,
 * with readers that check raw values against some of them. The role, control mode and module types
 * are derived from the constants, so a new word reaches the type and its checks together.
 */
import type { AutoDodgeMode } from '../../../config/protection.ts';
import { oneOf } from '../../../utils/readers.ts';

export type CollaborationRole = keyof typeof COLLABORATION_ROLE;
export type ControlMode = keyof typeof CONTROL_MODE;
export type OperationalModule = (typeof OPERATIONAL_MODULE_VALUES)[number];

/**
 * The type takes the keys and the reader takes the values, so each key must be spelled like its
 * value; the same holds for CONTROL_MODE.
 */
const COLLABORATION_ROLE = { OWNER: 'OWNER', DUAL: 'DUAL' } as const;
const COLLABORATION_ROLE_VALUES = Object.values(COLLABORATION_ROLE);

const CONTROL_MODE = { OWNER_ONLY: 'OWNER_ONLY', DUAL_ONLY: 'DUAL_ONLY', SHARED: 'SHARED' } as const;
const CONTROL_MODE_VALUES = Object.values(CONTROL_MODE);
/** In these only the device that holds the lease may play. */
const COORDINATED_CONTROL_MODES: readonly ControlMode[] = [CONTROL_MODE.DUAL_ONLY, CONTROL_MODE.SHARED];

export const CONTROLLER_STATUS = { FREE: 'free', HELD: 'held', EXPIRED: 'expired' } as const;
const SHARED_ACCESS = { ENABLED: 'ENABLED', DISABLED: 'DISABLED' } as const;

/**
 * readViewer drops a privilege that is not in this list, so a new one reaches no viewer until it
 * is added here.
 */
export const COLLABORATION_PRIVILEGE_VALUES = [
  'administer-workspace',
  'manage-members',
  'manage-devices',
  'operate-gameplay',
  'manage-control-policy',
  'request-control',
  'assign-executor',
  'edit-workspace-settings',
  'manage-settings-policy',
  'read-audit-log',
] as const;

/** The modules that are switched for the whole workspace. */
export const OPERATIONAL_MODULE_VALUES = [
  'farm',
  'build',
  'military',
  'npc',
  'attackDetection',
  'autoDodge',
  'hero',
] as const;

/** In rising order of effect. */
export const AUTODODGE_MODE_VALUES = ['prepare-only', 'confirm-dry-run', 'live'] as const satisfies AutoDodgeMode[];

export const asRole = oneOf(COLLABORATION_ROLE_VALUES);
export const asControlMode = oneOf(CONTROL_MODE_VALUES);
export const asSharedAccess = oneOf(Object.values(SHARED_ACCESS));

/**
 * Null and undefined match no mode and give false, the same answer as OWNER_ONLY.
 */
export function isCoordinatedControlMode(controlMode: ControlMode | null | undefined): boolean {
  return COORDINATED_CONTROL_MODES.some((mode) => mode === controlMode);
}
