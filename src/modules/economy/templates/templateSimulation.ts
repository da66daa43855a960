/*
 * Works out what a template would do to a village without building anything.
 * `simulateBuildTemplate` validates its input and then walks the steps in order, handing the
 * projected state that one step leaves to the next. Building steps become one planner action,
 * resource steps one or several parts, and notes change nothing. Whatever the planner answers is
 * turned into statuses, diagnostics and concrete actions with a trace back to the template step.
 * After the first blocked step, the remaining ones are recorded but not planned.
 */
import {
  BUILD_ACTION_TYPE,
  type BuildAction,
  RESOURCE_GROUP,
  RESOURCE_GROUP_BUILDING_KEY,
} from '../../../game/catalog/buildAction.ts';
import type { BuildActionTrace, ConcreteBuildAction } from '../../../game/catalog/concreteBuildAction.ts';
import { isResourceFieldSlotId } from '../../../game/catalog/slotDomain.ts';
import {
  BUILD_PLAN_CODE,
  BUILD_PLAN_STEP_STATUS,
  type BuildPlanStepStatus,
  type LevelTransition,
} from '../planning/buildPlan.ts';
import { planSingleAction } from '../planning/buildPlanner.ts';
import type { PlanningOptions } from '../planning/planningContext.ts';
import {
  findSlot,
  holds,
  isUsableState,
  type ProjectedSlot,
  type ProjectedVillageState,
} from '../village/projectedVillageState.ts';
import {
  BUILD_TEMPLATE_STEP_TYPE,
  type BuildingStep,
  type BuildTemplate,
  type BuildTemplateStep,
  fixedSlotIds,
  type ResourceGroupStep,
  validateBuildTemplate,
} from './buildTemplate.ts';
import {
  BUILD_TEMPLATE_SIMULATION_STEP_STATUS,
  diagnose,
  type ExpandedTemplatePart,
  type ResourceType,
  type SimulatedStepStatus,
  type SimulatedTemplateStep,
  type SimulationNote,
  type StepOutcome,
  type TemplateSimulationResult,
} from './simulationRecords.ts';

/**
 * One planner action of a resource step, together with what the record of that part shows.
 * `isSatisfied` lets the loop skip the planner.
 */
type ResourcePart = Pick<ExpandedTemplatePart, 'resourceType' | 'buildingKey' | 'slotId'> & {
  readonly action: BuildAction;
  readonly isSatisfied: boolean;
};

const STATUS = BUILD_TEMPLATE_SIMULATION_STEP_STATUS;
/**
 * The record type demands an entry for every planner status, so a newly added one doesn't compile
 * until it is mapped here.
 */
const STATUS_OF_PLAN: Readonly<Record<BuildPlanStepStatus, SimulatedStepStatus>> = {
  [BUILD_PLAN_STEP_STATUS.PLANNED]: STATUS.PLANNED,
  [BUILD_PLAN_STEP_STATUS.NO_OP]: STATUS.ALREADY_SATISFIED,
  [BUILD_PLAN_STEP_STATUS.UNREACHABLE_CAPACITY]: STATUS.UNREACHABLE_CAPACITY,
  [BUILD_PLAN_STEP_STATUS.BLOCKED]: STATUS.BLOCKED,
  [BUILD_PLAN_STEP_STATUS.NOT_EVALUATED]: STATUS.NOT_EVALUATED,
};
/** The first of these that any part has is the status of the whole resource step. */
const STATUS_BY_WEIGHT = [STATUS.BLOCKED, STATUS.PLANNED, STATUS.UNREACHABLE_CAPACITY] as const;
const RESOURCE_TYPES: readonly ResourceType[] = ['wood', 'clay', 'iron', 'crop'];

/** Carries a template out on paper, each step on the village the ones before left; the first blocked step ends it. */
export function simulateBuildTemplate(
  template: BuildTemplate,
  startingProjectedState: ProjectedVillageState | null,
  options: PlanningOptions,
): TemplateSimulationResult {
  const { valid, errors } = validateBuildTemplate(template);
  // The validator runs despite the parameter's type, since a stored or edited template may not
  // match it. Nothing is simulated for a template with errors.
  if (!valid) return refuse(template, { code: 'template-invalid', errors });
  if (!isUsableState(startingProjectedState)) return refuse(template, { code: 'projected-state-invalid' });

  // Collected from all steps before the walk begins, so the planner is told even at the first step
  // which slots later steps name.
  const context = { ...options, keptSlotIds: fixedSlotIds(template.steps) };
  const steps: SimulatedTemplateStep[] = [];
  let state = startingProjectedState;
  let isBlocked = false;
  for (const [templateStepIndex, step] of template.steps.entries()) {
    const trace = { templateStepId: step.id, templateStepIndex, expandedIndex: null, sourceGroup: null };
    // Steps after a block still get a record, so `steps` has one entry for each template step and
    // the indexes agree.
    const outcome: StepOutcome = isBlocked
      ? settled(STATUS.NOT_EVALUATED, state)
      : simulateStep(step, trace, state, context);
    steps.push({ templateStepId: step.id, templateStepIndex, sourceTemplateStep: step, type: step.type, ...outcome });
    isBlocked ||= outcome.status === STATUS.BLOCKED;
    state = outcome.resultingProjectedState;
  }
  return {
    ok: !isBlocked,
    templateId: template.id,
    steps,
    concreteActions: steps.flatMap((step) => step.concreteActions),
    blockers: steps.flatMap((step) => step.blockers),
    warnings: steps.flatMap((step) => step.warnings),
    finalProjectedState: state,
  };
}

function simulateStep(
  step: BuildTemplateStep,
  trace: BuildActionTrace,
  state: ProjectedVillageState,
  context: PlanningOptions,
): StepOutcome {
  switch (step.type) {
    case BUILD_TEMPLATE_STEP_TYPE.BUILDING:
      return simulateBuildingStep(step, trace, state, context);
    case BUILD_TEMPLATE_STEP_TYPE.RESOURCE_GROUP:
      // The group goes into the trace, so an action on a single field still tells which group step
      // it came from.
      return simulateResourceStep(step, { ...trace, sourceGroup: step.group }, state, context);
    case BUILD_TEMPLATE_STEP_TYPE.NOTE:
      return settled(STATUS.NOTE, state);
  }
}

function simulateBuildingStep(
  step: BuildingStep,
  trace: BuildActionTrace,
  state: ProjectedVillageState,
  context: PlanningOptions,
): StepOutcome {
  const { buildingKey, targetLevel } = step;
  const slot = findStepSlot(step, state);
  const resolvedIntent = { buildingKey, slotId: slot?.slotId ?? null, targetLevel };
  // A level that is already reached never gets to the planner: a main building at 5 satisfies a
  // target of 4. An unknown level counts as 0 here and so goes on to the planner.
  if (slot && holds(slot, buildingKey) && (slot.projectedLevel ?? 0) >= targetLevel) {
    return { ...settled(STATUS.ALREADY_SATISFIED, state), resolvedIntent };
  }
  const action = toBuildAction(step, slot);
  const { step: planned, state: resultingProjectedState } = planSingleAction(action, state, context);
  const { transitions } = planned;
  return {
    status: STATUS_OF_PLAN[planned.status],
    resolvedIntent,
    expandedSteps: null,
    plannerActions: [action],
    plannerResult: planned,
    concreteActions: toConcreteActions(action, transitions, trace),
    transitions,
    blockers: planned.blockers.map((blocker) => diagnose('blocker', blocker, trace)),
    warnings: planned.warnings.map((warning) => diagnose('warning', warning, trace)),
    resultingProjectedState,
  };
}

/** The slot a step works on: the one it names, else the building's highest instance. Undefined for a new building. */
function findStepSlot(
  { buildingKey, slotPreference }: BuildingStep,
  state: ProjectedVillageState,
): ProjectedSlot | undefined {
  // `filter` makes a new array, so sorting it leaves the order of `state.slots` alone. Without any
  // instance the first element is undefined, which leads to a new building.
  if (slotPreference.mode === 'auto') {
    return state.slots.filter((slot) => holds(slot, buildingKey)).sort(highestFirst)[0];
  }
  // An empty ordinary slot counts as no slot, so the building is constructed there. An empty
  // special slot is returned as it is, and the step becomes an upgrade of that slot.
  const slot = findSlot(state, slotPreference.slotId);
  return slot?.projectedEmpty && !slot.special ? undefined : slot;
}

function toBuildAction(
  { buildingKey, slotPreference, targetLevel }: BuildingStep,
  slot: ProjectedSlot | undefined,
): BuildAction {
  // The preference goes along with a construction, because the slot isn't settled yet;
  // `toConcreteActions` later reads it from the transitions.
  if (!slot) return { type: BUILD_ACTION_TYPE.CONSTRUCT_BUILDING, buildingKey, targetLevel, slotPreference };
  const { slotId } = slot;
  const type = isResourceFieldSlotId(slotId)
    ? BUILD_ACTION_TYPE.UPGRADE_RESOURCE_FIELD_TO_LEVEL
    : BUILD_ACTION_TYPE.UPGRADE_BUILDING_TO_LEVEL;
  return { type, slotId, buildingKey, targetLevel };
}

function simulateResourceStep(
  step: ResourceGroupStep,
  trace: BuildActionTrace,
  state: ProjectedVillageState,
  context: PlanningOptions,
): StepOutcome {
  // The answer is either a list of parts or a note on why there are none. Only the note has a
  // `code`, which is what tells them apart.
  const parts = expandResourceStep(step, state);
  if ('code' in parts) return { ...settled(STATUS.BLOCKED, state), blockers: [diagnose('blocker', parts, trace)] };

  const expandedSteps: ExpandedTemplatePart[] = [];
  const concreteActions: ConcreteBuildAction[] = [];
  // `reached` moves on with each planned part, while `state` stays as it was for the case that a
  // later part is blocked.
  let reached = state;
  let isBlocked = false;
  for (const [expandedIndex, { action, isSatisfied, ...part }] of parts.entries()) {
    // A block is looked at first: after it, even a part that is already satisfied is marked as not
    // evaluated.
    if (isBlocked || isSatisfied) {
      const status = isBlocked ? STATUS.NOT_EVALUATED : STATUS.ALREADY_SATISFIED;
      expandedSteps.push({ expandedIndex, ...part, status, transitions: [], blockers: [], warnings: [] });
      continue;
    }
    const partTrace = { ...trace, expandedIndex };
    const { step: planned, state: next } = planSingleAction(action, reached, context);
    expandedSteps.push({
      expandedIndex,
      ...part,
      status: STATUS_OF_PLAN[planned.status],
      transitions: planned.transitions,
      blockers: planned.blockers.map((blocker) => diagnose('blocker', blocker, partTrace)),
      warnings: planned.warnings.map((warning) => diagnose('warning', warning, partTrace)),
    });
    concreteActions.push(...toConcreteActions(action, planned.transitions, partTrace));
    reached = next;
    isBlocked = planned.status === BUILD_PLAN_STEP_STATUS.BLOCKED;
  }

  const { group, count = null, targetLevel } = step;
  // The status comes from the weightiest part: one planned and one satisfied part make the step
  // planned, and one blocked part makes it blocked. If no part has a status from the list, the
  // step counts as already satisfied.
  const outcome: StepOutcome = {
    status:
      STATUS_BY_WEIGHT.find((status) => expandedSteps.some((part) => part.status === status)) ??
      STATUS.ALREADY_SATISFIED,
    resolvedIntent: { group, count, targetLevel },
    expandedSteps,
    plannerActions: [],
    plannerResult: null,
    concreteActions,
    transitions: expandedSteps.flatMap((part) => part.transitions),
    blockers: expandedSteps.flatMap((part) => part.blockers),
    warnings: expandedSteps.flatMap((part) => part.warnings),
    resultingProjectedState: reached,
  };
  // Fields are raised together or not at all.
  return isBlocked ? { ...outcome, concreteActions: [], transitions: [], resultingProjectedState: state } : outcome;
}

/** The step's parts in planning order: the whole group, or with a count each of its highest fields. */
function expandResourceStep(
  { group, count, targetLevel }: ResourceGroupStep,
  state: ProjectedVillageState,
): readonly ResourcePart[] | SimulationNote {
  // Without a count the planner gets the group as one action and picks the fields itself.
  // `isSatisfied` is false because nothing is compared here; a group that needs no work is
  // reported by the planner's own status.
  if (count === undefined) {
    const buildingKey = group === RESOURCE_GROUP.ALL ? null : RESOURCE_GROUP_BUILDING_KEY[group];
    const action = { type: BUILD_ACTION_TYPE.UPGRADE_RESOURCE_GROUP_TO_LEVEL, group, targetLevel };
    return [{ resourceType: group, buildingKey, slotId: null, action, isSatisfied: false }];
  }

  const types = (group === RESOURCE_GROUP.ALL ? RESOURCE_TYPES : [group]).map((resourceType) => ({
    resourceType,
    buildingKey: RESOURCE_GROUP_BUILDING_KEY[resourceType],
  }));
  // Builds new records for the matching fields, so the sort further down can't reorder the slots
  // of the state.
  const fields = types.flatMap((part) =>
    state.slots
      .filter((slot) => holds(slot, part.buildingKey))
      .map(({ slotId, projectedLevel }) => ({ ...part, slotId, projectedLevel })),
  );
  if (count > fields.length) {
    return { code: 'resource-group-count-exceeds-fields', group, count, fieldCount: fields.length };
  }
  // One unknown level is enough to refuse, even on a field that might not be chosen: the highest
  // fields can't be told without it.
  if (fields.some((field) => field.projectedLevel === null))
    return { code: BUILD_PLAN_CODE.CURRENT_LEVEL_UNKNOWN, group };
  const type = BUILD_ACTION_TYPE.UPGRADE_RESOURCE_FIELD_TO_LEVEL;
  // The count takes the highest fields before looking at the target, so satisfied ones use up
  // places. With levels 9, 7 and 5, count 2 and target 8, the field at 9 is satisfied, the one at
  // 7 is planned and the one at 5 is left out.
  return fields
    .sort(highestFirst)
    .slice(0, count)
    .map(({ projectedLevel, ...part }) => ({
      ...part,
      action: { type, slotId: part.slotId, buildingKey: part.buildingKey, targetLevel },
      isSatisfied: (projectedLevel ?? 0) >= targetLevel,
    }));
}

/** The work with its slots settled, up to the level it really reaches; none when nothing was planned. */
export function toConcreteActions(
  action: BuildAction,
  transitions: readonly LevelTransition[],
  trace: BuildActionTrace,
): ConcreteBuildAction[] {
  const [first] = transitions;
  if (!first) return [];
  // Taken from the transitions and not from the action, as the plan may stop short: transitions to
  // 3 and 4 give 4, even when the action asked for 6.
  const targetLevel = Math.max(...transitions.map((transition) => transition.toLevel));
  // An action on one building takes its slot from the first transition, which is how a
  // construction with an automatic slot gets a definite one.
  if (action.type !== BUILD_ACTION_TYPE.UPGRADE_RESOURCE_GROUP_TO_LEVEL) {
    return [{ type: action.type, slotId: first.slotId, buildingKey: first.buildingKey, targetLevel, ...trace }];
  }
  // A field that rises several levels has several transitions, so the ids are made unique. The
  // comparison is numeric because the default sort works on text and would put 10 before 2.
  const affectedSlotIds = [...new Set(transitions.map((transition) => transition.slotId))].sort((a, b) => a - b);
  return [{ type: action.type, group: action.group, targetLevel, affectedSlotIds, ...trace }];
}

function highestFirst(
  a: Pick<ProjectedSlot, 'slotId' | 'projectedLevel'>,
  b: Pick<ProjectedSlot, 'slotId' | 'projectedLevel'>,
): number {
  // An unknown level ranks below level 0. Equal levels fall back to the lower slot id, so the same
  // state gives the same choice each time.
  return (b.projectedLevel ?? -1) - (a.projectedLevel ?? -1) || a.slotId - b.slotId;
}

/** A step that plans nothing. */
function settled(status: SimulatedStepStatus, state: ProjectedVillageState): StepOutcome {
  // Returns the given state itself, so the next step goes on from the same village. Callers spread
  // this and replace single fields, such as the blockers.
  return {
    status,
    resolvedIntent: null,
    expandedSteps: null,
    plannerActions: [],
    plannerResult: null,
    concreteActions: [],
    transitions: [],
    blockers: [],
    warnings: [],
    resultingProjectedState: state,
  };
}

/**
 * The template may have failed validation, so its id is checked before use and becomes null when
 * it isn't text. There is no trace, because the refusal belongs to no single step.
 */
function refuse({ id }: BuildTemplate, note: SimulationNote): TemplateSimulationResult {
  return {
    ok: false,
    templateId: typeof id === 'string' ? id : null,
    steps: [],
    concreteActions: [],
    blockers: [diagnose('blocker', note, null)],
    warnings: [],
    finalProjectedState: null,
  };
}
