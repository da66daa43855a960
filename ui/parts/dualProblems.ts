/*
 * Maps problem codes to the keys of the texts that explain them, without translating anything
 * itself. Codes come in two spellings, upper case with underscores and lower case with hyphens,
 * and are matched exactly as written. One lookup answers null for an unknown code, so a caller can
 * react to that; the other builds on it and puts a generic text in that place, keeping null for
 * the absence of a problem.
 */
import type { TextKey } from '../i18n/dictionaries.ts';

/**
 * A Map finds only the codes listed here, whereas indexing a plain object with an arbitrary string
 * such as "constructor" would reach inherited properties. Several codes may share one text:
 * `TARGET_NOT_FOUND` and `dual-target-unknown` both lead to `dual.problem.targetNotFound`. The
 * type argument makes the compiler check each value as a `TextKey`.
 */
const DUAL_VIEW_PROBLEM_KEYS = new Map(
  Object.entries<TextKey>({
    NETWORK_ERROR: 'dual.problem.network',
    SERVER_ERROR: 'dual.problem.server',
    CREDENTIAL_ABSENT: 'dual.problem.noCredential',
    CONFIGURATION_ERROR: 'access.problem.CONFIGURATION_ERROR',
    DEVICE_UNAUTHORIZED: 'dual.problem.unauthorized',
    DEVICE_REVOKED: 'access.problem.DEVICE_REVOKED',
    ACCESS_SUSPENDED: 'access.problem.ACCESS_SUSPENDED',
    PERMISSION_DENIED: 'dual.problem.permissionDenied',
    TARGET_NOT_FOUND: 'dual.problem.targetNotFound',
    CONTROL_NOT_ELIGIBLE: 'dual.problem.controlNotEligible',
    CONTROL_AWAITING_ASSIGNMENT: 'dual.problem.awaitingAssignment',
    CONTROL_HELD_ELSEWHERE: 'dual.problem.controlHeldElsewhere',
    CONTROL_LOST: 'dual.problem.controlLost',
    CONTROL_UNAVAILABLE: 'dual.problem.controlUnavailable',
    CONTROL_STATE_CHANGED: 'dual.problem.controlStateChanged',
    CONTROL_TARGET_INVALID: 'dual.problem.controlTargetInvalid',
    CONTROL_TARGET_AMBIGUOUS: 'dual.problem.controlTargetAmbiguous',
    SETTINGS_NOT_EDITABLE: 'dual.problem.settingsNotEditable',
    SETTINGS_CONFLICT: 'dual.problem.settingsConflict',
    REQUEST_REJECTED: 'dual.problem.requestRejected',
    LEASE_SIGNATURE_INVALID: 'dual.problem.leaseInvalid',
    LOCAL_STORAGE_ERROR: 'dual.problem.localStorage',
    SECURE_STORAGE_UNAVAILABLE: 'access.problem.SECURE_STORAGE_UNAVAILABLE',
    'executor-awaiting-owner-assignment': 'dual.problem.awaitingAssignment',
    'executor-lease-lapsed': 'dual.problem.leaseLapsed',
    'dual-owner-cannot-leave': 'dual.problem.ownerCannotLeave',
    'dual-stop-failed': 'dual.problem.stopFailed',
    'dual-release-unconfirmed': 'dual.problem.releaseUnconfirmed',
    'dual-leave-cleanup-failed': 'dual.problem.leaveCleanupFailed',
    'dual-cancelled': 'dual.problem.cancelled',
    'dual-nothing-to-release': 'dual.problem.nothingToRelease',
    'dual-target-already-holds-control': 'dual.problem.targetAlreadyHolds',
    'dual-target-unknown': 'dual.problem.targetNotFound',
    'dual-target-not-eligible': 'dual.problem.targetNotEligible',
    'dual-input-invalid': 'dual.problem.requestRejected',
    'shared-settings-revision-changed': 'dual.problem.settingsRevisionChanged',
    'shared-settings-local-write-refused': 'dual.problem.localWriteRefused',
    'shared-settings-empty': 'dual.settings.status.EMPTY',
    'dual-timeout': 'dual.problem.timeout',
    'dual-bridge-unavailable': 'dual.problem.unavailable',
  }),
);

/** Null where there is no problem. */
export function dualProblemKey(code: string | null): TextKey | null {
  // Only null means that all is well. An empty string is not in the map and therefore gets the
  // generic text, as any unlisted code does.
  return code === null ? null : (findDualProblemKey(code) ?? 'dual.problem.generic');
}

/** Null for a code that nobody has words for. */
export function findDualProblemKey(code: string): TextKey | null {
  return DUAL_VIEW_PROBLEM_KEYS.get(code) ?? null;
}

/**
 * This code also has a text in the map, so a caller that wants to treat it differently has to ask
 * here as well as look up the words.
 */
export function isDualControlPlaneUnconfigured(code: string | null): boolean {
  return code === 'CONFIGURATION_ERROR';
}
