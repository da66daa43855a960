/*
 * Lets the owner list the other members, set their access, see or end their sessions and reset
 * their second factor. Each operation passes the owner gate, and those aimed at one member then
 * have the id checked before anything is sent. Signing out and the reset also wait for a
 * confirmation first. Replies are read strictly: a body that does not fit, or that speaks of
 * another member, yields null, which send turns into an invalid response.
 */
import { asIdentifier } from '../../../modules/controlPlane/answers/values.ts';
import { countOrZero, projectList, projectMemberView } from '../../../modules/controlPlane/answers/webAccess.ts';
import { parseGrantRequest } from '../../../modules/controlPlane/answers/webGrants.ts';
import type { JsonRecord } from '../../../utils/readers.ts';
import { fieldsOf } from '../../../utils/readers.ts';
import type { WebCalls } from './calls.ts';
import { readSessions } from './signIn.ts';
import { WEB_ACCESS_CODE as CODE, refuseWebAccess as refuse, type WebAnswer } from './terms.ts';

/**
 * All fields are unknown because they come unchecked from the caller; each is tested before it is
 * used.
 */
type OfMember = { memberId: unknown; enabled?: unknown; grants?: unknown };

/** What the owner decides about the other members' browsers. */
export function createMemberOperations({ forOwner, refuseUnconfirmed, send }: WebCalls) {
  return {
    listMembers: forOwner(() =>
      send('getWebAccessMembers', {}, (body) => {
        const members = projectList(body.members, projectMemberView);
        // A falsy projection is handed on as it is, and send refuses it. An empty list is truthy
        // and counts as a good answer.
        return members && { members };
      }),
    ),
    setMemberAccess: onMember(async (memberId, { enabled, grants: listed }) => {
      const grants = parseGrantRequest(listed);
      // A switch that is not a boolean gets the same code as bad grants, and nothing is sent.
      if (typeof enabled !== 'boolean' || !grants) return refuse(CODE.GRANTS_INVALID);
      return send('setWebAccessMember', { memberId, enabled, grants }, (body) => {
        const signOut = readSignOut(body, memberId);
        // Anything but a literal true, a missing field included, counts as unchanged.
        return signOut && { ...signOut, changed: body.changed === true };
      });
    }),
    listMemberSessions: onMember((memberId) =>
      send('getWebAccessMemberSessions', { memberId }, (body) => {
        const sessions = readSessions(body);
        return sessions && { memberId, ...sessions };
      }),
    ),
    revokeMemberSessions: onMember(
      async (memberId) =>
        (await refuseUnconfirmed({ kind: 'web-sign-out-all' })) ??
        send('revokeWebAccessMemberSessions', { memberId }, (body) => readSignOut(body, memberId)),
    ),
    resetMemberTotp: onMember(
      async (memberId) =>
        (await refuseUnconfirmed({ kind: 'web-member-totp-reset' })) ??
        send('resetWebMemberTotp', { memberId }, (body) => readTotpReset(body, memberId)),
    ),
  };

  function onMember<Fields extends object>(step: (memberId: string, asked: OfMember) => Promise<WebAnswer<Fields>>) {
    // The owner check runs before the id check, so someone who is not the owner learns nothing
    // about whether the id was well formed.
    return forOwner<Fields, OfMember>((asked) => {
      const memberId = asIdentifier(asked.memberId);
      return memberId ? step(memberId, asked) : refuse(CODE.MEMBER_INVALID);
    });
  }
}

function readSignOut(body: JsonRecord, memberId: string) {
  const member = projectMemberView(body.member);
  // The echoed member must be the one asked about; otherwise the count could be shown against the
  // wrong person.
  return member?.memberId === memberId ? { member, revokedSignInCount: countOrZero(body.revokedSignInCount) } : null;
}

function readTotpReset(body: JsonRecord, memberId: string) {
  const echo = fieldsOf(body.member);
  // Needs an explicit false. A reply that leaves the field out does not prove that the reset took
  // place.
  if (echo.memberId !== memberId || echo.totpEnrolled !== false) return null;
  return { memberId, totpEnrolled: false as const, changed: body.changed === true };
}
