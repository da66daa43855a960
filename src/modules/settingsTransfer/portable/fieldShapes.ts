/*
 * Type checks for the raw fields of a file, by which section formats describe what they accept.
 * They look at shape alone; ranges and allowed words are left to the settings' own validation.
 */
import { isRecord } from '../../../utils/readers.ts';
import { hasExactly } from '../records.ts';

/** Stricter than a settings form, which also takes a number written as text. */
export type FieldShape = (raw: unknown) => boolean;

export const FIELD_SHAPE = {
  STRING: isText,
  BOOLEAN: (raw) => typeof raw === 'boolean',
  NUMBER: Number.isFinite,
  // Number.isFinite converts nothing, so "5" fails, as do NaN and infinity.
  NUMBER_OR_NULL: (raw) => raw === null || Number.isFinite(raw),
  STRING_LIST: (raw) => Array.isArray(raw) && raw.every(isText),
  RESOURCE_AMOUNTS: (raw) => holdsOnly(raw, ['lumber', 'clay', 'iron', 'crop'], Number.isFinite),
  // An empty record passes, since there is no target to fail.
  VILLAGE_COORDINATES: (raw) =>
    isRecord(raw) && Object.values(raw).every((target) => holdsOnly(target, ['x', 'y'], Number.isInteger)),
} as const satisfies Record<string, FieldShape>;

function isText(raw: unknown): boolean {
  return typeof raw === 'string';
}

function holdsOnly(raw: unknown, names: readonly string[], fits: FieldShape): boolean {
  return isRecord(raw) && hasExactly(raw, names) && Object.values(raw).every(fits);
}
