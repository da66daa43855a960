/*
 * Builds the two kinds of plan entries: one from an action that a template step planned, the other
 * from a dependency row that a blocked step needs first. Both carry the id and index of their
 * owning step, so inserted work can be traced to the step it serves. The actions are not validated
 * here but once the expansion has collected them.
 */
import { BUILD_ACTION_TYPE } from '../../../game/catalog/buildAction.ts';
import type { ConcreteBuildAction } from '../../../game/catalog/concreteBuildAction.ts';
import type { LevelTransition, TruncationWarning } from '../planning/buildPlan.ts';
import { buildTotalsWithTimeScenarios, totalsOf } from '../planning/buildTotals.ts';
import { type DependencyRow, describeRow } from '../planning/dependencyRows.ts';
import type { SimulatedTemplateStep } from '../templates/simulationRecords.ts';
import {
  DEPENDENCY_KIND,
  type GeneratedPlanEntry,
  type OriginalPlanEntry,
  PLAN_ACTION_ORIGIN,
} from './materializedPlan.ts';
import { generatedEntryId } from './planEntryId.ts';

/** Work that a template step asked for. */
export function buildOriginalEntry(
  id: string,
  action: ConcreteBuildAction,
  transitions: readonly LevelTransition[],
  warnings: readonly TruncationWarning[],
): OriginalPlanEntry {
  // `warnings` is added only when there are some: spreading false adds no member, while an empty
  // list would make the entry invalid.
  return {
    origin: PLAN_ACTION_ORIGIN.ORIGINAL,
    id,
    action,
    owningTemplateStepId: action.templateStepId,
    owningTemplateStepIndex: action.templateStepIndex,
    dependencyKind: null,
    dependencyRelationship: null,
    sourceTemplateId: null,
    ...(warnings.length > 0 && { warnings }),
    cost: totalsOf(transitions),
  };
}

/** Work that a blocked step needs first. */
export function buildGeneratedEntry(
  row: DependencyRow,
  { templateStepId: owningStepId, templateStepIndex }: SimulatedTemplateStep,
  templateId: string,
): GeneratedPlanEntry {
  const { slotId } = row;
  const { isConstruction, buildingKey, fromLevel, toLevel } = describeRow(row);
  const dependencyKind = row.kind === 'storage' ? DEPENDENCY_KIND.STORAGE : DEPENDENCY_KIND.PREREQUISITE;
  // Id and action take slot and levels from the same row. For a step named `step`, a storage row
  // for the warehouse in slot 25 from level 3 to 4 gives the id
  // `generated:step:storage:warehouse:slot25:3->4` and target level 4.
  const work = {
    origin: PLAN_ACTION_ORIGIN.GENERATED,
    id: generatedEntryId({ owningStepId, dependencyKind, buildingKey, slotId, fromLevel, toLevel }),
    action: {
      type: isConstruction ? BUILD_ACTION_TYPE.CONSTRUCT_BUILDING : BUILD_ACTION_TYPE.UPGRADE_BUILDING_TO_LEVEL,
      slotId,
      buildingKey,
      targetLevel: toLevel,
      templateStepId: owningStepId,
      templateStepIndex,
      expandedIndex: null,
      sourceGroup: null,
    },
    owningTemplateStepId: owningStepId,
    owningTemplateStepIndex: templateStepIndex,
    sourceTemplateId: templateId,
    cost: buildTotalsWithTimeScenarios(row.cost, row.buildTimeSeconds),
  };
  // Tests `row.kind` again rather than `dependencyKind`, because that narrows the row to the kind
  // that has `requiredFor`.
  return row.kind === 'storage'
    ? {
        ...work,
        dependencyKind: DEPENDENCY_KIND.STORAGE,
        dependencyRelationship: { unblocksTemplateStepId: owningStepId },
      }
    : { ...work, dependencyKind: DEPENDENCY_KIND.PREREQUISITE, dependencyRelationship: row.requiredFor };
}
