import { isMissingPrerequisite } from '../../../game/catalog/availabilityBlocker.ts';
import { BUILD_ACTION_TYPE, type BuildAction } from '../../../game/catalog/buildAction.ts';
import { isStorageShortage, type StorageShortageBlocker } from '../planning/buildPlan.ts';
import { planSingleAction } from '../planning/buildPlanner.ts';
import { type DependencyRow, replayGeneratedSequence } from '../planning/dependencyRows.ts';
import type { PlanningOptions } from '../planning/planningContext.ts';
import { BUILD_PREREQUISITE_READINESS_REASON, resolveBuildPrerequisites } from '../planning/prerequisites.ts';
import { resolveStorageDependencyForBlocker } from '../planning/storageDependencies.ts';
import { BUILD_TEMPLATE_STEP_TYPE } from '../templates/buildTemplate.ts';
import {
  BUILD_TEMPLATE_SIMULATION_STEP_STATUS,
  type SimulatedTemplateStep,
  type SimulationNote,
} from '../templates/simulationRecords.ts';
import { toConcreteActions } from '../templates/templateSimulation.ts';
import type { ProjectedVillageState } from '../village/projectedVillageState.ts';
import { DEPENDENCY_KIND, type DependencyKind, type OriginalPlanEntry, type PlanEntry } from './materializedPlan.ts';
import { buildGeneratedEntry, buildOriginalEntry } from './planEntries.ts';
import { originalEntryId, segmentEntryId } from './planEntryId.ts';

/** Work that brings a blocked step forward, and the village with it built. */
export type Unblocking = { readonly entries: readonly PlanEntry[]; readonly state: ProjectedVillageState };

export type UnblockingOptions = {
  readonly templateId: string;
  readonly context: PlanningOptions;
  /** Raises a building or fields as far as the storage of that moment allows before it asks for more storage. */
  readonly withStorageSegments: boolean;
};

type Dependency = {
  readonly kind: DependencyKind;
  readonly rows: readonly DependencyRow[];
  /** What a storage dependency answers. */
  readonly shortage: StorageShortageBlocker | null;
};

type StorageSegment = { readonly entry: OriginalPlanEntry; readonly state: ProjectedVillageState };

/**
 * Null when the step lacks nothing that could be built, or when the same answer did not help before;
 * `answered` remembers the answers given.
 */
export function unblockStep(
  step: SimulatedTemplateStep,
  { templateId, context, withStorageSegments }: UnblockingOptions,
  answered: Set<string>,
): Unblocking | null {
  const segment = withStorageSegments ? planStorageSegment(step, context) : null;
  const state = segment?.state ?? step.resultingProjectedState;
  const dependency = resolveDependencyForBlockedStep(step, state, context);
  if (!dependency) return null;
  const signature = dependencySignature(step, dependency);
  if (answered.has(signature)) return null;
  answered.add(signature);
  const replayed = replayGeneratedSequence(dependency.rows, state, context);
  if (!replayed) return null;
  const generated = dependency.rows.map((row) => buildGeneratedEntry(row, step, templateId));
  return { entries: segment ? [segment.entry, ...generated] : generated, state: replayed };
}

function dependencySignature(
  { templateStepId, templateStepIndex }: SimulatedTemplateStep,
  { kind, shortage }: Dependency,
): string {
  const parts = [templateStepId, templateStepIndex, kind];
  return (shortage ? [...parts, shortage.code, shortage.requiredCapacity] : parts).join(':');
}

/** The levels that the storage planned so far can still pay for, of a building or of fields that go up together. */
function planStorageSegment(step: SimulatedTemplateStep, context: PlanningOptions): StorageSegment | null {
  const wanted = findWantedAction(step);
  const blocker = step.blockers.find(({ source }) => source && isStorageShortage(source));
  if (!wanted || !blocker) return null;
  const { templateStepId, templateStepIndex, resultingProjectedState } = step;
  const { expandedIndex, sourceGroup } = blocker;
  const trace = { templateStepId, templateStepIndex, expandedIndex, sourceGroup };
  for (let targetLevel = wanted.targetLevel - 1; targetLevel > 0; targetLevel -= 1) {
    const { step: planned, state } = planSingleAction({ ...wanted, targetLevel }, resultingProjectedState, context);
    const [action] = toConcreteActions(wanted, planned.transitions, trace);
    if (action) {
      const id = segmentEntryId(originalEntryId(templateStepId, expandedIndex), action.targetLevel);
      return { entry: buildOriginalEntry(id, action, planned.transitions, []), state };
    }
  }
  return null;
}

/** What the step asked the planner for; null for counted fields, which are raised together or not at all. */
function findWantedAction(step: SimulatedTemplateStep): BuildAction | null {
  const { sourceTemplateStep: wanted, plannerActions } = step;
  if (wanted.type !== BUILD_TEMPLATE_STEP_TYPE.RESOURCE_GROUP) return plannerActions[0] ?? null;
  const { group, targetLevel, count } = wanted;
  return count === undefined ? { type: BUILD_ACTION_TYPE.UPGRADE_RESOURCE_GROUP_TO_LEVEL, group, targetLevel } : null;
}

/** What would have to stand first; prerequisites go before storage. */
function resolveDependencyForBlockedStep(
  step: SimulatedTemplateStep,
  state: ProjectedVillageState,
  context: PlanningOptions,
): Dependency | null {
  const sourceTrace = { stepId: step.templateStepId, stepIndex: step.templateStepIndex };
  const sources = blockerSources(step);
  const [action] = step.plannerActions;
  if (action && sources.some(isMissingPrerequisite)) {
    const expansion = resolveBuildPrerequisites({ ...context, action, projectedState: state, sourceTrace });
    const { readiness, remainingBlockers, proposedPrerequisiteSequence: rows } = expansion;
    // A building that in the end lacks nothing but storage is brought on by the storage dependencies of later passes.
    const lacksOnlyStorage =
      readiness.reason === BUILD_PREREQUISITE_READINESS_REASON.ORIGINAL_STEP_STILL_BLOCKED &&
      remainingBlockers.every(isStorageShortage);
    const isResolved = (expansion.ok || lacksOnlyStorage) && rows.length > 0;
    return isResolved ? { kind: DEPENDENCY_KIND.PREREQUISITE, rows, shortage: null } : null;
  }
  const shortage = sources.find(isStorageShortage);
  if (!shortage) return null;
  const resolution = resolveStorageDependencyForBlocker(shortage, state, context, sourceTrace);
  if (!resolution?.resolved || resolution.sequence.length === 0) return null;
  const rows = resolution.sequence.map((row): DependencyRow => ({ kind: 'storage', ...row }));
  return { kind: DEPENDENCY_KIND.STORAGE, rows, shortage };
}

/** The planner's own blockers, of a resource step those of the part that stopped it. */
function blockerSources({ expandedSteps, blockers }: SimulatedTemplateStep): SimulationNote[] {
  const blockedPart = expandedSteps?.find(({ status }) => status === BUILD_TEMPLATE_SIMULATION_STEP_STATUS.BLOCKED);
  return (blockedPart?.blockers ?? blockers).flatMap(({ source }) => source ?? []);
}
