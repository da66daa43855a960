import type { TextKey } from '../../i18n/dictionaries.ts';
import { fieldsOf } from '../../parts/fields.ts';
import {
  INSPECTION_MODE_REFUSAL_CODE,
  isInspectionModeRefusal,
  isStoragePersistenceRefusal,
} from '../../shell/refusals.ts';

/** The text for a device that takes no changes at all just now; null for every other answer. */
export function deviceRefusalKey(answer: unknown): TextKey | null {
  const isInspected = isInspectionModeRefusal(answer) || fieldsOf(answer).error === INSPECTION_MODE_REFUSAL_CODE;
  if (isInspected) return 'inspection.readOnlyNotice';
  return isStoragePersistenceRefusal(answer) ? 'storage.blocked.persistence' : null;
}
