import type { PerResource } from '../../../utils/resources.ts';
import type { BuildQueueRead, DatumValues, QueueLimitRead } from '../datums.ts';
import type { VillageIdInput } from '../observation.ts';

/** What the modules hand to the publishers, as far as these look at it. What was not read is null or absent. */
export type Unread<T> = T | null | undefined;

export type Amounts = Readonly<PerResource<number | null>>;

/** Wood, clay, iron and crop, as the game's scripts name them. */
export type ResourceRows = Readonly<Record<'r1' | 'r2' | 'r3' | 'r4', number | null>>;

export type BuildParts = {
  resourceFields?: Unread<readonly unknown[]>;
  mainBuildingSlots?: Unread<readonly { empty?: boolean }[]>;
  travianBuildQueue?: Unread<BuildQueueRead>;
  constructionQueueLimit?: Unread<QueueLimitRead>;
  warehouseCapacity?: Unread<number>;
  granaryCapacity?: Unread<number>;
};

export type BuildPartName = 'resourceFields' | 'mainBuildingSlots' | 'travianBuildQueue';

export type PassiveVillageRead = {
  serverKey: string | null;
  villageId: string | number;
  view: 'resource' | 'building';
  /** The module for which the page was read. */
  source?: Unread<string>;
  timeOrigin?: Unread<number>;
  fresh: BuildParts & {
    documentAt: string;
    stock?: Unread<Amounts>;
    troopsAtHome?: Unread<DatumValues['troopsAtHome']>;
  };
  production?: Unread<Amounts>;
};

export type BuildSnapshotRead = {
  villageId: VillageIdInput;
  record: BuildParts & {
    serverKey?: Unread<string>;
    partsObservedAt?: Unread<Partial<Record<BuildPartName, string | null>>>;
    partsSource?: Unread<Partial<Record<BuildPartName, string | null>>>;
  };
};

export type BuildProductionRead = {
  serverHost: string | null;
  pageUrl: string | null;
  villageId: VillageIdInput;
  observedAt: string;
  production: Amounts | null;
};

export type TrainingPageRead = {
  pageUrl: string | null;
  villageId: VillageIdInput;
  building: string;
  buildingId?: Unread<string | number>;
  observedAtMs: number;
  observation: {
    formPresent: boolean;
    stock?: Unread<ResourceRows>;
    maxStorage?: Unread<ResourceRows>;
    queue?: Unread<{
      known: boolean;
      endSeconds: number | null;
      rows: readonly { unitClass: string | null; count: number | null; seconds: number | null }[] | null;
    }>;
  };
};

export type MarketplaceRead = {
  pageUrl: string | null;
  villageId: VillageIdInput;
  page: 'offer' | 'sendResources';
  observedAtMs: number;
  merchants: Unread<{ available: number | null; total: number | null }>;
  /** The village's own, on the offer tab. */
  offers?: Unread<readonly unknown[]>;
};

export type AttackScanRead = {
  pageUrl: string | null;
  scannedAtMs: number;
  complete: boolean;
  /** The amount is null where the sidebar flags an attack without a number. */
  reportedVillages?: Unread<readonly { villageId: VillageIdInput; incomingAttacksAmount: number | null }[]>;
  accountAttackCounts?: Unread<Readonly<Record<string, number | null>>>;
  villageSnapshots?: Unread<readonly AttackedVillageRead[]>;
};

type AttackedVillageRead = {
  villageId: VillageIdInput;
  capturedAt: number | null;
  resources: Unread<
    Record<'lumber' | 'clay' | 'iron' | 'crop' | 'warehouseCapacity' | 'granaryCapacity', number | null>
  >;
};
