/*
 * Works out which building and storage levels must come before a refused construction and returns
 * them as a proposal in build order. The action is first planned on the given village, and only a
 * blocked step with missing prerequisites goes further. Each missing building is raised one level
 * at a time through the planner, and whatever such a level lacks is resolved before it, by
 * recursion or by a storage top-up. The projected village is handed on from step to step, so the
 * rows hold only in the order given. Finally the action itself is planned again on the village
 * reached.
 */
import {
  BLOCKER_CODE,
  isMissingPrerequisite,
  type PrerequisiteBlocker as MissingPrerequisiteBlocker,
} from '../../../game/catalog/availabilityBlocker.ts';
import {
  BUILD_ACTION_TYPE,
  type BuildAction,
  type BuildActionValidationError,
  validateBuildAction,
} from '../../../game/catalog/buildAction.ts';
import { catalogLookup } from '../../../game/catalog/catalogLookup.ts';
import {
  getProjectedBuildingLevel,
  isUsableState,
  type ProjectedVillageState,
} from '../village/projectedVillageState.ts';
import {
  BUILD_PLAN_STEP_STATUS,
  type BuildPlanStep,
  type BuildPlanStepStatus,
  isStorageShortage,
  type PlanBlocker,
} from './buildPlan.ts';
import { planSingleAction } from './buildPlanner.ts';
import { type BuildTotals, totalsOf } from './buildTotals.ts';
import { chooseBuildingCandidate, computeMaxCandidateSteps, RECURSION_DEPTH_BACKSTOP } from './dependencyCandidates.ts';
import { type DependencyRow, type StorageRow, topUpStorage } from './dependencyRows.ts';
import type { RequiredFor } from './planFinding.ts';
import { type PlanningOptions, type PlanningScope, scopeOf } from './planningContext.ts';
import type { StorageDependencyBlocker } from './storageDependencies.ts';

const BUILD_PREREQUISITE_BLOCKER_CODE = {
  ACTION_INVALID: 'prerequisite-dependency-action-invalid',
  PROJECTED_STATE_INVALID: 'prerequisite-dependency-projected-state-invalid',
  CATALOG_ROW_MISSING: 'prerequisite-dependency-catalog-row-missing',
  OBSERVATION_UNKNOWN: 'prerequisite-dependency-observation-unknown',
  CANDIDATE_BLOCKED: 'prerequisite-dependency-candidate-blocked',
  STORAGE_UNRESOLVED: 'prerequisite-dependency-storage-unresolved',
  NESTED_UNRESOLVED: 'prerequisite-dependency-nested-unresolved',
  CYCLE_DETECTED: 'prerequisite-dependency-cycle-detected',
  RECURSION_LIMIT_EXCEEDED: 'prerequisite-dependency-recursion-limit-exceeded',
  PROGRESS_LIMIT_EXCEEDED: 'prerequisite-dependency-progress-limit-exceeded',
} as const;

export const BUILD_PREREQUISITE_READINESS_REASON = {
  ALREADY_BUILDABLE: 'already-buildable',
  EXPANSION_RESOLVED: 'expansion-resolved',
  NON_PREREQUISITE_BLOCKER: 'non-prerequisite-blocker',
  OBSERVATION_UNKNOWN: 'observation-unknown',
  PREREQUISITE_UNRESOLVED: 'prerequisite-unresolved',
  ORIGINAL_STEP_STILL_BLOCKED: 'original-step-still-blocked',
  INVALID_INPUT: 'invalid-input',
} as const;

type BuildPrerequisiteReadinessReason =
  (typeof BUILD_PREREQUISITE_READINESS_REASON)[keyof typeof BUILD_PREREQUISITE_READINESS_REASON];

type BuildingLevel = { readonly buildingKey: string; readonly requiredLevel: number };

/**
 * Failures form a chain: each nested-unresolved blocker names the building that could not go on
 * and carries the blocker from one step deeper, down to the one that really stopped the work.
 */
type PrerequisiteBlocker =
  | {
      readonly code: 'prerequisite-dependency-action-invalid';
      readonly errors: readonly BuildActionValidationError[];
    }
  | { readonly code: 'prerequisite-dependency-projected-state-invalid' }
  | {
      readonly code: 'prerequisite-dependency-catalog-row-missing' | 'prerequisite-dependency-observation-unknown';
      readonly buildingKey: string;
    }
  | (BuildingLevel &
      (
        | {
            readonly code: 'prerequisite-dependency-candidate-blocked';
            readonly plannerAction: BuildAction;
            readonly plannerBlockers: readonly PlanBlocker[];
          }
        | {
            readonly code: 'prerequisite-dependency-storage-unresolved';
            readonly nestedBlocker: StorageDependencyBlocker;
          }
        | {
            readonly code: 'prerequisite-dependency-nested-unresolved';
            readonly nestedBlocker: PrerequisiteBlocker;
            /**
             * Set when a level of this building failed on another building; left out where
             * expandPrerequisites wraps the failure of a direct prerequisite.
             */
            readonly nestedBuildingKey?: string;
            readonly nestedRequiredLevel?: number;
          }
        | {
            readonly code:
              | 'prerequisite-dependency-cycle-detected'
              | 'prerequisite-dependency-recursion-limit-exceeded'
              | 'prerequisite-dependency-progress-limit-exceeded';
          }
      ));

/**
 * Edges run from the building that needs something to the building it needs. Storage levels never
 * appear here, only in the proposed sequence.
 */
type PrerequisiteGraph = {
  readonly nodes: readonly BuildingLevel[];
  readonly edges: readonly { readonly from: string; readonly to: string; readonly requiredLevel: number }[];
};

export type PrerequisiteExpansion = {
  readonly ok: boolean;
  readonly originalAction: BuildAction;
  readonly sourceTrace: unknown;
  /** The action planned on the village as it was given; null for invalid input. */
  readonly baseline: {
    readonly status: BuildPlanStepStatus;
    readonly blockers: readonly PlanBlocker[];
    readonly plannerResult: BuildPlanStep;
  } | null;
  readonly missingPrerequisites: readonly Omit<MissingPrerequisiteBlocker, 'type'>[];
  readonly dependencyGraph: PrerequisiteGraph;
  /** In build order; after a failure, what was found until then. */
  readonly proposedPrerequisiteSequence: readonly DependencyRow[];
  /**
   * Null unless the action can be planned, either at once or after the proposed rows.
   */
  readonly proposedOriginalStep: BuildPlanStep | null;
  /**
   * Differs from blockers only when a prerequisite could not be resolved: then the action's own
   * other blockers are listed here as well.
   */
  readonly remainingBlockers: readonly (PrerequisiteBlocker | PlanBlocker)[];
  /**
   * Null for invalid input and when no missing prerequisite was found behind the refusal; after a
   * failed expansion it is the village reached by the rows found so far.
   */
  readonly resultingProjectedState: ProjectedVillageState | null;
  readonly totals: {
    readonly prerequisiteTotals: BuildTotals;
    readonly originalTotals: BuildTotals;
    readonly combinedTotals: BuildTotals;
  };
  readonly readiness: { readonly isExpansionReady: boolean; readonly reason: BuildPrerequisiteReadinessReason };
  readonly blockers: readonly (PrerequisiteBlocker | PlanBlocker)[];
};

/** Rows found so far, the village they lead to, and what stopped them. */
type Outcome = {
  readonly rows: readonly DependencyRow[];
  readonly state: ProjectedVillageState;
  readonly blocker: PrerequisiteBlocker | null;
};

const CODE = BUILD_PREREQUISITE_BLOCKER_CODE;
const REASON = BUILD_PREREQUISITE_READINESS_REASON;
/**
 * Upper bound on storage top-ups for the action itself. The action is planned once more after the
 * last of them, so there are at most five planning calls.
 */
const FINAL_STORAGE_RESOLUTION_ATTEMPTS = 4;

/** What has to be built first so that a refused construction becomes possible; it only proposes. */
export function resolveBuildPrerequisites({
  action,
  projectedState,
  sourceTrace = null,
  truncateUnreachableCapacity = false,
  ...others
}: PlanningScope & {
  readonly action: BuildAction;
  readonly projectedState: ProjectedVillageState | null;
  /** Leaves out levels of the action itself that no storage could ever pay for, instead of building more storages. */
  readonly truncateUnreachableCapacity?: boolean;
  readonly sourceTrace?: unknown;
}): PrerequisiteExpansion {
  const subject = { originalAction: action, sourceTrace };
  const { valid, errors } = validateBuildAction(action);
  // Both input checks come before the planner is called, and their results carry neither a
  // baseline nor a state.
  if (!valid) return failClosedExpansion(subject, { code: CODE.ACTION_INVALID, errors });
  if (!isUsableState(projectedState)) return failClosedExpansion(subject, { code: CODE.PROJECTED_STATE_INVALID });

  const scope = scopeOf(others);
  // Truncation is meant for the action alone. The prerequisites get the plain scope, because a
  // level left out there would leave the requirement unmet.
  const options = { ...scope, truncateUnreachableCapacity };
  const { step, state } = planSingleAction(action, projectedState, options);
  const { status, blockers } = step;
  const planned = { ...subject, baseline: { status, blockers, plannerResult: step } };
  // Any status other than blocked ends here with the first plan, without prerequisite rows.
  if (status !== BUILD_PLAN_STEP_STATUS.BLOCKED) {
    return expansion({ ...planned, reason: REASON.ALREADY_BUILDABLE, originalStep: step, state });
  }
  const missing = blockers.filter(isMissingPrerequisite);
  if (missing.length === 0) {
    // Nothing is known to be missing, so there is nothing to expand. An unobserved prerequisite
    // outranks the other blockers as the reason, even if it is only one among several.
    const reason = blockers.some(isUnknownPrerequisite) ? REASON.OBSERVATION_UNKNOWN : REASON.NON_PREREQUISITE_BLOCKER;
    return expansion({ ...planned, reason, blockers, state: null });
  }

  const { graph, ...prerequisites } = expandPrerequisites(action, missing, projectedState, scope);
  const expanded = { ...planned, missing, graph };
  if (prerequisites.blocker) {
    // The missing prerequisites are dropped because the nested blocker now speaks for them.
    // Unknown ones are dropped too, which leaves only obstacles of another kind, such as a storage
    // shortage.
    const others = blockers.filter((blocker) => !isMissingPrerequisite(blocker) && !isUnknownPrerequisite(blocker));
    return expansion({
      ...expanded,
      reason: REASON.PREREQUISITE_UNRESOLVED,
      rows: prerequisites.rows,
      blockers: [prerequisites.blocker],
      remainingBlockers: [prerequisites.blocker, ...others],
      state: prerequisites.state,
    });
  }
  // Must start from the village the prerequisites lead to; on the original one the action would be
  // refused for the same missing buildings again.
  const final = resolveOriginalActionAgainstState(action, prerequisites.state, options);
  const isBlocked = final.step.status === BUILD_PLAN_STEP_STATUS.BLOCKED;
  return expansion({
    ...expanded,
    reason: isBlocked ? REASON.ORIGINAL_STEP_STILL_BLOCKED : REASON.EXPANSION_RESOLVED,
    rows: [...prerequisites.rows, ...final.rows],
    originalStep: isBlocked ? null : final.step,
    blockers: final.step.blockers,
    state: final.state,
  });
}

/** Works off the missing prerequisites in the catalog's order; the first that cannot be had ends it. */
function expandPrerequisites(
  action: BuildAction,
  missing: readonly MissingPrerequisiteBlocker[],
  startingState: ProjectedVillageState,
  scope: PlanningScope,
): Outcome & { graph: PrerequisiteGraph } {
  // An action without a building key is named by its group, so the graph has a root in both cases.
  const subjectKey = 'buildingKey' in action ? action.buildingKey : action.group;
  const nodes = new Map<string, BuildingLevel>();
  const edges: PrerequisiteGraph['edges'][number][] = [];
  const rows: DependencyRow[] = [];
  let state = startingState;
  let blocker: PrerequisiteBlocker | null = null;

  for (const { buildingKey, requiredLevel } of missing) {
    const need = { buildingKey, requiredLevel };
    // Keyed by building and level, so a requirement listed twice becomes one node.
    nodes.set(`${buildingKey}:${requiredLevel}`, need);
    edges.push({ from: subjectKey, to: buildingKey, requiredLevel });
    // The level is null because the need comes from the action itself, not from a level of another
    // building.
    const requiredFor = { buildingKey: subjectKey, requiredLevel: null };
    const outcome = resolveSingleBuildingPrerequisite(need, requiredFor, state, scope);
    for (const row of outcome.rows) {
      // Rows raised directly for the subject are skipped because their edge was added above. For
      // example, if the subject needs A and A needs B at level 3 while B stands at 1, the rows for
      // B add the edges A to B with levels 2 and 3.
      if (row.kind === 'storage' || row.requiredFor.buildingKey === subjectKey) continue;
      edges.push({ from: row.requiredFor.buildingKey, to: row.buildingKey, requiredLevel: row.toLevel });
    }
    rows.push(...outcome.rows);
    // The next prerequisite starts where this one ended, so a building already raised on the way
    // is not proposed again.
    state = outcome.state;
    if (outcome.blocker) {
      // Rows and state are taken over before the loop breaks, so a failure still shows how far the
      // plan came.
      blocker = { code: CODE.NESTED_UNRESOLVED, ...need, nestedBlocker: outcome.blocker };
      break;
    }
  }
  return { rows, state, blocker, graph: { nodes: [...nodes.values()], edges } };
}

/** Raises one building level by level to the required one; `visited` holds the problems further up. */
function resolveSingleBuildingPrerequisite(
  need: BuildingLevel,
  requiredFor: RequiredFor,
  startingState: ProjectedVillageState,
  scope: PlanningScope,
  visited: ReadonlySet<string> = new Set(),
): Outcome {
  const { buildingKey, requiredLevel } = need;
  const entry = catalogLookup(scope.catalog)(buildingKey);
  // The level at the start is part of the signature: the same need met again after some progress
  // is a new problem, while the same need at the same level is a circle.
  const signature = `${buildingKey}:${requiredLevel}:${getProjectedBuildingLevel(startingState, buildingKey)}`;
  // A copy, so that sibling branches do not see each other's signatures. The own signature is
  // added only for calls further down; adding it to visited itself would make the first check
  // below report a cycle.
  const visitedBelow = new Set(visited).add(signature);
  const rows: DependencyRow[] = [];
  let state = startingState;
  // Reads rows and state at the moment of the call, so every exit returns the progress made until
  // then.
  const finish = (blocker: PrerequisiteBlocker | null): Outcome => ({ rows, state, blocker });
  if (!entry) return finish({ code: CODE.CATALOG_ROW_MISSING, buildingKey });

  // Each pass either raises this building once or resolves one thing its next level lacks. From
  // level 1 to 3 with one other building needed for level 2, the passes are: the other building,
  // level 2, level 3, and a fourth that finds the goal reached. The budget is taken once from the
  // starting village and does not grow with progress.
  for (let attemptsLeft = computeMaxCandidateSteps(startingState, entry); ; attemptsLeft -= 1) {
    const level = getProjectedBuildingLevel(state, buildingKey);
    if (level === null) return finish({ code: CODE.OBSERVATION_UNKNOWN, buildingKey });
    // Checked before the limits, so a need that is already met succeeds even at the last attempt
    // or deep in the recursion.
    if (level >= requiredLevel) return finish(null);
    const code = findLimit(visited.has(signature), visited.size, attemptsLeft);
    if (code) return finish({ code, ...need });

    const { action } = chooseBuildingCandidate(state, buildingKey, entry);
    const next = takeNextLevel(need, requiredFor, action, state, scope, visitedBelow);
    rows.push(...next.rows);
    // Taken over before the blocker is looked at, because a failed step may still have brought
    // rows from further down.
    state = next.state;
    if (next.blocker) return finish(next.blocker);
  }
}

/**
 * The size of visited serves as the depth, since each call adds one signature and a repeated one
 * stops as a cycle before it goes deeper.
 */
function findLimit(isCycle: boolean, depth: number, attemptsLeft: number) {
  if (isCycle) return CODE.CYCLE_DETECTED;
  if (depth >= RECURSION_DEPTH_BACKSTOP) return CODE.RECURSION_LIMIT_EXCEEDED;
  return attemptsLeft === 0 ? CODE.PROGRESS_LIMIT_EXCEEDED : null;
}

/** The next level of the building, or else whatever this very level needs first: a building, then storage. */
function takeNextLevel(
  need: BuildingLevel,
  requiredFor: RequiredFor,
  action: BuildAction,
  state: ProjectedVillageState,
  scope: PlanningScope,
  visited: ReadonlySet<string>,
): Outcome {
  // The raised village is used only if the step has a transition; every other path goes on from
  // the village as it was.
  const { step, state: raised } = planSingleAction(action, state, scope);
  const [transition] = step.transitions;
  if (transition) {
    const row: DependencyRow = {
      kind: action.type === BUILD_ACTION_TYPE.CONSTRUCT_BUILDING ? 'prerequisite-construct' : 'prerequisite-upgrade',
      ...transition,
      resultingLevel: getProjectedBuildingLevel(raised, transition.buildingKey),
      requiredFor,
    };
    return { rows: [row], state: raised, blocker: null };
  }

  // Buildings come before storage. A single missing one is enough here, because the caller plans
  // this level again afterwards and then meets the next obstacle.
  const missing = step.blockers.find(isMissingPrerequisite);
  if (missing) {
    const { buildingKey, requiredLevel } = missing;
    const nested = resolveSingleBuildingPrerequisite({ buildingKey, requiredLevel }, need, state, scope, visited);
    // Success here does not mean that the level itself was built. The caller's loop sees the
    // unchanged level and tries it again on the new village, which uses up one attempt.
    if (!nested.blocker) return nested;
    const blocker: PrerequisiteBlocker = {
      code: CODE.NESTED_UNRESOLVED,
      ...need,
      nestedBuildingKey: buildingKey,
      nestedRequiredLevel: requiredLevel,
      nestedBlocker: nested.blocker,
    };
    // Keeps the rows and state found below and replaces only the blocker, so each step up wraps it
    // once more.
    return { ...nested, blocker };
  }
  const shortage = step.blockers.find(isStorageShortage);
  if (shortage) {
    const topUp = topUpStorage(shortage, state, scope);
    // As with a nested building, only the obstacle is gone; the level itself is planned again in
    // the next pass.
    if (topUp.rows) return { rows: topUp.rows, state: topUp.state, blocker: null };
    return { rows: [], state, blocker: { code: CODE.STORAGE_UNRESOLVED, ...need, nestedBlocker: topUp.blocker } };
  }
  // Neither a building nor storage would help, so the planner's own blockers are passed on
  // together with the action it refused.
  const blocker = { code: CODE.CANDIDATE_BLOCKED, ...need, plannerAction: action, plannerBlockers: step.blockers };
  return { rows: [], state, blocker };
}

/** Plans the action once its prerequisites stand, with the storage it may need in the end. */
function resolveOriginalActionAgainstState(
  action: BuildAction,
  startingState: ProjectedVillageState,
  options: PlanningOptions,
): { step: BuildPlanStep; rows: readonly StorageRow[]; state: ProjectedVillageState } {
  const rows: StorageRow[] = [];
  let state = startingState;
  // A top-up may reveal another shortage, for instance first the warehouse and then the granary,
  // so the action is planned again after each one.
  for (let topUpsLeft = FINAL_STORAGE_RESOLUTION_ATTEMPTS; ; topUpsLeft -= 1) {
    const planned = planSingleAction(action, state, options);
    const shortage = planned.step.blockers.find(isStorageShortage);
    const topUp = shortage && topUpsLeft > 0 ? topUpStorage(shortage, state, options) : null;
    // Also the exit when a top-up fails or the attempts are used up. The step is then still
    // blocked, and the caller recognises that by its status.
    if (!topUp?.rows) return { step: planned.step, rows, state: planned.state };
    rows.push(...topUp.rows);
    state = topUp.state;
  }
}

function isUnknownPrerequisite({ code }: PlanBlocker): boolean {
  return code === BLOCKER_CODE.PREREQUISITE_OBSERVATION_UNKNOWN;
}

function failClosedExpansion(
  subject: Pick<PrerequisiteExpansion, 'originalAction' | 'sourceTrace'>,
  blocker: PrerequisiteBlocker,
): PrerequisiteExpansion {
  return expansion({ ...subject, baseline: null, reason: REASON.INVALID_INPUT, blockers: [blocker], state: null });
}

function expansion({
  originalAction,
  sourceTrace,
  baseline,
  reason,
  missing = [],
  graph = { nodes: [], edges: [] },
  rows = [],
  originalStep = null,
  blockers = [],
  remainingBlockers = blockers,
  state,
}: Pick<PrerequisiteExpansion, 'originalAction' | 'sourceTrace' | 'baseline'> & {
  reason: BuildPrerequisiteReadinessReason;
  missing?: readonly MissingPrerequisiteBlocker[];
  graph?: PrerequisiteGraph;
  rows?: readonly DependencyRow[];
  originalStep?: BuildPlanStep | null;
  blockers?: PrerequisiteExpansion['blockers'];
  remainingBlockers?: PrerequisiteExpansion['blockers'];
  state: ProjectedVillageState | null;
}): PrerequisiteExpansion {
  // Derived from the reason alone, so ok and the readiness flag cannot contradict each other.
  const ok = reason === REASON.ALREADY_BUILDABLE || reason === REASON.EXPANSION_RESOLVED;
  // Without a planned step the action adds nothing, and the combined totals equal those of the
  // prerequisites.
  const originalWork = originalStep?.transitions ?? [];
  return {
    ok,
    originalAction,
    sourceTrace,
    baseline,
    missingPrerequisites: missing.map(({ buildingKey, requiredLevel, observedLevel, code }) => ({
      buildingKey,
      requiredLevel,
      observedLevel,
      code,
    })),
    dependencyGraph: graph,
    proposedPrerequisiteSequence: rows,
    proposedOriginalStep: originalStep,
    remainingBlockers,
    resultingProjectedState: state,
    totals: {
      prerequisiteTotals: totalsOf(rows),
      originalTotals: totalsOf(originalWork),
      combinedTotals: totalsOf([...rows, ...originalWork]),
    },
    readiness: { isExpansionReady: ok, reason },
    blockers,
  };
}
