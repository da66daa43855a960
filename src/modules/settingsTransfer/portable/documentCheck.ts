/*
 * Turns the text of a settings file into checked metadata and section values, or into the first
 * refusal met. The checks run from the outside in: size, JSON syntax, format, version, keys,
 * metadata, and then the sections by their own validators. Later steps rely on earlier ones, so
 * their order matters. No store is written here; the result pairs each section with its checked
 * value for the import plan.
 */
import { isRecord, type JsonRecord } from '../../../utils/readers.ts';
import { SETTINGS_TRANSFER_ERROR_CODE as CODE, type Failure, fail } from '../failure.ts';
import { findForbiddenKey } from '../forbiddenKey.ts';
import { hasExactly, keysOutside } from '../records.ts';
import { asWorldHost } from '../worldHost.ts';
import { asAppVersion, SETTINGS_EXPORT_FORMAT, SETTINGS_SCHEMA_VERSION } from './exportDocument.ts';
import type { PortableSection } from './portableSection.ts';

export type CheckedDocument = { success: true; metadata: DocumentMetadata; values: SectionValue[] };

export type DocumentMetadata = {
  schemaVersion: number;
  exportedAt: string;
  appVersion: string | null;
  sourceWorldHost: string | null;
};

export type SectionValue = { section: PortableSection; value: JsonRecord };

/**
 * 5 MiB, or 5,242,880 bytes. A file of exactly this size still passes.
 */
export const MAX_SETTINGS_FILE_BYTES = 5 * 1024 * 1024;
const MAX_METADATA_STRING_LENGTH = 64;
const DOCUMENT_KEYS = ['format', 'schemaVersion', 'exportedAt', 'appVersion', 'sourceWorld', 'settings'];

export function parseSettingsDocumentText(
  text: string,
  sections: readonly PortableSection[],
): CheckedDocument | Failure {
  // Counts UTF-8 bytes, since `text.length` would undercount characters outside ASCII. It comes
  // before parsing, so an oversized text is never parsed.
  if (Buffer.byteLength(text) > MAX_SETTINGS_FILE_BYTES) return refuseTooLarge();
  let document: unknown;
  try {
    // JSON.parse refuses a leading byte order mark, which some editors add, so one is stripped.
    document = JSON.parse(text.replace(/^\uFEFF/, ''));
  } catch {
    return fail(CODE.INVALID_JSON, 'The settings file is not valid JSON.');
  }
  return validateSettingsDocument(document, sections);
}

export function refuseTooLarge(): Failure {
  return fail(CODE.FILE_TOO_LARGE, 'The settings file is too large.', { maxBytes: MAX_SETTINGS_FILE_BYTES });
}

/** The first fault decides; nothing is repaired. */
function validateSettingsDocument(document: unknown, sections: readonly PortableSection[]): CheckedDocument | Failure {
  if (!isRecord(document) || document.format !== SETTINGS_EXPORT_FORMAT) {
    return fail(CODE.WRONG_FORMAT, 'This file is not a TALOVEN settings file.');
  }
  // The version goes first because a newer file may well have keys that are unknown here; its
  // owner should hear about the version, not about an unsupported field. The key check runs only
  // when the version passes.
  const refusal = refuseVersion(document.schemaVersion) ?? refuseKeys(document);
  if (refusal) return refusal;
  const metadata = readMetadata(document);
  // DocumentMetadata has no `error` key, so its presence marks a failure.
  if ('error' in metadata) return metadata;
  const values = readSections(document.settings, sections);
  return Array.isArray(values) ? { success: true, metadata, values } : values;
}

/**
 * With 1 as the supported version, 1 passes and 2 is unsupported, while 0, 1.5 and the text "1"
 * are structural faults.
 */
function refuseVersion(schemaVersion: unknown): Failure | null {
  if (typeof schemaVersion !== 'number' || !Number.isInteger(schemaVersion) || schemaVersion < 1) {
    return refuse(CODE.INVALID_STRUCTURE, 'has an invalid schemaVersion', { field: 'schemaVersion' });
  }
  if (schemaVersion <= SETTINGS_SCHEMA_VERSION) return null;
  return refuse(
    CODE.UNSUPPORTED_VERSION,
    `uses schemaVersion ${schemaVersion}; this version of TALOVEN supports up to ${SETTINGS_SCHEMA_VERSION}`,
    { schemaVersion, supportedSchemaVersion: SETTINGS_SCHEMA_VERSION },
  );
}

function refuseKeys(document: JsonRecord): Failure | null {
  // Searches the whole document, sections included, before any section is read. The root is depth
  // 0, so a value at depth 16 passes and one at depth 17 is refused.
  const forbidden = findForbiddenKey(document);
  if (forbidden) {
    return 'key' in forbidden
      ? refuse(CODE.INVALID_STRUCTURE, 'contains a reserved object key', { field: forbidden.key })
      : refuse(CODE.INVALID_STRUCTURE, 'is nested too deeply', { field: null });
  }
  const foreign = keysOutside(document, DOCUMENT_KEYS);
  // The message names all foreign keys, but `details.field` has room for the first alone.
  const [field] = foreign;
  if (field === undefined) return null;
  return refuse(CODE.UNSUPPORTED_FIELD, `contains unsupported field(s): ${foreign.join(', ')}`, { field });
}

function readMetadata(document: JsonRecord): DocumentMetadata | Failure {
  const { exportedAt, sourceWorld } = document;
  if (!isDateText(exportedAt)) {
    return refuse(CODE.INVALID_VALUE, 'has an invalid exportedAt date', { field: 'exportedAt' });
  }
  const appVersion = asAppVersion(document.appVersion);
  // asAppVersion answers null for anything it can't accept, so a difference means a bad value. An
  // explicit null passes; a missing entry is undefined and is refused.
  if (appVersion !== document.appVersion) {
    return refuse(CODE.INVALID_VALUE, 'has an invalid appVersion', { field: 'appVersion' });
  }
  // The entry must be there even when no world is known; null is the way to say so.
  if (sourceWorld === undefined) {
    return refuse(CODE.INVALID_STRUCTURE, 'has no sourceWorld entry', { field: 'sourceWorld' });
  }
  const sourceWorldHost = readCanonicalHost(sourceWorld);
  // readCanonicalHost answers null both for a null world and for a faulty one, so the raw value
  // has to tell them apart.
  if (sourceWorld !== null && sourceWorldHost === null) {
    return refuse(CODE.INVALID_VALUE, 'has an invalid sourceWorld', { field: 'sourceWorld' });
  }
  return { schemaVersion: SETTINGS_SCHEMA_VERSION, exportedAt, appVersion, sourceWorldHost };
}

function readSections(settings: unknown, sections: readonly PortableSection[]): SectionValue[] | Failure {
  if (!isRecord(settings)) return refuse(CODE.INVALID_STRUCTURE, 'has no settings object', { field: 'settings' });
  const keys = sections.map(({ key }) => key);
  const foreign = keysOutside(settings, keys);
  if (foreign[0] !== undefined) {
    const fault = `contains unsupported section(s): ${foreign.join(', ')}`;
    return refuse(CODE.UNSUPPORTED_FIELD, fault, { section: foreign[0] });
  }
  // Sections are all required, so a partial file is refused. Own keys are tested, so an inherited
  // name can't stand in for a section.
  const missing = keys.filter((key) => !Object.hasOwn(settings, key));
  if (missing[0] !== undefined) {
    return refuse(CODE.INVALID_STRUCTURE, `is missing section(s): ${missing.join(', ')}`, { section: missing[0] });
  }
  const values: SectionValue[] = [];
  for (const section of sections) {
    // Follows the order of `sections`, not that of the file. That order decides which fault is
    // reported first and in which order the import plan gets its steps.
    const checked = section.validate(settings[section.key]);
    if (!checked.success) return checked;
    values.push({ section, value: checked.value });
  }
  return values;
}

/**
 * Date.parse takes more than ISO text, so this proves a readable date, not a fixed notation. The
 * text itself is kept as it came.
 */
function isDateText(raw: unknown): raw is string {
  return typeof raw === 'string' && raw.length <= MAX_METADATA_STRING_LENGTH && !Number.isNaN(Date.parse(raw));
}

/**
 * Accepts a host only as asWorldHost would give it back. Another spelling is refused instead of
 * converted, and so is an object with keys besides `host`.
 */
function readCanonicalHost(world: unknown): string | null {
  if (!isRecord(world) || !hasExactly(world, ['host'])) return null;
  const host = asWorldHost(world.host);
  return host === world.host ? host : null;
}

/**
 * `fault` completes the sentence, so it starts with a verb and has no full stop.
 */
function refuse(error: string, fault: string, details: Failure['details']): Failure {
  return fail(error, `The settings file ${fault}.`, details);
}
