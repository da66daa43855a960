export type ForbiddenKey = { key: string } | { depthExceeded: true };

const MAX_DOCUMENT_DEPTH = 16;
const RESERVED_KEYS = ['__proto__', 'constructor', 'prototype'];

/** The first key that could reach into the program's own objects, or the first value that lies too deep. */
export function findForbiddenKey(value: unknown, depth = 0): ForbiddenKey | null {
  if (depth > MAX_DOCUMENT_DEPTH) return { depthExceeded: true };
  if (typeof value !== 'object' || value === null) return null;
  for (const [key, inner] of Object.entries(value)) {
    const found = RESERVED_KEYS.includes(key) ? { key } : findForbiddenKey(inner, depth + 1);
    if (found) return found;
  }
  return null;
}
