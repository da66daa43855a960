/*
 * Builds the paths of the control plane, from constants where nothing varies and from helpers
 * where an id, a host or a page is involved. Helpers that put an id or a host into the path check
 * it first and answer null when it doesn't pass. The audit helper instead drops a bad query value
 * and always answers a path.
 */
import { asIdentifier } from './answers/values.ts';
import { normalizeWorldHost } from './worldHost.ts';

const WORKSPACE = '/api/v1/workspace';
const WORLDS = '/api/v1/worlds';

export const CONTROL_PLANE_ROUTE = {
  COLLABORATION: `${WORKSPACE}/collaboration`,
  AUDIT: `${WORKSPACE}/audit`,
  CONTROLLER: `${WORKSPACE}/controller`,
  CONTROLLER_ACQUIRE: `${WORKSPACE}/controller/acquire`,
  CONTROLLER_HEARTBEAT: `${WORKSPACE}/controller/heartbeat`,
  CONTROLLER_RELEASE: `${WORKSPACE}/controller/release`,
  CONTROLLER_FORCE_RELEASE: `${WORKSPACE}/controller/force-release`,
  CONTROLLER_FORCE_TRANSFER: `${WORKSPACE}/controller/force-transfer`,
  CONTROL_MODE: `${WORKSPACE}/control-mode`,
  SETTINGS: `${WORKSPACE}/settings`,
  SETTINGS_POLICY: `${WORKSPACE}/settings-policy`,
  OPERATIONAL_STATE: `${WORKSPACE}/operational-state`,
  MEMBERSHIP_LEAVE: `${WORKSPACE}/membership/leave`,
  SHARED_ACCESS_DISABLE: `${WORKSPACE}/shared-access/disable`,
  WEB_ACCESS: `${WORKSPACE}/web-access`,
  WEB_ACCESS_CREDENTIAL: `${WORKSPACE}/web-access/credential`,
  WEB_ACCESS_SWITCHES: `${WORKSPACE}/web-access/switches`,
  WEB_ACCESS_APPROVALS: `${WORKSPACE}/web-access/approvals`,
  WEB_ACCESS_SESSIONS: `${WORKSPACE}/web-access/sessions`,
  WEB_ACCESS_SESSIONS_REVOKE_ALL: `${WORKSPACE}/web-access/sessions/revoke-all`,
  WEB_ACCESS_MEMBERS: `${WORKSPACE}/web-access/members`,
  WEB_ACCESS_TOTP: `${WORKSPACE}/web-access/totp`,
  WEB_ACCESS_TOTP_BEGIN: `${WORKSPACE}/web-access/totp/begin`,
  WEB_ACCESS_TOTP_CONFIRM: `${WORKSPACE}/web-access/totp/confirm`,
  WEB_ACCESS_TOTP_RECOVERY_CODES: `${WORKSPACE}/web-access/totp/recovery-codes`,
  WEB_RELAY_POLICY: `${WORKSPACE}/web-relay/policy`,
  WEB_RELAY_POLL: `${WORKSPACE}/web-relay/poll`,
  WEB_RELAY_DELIVER: `${WORKSPACE}/web-relay/deliver`,
  WORLD_INTEREST: `${WORLDS}/interest`,
} as const;

const AUDIT_PAGE_LIMIT_MAX = 200;

export function memberRoute(memberId: string, action: 'control-eligibility' | 'settings-permission' | 'revoke') {
  return routeOf(`${WORKSPACE}/members`, memberId, action);
}

export function webAccessApprovalRoute(sessionId: string, decision: 'approve' | 'deny') {
  return routeOf(CONTROL_PLANE_ROUTE.WEB_ACCESS_APPROVALS, sessionId, decision);
}

/**
 * Without an action the path ends at the member: an accepted id `m1` gives
 * `/api/v1/workspace/web-access/members/m1`.
 */
export function webAccessMemberRoute(memberId: string, action?: 'sessions' | 'sessions/revoke-all' | 'totp/reset') {
  return routeOf(CONTROL_PLANE_ROUTE.WEB_ACCESS_MEMBERS, memberId, action);
}

/**
 * The host needs no encoding: what passes the check holds only lower-case letters, digits, hyphens
 * and dots, so it can't add a path segment or a query.
 */
export function worldInactiveRoute(host: string): string | null {
  return normalizeWorldHost(host) && `${WORLDS}/${host}/inactive`;
}

/**
 * A limit of 500 with cursor 0 gives `/api/v1/workspace/audit?cursor=0`: the limit is beyond 200
 * and falls away.
 */
export function auditRoute(limit?: number | null, cursor?: number | null): string {
  // Each part is false or a text. Cursor 0 survives the filter because the text `cursor=0` is
  // tested, not the number.
  const query = [
    isWithin(limit, 1, AUDIT_PAGE_LIMIT_MAX) && `limit=${limit}`,
    isWithin(cursor, 0, Number.MAX_SAFE_INTEGER) && `cursor=${cursor}`,
  ].filter(Boolean);
  return CONTROL_PLANE_ROUTE.AUDIT + (query.length > 0 ? `?${query.join('&')}` : '');
}

/** What is no identifier is refused, never encoded: no typed text steers a path. */
function routeOf(collection: string, id: string, action?: string): string | null {
  // `filter(Boolean)` removes an absent action, which would otherwise leave a slash at the end.
  return asIdentifier(id) && [collection, id, action].filter(Boolean).join('/');
}

/**
 * Both ends are included. Numeric text such as '50', fractions, NaN and infinity all fail.
 */
function isWithin(value: number | null | undefined, min: number, max: number): boolean {
  return typeof value === 'number' && Number.isInteger(value) && value >= min && value <= max;
}
