/*
 * Cuts the payload of one named diagnostics section down to the fields listed for it, and tells
 * the names of what was left out. The section name is checked first, and an unknown one is
 * answered with a code, not an exception. Both checks read the same allow list, so a field becomes
 * selectable by being added there. Only top-level names are compared; a kept value is passed on as
 * it is.
 */
import type { JsonRecord } from '../../utils/readers.ts';

/**
 * Derived from the values of DIAGNOSTICS_SECTION, so a section added there does not compile until
 * DIAGNOSTICS_ALLOWLIST has a row for it.
 */
export type AllowedSection = (typeof DIAGNOSTICS_SECTION)[keyof typeof DIAGNOSTICS_SECTION];

export type AllowedFields = {
  ok: boolean;
  /**
   * Null exactly when ok is true.
   */
  code: typeof DIAGNOSTICS_ERROR_CODE.SECTION_NOT_ALLOWED | null;
  fields: Readonly<JsonRecord>;
  /**
   * Names without their values, in the order of the payload's members.
   */
  dropped: readonly string[];
};

export const DIAGNOSTICS_SECTION = {
  APP_IDENTITY: 'appIdentity',
  RUNTIME_ENVIRONMENT: 'runtimeEnvironment',
  MODULE_STATUS: 'moduleStatus',
  RECENT_LOGS: 'recentLogs',
  CONFIGURATION_SUMMARY: 'configurationSummary',
  LAST_ERROR_CONTEXT: 'lastErrorContext',
  QUEUE_SNAPSHOT: 'queueSnapshot',
} as const;

/** For single sections that are handed on. What the diagnostics file holds is decided in `src/modules/diagnostics`. */
export const DIAGNOSTICS_ALLOWLIST: Readonly<Record<AllowedSection, readonly string[]>> = {
  appIdentity: ['productName', 'version', 'build', 'channel', 'runtime'],
  runtimeEnvironment: [
    'osPlatform',
    'osRelease',
    'osArch',
    'hostRuntimeVersion',
    'shellVersion',
    'chromeVersion',
    'locale',
  ],
  moduleStatus: ['generatedAt', 'processStartedAt', 'bot', 'inspection', 'modules'],
  recentLogs: ['timestamp', 'level', 'message'],
  configurationSummary: [
    'language',
    'releaseChannel',
    'inspectionModeActive',
    'farmEnabled',
    'buildEnabled',
    'militaryEnabled',
    'autoDodgeEnabled',
    'npcExchangeEnabled',
  ],
  lastErrorContext: ['occurredAt', 'code', 'module', 'message'],
  queueSnapshot: ['queueName', 'pendingCount', 'runningTaskType', 'lastCompletedAt'],
};

export const DIAGNOSTICS_NEVER_INCLUDE = [
  "The game account's user name, password or any login payload.",
  'Browser cookies and the contents of local storage, session storage or IndexedDB.',
  'Any file of the browser profile folder.',
  "The lifecycle control bearer token or its file's contents.",
  'The Telegram bot token or chat identifiers.',
  'Authorisation or bearer headers.',
  'Private keys for code signing or notarisation.',
  'Absolute file system paths to credential or session material.',
  'Raw dumps of the process environment.',
] as const;

export const DIAGNOSTICS_ERROR_CODE = { SECTION_NOT_ALLOWED: 'diagnostics-section-not-allowed' } as const;

/**
 * Object.hasOwn keeps out inherited names such as 'toString', which the `in` operator would let
 * through. The narrowed type is what permits the index into the list in isAllowedDiagnosticsField.
 */
export function isAllowedDiagnosticsSection(section: string): section is AllowedSection {
  return Object.hasOwn(DIAGNOSTICS_ALLOWLIST, section);
}

export function isAllowedDiagnosticsField(section: string, field: string): boolean {
  return isAllowedDiagnosticsSection(section) && DIAGNOSTICS_ALLOWLIST[section].includes(field);
}

export function selectAllowedDiagnosticsFields(section: string, payload: unknown): AllowedFields {
  if (!isAllowedDiagnosticsSection(section)) {
    return { ok: false, code: DIAGNOSTICS_ERROR_CODE.SECTION_NOT_ALLOWED, fields: {}, dropped: [] };
  }
  // typeof null is 'object' as well, so the fallback to {} keeps Object.entries from throwing. A
  // text, a number or undefined has no members here, and the answer is still ok, with nothing kept
  // or dropped.
  const members = typeof payload === 'object' ? Object.entries(payload ?? {}) : [];
  return {
    ok: true,
    code: null,
    fields: Object.fromEntries(members.filter(([field]) => isAllowedDiagnosticsField(section, field))),
    dropped: members.map(([field]) => field).filter((field) => !isAllowedDiagnosticsField(section, field)),
  };
}
