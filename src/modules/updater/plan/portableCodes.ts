/**
 * Lists the result codes of a portable update, and derives both a union type and a list of failure
 * codes from them. The codes are split in two objects because the update service recognises a
 * thrown error by that list: one that is absent from it is reported under a general code instead.
 */
export type PortableUpdateCode = (typeof PORTABLE_UPDATE_CODE)[keyof typeof PORTABLE_UPDATE_CODE];

/**
 * A code added here also enters the failure list below, and so reaches the owner unchanged when an
 * engine throws it.
 */
const ENGINE_CODE = {
  ARGUMENTS_INVALID: 'portable-update-arguments-invalid',
  STAGING_ROOT_INVALID: 'portable-update-staging-root-invalid',
  RECORD_MISSING: 'portable-update-record-missing',
  RECORD_INVALID: 'portable-update-record-invalid',
  ARTIFACT_MISSING: 'portable-update-artifact-missing',
  ARTIFACT_INTEGRITY_FAILED: 'portable-update-artifact-integrity-failed',
  DOWNLOAD_FAILED: 'portable-update-download-failed',
  DOWNLOAD_TOO_LARGE: 'portable-update-download-too-large',
  DOWNLOAD_REDIRECT_REFUSED: 'portable-update-download-redirect-refused',
  EXECUTABLE_UNRESOLVED: 'portable-update-executable-unresolved',
  REPLACEMENT_NOT_WRITABLE: 'portable-update-replacement-not-writable',
  REPLACEMENT_FAILED: 'portable-update-replacement-failed',
  DISTRIBUTION_REFUSED: 'portable-update-distribution-refused',
  SPAWN_FAILED: 'portable-update-spawn-failed',
} as const;

/**
 * The four codes added here stay out of the failure list.
 */
export const PORTABLE_UPDATE_CODE = {
  ...ENGINE_CODE,
  APPLIED: 'portable-update-applied',
  PREVIOUS_PROCESS_STILL_RUNNING: 'portable-update-previous-process-still-running',
  RELAUNCH_FAILED: 'portable-update-relaunch-failed',
  ROLLED_BACK: 'portable-update-rolled-back',
} as const;

/** Those with which the running program's own steps may fail; the others belong to the apply run. */
export const PORTABLE_UPDATE_FAILURE_CODES: readonly string[] = Object.values(ENGINE_CODE);
