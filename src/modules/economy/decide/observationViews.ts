/*
 * Works out which of a village's two views a build action depends on, and compares that with the
 * views an observation has shown. Action types lead to a view through a fixed table, building keys
 * through the catalog. The same lookup then serves unclear queue entries, to tell whether reading
 * the view not yet seen could match them. Nothing is stored; each answer follows from the
 * arguments and the catalog.
 */
import { BUILD_ACTION_TYPE, type BuildAction } from '../../../game/catalog/buildAction.ts';
import { getBuildingCatalogEntryByKey } from '../../../game/catalog/buildingCatalog.ts';
import type { ConcreteBuildAction } from '../../../game/catalog/concreteBuildAction.ts';
import { type BuildingSnapshot, VIEW_PART, type VillageView } from '../village/buildingSnapshot.ts';
import { resolveUnclearQueueScopeOfState, type UnclearQueueConcern } from '../village/buildUnclearQueueEntries.ts';
import type { ReconciledBuildState, UnclearQueueEntry } from '../village/reconciledBuildState.ts';

/**
 * The values are also the keys of VIEW_PART, which leads from a view to its part of the snapshot.
 */
export const VILLAGE_VIEW = { RESOURCE: 'resource', BUILDING: 'building' } as const;

/** Every list of views keeps this order. */
const VIEWS: readonly VillageView[] = Object.values(VILLAGE_VIEW);

const CLICK_VIEW = {
  [BUILD_ACTION_TYPE.UPGRADE_RESOURCE_GROUP_TO_LEVEL]: VILLAGE_VIEW.RESOURCE,
  [BUILD_ACTION_TYPE.UPGRADE_RESOURCE_FIELD_TO_LEVEL]: VILLAGE_VIEW.RESOURCE,
  [BUILD_ACTION_TYPE.UPGRADE_BUILDING_TO_LEVEL]: VILLAGE_VIEW.BUILDING,
  [BUILD_ACTION_TYPE.CONSTRUCT_BUILDING]: VILLAGE_VIEW.BUILDING,
} as const;

/** The view on which the slot of such work is opened. */
export function resolveClickView(type: BuildAction['type']): VillageView {
  return CLICK_VIEW[type];
}

export function resolveAttemptView({ type }: Pick<BuildAction, 'type'>): VillageView {
  return resolveClickView(type);
}

/** The views that show all an action depends on; null when they cannot be narrowed down. */
export function resolveActionViews(action: ConcreteBuildAction): VillageView[] | null {
  // Only a construction brings prerequisites along, and they may lie on the other view. A building
  // key without a catalog entry counts as having none.
  const prerequisites =
    action.type === BUILD_ACTION_TYPE.CONSTRUCT_BUILDING
      ? (getBuildingCatalogEntryByKey(action.buildingKey)?.prerequisites ?? [])
      : [];
  const needed = [
    resolveClickView(action.type),
    ...prerequisites.map(({ buildingKey }) => resolveBuildingKeyView(buildingKey)),
  ];
  // One prerequisite that cannot be placed makes the whole answer null. Filtering VIEWS drops
  // duplicates and restores the order: building, resource, building becomes resource, building.
  return needed.includes(null) ? null : VIEWS.filter((view) => needed.includes(view));
}

/**
 * A recorded time is enough, however old it is; age has to be judged elsewhere.
 */
export function readObservedViews(partsObservedAt: BuildingSnapshot['partsObservedAt']): VillageView[] {
  return VIEWS.filter((view) => partsObservedAt[VIEW_PART[view]]);
}

export function resolveUnreadViews(observedViews: readonly VillageView[]): VillageView[] {
  return VIEWS.filter((view) => !observedViews.includes(view));
}

/**
 * Null stands for not narrowed down and therefore asks for both views.
 */
export function coversViews(observedViews: readonly VillageView[], needed: readonly VillageView[] | null): boolean {
  return (needed ?? VIEWS).every((view) => observedViews.includes(view));
}

/** The entries that block a decision, when reading the other view could settle every one of them; else none. */
export function canUnreadViewResolveBlocking(
  state: ReconciledBuildState,
  observedViews: readonly VillageView[],
  { blocking, villageWide, entries }: UnclearQueueConcern,
): UnclearQueueEntry[] {
  if (!blocking || villageWide) return [];
  const matchable = findEntriesOnlyUnreadViewCanMatch(state, observedViews);
  // The comparison is by identity, so the concern must hold the same entry objects that the
  // state's own scope gives; copies would not be found. One entry that cannot be matched empties
  // the whole answer.
  return entries.every((entry) => matchable.includes(entry)) ? entries : [];
}

/** The unclear entries of a read, when the other view could match every one of them; else none. */
export function canUnreadViewCompleteRead(
  state: ReconciledBuildState,
  observedViews: readonly VillageView[],
): UnclearQueueEntry[] {
  const matchable = findEntriesOnlyUnreadViewCanMatch(state, observedViews);
  // A read without unclear entries gives an empty list as well, so an empty answer alone does not
  // tell a clear queue from a hopeless one.
  return matchable.length === state.unclearQueueEntries.length ? matchable : [];
}

function findEntriesOnlyUnreadViewCanMatch(
  state: ReconciledBuildState,
  observedViews: readonly VillageView[],
): UnclearQueueEntry[] {
  const { villageWide, entries } = resolveUnclearQueueScopeOfState(state);
  if (villageWide) return [];
  return entries.filter(({ reason, buildingKey }) => {
    const view = resolveBuildingKeyView(buildingKey);
    // An entry whose view was already read is left out, since that view has had its chance to
    // match it.
    return reason === 'build-queue-entry-unmatched' && view !== null && !observedViews.includes(view);
  });
}

export function resolveBuildingKeyView(buildingKey: string | null): VillageView | null {
  const entry = buildingKey ? getBuildingCatalogEntryByKey(buildingKey) : null;
  if (!entry) return null;
  return entry.isResourceField ? VILLAGE_VIEW.RESOURCE : VILLAGE_VIEW.BUILDING;
}
