/*
 * Keeps, for each game world, a stored set of farm targets that were switched off, filed under a
 * key built from list id and slot id. Loading, recording and reconciling all read the world's
 * whole set through the shared world-records store, and a failed read ends them before a save.
 * Recording and reconciling then change the loaded map and save it whole. An entry passes the same
 * check when it is recorded and when it is read back.
 */
import { isRecord, oneOf } from '../../../utils/readers.ts';
import { asGameId, asMapPlace, asTimeText, isStoredName, type MapPlace, slotKeyOf } from '../storedFarmList.ts';
import { createWorldRecords } from '../worldRecords.ts';

/** A target that the bot has switched off in the game, where it stays until the owner switches it on. */
export type DeactivatedTarget = {
  slotId: string;
  farmListId: string;
  listName: string | null;
  targetName: string | null;
  coordinates: MapPlace | null;
  /** Its last raid was lost, or won with losses. */
  reason: DeactivationReason;
  deactivatedAt: string;
};

/**
 * Derived from the array below, so a reason added there widens both this type and the check in
 * readEntry.
 */
type DeactivationReason = (typeof DEACTIVATION_REASONS)[number];

type DeactivatedRegistryError = (typeof DEACTIVATED_REGISTRY_ERROR)[keyof typeof DEACTIVATED_REGISTRY_ERROR];

type Failure = { ok: false; error: DeactivatedRegistryError };

/** The targets that are switched off, for each game world. */
export type DeactivatedTargets = {
  /** Newest first. */
  loadDeactivatedTargets(host: string): { ok: true; entries: DeactivatedTarget[] } | (Failure & { entries: [] });
  /**
   * An entry with the same list and slot replaces the earlier one.
   */
  recordDeactivatedTarget(host: string, entry: DeactivatedTarget): { ok: true } | Failure;
  /** Forgets the targets that are active again or gone. */
  reconcileDeactivatedTargets(
    host: string,
    seen: ObservedRows,
  ): { ok: true; removed: RemovedTarget[] } | (Failure & { removed: [] });
};

export type ObservedRows = {
  /** By slot key. */
  observedRows: ReadonlyMap<string, { active: boolean }>;
  /** Lists that were not read whole: their targets are kept. */
  keepFarmListIds: ReadonlySet<string>;
};

export type RemovedTarget = DeactivatedTarget & { removedBecause: 'active-again' | 'row-missing' };

const REGISTRY_DIR_NAME = 'deactivated-targets';
const DEACTIVATION_REASONS = ['red', 'yellow'] as const;
const DEACTIVATED_REGISTRY_ERROR = {
  HOST_INVALID: 'deactivated-registry-host-invalid',
  UNREADABLE: 'deactivated-registry-unreadable',
  ENTRY_INVALID: 'deactivated-registry-entry-invalid',
  WRITE_FAILED: 'deactivated-registry-write-failed',
} as const;

export function createDeactivatedTargets(rootDir: () => string): DeactivatedTargets {
  const files = createWorldRecords<DeactivatedTarget, DeactivatedRegistryError>({
    rootDir,
    dirName: REGISTRY_DIR_NAME,
    field: 'entries',
    errors: DEACTIVATED_REGISTRY_ERROR,
    // The entry's own ids must build the key it is filed under: slot 1 of list 7 under "7:9" gives
    // null.
    readRecord(key, raw) {
      const entry = readEntry(raw);
      return entry && slotKeyOf(entry.farmListId, entry.slotId) === key ? entry : null;
    },
  });

  return {
    loadDeactivatedTargets(host) {
      const stored = files.load(host);
      // The failure also carries an empty array, so a caller can go through the entries before
      // looking at ok.
      if (!stored.ok) return { ...stored, entries: [] };
      const newestFirst = (a: DeactivatedTarget, b: DeactivatedTarget) =>
        Date.parse(b.deactivatedAt) - Date.parse(a.deactivatedAt);
      return { ok: true, entries: [...stored.records.values()].sort(newestFirst) };
    },
    recordDeactivatedTarget(host, raw) {
      // Checked before the file is read, so an entry that does not pass leaves the store
      // untouched.
      const entry = readEntry(raw);
      if (!entry) return { ok: false, error: DEACTIVATED_REGISTRY_ERROR.ENTRY_INVALID };
      const stored = files.load(host);
      if (!stored.ok) return stored;
      return files.save(host, stored.records.set(slotKeyOf(entry.farmListId, entry.slotId), entry));
    },
    reconcileDeactivatedTargets(host, seen) {
      const stored = files.load(host);
      if (!stored.ok) return { ...stored, removed: [] };
      const removed = findOutdatedTargets(stored.records.values(), seen);
      // With nothing to remove, the file is not written.
      if (removed.length === 0) return { ok: true, removed };
      for (const { farmListId, slotId } of removed) stored.records.delete(slotKeyOf(farmListId, slotId));
      const saved = files.save(host, stored.records);
      // Removals are reported only when the save went through.
      return saved.ok ? { ok: true, removed } : { ...saved, removed: [] };
    },
  };
}

export function findOutdatedTargets(
  entries: Iterable<DeactivatedTarget>,
  { observedRows, keepFarmListIds }: ObservedRows,
): RemovedTarget[] {
  return [...entries].flatMap((entry) => {
    const row = observedRows.get(slotKeyOf(entry.farmListId, entry.slotId));
    // The comparison with false is strict: a row that was not seen gives undefined and goes on to
    // removal. With "7:1" seen inactive and "7:2" seen active, slot 1 stays, slot 2 is
    // "active-again" and an unseen slot 3 is "row-missing".
    if (keepFarmListIds.has(entry.farmListId) || row?.active === false) return [];
    return { ...entry, removedBecause: row ? 'active-again' : 'row-missing' };
  });
}

function readEntry(raw: unknown): DeactivatedTarget | null {
  if (!isRecord(raw)) return null;
  const { listName = null, targetName = null } = raw;
  const slotId = asGameId(raw.slotId);
  const farmListId = asGameId(raw.farmListId);
  const reason = oneOf(DEACTIVATION_REASONS)(raw.reason);
  const deactivatedAt = asTimeText(raw.deactivatedAt);
  const coordinates = asMapPlace(raw.coordinates);
  if (!slotId || !farmListId || !reason || !deactivatedAt || !isStoredName(listName) || !isStoredName(targetName)) {
    return null;
  }
  // Coordinates may be absent or null, but a value that is there and cannot be read rejects the
  // whole entry.
  if (!coordinates && (raw.coordinates ?? null) !== null) return null;
  // Built from the checked fields alone, so further properties of the raw value are dropped.
  return { slotId, farmListId, listName, targetName, coordinates, reason, deactivatedAt };
}
