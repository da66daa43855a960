/*
 * Carries a template out on paper in a loop of simulations. Each pass adds the original work it
 * planned to the entries; if a step is still blocked, the work that unblocks it follows, and the
 * state after that is where the next pass starts. The entries therefore stand in the order in
 * which the work was done on paper. The loop ends when a pass is ok, when nothing can be unblocked
 * or at the pass limit. Only then are the actions validated and the totals summed.
 */
import {
  type ConcreteBuildActionError,
  validateConcreteBuildAction,
} from '../../../game/catalog/concreteBuildAction.ts';
import { BUILD_PLAN_CODE, type TruncationWarning } from '../planning/buildPlan.ts';
import { addTotals } from '../planning/buildTotals.ts';
import type { PlanFinding } from '../planning/planFinding.ts';
import type { PlanningOptions } from '../planning/planningContext.ts';
import { computeStorageLevelHeadroom } from '../planning/storageDependencies.ts';
import { type BuildTemplate, fixedSlotIds } from '../templates/buildTemplate.ts';
import {
  BUILD_TEMPLATE_SIMULATION_STEP_STATUS,
  type SimulatedTemplateStep,
  type TemplateDiagnostic,
  type TemplateSimulationResult,
} from '../templates/simulationRecords.ts';
import { simulateBuildTemplate } from '../templates/templateSimulation.ts';
import type { ProjectedVillageState } from '../village/projectedVillageState.ts';
import {
  type ExpandedBuildWork,
  type OriginalPlanEntry,
  PLAN_ACTION_ORIGIN,
  type PlanEntry,
} from './materializedPlan.ts';
import { buildOriginalEntry } from './planEntries.ts';
import { originalEntryId, segmentEntryId } from './planEntryId.ts';
import { unblockStep } from './stepUnblocking.ts';

export const EXPANSION_BLOCKER_CODE = {
  PASS_LIMIT_EXCEEDED: 'materialized-plan-pass-limit-exceeded',
  NOTHING_REACHABLE: 'materialized-plan-nothing-reachable',
} as const;

export type ExpansionInput = {
  readonly template: BuildTemplate;
  readonly startingProjectedState: ProjectedVillageState;
  readonly context: PlanningOptions;
  readonly firstPass: TemplateSimulationResult;
  readonly withStorageSegments: boolean;
};

export type ExpansionResult =
  | { readonly work: ExpandedBuildWork }
  | { readonly work: null; readonly entryId: string; readonly errors: readonly ConcreteBuildActionError[] };

/**
 * The complete work of a template: builds on paper what the first blocked step lacks and simulates the template again,
 * until it plans through or nothing brings it further.
 */
export function runExpansion(input: ExpansionInput): ExpansionResult {
  const { template, startingProjectedState, context, firstPass, withStorageSegments } = input;
  // Taken once from the first pass, so that each unblocking gets the same slots. The simulations
  // run with the plain context, without this set.
  const keptSlotIds = fixedSlotIds(firstPass.steps.map(({ sourceTemplateStep }) => sourceTemplateStep));
  const unblocking = { templateId: template.id, context: { ...context, keptSlotIds }, withStorageSegments };
  const passLimit = maxReplayPasses(input);
  const entries: PlanEntry[] = [];
  // Both sets live for the whole run: `captured` holds the first ids given to original work,
  // `answered` goes into each `unblockStep` call.
  const captured = new Set<string>();
  const answered = new Set<string>();
  let state = startingProjectedState;
  let result = firstPass;
  let replayPassCount = 1;
  let blockers: readonly PlanFinding[] = [];

  while (true) {
    // Comes before the test for success, so that the last pass adds its work too, and before the
    // unblocking, so that original work stands ahead of the dependencies found after it.
    entries.push(...captureOriginalEntries(result, captured));
    if (result.ok) break;
    const step = result.steps.find(({ status }) => status === BUILD_TEMPLATE_SIMULATION_STEP_STATUS.BLOCKED);
    const unblocked = step && unblockStep(step, unblocking, answered);
    if (!unblocked) {
      // If no step is blocked although the pass is not ok, the blockers of the simulation itself
      // are used.
      blockers = step ? blockersOf(step) : result.blockers;
      break;
    }
    entries.push(...unblocked.entries);
    state = unblocked.state;
    // With a limit of 9, the work that unblocks a step of the ninth pass is still added, but no
    // tenth simulation starts. The entries stay in the work, which is then not ok.
    if (replayPassCount === passLimit) {
      blockers = [{ code: EXPANSION_BLOCKER_CODE.PASS_LIMIT_EXCEEDED }];
      break;
    }
    result = simulateBuildTemplate(template, state, context);
    replayPassCount += 1;
  }
  // A pass can be ok with nothing to build because truncation left no level to add; that becomes a
  // blocker. Empty work without a truncation warning stays ok.
  if (result.ok && entries.length === 0 && result.warnings.some(({ source }) => isTruncation(source))) {
    blockers = [{ code: EXPANSION_BLOCKER_CODE.NOTHING_REACHABLE }];
  }

  // One faulty action, original or generated, discards the whole work; the first one found is
  // reported.
  for (const { id: entryId, action } of entries) {
    const errors = validateConcreteBuildAction(action);
    if (errors.length > 0) return { work: null, entryId, errors };
  }
  const ok = blockers.length === 0;
  return {
    work: {
      ok,
      templateId: typeof template.id === 'string' ? template.id : null,
      entries,
      totals: {
        originalTotals: sumEntries(entries.filter(({ origin }) => origin === PLAN_ACTION_ORIGIN.ORIGINAL)),
        generatedTotals: sumEntries(entries.filter(({ origin }) => origin === PLAN_ACTION_ORIGIN.GENERATED)),
        combinedTotals: sumEntries(entries),
      },
      blockers,
      warnings: result.warnings,
      resultingProjectedState: ok ? state : null,
      replayPassCount,
    },
  };
}

/** With what the step was to build, so that the owner can tell which one is meant. */
function blockersOf({ blockers, sourceTemplateStep: asked }: SimulatedTemplateStep): PlanFinding[] {
  const buildingKey = 'buildingKey' in asked ? asked.buildingKey : null;
  const group = 'group' in asked ? asked.group : null;
  return blockers.map((blocker) => ({ ...blocker, subject: { buildingKey, group } }));
}

/** Each answered dependency unblocks a step or adds a storage level; one pass confirms, one is margin. */
function maxReplayPasses({ firstPass, startingProjectedState, context }: ExpansionInput): number {
  // Four steps and a headroom of 3 give 4 + 2 + 3 = 9 passes; a template without steps counts as
  // one step.
  return Math.max(1, firstPass.steps.length) + 2 + computeStorageLevelHeadroom(startingProjectedState, context.catalog);
}

/**
 * What the template itself asked for. Each pass starts with all earlier work built, so whatever it plans is new: a step
 * planned again goes on above a level that only storage built since has brought within reach.
 */
function captureOriginalEntries({ steps }: TemplateSimulationResult, captured: Set<string>): OriginalPlanEntry[] {
  return steps.flatMap((step) =>
    step.concreteActions.map((action) => {
      // A building step carries its transitions and warnings itself, a resource step in the part
      // at `expandedIndex`.
      const { expandedIndex, targetLevel } = action;
      const part = expandedIndex === null ? step : step.expandedSteps?.[expandedIndex];
      const firstId = originalEntryId(step.templateStepId, expandedIndex);
      // The first action under an id keeps it plain, later ones add their level:
      // `original:step-0:building`, then `original:step-0:building:segment-to-5`. Otherwise two
      // entries would share an id.
      const id = captured.has(firstId) ? segmentEntryId(firstId, targetLevel) : firstId;
      captured.add(firstId);
      return buildOriginalEntry(id, action, part?.transitions ?? [], truncationsOf(part?.warnings ?? []));
    }),
  );
}

function truncationsOf(warnings: readonly TemplateDiagnostic[]): TruncationWarning[] {
  return warnings.map(({ source }) => source).filter(isTruncation);
}

function isTruncation(note: { readonly code: string } | null): note is TruncationWarning {
  return note?.code === BUILD_PLAN_CODE.TARGET_TRUNCATED_CAPACITY;
}

function sumEntries(entries: readonly PlanEntry[]) {
  return addTotals(entries.map((entry) => entry.cost));
}
