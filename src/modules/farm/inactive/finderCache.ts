/*
 * Keeps the inactive-player data of a world in a JSON file named after its host, below the farm
 * root. Loading and saving resolve the path in the same way and report expected failures as
 * values. What is read is checked in full before it is handed out as an entry.
 */
import { join } from 'node:path';
import { isTimestamp } from '../../../utils/isoTime.ts';
import { isRecord } from '../../../utils/readers.ts';
import { normalizeWorldHost } from '../../controlPlane/worldHost.ts';
import { readJsonFile, writeFileWhole } from '../../storage/jsonFile.ts';
import { type InactivePlayersResponse, isValidInactiveResponse } from './inactiveResponse.ts';

export type InactiveFinderCacheEntry = {
  version: typeof CACHE_VERSION;
  host: string;
  entityTag: string | null;
  receivedAt: string;
  response: InactivePlayersResponse;
};

/** The last valid data of each world, a file each. Both operations throw when there is no farm root. */
export type InactiveFinderCache = {
  loadInactiveFinderCache(
    host: string,
  ): { ok: true; entry: InactiveFinderCacheEntry | null } | (CacheFailure & { entry: null });
  saveInactiveFinderCache(entry: InactiveFinderCacheEntry): { ok: true } | CacheFailure;
};

/**
 * Derived from the values of ERROR, so a code added there widens this type by itself.
 */
type CacheFailure = { ok: false; error: (typeof ERROR)[keyof typeof ERROR] };

/**
 * After a change of this number, files with the old one are reported as unreadable, not as
 * missing.
 */
export const CACHE_VERSION = 1;

const CACHE_DIR_NAME = 'inactive-finder';
const ERROR = {
  HOST_INVALID: 'inactive-finder-cache-host-invalid',
  UNREADABLE: 'inactive-finder-cache-unreadable',
  WRITE_FAILED: 'inactive-finder-cache-write-failed',
} as const;

export function createInactiveFinderCache(farmRoot: () => string): InactiveFinderCache {
  // A host that doesn't pass ends the expression before farmRoot is called, so it gives the host
  // error even when there is no farm root.
  const resolveCacheFilePath = (host: string) =>
    normalizeWorldHost(host) && join(farmRoot(), CACHE_DIR_NAME, `${host}.json`);

  return {
    loadInactiveFinderCache(host) {
      const path = resolveCacheFilePath(host);
      if (!path) return { ok: false, error: ERROR.HOST_INVALID, entry: null };
      const stored = readJsonFile(path);
      // No file yet is a success with a null entry, which lets the caller tell a first run from a
      // damaged file.
      if (stored.state === 'missing') return { ok: true, entry: null };
      if (stored.state === 'loaded' && isEntryOf(host, stored.value)) return { ok: true, entry: stored.value };
      return { ok: false, error: ERROR.UNREADABLE, entry: null };
    },
    saveInactiveFinderCache(entry) {
      // Stands outside the try, so a throw from farmRoot reaches the caller and is not reported as
      // a failed write.
      const path = resolveCacheFilePath(entry.host);
      if (!path) return { ok: false, error: ERROR.HOST_INVALID };
      try {
        // Megabytes that can be fetched again: the old ones are neither compared nor kept.
        writeFileWhole(path, JSON.stringify(entry));
        return { ok: true };
      } catch {
        return { ok: false, error: ERROR.WRITE_FAILED };
      }
    },
  };
}

/**
 * The host inside the file must match the one asked for, so a file copied under another world's
 * name is refused.
 */
function isEntryOf(host: string, raw: unknown): raw is InactiveFinderCacheEntry {
  return (
    isRecord(raw) &&
    raw.version === CACHE_VERSION &&
    raw.host === host &&
    (raw.entityTag === null || typeof raw.entityTag === 'string') &&
    isTimestamp(raw.receivedAt) &&
    isValidInactiveResponse(raw.response, host)
  );
}
