import { type JsonRecord, oneOf } from '../../../utils/readers.ts';
import { asIdentifier } from './values.ts';
import { asRole, COLLABORATION_PRIVILEGE_VALUES } from './workspaceModel.ts';

/** Whom an answer speaks to. */
export function readViewer(source: JsonRecord) {
  const memberId = asIdentifier(source.memberId);
  const deviceId = asIdentifier(source.deviceId);
  const role = asRole(source.role);
  if (!memberId || !deviceId || !role) return null;
  const named = Array.isArray(source.privileges) ? [...new Set(source.privileges)] : [];
  const privileges = named.map(oneOf(COLLABORATION_PRIVILEGE_VALUES)).filter((privilege) => privilege !== null);
  return { memberId, deviceId, role, privileges: Object.freeze(privileges) };
}

/** An older control plane says only whether the viewer may acquire control, and means that he may hold it. */
export function readEligibility(mayHold: unknown, mayAcquire: unknown): boolean {
  return typeof mayHold === 'boolean' ? mayHold : mayAcquire === true;
}
