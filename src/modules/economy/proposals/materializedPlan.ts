/*
 * Defines the form of a materialized plan and checks whether an unknown value has it. The types
 * tell work that a template step asked for from work inserted to unblock it, and tie the members
 * of an entry to its origin. The validator runs a fixed list of checks over the plan and turns the
 * failed ones into codes, testing each entry by the rules for its origin. It reads untyped
 * records, so a change to the entry types has to be repeated by hand in the checks.
 */
import { type ConcreteBuildAction, validateConcreteBuildAction } from '../../../game/catalog/concreteBuildAction.ts';
import { isNonEmptyText, isRecord, type JsonRecord } from '../../../utils/readers.ts';
import type { TruncationWarning } from '../planning/buildPlan.ts';
import type { BuildTotals } from '../planning/buildTotals.ts';
import type { PlanFinding, RequiredFor } from '../planning/planFinding.ts';
import type { ProjectedVillageState } from '../village/projectedVillageState.ts';
import type { BuildProposal } from './buildProposal.ts';

/**
 * Compared for strict equality by the validator, so raising it makes plans stored under the old
 * number unsupported.
 */
export const MATERIALIZED_PLAN_SCHEMA_VERSION = 1;

/** Work that a template step asked for, or a dependency inserted to unblock one. */
export const PLAN_ACTION_ORIGIN = { ORIGINAL: 'original', GENERATED: 'generated' } as const;

export const DEPENDENCY_KIND = { PREREQUISITE: 'prerequisite', STORAGE: 'storage' } as const;

export type DependencyKind = (typeof DEPENDENCY_KIND)[keyof typeof DEPENDENCY_KIND];

/** One unit of work of a plan. Its id is made from its content, so the same reviewed work always has the same ids. */
export type PlanEntry = OriginalPlanEntry | GeneratedPlanEntry;

type PlanEntryWork = {
  readonly id: string;
  readonly action: ConcreteBuildAction;
  readonly owningTemplateStepId: string;
  readonly owningTemplateStepIndex: number;
  readonly cost: BuildTotals;
};

/**
 * The dependency members are present and null, not left out. `warnings` is the reverse: absent
 * when there are none, since the validator refuses an empty list.
 */
export type OriginalPlanEntry = PlanEntryWork & {
  readonly origin: 'original';
  readonly dependencyKind: null;
  readonly dependencyRelationship: null;
  readonly sourceTemplateId: null;
  readonly warnings?: readonly TruncationWarning[];
  /** Written by nothing any more; plans approved long ago still carry it. */
  readonly capacityUnreachable?: readonly { readonly code: 'capacity-unreachable' }[];
};

/**
 * The kind decides the form of the relationship: storage names the step it unblocks, a
 * prerequisite carries its requirement.
 */
export type GeneratedPlanEntry = PlanEntryWork & {
  readonly origin: 'generated';
  readonly sourceTemplateId: string;
} & (
    | {
        readonly dependencyKind: 'storage';
        readonly dependencyRelationship: { readonly unblocksTemplateStepId: string };
      }
    | { readonly dependencyKind: 'prerequisite'; readonly dependencyRelationship: RequiredFor }
  );

export type PlanTotals = {
  readonly originalTotals: BuildTotals;
  readonly generatedTotals: BuildTotals;
  readonly combinedTotals: BuildTotals;
};

/** A template carried out on paper, with every dependency it needs. */
export type ExpandedBuildWork = {
  /**
   * False as soon as there is a blocker; the entries found up to then are still listed.
   */
  readonly ok: boolean;
  readonly templateId: string | null;
  readonly entries: readonly PlanEntry[];
  readonly totals: PlanTotals;
  readonly blockers: readonly PlanFinding[];
  readonly warnings: readonly PlanFinding[];
  /**
   * Null unless `ok`, as work that stopped halfway has no final state.
   */
  readonly resultingProjectedState: ProjectedVillageState | null;
  /**
   * Counts the simulations of the template, the first included: work that plans through at once
   * has 1, a refused plan 0.
   */
  readonly replayPassCount: number;
};

export type MaterializedBuildPlan = ExpandedBuildWork & {
  readonly schemaVersion: typeof MATERIALIZED_PLAN_SCHEMA_VERSION;
  /**
   * Tells whether the work is what was reviewed, apart from `ok`: a plan can match its review and
   * still have blockers.
   */
  readonly proposalEquivalence: { readonly matchesReviewedProposal: boolean; readonly reason: string | null };
  readonly freshSimulationResult: unknown;
  readonly reviewedProposalDigest: string | null;
  readonly reviewedProposalServerHost?: string | null;
  readonly reviewedProposalVillageId?: string | null;
  /** The recomputed proposal, when the reviewed one no longer holds. */
  readonly newProposal?: BuildProposal | null;
  readonly error: { readonly code: string } | null;
};

export type MaterializedPlanValidation = { valid: boolean; errors: { code: string }[] };

/** The structure of a plan from a file or a request; whether the work still holds is not asked. */
export function validateMaterializedPlan(plan: unknown): MaterializedPlanValidation {
  const codes = isRecord(plan) ? findFaults(plan) : ['plan-invalid'];
  return { valid: codes.length === 0, errors: codes.map((code) => ({ code })) };
}

function findFaults(plan: JsonRecord): string[] {
  // The whole list is evaluated, so a plan gets every code that applies, in this order. Entries
  // share one code however many of them are faulty.
  const checks: readonly [holds: boolean, code: string][] = [
    [typeof plan.ok === 'boolean', 'ok-invalid'],
    [plan.schemaVersion === MATERIALIZED_PLAN_SCHEMA_VERSION, 'schema-version-unsupported'],
    [plan.templateId === null || typeof plan.templateId === 'string', 'template-id-invalid'],
    [Array.isArray(plan.entries) && plan.entries.every(isValidEntry), 'entries-invalid'],
    [isRecord(plan.totals), 'totals-invalid'],
    [Array.isArray(plan.blockers), 'blockers-invalid'],
    [Array.isArray(plan.warnings), 'warnings-invalid'],
  ];
  return checks.filter(([holds]) => !holds).map(([, code]) => code);
}

/**
 * An origin that is neither of the two goes to `hasGeneratedMembers`, which refuses it by its own
 * test of the origin. The step index may be 0, but not negative or fractional.
 */
function isValidEntry(entry: unknown): boolean {
  return (
    isRecord(entry) &&
    isNonEmptyText(entry.id) &&
    isNonEmptyText(entry.owningTemplateStepId) &&
    Number.isInteger(entry.owningTemplateStepIndex) &&
    Number(entry.owningTemplateStepIndex) >= 0 &&
    (entry.origin === PLAN_ACTION_ORIGIN.ORIGINAL ? hasOriginalMembers(entry) : hasGeneratedMembers(entry)) &&
    validateConcreteBuildAction(entry.action).length === 0
  );
}

function hasOriginalMembers(entry: JsonRecord): boolean {
  return (
    entry.dependencyKind === null &&
    entry.dependencyRelationship === null &&
    entry.sourceTemplateId === null &&
    isAbsentOrListOf(entry.capacityUnreachable, 'capacity-unreachable') &&
    isAbsentOrListOf(entry.warnings, 'target-truncated-capacity')
  );
}

/**
 * The two lists of notes belong to original entries, so they must be undefined here; null is
 * refused as well.
 */
function hasGeneratedMembers(entry: JsonRecord): boolean {
  return (
    entry.origin === PLAN_ACTION_ORIGIN.GENERATED &&
    Object.values<unknown>(DEPENDENCY_KIND).includes(entry.dependencyKind) &&
    isRecord(entry.dependencyRelationship) &&
    isNonEmptyText(entry.sourceTemplateId) &&
    entry.capacityUnreachable === undefined &&
    entry.warnings === undefined
  );
}

/**
 * Undefined passes; null, an empty list or a single note with another code does not.
 */
function isAbsentOrListOf(notes: unknown, code: string): boolean {
  if (notes === undefined) return true;
  return Array.isArray(notes) && notes.length > 0 && notes.every((note) => isRecord(note) && note.code === code);
}
