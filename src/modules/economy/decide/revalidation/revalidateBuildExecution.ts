/*
 * Judges from a single read of a village whether the next level of a build task can go ahead.
 * Freshness and identity are checked first, and the task itself is looked at only when the read is
 * recent and belongs to the intended village and server. Unclear queue entries come next, then the
 * projected state and the completeness of the queue, because the evaluators at the end work on
 * that projection. The first step that returns a judgement ends the chain, and nothing is kept
 * between calls.
 */
import { BUILD_ACTION_TYPE, resolveResourceGroupBuildingKeys } from '../../../../game/catalog/buildAction.ts';
import type { ConcreteBuildAction } from '../../../../game/catalog/concreteBuildAction.ts';
import { asRecord } from '../../../../utils/readers.ts';
import type { BotBuildTask } from '../../tasks/botBuildTask.ts';
import type { ReasonDetails } from '../../tasks/reasonLike.ts';
import { findSingleInstanceSatisfyingSlot } from '../../village/buildSingleInstanceSatisfaction.ts';
import {
  findUnclearQueueEntriesBlockingAction,
  summarizeUnclearQueueEntries,
} from '../../village/buildUnclearQueueEntries.ts';
import { createProjectedVillageStateExcludingUnclearQueue } from '../../village/projectedVillageState.ts';
import type { VillageRead } from '../villageRead.ts';
import { evaluateBuildingAction } from './buildingEvaluation.ts';
import { blocked, invalid, satisfied } from './judgements.ts';
import { evaluateResourceGroup } from './resourceGroupEvaluation.ts';
import {
  BUILD_EXECUTION_REVALIDATION_CODE as CODE,
  type Judgement,
  type RevalidationResult,
} from './revalidationResult.ts';

/** Judges the one next level of a task, always from the completed level that the read shows. */
export function revalidateBuildExecution(task: BotBuildTask, read: VillageRead): RevalidationResult {
  // A null from the first check means no objection, so only then does the task itself get judged.
  const judgement = checkFreshnessAndIdentity(task, read) ?? judgeTask(task, read);
  const ok = judgement.decision !== 'invalid';
  // A blocked or satisfied result still carries the action; only an invalid one returns null in
  // its place.
  return { ...judgement, ok, action: ok ? task.action : null };
}

/**
 * Gaps in the evidence come back as invalid, while sound evidence that contradicts the task comes
 * back as blocked. The order matters: an outdated read of another village reports the village
 * mismatch, not its age.
 */
function checkFreshnessAndIdentity(task: BotBuildTask, read: VillageRead): Judgement | null {
  const { identity, capturedAt } = read.observation;
  const { maxAgeMs } = read.freshnessPolicy;
  const intendedVillageId = task.villageId;
  const intendedServerHost = read.scope.serverHost;
  // Date.parse gives NaN for an unreadable time, and NaN survives the subtraction, so one check on
  // ageMs covers both timestamps.
  const ageMs = Date.parse(read.evaluatedAt) - Date.parse(capturedAt);

  // Zero is an accepted limit and lets through only a read evaluated at the very millisecond of
  // its capture. Infinity and NaN are refused, so no policy can switch the age check off.
  if (!Number.isFinite(maxAgeMs) || maxAgeMs < 0) return invalid({ code: CODE.FRESHNESS_POLICY_MISSING, details: {} });
  if (Number.isNaN(ageMs)) return invalid({ code: CODE.FRESHNESS_EVIDENCE_MISSING, details: {} });
  if (!identity.villageId) return invalid({ code: CODE.IDENTITY_EVIDENCE_MISSING, details: {} });
  if (!intendedServerHost) return invalid({ code: CODE.INTENDED_SERVER_HOST_MISSING, details: {} });
  if (!identity.serverHost) {
    return invalid({ code: CODE.IDENTITY_EVIDENCE_MISSING, details: { field: 'identity.serverHost' } });
  }
  if (identity.villageId !== intendedVillageId) {
    const details = { intendedVillageId, observedVillageId: identity.villageId };
    return blocked({ code: CODE.VILLAGE_MISMATCH, details });
  }
  if (identity.serverHost !== intendedServerHost) {
    const details = { intendedServerHost, observedServerHost: identity.serverHost };
    return blocked({ code: CODE.SERVER_MISMATCH, details });
  }
  // A negative age means the capture lies after the evaluation, which counts as stale too. With
  // maxAgeMs 60000, an age of 60000 passes and 60001 is blocked.
  return ageMs < 0 || ageMs > maxAgeMs ? blocked({ code: CODE.OBSERVATION_STALE, details: { ageMs, maxAgeMs } }) : null;
}

function judgeTask(task: BotBuildTask, read: VillageRead): Judgement {
  const { action } = task;
  const { observation, reconciled, actualQueue } = read;
  if (!observation.travianBuildQueue) return invalid({ code: CODE.OBSERVATION_INCOMPLETE, details: {} });

  const { blocking, villageWide, entries } = findUnclearQueueEntriesBlockingAction(reconciled, action);
  if (blocking) {
    // Unclear entries that touch this action rule out a projection, but levels already completed
    // can still prove the task done. Failing that, the answer is invalid.
    const unclearQueueEntries = summarizeUnclearQueueEntries(entries);
    const details = { warnings: reconciled.warnings, villageWide, unclearQueueEntries };
    return judgeByCompletedLevels(action, read) ?? invalid({ code: CODE.RECONCILIATION_INCOMPLETE, details });
  }

  // Unclear entries may still exist here, but none of them blocks this action, so the projection
  // can leave them out.
  const { state: projected, reason } = createProjectedVillageStateExcludingUnclearQueue(reconciled);
  if (!projected) return invalid({ code: CODE.PROJECTED_STATE_UNAVAILABLE, details: { reason } });
  if (!actualQueue.complete) {
    return invalid({ code: CODE.ACTUAL_QUEUE_INCOMPLETE, details: { reason: actualQueue.reason } });
  }
  // The spread replaces projected with the value just checked, so the evaluators need no null
  // check. The stored refusal matters only to the single-building path.
  return action.type === BUILD_ACTION_TYPE.UPGRADE_RESOURCE_GROUP_TO_LEVEL
    ? evaluateResourceGroup(action, { ...read, projected })
    : evaluateBuildingAction(action, { ...read, projected }, readStoredRefusal(task));
}

/** A completed level is read from the slot itself, so no unclear entry of the queue can make it wrong. */
function judgeByCompletedLevels(action: ConcreteBuildAction, read: VillageRead): Judgement | null {
  // Null means "not proven" and never "not reached"; the caller then falls back to its own invalid
  // judgement.
  if (!read.observation.travianBuildQueue?.complete) return null;
  const { slots, unclearQueueEntries } = read.reconciled;
  const isGroup = action.type === BUILD_ACTION_TYPE.UPGRADE_RESOURCE_GROUP_TO_LEVEL;
  const checkedSlotIds = isGroup ? action.affectedSlotIds : [action.slotId];
  const evidence = {
    checkedSlotIds,
    reconciliationComplete: false,
    unclearQueueEntries: summarizeUnclearQueueEntries(unclearQueueEntries),
  };

  const elsewhere = findSingleInstanceSatisfyingSlot(action, slots);
  if (elsewhere) {
    return satisfied({ ...evidence, satisfiedBySlotId: elsewhere.slotId, observedLevels: [elsewhere.observedLevel] });
  }
  // A group that resolves to no keys gives an empty list, which matches no slot and so can never
  // count as satisfied.
  const keys: readonly (string | null)[] = isGroup
    ? (resolveResourceGroupBuildingKeys(action.group) ?? [])
    : [action.buildingKey];
  // A slot that is absent, empty or occupied by another building yields null, keeping the levels
  // aligned with checkedSlotIds.
  const observedLevels = checkedSlotIds.map((id) => {
    const slot = slots.find(({ slotId }) => slotId === id);
    return slot && !slot.empty && keys.includes(slot.buildingKey) ? slot.observedLevel : null;
  });
  // For target level 5, observed levels 5, 6 and 5 are enough, while 5, null and 6 are not.
  const isReached = observedLevels.every((level) => level !== null && level >= action.targetLevel);
  // The length check is needed because every() is true for an empty list, which would satisfy a
  // group without slots.
  return isReached && observedLevels.length > 0 ? satisfied({ ...evidence, observedLevels }) : null;
}

/** What the slot's page said when it last refused a level on top of the queued ones. */
function readStoredRefusal({ lifecycle: { status, reason } }: BotBuildTask): ReasonDetails | null {
  // Both the status and the code must match, so a refusal is no longer passed on once the task
  // waits for something else.
  const isPending = status === 'waiting' && reason?.code === CODE.PENDING_CONSTRUCTION_AT_SLOT;
  return isPending ? asRecord(reason.details.queuedNextLevelRefused) : null;
}
