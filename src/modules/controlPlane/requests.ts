/*
 * Turns the typed input of a control plane method into the request that the transport sends: verb,
 * path, body and, where the defaults don't suit, limits of its own. Paths come from the route
 * helpers, and `get` and `send` give the request its shape. A refusal shows in two ways: a route
 * helper that rejects an id leaves `path` null inside the request, while an unusable world host or
 * an oversized relay batch makes the whole request null. A caller has to check for both before it
 * sends. Nothing here does I/O or keeps state.
 */
import type { JsonRecord } from '../../utils/readers.ts';
import { readOr } from '../../utils/readOr.ts';
import type { ControlPlaneInputs, ControlPlaneMethod } from './methods.ts';
import {
  auditRoute,
  memberRoute,
  CONTROL_PLANE_ROUTE as ROUTE,
  webAccessApprovalRoute,
  webAccessMemberRoute,
  worldInactiveRoute,
} from './routes.ts';
import type { ControlPlaneRequest } from './transport.ts';
import { normalizeWorldHost } from './worldHost.ts';

/**
 * Mapped over every method name, so a method added to `ControlPlaneMethod` doesn't compile until
 * it has a builder here.
 */
type Requests = {
  readonly [Method in ControlPlaneMethod]: (input: ControlPlaneInputs[Method]) => ControlPlaneRequest | null;
};

const MEBIBYTE = 1_048_576;

const SHARED_SETTINGS_MAX_RESPONSE_BYTES = MEBIBYTE;
/**
 * Two limits for one answer. This one is held against the declared length before the body is read,
 * the next one against the bytes as they are read. The request asks for gzip, so a small declared
 * length can still unpack to far more.
 */
const WORLD_INACTIVE_MAX_CONTENT_LENGTH_BYTES = 2 * MEBIBYTE;
const WORLD_INACTIVE_MAX_DECODED_BYTES = 16 * MEBIBYTE;
/** The control plane holds a poll open for up to 20 s. */
const WEB_RELAY_POLL_TIMEOUT_MS = 28_000;
/**
 * No long hold is expected here, so this is shorter than the poll's, which must outlast the 20 s
 * and leaves 8 s to spare.
 */
const WEB_RELAY_DELIVER_TIMEOUT_MS = 15_000;
/**
 * Counts UTF-8 bytes of the serialised body, not characters. A body of exactly 1,048,576 bytes
 * still goes out, one byte more doesn't.
 */
export const WEB_RELAY_MAX_BODY_BYTES = MEBIBYTE;
const WEB_RELAY_MAX_RESPONSE_BYTES = MEBIBYTE;

/** What each method sends, or null when it must not. Fields are taken by name: no caller adds one, or `confirm`. */
export const CONTROL_PLANE_REQUESTS: Requests = {
  getCollaboration: () => get(ROUTE.COLLABORATION),
  getAuditLog: ({ limit, cursor }) => get(auditRoute(limit, cursor)),
  getController: () => get(ROUTE.CONTROLLER),
  acquireController: () => send('POST', ROUTE.CONTROLLER_ACQUIRE),
  heartbeatController: ({ leaseId }) => send('POST', ROUTE.CONTROLLER_HEARTBEAT, { leaseId }),
  releaseController: ({ leaseId }) => send('POST', ROUTE.CONTROLLER_RELEASE, { leaseId }),
  forceReleaseController: ({ expectedRevision }) =>
    send('POST', ROUTE.CONTROLLER_FORCE_RELEASE, { expectedRevision, confirm: true }),
  forceTransferController: ({ expectedRevision, targetDeviceId }) =>
    send('POST', ROUTE.CONTROLLER_FORCE_TRANSFER, { expectedRevision, confirm: true, targetDeviceId }),
  // Without a designated member the field still goes out, as null, because `send` replaces
  // undefined.
  setControlMode: ({ controlMode, designatedControllerMemberId }) =>
    send('PATCH', ROUTE.CONTROL_MODE, { controlMode, designatedControllerMemberId }),
  setMemberControlEligibility: ({ memberId, canBecomeExecutor }) =>
    send('PATCH', memberRoute(memberId, 'control-eligibility'), { canBecomeExecutor }),
  setMemberSettingsPermission: ({ memberId, canEditSettings }) =>
    send('PATCH', memberRoute(memberId, 'settings-permission'), { canEditSettings }),
  revokeMember: ({ memberId }) => send('POST', memberRoute(memberId, 'revoke')),
  setSettingsPolicy: ({ allowAllDualsToEditSettings }) =>
    send('PATCH', ROUTE.SETTINGS_POLICY, { allowAllDualsToEditSettings }),
  getWorkspaceSettings: () => ({ ...get(ROUTE.SETTINGS), maxBytes: SHARED_SETTINGS_MAX_RESPONSE_BYTES }),
  // `maxBytes` bounds the answer, not the payload that is sent.
  updateWorkspaceSettings: ({ expectedRevision, payload }) => ({
    ...send('PUT', ROUTE.SETTINGS, { expectedRevision, payload }),
    maxBytes: SHARED_SETTINGS_MAX_RESPONSE_BYTES,
  }),
  getOperationalState: () => get(ROUTE.OPERATIONAL_STATE),
  // An action wins over changes: when both are given, `changes` is dropped and only the revision
  // and the action go out.
  updateOperationalState: ({ expectedRevision, changes, action }) =>
    send('PATCH', ROUTE.OPERATIONAL_STATE, action ? { expectedRevision, action } : { expectedRevision, changes }),
  leaveWorkspaceMembership: () => send('POST', ROUTE.MEMBERSHIP_LEAVE, { confirm: true }),
  disableSharedAccess: () => send('POST', ROUTE.SHARED_ACCESS_DISABLE, { confirm: true }),

  getWebAccess: () => get(ROUTE.WEB_ACCESS),
  setWebAccessCredential: ({ username, password }) => send('PUT', ROUTE.WEB_ACCESS_CREDENTIAL, { username, password }),
  disableWebAccessCredential: () => send('DELETE', ROUTE.WEB_ACCESS_CREDENTIAL),
  setWebAccessSwitches: ({ viewEnabled, controlEnabled }) =>
    send('PUT', ROUTE.WEB_ACCESS_SWITCHES, { viewEnabled, controlEnabled }),
  getWebAccessApprovals: () => get(ROUTE.WEB_ACCESS_APPROVALS),
  approveWebAccessSignIn: ({ sessionId }) => send('POST', webAccessApprovalRoute(sessionId, 'approve')),
  denyWebAccessSignIn: ({ sessionId }) => send('POST', webAccessApprovalRoute(sessionId, 'deny')),
  getWebAccessSessions: () => get(ROUTE.WEB_ACCESS_SESSIONS),
  revokeWebAccessSessions: () => send('POST', ROUTE.WEB_ACCESS_SESSIONS_REVOKE_ALL),
  getWebAccessMembers: () => get(ROUTE.WEB_ACCESS_MEMBERS),
  setWebAccessMember: ({ memberId, enabled, grants }) =>
    send('PUT', webAccessMemberRoute(memberId), { enabled, grants }),
  getWebAccessMemberSessions: ({ memberId }) => get(webAccessMemberRoute(memberId, 'sessions')),
  revokeWebAccessMemberSessions: ({ memberId }) => send('POST', webAccessMemberRoute(memberId, 'sessions/revoke-all')),
  getWebTotpStatus: () => get(ROUTE.WEB_ACCESS_TOTP),
  beginWebTotp: () => send('POST', ROUTE.WEB_ACCESS_TOTP_BEGIN),
  confirmWebTotp: ({ code }) => send('POST', ROUTE.WEB_ACCESS_TOTP_CONFIRM, { code }),
  disableWebTotp: () => send('DELETE', ROUTE.WEB_ACCESS_TOTP),
  regenerateWebRecoveryCodes: () => send('POST', ROUTE.WEB_ACCESS_TOTP_RECOVERY_CODES),
  resetWebMemberTotp: ({ memberId }) => send('POST', webAccessMemberRoute(memberId, 'totp/reset')),

  getWebRelayPolicy: () => get(ROUTE.WEB_RELAY_POLICY),
  // Absent and empty capabilities both give the body `{}`. Passing the field on regardless would
  // send `capabilities: null` for an absent list, since `send` turns undefined into null.
  pollWebRelay: ({ capabilities }) => ({
    ...send('POST', ROUTE.WEB_RELAY_POLL, capabilities?.length ? { capabilities } : {}),
    timeoutMs: WEB_RELAY_POLL_TIMEOUT_MS,
    maxBytes: WEB_RELAY_MAX_RESPONSE_BYTES,
  }),
  deliverWebRelay({ results = [], events = [] }) {
    // Measures the same two fields, in the same order, that are serialised for sending. When the
    // size can't be worked out, the fallback of infinity exceeds the limit, so the batch is
    // refused rather than sent unmeasured.
    const bytes = readOr(() => Buffer.byteLength(JSON.stringify({ results, events })), Number.POSITIVE_INFINITY);
    if (bytes > WEB_RELAY_MAX_BODY_BYTES) return null;
    return {
      ...send('POST', ROUTE.WEB_RELAY_DELIVER, { results, events }),
      timeoutMs: WEB_RELAY_DELIVER_TIMEOUT_MS,
      maxBytes: WEB_RELAY_MAX_RESPONSE_BYTES,
    };
  },

  // The path is fixed and the host travels in the body, so there is no path to set to null: a bad
  // host has to refuse the whole request.
  registerWorldInterest: ({ host }) => (normalizeWorldHost(host) ? send('PUT', ROUTE.WORLD_INTEREST, { host }) : null),
  getWorldInactivePlayers({ host, entityTag = null }) {
    const path = worldInactiveRoute(host);
    // Its presence alone changes how the transport works: it asks for gzip, accepts a 304 and
    // checks the declared length, even while `entityTag` is null because nothing has been fetched
    // yet.
    const conditional = { entityTag, maxDeclaredBytes: WORLD_INACTIVE_MAX_CONTENT_LENGTH_BYTES };
    return path ? { ...get(path), maxBytes: WORLD_INACTIVE_MAX_DECODED_BYTES, conditional } : null;
  },
};

function get(path: string | null): ControlPlaneRequest {
  return { verb: 'GET', path };
}

/**
 * Only undefined and null become null; false, 0 and empty text stay as they are. Without this,
 * `JSON.stringify` would silently leave out undefined fields. With no fields the body is `{}`, not
 * absent, so a bare POST or DELETE still carries JSON.
 */
function send(verb: ControlPlaneRequest['verb'], path: string | null, fields: JsonRecord = {}): ControlPlaneRequest {
  return { verb, path, body: Object.fromEntries(Object.entries(fields).map(([name, value]) => [name, value ?? null])) };
}
