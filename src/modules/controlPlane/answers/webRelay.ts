import { asBoolean, fieldsOf, isRecord, type JsonRecord, listOf, oneOf, recordOf } from '../../../utils/readers.ts';
import { asCount, asIdentifier } from './values.ts';
import { countOrZero, projectSwitches } from './webAccess.ts';
import { knownGrants } from './webGrants.ts';

/** What a browser's request is judged by. */
export type RelayPolicy = NonNullable<ReturnType<typeof projectRelayPolicy>>;
export type PolicyMember = NonNullable<ReturnType<typeof projectPolicyMember>>;

/** Only the id is checked here; `channel`, `args`, `write` and `actor` are the dispatcher's to judge. */
export type RelayRequest = JsonRecord & { id: string };

const WEB_MEMBER_LIST_MAX = 50;
const REQUEST_ID_PATTERN = /^[A-Za-z0-9_-]{22}$/;

/** Rights are not guessed at: one member who can't be read spoils the whole. */
export function projectRelayPolicy(raw: unknown) {
  const source = fieldsOf(raw);
  const switches = projectSwitches(source.switches);
  const revision = asCount(source.revision);
  const listed = Array.isArray(source.members) ? source.members.slice(0, WEB_MEMBER_LIST_MAX) : null;
  const members = listOf(projectPolicyMember)(listed);
  if (!switches || revision === null || !members) return null;
  const approvedSessions = countOrZero(source.approvedSessions);
  return Object.freeze({ switches, approvedSessions, revision, members: Object.freeze(members) });
}

export function readRelayRequests(raw: unknown, most: number): RelayRequest[] {
  const hasId = (entry: unknown): entry is RelayRequest =>
    isRecord(entry) && typeof entry.id === 'string' && REQUEST_ID_PATTERN.test(entry.id);
  return Array.isArray(raw) ? raw.slice(0, most).filter(hasId) : [];
}

function projectPolicyMember(raw: unknown) {
  const role = oneOf(['OWNER', 'DUAL']);
  const member = recordOf({ memberId: asIdentifier, role, enabled: asBoolean, grants: knownGrants })(raw);
  return member && Object.freeze({ ...member, mayEditSettings: fieldsOf(raw).mayEditSettings === true });
}
