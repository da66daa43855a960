import { isMember } from '../../application/workspace/webAccess/relay/serving.ts';
import type { RelayCaller } from '../../application/workspace/webAccess/relay/terms.ts';
import { asIdentifier } from '../../modules/controlPlane/answers/values.ts';
import { WEB_MEMBER_GRANT_CODES, type WebGrant } from '../../modules/controlPlane/answers/webGrants.ts';
import { fieldsOf } from '../../utils/readers.ts';

export type Rights = { memberId: string | null; grants: readonly WebGrant[]; mayEditSettings: boolean };

/** What the one who asks may do; null when he may not even look. */
export function rightsOf({ actor, policy }: RelayCaller): Rights | null {
  if (actor === undefined || actor === null) return { memberId: null, grants: [], mayEditSettings: false };
  if (!policy?.switches.viewEnabled) return null;
  const memberId = asIdentifier(fieldsOf(actor).memberId);
  if (!isMember(actor)) return { memberId, grants: WEB_MEMBER_GRANT_CODES, mayEditSettings: true };
  const member = policy.members.find((listed) => listed.memberId === memberId);
  return member?.enabled ? member : null;
}

/** A browser gives nobody more say over the settings than he has at his own device. */
export function holds({ grants, mayEditSettings }: Rights, grant: WebGrant): boolean {
  return grants.includes(grant) && (mayEditSettings || !grant.startsWith('settings.'));
}
