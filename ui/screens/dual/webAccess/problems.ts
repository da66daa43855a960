/*
 * Maps the error codes that actions and loads report to the texts the card shows for them, and
 * names the few codes that other code compares against. Several codes may share one text where the
 * user would be told the same thing.
 */
import type { WebAccessCode } from '../../../../src/application/workspace/webAccess/terms.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';

/**
 * This code describes the server and not a failed attempt: buildModel turns it into a status, and
 * a later successful overview clears it from the state.
 */
export const SERVER_UNSUPPORTED = 'web-access-server-unsupported';
/**
 * It has no entry in the table because runAlone drops it before a failure is reported.
 */
export const CANCELLED = 'web-access-cancelled';
/**
 * During enrolment this one does more than show a text: it also takes the secret off the screen.
 */
export const TOTP_NOT_PENDING = 'web-access-totp-not-pending';

/**
 * Codes allowed in the table in addition to those of WebAccessCode. The mismatch comes from
 * validateForm and the copy failure from the TOTP copy action.
 */
type CardCode = 'web-access-password-mismatch' | 'web-access-totp-copy-failed' | 'dual-timeout';

/**
 * The two types do different jobs. The annotation allows lookup by any string and makes a missing
 * text visible to the type checker, while satisfies rejects a key that is not a known code, such
 * as a misspelt one.
 */
const PROBLEM_KEYS: Partial<Record<string, TextKey>> = {
  'web-access-not-configured': 'web.problem.notConfigured',
  CONFIGURATION_ERROR: 'web.problem.notConfigured',
  'web-access-owner-only': 'web.problem.ownerOnly',
  PERMISSION_DENIED: 'web.problem.ownerOnly',
  'web-access-username-invalid': 'web.problem.usernameInvalid',
  'web-access-password-invalid': 'web.problem.passwordInvalid',
  'web-access-password-mismatch': 'web.problem.passwordMismatch',
  'web-access-control-requires-view': 'web.problem.controlRequiresView',
  'web-access-username-taken': 'web.problem.usernameTaken',
  'web-access-approval-not-pending': 'web.problem.approvalNotPending',
  'web-access-approval-not-found': 'web.problem.approvalNotPending',
  'web-access-session-invalid': 'web.problem.approvalNotPending',
  'web-access-approval-closed': 'web.problem.approvalNotPending',
  'web-access-view-disabled': 'web.problem.viewDisabled',
  [SERVER_UNSUPPORTED]: 'web.status.serverUnsupported',
  'web-access-response-invalid': 'web.problem.server',
  SERVER_ERROR: 'web.problem.server',
  NETWORK_ERROR: 'web.problem.offline',
  'dual-timeout': 'web.problem.offline',
  DEVICE_UNAUTHORIZED: 'web.problem.unauthorized',
  CREDENTIAL_ABSENT: 'dual.problem.noCredential',
  DEVICE_REVOKED: 'access.problem.DEVICE_REVOKED',
  ACCESS_SUSPENDED: 'access.problem.ACCESS_SUSPENDED',
  'web-access-member-disabled': 'web.problem.memberDisabled',
  'web-access-member-not-found': 'web.problem.memberNotFound',
  'web-access-member-invalid': 'web.problem.memberNotFound',
  'web-access-grants-invalid': 'web.problem.grantsInvalid',
  'web-access-totp-unavailable': 'web.totp.problem.unavailable',
  'web-access-totp-already-enabled': 'web.totp.problem.alreadyEnabled',
  [TOTP_NOT_PENDING]: 'web.totp.problem.notPending',
  'web-access-totp-not-enabled': 'web.totp.problem.notEnabled',
  'web-access-totp-credential-required': 'web.totp.problem.credentialRequired',
  'web-access-totp-code-invalid': 'web.totp.problem.codeInvalid',
  'web-access-totp-code-failed': 'web.totp.problem.codeFailed',
  'web-access-totp-copy-failed': 'web.totp.copyFailed',
} satisfies Partial<Record<WebAccessCode | CardCode, TextKey>>;

export function problemKey(code: string): TextKey {
  // A code without an entry still gets a text, so a new one from the server is shown in general
  // words and not as an empty line.
  return PROBLEM_KEYS[code] ?? 'web.problem.generic';
}
