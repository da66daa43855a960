/*
 * Holds the vocabulary that the executor's parts share: phases, codes, outcomes and the tests that
 * sort codes. The sorting steers the callers, since an unreachable code leaves a device's standing
 * open while another failure counts against it. READY and NOT_REQUIRED are the two successes, and
 * refusal builds the failures.
 */
import type { Holder } from '../../../modules/controlPlane/answers/controller.ts';
import type { CollaborationRole, ControlMode } from '../../../modules/controlPlane/answers/workspaceModel.ts';
import type { DeviceAuthCode, FailureDetails } from '../../../modules/workspace/deviceAuthContract.ts';

export type ExecutorPhase =
  | 'UNKNOWN'
  | 'NOT_REQUIRED'
  | 'AVAILABLE'
  | 'ACQUIRING'
  | 'ACTIVE'
  | 'HANDOVER_WAIT'
  | 'HELD_ELSEWHERE'
  | 'NOT_ELIGIBLE'
  | 'AWAITING_ASSIGNMENT'
  | 'LOST'
  | 'ERROR';

/** Strict where others may play, and then one failed heartbeat ends it; tracking where only the owner does. */
export type HoldMode = 'strict' | 'tracking';

export type ExecutorCode = DeviceAuthCode | (typeof EXECUTOR_SERVICE_CODE)[keyof typeof EXECUTOR_SERVICE_CODE];

export type ExecutorRefusal = Readonly<{ ok: false; code: ExecutorCode; details: FailureDetails | null }>;
/**
 * Each variant has both ok and code, so a caller can narrow on ok and still read the code of a
 * success.
 */
export type ExecutorOutcome = typeof READY | typeof NOT_REQUIRED | ExecutorRefusal;
/**
 * Here released can be true while ok is false: the lease is given up on this side although the
 * plane did not hear of it.
 */
export type ReleaseOutcome = Readonly<{ ok: boolean; released: boolean; code?: ExecutorCode | null }>;

export type ExecutorPublicState = Readonly<{
  phase: ExecutorPhase;
  code: ExecutorCode | null;
  coordinationRequired: boolean;
  controlMode: ControlMode | null;
  /**
   * While false, controlMode is at best the mode remembered with the identity, not one from an
   * answer.
   */
  controlModeObserved: boolean;
  role: CollaborationRole | null;
  holding: boolean;
  holdMode: HoldMode | null;
  /** Also where it needs none. */
  hasAuthority: boolean;
  holder: Holder | null;
  handoverRemainingMs: number;
  leaseExpiresAt: string | null;
  lastCheckedAt: string | null;
}>;

export const EXECUTOR_SERVICE_CODE = {
  READY: 'executor-ready',
  NOT_REQUIRED: 'executor-not-required',
  START_ABORTED: 'executor-start-aborted',
  SUPERSEDED: 'executor-claim-superseded',
  AWAITING_ASSIGNMENT: 'executor-awaiting-owner-assignment',
  LEASE_LAPSED: 'executor-lease-lapsed',
} as const;

export const READY = Object.freeze({ ok: true, code: EXECUTOR_SERVICE_CODE.READY });
/**
 * The start gate compares outcomes with this very object, so a copy with the same fields would
 * miss its fence check.
 */
export const NOT_REQUIRED = Object.freeze({ ok: true, code: EXECUTOR_SERVICE_CODE.NOT_REQUIRED });

/** They say nothing of who holds control. Every other code is the control plane's no. */
const UNREACHABLE_CODES: readonly ExecutorCode[] = [
  'NETWORK_ERROR',
  'SERVER_ERROR',
  'CONTROL_UNAVAILABLE',
  'CONFIGURATION_ERROR',
  'OPERATION_IN_PROGRESS',
  'SECURE_STORAGE_UNAVAILABLE',
  'CREDENTIAL_UNREADABLE',
  'CREDENTIAL_ABSENT',
];

/** Another device has taken control, or the owner wants this one to stand still. */
const INTENDED_CODES: readonly ExecutorCode[] = [
  'CONTROL_LOST',
  'CONTROL_HELD_ELSEWHERE',
  'CONTROL_NOT_ELIGIBLE',
  'CONTROL_AWAITING_ASSIGNMENT',
  EXECUTOR_SERVICE_CODE.AWAITING_ASSIGNMENT,
  'DEVICE_REVOKED',
];

/**
 * A code that is not listed counts as a refusal, so a new kind of outage has to be added to the
 * list or it can stop a game.
 */
export const isUnreachable = (code: ExecutorCode) => UNREACHABLE_CODES.includes(code);

export const isIntended = (code: ExecutorCode) => INTENDED_CODES.includes(code);

export const isSuperseded = ({ code }: ExecutorOutcome) => code === EXECUTOR_SERVICE_CODE.SUPERSEDED;

export function refusal(code: ExecutorCode, details: FailureDetails | null = null): ExecutorRefusal {
  return Object.freeze({ ok: false, code, details });
}
