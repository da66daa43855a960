import type { TextKey } from '../../i18n/dictionaries.ts';
import { isInspectionModeRefusal, isStoragePersistenceRefusal } from '../../shell/refusals.ts';

/** The text for a device that takes no changes at all just now; null for every other answer. */
export function deviceRefusalKey(answer: unknown): TextKey | null {
  if (isInspectionModeRefusal(answer)) return 'inspection.readOnlyNotice';
  return isStoragePersistenceRefusal(answer) ? 'storage.blocked.persistence' : null;
}
