import type { ConstructionQueueLimit } from './constructionQueueLimit.ts';
import type { GameBuildQueueSnapshot } from './gameBuildQueue.ts';

/** What the game showed of one village: its fields, its centre, its queue and its storages. */
export type BuildingSnapshot = {
  did: string | null;
  villageName: string | null;
  /** Empty when the resource view was not read. */
  resourceFields: readonly ResourceFieldEntry[];
  /** Empty when the village centre was not read. */
  mainBuildingSlots: readonly MainBuildingSlot[];
  dorf2Diagnostics: Dorf2Diagnostics | null;
  travianBuildQueue: GameBuildQueueSnapshot | null;
  activeBuildCount: number | null;
  /** Only to be shown: the proven limit, else a guess. */
  buildQueueLimit: number | null;
  constructionQueueLimit: ConstructionQueueLimit | null;
  warehouseCapacity: number | null;
  granaryCapacity: number | null;
  snapshotAt: string;
  partsObservedAt: PerSnapshotPart<string | null>;
  /** Null until all three parts have a time. */
  oldestPartObservedAt: string | null;
  /** Every part that was tried was read; a read of one view can be complete. */
  complete: boolean;
  warnings: readonly string[];
};

export type ResourceFieldEntry = { aid: string; level: number; gid: number; underConstruction: boolean };

export type MainBuildingSlot = {
  slotId: number;
  gid: number | null;
  /** Null for an empty slot, and for a building that the catalog does not know. */
  buildingKey: string | null;
  observedLevel: number;
  empty: boolean;
  special: boolean;
  isMaxLevel: boolean | null;
  /** Null when the page drew the slot twice and said both. */
  underConstruction: boolean | null;
};

/** Why a scan of the village centre was not complete. */
export type Dorf2Diagnostics = {
  observedSlotIds: readonly number[];
  missingSlotIds: readonly number[];
  rejectedObservations: readonly RejectedDorf2Observation[];
  broaderScanOnlyCandidates: readonly BroaderIdentityCandidate[];
};

export type RejectedDorf2Observation = {
  slotIdCandidate: number | null;
  reason: 'invalid-slot-id' | 'ambiguous-slot-state' | 'invalid-slot-state' | 'duplicate-slot-observation';
  href: string | null;
  dataAid: string | null;
  classNames: readonly string[] | null;
};

export type BroaderIdentityCandidate = {
  slotIdCandidate: string;
  href: string | null;
  dataAid: string | null;
  classNames: readonly string[];
};

export type VillageView = keyof typeof VIEW_PART;

export type SnapshotPart = (typeof SNAPSHOT_PARTS)[number];

export type PerSnapshotPart<T> = Readonly<Record<SnapshotPart, T>>;

export const SNAPSHOT_PARTS = ['resourceFields', 'mainBuildingSlots', 'travianBuildQueue'] as const;

export const VIEW_PART = { resource: 'resourceFields', building: 'mainBuildingSlots' } as const;

export const OTHER_VILLAGE_VIEW = { resource: 'building', building: 'resource' } as const;

export function eachSnapshotPart<T>(read: (part: SnapshotPart) => T): PerSnapshotPart<T> {
  return {
    resourceFields: read('resourceFields'),
    mainBuildingSlots: read('mainBuildingSlots'),
    travianBuildQueue: read('travianBuildQueue'),
  };
}

/** A snapshot of which nothing was read. */
export function emptyBuildingSnapshot(did: string | null, snapshotAt: string): BuildingSnapshot {
  return {
    did,
    villageName: null,
    resourceFields: [],
    mainBuildingSlots: [],
    dorf2Diagnostics: null,
    travianBuildQueue: null,
    activeBuildCount: null,
    buildQueueLimit: null,
    constructionQueueLimit: null,
    warehouseCapacity: null,
    granaryCapacity: null,
    snapshotAt,
    partsObservedAt: eachSnapshotPart(() => null),
    oldestPartObservedAt: null,
    complete: false,
    warnings: [],
  };
}
