/*
 * Decides which parts of another module's read are newer than the stored ones, and builds the
 * record that has them in place. The caller first asks for the newer parts and then passes that
 * list to the merge, which trusts it and compares no times itself. Building lists and the queue go
 * through a snapshot merge of their own, while stock, troops and movements are laid over the
 * result.
 */
import {
  type BuildingSnapshot,
  eachSnapshotPart,
  emptyBuildingSnapshot,
  SNAPSHOT_PARTS,
  type SnapshotPart,
  VIEW_PART,
  type VillageView,
} from '../village/buildingSnapshot.ts';
import { mergeVillageSnapshotParts } from '../village/snapshotParts.ts';
import type { BuildSnapshotSource, PassiveFreshRecord, StoredBuildingSnapshot } from './storedBuildingSnapshot.ts';

/**
 * Snapshot parts have their times in partsObservedAt, the other three carry observedAt themselves.
 */
export type PassivePart = SnapshotPart | 'stock' | 'troopsAtHome' | 'movements';

export type PassiveRead = {
  fresh: PassiveFreshRecord;
  view: VillageView;
  source: BuildSnapshotSource;
  serverKey: string;
  readAt: string;
};

/** The parts that a read brings from a newer document than the stored ones came from. */
export function findNewerParts({ fresh, view }: PassiveRead, base: StoredBuildingSnapshot | null): PassivePart[] {
  const viewPart = VIEW_PART[view];
  // Troops and movements count only from the resource view, even if a building read has them
  // filled in.
  const showsTroops = view === 'resource';
  // What was brought is only tested for being there. A queue that was not read completely counts
  // as not brought.
  const candidates: [part: PassivePart, brought: unknown, storedAt: string | null | undefined][] = [
    [viewPart, fresh[viewPart], base?.partsObservedAt[viewPart]],
    ['travianBuildQueue', fresh.travianBuildQueue?.complete, base?.partsObservedAt.travianBuildQueue],
    ['stock', fresh.stock, base?.stock?.observedAt],
    ['troopsAtHome', showsTroops && fresh.troopsAtHome, base?.troopsAtHome?.observedAt],
    ['movements', showsTroops && fresh.movements, base?.movements?.observedAt],
  ];
  return candidates.filter(([, brought, at]) => brought && isNewer(fresh.documentAt, at)).map(([part]) => part);
}

/** The stored record with the named parts of a read in the place of its own. */
export function mergePassiveRead(
  read: PassiveRead,
  base: StoredBuildingSnapshot | null,
  parts: readonly PassivePart[],
): StoredBuildingSnapshot {
  const { fresh, source, serverKey, readAt } = read;
  const { did, documentAt: observedAt, stock, troopsAtHome, movements } = fresh;
  // If only stock, troops or movements are newer, the snapshot keeps its own times and its
  // complete flag.
  const isMerged = SNAPSHOT_PARTS.some((part) => parts.includes(part));
  const snapshot = isMerged ? mergeViewAndQueue(read, base, parts) : (base ?? emptyBuildingSnapshot(did, observedAt));
  const partsSource = eachSnapshotPart((part) => {
    if (parts.includes(part)) return source;
    // A part not taken keeps its earlier source, and one that was never observed has none.
    return base && snapshot.partsObservedAt[part] ? base.partsSource[part] : null;
  });
  // After a merge the village is complete only if each part has a known source. A part with a time
  // but no source, as an incomplete own read leaves it, still makes it incomplete.
  return {
    ...snapshot,
    complete: isMerged ? !Object.values(partsSource).includes(null) : snapshot.complete,
    serverKey,
    partsSource,
    readAt,
    troopsAtHome:
      troopsAtHome && parts.includes('troopsAtHome')
        ? { observedAt, ...troopsAtHome, assumed: troopsAtHome.state === 'absent' }
        : (base?.troopsAtHome ?? null),
    movements: movements && parts.includes('movements') ? { observedAt, ...movements } : (base?.movements ?? null),
    stock: stock && parts.includes('stock') ? { ...stock, observedAt } : (base?.stock ?? null),
  };
}

export function isNewer(at: string, storedAt: string | null | undefined): boolean {
  // Written as a negation so that a missing stored time, which parses to NaN, counts as older. A
  // document of 10 against a stored 20 is not newer, nor is one of 20.
  return !(Date.parse(storedAt ?? '') >= Date.parse(at));
}

function mergeViewAndQueue(
  { fresh, view }: PassiveRead,
  base: BuildingSnapshot | null,
  parts: readonly PassivePart[],
): BuildingSnapshot {
  const { did, documentAt } = fresh;
  const viewPart = VIEW_PART[view];
  const earlier = base ?? emptyBuildingSnapshot(did, documentAt);
  const ofView = parts.includes(viewPart) ? fresh : earlier;
  const takesQueue = parts.includes('travianBuildQueue');
  // Build count, limits and capacities move together with the queue, so they are never mixed from
  // two documents.
  const ofQueue = takesQueue ? fresh : earlier;
  const partsObservedAt = eachSnapshotPart((part) =>
    parts.includes(part) ? documentAt : earlier.partsObservedAt[part],
  );
  // The snapshot is dated by its queue, not by the document: a read at 20 without a queue, over
  // one stored at 10, stays at 10. With no queue at all the document's time is used.
  const oneView: BuildingSnapshot = {
    ...emptyBuildingSnapshot(did, partsObservedAt.travianBuildQueue ?? documentAt),
    villageName: fresh.villageName ?? earlier.villageName,
    [viewPart]: ofView[viewPart],
    dorf2Diagnostics: ofView.dorf2Diagnostics ?? null,
    travianBuildQueue: ofQueue.travianBuildQueue,
    activeBuildCount: ofQueue.activeBuildCount,
    buildQueueLimit: takesQueue ? (fresh.constructionQueueLimit?.limit ?? null) : earlier.buildQueueLimit,
    constructionQueueLimit: ofQueue.constructionQueueLimit,
    warehouseCapacity: ofQueue.warehouseCapacity,
    granaryCapacity: ofQueue.granaryCapacity,
    partsObservedAt,
  };
  // Only the read view is filled in above. The other view's list has to come from the base.
  return mergeVillageSnapshotParts({ fresh: oneView, freshView: view, base });
}
