/*
 * Stores which map tiles each farm list holds, per game world, from snapshots of the farm-list
 * page. Recording loads the world's stored lists, picks from the snapshot those whose rows were
 * read completely, merges them over the stored ones, saves the result and then tells the
 * listeners. A failed load or save stops that path before anyone is told. Loading returns the
 * stored lists as a plain object, empty on failure.
 */
import { createLogger } from '../../../logging/logger.ts';
import { toIso } from '../../../utils/isoTime.ts';
import { createListeners } from '../../../utils/listeners.ts';
import { isRecord, listOf } from '../../../utils/readers.ts';
import { parseFarmListTargetTotal } from '../farmListTargetTotal.ts';
import type { FarmListRowView, FarmListView } from '../page/farmLists.page.ts';
import { asGameId, asMapPlace, asTimeText, isStoredName, LONGEST_STORED_NAME } from '../storedFarmList.ts';
import { createWorldRecords } from '../worldRecords.ts';

/**
 * The slot id and the name may be unknown, but a row without a map place is not stored.
 */
type StoredTargetRow = { slotId: string | null; targetName: string | null; x: number; y: number };

/** A farm list as it was last read whole. */
type StoredFarmList = { readAt: string; rows: StoredTargetRow[] };

/** By the lists' ids in the game. */
type StoredFarmLists = Readonly<Record<string, StoredFarmList>>;

/**
 * Carries the whole index after the write, while updatedListIds names just the lists that this
 * snapshot replaced.
 */
export type FarmListTargetsEvent = {
  host: string;
  lists: StoredFarmLists;
  updatedListIds: string[];
  readAt: string;
};

type FarmListTargetIndexError = (typeof FARM_LIST_TARGET_INDEX_ERROR)[keyof typeof FARM_LIST_TARGET_INDEX_ERROR];

type FarmListsSnapshot = { lists: readonly SnapshotList[] };

/**
 * Narrowed to the fields that are read here, so a full page view fits and a test can pass a small
 * object.
 */
type SnapshotList = Pick<FarmListView, 'listId' | 'statusText' | 'startText' | 'addTargetText'> & {
  rows: readonly Pick<FarmListRowView, 'slotId' | 'targetName' | 'coordinates'>[];
};

type Failure = { ok: false; error: FarmListTargetIndexError };

/** Which map tiles stand in which farm list, for each game world: others ask it without opening the lists. */
export type FarmListTargetIndex = {
  loadFarmListTargets(host: string): { ok: true; lists: StoredFarmLists } | (Failure & { lists: StoredFarmLists });
  /** Takes over the lists that were read whole, and leaves the others as they were. */
  recordFarmListTargets(host: string, snapshot: FarmListsSnapshot): { ok: true; updatedListIds: string[] } | Failure;
};

const INDEX_DIR_NAME = 'farm-list-targets';
const FARM_LIST_TARGET_INDEX_ERROR = {
  HOST_INVALID: 'farm-list-targets-host-invalid',
  UNREADABLE: 'farm-list-targets-unreadable',
  WRITE_FAILED: 'farm-list-targets-write-failed',
} as const;

const log = createLogger('FARM', '🌾');

const asStoredRows = listOf(readStoredRow);

export function createFarmListTargetIndex({
  rootDir,
  onFarmListTargetsRecorded,
  now = Date.now,
}: {
  rootDir: () => string;
  /** Told after every write. */
  onFarmListTargetsRecorded: (event: FarmListTargetsEvent) => void;
  now?: () => number;
}): FarmListTargetIndex {
  const files = createWorldRecords<StoredFarmList, FarmListTargetIndexError>({
    rootDir,
    dirName: INDEX_DIR_NAME,
    field: 'lists',
    errors: FARM_LIST_TARGET_INDEX_ERROR,
    // The record's key is the list id, so it must pass as a game id before the list itself is
    // read.
    readRecord: (listId, raw) => (asGameId(listId) ? readStoredList(raw) : null),
  });
  const listeners = createListeners<[FarmListTargetsEvent]>();
  listeners.add(onFarmListTargetsRecorded);

  function record(host: string, snapshot: FarmListsSnapshot): { ok: true; updatedListIds: string[] } | Failure {
    // Loaded first, so that a file that cannot be read ends the call here and is not replaced.
    const stored = files.load(host);
    if (!stored.ok) return stored;
    // One time serves every list of the snapshot and the event.
    const readAt = toIso(now());
    const updates = readWholeLists(snapshot, readAt);
    const updatedListIds = [...updates.keys()];
    // A snapshot without a completely read list is a success with no ids: nothing is written and
    // no listener is called.
    if (updates.size === 0) return { ok: true, updatedListIds };

    // Later entries win: with 7 and 8 stored and a new 8 read, 7 keeps its old rows and 8 gets the
    // new ones.
    const records = new Map([...stored.records, ...updates]);
    const saved = files.save(host, records);
    if (!saved.ok) return saved;
    listeners.notify({ host, lists: Object.fromEntries(records), updatedListIds, readAt });
    return { ok: true, updatedListIds };
  }

  return {
    loadFarmListTargets(host) {
      const stored = files.load(host);
      return stored.ok ? { ok: true, lists: Object.fromEntries(stored.records) } : { ...stored, lists: {} };
    },
    recordFarmListTargets(host, snapshot) {
      const result = record(host, snapshot);
      // The warning is given here and the failure is still returned, so a caller may ignore the
      // result without hiding it.
      if (!result.ok) log.warn(`Farm-list target index not updated (${result.error}).`);
      return result;
    },
  };
}

/** A collapsed list shows only some of its rows, or none: only a list whose every row was read counts. */
function readWholeLists({ lists }: FarmListsSnapshot, readAt: string): Map<string, StoredFarmList> {
  const whole = new Map<string, StoredFarmList>();
  for (const { listId, rows, statusText, startText, addTargetText } of lists) {
    const targetTotal = parseFarmListTargetTotal(statusText, startText, addTargetText);
    // Rows without coordinates are left out, which makes this array shorter than rows and so marks
    // the list as not whole below.
    const located = rows.flatMap(({ slotId, targetName, coordinates }) =>
      coordinates
        ? { slotId: asGameId(slotId), targetName: targetName?.slice(0, LONGEST_STORED_NAME) || null, ...coordinates }
        : [],
    );
    // With a total of 2, one row fails because 1 is less than 2, and two rows of which one has no
    // coordinates fail because 1 of 2 was located. A total that cannot be parsed fails too.
    const isWhole = targetTotal !== null && located.length === rows.length && rows.length >= targetTotal;
    // An empty list is not taken over either, so what was stored of it stays.
    if (asGameId(listId) && listId && isWhole && rows.length > 0) whole.set(listId, { readAt, rows: located });
  }
  return whole;
}

function readStoredList(raw: unknown): StoredFarmList | null {
  if (!isRecord(raw)) return null;
  const readAt = asTimeText(raw.readAt);
  const rows = asStoredRows(raw.rows);
  return readAt && rows ? { readAt, rows } : null;
}

function readStoredRow(raw: unknown): StoredTargetRow | null {
  if (!isRecord(raw)) return null;
  const { slotId = null, targetName = null } = raw;
  // The coordinates were spread into the row when it was stored, so x and y are read from the row
  // itself.
  const place = asMapPlace(raw);
  const id = asGameId(slotId);
  // A null slot id is accepted, but one that is present and not a game id rejects the row.
  if (!place || !isStoredName(targetName) || (slotId !== null && !id)) return null;
  return { slotId: id, targetName, ...place };
}
