/**
 * Gives refusals one shape that is returned, not thrown, so callers must test `success` before
 * using an answer. `fail` builds it, with `details` left null when there is nothing to point at.
 * The code table supplies the values for `error`, but that field is typed as plain text, so the
 * compiler doesn't hold it to the table.
 */
export type Failure = { success: false; error: string; message: string; details: FailureDetails | null };

/**
 * All optional: a refusal fills in what it knows, such as `maxBytes` for size or `section` and
 * `field` for a bad value.
 */
export type FailureDetails = Partial<RollbackReport> & {
  section?: string;
  field?: string | null;
  index?: number;
  /** The code of the check that refused. */
  reason?: string | null;
  /** The code of the error that was thrown. */
  code?: string | null;
  maxBytes?: number;
  schemaVersion?: number;
  supportedSchemaVersion?: number;
  backupFileName?: string;
};

export type RollbackReport = { rolledBack: boolean; notRestored: string[] };

/**
 * `as const` keeps the literal texts, from which the union type below is derived.
 */
export const SETTINGS_TRANSFER_ERROR_CODE = {
  FILE_TOO_LARGE: 'settings-file-too-large',
  FILE_UNREADABLE: 'settings-file-unreadable',
  INVALID_JSON: 'settings-file-invalid-json',
  WRONG_FORMAT: 'settings-file-wrong-format',
  UNSUPPORTED_VERSION: 'settings-file-unsupported-version',
  INVALID_STRUCTURE: 'settings-file-invalid-structure',
  UNSUPPORTED_FIELD: 'settings-file-unsupported-field',
  INVALID_VALUE: 'settings-file-invalid-value',
  CURRENT_UNREADABLE: 'settings-current-unreadable',
  NOT_PENDING: 'settings-import-not-pending',
  BACKUP_FAILED: 'settings-import-backup-failed',
  WRITE_FAILED: 'settings-import-write-failed',
  EXPORT_WRITE_FAILED: 'settings-export-write-failed',
  WORLD_CHANGED: 'settings-import-world-changed',
  SHARED_WORKSPACE: 'shared-settings-import-unavailable',
} as const;

export type SettingsTransferErrorCode =
  (typeof SETTINGS_TRANSFER_ERROR_CODE)[keyof typeof SETTINGS_TRANSFER_ERROR_CODE];

export function fail(error: string, message: string, details: FailureDetails | null = null): Failure {
  return { success: false, error, message, details };
}
