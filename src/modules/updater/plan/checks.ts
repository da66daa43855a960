/*
 * Checks the form of single values and records in update data; each function takes an unknown
 * value, answers with a boolean and narrows the type.
 */
import { isRecord, type JsonRecord } from '../../../utils/readers.ts';

const UPDATE_ARTIFACT_MAX_BYTES = 2 ** 31;
export const SHA512_BYTES = 64;

const UTC_TIME = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(\.\d{1,3})?Z$/;
/**
 * The first character must be a letter or digit, which rules out `..`, and no separator is
 * allowed, so a name can't leave its folder.
 */
const ARTIFACT_FILE_NAME = /^[A-Za-z0-9][A-Za-z0-9._-]{0,199}$/;

/**
 * `fields` must not repeat a name: the counts would still agree for `['a', 'a']` and a record with
 * `a` and `b`.
 */
export function hasExactly(value: unknown, fields: readonly string[]): value is JsonRecord {
  return (
    isRecord(value) &&
    Object.keys(value).length === fields.length &&
    fields.every((field) => Object.hasOwn(value, field))
  );
}

/** A real instant: the 30th of February would be read as a day in March. */
export function isUtcTime(value: unknown): value is string {
  // The first 19 characters end with the seconds. The fraction is left out because toJSON writes
  // three digits where the input may have fewer.
  return (
    typeof value === 'string' && UTC_TIME.test(value) && new Date(value).toJSON()?.slice(0, 19) === value.slice(0, 19)
  );
}

export function isUpdateArtifactFileName(value: unknown): value is string {
  return typeof value === 'string' && ARTIFACT_FILE_NAME.test(value);
}

export function isArtifactSize(value: unknown): value is number {
  return typeof value === 'number' && Number.isInteger(value) && value >= 1 && value <= UPDATE_ARTIFACT_MAX_BYTES;
}
