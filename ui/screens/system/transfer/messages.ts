/*
 * Chooses the message for a refused settings export or import, and puts it into words in a
 * separate step. The choice depends on the error code and on the phase in which it came up, since
 * the same code can call for other words in an export than in an import. A message also records
 * whether it may promise that nothing was changed.
 */
import type { TransferRefusal } from '../../../../src/control/settings/transferCommands.ts';
import type { SettingsTransferErrorCode } from '../../../../src/modules/settingsTransfer/failure.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { translate } from '../../../i18n/translate.ts';
import { deviceRefusalKey } from '../refusalText.ts';

export type TransferPhase = keyof typeof FALLBACK_KEYS;

/** Kept as a key, so that it follows a change of language. */
export type TransferMessage = {
  key: TextKey;
  /**
   * A value may be undefined; the formatter then fills in the word for unknown.
   */
  values?: Readonly<Record<string, string | undefined>>;
  nothingChanged?: boolean;
};

/**
 * The satisfies clause makes the compiler demand a text for each transfer error code. The failed
 * write is exempt because its text depends on the details of the refusal.
 */
const ERROR_KEYS: Readonly<Partial<Record<string, TextKey>>> = {
  'settings-file-too-large': 'settingsTransfer.error.fileTooLarge',
  'settings-file-unreadable': 'settingsTransfer.error.fileUnreadable',
  'settings-file-invalid-json': 'settingsTransfer.error.invalidFile',
  'settings-file-wrong-format': 'settingsTransfer.error.invalidFile',
  'settings-file-unsupported-version': 'settingsTransfer.error.unsupportedVersion',
  'settings-file-invalid-structure': 'settingsTransfer.error.invalidFile',
  'settings-file-unsupported-field': 'settingsTransfer.error.unsupportedField',
  'settings-file-invalid-value': 'settingsTransfer.error.invalidFile',
  'settings-current-unreadable': 'settingsTransfer.error.currentUnreadable',
  'settings-import-not-pending': 'settingsTransfer.error.notPending',
  'settings-import-backup-failed': 'settingsTransfer.error.backupFailed',
  'settings-export-write-failed': 'settingsTransfer.error.exportWriteFailed',
  'settings-import-world-changed': 'settingsTransfer.error.worldChanged',
  'shared-settings-import-unavailable': 'settingsTransfer.error.sharedWorkspace',
} satisfies Record<Exclude<SettingsTransferErrorCode, 'settings-import-write-failed'>, TextKey>;

const FALLBACK_KEYS = {
  export: 'settingsTransfer.error.exportFailed',
  choose: 'settingsTransfer.error.previewFailed',
  apply: 'settingsTransfer.error.importFailed',
} as const;

/** Nothing for a dialog that the owner dismissed; a refusal of null is a request that got no answer. */
export function describeSettingsTransferFailure(
  refusal: TransferRefusal | null,
  phase: TransferPhase,
): TransferMessage | null {
  const code = refusal?.error ?? '';
  const isImport = phase !== 'export';
  if (code === 'settings-transfer-cancelled') return null;
  if (code === 'settings-import-write-failed') {
    // Without details the write counts as not rolled back, so the message never promises more than
    // was reported.
    const { rolledBack = false, backupFileName } = refusal?.details ?? {};
    const key = `settingsTransfer.error.${rolledBack ? 'writeFailedRolledBack' : 'writeFailedPartial'}` as const;
    return { key, values: { backupFileName }, nothingChanged: rolledBack };
  }
  // In an import this code passes on to the table below, whose text speaks of the import.
  if (code === 'settings-current-unreadable' && !isImport) {
    return { key: 'settingsTransfer.error.exportCurrentUnreadable' };
  }
  // A device that takes no changes goes before the table, whatever the code says.
  const key = deviceRefusalKey(refusal) ?? ERROR_KEYS[code];
  // Of an apply that failed for no known reason, nobody can say that it changed nothing.
  return key ? { key, nothingChanged: isImport } : { key: FALLBACK_KEYS[phase], nothingChanged: phase === 'choose' };
}

export function formatSettingsTransferViewMessage(message: TransferMessage | null): string {
  if (!message) return '';
  const values = Object.entries(message.values ?? {}).map(([name, value]) => [
    name,
    value || translate('settingsTransfer.unknown'),
  ]);
  const text = translate(message.key, Object.fromEntries(values));
  return message.nothingChanged ? `${text} ${translate('settingsTransfer.nothingChanged')}` : text;
}
