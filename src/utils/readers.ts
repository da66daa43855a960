/**
 * Small readers for data that nobody has checked yet: files, page answers, request bodies.
 * Each answers a typed value, or null when the value is not what it should be.
 */
export type Reader<T> = (raw: unknown) => T | null;

export type JsonRecord = Record<string, unknown>;

export function isRecord(raw: unknown): raw is JsonRecord {
  return typeof raw === 'object' && raw !== null && !Array.isArray(raw);
}

export const asRecord: Reader<JsonRecord> = (raw) => (isRecord(raw) ? raw : null);

/** What is no record has no fields. */
export const fieldsOf = (raw: unknown): JsonRecord => asRecord(raw) ?? {};

export const asBoolean: Reader<boolean> = (raw) => (typeof raw === 'boolean' ? raw : null);

export const asText: Reader<string> = (raw) => (typeof raw === 'string' ? raw : null);

export const isNonEmptyText = (raw: unknown): raw is string => typeof raw === 'string' && raw !== '';

/** A text that still says something once it is trimmed. */
export const asFilledText: Reader<string> = (raw) => (typeof raw === 'string' && raw.trim() !== '' ? raw.trim() : null);

export const asFiniteNumber: Reader<number> = (raw) => (typeof raw === 'number' && Number.isFinite(raw) ? raw : null);

export const asInteger: Reader<number> = (raw) => (Number.isSafeInteger(raw) ? (raw as number) : null);

/** A number, also when somebody wrote it as plain decimal text: 15 and "2.5", never "1e3". */
export const asDecimal: Reader<number> = (raw) => {
  if (typeof raw !== 'string') return asFiniteNumber(raw);
  return /^-?\d+(\.\d+)?$/.test(raw.trim()) ? asFiniteNumber(Number(raw)) : null;
};

/** A whole number, also when somebody wrote it as text. */
export const asWholeNumber: Reader<number> = (raw) => asInteger(asDecimal(raw));

export function within(min: number, max: number, read: Reader<number> = asFiniteNumber): Reader<number> {
  return (raw) => {
    const value = read(raw);
    return value !== null && value >= min && value <= max ? value : null;
  };
}

export function oneOf<const T>(values: readonly T[]): Reader<T> {
  return (raw) => values.find((value) => value === raw) ?? null;
}

/** A list whose every entry reads; one bad entry spoils it. */
export function listOf<T>(read: Reader<T>): Reader<T[]> {
  return (raw) => {
    if (!Array.isArray(raw)) return null;
    const values: T[] = [];
    for (const entry of raw) {
      const value = read(entry);
      if (value === null) return null;
      values.push(value);
    }
    return values;
  };
}

/** A record whose named fields all read; further fields are left behind. */
export function recordOf<T extends object>(fields: { readonly [K in keyof T]: Reader<T[K]> }): Reader<T> {
  const entries = Object.entries(fields) as [string, Reader<unknown>][];
  return (raw) => {
    if (!isRecord(raw)) return null;
    const result: JsonRecord = {};
    for (const [name, read] of entries) {
      const value = read(raw[name]);
      if (value === null) return null;
      result[name] = value;
    }
    return result as T;
  };
}
