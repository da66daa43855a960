import { BUILD_ACTION_TYPE } from '../../../../game/catalog/buildAction.ts';
import type { BuildingCosts } from '../../../../game/catalog/buildingLevelData.ts';
import type { ConcreteBuildAction } from '../../../../game/catalog/concreteBuildAction.ts';
import type { Shortfall } from '../../../resourcePlanning/resourceReadyEta.ts';
import type { PlanBlocker, PlanWarning } from '../../planning/buildPlan.ts';
import type { NextBuildAttempt } from '../../tasks/buildAttempt.ts';
import type { ReasonDetails } from '../../tasks/reasonLike.ts';

/** What a fresh read says about a task's very next level. It reserves nothing and grants nothing. */
export type RevalidationResult = Judgement & {
  /** False only for "invalid". */
  readonly ok: boolean;
  readonly action: ConcreteBuildAction | null;
};

export type SafeRevalidation = Extract<RevalidationResult, { decision: 'safe-candidate' }>;

/** The deciding reason stands first: among the warnings of a wait, else among the blockers. */
export type Judgement = {
  readonly blockers: readonly RevalidationReason[];
  readonly warnings: readonly RevalidationReason[];
} & (
  | { readonly decision: 'safe-candidate'; readonly evidence: RevalidationEvidence & { nextAttempt: NextAttempt } }
  | {
      readonly decision: 'already-satisfied' | 'waiting' | 'blocked' | 'invalid';
      readonly evidence: RevalidationEvidence;
    }
);

export type NextAttempt = NextBuildAttempt & { readonly cost: BuildingCosts };

/** Named are the facts that others read back; the rest only explains the answer. */
export type RevalidationEvidence = {
  readonly nextAttempt?: NextAttempt;
  readonly cost?: BuildingCosts;
  readonly queuedNextLevelCost?: BuildingCosts;
  /** The slot of the one existing instance, on which a construction goes on as an upgrade. */
  readonly effectiveSlotId?: number;
  readonly [fact: string]: unknown;
};

export type RevalidationReason =
  | PendingConstructionReason
  | { readonly code: typeof CODE.PREREQUISITE_UNDER_CONSTRUCTION; readonly details: PrerequisiteWait }
  | { readonly code: typeof CODE.RESOURCE_INSUFFICIENT; readonly details: { readonly shortfall: Shortfall } }
  | { readonly code: PlainReasonCode; readonly details: ReasonDetails };

export type PendingConstructionReason = {
  readonly code: typeof CODE.PENDING_CONSTRUCTION_AT_SLOT;
  readonly details: EntryTiming & {
    readonly slotId: number;
    readonly inGameTargetLevel: number | null;
    /** Only where the slot has several entries. */
    readonly queuedTopLevel?: number | null;
    /** The slot's page did not offer a level on top of the queued ones. */
    readonly queuedNextLevelRefused?: ReasonDetails;
    /** A lane is free for the next level, but something else is missing. */
    readonly queuedNextLevelShortfall?: { level: number; reason: string; shortfall?: Shortfall };
  };
};

export type EntryTiming = { readonly queuePosition: number | null; readonly remainingSeconds: number | null };

export type PrerequisiteWait = {
  readonly pendingSlotIds: readonly number[];
  readonly prerequisitesUnderConstruction: readonly PrerequisiteUnderConstruction[];
  readonly [fact: string]: unknown;
};

export type PrerequisiteUnderConstruction = {
  readonly buildingKey: string;
  readonly requiredLevel: number;
  readonly observedLevel: number;
  readonly projectedLevel: number;
  /** The entry that will complete it. */
  readonly pendingEntry: (EntryTiming & { slotId: number | null; inGameTargetLevel: number | null }) | null;
  readonly pendingSlotIds: readonly number[];
};

type PlainReasonCode =
  | Exclude<
      (typeof CODE)[keyof typeof CODE],
      'pending-construction-at-slot' | 'prerequisite-under-construction' | 'resource-insufficient'
    >
  | (PlanBlocker | PlanWarning)['code']
  | 'effective-slot-shared';

export const BUILD_EXECUTION_REVALIDATION_DECISION = {
  SAFE_CANDIDATE: 'safe-candidate',
  ALREADY_SATISFIED: 'already-satisfied',
  /** The game will finish something by itself first. */
  WAITING: 'waiting',
  /** The read is sound, but the task can't go on. */
  BLOCKED: 'blocked',
  /** The read can't be judged. */
  INVALID: 'invalid',
} as const;

export const BUILD_EXECUTION_REVALIDATION_CODE = {
  OBSERVATION_INCOMPLETE: 'observation-incomplete',
  RESOURCE_BALANCE_UNKNOWN: 'resource-balance-unknown',
  FRESHNESS_POLICY_MISSING: 'freshness-policy-missing',
  FRESHNESS_EVIDENCE_MISSING: 'freshness-evidence-missing',
  IDENTITY_EVIDENCE_MISSING: 'identity-evidence-missing',
  RECONCILIATION_INCOMPLETE: 'reconciliation-incomplete',
  PROJECTED_STATE_UNAVAILABLE: 'projected-state-unavailable',
  ACTUAL_QUEUE_INCOMPLETE: 'actual-queue-incomplete',
  VILLAGE_MISMATCH: 'village-mismatch',
  SERVER_MISMATCH: 'server-mismatch',
  INTENDED_SERVER_HOST_MISSING: 'intended-server-host-missing',
  OBSERVATION_STALE: 'observation-stale',
  SLOT_NOT_FOUND: 'slot-not-found',
  RESOURCE_FIELD_IDENTITY_MISMATCH: 'resource-field-identity-mismatch',
  RESOURCE_GROUP_SCOPE_EMPTY: 'resource-group-scope-empty',
  PENDING_CONSTRUCTION_AT_SLOT: 'pending-construction-at-slot',
  PREREQUISITE_UNDER_CONSTRUCTION: 'prerequisite-under-construction',
  RESOURCE_INSUFFICIENT: 'resource-insufficient',
} as const;

/** The work whose next level may be ordered on top of a running construction of the same slot. */
export const QUEUED_NEXT_LEVEL_ACTION_TYPES: ReadonlySet<string> = new Set([
  BUILD_ACTION_TYPE.UPGRADE_BUILDING_TO_LEVEL,
  BUILD_ACTION_TYPE.UPGRADE_RESOURCE_FIELD_TO_LEVEL,
]);

const CODE = BUILD_EXECUTION_REVALIDATION_CODE;

export function readFirstReason({ blockers, warnings }: Judgement): RevalidationReason | null {
  return blockers[0] ?? warnings[0] ?? null;
}

/** The deciding reason's code; the decision itself where there is none, or nothing is left to do. */
export function describeRevalidationSkip(judgement: Judgement): string {
  if (judgement.decision === 'already-satisfied') return judgement.decision;
  return readFirstReason(judgement)?.code ?? judgement.decision;
}

/** Stopped by entries of the game's queue for which no slot was found. */
export function isUnattributedQueueRevalidation({ decision, blockers }: Judgement): boolean {
  return decision === 'invalid' && blockers[0]?.code === CODE.RECONCILIATION_INCOMPLETE;
}

export function isResourceShortfallRevalidation({ decision, blockers }: Judgement): boolean {
  return decision === 'blocked' && blockers[0]?.code === CODE.RESOURCE_INSUFFICIENT;
}
