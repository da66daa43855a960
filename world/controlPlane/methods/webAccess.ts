/*
 * Lets devices manage browser access: a member's own credential, approvals and sessions, and for
 * the owner the switches and the duals' accounts. The accounts, sessions and switches belong to
 * `web` and are changed in place, so relay.ts sees a new switch at its next check. Answers to
 * changes are put together after the change and after any sign-out, so their counts show the
 * outcome. Revisions rise only when a submitted setting differs from the stored one.
 */
import type { Core } from '../core.ts';
import { activeDuals, type Member } from '../model.ts';
import {
  type Body,
  type DeviceCall,
  forMembers,
  forOwner,
  type Methods,
  readFlag,
  refuse,
  refuseField,
} from '../routes.ts';
import type { Web } from '../web.ts';

export const WEB_ACCESS = '/workspace/web-access';

const MEMBER = `${WEB_ACCESS}/members/:memberId`;
const SESSION_MS = 30 * 86_400_000;

/** What devices decide about browsers: credentials, switches, approvals, sessions and the members' grants. */
export function serveWebAccess({ workspace, clock }: Core, web: Web) {
  // These functions are called without `web` in front, so they must not depend on `this`.
  const { switches, accountOf, live, signOut } = web;

  const methods: Methods = {
    getWebAccess: forMembers(`GET ${WEB_ACCESS}`, ({ device }) => overviewFor(device.member)),
    setWebAccessCredential: forMembers(`PUT ${WEB_ACCESS}/credential`, ({ device: { member }, body }) => {
      const { username, password } = body;
      if (!accountOf(member).enabled) refuse(403, 'web-member-access-disabled');
      // Capital letters are refused, so two names cannot differ by case alone.
      if (typeof username !== 'string' || !/^[a-z0-9._-]{3,32}$/.test(username)) refuseField('username');
      if (typeof password !== 'string' || password.length < 10) refuseField('password');
      // Searches all members, revoked ones included, so a name stays taken while any account holds
      // it. Finding the member himself is fine: he may keep his name and change the password.
      const holder = workspace.members.find((other) => accountOf(other).credential?.username === username);
      if (holder && holder !== member) refuse(409, 'web-username-taken');
      Object.assign(accountOf(member), { credential: { username, password }, updatedAt: clock.now() });
      // Properties are evaluated in order, so signOut runs before the overview counts the
      // sessions.
      return { revokedSignInCount: signOut(member), ...overviewFor(member) };
    }),
    disableWebAccessCredential: forMembers(`DELETE ${WEB_ACCESS}/credential`, ({ device: { member } }) => {
      const changed = accountOf(member).credential !== null;
      Object.assign(accountOf(member), { credential: null, updatedAt: clock.now() });
      return { changed, revokedSignInCount: signOut(member), ...overviewFor(member) };
    }),
    setWebAccessSwitches: forOwner(`PUT ${WEB_ACCESS}/switches`, ({ device, body }) => {
      const viewEnabled = readFlag(body, 'viewEnabled');
      const controlEnabled = readFlag(body, 'controlEnabled');
      // Control without view is refused, so view cannot be switched off while control is left on.
      if (controlEnabled && !viewEnabled) refuseField('controlEnabled');
      const changed = viewEnabled !== switches.viewEnabled || controlEnabled !== switches.controlEnabled;
      // With revision 4, sending the same two flags again leaves it at 4, while flipping one makes
      // it 5.
      if (changed) Object.assign(switches, { viewEnabled, controlEnabled, revision: switches.revision + 1 });
      // Switching view off calls signOut for no particular member, even if view was off already.
      return { changed, revokedSignInCount: viewEnabled ? 0 : signOut(), ...overviewFor(device.member) };
    }),

    getWebAccessApprovals: forMembers(`GET ${WEB_ACCESS}/approvals`, ({ device }) => list('pending', device.member)),
    approveWebAccessSignIn: forMembers(`POST ${WEB_ACCESS}/approvals/:id/approve`, (call) => decide(call, 'approve')),
    denyWebAccessSignIn: forMembers(`POST ${WEB_ACCESS}/approvals/:id/deny`, (call) => decide(call, 'deny')),
    getWebAccessSessions: forMembers(`GET ${WEB_ACCESS}/sessions`, ({ device }) => list('approved', device.member)),
    revokeWebAccessSessions: forMembers(`POST ${WEB_ACCESS}/sessions/revoke-all`, ({ device: { member } }) => ({
      revokedSignInCount: signOut(member),
      ...overviewFor(member),
    })),

    getWebAccessMembers: forOwner(`GET ${WEB_ACCESS}/members`, () => ({
      members: activeDuals(workspace).map(describe),
    })),
    setWebAccessMember: forOwner(`PUT ${MEMBER}`, (call) => {
      const member = namedDual(call);
      const enabled = readFlag(call.body, 'enabled');
      const { grants } = call.body;
      if (!Array.isArray(grants)) refuseField('grants');
      const account = accountOf(member);
      // Grants are compared as joined text, so their order counts: `a,b` against `b,a` is a change
      // and raises the revision.
      const changed = enabled !== account.enabled || grants.join() !== account.grants.join();
      if (changed) Object.assign(account, { enabled, grants, revision: account.revision + 1 });
      // A disabled member is signed out, and the `enabled` checks then keep him from setting a
      // credential or beginning a second factor.
      return { changed, revokedSignInCount: enabled ? 0 : signOut(member), member: describe(member) };
    }),
    getWebAccessMemberSessions: forOwner(`GET ${MEMBER}/sessions`, (call) => list('approved', namedDual(call))),
    revokeWebAccessMemberSessions: forOwner(`POST ${MEMBER}/sessions/revoke-all`, (call) => ({
      revokedSignInCount: signOut(namedDual(call)),
      member: describe(namedDual(call)),
    })),
    resetWebMemberTotp: forOwner(`POST ${MEMBER}/totp/reset`, (call) => {
      const account = accountOf(namedDual(call));
      // Only a confirmed factor counts as a change; a pending enrolment is dropped without being
      // reported.
      const changed = account.totp !== null;
      Object.assign(account, { totp: null, enrolment: null });
      return { changed, member: describe(namedDual(call)) };
    }),
  };
  return { methods };

  function namedDual({ params }: DeviceCall): Member {
    // Finds active duals only, so the owner's own account cannot be reached through the member
    // routes.
    return activeDuals(workspace).find(({ id }) => id === params.memberId) ?? refuse(404, 'not-found');
  }

  /** Each member decides about his own browsers only. */
  function decide({ device: { member }, params }: DeviceCall, decision: 'approve' | 'deny'): Body {
    // Another member's session gives the same 404 as an id that does not exist.
    const session = web.sessions.find((one) => one.id === params.id && one.member === member);
    if (!session) refuse(404, 'not-found');
    // The session exists but is no longer pending, for instance because it was already decided.
    if (!live('pending').includes(session)) refuse(409, 'web-approval-not-pending');
    // Denying works even with view switched off; approving needs it on.
    if (decision === 'deny') session.state = 'ended';
    else if (switches.viewEnabled) Object.assign(session, { state: 'approved', expiresAt: clock.now() + SESSION_MS });
    else refuse(403, 'web-view-disabled');
    return { approval: { id: session.id, decision } };
  }

  function list(state: 'pending' | 'approved', member: Member): Body {
    const listed = live(state, member).map(({ id, label, createdAt, expiresAt, lastSeenAt }) => ({
      id,
      browserLabel: label,
      createdAt: clock.say(createdAt),
      expiresAt: clock.say(expiresAt),
      lastSeenAt: clock.say(lastSeenAt),
    }));
    return { serverNow: clock.say(clock.now()), [state === 'pending' ? 'approvals' : 'sessions']: listed };
  }

  function countBrowsers(member: Member): Body {
    return { activeSessions: live('approved', member).length, pendingApprovals: live('pending', member).length };
  }

  function overviewFor(member: Member): Body {
    const { credential: kept, updatedAt, enabled, grants, revision } = accountOf(member);
    const credential = { enabled: kept !== null, username: kept?.username ?? null, updatedAt: clock.say(updatedAt) };
    // For the owner this is `false`, and spreading `false` adds nothing, so his overview has no
    // memberAccess.
    const ofDual = member.role === 'DUAL' && { memberAccess: { enabled, grants, revision } };
    return { webAccess: { credential, switches, ...countBrowsers(member), ...ofDual } };
  }

  function describe(member: Member): Body {
    // The credential and the factor are reduced to yes or no below, so the password and the secret
    // do not reach the owner.
    const { enabled, grants, revision, updatedAt, credential, totp } = accountOf(member);
    return {
      memberId: member.id,
      enabled,
      grants,
      revision,
      updatedAt: clock.say(updatedAt),
      credentialSet: credential !== null,
      totpEnrolled: totp !== null,
      ...countBrowsers(member),
    };
  }
}
