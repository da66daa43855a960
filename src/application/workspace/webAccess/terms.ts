/*
 * Holds the vocabulary that the web access operations share: the answer types, the confirmations
 * to be asked for and the codes for failures. Answers are put together from small pieces around
 * WebAnswer, so a caller tells success from failure the same way everywhere. The unions for codes
 * and decisions are derived from the constants at the end, which are the one place to add to.
 */
import type {
  WebAccessOverview,
  WebApproval,
  WebMember,
  WebSession,
} from '../../../modules/controlPlane/answers/webAccess.ts';
import type { TotpEnrolment, TotpStatus } from '../../../modules/controlPlane/answers/webTotp.ts';
import type { DeviceAuthCode } from '../../../modules/workspace/deviceAuthContract.ts';

/**
 * Failures of the device's own authenticated calls pass through under their own codes, so a switch
 * over the web codes alone is not exhaustive.
 */
export type WebAccessCode = (typeof WEB_ACCESS_CODE)[keyof typeof WEB_ACCESS_CODE] | DeviceAuthCode;
export type WebAccessFailure = Readonly<{ ok: false; code: WebAccessCode }>;
/**
 * Check ok before reading anything else: the fields exist only on success and the code only on
 * failure. Without a type argument, success carries nothing more.
 */
export type WebAnswer<Fields extends object = object> = Readonly<{ ok: true } & Fields> | WebAccessFailure;

export type WebAccessDecision = (typeof WEB_ACCESS_DECISION)[number];

/** How many browsers the change has signed out, those that still waited among them. */
type Revoked = { revokedSignInCount: number };
/**
 * False when the call succeeded but found things already as asked.
 */
type Changed = { changed: boolean };
/**
 * The server's time comes along with the list, so that ages and expiries in it can be reckoned
 * without trusting this device's clock.
 */
type Sessions = { serverNow: string; sessions: readonly WebSession[] };

export type WebOverviewAnswer = WebAnswer<{ webAccess: WebAccessOverview }>;
export type WebSignOutAnswer = WebAnswer<{ webAccess: WebAccessOverview } & Revoked>;
export type WebChangeAnswer = WebAnswer<{ webAccess: WebAccessOverview } & Revoked & Changed>;
export type WebApprovalsAnswer = WebAnswer<{ serverNow: string; approvals: readonly WebApproval[] }>;
/** Without a decision, the request goes on waiting. */
export type WebReviewAnswer = WebAnswer<{ sessionId: string; decision: WebAccessDecision | null }>;
export type WebSessionsAnswer = WebAnswer<Sessions>;

export type WebMembersAnswer = WebAnswer<{ members: readonly WebMember[] }>;
export type WebMemberChangeAnswer = WebAnswer<{ member: WebMember } & Revoked & Changed>;
export type WebMemberSessionsAnswer = WebAnswer<{ memberId: string } & Sessions>;
export type WebMemberSignOutAnswer = WebAnswer<{ member: WebMember } & Revoked>;
/**
 * The literal false means that a reset which left the second factor enrolled cannot be expressed
 * as a success.
 */
export type WebMemberTotpResetAnswer = WebAnswer<{ memberId: string; totpEnrolled: false } & Changed>;

/**
 * The status comes with each success, so the caller can show the new state without asking again.
 */
export type TotpAnswer<Fields extends object = object> = WebAnswer<{ totp: TotpStatus } & Fields>;
export type TotpEnrolmentAnswer = TotpAnswer<TotpEnrolment>;
export type RecoveryCodesAnswer = TotpAnswer<{ recoveryCodes: readonly string[] }>;
export type TotpDisableAnswer = TotpAnswer<Changed>;

/**
 * There is no failing form: a relay that is not serving is still a successful answer, with serving
 * false.
 */
export type WebRelayStatus = Readonly<{ ok: true; serving: boolean; viewers: number }>;

/**
 * Only the first kind has numbers to show; check kind before reading them.
 */
export type WebAccessConfirmation =
  | { kind: 'web-view-off'; activeSessions: number; pendingApprovals: number }
  | { kind: 'disable-web-access' | 'web-sign-out-all' }
  | { kind: 'web-totp-disable' | 'web-recovery-codes-regenerate' | 'web-member-totp-reset' };

/** A sign-in that waits, as the person who decides it is shown it. Times are by this device's clock. */
export type SignInReview = { browserLabel: string | null; requestedAtMs: number; expiresAtMs: number };

/**
 * The words are used to build the names of the calls, so rewording one changes which call is sent.
 */
export const WEB_ACCESS_DECISION = ['approve', 'deny'] as const;

/**
 * as const keeps each value a literal type; without it WebAccessCode would widen to string and a
 * mistyped code would compile.
 */
export const WEB_ACCESS_CODE = {
  NOT_CONFIGURED: 'web-access-not-configured',
  OWNER_ONLY: 'web-access-owner-only',
  USERNAME_INVALID: 'web-access-username-invalid',
  PASSWORD_INVALID: 'web-access-password-invalid',
  SWITCHES_INVALID: 'web-access-switches-invalid',
  CONTROL_REQUIRES_VIEW: 'web-access-control-requires-view',
  SESSION_INVALID: 'web-access-session-invalid',
  USERNAME_TAKEN: 'web-access-username-taken',
  APPROVAL_NOT_PENDING: 'web-access-approval-not-pending',
  APPROVAL_NOT_FOUND: 'web-access-approval-not-found',
  APPROVAL_CLOSED: 'web-access-approval-closed',
  SERVER_UNSUPPORTED: 'web-access-server-unsupported',
  VIEW_DISABLED: 'web-access-view-disabled',
  CANCELLED: 'web-access-cancelled',
  RESPONSE_INVALID: 'web-access-response-invalid',
  TELEGRAM_SKIPPED: 'web-access-telegram-skipped',
  MEMBER_ACCESS_DISABLED: 'web-access-member-disabled',
  MEMBER_INVALID: 'web-access-member-invalid',
  GRANTS_INVALID: 'web-access-grants-invalid',
  MEMBER_NOT_FOUND: 'web-access-member-not-found',
  TOTP_UNAVAILABLE: 'web-access-totp-unavailable',
  TOTP_ALREADY_ENABLED: 'web-access-totp-already-enabled',
  TOTP_NOT_PENDING: 'web-access-totp-not-pending',
  TOTP_NOT_ENABLED: 'web-access-totp-not-enabled',
  TOTP_CREDENTIAL_REQUIRED: 'web-access-totp-credential-required',
  TOTP_CODE_INVALID: 'web-access-totp-code-invalid',
  TOTP_CODE_FAILED: 'web-access-totp-code-failed',
} as const;

/**
 * Returned as a value and not thrown, so callers can pass it on unchanged; frozen, so none of them
 * can alter it on the way.
 */
export const refuseWebAccess = (code: WebAccessCode): WebAccessFailure => Object.freeze({ ok: false, code });
