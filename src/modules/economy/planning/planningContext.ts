import type { BuildingCatalogEntry } from '../../../game/catalog/buildingCatalog.ts';
import { type CatalogLookup, catalogLookup } from '../../../game/catalog/catalogLookup.ts';
import type { ObservedStorageCapacity } from './storagePreflight.ts';

/** The village and account a plan is made for. */
export type PlanningScope = {
  readonly village?: { readonly isCapital?: boolean | null } | null;
  readonly tribe?: string | number | null;
  /** Used instead of the system's own building catalog. */
  readonly catalog?: readonly BuildingCatalogEntry[] | null;
  /** Slots meant for certain buildings: automatic placement takes one only when no other is free. */
  readonly keptSlotIds?: readonly number[];
};

export type PlanningOptions = PlanningScope & {
  /** Leaves out levels that no storage could ever pay for, instead of blocking on them. */
  readonly truncateUnreachableCapacity?: boolean;
  /** What the game page shows; it then counts for the whole plan, whatever is raised in it. */
  readonly observedStorageCapacity?: ObservedStorageCapacity | null;
};

export type PlanningContext = {
  readonly village: PlanningScope['village'];
  readonly tribe: PlanningScope['tribe'];
  readonly findEntry: CatalogLookup;
  readonly keptSlotIds: readonly number[];
  readonly truncateUnreachableCapacity: boolean;
  readonly observedStorageCapacity: ObservedStorageCapacity | null;
};

/** Without the options of one plan: what a dependency needs is always planned in full. */
export function scopeOf({ village, tribe, catalog, keptSlotIds }: PlanningScope): PlanningScope {
  return { village, tribe, catalog, keptSlotIds };
}

export function createPlanningContext(options: PlanningOptions): PlanningContext {
  return {
    village: options.village,
    tribe: options.tribe,
    findEntry: catalogLookup(options.catalog),
    keptSlotIds: options.keptSlotIds ?? [],
    truncateUnreachableCapacity: options.truncateUnreachableCapacity === true,
    observedStorageCapacity: options.observedStorageCapacity ?? null,
  };
}
