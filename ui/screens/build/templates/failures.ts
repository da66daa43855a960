/*
 * Turns a refused or unanswered template command into the line shown to the owner. A transfer is
 * looked up by its code first, and a code without an entry falls back to the general description,
 * which carries the reason along.
 */
import type { TemplateRefusal } from '../../../../src/control/build/templateAnswers.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import type { Line } from '../../../i18n/translate.ts';

const TEMPLATE_TRANSFER_CANCELLED_CODE = 'build-template-transfer-cancelled';

/**
 * The keys are typed unknown so that an undefined or unfamiliar code can be looked up without a
 * check first. It then finds nothing, and the fallback applies.
 */
const TEMPLATE_TRANSFER_FAILURE_KEYS = new Map<unknown, TextKey>([
  ['build-template-file-too-large', 'buildTemplates.transfer.fileTooLarge'],
  ['build-template-file-unreadable', 'buildTemplates.transfer.fileUnreadable'],
  ['build-template-file-invalid-json', 'buildTemplates.transfer.invalidJson'],
  ['build-template-file-wrong-format', 'buildTemplates.transfer.wrongFormat'],
  ['build-template-file-unsupported-version', 'buildTemplates.transfer.unsupportedVersion'],
  ['build-template-file-invalid-structure', 'buildTemplates.transfer.invalidStructure'],
  ['build-template-file-template-invalid', 'buildTemplates.transfer.templateInvalid'],
  ['build-template-import-id-unavailable', 'buildTemplates.transfer.idUnavailable'],
  ['build-template-export-not-found', 'buildTemplates.transfer.exportNotFound'],
  ['build-template-export-template-invalid', 'buildTemplates.transfer.templateInvalid'],
  ['build-template-export-write-failed', 'buildTemplates.transfer.writeFailed'],
]);

/** The owner closed the file dialog. */
export function isTemplateTransferCancelled(result: TemplateRefusal | null): boolean {
  // The cancel code has no entry in the map above, so callers test for it before they describe a
  // failure.
  return result?.code === TEMPLATE_TRANSFER_CANCELLED_CODE;
}

export function describeTemplateTransferFailure(result: TemplateRefusal | null, fallbackKey: TextKey): Line {
  const key = TEMPLATE_TRANSFER_FAILURE_KEYS.get(result?.code);
  return key ? { key } : describeTemplateFailure(result, fallbackKey);
}

/** Null stands for a call that was not answered. */
export function describeTemplateFailure(result: TemplateRefusal | null, key: TextKey): Line {
  // The || chain skips empty strings as well as missing values: { message: '', code: 'x' } gives
  // the reason x, and null gives unknown-error.
  return { key, values: { reason: result?.message || result?.reason || result?.code || 'unknown-error' } };
}
