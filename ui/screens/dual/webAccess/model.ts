/*
 * Holds the shape of the card's state and the pure functions that turn it into what is drawn.
 * Answers and typed drafts gather in CardState; buildModel combines them with the viewer and the
 * current time into a fresh model, and changes nothing itself. Status, error and button flags are
 * all decided here, so the drawing code has no rules of its own to keep in step. The remaining
 * helpers check and normalise typed input, and move server deadlines to this device's clock.
 */
import type { WebRelayStatus } from '../../../../src/application/workspace/webAccess/terms.ts';
import type {
  WebAccessOverview,
  WebApproval,
  WebMember,
  WebSession,
} from '../../../../src/modules/controlPlane/answers/webAccess.ts';
import type { WebGrant } from '../../../../src/modules/controlPlane/answers/webGrants.ts';
import type { TotpEnrolment, TotpStatus } from '../../../../src/modules/controlPlane/answers/webTotp.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import type { Line } from '../../../i18n/translate.ts';
import { orderedGrants, presetOf, sameGrants } from './grants.ts';
import { problemKey, SERVER_UNSUPPORTED } from './problems.ts';

/** Who looks at the card, as the account's screen knows it. */
export type Viewer = { role: 'OWNER' | 'DUAL'; memberRows: readonly { memberId: string; identity: string }[] };

export type MemberDraft = { enabled: boolean; grants: WebGrant[] };

/** Shown once, and kept nowhere else. */
export type Revealed =
  | ({ stage: 'enrolling' } & TotpEnrolment)
  | { stage: 'codes'; recoveryCodes: readonly string[]; source: 'confirm' | 'regenerate' };

export type CardState = {
  loaded: boolean;
  webAccess: WebAccessOverview | null;
  approvals: (WebApproval & { deadlineMs: number })[];
  sessions: readonly WebSession[];
  errorCode: string | null;
  loadErrorCode: string | null;
  notice: Line | null;
  /**
   * Null means not read yet, which differs from an empty list: only the latter lets the card say
   * there are no members.
   */
  members: readonly WebMember[] | null;
  /**
   * Keyed by member id. A member without an entry is shown as last read.
   */
  memberDrafts: Map<string, MemberDraft>;
  relay: WebRelayStatus | null;
  totp: { status: TotpStatus | null; loadErrorCode: string | null; errorCode: string | null; notice: TextKey | null };
};

export type CardModel = ReturnType<typeof buildModel>;
export type MemberRow = ReturnType<typeof buildMemberRows>[number];

const USERNAME_PATTERN = /^[a-z0-9._-]{3,32}$/;
const PASSWORD_MIN_LENGTH = 10;
const PASSWORD_MAX_LENGTH = 128;
const TYPED_CODE_MAX_LENGTH = 32;

/**
 * Builds a new Map and new arrays on each call. Resetting copies this over the live state, so a
 * shared constant would carry old drafts into the next workspace.
 */
export function createInitialState(): CardState {
  return {
    loaded: false,
    webAccess: null,
    approvals: [],
    sessions: [],
    members: null,
    memberDrafts: new Map(),
    errorCode: null,
    loadErrorCode: null,
    notice: null,
    relay: null,
    totp: { status: null, loadErrorCode: null, errorCode: null, notice: null },
  };
}

export function validateForm({ password, repeat, ...form }: Record<'username' | 'password' | 'repeat', string>) {
  // The name is normalised before it is tested and returned in that form, so " Anna.B " passes as
  // "anna.b". The password is left untouched, because spaces in it count.
  const username = form.username.trim().toLowerCase();
  const refuse = (code: string) => ({ ok: false, code }) as const;
  if (!USERNAME_PATTERN.test(username)) return refuse('web-access-username-invalid');
  // Both limits are inclusive: 10 and 128 characters pass, 9 and 129 do not.
  if (password.length < PASSWORD_MIN_LENGTH || password.length > PASSWORD_MAX_LENGTH) {
    return refuse('web-access-password-invalid');
  }
  return repeat === password ? ({ ok: true, username } as const) : refuse('web-access-password-mismatch');
}

export function normalizeTotpCode(typed: string): string | null {
  const code = typed.replace(/\s/g, '');
  // Spaces are allowed, so "123 456" gives "123456". The length limit applies to the text as
  // typed, so six digits padded beyond 32 characters are refused.
  return typed.length <= TYPED_CODE_MAX_LENGTH && /^\d{6}$/.test(code) ? code : null;
}

export function groupSecret(secret: string): string {
  // The lookahead asks for one more character after each four, which avoids a trailing space:
  // "ABCDEFGH" becomes "ABCD EFGH", and "ABCDEFGHIJ" becomes "ABCD EFGH IJ".
  return secret.replace(/.{4}(?=.)/g, '$& ');
}

/** A request ends by this device's clock when it ends by the server's. */
export function withDeadlines(approvals: readonly WebApproval[], serverNow: string, nowMs: number) {
  // With the server at 12:00:00 and this device at 12:00:05 the skew is 5000 ms, so an expiry of
  // 12:10:00 becomes 12:10:05 here. An unreadable server time gives NaN, which falls back to no
  // skew; an unreadable expiry drops the request below.
  const skewMs = nowMs - Date.parse(serverNow) || 0;
  return approvals
    .map((approval) => ({ ...approval, deadlineMs: Date.parse(approval.expiresAt) + skewMs }))
    .filter(({ deadlineMs }) => Number.isFinite(deadlineMs));
}

export function buildModel(state: CardState, viewer: Viewer, nowMs: number) {
  // The order decides which error is shown: that of the last action comes before that of the last
  // load. An unsupported server counts from either, but appears as the status and not as an error.
  const codes = [state.errorCode, state.loadErrorCode];
  const unsupported = codes.includes(SERVER_UNSUPPORTED);
  const errorCode = codes.find((code) => code && code !== SERVER_UNSUPPORTED);
  // An overview read earlier stays in the state but is withheld here, which turns off all that
  // depends on it.
  const overview = unsupported ? null : state.webAccess;
  const owner = viewer.role === 'OWNER';
  const enabled = overview?.credential.enabled === true;
  const viewEnabled = overview?.switches.viewEnabled === true;
  const memberAccess = owner ? null : (state.webAccess?.memberAccess ?? null);
  const known = enabled ? 'enabled' : 'disabled';
  // Used only without an overview: before the first load completes the card is loading, afterwards
  // the status is unknown.
  const unknown = state.loaded ? 'unknown' : 'loading';
  return {
    unsupported,
    overview,
    owner,
    enabled,
    viewEnabled,
    memberAccess,
    statusKey: `web.status.${unsupported ? 'serverUnsupported' : overview ? known : unknown}` as const,
    controlEnabled: viewEnabled && overview.switches.controlEnabled,
    errorKey: errorCode ? problemKey(errorCode) : null,
    notice: state.notice,
    approvals: state.approvals
      .filter(({ deadlineMs }) => deadlineMs > nowMs)
      .map((approval) => ({ ...approval, countdown: countdownText(approval.deadlineMs - nowMs) })),
    sessions: state.sessions,
    canSignOutAll: !!overview && overview.activeSessions + overview.pendingApprovals + state.sessions.length > 0,
    members: owner ? buildMemberRows(state, viewer) : [],
    membersLoaded: state.members !== null,
    viewers: state.relay?.serving ? state.relay.viewers : null,
    totp: buildTotpModel(state.totp, enabled, owner || memberAccess?.enabled === true),
  };
}

function countdownText(remainingMs: number): string {
  // Rounding up keeps the last second visible: 61,200 ms becomes 62 seconds and reads "1:02".
  // Callers pass more than zero, so "0:00" does not appear.
  const seconds = Math.ceil(remainingMs / 1000);
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}

function buildMemberRows({ members, memberDrafts }: CardState, { memberRows }: Viewer) {
  return (members ?? []).map((member) => {
    // A draft replaces both fields together, while dirty below compares them with the member as
    // read. A draft that has returned to the old values is therefore not dirty, even though its
    // entry still exists.
    const { enabled, grants } = memberDrafts.get(member.memberId) ?? member;
    return {
      ...member,
      enabled,
      grants: orderedGrants(grants),
      label: memberRows.find(({ memberId }) => memberId === member.memberId)?.identity ?? null,
      preset: presetOf(grants),
      dirty: enabled !== member.enabled || !sameGrants(grants, member.grants),
      canSignOut: member.activeSessions + member.pendingApprovals > 0,
    };
  });
}

function buildTotpModel(totp: CardState['totp'], hasCredential: boolean, isAllowed: boolean) {
  // Before a status has been read these defaults switch off every TOTP button and warning.
  const { available = false, enrolled = false, pending = false, remainingRecoveryCodes = 0 } = totp.status ?? {};
  const showEnable = available && !enrolled;
  return {
    statusKey: `web.totp.status.${totpStatusOf(totp)}` as const,
    remainingRecoveryCodes,
    codesUnavailable: enrolled && !available,
    needsCredential: showEnable && !hasCredential,
    showEnable,
    canEnable: hasCredential && isAllowed,
    showDisable: enrolled || pending,
    showRegenerate: enrolled,
    errorKey: totp.errorCode ? problemKey(totp.errorCode) : null,
    notice: totp.notice,
  };
}

function totpStatusOf({ status, loadErrorCode }: CardState['totp']) {
  // An unsupported server outranks a status read earlier. Any other load error matters only when
  // there is no status at all; otherwise the last known one stays on show.
  if (loadErrorCode === SERVER_UNSUPPORTED) return 'serverUnsupported';
  if (!status) return loadErrorCode ? 'unknown' : 'loading';
  if (status.enrolled) return 'enrolled';
  return status.available ? 'off' : 'unavailable';
}
