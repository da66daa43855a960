import { types } from 'node:util';
import { toIsoTime } from '../../../utils/isoTime.ts';
import { readOr } from '../../../utils/readOr.ts';
import {
  BINARY,
  CIRCULAR,
  MAX_DEPTH_REACHED,
  REDACTED,
  TRUNCATED_KEYS_FIELD,
  UNREADABLE,
  UNSERIALIZABLE,
} from './markers.ts';
import { limitOf, type SanitizeOptions } from './options.ts';
import { createTextSanitizer } from './sanitizeText.ts';
import { isSensitiveDiagnosticsKey } from './sensitiveKeys.ts';

export type Sanitized = null | boolean | number | string | Sanitized[] | { [name: string]: Sanitized };

/** Reading a member may fail, so it is read late. */
type Member = readonly [name: string, read: () => unknown];

const ERROR_MEMBERS = ['name', 'message', 'code'];

/** Any value as bounded plain data without secrets. It never fails: what it can't read becomes a marker. */
export function sanitizeDiagnostics(root: unknown, options: SanitizeOptions = {}): Sanitized {
  const sanitize = createTextSanitizer(options);
  const maxDepth = limitOf(options, 'maxDepth');
  const maxArrayLength = limitOf(options, 'maxArrayLength');
  const maxObjectKeys = limitOf(options, 'maxObjectKeys');

  return readOr(() => walk(root, []), UNREADABLE);

  /** The path holds the containers between the root and the value. */
  function walk(value: unknown, path: readonly object[]): Sanitized {
    if (value === null || value === undefined) return null;
    if (typeof value === 'string') return sanitize.text(value);
    if (typeof value === 'number') return Number.isFinite(value) ? value : null;
    if (typeof value === 'boolean') return value;
    if (typeof value === 'bigint') return String(value);
    return typeof value === 'object' ? walkObject(value, path) : UNSERIALIZABLE;
  }

  function walkObject(value: object, path: readonly object[]): Sanitized {
    if (value === process.env || value === options.env) return REDACTED;
    if (path.includes(value)) return CIRCULAR;
    if (path.length >= maxDepth) return MAX_DEPTH_REACHED;
    if (ArrayBuffer.isView(value) || types.isAnyArrayBuffer(value)) return BINARY;
    if (types.isDate(value)) return toIsoTime(value);
    if (types.isRegExp(value)) return sanitize.text(String(value));

    const inside = [...path, value];
    return readOr(() => {
      if (Array.isArray(value)) return walkList(value, inside);
      return types.isSet(value) ? walkList([...value], inside) : walkRecord(membersOf(value), inside);
    }, UNREADABLE);
  }

  function walkList(list: readonly unknown[], path: readonly object[]): Sanitized[] {
    const length = Math.min(list.length, maxArrayLength);
    const kept = Array.from({ length }, (_, index) => readOr(() => walk(list[index], path), UNREADABLE));
    return list.length > length ? [...kept, `[TRUNCATED ${list.length - length} MORE]`] : kept;
  }

  function walkRecord(members: readonly Member[], path: readonly object[]): Sanitized {
    const written = new Map<string, Sanitized>();
    for (const member of members.slice(0, maxObjectKeys)) {
      const value = readOr(() => walkMember(member, path), UNREADABLE);
      if (value !== undefined) written.set(sanitize.keyName(member[0]), value);
    }
    if (members.length > maxObjectKeys) written.set(TRUNCATED_KEYS_FIELD, members.length - maxObjectKeys);
    return Object.fromEntries(written);
  }

  function walkMember([name, read]: Member, path: readonly object[]): Sanitized | undefined {
    const value = read();
    if (value === undefined || value === null || typeof value === 'boolean') return value;
    return isSensitiveDiagnosticsKey(name) ? REDACTED : walk(value, path);
  }
}

function membersOf(value: object): Member[] {
  if (types.isMap(value)) return [...value].map(([key, entry]) => [String(key), () => entry]);
  const names = value instanceof Error ? ERROR_MEMBERS : Object.keys(value);
  return names.map((name) => [name, () => Reflect.get(value, name)]);
}
