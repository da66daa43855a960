/*
 * Defines the vocabulary in which the device gateway answers: its codes, their messages, and the
 * shapes of success and failure. The code table is the source of the code type, and the message
 * table is keyed by that type. Remote calls answer with a gateway answer, while local operations
 * go through a function that adds the message and the retry hint to a code. The retry hint depends
 * on the code alone.
 */
import type { JsonRecord } from '../../utils/readers.ts';
import type { Holder } from '../controlPlane/answers/controller.ts';

/**
 * Taken from the keys of the table, so the type grows with it.
 */
export type DeviceAuthCode = keyof typeof DEVICE_AUTH_CODE;

/**
 * Tell the cases apart by `ok` first, then by `notModified`. An unchanged answer has a null body
 * and can have no entity tag, so a caller must keep the body it got earlier.
 */
export type GatewayAnswer =
  | { ok: true; notModified?: false; body: JsonRecord; entityTag?: string }
  | { ok: true; notModified: true; body: null; entityTag?: never }
  | GatewayFailure;

export type GatewayFailure = {
  ok: false;
  code: DeviceAuthCode;
  /**
   * A short machine-readable cause for local and transport failures; null where the control plane
   * itself gave the refusal.
   */
  detail: string | null;
  /**
   * Absent when the failure arose without a response, such as a missing credential or a network
   * error.
   */
  httpStatus?: number | null;
  /** The control plane's own word, when it is a known one. */
  serverReason?: string | null;
  /**
   * Null when the reason has no details that may be passed on, or the response carried none.
   */
  details?: FailureDetails | null;
};

/** All that is passed on of what the control plane says about a refusal. */
export type FailureDetails = Readonly<{
  /**
   * Which of these fields are filled depends on the server's reason, so every one is optional.
   * Null means that the value was missing or did not pass its reader.
   */
  field?: string | null;
  holder?: Holder | null;
  /**
   * Candidate devices when a transfer target is ambiguous.
   */
  deviceIds?: readonly string[];
  /**
   * This and the next two describe the save that won a settings conflict.
   */
  currentRevision?: number | null;
  updatedAt?: string | null;
  updatedByMemberId?: string | null;
}>;

export type DeviceAuthResult = ReturnType<typeof toDeviceAuthResult>;

const DEVICE_AUTH_CODE = {
  CREDENTIAL_ABSENT: 'CREDENTIAL_ABSENT',
  CONFIGURATION_ERROR: 'CONFIGURATION_ERROR',
  SECURE_STORAGE_UNAVAILABLE: 'SECURE_STORAGE_UNAVAILABLE',
  CREDENTIAL_UNREADABLE: 'CREDENTIAL_UNREADABLE',
  LOCAL_STORAGE_ERROR: 'LOCAL_STORAGE_ERROR',
  REQUEST_REJECTED: 'REQUEST_REJECTED',
  NETWORK_ERROR: 'NETWORK_ERROR',
  SERVER_ERROR: 'SERVER_ERROR',
  DEVICE_UNAUTHORIZED: 'DEVICE_UNAUTHORIZED',
  DEVICE_REVOKED: 'DEVICE_REVOKED',
  ACCESS_SUSPENDED: 'ACCESS_SUSPENDED',
  LEASE_SIGNATURE_INVALID: 'LEASE_SIGNATURE_INVALID',
  OPERATION_IN_PROGRESS: 'OPERATION_IN_PROGRESS',
  CONTROL_NOT_ELIGIBLE: 'CONTROL_NOT_ELIGIBLE',
  CONTROL_AWAITING_ASSIGNMENT: 'CONTROL_AWAITING_ASSIGNMENT',
  CONTROL_HELD_ELSEWHERE: 'CONTROL_HELD_ELSEWHERE',
  CONTROL_LOST: 'CONTROL_LOST',
  CONTROL_UNAVAILABLE: 'CONTROL_UNAVAILABLE',
  CONTROL_STATE_CHANGED: 'CONTROL_STATE_CHANGED',
  SETTINGS_NOT_EDITABLE: 'SETTINGS_NOT_EDITABLE',
  SETTINGS_CONFLICT: 'SETTINGS_CONFLICT',
  PERMISSION_DENIED: 'PERMISSION_DENIED',
  TARGET_NOT_FOUND: 'TARGET_NOT_FOUND',
  CONTROL_TARGET_INVALID: 'CONTROL_TARGET_INVALID',
  CONTROL_TARGET_AMBIGUOUS: 'CONTROL_TARGET_AMBIGUOUS',
} as const;

/**
 * The Record type demands a text for every code: a code added to the table above does not compile
 * until it has a message here.
 */
const DEVICE_AUTH_MESSAGE: Readonly<Record<DeviceAuthCode, string>> = {
  CREDENTIAL_ABSENT: 'This device holds no workspace credential.',
  CONFIGURATION_ERROR: 'The control plane is not configured for this build.',
  SECURE_STORAGE_UNAVAILABLE: 'Secure operating-system storage is unavailable on this system.',
  CREDENTIAL_UNREADABLE: 'The stored device key can no longer be read.',
  LOCAL_STORAGE_ERROR: 'Local workspace state could not be read or written.',
  REQUEST_REJECTED: 'The control plane rejected the request.',
  NETWORK_ERROR: 'The control plane could not be reached.',
  SERVER_ERROR: 'The control plane could not complete the request.',
  DEVICE_UNAUTHORIZED: 'The control plane did not recognise this device.',
  DEVICE_REVOKED: 'Access for this device or its member has been revoked.',
  ACCESS_SUSPENDED: 'The workspace or its account is suspended.',
  LEASE_SIGNATURE_INVALID: 'The controller lease signature could not be verified.',
  OPERATION_IN_PROGRESS: 'Another device credential operation is already running.',
  CONTROL_NOT_ELIGIBLE: 'This device is not allowed to drive the account under the workspace control settings.',
  CONTROL_AWAITING_ASSIGNMENT: 'Waiting for the OWNER to assign you as Active Executor.',
  CONTROL_HELD_ELSEWHERE: 'Another device is currently driving the account.',
  CONTROL_LOST: 'This device no longer holds control of the account.',
  CONTROL_UNAVAILABLE: 'The control plane has no control record for this workspace yet.',
  CONTROL_STATE_CHANGED: 'Control of the account changed since it was shown. Refresh and confirm again.',
  SETTINGS_NOT_EDITABLE: 'The account owner has not allowed this member to change shared settings.',
  SETTINGS_CONFLICT: 'Someone else saved the shared settings first. Refresh them before saving again.',
  PERMISSION_DENIED: 'Your role in this shared account does not allow this action.',
  TARGET_NOT_FOUND: 'The selected member or device no longer belongs to this shared account.',
  CONTROL_TARGET_INVALID: 'The selected device cannot take control under the current control settings.',
  CONTROL_TARGET_AMBIGUOUS: 'That member has more than one active device. Choose the device explicitly.',
};

/**
 * Finer causes than the codes, put into `detail`. RETIRE_FAILED, for one, travels under the code
 * LOCAL_STORAGE_ERROR.
 */
export const DEVICE_AUTH_DETAIL = {
  CREDENTIAL_ABSENT: 'device-credential-absent',
  CREDENTIAL_UNREADABLE: 'device-credential-unreadable',
  RESPONSE_UNREADABLE: 'control-plane-response-unreadable',
  RETIRE_FAILED: 'departed-membership-retire-failed',
} as const;

/**
 * Held as plain strings so that `includes` accepts any text, while `satisfies` still rejects an
 * entry that is not a code. SETTINGS_CONFLICT is left out because the same call would carry the
 * same outdated revision.
 */
const RETRYABLE_DEVICE_AUTH_CODES: readonly string[] = [
  'NETWORK_ERROR',
  'SERVER_ERROR',
  'OPERATION_IN_PROGRESS',
  'CONTROL_HELD_ELSEWHERE',
  'CONTROL_UNAVAILABLE',
] satisfies DeviceAuthCode[];

/** Whether the same call may simply be tried again. */
function isRetryableDeviceAuthCode(code: string): boolean {
  return RETRYABLE_DEVICE_AUTH_CODES.includes(code);
}

/** The answer of what the service does on this device alone. */
export function toDeviceAuthResult({ ok, code, detail }: { ok: boolean; code: DeviceAuthCode; detail: string | null }) {
  const message = DEVICE_AUTH_MESSAGE[code];
  const retryable = isRetryableDeviceAuthCode(code);
  // Status and server reason are fixed at null, since no response is involved. Success passes
  // through here as well: `ok` comes from the caller and is not derived from the code, so
  // CREDENTIAL_ABSENT can be the good outcome of forgetting a membership.
  return Object.freeze({ ok, code, detail, message, retryable, httpStatus: null, serverReason: null });
}
