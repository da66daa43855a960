/*
 * Turns the answer to a save into one line with a tone for the village card. Success is settled
 * first, then the conflict, and what remains goes through settingsErrorKey with the table of
 * refusals.
 */
import type { TextKey } from '../../../i18n/dictionaries.ts';
import type { Line } from '../../../i18n/translate.ts';
import { fieldsOf, filledText } from '../../../parts/fields.ts';
import { settingsErrorKey } from '../../../parts/settingsForm.ts';

export type MilitaryResultDescriptor = Line & { tone: 'success' | 'error' };

/**
 * Refusals that match a check of the editor use the same message, so a fault reads alike whichever
 * side found it.
 */
const REFUSALS: Readonly<Record<string, TextKey>> = {
  'bot-not-ready': 'military.editor.result.botNotReady',
  'inspection-mode-active': 'inspection.readOnlyNotice',
  'unknown-village': 'military.editor.result.unknownVillage',
  'persistence-failed': 'military.editor.result.persistenceFailed',
  'invalid-unit-id': 'military.editor.error.unit',
  'duplicate-training-building': 'military.editor.error.duplicate',
  'invalid-amount-per-order': 'military.editor.error.cap',
  'invalid-target-queue-seconds': 'military.editor.error.target',
  'invalid-military-crop-threshold': 'military.editor.error.cropThreshold',
  'invalid-military-resource-shares': 'military.editor.error.share',
  'military-resource-shares-over-100': 'military.editor.error.sharesSum',
};

export function describeMilitarySaveOutcome(answer: unknown): MilitaryResultDescriptor {
  // The answer is of unknown shape, and nothing but a literal true counts as success.
  const { success, reason, error } = fieldsOf(answer);
  if (success === true) return { tone: 'success', key: 'military.editor.result.saved' };
  // The error field is read only when the reason gives no text.
  const code = filledText(reason) ?? filledText(error);
  if (code === 'shared-settings-conflict') return { tone: 'error', key: 'military.editor.result.conflict' };
  const key = settingsErrorKey(code, { errors: REFUSALS, otherError: 'military.editor.result.failed' });
  return { tone: 'error', key, values: { reason: code ?? 'unknown-error' } };
}
