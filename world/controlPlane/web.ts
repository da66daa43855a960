/*
 * Keeps the state of browser access in memory: global switches, one account per member and a list
 * of sessions. `policy` sums up switches and accounts under a revision, while `live` decides which
 * sessions still count, both for that summary and for `signOut`. The returned objects are the
 * stored ones, so a change made to them from outside shows in the next call.
 */
import type { Core } from './core.ts';
import { type Member, mayEditSettings } from './model.ts';

export type Web = ReturnType<typeof createWeb>;

/** A member's way in from a browser. */
export type WebAccount = {
  /** Always, for the owner. */
  enabled: boolean;
  grants: string[];
  revision: number;
  credential: { username: string; password: string } | null;
  updatedAt: number | null;
  enrolment: { secret: string; expiresAt: number } | null;
  totp: { secret: string; confirmedAt: number; recoveryCodes: string[] } | null;
};

export type BrowserSession = {
  id: string;
  token: string;
  member: Member;
  label: unknown;
  state: 'pending' | 'approved' | 'ended';
  createdAt: number;
  expiresAt: number;
  lastSeenAt: number | null;
};

/** All that the plane keeps of web access; a test may change it. */
export function createWeb({ workspace, clock }: Core) {
  const switches = { viewEnabled: false, controlEnabled: false, revision: 0 };
  const accounts = new Map<Member, WebAccount>();
  const sessions: BrowserSession[] = [];
  const lastPolicy = { text: '', revision: 0 };

  return {
    switches,
    sessions,
    accountOf,
    live,
    signOut,
    /** Whatever changes it, in whichever family, gives it a new revision. */
    policy() {
      // Reading the accounts also creates those that were not asked for before.
      const members = workspace.members
        .filter(({ isRevoked }) => !isRevoked)
        .map((member) => {
          const { enabled, grants } = accountOf(member);
          const rights = { enabled, grants, mayEditSettings: mayEditSettings(workspace, member) };
          return { memberId: member.id, role: member.role, ...rights };
        });
      const text = JSON.stringify([switches, members]);
      // The revision rises only if the serialized policy differs from the last one read, so
      // several changes between two calls count as one. The first call gives 1, since the stored
      // text starts empty.
      if (text !== lastPolicy.text) Object.assign(lastPolicy, { text, revision: lastPolicy.revision + 1 });
      return { switches, members, approvedSessions: live('approved').length, revision: lastPolicy.revision };
    },
  };

  function accountOf(member: Member): WebAccount {
    // Accounts hang on the member object itself, not on its id: a copy of a member would get a new
    // account.
    const account = accounts.get(member) ?? {
      enabled: member.role === 'OWNER',
      grants: [],
      revision: 0,
      credential: null,
      updatedAt: null,
      enrolment: null,
      totp: null,
    };
    accounts.set(member, account);
    return account;
  }

  /** Of one member, or of all. */
  function live(state: 'pending' | 'approved', member?: Member): BrowserSession[] {
    return sessions
      .filter((session) => session.state === state && session.expiresAt > clock.now())
      .filter((session) => !session.member.isRevoked && (!member || session.member === member));
  }

  /** Answers how many there were. */
  function signOut(member?: Member): number {
    // Sessions that have expired or whose member is revoked are not live, so they keep their state
    // and are not counted.
    const ended = [...live('pending', member), ...live('approved', member)];
    for (const session of ended) session.state = 'ended';
    return ended.length;
  }
}
