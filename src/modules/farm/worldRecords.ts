import { join } from 'node:path';
import { isRecord, type Reader } from '../../utils/readers.ts';
import { normalizeWorldHost } from '../controlPlane/worldHost.ts';
import { readJsonFile, writeJsonFile } from '../storage/jsonFile.ts';

/** What a store with one file for each game world refuses with, in its own words. */
export type WorldRecordsErrors<E extends string> = { HOST_INVALID: E; UNREADABLE: E; WRITE_FAILED: E };

export type WorldRecords<T, E extends string> = {
  load(host: string): { ok: true; records: Map<string, T> } | { ok: false; error: E };
  save(host: string, records: ReadonlyMap<string, T>): { ok: true } | { ok: false; error: E };
};

const VERSION = 1;

/**
 * Keyed records in one JSON file for each game world. A file with any fault counts as unreadable whole and is never
 * written over, so nothing is lost by a mistake.
 */
export function createWorldRecords<T, E extends string>({
  rootDir,
  dirName,
  field,
  errors,
  readRecord,
}: {
  rootDir: () => string;
  dirName: string;
  /** The document's field that holds the records. */
  field: string;
  errors: WorldRecordsErrors<E>;
  readRecord: (key: string, raw: unknown) => T | null;
}): WorldRecords<T, E> {
  const fail = (reason: keyof WorldRecordsErrors<E>) => ({ ok: false, error: errors[reason] }) as const;
  const pathOf = (host: string) => join(rootDir(), dirName, `${host}.json`);

  return {
    load(host) {
      if (!normalizeWorldHost(host)) return fail('HOST_INVALID');
      try {
        const stored = readJsonFile(pathOf(host));
        if (stored.state === 'missing') return { ok: true, records: new Map() };
        const records = stored.state === 'loaded' ? readDocument(host)(stored.value) : null;
        return records ? { ok: true, records } : fail('UNREADABLE');
      } catch {
        return fail('UNREADABLE');
      }
    },
    save(host, records) {
      try {
        writeJsonFile(pathOf(host), { version: VERSION, host, [field]: Object.fromEntries(records) });
        return { ok: true };
      } catch {
        return fail('WRITE_FAILED');
      }
    },
  };

  function readDocument(host: string): Reader<Map<string, T>> {
    return (raw) => {
      if (!isRecord(raw) || raw.version !== VERSION || raw.host !== host || !isRecord(raw[field])) return null;
      const records = new Map<string, T>();
      for (const [key, value] of Object.entries(raw[field])) {
        const record = readRecord(key, value);
        if (record === null) return null;
        records.set(key, record);
      }
      return records;
    };
  }
}
