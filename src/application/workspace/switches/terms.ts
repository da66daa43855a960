import type { OperationalState } from '../../../modules/controlPlane/answers/operationalState.ts';
import type { DeviceAuthCode } from '../../../modules/workspace/deviceAuthContract.ts';

export type SharedStateCode = (typeof SHARED_OPERATIONAL_STATE_CODE)[keyof typeof SHARED_OPERATIONAL_STATE_CODE];

/** What comes from the workspace is null until that was first read. */
export type OperationalPublicState = Readonly<{
  active: boolean;
  pending: boolean;
  supported: boolean | null;
  controlActive: boolean;
  initialized: boolean | null;
  revision: number | null;
  mayEdit: boolean | null;
  updatedAt: string | null;
  updatedByMemberId: string | null;
  updatedByDeviceId: string | null;
  /** With what this device has switched off and not yet told. */
  state: OperationalState | null;
  lastError: SharedStateCode | null;
  lastFetchedAt: string | null;
}>;

export type SwitchAnswer =
  | { ok: true; changed: boolean; revision: number; state: OperationalState | null }
  /** Done on this device alone so far. */
  | { ok: true; pending: true; state: OperationalState; queued?: true; code?: SharedStateCode }
  | { ok: false; code: SharedStateCode; cause?: DeviceAuthCode | null; current?: CurrentState | null };

/** What the workspace holds, when somebody else was quicker. */
type CurrentState = Pick<OperationalPublicState, 'revision' | 'state' | 'updatedAt' | 'updatedByMemberId'>;

export const SHARED_OPERATIONAL_STATE_CODE = {
  INACTIVE: 'shared-operational-state-inactive',
  UNAVAILABLE: 'shared-operational-state-unavailable',
  UNREACHABLE: 'shared-operational-state-unreachable',
  CONFLICT: 'shared-operational-state-conflict',
  NOT_PERMITTED: 'shared-operational-state-not-permitted',
  INPUT_INVALID: 'shared-operational-state-input-invalid',
  MODULE_UNSUPPORTED: 'shared-operational-state-module-unsupported',
  FAILED: 'shared-operational-state-failed',
  LOCAL_APPLY_REFUSED: 'shared-operational-state-local-apply-refused',
  PENDING: 'shared-state-pending',
} as const;
