import type { BuildingSnapshot, PerSnapshotPart } from '../village/buildingSnapshot.ts';
import type { VillageStock } from '../village/stock.ts';
import type { TroopMovementsRead, TroopsAtHomeRead } from '../village/troopReads.ts';

/** The latest that anybody saw of a village. It feeds schedules and screens, never a press. */
export type StoredBuildingSnapshot = BuildingSnapshot & {
  serverKey: string | null;
  /** Whose read each part is; null where nobody vouches for it. */
  partsSource: PerSnapshotPart<BuildSnapshotSource | null>;
  readAt: string;
  troopsAtHome: (TroopsAtHomeRead & Observed & { assumed: boolean }) | null;
  movements: (TroopMovementsRead & Observed) | null;
  stock: (VillageStock & Observed) | null;
};

/** What a village view showed to a module that had loaded it for its own work. */
export type PassiveFreshRecord = Partial<
  Pick<BuildingSnapshot, 'resourceFields' | 'mainBuildingSlots' | 'dorf2Diagnostics'>
> &
  QueueFacts & {
    did: string;
    villageName: string | null;
    /** When the document began to load. */
    documentAt: string;
    stock: VillageStock | null;
    troopsAtHome: TroopsAtHomeRead | null;
    movements: TroopMovementsRead | null;
  };

/** These come only with a complete queue, and go together. */
export type QueueFacts = Pick<
  BuildingSnapshot,
  'travianBuildQueue' | 'activeBuildCount' | 'constructionQueueLimit' | 'warehouseCapacity' | 'granaryCapacity'
>;

export type BuildSnapshotSource = (typeof BUILD_SNAPSHOT_SOURCE)[keyof typeof BUILD_SNAPSHOT_SOURCE];

export type FailedVisitWarning = (typeof BUILD_FAILED_VISIT_WARNING)[keyof typeof BUILD_FAILED_VISIT_WARNING];

type Observed = { observedAt: string };

export const BUILD_SNAPSHOT_SOURCE = {
  BUILD: 'build',
  BUILD_REFRESH: 'build-refresh',
  FARM: 'farm',
  MILITARY: 'military',
  NPC: 'npc',
  ATTACK_DETECTION: 'attack-detection',
  AUTO_DODGE: 'auto-dodge',
  LIVE_STATUS: 'live-status',
  MARKET: 'market',
} as const;

export const BUILD_OWN_SOURCES: ReadonlySet<string | null> = new Set([
  BUILD_SNAPSHOT_SOURCE.BUILD,
  BUILD_SNAPSHOT_SOURCE.BUILD_REFRESH,
]);

export const BUILD_FAILED_VISIT_WARNING = {
  RESOURCE_VIEW_RECOVERY_FAILED: 'resource-view-recovery-failed',
  SNAPSHOT_COLLECTION_THREW: 'snapshot-collection-threw',
} as const;

/** What went wrong, when the snapshot only records that a visit failed. */
export function readFailedVisit(snapshot: BuildingSnapshot | null): { warning: FailedVisitWarning; at: string } | null {
  if (!snapshot || snapshot.travianBuildQueue) return null;
  const known = Object.values(BUILD_FAILED_VISIT_WARNING);
  const [warning] = snapshot.warnings.flatMap((code) => known.filter((each) => each === code));
  return warning ? { warning, at: snapshot.snapshotAt } : null;
}
