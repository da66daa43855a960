/*
 * Runs a list of build actions against a projected village and reports what each would do, what it
 * would cost and what blocks it. The state that dispatchPlanAction returns for one action is the
 * input of the next, so the order of the list matters. The first blocked action ends the
 * evaluation, though the later ones still get a step. Totals, warnings, blockers and storage
 * figures are then derived from the finished steps. planSingleAction uses the same dispatch for
 * one action and leaves those summaries out.
 */
import type { BuildAction } from '../../../game/catalog/buildAction.ts';
import type { CatalogLookup } from '../../../game/catalog/catalogLookup.ts';
import { jsonCopy } from '../../../utils/jsonCopy.ts';
import { isUsableState, type ProjectedVillageState } from '../village/projectedVillageState.ts';
import { getAggregateStorageCapacity } from '../village/storageCapacity.ts';
import { type ActionPlanResult, dispatchPlanAction } from './actionPlanning.ts';
import {
  BUILD_PLAN_CODE,
  BUILD_PLAN_STEP_STATUS,
  type BuildPlan,
  type BuildPlanStep,
  type BuildPlanStepStatus,
  type PlanBlocker,
  type StorageSideAnalysis,
} from './buildPlan.ts';
import { sumWork, totalsOf } from './buildTotals.ts';
import { createPlanningContext, type PlanningOptions } from './planningContext.ts';
import { STORAGE_SIDES, type StorageSide } from './storagePreflight.ts';

export type BuildPlanInput = PlanningOptions & {
  readonly projectedState?: ProjectedVillageState | null;
  readonly actions?: readonly BuildAction[] | null;
};

const STATUS = BUILD_PLAN_STEP_STATUS;
/**
 * A plan is ok only when each step has one of these statuses, so a BLOCKED or NOT_EVALUATED step
 * makes it fail. A plan without steps passes, since every() holds for an empty list.
 */
const OK_STATUSES: readonly BuildPlanStepStatus[] = [STATUS.PLANNED, STATUS.NO_OP, STATUS.UNREACHABLE_CAPACITY];

/**
 * Shared by all actions after a blocked one. The null state leaves the village as it was, and the
 * empty transitions add nothing to the totals.
 */
const NOT_EVALUATED: ActionPlanResult = {
  status: STATUS.NOT_EVALUATED,
  transitions: [],
  blockers: [],
  warnings: [{ code: BUILD_PLAN_CODE.NOT_EVALUATED }],
  state: null,
};

/** What would happen if these actions were carried out in this order. The bot itself asks `planSingleAction`. */
export function createBuildPlan(input: BuildPlanInput): BuildPlan {
  const { projectedState, actions } = input;
  if (!isUsableState(projectedState)) return emptyPlan({ code: BUILD_PLAN_CODE.PROJECTED_STATE_INVALID });
  // Only a missing list is refused here; an empty one goes on and gives a plan with no steps.
  if (!actions) return emptyPlan({ code: BUILD_PLAN_CODE.INVALID_ACTION, field: 'actions' });

  const context = createPlanningContext(input);
  const steps: BuildPlanStep[] = [];
  let state = projectedState;
  let isStopped = false;
  for (const [index, action] of actions.entries()) {
    const result: ActionPlanResult = isStopped ? NOT_EVALUATED : dispatchPlanAction(action, state, context);
    steps.push(buildStep(index, action, result));
    // Set after the step is recorded, so the blocked action keeps its own result. If the second of
    // three actions is blocked, the third is the only one marked NOT_EVALUATED.
    isStopped ||= result.status === STATUS.BLOCKED;
    state = result.state ?? state;
  }
  return finalizePlan(steps, projectedState, state, context.findEntry);
}

/** One action planned by itself, and the village after it: what everything that plans step by step asks for. */
export function planSingleAction(
  action: BuildAction,
  state: ProjectedVillageState,
  options: PlanningOptions,
): { step: BuildPlanStep; state: ProjectedVillageState } {
  // The context is made anew on each call, so a caller going step by step has to pass its options
  // each time and feed the returned state back in.
  const result = dispatchPlanAction(action, state, createPlanningContext(options));
  return { step: buildStep(0, action, result), state: result.state ?? state };
}

function buildStep(index: number, action: BuildAction, result: ActionPlanResult): BuildPlanStep {
  const { status, transitions, blockers, warnings } = result;
  // sumWork puts cost and buildTimeSeconds on the step, which makes the step itself priced work
  // that totalsOf can add up.
  return { index, sourceAction: jsonCopy(action), status, transitions, ...sumWork(transitions), blockers, warnings };
}

function finalizePlan(
  steps: readonly BuildPlanStep[],
  startState: ProjectedVillageState,
  finalState: ProjectedVillageState,
  findEntry: CatalogLookup,
): BuildPlan {
  return {
    ok: steps.every(({ status }) => OK_STATUSES.includes(status)),
    steps,
    totals: totalsOf(steps),
    warnings: steps.flatMap((step) => step.warnings),
    blockers: steps.flatMap((step) => step.blockers),
    finalProjectedState: finalState,
    storageAnalysis: {
      warehouse: computeStorageAnalysis(STORAGE_SIDES.warehouse, steps, startState, finalState, findEntry),
      granary: computeStorageAnalysis(STORAGE_SIDES.granary, steps, startState, finalState, findEntry),
    },
  };
}

function computeStorageAnalysis(
  { key, insufficientCode, unknownCode, required }: StorageSide,
  steps: readonly BuildPlanStep[],
  startState: ProjectedVillageState,
  finalState: ProjectedVillageState,
  findEntry: CatalogLookup,
): StorageSideAnalysis {
  const entry = findEntry(key);
  // An unknown capacity counts as a shortage too. The verdict comes from the blockers of the
  // steps, not from comparing the capacities below.
  const isShort = ({ code }: PlanBlocker) => code === insufficientCode || code === unknownCode;
  // The maximum is taken over single transitions because each level is paid for by itself:
  // requirements of 300, 500 and 400 give 500, not 1200. The leading 0 covers a plan without
  // transitions, where Math.max would otherwise return -Infinity.
  return {
    maximumRequiredCapacity: Math.max(
      0,
      ...steps.flatMap((step) => step.transitions).map(({ cost }) => required(cost)),
    ),
    startingAvailableCapacity: getAggregateStorageCapacity(startState, key, entry).capacity,
    finalAuthoritativeAvailableCapacity: getAggregateStorageCapacity(finalState, key, entry).capacity,
    sufficientForAllPlannedTransitions: !steps.some((step) => step.blockers.some(isShort)),
  };
}

/**
 * Has the full shape of a plan, so readers need no special case. Capacities are null because no
 * village was measured.
 */
function emptyPlan(blocker: PlanBlocker): BuildPlan {
  const side: StorageSideAnalysis = {
    maximumRequiredCapacity: 0,
    startingAvailableCapacity: null,
    finalAuthoritativeAvailableCapacity: null,
    sufficientForAllPlannedTransitions: true,
  };
  return {
    ok: false,
    steps: [],
    totals: totalsOf([]),
    warnings: [],
    blockers: [blocker],
    finalProjectedState: null,
    storageAnalysis: { warehouse: side, granary: side },
  };
}
