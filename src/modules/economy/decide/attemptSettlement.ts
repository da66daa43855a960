/*
 * Compares a build attempt of unknown outcome with a later read of the village, and settles it as
 * pending in the queue, as completed, or leaves it open with a reason. Both the settlement and the
 * question of which unread view could help start from the same examination, which links the press
 * to a queue entry, reconciles the slots with that link and looks for unclear entries that may
 * concern the attempt. A settled result carries the outcome and the task's transition, and the
 * caller has to apply them.
 */
import { isRecord } from '../../../utils/readers.ts';
import type { BotBuildTask, BotBuildTaskTransition } from '../tasks/botBuildTask.ts';
import { ATTEMPT_OUTCOME_CODE, type BuildAttemptRecord, type NextBuildAttempt } from '../tasks/buildAttempt.ts';
import { type BuildQueueCorrelation, correlateDispatchedAttemptToQueueEntry } from '../tasks/buildQueueCorrelation.ts';
import type { ReasonLike } from '../tasks/reasonLike.ts';
import type { BuildScope } from '../tasks/taskEnvelope.ts';
import {
  type ActualBuildQueue,
  type ActualBuildQueueEntry,
  isActualEntrySlotPairingProven,
} from '../village/actualBuildQueue.ts';
import {
  findUnclearQueueEntriesBlockingAttempt,
  summarizeUnclearQueueEntries,
  type UnclearQueueEntrySummary,
} from '../village/buildUnclearQueueEntries.ts';
import type { ReconciledSlot } from '../village/reconciledBuildState.ts';
import { ATTEMPT_OBSERVED_PENDING_REASON_CODE } from './buildStrictLookAhead.ts';
import { completedLevelOf, isFullTargetSatisfied } from './fullTarget.ts';
import { canUnreadViewResolveBlocking } from './observationViews.ts';
import { needOf, type UnreadViewNeed } from './unreadViewNeed.ts';
import { buildRawActualQueue, type FreshBuildObservation, reconcileObservation } from './villageRead.ts';

/** A press whose outcome nobody knows yet. The game never answers one: only a later read can tell. */
export type OpenAttempt = {
  scope: BuildScope;
  task: BotBuildTask;
  nextAttempt: NextBuildAttempt;
  preDispatchActualQueue: ActualBuildQueue | null;
  knownCorrelations: readonly BuildQueueCorrelation[];
  now: string;
};

/**
 * A correlation can come with an open result too, so look at it apart from "definite".
 */
export type AttemptReconciliation = { correlation: BuildQueueCorrelation | null } & (
  | SettledAttempt
  | { definite: false; reason: UnsettledReason; unclearQueueEntries?: UnclearQueueEntrySummary[] }
);

export type SettledAttempt = {
  definite: true;
  code: typeof OBSERVED_PENDING | typeof OBSERVED_COMPLETED;
  outcome: ReasonLike;
  transition: BotBuildTaskTransition;
};

type UnsettledReason =
  | 'reobservation-failed'
  | 'reconciliation-incomplete'
  | 'actual-queue-incomplete'
  | 'slot-not-found'
  | 'no-pending-entry-and-no-level-change';

export const INTERMEDIATE_LEVEL_COMPLETED_REASON_CODE = 'intermediate-level-observed-completed-awaiting-next-level';

const { OBSERVED_PENDING, OBSERVED_COMPLETED } = ATTEMPT_OUTCOME_CODE;
const DISPATCH_EVIDENCE_CODES = ['click-dispatched', 'dispatch-unknown'];

/** Neither a missing entry nor an unchanged level is ever taken for a press that failed. */
export function reconcileAttemptAgainstFreshObservation(
  attempt: OpenAttempt,
  observation: FreshBuildObservation | null,
): AttemptReconciliation {
  if (!observation) return { definite: false, reason: 'reobservation-failed', correlation: null };
  const { nextAttempt } = attempt;
  const { correlation, reconciled, actualQueue, slot, concern, isCompleted } = examine(attempt, observation);
  const open = (reason: UnsettledReason) => ({ definite: false, reason, correlation }) as const;

  // This comes before the queue is searched: while an unclear entry may concern the attempt, only
  // a level already reached settles it.
  if (concern.blocking) {
    if (slot && isCompleted) return { ...observedCompleted(attempt.task, slot, reconciled.slots), correlation };
    return { ...open('reconciliation-incomplete'), unclearQueueEntries: summarizeUnclearQueueEntries(concern.entries) };
  }
  // In an incomplete queue a missing entry proves nothing, so the attempt stays open before any
  // search.
  if (!actualQueue.complete) return open('actual-queue-incomplete');
  if (!slot) return open('slot-not-found');
  // Slot and level must both match: an entry for level 5 does not settle an attempt at level 6 on
  // the same slot.
  const pending = actualQueue.entries.find(
    ({ slotId, targetLevel }) => slotId === slot.slotId && targetLevel === nextAttempt.attemptedTargetLevel,
  );
  if (pending) return { ...observedPending(pending), correlation };
  // An unread level counts as 0. With level 5 attempted, an observed 4 stays open, while 5 or more
  // goes on as completed.
  if ((slot.observedLevel ?? 0) < nextAttempt.attemptedTargetLevel) return open('no-pending-entry-and-no-level-change');
  // No entry for the attempt is pending at this point, so no link to one is handed on.
  return { ...observedCompleted(attempt.task, slot, reconciled.slots), correlation: null };
}

export function explainAttemptUnreadViewNeed(
  attempt: OpenAttempt,
  observation: FreshBuildObservation,
): UnreadViewNeed | null {
  const { reconciled, concern, isCompleted } = examine(attempt, observation);
  // A reached level answers the question, so no further view is needed.
  if (isCompleted) return null;
  const entries = canUnreadViewResolveBlocking(reconciled, observation.observedViews, concern);
  return needOf('queue-entry-concerns-attempt', null, entries);
}

/** The game's queue as it was just before the press, kept with the attempt over any restart. */
export function readPreDispatchActualQueue({ evidenceRefs }: BuildAttemptRecord): ActualBuildQueue | null {
  const queues = evidenceRefs
    .filter(({ code }) => DISPATCH_EVIDENCE_CODES.includes(code))
    .map(({ details }) => details?.preDispatchActualQueue);
  // The last usable queue in the evidence wins; refs without one, or with one of another shape,
  // are passed over.
  return queues.findLast(isStoredQueue) ?? null;
}

export function isNewCorrelationEvidence(
  stored: BuildQueueCorrelation | null,
  candidate: BuildQueueCorrelation,
): boolean {
  // The same entry seen again is news only when it brings a finishing time that the stored link
  // lacked. This keeps repeated reads from counting as new evidence.
  if (!stored || stored.queueEntryId !== candidate.queueEntryId) return true;
  return !stored.finishesAt && candidate.finishesAt !== null;
}

function examine(attempt: OpenAttempt, observation: FreshBuildObservation) {
  const { scope, nextAttempt, preDispatchActualQueue: beforeQueue, knownCorrelations, now } = attempt;
  const afterQueue = buildRawActualQueue(scope.villageId, observation);
  // Without a queue from before the press there is nothing to compare with, so the result is null
  // and only the known links are used.
  const correlation =
    beforeQueue &&
    correlateDispatchedAttemptToQueueEntry({ beforeQueue, afterQueue, attempt: nextAttempt, correlatedAt: now })
      .correlation;
  // The new link is added before the reconciliation, so this same read is already interpreted with
  // it. The raw queue serves only to find the link; the decisions rest on the reconciled one.
  const correlations = correlation ? [...knownCorrelations, correlation] : knownCorrelations;
  const { reconciled, actualQueue } = reconcileObservation(scope, observation, correlations);
  // The slot may be undefined here, and the callers have to allow for that.
  const slot = reconciled.slots.find(({ slotId }) => slotId === nextAttempt.slotId);
  return {
    correlation,
    reconciled,
    actualQueue,
    slot,
    concern: findUnclearQueueEntriesBlockingAttempt(reconciled, nextAttempt),
    isCompleted: completedLevelOf(slot, nextAttempt.buildingKey) >= nextAttempt.attemptedTargetLevel,
  };
}

function observedPending(entry: ActualBuildQueueEntry): SettledAttempt {
  // Position and entry id are given only when the entry's pairing with the slot is proven;
  // otherwise they are null, and slotSource still tells where the slot came from.
  const isProven = isActualEntrySlotPairingProven(entry);
  const details = {
    slotId: entry.slotId,
    queuePosition: isProven ? entry.queuePosition : null,
    queueEntryId: isProven ? entry.queueEntryId : null,
    slotSource: entry.slotSource,
  };
  return {
    definite: true,
    code: OBSERVED_PENDING,
    outcome: { code: OBSERVED_PENDING, details },
    transition: { to: 'waiting', reason: { code: ATTEMPT_OBSERVED_PENDING_REASON_CODE, details } },
  };
}

function observedCompleted(
  task: BotBuildTask,
  { slotId, observedLevel }: ReconciledSlot,
  slots: readonly ReconciledSlot[],
): SettledAttempt {
  // The target here is the task's, not the attempt's. An upgrade to level 5 whose press brought
  // level 3 is a completed attempt, yet its task goes back to waiting with 3 observed and 5 as the
  // target.
  const details = { observedLevel, targetLevel: task.action.targetLevel };
  return {
    definite: true,
    code: OBSERVED_COMPLETED,
    outcome: { code: OBSERVED_COMPLETED, details: { slotId, observedLevel } },
    transition: isFullTargetSatisfied(task, slots)
      ? { to: 'completed', evidence: { code: 'full-target-observed-satisfied', details } }
      : { to: 'waiting', reason: { code: INTERMEDIATE_LEVEL_COMPLETED_REASON_CODE, details } },
  };
}

/**
 * Stored details have no known type, so the outline is checked before use: a record whose entries
 * are an array of records. The fields within an entry are not looked at.
 */
function isStoredQueue(raw: unknown): raw is ActualBuildQueue {
  return isRecord(raw) && Array.isArray(raw.entries) && raw.entries.every(isRecord);
}
