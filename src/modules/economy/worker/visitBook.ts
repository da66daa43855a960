import type { BuildingCosts } from '../../../game/catalog/buildingLevelData.ts';
import type { BuildScope } from '../tasks/taskEnvelope.ts';
import type { BuildCapacityObservation } from '../village/buildCapacity.ts';
import type { VillageVisitSchedule } from './visitSchedule.ts';

/** What the worker remembers of the villages of the selected world; those of another are dropped at the first look. */
export type VisitBook = {
  pageOf(scope: BuildScope): VillagePage;
  listPages(): VillagePage[];
  /** The owner has changed something: the village is due, and nothing seen before counts. */
  invalidate(scope: BuildScope): void;
  invalidateAll(): void;
  forget(villageId: string): void;
};

/** Invalidating replaces it, so what a visit under way still writes on it is lost, as it should be. */
export type VillagePage = {
  readonly scope: BuildScope;
  readonly invalidatedAtMs: number | null;
  /** Null for a village that is due. */
  schedule: VillageVisitSchedule | null;
  capacity: BuildCapacityObservation | null;
  nextBuildCost: BuildingCosts | null;
  /** Visits in a row that failed for a reason that may pass. */
  transientFailures: number;
  wokenEarlyAtMs: number | null;
};

export type VisitScheduleRow = VillageVisitSchedule & ScopeRow;

export type CapacityObservationRow = ScopeRow & { observation: BuildCapacityObservation };

type ScopeRow = BuildScope & { scope: string };

export function createVisitBook(getSelectedGameWorldUrl: () => string | null): VisitBook {
  const pages = new Map<string, VillagePage>();
  let allInvalidatedAtMs: number | null = null;

  function pageOf(scope: BuildScope): VillagePage {
    const known = pages.get(scope.villageId);
    if (known?.scope.serverHost === scope.serverHost) return known;
    const page = blankPage(scope, allInvalidatedAtMs);
    pages.set(scope.villageId, page);
    return page;
  }

  function invalidate(scope: BuildScope): void {
    const { capacity, nextBuildCost } = pageOf(scope);
    pages.set(scope.villageId, { ...blankPage(scope, Date.now()), capacity, nextBuildCost });
  }

  function listPages(): VillagePage[] {
    const serverHost = getSelectedGameWorldUrl();
    for (const [villageId, { scope }] of pages) if (scope.serverHost !== serverHost) pages.delete(villageId);
    return [...pages.values()];
  }

  return {
    pageOf,
    listPages,
    invalidate,
    invalidateAll() {
      allInvalidatedAtMs = Date.now();
      for (const { scope, capacity, nextBuildCost } of listPages()) {
        pages.set(scope.villageId, { ...blankPage(scope, allInvalidatedAtMs), capacity, nextBuildCost });
      }
    },
    forget: (villageId) => void pages.delete(villageId),
  };
}

export function listScheduleRows(pages: readonly VillagePage[]): VisitScheduleRow[] {
  return pages.flatMap(({ scope, schedule }) => (schedule ? { ...schedule, ...toScopeRow(scope) } : []));
}

export function listCapacityRows(pages: readonly VillagePage[]): CapacityObservationRow[] {
  return pages.flatMap(({ scope, capacity }) => (capacity ? { ...toScopeRow(scope), observation: capacity } : []));
}

export function nextVisitAtMs({ schedule }: VillagePage): number {
  return schedule ? Date.parse(schedule.nextVisitAt) : 0;
}

function toScopeRow({ serverHost, villageId }: BuildScope): ScopeRow {
  return { scope: `${serverHost}::${villageId}`, serverHost, villageId };
}

function blankPage(scope: BuildScope, invalidatedAtMs: number | null): VillagePage {
  const unknown = { schedule: null, capacity: null, nextBuildCost: null };
  return { scope, invalidatedAtMs, ...unknown, transientFailures: 0, wokenEarlyAtMs: null };
}
