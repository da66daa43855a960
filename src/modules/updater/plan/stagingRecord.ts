/*
 * Checks the record that tells an apply run which staged file replaces which executable, and makes
 * the stage ids that tie the two together. A value passes only if it has exactly the expected
 * fields, each field's reader accepts it, and its stage id is the one the caller expects.
 */
import { readCanonicalBase64 } from '../../../utils/ed25519.ts';
import { asFilledText, oneOf, type Reader, recordOf } from '../../../utils/readers.ts';
import { hasExactly, isArtifactSize, isUpdateArtifactFileName, isUtcTime, SHA512_BYTES } from './checks.ts';
import { isPortableTargetExecutablePath } from './executablePaths.ts';

/** The only instruction of an apply run. */
export type PortableStagingRecord = {
  schemaVersion: typeof PORTABLE_UPDATE_RECORD_SCHEMA_VERSION;
  stageId: string;
  version: string;
  channel: string;
  platform: 'win32';
  arch: string;
  distribution: 'portable';
  fileName: string;
  sha512: string;
  size: number;
  targetExecutablePath: string;
  stagedAt: string;
};

export const PORTABLE_UPDATE_RECORD_SCHEMA_VERSION = 1;
export const PORTABLE_UPDATE_STAGING_DIRECTORY_NAME = 'updates';
export const PORTABLE_UPDATE_RECORD_FILE_NAME = 'staged-update.json';
export const PORTABLE_UPDATE_RECORD_MAX_BYTES = 8_192;

/**
 * One to 64 characters without a path separator, the first a letter or digit, so '.' and '..'
 * cannot be stage ids.
 */
const STAGE_ID = /^[A-Za-z0-9][A-Za-z0-9._-]{0,63}$/;

/**
 * Turns a type guard into a reader that gives the value back unchanged, or null.
 */
const when =
  <T>(holds: (raw: unknown) => raw is T): Reader<T> =>
  (raw) =>
    holds(raw) ? raw : null;
const asTrimmedText: Reader<string> = (raw) => (asFilledText(raw) === raw ? asFilledText(raw) : null);

/**
 * The mapped type makes the compiler ask for a reader whenever the record gains a field, and the
 * list of allowed fields follows from the same object.
 */
const RECORD_READERS: { readonly [Field in keyof PortableStagingRecord]: Reader<PortableStagingRecord[Field]> } = {
  schemaVersion: oneOf([PORTABLE_UPDATE_RECORD_SCHEMA_VERSION]),
  stageId: when(isPortableStageId),
  version: asTrimmedText,
  channel: asFilledText,
  platform: oneOf(['win32']),
  arch: asFilledText,
  distribution: oneOf(['portable']),
  // Here the case of the ending is free, so 'a.EXE' passes this part.
  fileName: (raw) => (isUpdateArtifactFileName(raw) && /\.exe$/i.test(raw) ? raw : null),
  sha512: (raw) => readCanonicalBase64(raw, SHA512_BYTES)?.toString('base64') ?? null,
  size: when(isArtifactSize),
  targetExecutablePath: when(isPortableTargetExecutablePath),
  stagedAt: when(isUtcTime),
};

const PORTABLE_UPDATE_RECORD_FIELDS = Object.keys(RECORD_READERS);

/** Null for one that is half written, altered or of another stage: it would aim the replacement at another file. */
export function validatePortableStagingRecord(value: unknown, expectedStageId: string): PortableStagingRecord | null {
  const record = hasExactly(value, PORTABLE_UPDATE_RECORD_FIELDS) ? recordOf(RECORD_READERS)(value) : null;
  // A refused record is null and gives undefined here, which equals no expected id.
  return record?.stageId === expectedStageId ? record : null;
}

export function isPortableStageId(value: unknown): value is string {
  return typeof value === 'string' && STAGE_ID.test(value);
}

/** Each attempt has a folder of its own: an earlier one can stay locked for a while. */
export function portableStageIdForVersion(version: string, nonce: string): string | null {
  // '0.2.0' and '0123456789ab' give '0.2.0-0123456789ab'. The nonce and hyphen take 13 of the 64
  // characters, which leaves 51 for the version; one with a '+' gives null.
  const stageId = `${version}-${nonce}`;
  return /^[0-9a-f]{12}$/.test(nonce) && isPortableStageId(stageId) ? stageId : null;
}
