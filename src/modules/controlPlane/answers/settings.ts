/*
 * Reads the shared settings together with their revision and last author.
 */
import { asRecord, fieldsOf } from '../../../utils/readers.ts';
import { asCount, asSuccess, readLastUpdate } from './values.ts';

export type WorkspaceSettingsAnswer = NonNullable<ReturnType<typeof normalizeWorkspaceSettingsResponse>>;

/** The shared settings; their payload is passed on unchecked. */
export function normalizeWorkspaceSettingsResponse(raw: unknown) {
  const settings = fieldsOf(asSuccess(raw)?.settings);
  const revision = asCount(settings.revision);
  const payload = asRecord(settings.payload);
  // Revision 0 is valid, hence the comparison with null. A failed answer also ends here, as no
  // revision can be read from it.
  if (revision === null || !payload) return null;
  return Object.freeze({ revision, payload, ...readLastUpdate(settings), mayEdit: settings.mayEdit === true });
}
