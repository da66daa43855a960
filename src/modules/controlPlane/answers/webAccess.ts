/*
 * Turns raw answers about browser access into frozen objects that hold only the fields named here.
 * Each projection returns null when a field it can't do without is unreadable, and fills lesser
 * fields with null, false or 0. A session is built on an approval, and the overview and a member's
 * view share one reader of enabled and grants. The exported types follow from what the projections
 * return, so a changed field changes its type too.
 */
import { asBoolean, fieldsOf, type Reader, recordOf } from '../../../utils/readers.ts';
import { compileUnicodeRegExp, isLetterOrNumber, matchesEveryChar } from '../../../utils/unicodeText.ts';
import { asCount, asIdentifier, asTimestamp } from './values.ts';
import { knownGrants } from './webGrants.ts';

export type WebAccessOverview = NonNullable<ReturnType<typeof projectOverview>>;
export type WebApproval = NonNullable<ReturnType<typeof projectApproval>>;
export type WebSession = NonNullable<ReturnType<typeof projectSession>>;
export type WebMember = NonNullable<ReturnType<typeof projectMemberView>>;

export const WEB_USERNAME_PATTERN = /^[a-z0-9._-]{3,32}$/;

const WEB_ACCESS_LIST_MAX = 50;
const WEB_BROWSER_LABEL_MAX_LENGTH = 60;
const WEB_BROWSER_LABEL_EXTRA_CHARS = ' ·.()/+_-';
/**
 * The hyphen must stay last among the extra characters: there it stands for itself inside the
 * class, while before another character it would make a range.
 */
const WEB_BROWSER_LABEL_PATTERN = compileUnicodeRegExp(
  `^[\\p{L}\\p{N}${WEB_BROWSER_LABEL_EXTRA_CHARS}]{1,${WEB_BROWSER_LABEL_MAX_LENGTH}}$`,
  'u',
);

/**
 * An unreadable count and a real 0 look the same afterwards, so a caller that must tell them apart
 * uses asCount itself, as the relay policy does for its own revision.
 */
export const countOrZero = (raw: unknown): number => asCount(raw) ?? 0;

/** Whoever signs in chooses it, and it is shown in a dialog and sent as a message: it can hold no markup. */
export const asBrowserLabel: Reader<string> = (raw) => {
  if (typeof raw !== 'string') return null;
  const isAllowed = (char: string) => isLetterOrNumber(char) || WEB_BROWSER_LABEL_EXTRA_CHARS.includes(char);
  // The character walk takes over only when there is no compiled pattern; a false from the pattern
  // is final, because ?? replaces nothing but null and undefined.
  const isLabel =
    WEB_BROWSER_LABEL_PATTERN?.test(raw) ?? matchesEveryChar(raw, isAllowed, 1, WEB_BROWSER_LABEL_MAX_LENGTH);
  return isLabel ? raw : null;
};

/** Control is never on without view. */
export function projectSwitches(raw: unknown) {
  const { viewEnabled, controlEnabled, revision } = fieldsOf(raw);
  if (typeof viewEnabled !== 'boolean' || typeof controlEnabled !== 'boolean') return null;
  return Object.freeze({ viewEnabled, controlEnabled: viewEnabled && controlEnabled, revision: countOrZero(revision) });
}

export function projectOverview(raw: unknown) {
  const source = fieldsOf(raw);
  const { enabled, username, updatedAt } = fieldsOf(source.credential);
  const switches = projectSwitches(source.switches);
  // An answer without the field gives undefined, and the key is left out of the result; a field
  // that is there but unreadable gives null, which refuses the whole overview.
  const memberAccess = 'memberAccess' in source ? projectMemberAccess(source.memberAccess) : undefined;
  if (typeof enabled !== 'boolean' || !switches || memberAccess === null) return null;
  return Object.freeze({
    ...(memberAccess && { memberAccess }),
    credential: Object.freeze({
      enabled,
      username: typeof username === 'string' && WEB_USERNAME_PATTERN.test(username) ? username : null,
      updatedAt: asTimestamp(updatedAt),
    }),
    switches: Object.freeze({ ...switches, updatedAt: asTimestamp(fieldsOf(source.switches).updatedAt) }),
    activeSessions: countOrZero(source.activeSessions),
    pendingApprovals: countOrZero(source.pendingApprovals),
  });
}

export function projectApproval(raw: unknown) {
  const known = recordOf({ id: asIdentifier, createdAt: asTimestamp, expiresAt: asTimestamp })(raw);
  // An unfit label becomes null and the approval stays; only the id and the two times decide
  // whether it counts.
  return known && Object.freeze({ ...known, browserLabel: asBrowserLabel(fieldsOf(raw).browserLabel) });
}

export function projectSession(raw: unknown) {
  const approval = projectApproval(raw);
  return approval && Object.freeze({ ...approval, lastSeenAt: asTimestamp(fieldsOf(raw).lastSeenAt) });
}

export function projectMemberView(raw: unknown) {
  const source = fieldsOf(raw);
  const memberId = asIdentifier(source.memberId);
  const access = projectMemberAccess(source);
  if (!memberId || !access) return null;
  return Object.freeze({
    memberId,
    ...access,
    updatedAt: asTimestamp(source.updatedAt),
    credentialSet: source.credentialSet === true,
    activeSessions: countOrZero(source.activeSessions),
    pendingApprovals: countOrZero(source.pendingApprovals),
    totpEnrolled: source.totpEnrolled === true,
  });
}

/** A bad entry costs only itself; what is no list is refused. */
export function projectList<T>(raw: unknown, project: Reader<T>): readonly T[] | null {
  if (!Array.isArray(raw)) return null;
  // The cut comes before the reading, so later entries don't fill the gaps: of 60 entries with 2
  // bad ones among the first 50, 48 remain.
  const entries = raw.slice(0, WEB_ACCESS_LIST_MAX).map(project);
  return Object.freeze(entries.filter((entry) => entry !== null));
}

function projectMemberAccess(raw: unknown) {
  const access = recordOf({ enabled: asBoolean, grants: knownGrants })(raw);
  return access && Object.freeze({ ...access, revision: countOrZero(fieldsOf(raw).revision) });
}
