/*
 * Keeps one tribe per game world in a JSON file, together with the source that named it. Reading
 * and recording both load the file anew, so no copy in memory can grow stale. A recording is
 * checked first, then weighed against the stored entry by the rank of its source, and only then
 * saved. Doubting an entry clears its source, which lets the next valid source win. A file that
 * can't be understood is reported and never overwritten.
 */
import { resolveServerKey } from '../../game/serverKey.ts';
import { asFilledText, asInteger, isRecord, type JsonRecord, oneOf, within } from '../../utils/readers.ts';
import { createJsonStore } from '../storage/jsonStore.ts';

/**
 * Both unions are derived from the constants below, so a new source added there must also get a
 * rank in `SOURCE_RANK` before the code compiles.
 */
type AccountTribeSource = (typeof ACCOUNT_TRIBE_SOURCE)[keyof typeof ACCOUNT_TRIBE_SOURCE];
type AccountTribeReason = (typeof ACCOUNT_TRIBE_REASON)[keyof typeof ACCOUNT_TRIBE_REASON];

/**
 * `ok` tells whether the lookup worked, not whether a tribe was found: a world without an entry
 * gives `ok: true` with a null tribe.
 */
type StoredTribe = {
  ok: boolean;
  tribeId: number | null;
  source: AccountTribeSource | null;
  reason: AccountTribeReason | null;
};

/**
 * `ok: true` with `written: false` means that the stored entry stands, either as the same tribe or
 * as a better-proved one.
 */
type TribeRecording = {
  ok: boolean;
  written: boolean;
  reason: AccountTribeReason | null;
  /** The tribe that a better source named, when it is kept. */
  storedTribeId?: number;
  storedSource?: AccountTribeSource | null;
};

/** The tribe that the account plays on each game world, so that every run knows it from its start. */
export type AccountTribeStore = {
  resolveAccountTribeFilePath(): string;
  /** Of the selected world, when no world is given. */
  readAccountTribe(options?: { serverUrl?: string | null }): StoredTribe;
  /** Throws when the file can't be written. */
  recordAccountTribe(
    tribeId: number,
    options: { source: AccountTribeSource; serverUrl?: string | null; observedAt?: string | null },
  ): TribeRecording;
  /** Any source may name another tribe now: the selected world may have begun a new round. */
  doubtAccountTribe(): void;
};

export type AccountTribeStoreDeps = {
  /** The settings folder. */
  folder: () => string;
  getSelectedGameWorldUrl: () => string | null;
};

type TribeEntry = { tribeId: number; source: AccountTribeSource | null };

const ACCOUNT_TRIBE_FILE_NAME = 'accountTribes.json';
/**
 * A file with another version counts as unreadable, so raising this number shuts out existing
 * files unless they are converted.
 */
const ACCOUNT_TRIBE_VERSION = 1;
/**
 * These values are written to the file; renaming one would leave stored entries with a source that
 * is no longer recognised.
 */
export const ACCOUNT_TRIBE_SOURCE = { LIVE_STATUS: 'live-status', UNITS: 'units' } as const;
export const ACCOUNT_TRIBE_REASON = {
  WORLD_NOT_SELECTED: 'account-tribe-world-not-selected',
  TRIBE_UNKNOWN: 'account-tribe-unknown',
  SOURCE_INVALID: 'account-tribe-source-invalid',
  UNREADABLE: 'account-tribe-unreadable',
  UNCHANGED: 'account-tribe-unchanged',
  OUTRANKED: 'account-tribe-outranked',
} as const;

/** The units on a training page prove more than a page's data. */
const SOURCE_RANK: Record<AccountTribeSource, number> = { 'live-status': 1, units: 2 };

const readSource = oneOf(Object.values(ACCOUNT_TRIBE_SOURCE));
const readTribeId = within(1, Number.MAX_SAFE_INTEGER, asInteger);

export function createAccountTribeStore({ folder, getSelectedGameWorldUrl }: AccountTribeStoreDeps): AccountTribeStore {
  const file = createJsonStore({
    folder,
    fileName: ACCOUNT_TRIBE_FILE_NAME,
    label: 'ACCOUNT TRIBE',
    content: 'account tribes',
  });

  return {
    resolveAccountTribeFilePath: file.path,
    readAccountTribe({ serverUrl = getSelectedGameWorldUrl() } = {}) {
      const none = { tribeId: null, source: null };
      // Separates a missing world from an unknown tribe, and does so before the file is read.
      if (!asFilledText(serverUrl)) return { ok: false, ...none, reason: ACCOUNT_TRIBE_REASON.WORLD_NOT_SELECTED };
      const worlds = readWorlds();
      if (!worlds) return { ok: false, ...none, reason: ACCOUNT_TRIBE_REASON.UNREADABLE };
      const entry = readEntry(worlds[resolveServerKey(serverUrl)]);
      return entry
        ? { ok: true, ...entry, reason: null }
        : { ok: true, ...none, reason: ACCOUNT_TRIBE_REASON.TRIBE_UNKNOWN };
    },
    // Each refusal comes before the save, so a rejected call leaves the file alone. The source's
    // rank is checked at run time as well, since a value outside the type would have rank 0.
    recordAccountTribe(tribeId, { source, serverUrl = getSelectedGameWorldUrl(), observedAt = null }) {
      const refuse = (reason: AccountTribeReason) => ({ ok: false, written: false, reason });
      if (readTribeId(tribeId) === null) return refuse(ACCOUNT_TRIBE_REASON.TRIBE_UNKNOWN);
      if (rankOf(source) === 0) return refuse(ACCOUNT_TRIBE_REASON.SOURCE_INVALID);
      if (!asFilledText(serverUrl)) return refuse(ACCOUNT_TRIBE_REASON.WORLD_NOT_SELECTED);
      const worlds = readWorlds();
      if (!worlds) return refuse(ACCOUNT_TRIBE_REASON.UNREADABLE);

      const world = resolveServerKey(serverUrl);
      const stored = readEntry(worlds[world]);
      // The same tribe from a source no better than the stored one saves nothing, so the older
      // `observedAt` stays. A better source does go on to the save and raises the entry's rank.
      if (stored?.tribeId === tribeId && rankOf(source) <= rankOf(stored.source)) {
        return { ok: true, written: false, reason: ACCOUNT_TRIBE_REASON.UNCHANGED };
      }
      // Only a strictly lower rank loses. Live status (1) can't replace units (2), but units can
      // replace units, so the newer of two equal sources wins.
      if (stored && stored.tribeId !== tribeId && rankOf(source) < rankOf(stored.source)) {
        return {
          ok: true,
          written: false,
          reason: ACCOUNT_TRIBE_REASON.OUTRANKED,
          storedTribeId: stored.tribeId,
          storedSource: stored.source,
        };
      }
      // A time that can't be parsed is stored as null rather than refusing the tribe.
      const isTime = observedAt !== null && !Number.isNaN(Date.parse(observedAt));
      const entry = { tribeId, source, observedAt: isTime ? observedAt : null };
      // The save replaces the whole content, so the other worlds are spread in first; without that
      // they would be lost.
      file.save({ version: ACCOUNT_TRIBE_VERSION, worlds: { ...worlds, [world]: entry } });
      return { ok: true, written: true, reason: null };
    },
    doubtAccountTribe() {
      const world = resolveServerKey(getSelectedGameWorldUrl());
      const worlds = readWorlds();
      const entry = worlds?.[world];
      // Nothing is written when the file is unreadable or the world has no entry, since there is
      // nothing to doubt.
      if (!isRecord(entry)) return;
      // The tribe and its time stay readable. The null source has rank 0, so even live status with
      // rank 1 may now name another tribe, or confirm this one and give it a source again.
      file.save({ version: ACCOUNT_TRIBE_VERSION, worlds: { ...worlds, [world]: { ...entry, source: null } } });
    },
  };

  /** By server key; null when the file can't be trusted, which is then left as it is. */
  function readWorlds(): JsonRecord | null {
    const stored = file.inspect();
    // A missing file is an empty start, and the first recording creates it. Null, by contrast,
    // stops callers from saving.
    if (stored.state === 'missing') return {};
    if (stored.state === 'unreadable' || !isRecord(stored.value)) return null;
    const { version, worlds } = stored.value;
    return version === ACCOUNT_TRIBE_VERSION && isRecord(worlds) ? worlds : null;
  }
}

/**
 * An entry without a valid tribe id counts as none. One with a valid id but an unknown source is
 * kept with a null source, so any valid source may replace it.
 */
function readEntry(raw: unknown): TribeEntry | null {
  const entry = isRecord(raw) ? raw : {};
  const tribeId = readTribeId(entry.tribeId);
  return tribeId === null ? null : { tribeId, source: readSource(entry.source) };
}

function rankOf(source: AccountTribeSource | null): number {
  // The fallback covers a source outside the type at run time; rank 0 is what makes
  // `recordAccountTribe` refuse it.
  return source === null ? 0 : (SOURCE_RANK[source] ?? 0);
}
