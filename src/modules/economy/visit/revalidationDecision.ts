/*
 * Sends a judged task to the handler that stores what its revalidation decided. A safe candidate
 * must still pass the full-queue check and the troop wait before it reaches the press. Waiting and
 * blocked share one path through persistStop, which may change the status, while an invalid
 * revalidation blocks the task and stays a failed result. The capacity of the judgement is added
 * to the result at the end, whichever way was taken.
 */
import { type RevalidationResult, readFirstReason } from '../decide/revalidation/revalidationResult.ts';
import { isProvenFullQueue, type VillageRead } from '../decide/villageRead.ts';
import type { BotBuildTask } from '../tasks/botBuildTask.ts';
import type { Cycle, QueueCycle } from './cycle.ts';
import type { JudgedTask } from './decisionLines.ts';
import {
  type DurableOrchestrationResult,
  failResult,
  okResult,
  BUILD_DURABLE_ORCHESTRATION_RESULT as RESULT,
} from './orchestrationResult.ts';
import { handleSafeCandidate } from './press.ts';
import { handleAlreadySatisfied } from './satisfiedTasks.ts';
import { persistPreExecutionBlock } from './taskMoves.ts';
import { persistConstructionQueueFullWait, persistStop, persistTroopWait } from './taskWaits.ts';

/** Carries a judged task to its one stored decision: a press, a wait, a block or its completion. */
export async function handleRevalidationDecision(
  cycle: QueueCycle,
  judged: JudgedTask,
): Promise<DurableOrchestrationResult> {
  // Spread first, so the judged capacity replaces one that a handler may have set. After a press
  // it is still the capacity from before it.
  return { ...(await decide(cycle, judged)), capacity: judged.capacity };
}

export function handleWaitingOrBlocked(
  cycle: Cycle,
  task: BotBuildTask,
  revalidation: RevalidationResult,
  { observation, evaluatedAt, freshnessPolicy }: VillageRead,
): DurableOrchestrationResult {
  const { capturedAt, storageCapacity } = observation;
  const stop = {
    to: revalidation.decision === 'waiting' ? 'waiting' : 'blocked',
    reason: readFirstReason(revalidation) ?? { code: 'revalidation-non-safe-unspecified', details: {} },
    decidedAt: evaluatedAt,
    stockReadAt: capturedAt,
    capacity: storageCapacity,
  } as const;
  // The code follows the final status: a revalidation that said blocked for a lack of resources is
  // stored as waiting and answers REVALIDATION_WAITING.
  return persistStop(cycle, task, stop, ({ to, reason }) =>
    okResult(to === 'waiting' ? RESULT.REVALIDATION_WAITING : RESULT.REVALIDATION_BLOCKED, {
      taskId: task.id,
      actionType: task.action.type,
      reason,
      capturedAt,
      evaluatedAt,
      maxAgeMs: freshnessPolicy.maxAgeMs,
    }),
  );
}

async function decide(
  cycle: QueueCycle,
  { task, read, revalidation, capacity }: JudgedTask,
): Promise<DurableOrchestrationResult> {
  switch (revalidation.decision) {
    case 'safe-candidate':
      // Checked before the troops, so with a full queue the stored reason is the queue.
      if (isProvenFullQueue(capacity)) return persistConstructionQueueFullWait(cycle, task, capacity);
      // The press is reached on null alone. A troop wait that the store refused is a failed
      // result, not null, and so keeps the press from happening too.
      return persistTroopWait(cycle, task) ?? handleSafeCandidate(cycle, task, revalidation, read);
    case 'already-satisfied':
      return handleAlreadySatisfied(cycle, task, read);
    case 'waiting':
    case 'blocked':
      return handleWaitingOrBlocked(cycle, task, revalidation, read);
    case 'invalid': {
      const { blockers } = revalidation;
      const times = { capturedAt: read.observation.capturedAt, evaluatedAt: read.evaluatedAt };
      const result = failResult(RESULT.REVALIDATION_INVALID, { taskId: task.id, blockers, ...times });
      // The first blocker becomes the stored reason. With an empty list the result's own code
      // takes its place, so the block has a reason either way.
      return persistPreExecutionBlock(cycle, task, blockers[0] ?? { code: result.code }, result);
    }
  }
}
