/*
 * Plays the web access commands from memory: the credential and switches, signed-in and waiting
 * browsers, members, and the second factor. Three closures each hold their own state, and each
 * changes it through one helper that also builds the answer, so an answer shows the state after
 * the change. Browser lists are not stored but generated from the two counters in the overview, so
 * changing a counter changes the matching list. Nothing links the members' state to the
 * overview's.
 */
import type { CommandTargets } from '../../src/control/commandObject.ts';
import type { WebAccessOverview, WebMember } from '../../src/modules/controlPlane/answers/webAccess.ts';
import { knownGrants } from '../../src/modules/controlPlane/answers/webGrants.ts';
import type { TotpStatus } from '../../src/modules/controlPlane/answers/webTotp.ts';

const SECRET = 'PREVIEWONLY234567PREVIEWONLY2345';
/**
 * Ten codes that differ only in their first and last letter.
 */
const RECOVERY_CODES = [...'ABCDEFGHJK'].map((letter) => `${letter}2MP-Q3RS-T4UV-W5X${letter}`);
/**
 * Spread wherever sign-ins end, for the whole access and for a single member, so both counters
 * drop together.
 */
const NOBODY = { activeSessions: 0, pendingApprovals: 0 };
const DONE = { ok: true, changed: true, revokedSignInCount: 0 } as const;

/**
 * Reads the clock on each call, and a negative number gives a time in the past. Times are thus
 * relative to the moment of the answer: a browser's expiry is four minutes ahead however often it
 * is asked for.
 */
const inMinutes = (minutes: number) => new Date(Date.now() + minutes * 60_000).toISOString();

/** One browser is signed in and another waits. */
export function webAccessCommands(isOwner: boolean): CommandTargets {
  // `memberAccess` exists only for a member: for the owner the spread gets `false`, which adds no
  // property.
  let webAccess: WebAccessOverview = {
    credential: { enabled: true, username: isOwner ? 'olive' : 'dana', updatedAt: null },
    switches: { viewEnabled: true, controlEnabled: false, revision: 1, updatedAt: null },
    ...(!isOwner && { memberAccess: { enabled: true, grants: ['settings.farm', 'actions.farm'], revision: 1 } }),
    activeSessions: 1,
    pendingApprovals: 1,
  };
  // A shallow merge: nested objects are replaced whole. Who changes part of one, as
  // setWebAccessSwitches does, must spread the old one in first, or the other switch would be
  // lost.
  const change = (changed: Partial<WebAccessOverview>) => {
    webAccess = { ...webAccess, ...changed };
    return { ...DONE, webAccess };
  };
  // Ids are the label and a number, such as "Laptop0", so they stay the same between two reads and
  // phones cannot clash with laptops.
  const browsers = (count: number, browserLabel: string, ageMinutes: number) =>
    Array.from({ length: count }, (_, index) => ({
      id: `${browserLabel}${index}`,
      browserLabel,
      createdAt: inMinutes(-ageMinutes),
      lastSeenAt: inMinutes(-1),
      expiresAt: inMinutes(4),
    }));

  return {
    getWebAccess: () => ({ ok: true, webAccess }),
    // Serving follows the view switch, and viewers are the active sessions, so both answers move
    // with the overview.
    getWebRelayStatus: () => ({ ok: true, serving: webAccess.switches.viewEnabled, viewers: webAccess.activeSessions }),
    getWebAccessApprovals: () => ({
      ok: true,
      serverNow: inMinutes(0),
      approvals: browsers(webAccess.pendingApprovals, 'Phone', 1),
    }),
    getWebAccessSessions: () => ({
      ok: true,
      serverNow: inMinutes(0),
      sessions: browsers(webAccess.activeSessions, 'Laptop', 300),
    }),
    setWebAccessCredential: ({ username }) => change({ credential: { enabled: true, username, updatedAt: null } }),
    // Without a credential nobody stays signed in or waits, so the counters are cleared in the
    // same change.
    disableWebAccessCredential: () =>
      change({ ...NOBODY, credential: { enabled: false, username: null, updatedAt: null } }),
    setWebAccessSwitches: (switches) => change({ switches: { ...webAccess.switches, ...switches } }),
    revokeWebAccessSessions: () => change(NOBODY),
    reviewWebAccessApproval(sessionId) {
      // Moves the waiting browser over to the sessions: from one active and one pending to two and
      // none.
      change({ activeSessions: webAccess.activeSessions + 1, pendingApprovals: 0 });
      return { ok: true, sessionId, decision: 'approve' };
    },
    ...memberCommands(),
    ...totpCommands(),
  };
}

function memberCommands(): CommandTargets {
  // What a member has before anything is set up; also the base for an id that is not in the map
  // yet.
  const closed = (memberId: string): WebMember => ({
    memberId,
    enabled: false,
    grants: [],
    revision: 1,
    updatedAt: null,
    ...NOBODY,
    credentialSet: false,
    totpEnrolled: false,
  });
  const members = new Map(['dana', 'ravi'].map((id) => [id, closed(id)]));
  // Merges into the stored member, so untouched fields survive: setting the grants keeps the
  // sessions and the credential. Setting a key again keeps its place in a Map, so the list does
  // not jump around after an edit.
  const change = (memberId: string, changed: Partial<WebMember>) => {
    const member = { ...(members.get(memberId) ?? closed(memberId)), ...changed };
    members.set(memberId, member);
    return { ...DONE, member };
  };
  // Sets up "dana" with a credential, a second factor and one session, while "ravi" stays closed,
  // so the list shows both kinds.
  change('dana', { enabled: true, credentialSet: true, totpEnrolled: true, activeSessions: 1 });
  change('dana', { grants: ['settings.farm', 'actions.farm'] });

  return {
    getWebAccessMembers: () => ({ ok: true, members: [...members.values()] }),
    // Where knownGrants returns nothing, the member ends up with no grants.
    setWebAccessMember: ({ memberId, enabled, grants }) =>
      change(memberId, { enabled, grants: knownGrants(grants) ?? [] }),
    revokeWebAccessMemberSessions: ({ memberId }) => change(memberId, NOBODY),
    resetWebMemberTotp({ memberId }) {
      change(memberId, { totpEnrolled: false });
      return { ...DONE, memberId, totpEnrolled: false };
    },
  };
}

function totpCommands(): CommandTargets {
  let totp: TotpStatus;
  // The single way to change the second factor. One stage sets both flags, so enrolled and pending
  // can never be true together, and the recovery codes left follow from the stage: ten when
  // enrolled, otherwise none.
  const enter = (stage: 'off' | 'pending' | 'enrolled') => {
    const enrolled = stage === 'enrolled';
    const remainingRecoveryCodes = enrolled ? RECOVERY_CODES.length : 0;
    totp = { available: true, enrolled, pending: stage === 'pending', confirmedAt: null, remainingRecoveryCodes };
    return { ...DONE, totp };
  };
  // Confirming and renewing end alike, enrolled and with the full list of codes.
  const withCodes = () => ({ ...enter('enrolled'), recoveryCodes: RECOVERY_CODES });
  // Gives `totp` its first value; without this call the status command would answer with
  // undefined.
  enter('off');

  return {
    getWebTotpStatus: () => ({ ok: true, totp }),
    beginWebTotp: () => ({
      ...enter('pending'),
      secret: SECRET,
      otpauthUri: `otpauth://totp/Taloven?secret=${SECRET}&issuer=Taloven`,
      expiresAt: inMinutes(10),
    }),
    confirmWebTotp: withCodes,
    regenerateWebRecoveryCodes: withCodes,
    disableWebTotp: () => enter('off'),
  };
}
