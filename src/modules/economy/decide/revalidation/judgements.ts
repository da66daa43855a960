import type { BuildAction } from '../../../../game/catalog/buildAction.ts';
import { resolveVillageTribe } from '../../../../game/catalog/slotDomain.ts';
import { RESOURCE_KEYS } from '../../../../utils/resources.ts';
import {
  BUILD_PLAN_STEP_STATUS,
  type BuildPlanStep,
  isStorageShortage,
  type LevelTransition,
  type PlanBlocker,
  type PlanWarning,
} from '../../planning/buildPlan.ts';
import { planSingleAction } from '../../planning/buildPlanner.ts';
import { sumWork } from '../../planning/buildTotals.ts';
import type { ObservedStorageCapacity } from '../../planning/storagePreflight.ts';
import { type ActualBuildQueueEntry, isActualEntrySlotPairingProven } from '../../village/actualBuildQueue.ts';
import type { ProjectedVillageState } from '../../village/projectedVillageState.ts';
import { VILLAGE_VIEW } from '../observationViews.ts';
import type { VillageRead } from '../villageRead.ts';
import {
  BUILD_EXECUTION_REVALIDATION_CODE as CODE,
  type EntryTiming,
  type Judgement,
  type NextAttempt,
  type RevalidationEvidence,
  type RevalidationReason,
} from './revalidationResult.ts';

/** A read that passed the common checks, with the levels that the game has queued laid on its slots. */
export type ProjectedRead = VillageRead & { projected: ProjectedVillageState };

export type PlannedLevel = {
  transitions: readonly LevelTransition[];
  warnings: readonly PlanWarning[];
  evidence: RevalidationEvidence;
  attempt: Omit<NextAttempt, 'cost'>;
};

export function invalid(reason: RevalidationReason): Judgement {
  return { decision: 'invalid', blockers: [reason], warnings: [], evidence: {} };
}

export function blocked(reason: RevalidationReason, evidence: RevalidationEvidence = {}): Judgement {
  return { decision: 'blocked', blockers: [reason], warnings: [], evidence };
}

export function waiting(reason: RevalidationReason, evidence: RevalidationEvidence): Judgement {
  return { decision: 'waiting', blockers: [], warnings: [reason], evidence };
}

export function satisfied(evidence: RevalidationEvidence): Judgement {
  return { decision: 'already-satisfied', blockers: [], warnings: [], evidence };
}

export function planOneLevel(probe: BuildAction, read: ProjectedRead): BuildPlanStep {
  const { village, observation, projected } = read;
  const tribe = resolveVillageTribe(read.reconciled.slots, read.tribe);
  const planWith = (observedStorageCapacity: ObservedStorageCapacity | null) =>
    planSingleAction(probe, projected, { village, tribe, observedStorageCapacity }).step;
  // A read without the village centre holds no warehouse or granary to compute from.
  if (!observation.observedViews.includes(VILLAGE_VIEW.BUILDING)) return planWith(observation.storageCapacity);
  const step = planWith(null);
  if (!step.blockers.some(isStorageShortage)) return step;
  // On a fast world, or with a great warehouse, the page shows more room than the levels tell.
  const shown = planWith(observation.storageCapacity);
  return shown.status === BUILD_PLAN_STEP_STATUS.PLANNED ? shown : step;
}

/** The planner's answer where it planned nothing. */
export function judgeUnplanned(step: BuildPlanStep, evidence: RevalidationEvidence): Judgement {
  return {
    decision: step.status === 'no-op' ? 'already-satisfied' : 'blocked',
    blockers: step.blockers.map(toLifecycleReason),
    warnings: step.warnings.map(toLifecycleReason),
    evidence,
  };
}

/** The end of every level that could be built: only the stock of this moment counts. */
export function checkResources({ observation }: ProjectedRead, level: PlannedLevel): Judgement {
  const stock = observation.resources;
  if (!stock || !RESOURCE_KEYS.every((key) => Number.isFinite(stock[key]) && stock[key] >= 0)) {
    return invalid({ code: CODE.RESOURCE_BALANCE_UNKNOWN, details: level.evidence });
  }
  const { transitions } = level;
  const { cost } = sumWork(transitions);
  const warnings = level.warnings.map(toLifecycleReason);
  const evidence = { ...level.evidence, cost, nextAttempt: { ...level.attempt, cost } };
  const short = RESOURCE_KEYS.filter((key) => stock[key] < cost[key]);
  if (short.length === 0) {
    return { decision: 'safe-candidate', blockers: [], warnings, evidence: { ...evidence, transitions } };
  }
  const shortfall = Object.fromEntries(short.map((key) => [key, { available: stock[key], required: cost[key] }]));
  return { ...blocked({ code: CODE.RESOURCE_INSUFFICIENT, details: { shortfall } }, evidence), warnings };
}

/** In the order of the game's queue. */
export function entriesOnSlots({ actualQueue }: ProjectedRead, slotIds: readonly number[]): BoundEntry[] {
  return actualQueue.entries.filter(
    (entry): entry is BoundEntry => entry.matched && entry.slotId !== null && slotIds.includes(entry.slotId),
  );
}

export type BoundEntry = ActualBuildQueueEntry & { slotId: number };

/** Unknown where the entry may as well be the one of an equal slot. */
export function readEntryTiming(entry: ActualBuildQueueEntry): EntryTiming {
  return isActualEntrySlotPairingProven(entry)
    ? { queuePosition: entry.queuePosition, remainingSeconds: entry.remainingSeconds }
    : { queuePosition: null, remainingSeconds: null };
}

/** The planner's reasons are flat; a task keeps all but the code as details. */
function toLifecycleReason({ code, ...details }: PlanBlocker | PlanWarning): RevalidationReason {
  return { code, details };
}
