import type { JsonRecord } from '../../utils/readers.ts';
import { sha256 } from '../../utils/sha256.ts';

/**
 * One text for one value, whatever the order its members were added in (RFC 8785), for digests and comparisons.
 * Null when the value is not plain JSON: nothing is left out or replaced.
 */
export function canonicalStringify(value: unknown): string | null {
  return write(value, []);
}

export function canonicalEquals(a: unknown, b: unknown): boolean {
  const text = canonicalStringify(a);
  return text !== null && text === canonicalStringify(b);
}

/** SHA-256 of the canonical text in lower-case hexadecimal, or null when there is no such text. */
export function canonicalDigest(value: unknown): string | null {
  const text = canonicalStringify(value);
  return text === null ? null : sha256(text);
}

/** `path` holds the lists and records around the value, so that a circle is noticed. */
function write(value: unknown, path: unknown[]): string | null {
  if (value === null || typeof value === 'string' || typeof value === 'boolean') return JSON.stringify(value);
  if (typeof value === 'number') return Number.isFinite(value) ? JSON.stringify(value) : null;
  if (path.includes(value)) return null;
  path.push(value);
  const text = Array.isArray(value) ? writeList(value, path) : isPlainRecord(value) ? writeRecord(value, path) : null;
  path.pop();
  return text;
}

function writeList(list: readonly unknown[], path: unknown[]): string | null {
  const texts: string[] = [];
  for (const element of list) {
    const text = write(element, path);
    if (text === null) return null;
    texts.push(text);
  }
  return `[${texts.join(',')}]`;
}

function writeRecord(record: JsonRecord, path: unknown[]): string | null {
  const texts: string[] = [];
  for (const key of Object.keys(record).sort()) {
    const text = write(record[key], path);
    if (text === null) return null;
    texts.push(`${JSON.stringify(key)}:${text}`);
  }
  return `{${texts.join(',')}}`;
}

/** A date or a map has no members of its own and would be written as an empty record. */
function isPlainRecord(value: unknown): value is JsonRecord {
  if (typeof value !== 'object' || value === null) return false;
  const prototype: unknown = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === null;
}
