/*
 * Finds the warehouse and granary levels a village needs before it can hold a given amount, in the
 * order they can be built. A shortage comes either from one planner blocker or from comparing a
 * whole cost with the village. Both ways lead to one loop that plans the next storage level,
 * carries on with the projected village this gives and stops once the capacity suffices. If that
 * level is itself too expensive for the present storage, the same search runs for the nested
 * shortage first. Signatures of the open problems, a depth limit and an attempt budget make sure
 * it ends.
 */
import type { BuildAction } from '../../../game/catalog/buildAction.ts';
import type { BuildingCatalogEntry } from '../../../game/catalog/buildingCatalog.ts';
import type { BuildingCosts } from '../../../game/catalog/buildingLevelData.ts';
import { catalogLookup } from '../../../game/catalog/catalogLookup.ts';
import { isUsableState, type ProjectedVillageState } from '../village/projectedVillageState.ts';
import { getAggregateStorageCapacity } from '../village/storageCapacity.ts';
import {
  isStorageShortage,
  type PlanBlocker,
  STORAGE_BUILDING_KEY,
  type StorageBuildingKey,
  type StorageShortageBlocker,
} from './buildPlan.ts';
import { planSingleAction } from './buildPlanner.ts';
import { type BuildTotals, type PricedWork, totalsOf } from './buildTotals.ts';
import { chooseBuildingCandidate, computeMaxCandidateSteps, RECURSION_DEPTH_BACKSTOP } from './dependencyCandidates.ts';
import type { PlanFinding } from './planFinding.ts';
import { type PlanningScope, scopeOf } from './planningContext.ts';
import { STORAGE_SIDES } from './storagePreflight.ts';

const STORAGE_DEPENDENCY_BLOCKER_CODE = {
  STORAGE_DEPENDENCY_CAPACITY_UNKNOWN: 'storage-dependency-capacity-unknown',
  STORAGE_DEPENDENCY_CANDIDATE_BLOCKED: 'storage-dependency-candidate-blocked',
  STORAGE_DEPENDENCY_NESTED_SHORTAGE_UNRESOLVED: 'storage-dependency-nested-shortage-unresolved',
  STORAGE_DEPENDENCY_CYCLE_DETECTED: 'storage-dependency-cycle-detected',
  STORAGE_DEPENDENCY_RECURSION_LIMIT_EXCEEDED: 'storage-dependency-recursion-limit-exceeded',
  STORAGE_DEPENDENCY_PROGRESS_LIMIT_EXCEEDED: 'storage-dependency-progress-limit-exceeded',
} as const;

/** One level of a warehouse or granary that a cost needs first. */
export type StorageDependencyStep = PricedWork & {
  readonly storageBuildingKey: StorageBuildingKey;
  readonly action: 'construct' | 'upgrade';
  readonly slotId: number;
  readonly currentLevel: number;
  readonly targetLevel: number;
  /** What all buildings of this kind hold together afterwards. */
  readonly resultingCapacity: number | null;
};

/**
 * The storage key names the side that failed. In a nested shortage the inner blocker may name the
 * other side, or the same one again with a different requirement.
 */
export type StorageDependencyBlocker = { readonly storageBuildingKey: StorageBuildingKey } & (
  | { readonly code: 'storage-dependency-capacity-unknown' }
  | {
      readonly code: 'storage-dependency-candidate-blocked';
      readonly plannerAction: BuildAction;
      readonly plannerBlockers: readonly PlanBlocker[];
    }
  | {
      readonly code: 'storage-dependency-nested-shortage-unresolved';
      readonly nestedStorageBuildingKey: StorageBuildingKey;
      readonly nestedBlocker: StorageDependencyBlocker;
    }
  | {
      readonly code:
        | 'storage-dependency-cycle-detected'
        | 'storage-dependency-recursion-limit-exceeded'
        | 'storage-dependency-progress-limit-exceeded';
      readonly requiredCapacity: number;
    }
);

/** One side of a cost against the storage of a village. */
type StorageShortage = {
  readonly requiredCapacity: number;
  readonly availableCapacity: number | null;
  /**
   * Kept apart from a plain shortage because levels cannot be planned towards a goal while the
   * starting capacity is not known.
   */
  readonly unknown: boolean;
  readonly sufficient: boolean;
};

type StorageDependencySide = {
  readonly resolved: boolean;
  readonly resultingCapacity: number | null;
  /** In build order; after a failure, what was found until then. */
  readonly sequence: readonly StorageDependencyStep[];
  readonly totals: BuildTotals;
  readonly blocker: StorageDependencyBlocker | null;
  readonly requiredCapacity: number;
  /**
   * The capacity before any of the proposed steps; resultingCapacity is the one after them.
   */
  readonly availableCapacity: number | null;
};

export type StorageBlockerResolution = StorageDependencySide & {
  readonly storageBuildingKey: StorageBuildingKey;
  readonly sourceTrace: unknown;
};

export type StorageDependencyResolution = {
  readonly ok: boolean;
  readonly warehouse: StorageDependencySide | null;
  readonly granary: StorageDependencySide | null;
  readonly combined: {
    readonly resolved: boolean;
    readonly sequence: readonly StorageDependencyStep[];
    readonly totals: BuildTotals;
  } | null;
  readonly sourceTrace: unknown;
};

type CostInVillage = {
  readonly cost: BuildingCosts;
  readonly projectedState: ProjectedVillageState | null;
  readonly catalog?: readonly BuildingCatalogEntry[] | null;
};

/** How a side came out, with the village its steps lead to. */
type Outcome = {
  readonly sequence: readonly StorageDependencyStep[];
  readonly resultingCapacity: number | null;
  readonly blocker: StorageDependencyBlocker | null;
  readonly state: ProjectedVillageState;
};

const CODE = STORAGE_DEPENDENCY_BLOCKER_CODE;

/**
 * Typed over all shortage codes, so a new code without an entry here does not compile.
 */
const STORAGE_KEY_BY_INSUFFICIENT_CODE: Readonly<Record<StorageShortageBlocker['code'], StorageBuildingKey>> = {
  'warehouse-capacity-insufficient': STORAGE_BUILDING_KEY.WAREHOUSE,
  'granary-capacity-insufficient': STORAGE_BUILDING_KEY.GRANARY,
};

/** Which sides of a cost the village's storage cannot hold; null for a side the cost does not need. */
function analyzeStorageCapacityShortage({
  cost,
  projectedState,
  catalog,
}: CostInVillage): Record<StorageBuildingKey, StorageShortage | null> {
  if (!isUsableState(projectedState)) return { warehouse: null, granary: null };
  const analyse = (key: StorageBuildingKey): StorageShortage | null => {
    const requiredCapacity = STORAGE_SIDES[key].required(cost);
    // Written as a negated comparison so that NaN, like zero or less, counts as no need.
    if (!(requiredCapacity > 0)) return null;
    const { capacity, unknown } = getAggregateStorageCapacity(projectedState, key, catalogLookup(catalog)(key));
    // A null capacity is never sufficient, whatever the requirement.
    const sufficient = capacity !== null && capacity >= requiredCapacity;
    return { requiredCapacity, availableCapacity: capacity, unknown, sufficient };
  };
  return { warehouse: analyse('warehouse'), granary: analyse('granary') };
}

/** The storage levels that make a cost fit, both sides in one build order. Nothing in the bot asks for both yet. */
export function resolveStorageDependency({
  sourceTrace = null,
  cost,
  projectedState,
  ...options
}: CostInVillage & PlanningScope & { readonly sourceTrace?: unknown }): StorageDependencyResolution {
  const scope = scopeOf(options);
  const needs = analyzeStorageCapacityShortage({ cost, projectedState, catalog: scope.catalog });
  const { warehouse: warehouseNeed, granary: granaryNeed } = needs;
  if (!isUsableState(projectedState) || (!warehouseNeed && !granaryNeed)) {
    return { ok: true, warehouse: null, granary: null, combined: null, sourceTrace };
  }
  // A side without a need stays null through all the following steps and counts as resolved in the
  // end.
  const warehouseOutcome = warehouseNeed && resolveSideRaw('warehouse', warehouseNeed, projectedState, scope);
  // The granary goes on from there, so that no storage is proposed twice and no empty slot is counted twice.
  const granaryStart = warehouseOutcome?.state ?? projectedState;
  // The need was measured on the original village, but the search measures capacity anew. If the
  // warehouse steps already brought enough granary levels, this adds none. After a failed
  // warehouse side it still runs, from the village reached until then.
  const granaryOutcome = granaryNeed && resolveSideRaw('granary', granaryNeed, granaryStart, scope);
  const warehouse = warehouseOutcome && finalizeSide(warehouseOutcome, warehouseNeed);
  const granary = granaryOutcome && finalizeSide(granaryOutcome, granaryNeed);

  const resolved = (warehouse?.resolved ?? true) && (granary?.resolved ?? true);
  // The warehouse steps must stay in front, because the granary steps were planned on the village
  // they lead to.
  const sequence = [...(warehouse?.sequence ?? []), ...(granary?.sequence ?? [])];
  const combined = { resolved, sequence, totals: totalsOf(sequence) };
  return { ok: resolved, warehouse, granary, combined, sourceTrace };
}

/** The storage levels that would lift one blocker of the planner; null for a blocker that storage cannot lift. */
export function resolveStorageDependencyForBlocker(
  blocker: PlanFinding | null | undefined,
  projectedState: ProjectedVillageState | null,
  options: PlanningScope,
  sourceTrace: unknown = null,
): StorageBlockerResolution | null {
  // The check for a shortage also narrows the type, so the lookup by code below always finds a
  // side.
  if (!blocker || !isStorageShortage(blocker) || !isUsableState(projectedState)) return null;
  const storageBuildingKey = STORAGE_KEY_BY_INSUFFICIENT_CODE[blocker.code];
  const side = finalizeSide(liftShortage(blocker, projectedState, options), blocker);
  return { storageBuildingKey, ...side, sourceTrace };
}

/** The same with the village that the levels lead to, for whoever plans on from there. */
export function liftShortage(
  { code, requiredCapacity }: StorageShortageBlocker,
  state: ProjectedVillageState,
  options: PlanningScope,
): Outcome {
  // Starts with an empty set of open problems, so each shortage handed in from outside is a search
  // of its own.
  return resolveSingleStorageSide(STORAGE_KEY_BY_INSUFFICIENT_CODE[code], requiredCapacity, state, scopeOf(options));
}

/** How many storage levels the village could still take at most. */
export function computeStorageLevelHeadroom(
  projectedState: ProjectedVillageState | null,
  catalog?: readonly BuildingCatalogEntry[] | null,
): number {
  // Without a usable village no level can be counted on, so the answer is 0.
  if (!isUsableState(projectedState)) return 0;
  const findEntry = catalogLookup(catalog);
  // The two counts are taken independently and added, each from the village as it stands.
  return (
    computeMaxCandidateSteps(projectedState, findEntry(STORAGE_BUILDING_KEY.WAREHOUSE)) +
    computeMaxCandidateSteps(projectedState, findEntry(STORAGE_BUILDING_KEY.GRANARY))
  );
}

function resolveSideRaw(
  key: StorageBuildingKey,
  { requiredCapacity, availableCapacity, unknown, sufficient }: StorageShortage,
  state: ProjectedVillageState,
  scope: PlanningScope,
): Outcome {
  // Nothing is built, so the capacity afterwards is the available one, and the state passes
  // through unchanged.
  if (sufficient) return { sequence: [], resultingCapacity: availableCapacity, blocker: null, state };
  if (unknown) {
    const blocker = { code: CODE.STORAGE_DEPENDENCY_CAPACITY_UNKNOWN, storageBuildingKey: key };
    return { sequence: [], resultingCapacity: null, blocker, state };
  }
  return resolveSingleStorageSide(key, requiredCapacity, state, scope);
}

/** Raises one storage side level by level until it holds the requirement; `visited` holds the problems further up. */
function resolveSingleStorageSide(
  storageBuildingKey: StorageBuildingKey,
  requiredCapacity: number,
  startingState: ProjectedVillageState,
  scope: PlanningScope,
  visited: ReadonlySet<string> = new Set(),
): Outcome {
  const entry = catalogLookup(scope.catalog)(storageBuildingKey);
  const capacityIn = (village: ProjectedVillageState) =>
    getAggregateStorageCapacity(village, storageBuildingKey, entry).capacity;
  // Requirement and present capacity both belong to the signature. A warehouse asked for 1300 at
  // the same capacity as further up is a circle; after any gain in capacity it counts as a new
  // problem.
  const signature = `${storageBuildingKey}:${requiredCapacity}:${capacityIn(startingState)}`;
  // Copied for each call, so that a nested search which has ended leaves no trace for the next
  // one.
  const visitedBelow = new Set(visited).add(signature);
  const sequence: StorageDependencyStep[] = [];
  let state = startingState;
  // Steps and state are read at the time of failure, so the levels found until then are kept,
  // while the resulting capacity is null.
  const fail = (blocker: StorageDependencyBlocker): Outcome => ({ sequence, resultingCapacity: null, blocker, state });

  // A pass that only resolves a nested shortage also uses up an attempt, although this side may
  // not have grown. The budget comes from the starting village.
  for (let attemptsLeft = computeMaxCandidateSteps(startingState, entry); ; attemptsLeft -= 1) {
    const capacity = capacityIn(state);
    if (capacity === null) return fail({ code: CODE.STORAGE_DEPENDENCY_CAPACITY_UNKNOWN, storageBuildingKey });
    // Comes before the limits, so a requirement that is already met never fails as a cycle or for
    // lack of attempts. For a need met at the start the sequence is empty.
    if (capacity >= requiredCapacity) return { sequence, resultingCapacity: capacity, blocker: null, state };
    const code = findLimit(visited.has(signature), visited.size, attemptsLeft);
    if (code) return fail({ code, storageBuildingKey, requiredCapacity });

    const next = takeNextLevel(storageBuildingKey, entry, state, scope, visitedBelow);
    sequence.push(...next.sequence);
    // Must be taken over even if the step failed, so that state and sequence keep describing the
    // same progress.
    state = next.state;
    if (next.blocker) return fail(next.blocker);
  }
}

/**
 * The number of open signatures is the recursion depth, as a repeated one is reported as a cycle
 * and goes no deeper.
 */
function findLimit(isCycle: boolean, depth: number, attemptsLeft: number) {
  if (isCycle) return CODE.STORAGE_DEPENDENCY_CYCLE_DETECTED;
  if (depth >= RECURSION_DEPTH_BACKSTOP) return CODE.STORAGE_DEPENDENCY_RECURSION_LIMIT_EXCEEDED;
  return attemptsLeft === 0 ? CODE.STORAGE_DEPENDENCY_PROGRESS_LIMIT_EXCEEDED : null;
}

/** The next level of the building, or else the storage that this very level needs first. */
function takeNextLevel(
  storageBuildingKey: StorageBuildingKey,
  entry: BuildingCatalogEntry | null,
  state: ProjectedVillageState,
  scope: PlanningScope,
  visited: ReadonlySet<string>,
): Pick<Outcome, 'sequence' | 'blocker' | 'state'> {
  const { action, currentLevel } = chooseBuildingCandidate(state, storageBuildingKey, entry);
  const { step, state: raised } = planSingleAction(action, state, scope);
  const [transition] = step.transitions;
  // A transition means that the planner accepted the level; without one, its blockers tell why it
  // did not.
  if (transition) {
    const dependencyStep: StorageDependencyStep = {
      storageBuildingKey,
      action: currentLevel === 0 ? 'construct' : 'upgrade',
      slotId: transition.slotId,
      currentLevel,
      targetLevel: transition.toLevel,
      cost: step.cost,
      buildTimeSeconds: step.buildTimeSeconds,
      resultingCapacity: getAggregateStorageCapacity(raised, storageBuildingKey, entry).capacity,
    };
    return { sequence: [dependencyStep], blocker: null, state: raised };
  }

  const shortage = step.blockers.find(isStorageShortage);
  // More storage would not help here, for example when no slot is free, so the planner's reasons
  // are passed on as they are.
  if (!shortage) {
    const code = CODE.STORAGE_DEPENDENCY_CANDIDATE_BLOCKED;
    const blocker = { code, storageBuildingKey, plannerAction: action, plannerBlockers: step.blockers };
    return { sequence: [], blocker, state };
  }
  // Often the other side: a warehouse level that costs more crop than the granary holds needs
  // granary levels first.
  const nestedStorageBuildingKey = STORAGE_KEY_BY_INSUFFICIENT_CODE[shortage.code];
  const { requiredCapacity } = shortage;
  const nested = resolveSingleStorageSide(nestedStorageBuildingKey, requiredCapacity, state, scope, visited);
  // This level is not built yet. The caller plans it again on the village with the added storage
  // and then either gets it or meets the next shortage.
  if (!nested.blocker) return nested;
  const code = CODE.STORAGE_DEPENDENCY_NESTED_SHORTAGE_UNRESOLVED;
  // The nested steps and state are kept, and only the blocker gets a wrapper that names both
  // sides.
  return { ...nested, blocker: { code, storageBuildingKey, nestedStorageBuildingKey, nestedBlocker: nested.blocker } };
}

/**
 * Turns a search result into the public form: the village is dropped, and the requirement and the
 * capacity before the steps are added. After a failure the totals cover just the steps found until
 * then.
 */
function finalizeSide(
  { sequence, resultingCapacity, blocker }: Outcome,
  { requiredCapacity, availableCapacity }: Pick<StorageShortage, 'requiredCapacity' | 'availableCapacity'>,
): StorageDependencySide {
  return {
    resolved: blocker === null,
    resultingCapacity,
    sequence,
    totals: totalsOf(sequence),
    blocker,
    requiredCapacity,
    availableCapacity,
  };
}
