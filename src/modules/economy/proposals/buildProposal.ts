/*
 * Turns a template and a village's projected state into a proposal that its owner can review, and
 * what was reviewed into a plan. A proposal comes from simulating the template once, expanding
 * that first pass into the full work and digesting the content. One way to a plan repeats this
 * computation and compares digests; the other compares a fresh simulation with the reviewed one
 * and expands it without storage segments. Nothing is kept between calls, so the caller must bring
 * back the digest or the simulation together with the inputs. Refusals come back as values with a
 * code.
 */
import { canonicalDigest, canonicalEquals } from '../../../game/catalog/canonicalJson.ts';
import { jsonCopy } from '../../../utils/jsonCopy.ts';
import { totalsOf } from '../planning/buildTotals.ts';
import type { PlanFinding } from '../planning/planFinding.ts';
import type { PlanningOptions } from '../planning/planningContext.ts';
import type { BuildTemplate } from '../templates/buildTemplate.ts';
import { type TemplateSimulationResult, validateBuildTemplatePreviewInput } from '../templates/simulationRecords.ts';
import { simulateBuildTemplate } from '../templates/templateSimulation.ts';
import { isUsableState, type ProjectedVillageState } from '../village/projectedVillageState.ts';
import {
  type ExpandedBuildWork,
  MATERIALIZED_PLAN_SCHEMA_VERSION,
  type MaterializedBuildPlan,
} from './materializedPlan.ts';
import { EXPANSION_BLOCKER_CODE, runExpansion } from './proposalExpansion.ts';

/** The whole work of a template in one village, as its owner reviews it; the digest is that of the content. */
export type BuildProposal = {
  readonly kind: 'build-expanded-proposal';
  readonly schemaVersion: typeof MATERIALIZED_PLAN_SCHEMA_VERSION;
  readonly content: BuildProposalContent;
  readonly digest: string;
};

/**
 * All that the digest covers, and so all that must be equal at review and at materialization. Host
 * and village belong to it, so a digest made for one village does not fit another with the same
 * template and state. The digest itself stands outside, since it is computed from this object.
 */
type BuildProposalContent = {
  readonly kind: 'build-expanded-proposal-content';
  readonly schemaVersion: typeof MATERIALIZED_PLAN_SCHEMA_VERSION;
  readonly templateSnapshot: BuildTemplate;
  readonly intendedServerHost: string;
  readonly intendedVillageId: string;
  readonly startingProjectedStateSnapshot: ProjectedVillageState;
  readonly catalogIdentity: string | null;
  readonly work: ExpandedBuildWork;
};

/**
 * `catalogIdentity` may be left out or null; both enter the content as null and so give the same
 * digest.
 */
type BuildProposalContext = PlanningOptions & { readonly catalogIdentity?: string | null };

type PlanningSubject = {
  readonly template: BuildTemplate | null;
  readonly startingProjectedState: ProjectedVillageState | null;
  readonly context: BuildProposalContext;
};

export type BuildProposalInput = PlanningSubject & {
  readonly intendedServerHost: string;
  readonly intendedVillageId: string;
};

/** `ok` says only that a proposal was made; whether its work is complete stands in the work itself. */
export type BuildProposalAnswer =
  | { readonly ok: true; readonly proposal: BuildProposal; readonly digest: string; readonly error: null }
  | { readonly ok: false; readonly proposal: null; readonly digest: null; readonly error: PlanFinding };

/**
 * The codes of the expansion are spread in, so that a caller finds them in the same map as those
 * of the two ways to a plan.
 */
export const MATERIALIZED_PLAN_BLOCKER_CODE = {
  INPUT_INVALID: 'materialized-plan-input-invalid',
  PROJECTED_STATE_INVALID: 'materialized-plan-projected-state-invalid',
  REVIEWED_PROPOSAL_INVALID: 'materialized-plan-reviewed-proposal-invalid',
  PROPOSAL_CHANGED: 'materialized-plan-proposal-changed',
  NO_DEPENDENCY_SUGGESTION_AVAILABLE: 'materialized-plan-no-dependency-suggestion-available',
  DEPENDENCY_UNRESOLVED: 'materialized-plan-dependency-unresolved',
  DEPENDENCY_REPLAY_FAILED: 'materialized-plan-dependency-replay-failed',
  NO_PROGRESS: 'materialized-plan-no-progress',
  ...EXPANSION_BLOCKER_CODE,
  GENERATED_ACTION_INVALID: 'materialized-plan-generated-action-invalid',
  SERVER_HOST_REQUIRED: 'expanded-proposal-server-host-required',
  VILLAGE_ID_REQUIRED: 'expanded-proposal-village-id-required',
  DIGEST_COMPUTATION_FAILED: 'expanded-proposal-digest-computation-failed',
} as const;

const CODE = MATERIALIZED_PLAN_BLOCKER_CODE;

/** Everything a template takes in this village, for review. The same inputs always give the same digest. */
export function createExpandedBuildProposal(input: BuildProposalInput): BuildProposalAnswer {
  const { template, startingProjectedState, intendedServerHost, intendedVillageId } = input;
  // The first check that fails decides the code: with neither template nor host, the answer is
  // `INPUT_INVALID`. An empty host or village id counts as missing.
  if (!template) return refuse({ code: CODE.INPUT_INVALID });
  if (!isUsableState(startingProjectedState)) return refuse({ code: CODE.PROJECTED_STATE_INVALID });
  if (!intendedServerHost) return refuse({ code: CODE.SERVER_HOST_REQUIRED });
  if (!intendedVillageId) return refuse({ code: CODE.VILLAGE_ID_REQUIRED });

  // The caller's options are spread first, so truncation is on whatever they say. The first pass
  // and the replays in the expansion must share this context, or later passes would plan by other
  // rules than the first.
  const context = { ...input.context, truncateUnreachableCapacity: true };
  const firstPass = simulateBuildTemplate(template, startingProjectedState, context);
  const expansion = runExpansion({ template, startingProjectedState, context, firstPass, withStorageSegments: true });
  // `work` is null only when the action of an entry failed its check. Work with blockers passes
  // and becomes a proposal, with `work.ok` false inside an answer whose `ok` is true.
  if (!expansion.work) {
    const { entryId, errors } = expansion;
    return refuse({ code: CODE.GENERATED_ACTION_INVALID, details: { entryId, errors } });
  }
  // Holds nothing that belongs to the moment, such as a time of creation; with that, a second run
  // on equal inputs would get another digest and no review could be matched.
  const content: BuildProposalContent = {
    kind: 'build-expanded-proposal-content',
    schemaVersion: MATERIALIZED_PLAN_SCHEMA_VERSION,
    templateSnapshot: jsonCopy(template),
    intendedServerHost,
    intendedVillageId,
    startingProjectedStateSnapshot: jsonCopy(startingProjectedState),
    catalogIdentity: context.catalogIdentity ?? null,
    work: expansion.work,
  };
  const digest = canonicalDigest(content);
  // Without a digest there is nothing to compare at materialization, so the finished work is
  // dropped and the request refused.
  if (digest === null) return refuse({ code: CODE.DIGEST_COMPUTATION_FAILED });
  const schemaVersion = MATERIALIZED_PLAN_SCHEMA_VERSION;
  return {
    ok: true,
    proposal: { kind: 'build-expanded-proposal', schemaVersion, content, digest },
    digest,
    error: null,
  };
}

/** Computes a reviewed proposal again; it becomes a plan only when nothing in it has changed since. */
export function materializeReviewedBuildProposal({
  reviewedProposalDigest,
  ...input
}: BuildProposalInput & { readonly reviewedProposalDigest: string }): MaterializedBuildPlan {
  const { template } = input;
  // Refused before anything is computed. The template may still be null here, which
  // `failClosedPlan` accepts.
  if (!reviewedProposalDigest) return failClosedPlan(template, { code: CODE.REVIEWED_PROPOSAL_INVALID });
  const { proposal, digest, error } = createExpandedBuildProposal(input);
  // `error` is null exactly when a proposal was made, so this test also settles that `proposal`
  // and `digest` are there below.
  if (error) return failClosedPlan(template, error);
  // A changed village state or catalog identity ends here as much as an edited template. The
  // recomputed proposal comes after the spread, so that it replaces the null `newProposal`.
  if (digest !== reviewedProposalDigest) {
    return { ...failClosedPlan(template, { code: CODE.PROPOSAL_CHANGED }), newProposal: proposal };
  }
  // `ok` and the blockers come from the work: matching the review does not make a plan complete.
  // The reviewed fields follow the spread, because `toPlan` sets the digest to null.
  const { work, intendedServerHost, intendedVillageId } = proposal.content;
  return {
    ...toPlan(work),
    reviewedProposalDigest: digest,
    reviewedProposalServerHost: intendedServerHost,
    reviewedProposalVillageId: intendedVillageId,
  };
}

/** Checked only against the template's first simulation, so its plans never carry a reviewed digest for an approval. */
export function materializeApprovedBuildPlan({
  template,
  startingProjectedState,
  context,
  reviewedSimulationResult,
}: PlanningSubject & { readonly reviewedSimulationResult: unknown }): MaterializedBuildPlan {
  if (!template) return failClosedPlan(template, { code: CODE.INPUT_INVALID });
  if (!isUsableState(startingProjectedState)) return failClosedPlan(template, { code: CODE.PROJECTED_STATE_INVALID });
  if (!validateBuildTemplatePreviewInput(reviewedSimulationResult)) {
    return failClosedPlan(template, { code: CODE.REVIEWED_PROPOSAL_INVALID });
  }
  // The caller's context goes in unchanged, without the truncation that a proposal forces, so the
  // reviewed result has to come from a simulation with the same options to be equal.
  const firstPass = simulateBuildTemplate(template, startingProjectedState, context);
  if (!canonicalEquals(firstPass, reviewedSimulationResult)) {
    return failClosedPlan(template, { code: CODE.PROPOSAL_CHANGED }, firstPass);
  }
  const expansion = runExpansion({ template, startingProjectedState, context, firstPass, withStorageSegments: false });
  // `freshSimulationResult` must follow the spread, or the null from `toPlan` would win.
  if (expansion.work) return { ...toPlan(expansion.work), freshSimulationResult: firstPass };
  const { entryId, errors } = expansion;
  return failClosedPlan(template, { code: CODE.GENERATED_ACTION_INVALID, entryId, errors }, firstPass);
}

/**
 * States the match with the review without testing it, so a caller must have made the comparison
 * first. `error` stays null even for work with blockers; those show in `ok` and `blockers`.
 */
function toPlan(work: ExpandedBuildWork): MaterializedBuildPlan {
  return {
    ...work,
    schemaVersion: MATERIALIZED_PLAN_SCHEMA_VERSION,
    proposalEquivalence: { matchesReviewedProposal: true, reason: null },
    freshSimulationResult: null,
    reviewedProposalDigest: null,
    error: null,
  };
}

/** A plan that authorises nothing and says why. */
function failClosedPlan(
  template: BuildTemplate | null,
  blocker: PlanFinding,
  freshSimulationResult: TemplateSimulationResult | null = null,
): MaterializedBuildPlan {
  const { code } = blocker;
  const zero = totalsOf([]);
  // The whole finding goes into `blockers`, with details such as an entry id, while `error` and
  // the reason hold only its code.
  return {
    ok: false,
    schemaVersion: MATERIALIZED_PLAN_SCHEMA_VERSION,
    templateId: typeof template?.id === 'string' ? template.id : null,
    proposalEquivalence: { matchesReviewedProposal: false, reason: code },
    entries: [],
    totals: { originalTotals: zero, generatedTotals: zero, combinedTotals: zero },
    blockers: [blocker],
    warnings: [],
    resultingProjectedState: null,
    replayPassCount: 0,
    freshSimulationResult,
    reviewedProposalDigest: null,
    reviewedProposalServerHost: null,
    reviewedProposalVillageId: null,
    newProposal: null,
    error: { code },
  };
}

function refuse(error: PlanFinding): BuildProposalAnswer {
  return { ok: false, proposal: null, digest: null, error };
}
