/*
 * Defines the records in which a template simulation reports its outcome, builds their diagnostics
 * and checks the rough structure of a finished result. A result holds steps, and a step may hold
 * expanded parts; all three levels carry blockers and warnings of one common shape. `diagnose`
 * makes that shape from a note and the trace of the action it concerns. The check at the end works
 * on unknown values and goes down through the steps to their diagnostics.
 */
import type { BuildAction, RESOURCE_GROUP_BUILDING_KEY, ResourceGroup } from '../../../game/catalog/buildAction.ts';
import type { BuildActionTrace, ConcreteBuildAction } from '../../../game/catalog/concreteBuildAction.ts';
import { isRecord, type JsonRecord } from '../../../utils/readers.ts';
import type { BuildPlanStep, LevelTransition } from '../planning/buildPlan.ts';
import type { ProjectedVillageState } from '../village/projectedVillageState.ts';
import type { BuildTemplateStep } from './buildTemplate.ts';

export const BUILD_TEMPLATE_SIMULATION_STEP_STATUS = {
  ALREADY_SATISFIED: 'already-satisfied',
  UNREACHABLE_CAPACITY: 'unreachable-capacity',
  PLANNED: 'planned',
  BLOCKED: 'blocked',
  NOT_EVALUATED: 'not-evaluated',
  NOTE: 'note',
} as const;

/**
 * Derived from the constant, which the check of a step also reads, so a status added there is
 * known to both.
 */
export type SimulatedStepStatus =
  (typeof BUILD_TEMPLATE_SIMULATION_STEP_STATUS)[keyof typeof BUILD_TEMPLATE_SIMULATION_STEP_STATUS];

export type ResourceType = keyof typeof RESOURCE_GROUP_BUILDING_KEY;

export type TemplateSimulationResult = {
  readonly ok: boolean;
  readonly templateId: string | null;
  readonly steps: readonly SimulatedTemplateStep[];
  readonly concreteActions: readonly ConcreteBuildAction[];
  readonly blockers: readonly TemplateDiagnostic[];
  readonly warnings: readonly TemplateDiagnostic[];
  readonly finalProjectedState: ProjectedVillageState | null;
};

/**
 * The outcome together with the template step it came from, given by id, by position and as the
 * step itself.
 */
export type SimulatedTemplateStep = StepOutcome & {
  readonly templateStepId: string;
  readonly templateStepIndex: number;
  readonly sourceTemplateStep: BuildTemplateStep;
  readonly type: BuildTemplateStep['type'];
};

export type StepOutcome = {
  readonly status: SimulatedStepStatus;
  /** What the step comes down to in this village; null when that was not asked. */
  readonly resolvedIntent: StepIntent | null;
  /** The parts of a resource step. */
  readonly expandedSteps: readonly ExpandedTemplatePart[] | null;
  /** The one action a building step asked the planner for. */
  readonly plannerActions: readonly BuildAction[];
  readonly plannerResult: BuildPlanStep | null;
  /** The work that stands in `resultingProjectedState`; none of a blocked step. */
  readonly concreteActions: readonly ConcreteBuildAction[];
  readonly transitions: readonly LevelTransition[];
  readonly blockers: readonly TemplateDiagnostic[];
  readonly warnings: readonly TemplateDiagnostic[];
  readonly resultingProjectedState: ProjectedVillageState;
};

/**
 * A target level is part of both forms. The other fields tell them apart: a building with its
 * slot, or a resource group with its count.
 */
type StepIntent = { readonly targetLevel: number } & (
  | { readonly buildingKey: string; readonly slotId: number | null }
  | { readonly group: ResourceGroup; readonly count: number | null }
);

/** All fields, those of one type, or in a step with a count one single field. */
export type ExpandedTemplatePart = {
  readonly expandedIndex: number;
  readonly resourceType: ResourceGroup;
  readonly buildingKey: string | null;
  readonly slotId: number | null;
  readonly status: SimulatedStepStatus;
  readonly transitions: readonly LevelTransition[];
  readonly blockers: readonly TemplateDiagnostic[];
  readonly warnings: readonly TemplateDiagnostic[];
};

/** One blocker or warning, with the step it belongs to and the record behind it. */
export type TemplateDiagnostic = {
  readonly stepId: string | null;
  readonly stepIndex: number | null;
  readonly expandedIndex: number | null;
  readonly sourceGroup: ResourceGroup | null;
  readonly severity: 'blocker' | 'warning';
  readonly code: string;
  /**
   * The fields of the note apart from its code; `source` still has the whole note.
   */
  readonly details: JsonRecord;
  readonly source: SimulationNote | null;
};

/** A blocker or warning of the planner or of the simulation itself. */
export type SimulationNote = { readonly code: string; readonly [detail: string]: unknown };

/**
 * Without a trace the four fields that locate the diagnostic are null. The fallback is `??` and
 * not `||`, so a step index of 0 is kept and the first step isn't mistaken for none.
 */
export function diagnose(
  severity: TemplateDiagnostic['severity'],
  source: SimulationNote,
  trace: BuildActionTrace | null,
): TemplateDiagnostic {
  // A note `{ code: 'x', slotId: 26 }` gives the code "x" and the details `{ slotId: 26 }`, while
  // `source` refers to the note itself.
  const { code, ...details } = source;
  return {
    stepId: trace?.templateStepId ?? null,
    stepIndex: trace?.templateStepIndex ?? null,
    expandedIndex: trace?.expandedIndex ?? null,
    sourceGroup: trace?.sourceGroup ?? null,
    severity,
    code,
    details,
    source,
  };
}

/** Whether a value has the structure of a simulation result. */
export function validateBuildTemplatePreviewInput(simulationResult: unknown): boolean {
  if (!isRecord(simulationResult)) return false;
  const { ok, templateId, steps, concreteActions, blockers, warnings } = simulationResult;
  // Answers a plain boolean and narrows no type. `concreteActions` needs only to be a list,
  // whatever it holds, and `finalProjectedState` isn't looked at, so code that reads these can't
  // rely on this check for them.
  return (
    typeof ok === 'boolean' &&
    (templateId === null || typeof templateId === 'string') &&
    isListOf(steps, isSimulatedStep) &&
    Array.isArray(concreteActions) &&
    isListOf(blockers, isDiagnostic) &&
    isListOf(warnings, isDiagnostic)
  );
}

function isSimulatedStep(step: unknown): boolean {
  // The status must be one of the known values. The planner's part of a step, its transitions and
  // its projected state aren't examined.
  return (
    isRecord(step) &&
    typeof step.templateStepId === 'string' &&
    Number.isInteger(step.templateStepIndex) &&
    Object.values<unknown>(BUILD_TEMPLATE_SIMULATION_STEP_STATUS).includes(step.status) &&
    Array.isArray(step.concreteActions) &&
    isListOf(step.blockers, isDiagnostic) &&
    isListOf(step.warnings, isDiagnostic)
  );
}

function isDiagnostic(diagnostic: unknown): boolean {
  // Only the code and the severity are required, each as a text of any content. The trace fields,
  // details and source may be absent.
  return isRecord(diagnostic) && typeof diagnostic.code === 'string' && typeof diagnostic.severity === 'string';
}

function isListOf(value: unknown, accepts: (element: unknown) => boolean): boolean {
  // An empty list passes, so a result without steps, blockers or warnings is well formed.
  return Array.isArray(value) && value.every(accepts);
}
