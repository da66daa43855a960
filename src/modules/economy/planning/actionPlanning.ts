/*
 * Turns one build action into the single-level steps it takes, or into the blockers that stop it.
 * The entry point validates the action and picks a planner by its type. That planner checks the
 * projected village and builds level runs, which are expanded into transitions and cut where
 * storage can't follow. What is left is applied to the village in order, and the outcome sets the
 * status. The resulting state comes back in the result, so that a following action can be planned
 * on top of it.
 */
import {
  BUILD_ACTION_TYPE,
  BUILD_ACTION_VALIDATION_CODE,
  type BuildAction,
  type ConstructBuildingAction,
  RESOURCE_GROUP,
  type ResourceGroup,
  resolveResourceGroupBuildingKeys,
  type UpgradeBuildingAction,
  type UpgradeResourceFieldAction,
  type UpgradeResourceGroupAction,
  validateBuildAction,
} from '../../../game/catalog/buildAction.ts';
import { resolveResourceFieldGameMaxLevel } from '../../../game/catalog/resourceFieldLevelPolicy.ts';
import { evaluateBuildingAvailabilityFromProjectedState } from '../village/buildingAvailability.ts';
import { resolveConstructionSlot } from '../village/constructionSlots.ts';
import { findSlot, type ProjectedSlot, type ProjectedVillageState } from '../village/projectedVillageState.ts';
import {
  BUILD_PLAN_CODE,
  BUILD_PLAN_STEP_STATUS,
  type BuildPlanStepStatus,
  type LevelTransition,
  type PlanBlocker,
  type PlanWarning,
} from './buildPlan.ts';
import {
  applyTransitions,
  expandLevelTransitions,
  type LevelRun,
  truncateUnreachableTransitions,
} from './levelTransitions.ts';
import type { PlanningContext } from './planningContext.ts';

/** An action is planned whole or not at all. */
export type ActionPlanResult = {
  /**
   * Planning here yields planned, no-op, unreachable-capacity or blocked; not-evaluated does not
   * arise from a single action.
   */
  readonly status: BuildPlanStepStatus;
  /**
   * In the order they are applied, and empty unless the status is planned.
   */
  readonly transitions: readonly LevelTransition[];
  readonly blockers: readonly PlanBlocker[];
  /**
   * A planned action can carry one too, when its target was cut to a lower level.
   */
  readonly warnings: readonly PlanWarning[];
  /** The village with all transitions applied; only of a planned action. */
  readonly state: ProjectedVillageState | null;
};

const STATUS = BUILD_PLAN_STEP_STATUS;
const CODE = BUILD_PLAN_CODE;

/**
 * Validation comes first, so the planners can take the action's shape for granted. The switch has
 * no default: under strict null checks a new action type without a case fails to compile, as the
 * function could then end without a result.
 */
export function dispatchPlanAction(
  action: BuildAction,
  state: ProjectedVillageState,
  context: PlanningContext,
): ActionPlanResult {
  const { valid, errors } = validateBuildAction(action);
  if (!valid) return blocked({ code: CODE.INVALID_ACTION, errors });
  switch (action.type) {
    case BUILD_ACTION_TYPE.UPGRADE_BUILDING_TO_LEVEL:
      return planUpgradeBuildingToLevel(action, state, context);
    case BUILD_ACTION_TYPE.CONSTRUCT_BUILDING:
      return planConstructBuilding(action, state, context);
    case BUILD_ACTION_TYPE.UPGRADE_RESOURCE_FIELD_TO_LEVEL:
      return planUpgradeResourceFieldToLevel(action, state, context);
    case BUILD_ACTION_TYPE.UPGRADE_RESOURCE_GROUP_TO_LEVEL:
      return planUpgradeResourceGroupToLevel(action, state, context);
  }
}

/**
 * Resource fields come through here as well, once their own level cap is checked.
 */
function planUpgradeBuildingToLevel(
  { slotId, buildingKey, targetLevel }: UpgradeBuildingAction | UpgradeResourceFieldAction,
  state: ProjectedVillageState,
  context: PlanningContext,
): ActionPlanResult {
  const slot = findSlot(state, slotId);
  if (!slot) return blocked({ code: CODE.SLOT_NOT_FOUND, slotId });
  // The empty flag outranks the key: an empty slot reports null as its actual building, even if a
  // key were still set on it.
  const actualBuildingKey = slot.projectedEmpty ? null : slot.projectedBuildingKey;
  if (actualBuildingKey !== buildingKey) {
    const code = CODE.BUILDING_IDENTITY_MISMATCH;
    return blocked({ code, slotId, expectedBuildingKey: buildingKey, actualBuildingKey });
  }
  const currentLevel = slot.projectedLevel;
  // Null means the level is not known, which differs from level 0. Planning from a guessed level
  // would price the wrong steps.
  if (currentLevel === null) return blocked({ code: CODE.CURRENT_LEVEL_UNKNOWN, slotId, buildingKey });
  // An equal level passes on purpose: a treasury at 13 with target 13 gives no transitions and
  // ends as a no-op, while target 12 is blocked here.
  if (targetLevel < currentLevel) {
    return blocked({ code: CODE.TARGET_BELOW_CURRENT, slotId, buildingKey, currentLevel, targetLevel });
  }
  return planLevelRun({ slotId, buildingKey, fromLevel: currentLevel, toLevel: targetLevel }, state, context);
}

function planUpgradeResourceFieldToLevel(
  action: UpgradeResourceFieldAction,
  state: ProjectedVillageState,
  context: PlanningContext,
): ActionPlanResult {
  const { slotId, buildingKey, targetLevel: requestedLevel } = action;
  // The cap is checked before the slot, so a request for level 11 on a field capped at 10 reports
  // the cap, whatever the slot holds.
  const effectiveMaxLevel = resolveGroupEffectiveMaxLevel([buildingKey], context);
  if (requestedLevel > effectiveMaxLevel) {
    const code = CODE.RESOURCE_FIELD_EFFECTIVE_MAX_EXCEEDED;
    return blocked({ code, slotId, buildingKey, requestedLevel, effectiveMaxLevel });
  }
  return planUpgradeBuildingToLevel(action, state, context);
}

/** Availability decides whether it may be built at all, placement only where. */
function planConstructBuilding(
  { buildingKey, targetLevel, slotPreference }: ConstructBuildingAction,
  state: ProjectedVillageState,
  context: PlanningContext,
): ActionPlanResult {
  const { village, tribe, keptSlotIds } = context;
  // The key is looked up in the catalog of this planning context. If it is absent there, the
  // action is reported as invalid, with the same error code that validation has for unknown keys.
  const catalogEntry = context.findEntry(buildingKey);
  if (!catalogEntry) {
    const errors = [{ code: BUILD_ACTION_VALIDATION_CODE.BUILDING_KEY_UNKNOWN, field: 'buildingKey' }];
    return blocked({ code: CODE.INVALID_ACTION, errors });
  }
  const subject = { catalogEntry, projectedState: state, village, tribe };
  const availability = evaluateBuildingAvailabilityFromProjectedState(subject);
  if (availability.status !== 'available') return blocked(...availability.blockers);
  const placement = resolveConstructionSlot({ projectedState: state, slotPreference, keptSlotIds });
  if (!placement.ok) return blocked(placement.blocker);
  // Construction is a run that starts at level 0, so a target of 3 means building level 1 and then
  // raising it twice, within one action.
  return planLevelRun({ slotId: placement.slotId, buildingKey, fromLevel: 0, toLevel: targetLevel }, state, context);
}

function planUpgradeResourceGroupToLevel(
  { group, targetLevel }: UpgradeResourceGroupAction,
  state: ProjectedVillageState,
  context: PlanningContext,
): ActionPlanResult {
  // A group that resolves to nothing leaves no keys. The cap is then infinite and no field
  // matches, so the action ends as a group without fields.
  const keys: readonly string[] = resolveResourceGroupBuildingKeys(group) ?? [];
  const effectiveMaxLevel = resolveGroupEffectiveMaxLevel(keys, context);
  if (targetLevel > effectiveMaxLevel) {
    const code = CODE.RESOURCE_FIELD_EFFECTIVE_MAX_EXCEEDED;
    return blocked({ code, group, requestedLevel: targetLevel, effectiveMaxLevel });
  }
  // The filter makes a new array, so the sort leaves the state's slots in their order. Slot order
  // also settles ties between equal levels further down.
  const fields = state.slots
    .filter((slot) => !slot.projectedEmpty && keys.includes(slot.projectedBuildingKey ?? ''))
    .sort((a, b) => a.slotId - b.slotId);
  if (fields.length === 0) return blocked({ code: CODE.RESOURCE_GROUP_NO_FIELDS, group });
  // This has to precede levelRuns, which silently skips a field with an unknown level; the group
  // would then look finished without it.
  if (fields.some((field) => field.projectedLevel === null)) {
    return blocked({ code: CODE.CURRENT_LEVEL_UNKNOWN, group });
  }

  // The common level is settled before the real expansion. Cutting each field by itself would let
  // some climb past the level where the others must stop.
  const reachable = resolveReachableGroupTargetLevel(group, fields, targetLevel, state, context);
  const transitions: LevelTransition[] = [];
  for (const run of levelRuns(fields, reachable.targetLevel)) {
    const expanded = expandLevelTransitions(run, context.findEntry);
    if ('code' in expanded) return blocked(expanded);
    transitions.push(...expanded);
  }
  // Fields of all types catch up with each other level by level; fields of one type go up one after the other.
  if (group === RESOURCE_GROUP.ALL) transitions.sort((a, b) => a.fromLevel - b.fromLevel);
  // For all fields at levels 2, 2, 3 and 4 with target 4, the stable sort gives slots 1 and 2
  // their level 3, then slots 1, 2 and 3 their level 4.
  return planTransitions(transitions, reachable.warnings, state, context);
}

/**
 * Shared by upgrades and constructions, which both concern one slot. The warning from the cut
 * travels on with the remaining transitions.
 */
function planLevelRun(run: LevelRun, state: ProjectedVillageState, context: PlanningContext): ActionPlanResult {
  const expanded = expandLevelTransitions(run, context.findEntry);
  if ('code' in expanded) return blocked(expanded);
  const { transitions, warning } = truncateUnreachableTransitions(run, expanded, state, context);
  return planTransitions(transitions, warning ? [warning] : [], state, context);
}

function planTransitions(
  transitions: readonly LevelTransition[],
  warnings: readonly PlanWarning[],
  startingState: ProjectedVillageState,
  context: PlanningContext,
): ActionPlanResult {
  // With no transitions, the warning tells two cases apart: a target already met has none and is a
  // no-op, while a cut that removed every level left one behind.
  if (transitions.length === 0) {
    const status = warnings.length > 0 ? STATUS.UNREACHABLE_CAPACITY : STATUS.NO_OP;
    return { status, transitions, blockers: [], warnings, state: null };
  }
  const applied = applyTransitions(transitions, startingState, context);
  if ('code' in applied) return blocked(applied);
  return { status: STATUS.PLANNED, transitions, blockers: [], warnings, state: applied.state };
}

/** The whole group stops at the lowest level that any one of its fields can still reach. */
function resolveReachableGroupTargetLevel(
  group: ResourceGroup,
  fields: readonly ProjectedSlot[],
  targetLevel: number,
  state: ProjectedVillageState,
  context: PlanningContext,
): { targetLevel: number; warnings: readonly PlanWarning[] } {
  // A run that can't be expanded is passed over here. The caller expands the runs again up to the
  // chosen level and blocks if level data is still missing by then.
  const truncations = levelRuns(fields, targetLevel).flatMap((run) => {
    const expanded = expandLevelTransitions(run, context.findEntry);
    return 'code' in expanded ? [] : (truncateUnreachableTransitions(run, expanded, state, context).warning ?? []);
  });
  // Without a truncation the requested level stands. If one field gets to 14 and another to 16,
  // the group stops at 14.
  const [lowest] = truncations.sort((a, b) => a.truncatedTargetLevel - b.truncatedTargetLevel);
  if (!lowest) return { targetLevel, warnings: [] };
  // The slot and its current level describe just the field that set the limit, so the group takes
  // their place in the warning.
  const { slotId, currentLevel, ...truncation } = lowest;
  return { targetLevel: truncation.truncatedTargetLevel, warnings: [{ ...truncation, group }] };
}

/**
 * Fields already at or above the level drop out, so a cropland at 4 adds no run to a group target
 * of 4.
 */
function levelRuns(fields: readonly ProjectedSlot[], toLevel: number): LevelRun[] {
  return fields.flatMap(({ slotId, projectedBuildingKey, projectedLevel }) =>
    projectedBuildingKey && projectedLevel !== null && projectedLevel < toLevel
      ? [{ slotId, buildingKey: projectedBuildingKey, fromLevel: projectedLevel, toLevel }]
      : [],
  );
}

/** How high all of these field types may go in this village. */
function resolveGroupEffectiveMaxLevel(
  buildingKeys: readonly string[],
  { village, findEntry }: PlanningContext,
): number {
  // A village not known to be the capital gets the limits of an ordinary one.
  const caps = buildingKeys.map((key) =>
    resolveResourceFieldGameMaxLevel(findEntry(key)?.maxLevel, village?.isCapital === true),
  );
  // The strictest type decides for the group. An unknown cap counts as infinite and so sets no
  // limit of its own.
  return Math.min(...caps.map((cap) => cap ?? Number.POSITIVE_INFINITY));
}

function blocked(...blockers: readonly PlanBlocker[]): ActionPlanResult {
  return { status: STATUS.BLOCKED, transitions: [], blockers, warnings: [], state: null };
}
