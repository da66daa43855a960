/*
 * Holds one record per village in a map and lets two kinds of read into it. A read of the build
 * module gets its sources tagged and takes the place of the record, while a passive one is first
 * compared part by part and then merged into it. Both look up the earlier record by world as well
 * as by village, so nothing is carried from one server to another. Only own reads reach the
 * listener and set the last updated village.
 */
import { nowIso } from '../../../utils/isoTime.ts';
import { oneOf } from '../../../utils/readers.ts';
import { readOr } from '../../../utils/readOr.ts';
import { type BuildingSnapshot, eachSnapshotPart, type VillageView } from '../village/buildingSnapshot.ts';
import { findNewerParts, isNewer, mergePassiveRead, type PassivePart } from './passiveSnapshotMerge.ts';
import {
  BUILD_SNAPSHOT_SOURCE,
  type BuildSnapshotSource,
  type PassiveFreshRecord,
  type StoredBuildingSnapshot,
} from './storedBuildingSnapshot.ts';

/** The latest snapshot of every village, in memory only. A record is replaced, never edited. */
export type BuildingSnapshotStore = {
  /** A read of the build module's own replaces the stored one. */
  recordVillageBuildingSnapshot(villageId: string, snapshot: BuildingSnapshot, tag: OwnSnapshotTag): void;
  /** Of another module's read, only what is newer than the stored parts is taken. */
  recordPassiveVillageObservation(
    villageId: string,
    fresh: PassiveFreshRecord,
    options: { view: VillageView; source: string; serverKey: string; readAt?: string | null },
  ): PassiveRecordResult;
  /**
   * Gives the record whatever world it is of, so a caller that minds must compare its serverKey.
   */
  getLatestBuildingSnapshot(villageId: string): StoredBuildingSnapshot | null;
  forgetVillageBuildingSnapshot(villageId: string): { ok: true; removed: boolean };
  getBuildSnapshotStoreState(): BuildSnapshotStoreState;
  /**
   * There is one listener at a time: a new one replaces the last, and null removes it.
   */
  setOwnSnapshotListener(listener: OwnSnapshotListener | null): void;
};

type OwnSnapshotTag = {
  source: BuildSnapshotSource;
  serverKey: string | null;
  /** The read itself was complete, though the snapshot that it was merged into is not. */
  readComplete?: boolean;
};

type OwnSnapshotListener = (event: { villageId: string; record: StoredBuildingSnapshot }) => void;

type PassiveRecordResult = {
  /**
   * False goes with a reason and no parts, true with a null reason and at least one part.
   */
  recorded: boolean;
  reason: 'input-invalid' | 'document-time-invalid' | 'nothing-new' | null;
  parts: PassivePart[];
};

type BuildSnapshotStoreState = {
  latestByVillageId: Record<string, StoredBuildingSnapshot>;
  /**
   * An own read sets this even to an earlier time, a passive one only moves it forward. Forgetting
   * a village leaves it as it is.
   */
  lastSnapshotAt: string | null;
  lastUpdatedVillageId: string | null;
};

const asSource = oneOf(Object.values(BUILD_SNAPSHOT_SOURCE));

export function createBuildSnapshotStore(): BuildingSnapshotStore {
  const latest = new Map<string, StoredBuildingSnapshot>();
  let lastSnapshotAt: string | null = null;
  let lastUpdatedVillageId: string | null = null;
  let listener: OwnSnapshotListener | null = null;

  /** A record of another world counts as none. */
  const storedIn = (serverKey: string | null, villageId: string) => {
    const stored = latest.get(villageId);
    // Without a serverKey nothing matches, not even a record that was stored without one.
    return serverKey && stored?.serverKey === serverKey ? stored : null;
  };

  return {
    recordVillageBuildingSnapshot(villageId, snapshot, tag) {
      if (!villageId) return;
      // Has to come before the set, as the tags are worked out from the record about to be
      // replaced.
      const record = tagged(snapshot, tag, storedIn(tag.serverKey, villageId));
      latest.set(villageId, record);
      lastSnapshotAt = snapshot.snapshotAt;
      lastUpdatedVillageId = villageId;
      // Told after the set, so a listener that asks the store gets the new record. What it throws
      // is swallowed here.
      readOr(() => listener?.({ villageId, record }), null);
    },
    recordPassiveVillageObservation(villageId, fresh, { view, serverKey, readAt, ...options }) {
      const source = asSource(options.source);
      if (!villageId || !source || !serverKey) return refused('input-invalid');
      // An unreadable time would pass as newer than everything in isNewer, so it has to be stopped
      // before the parts are compared.
      if (Number.isNaN(Date.parse(fresh.documentAt))) return refused('document-time-invalid');
      const read = { fresh, view, source, serverKey, readAt: readAt || nowIso() };
      const base = storedIn(serverKey, villageId);
      const parts = findNewerParts(read, base);
      if (parts.length === 0) return refused('nothing-new');
      latest.set(villageId, mergePassiveRead(read, base, parts));
      // A late document may fill a gap in the record without setting the clock back: with 20
      // stored, one of 10 leaves 20.
      if (isNewer(fresh.documentAt, lastSnapshotAt)) lastSnapshotAt = fresh.documentAt;
      return { recorded: true, reason: null, parts };
    },
    getLatestBuildingSnapshot: (villageId) => latest.get(villageId) ?? null,
    forgetVillageBuildingSnapshot(villageId) {
      if (lastUpdatedVillageId === villageId) lastUpdatedVillageId = null;
      return { ok: true, removed: latest.delete(villageId) };
    },
    // The outer object is made on each call, but the records in it are the stored ones and must
    // not be edited.
    getBuildSnapshotStoreState: () => ({
      latestByVillageId: Object.fromEntries(latest),
      lastSnapshotAt,
      lastUpdatedVillageId,
    }),
    setOwnSnapshotListener(next) {
      listener = next;
    },
  };
}

function tagged(
  snapshot: BuildingSnapshot,
  { source, serverKey, readComplete = false }: OwnSnapshotTag,
  stored: StoredBuildingSnapshot | null,
): StoredBuildingSnapshot {
  // Works out who vouches for each part. With fields stored at 10 by farm and a build read that
  // brings the centre at 20, the fields stay with farm and the centre goes to build.
  const partsSource = eachSnapshotPart((part) => {
    const at = snapshot.partsObservedAt[part];
    if (!at) return null;
    // A part that was only carried over is still the read of whoever made it.
    if (stored?.partsObservedAt[part] === at) return stored.partsSource[part];
    // Null marks a part that was observed by a read nobody vouches for as complete. A later
    // passive merge then can't call the village complete until that part is read again.
    return snapshot.complete || readComplete ? source : null;
  });
  // These three are kept from the earlier record, since an own read does not replace them. They
  // come after the spread below, so they win over fields of the same name.
  const { troopsAtHome = null, movements = null, stock = null } = stored ?? {};
  const readAt = snapshot.snapshotAt;
  return { ...snapshot, serverKey: serverKey || null, partsSource, readAt, troopsAtHome, movements, stock };
}

function refused(reason: PassiveRecordResult['reason']): PassiveRecordResult {
  return { recorded: false, reason, parts: [] };
}
