/*
 * Settles a press whose outcome is still unknown by comparing the attempt with a fresh read of the
 * village. New evidence that links the attempt to a queue entry is stored first, whatever the
 * verdict. A definite verdict then closes the attempt and moves the task, while an uncertain one
 * leaves both open and returns the reason. The two write helpers are exported for use elsewhere
 * and rely on the cycle for the scope and the time.
 */
import {
  explainAttemptUnreadViewNeed,
  isNewCorrelationEvidence,
  type OpenAttempt,
  readPreDispatchActualQueue,
  reconcileAttemptAgainstFreshObservation,
  type SettledAttempt,
} from '../decide/attemptSettlement.ts';
import { resolveAttemptView } from '../decide/observationViews.ts';
import { reconcileObservation } from '../decide/villageRead.ts';
import type { BotBuildTask } from '../tasks/botBuildTask.ts';
import type { BuildAttemptRecord } from '../tasks/buildAttempt.ts';
import type { BuildQueueCorrelation } from '../tasks/buildQueueCorrelation.ts';
import {
  collectScopeQueueCorrelations,
  readAttemptQueueCorrelation,
  toCorrelationEvidenceRef,
} from '../tasks/storedCorrelations.ts';
import { type Cycle, type QueueCycle, readCapacity } from './cycle.ts';
import { observeVillageForDecisions } from './freshObservation.ts';
import {
  type DurableOrchestrationResult,
  okResult,
  type PlainResult,
  BUILD_DURABLE_ORCHESTRATION_RESULT as RESULT,
} from './orchestrationResult.ts';
import { concludeWith } from './taskMoves.ts';

/** All that a visit does while a press is unaccounted for: it looks, and never presses again. */
export async function reconcileUnresolvedAttempt(
  cycle: QueueCycle,
  task: BotBuildTask,
  attempt: BuildAttemptRecord,
): Promise<DurableOrchestrationResult> {
  const { scope, now } = cycle;
  const { attemptId, nextAttempt } = attempt;
  // The links of the whole queue are gathered, not just this task's, so an entry already tied to
  // another attempt can be recognised.
  const knownCorrelations = collectScopeQueueCorrelations(cycle.queue);
  const preDispatchActualQueue = readPreDispatchActualQueue(attempt);
  const open: OpenAttempt = { scope, task, nextAttempt, preDispatchActualQueue, knownCorrelations, now };
  const view = resolveAttemptView(nextAttempt);
  const observed = await observeVillageForDecisions(cycle, {
    views: [view],
    finalView: view,
    explainUnreadViewNeed: (observation) => explainAttemptUnreadViewNeed(open, observation),
  });
  const observation = observed.ok ? observed.observation : null;

  // The comparison runs even after a failed read, with null in place of the observation, so the
  // settlement itself names the reason for staying uncertain.
  const settlement = reconcileAttemptAgainstFreshObservation(open, observation);
  const { correlation } = settlement;
  const stored = readAttemptQueueCorrelation(attempt);
  // Repeated visits may find the same link again; only evidence that is new against the stored one
  // is written.
  if (correlation && isNewCorrelationEvidence(stored, correlation))
    persistQueueCorrelation(cycle, attempt, correlation);
  if (settlement.definite) {
    const reconciled = okResult(RESULT.UNRESOLVED_ATTEMPT_RECONCILED, { attemptId });
    return closeAttempt(cycle, task, attemptId, settlement, reconciled);
  }

  const { reason, unclearQueueEntries } = settlement;
  // A link found now goes before the stored one, and null means that neither visit has tied the
  // attempt to an entry.
  const correlatedQueueEntryId = correlation?.queueEntryId ?? stored?.queueEntryId ?? null;
  const details = { attemptId, reason, correlatedQueueEntryId, ...(unclearQueueEntries && { unclearQueueEntries }) };
  const result = okResult(RESULT.UNRESOLVED_ATTEMPT_STILL_UNCERTAIN, details);
  // Capacity is added only when a read succeeded and the reconciliation was the part left
  // incomplete. Then the wait is put down to a queue entry that could not be attributed.
  if (!observation || reason !== 'reconciliation-incomplete') return result;
  const read = { ...reconcileObservation(scope, observation, knownCorrelations), evaluatedAt: observation.capturedAt };
  return { ...result, capacity: readCapacity(cycle, read, { unattributedQueueWait: true }) };
}

export function persistQueueCorrelation(
  { taskStore, scope, now }: Cycle,
  { taskId, attemptId, phase }: BuildAttemptRecord,
  correlation: BuildQueueCorrelation,
): void {
  const evidenceRef = toCorrelationEvidenceRef(correlation);
  // The phase is written back as the record holds it, so this call adds evidence without moving
  // the attempt forward. The caller must pass a current record, or an older phase would be
  // written.
  taskStore.updateTaskAttemptPhase({ ...scope, taskId, attemptId, phase, evidenceRef, updatedAt: now });
}

/** The outcome is written first: it stays settled even when the task's move is refused. */
export function closeAttempt(
  cycle: Cycle,
  task: BotBuildTask,
  attemptId: string,
  { outcome, transition }: SettledAttempt,
  result: PlainResult,
): PlainResult {
  const { taskStore, scope, now: resolvedAt } = cycle;
  // The outcome is stored under the attempt's own id and stamped with the cycle's time. The task's
  // move follows, and concludeWith decides what is returned from it and the prepared result.
  taskStore.resolveTaskAttemptOutcome({ ...scope, taskId: task.id, attemptId, outcome, resolvedAt });
  return concludeWith(cycle, task, transition, result);
}
