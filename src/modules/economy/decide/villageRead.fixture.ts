/*
 * Builds village reads for tests from a short description of slots, orders and stock. villageOf
 * fills in a default village, snapshotOf turns it into what the pages would show, and readOf
 * reconciles that into a full read. Times rest on the shared NOW, so results don't depend on the
 * clock.
 */
import { getBuildingCatalogEntryByKey } from '../../../game/catalog/buildingCatalog.ts';
import { isResourceFieldSlotId, isSpecialCitySlotId } from '../../../game/catalog/slotDomain.ts';
import { NOW, SCOPE } from '../tasks/tasks.fixture.ts';
import { type BuildingSnapshot, emptyBuildingSnapshot, type VillageView } from '../village/buildingSnapshot.ts';
import { resolveConstructionQueueLimit } from '../village/constructionQueueLimit.ts';
import type { VillageStock } from '../village/stock.ts';
import { type FreshBuildObservation, reconcileObservation, type VillageRead } from './villageRead.ts';

/** A village as the game has it. */
export type GameVillage = {
  /**
   * Null is an empty slot that the page shows; a slot missing from the record doesn't appear in
   * the snapshot at all.
   */
  slots: Record<number, readonly [buildingKey: string, level: number] | null>;
  orders: readonly GameOrder[];
  stock: VillageStock | null;
  /** Null for Romans, whose lanes the page does not prove. */
  lanes: 1 | 2 | null;
  /** Whether slots show that they are being built on. */
  markers: boolean;
};

export type GameOrder = { id: number; slotId: number; level: number; seconds: number | null; name?: string };

export const PLENTY = { wood: 5000, clay: 5000, iron: 5000, crop: 5000 };
export const BOTH_VIEWS: readonly VillageView[] = ['resource', 'building'];

/**
 * Slots are merged one by one, while every other field is replaced whole. With slots { 21:
 * ['cranny', 5] } only the cranny changes and the other eight slots stay; a default slot can be
 * emptied with null but not taken out.
 */
export function villageOf({ slots, ...changes }: Partial<GameVillage> = {}): GameVillage {
  return {
    slots: {
      1: ['woodcutter', 1],
      2: ['woodcutter', 1],
      3: ['clayPit', 1],
      4: ['cropland', 1],
      19: null,
      20: null,
      21: ['cranny', 1],
      26: ['mainBuilding', 2],
      39: ['rallyPoint', 1],
      ...slots,
    },
    orders: [],
    stock: PLENTY,
    lanes: 2,
    markers: true,
    ...changes,
  };
}

export function order(slotId: number, level: number, seconds: number | null = 600): GameOrder {
  // order(21, 2) gets the id 2102. Two orders for the same slot and level share an id, so a test
  // that needs both must set one itself.
  return { id: slotId * 100 + level, slotId, level, seconds };
}

export function snapshotOf(village: GameVillage, views = BOTH_VIEWS, at = NOW): BuildingSnapshot {
  const { orders, lanes, markers } = village;
  const entryOn = (slotId: number) => getBuildingCatalogEntryByKey(village.slots[slotId]?.[0] ?? '');
  // Object keys are strings, hence the conversions with Number. With markers off an order still
  // stands in the queue, but no slot shows it.
  const slots = Object.entries(village.slots).map(([aid, building]) => ({
    aid,
    slotId: Number(aid),
    gid: entryOn(Number(aid))?.gid ?? 0,
    buildingKey: building?.[0] ?? null,
    level: building?.[1] ?? 0,
    observedLevel: building?.[1] ?? 0,
    empty: !building,
    special: isSpecialCitySlotId(Number(aid)),
    isMaxLevel: false,
    underConstruction: markers && orders.some(({ slotId }) => slotId === Number(aid)),
  }));
  const entries = orders.map(({ id, slotId, level, seconds, name }, index) => ({
    position: index + 1,
    eventId: id,
    queueEntryId: String(id),
    buildingName: name ?? entryOn(slotId)?.name ?? null,
    targetLevel: level,
    remainingSeconds: seconds,
    timerCounting: true,
    displayTime: null,
  }));
  // A view left out gives an empty slot list and a null time of observation, while the queue is
  // there with either view.
  const hasFields = views.includes('resource');
  const hasCentre = views.includes('building');
  // Lanes 2 passes tribeId 3 with Plus, 1 the same tribe without it, and null tribeId 1.
  return {
    ...emptyBuildingSnapshot(SCOPE.villageId, at),
    resourceFields: slots.filter(({ slotId }) => hasFields && isResourceFieldSlotId(slotId)),
    mainBuildingSlots: slots.filter(({ slotId }) => hasCentre && !isResourceFieldSlotId(slotId)),
    travianBuildQueue: { entries, activeCount: entries.length, complete: true, warnings: [] },
    constructionQueueLimit: resolveConstructionQueueLimit({ tribeId: lanes ? 3 : 1, plusActive: lanes === 2 }),
    warehouseCapacity: 800,
    granaryCapacity: 800,
    partsObservedAt: {
      resourceFields: hasFields ? at : null,
      mainBuildingSlots: hasCentre ? at : null,
      travianBuildQueue: at,
    },
    complete: true,
  };
}

export function readOf(
  village: GameVillage,
  { views = BOTH_VIEWS, seen, ...changes }: Partial<VillageRead> & ReadChanges = {},
): VillageRead {
  // What is in seen goes in before the reconciliation, so the reconciled state and the actual
  // queue follow from it.
  const observation: FreshBuildObservation = {
    ...snapshotOf(village, views),
    capturedAt: NOW,
    identity: SCOPE,
    resources: village.stock,
    observedViews: views,
    storageCapacity: { warehouse: 800, granary: 800 },
    ...seen,
  };
  // The remaining changes are laid over the finished read. An observation passed here would not be
  // reconciled again and could disagree with the rest; use seen for that.
  return {
    ...reconcileObservation(SCOPE, observation, []),
    village: { id: SCOPE.villageId, isCapital: false },
    tribe: 'gaul',
    netCrop: null,
    evaluatedAt: NOW,
    freshnessPolicy: { maxAgeMs: 300_000 },
    ...changes,
  };
}

export type ReadChanges = { views?: readonly VillageView[]; seen?: Partial<FreshBuildObservation> };

export function timeAfter(seconds: number): string {
  // timeAfter(600) is ten minutes after NOW, as an ISO string in UTC; negative seconds give an
  // earlier time.
  return new Date(Date.parse(NOW) + seconds * 1000).toISOString();
}
