import { isSame } from './isSame.ts';

/**
 * The stored list or table with what was added, changed or removed here since it was loaded. A list's entries are known
 * by their text, a table's by their key.
 */
export function layEntries(loaded: unknown, edited: unknown, stored: unknown): unknown {
  const before = entriesOf(loaded);
  const now = entriesOf(edited);
  const latest = entriesOf(stored);
  for (const key of before.keys()) if (!now.has(key)) latest.delete(key);
  for (const [key, entry] of now) if (!isSame(entry, before.get(key))) latest.set(key, entry);
  return Array.isArray(stored) ? [...latest.values()] : Object.fromEntries(latest);
}

function entriesOf(value: unknown): Map<string, unknown> {
  return new Map(Array.isArray(value) ? value.map((text) => [text, text]) : Object.entries(value ?? {}));
}
