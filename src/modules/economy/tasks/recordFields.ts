import { isRecord, type JsonRecord } from '../../../utils/readers.ts';

/** A test for every field that a record may have. */
export type FieldTests = Readonly<Record<string, (value: unknown) => boolean>>;

/** The fields of a record that are not among the known ones, by name. */
export function unsupportedFields(record: object, known: readonly string[]): string[] {
  return Object.keys(record)
    .filter((field) => !known.includes(field))
    .sort();
}

/** A record that has no other fields than these, each passing its test. */
export function isClosedRecord(value: unknown, tests: FieldTests): value is JsonRecord {
  if (!isRecord(value)) return false;
  const known = Object.keys(tests);
  return unsupportedFields(value, known).length === 0 && known.every((field) => tests[field]?.(value[field]));
}

export function isCount(value: unknown): value is number {
  return Number.isInteger(value) && Number(value) >= 0;
}

export function isAbsent(value: unknown): value is null | undefined {
  return value === null || value === undefined;
}

export const orNull = (test: (value: unknown) => boolean) => (value: unknown) => value === null || test(value);

export const optional = (test: (value: unknown) => boolean) => (value: unknown) => value === undefined || test(value);

export const everyOne = (test: (value: unknown) => boolean) => (value: unknown) =>
  Array.isArray(value) && value.every(test);
