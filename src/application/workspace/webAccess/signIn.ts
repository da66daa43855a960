/*
 * Builds the operations behind web sign-in. Each one checks its input on this device, asks for
 * confirmation where browsers would lose access, then sends a named call together with a reader
 * for the reply. The readers at the end rebuild each reply from checked fields and give null for
 * one that does not fit. They build on one another: a change is a sign-out with a flag, and a
 * sign-out is an overview with a count.
 */
import { asIdentifier, asTimestamp } from '../../../modules/controlPlane/answers/values.ts';
import {
  countOrZero,
  projectApproval,
  projectList,
  projectOverview,
  projectSession,
  WEB_USERNAME_PATTERN,
} from '../../../modules/controlPlane/answers/webAccess.ts';
import { asText, fieldsOf, type JsonRecord, oneOf } from '../../../utils/readers.ts';
import type { WebCalls } from './calls.ts';
import { WEB_ACCESS_CODE as CODE, refuseWebAccess as refuse, WEB_ACCESS_DECISION } from './terms.ts';

const WEB_PASSWORD_MIN_LENGTH = 10;
const WEB_PASSWORD_MAX_LENGTH = 128;

/** How browsers get in: the name and password, the owner's two switches, approvals and sessions. */
export function createSignInOperations({ forAnyRole, forOwner, refuseUnconfirmed, send }: WebCalls) {
  const fetchOverview = () => send('getWebAccess', {}, readOverview);

  return {
    getOverview: forAnyRole(fetchOverview),

    setCredential: forAnyRole((typed: { username: unknown; password: unknown }) => {
      // Only the name is normalized. The password goes out exactly as typed, spaces included.
      const username = normalizeWebUsername(typed.username);
      const { password } = typed;
      if (!username) return refuse(CODE.USERNAME_INVALID);
      if (!isAcceptableWebPassword(password)) return refuse(CODE.PASSWORD_INVALID);
      return send('setWebAccessCredential', { username, password }, readSignOut);
    }),
    disableCredential: forAnyRole(
      async () =>
        (await refuseUnconfirmed({ kind: 'disable-web-access' })) ?? send('disableWebAccessCredential', {}, readChange),
    ),

    setSwitches: forOwner(
      async ({ viewEnabled, controlEnabled }: { viewEnabled: unknown; controlEnabled: unknown }) => {
        if (typeof viewEnabled !== 'boolean' || typeof controlEnabled !== 'boolean')
          return refuse(CODE.SWITCHES_INVALID);
        // Refused before any question is put, so nobody confirms a change that could not be sent.
        if (controlEnabled && !viewEnabled) return refuse(CODE.CONTROL_REQUIRES_VIEW);
        const refusal = viewEnabled ? null : await refuseViewOff();
        return refusal ?? send('setWebAccessSwitches', { viewEnabled, controlEnabled }, readChange);
      },
    ),

    listApprovals: forAnyRole(() => send('getWebAccessApprovals', {}, readApprovals)),
    decideApproval: forAnyRole((asked: { sessionId: unknown; decision: unknown }) => {
      const sessionId = asIdentifier(asked.sessionId);
      const decision = oneOf(WEB_ACCESS_DECISION)(asked.decision);
      if (!sessionId || !decision) return refuse(CODE.SESSION_INVALID);
      // The decision is part of the call's name, as in approveWebAccessSignIn. The reply must echo
      // both the session and the decision, or it does not count as confirmation of this one.
      return send(`${decision}WebAccessSignIn`, { sessionId }, ({ approval }) => {
        const echo = fieldsOf(approval);
        return echo.id === sessionId && echo.decision === decision ? { sessionId, decision } : null;
      });
    }),

    listSessions: forAnyRole(() => send('getWebAccessSessions', {}, readSessions)),
    revokeAllSessions: forAnyRole(
      async () =>
        (await refuseUnconfirmed({ kind: 'web-sign-out-all' })) ?? send('revokeWebAccessSessions', {}, readSignOut),
    ),
  };

  /** The question names how many browsers it would sign out now. */
  async function refuseViewOff() {
    const overview = await fetchOverview();
    // Without the counts the question cannot be put, so the failed overview itself becomes the
    // refusal and the switches stay as they are.
    if (!overview.ok) return overview;
    const { switches, activeSessions, pendingApprovals } = overview.webAccess;
    // If viewing is already off, nobody would be signed out and no question is needed.
    return switches.viewEnabled ? refuseUnconfirmed({ kind: 'web-view-off', activeSessions, pendingApprovals }) : null;
  }
}

export function readSessions(body: JsonRecord) {
  const serverNow = asTimestamp(body.serverNow);
  const sessions = projectList(body.sessions, projectSession);
  // An empty list is a valid answer, as an empty array is truthy; a missing time or an unreadable
  // list is not.
  return serverNow && sessions ? { serverNow, sessions } : null;
}

function readApprovals(body: JsonRecord) {
  const serverNow = asTimestamp(body.serverNow);
  const approvals = projectList(body.approvals, projectApproval);
  return serverNow && approvals ? { serverNow, approvals } : null;
}

function readOverview(body: JsonRecord) {
  const webAccess = projectOverview(body.webAccess);
  return webAccess && { webAccess };
}

function readSignOut(body: JsonRecord) {
  const overview = readOverview(body);
  return overview && { ...overview, revokedSignInCount: countOrZero(body.revokedSignInCount) };
}

function readChange(body: JsonRecord) {
  const signOut = readSignOut(body);
  // Anything but a literal true, a missing field included, reads as unchanged.
  return signOut && { ...signOut, changed: body.changed === true };
}

function normalizeWebUsername(typed: unknown): string | null {
  // Trimmed and lowercased before the pattern is tried, so " Dana " is tested, and sent, as
  // "dana".
  const username = asText(typed)?.trim().toLowerCase() ?? '';
  return WEB_USERNAME_PATTERN.test(username) ? username : null;
}

/**
 * Both ends are included: 10 and 128 pass, 9 and 129 do not. Length is counted in UTF-16 units, so
 * an emoji may count as two or more.
 */
function isAcceptableWebPassword(typed: unknown): typed is string {
  return (
    typeof typed === 'string' && typed.length >= WEB_PASSWORD_MIN_LENGTH && typed.length <= WEB_PASSWORD_MAX_LENGTH
  );
}
