/*
 * Picks, leaves out and compares the own fields of a record by name, without changing the record.
 */
import type { JsonRecord } from '../../utils/readers.ts';

/** Copies of the named fields that the record has, in the order of the names. */
export function pickFields(record: object, names: readonly string[]): JsonRecord {
  const values = new Map(Object.entries(record));
  return Object.fromEntries(
    names.flatMap((name) => (values.has(name) ? [[name, structuredClone(values.get(name))]] : [])),
  );
}

/**
 * Unlike pickFields this copies no values: nested objects are shared with the record.
 */
export function omitFields(record: object, names: readonly string[]): JsonRecord {
  return Object.fromEntries(Object.entries(record).filter(([name]) => !names.includes(name)));
}

export function keysOutside(record: object, names: readonly string[]): string[] {
  return Object.keys(omitFields(record, names));
}

/**
 * Equal counts rule out further fields, provided that the names are distinct.
 */
export function hasExactly(record: object, names: readonly string[]): boolean {
  return Object.keys(record).length === names.length && names.every((name) => Object.hasOwn(record, name));
}
