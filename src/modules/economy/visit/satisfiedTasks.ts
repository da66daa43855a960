/*
 * Settles tasks whose target the village already shows. With completion evidence the task is
 * completed in the store; without it, unclear queue entries end in a failure, and otherwise the
 * task waits as partly satisfied. The other two functions apply this to the tasks of a walk that
 * were not selected, but just where the full target is reached.
 */
import { buildReconciliationCompletionEvidence, isFullTargetSatisfied } from '../decide/fullTarget.ts';
import { type BuildTaskWalkEntry, previewWalk } from '../decide/taskWalk.ts';
import type { VillageRead } from '../decide/villageRead.ts';
import type { BotBuildTask } from '../tasks/botBuildTask.ts';
import { hasUnresolvedAttempt } from '../tasks/taskMeta.ts';
import {
  findUnclearQueueEntriesBlockingAction,
  summarizeUnclearQueueEntries,
} from '../village/buildUnclearQueueEntries.ts';
import { INTERMEDIATE_LEVEL_SATISFIED_REASON_CODE } from './buildActivity.ts';
import type { Cycle, QueueCycle } from './cycle.ts';
import { logFinalDecision } from './decisionLines.ts';
import {
  failResult,
  okResult,
  type PlainResult,
  BUILD_DURABLE_ORCHESTRATION_RESULT as RESULT,
} from './orchestrationResult.ts';
import { concludeWith } from './taskMoves.ts';

/** Settles a task from the read alone: no attempt, and no history of a press that never was. */
export function handleAlreadySatisfied(cycle: Cycle, task: BotBuildTask, read: VillageRead): PlainResult {
  // Evidence exists for the full target alone; a null leads on to the checks for a level on the
  // way there.
  const evidence = buildReconciliationCompletionEvidence(task, read);
  if (evidence) {
    const { blocker } = cycle.taskStore.applyReconciliationCompletion({ ...cycle.scope, taskId: task.id, evidence });
    return blocker
      ? failResult(RESULT.RECONCILIATION_COMPLETION_FAILED, { blocker })
      : okResult(RESULT.ALREADY_SATISFIED_FULL);
  }

  // Nothing is written in this case. While an entry can't be placed, calling the level reached
  // would be a guess, so the task keeps its status.
  const { blocking, entries } = findUnclearQueueEntriesBlockingAction(read.reconciled, task.action);
  if (blocking) {
    const unclearQueueEntries = summarizeUnclearQueueEntries(entries);
    return failResult(RESULT.OBSERVATION_FAILED, { reason: 'reconciliation-incomplete', unclearQueueEntries });
  }
  const reason = { code: INTERMEDIATE_LEVEL_SATISFIED_REASON_CODE, details: { targetLevel: task.action.targetLevel } };
  return concludeWith(cycle, task, { to: 'waiting', reason }, okResult(RESULT.ALREADY_SATISFIED_PARTIAL));
}

/** Closes in passing what the game has completed anyway. */
export function completeUnselectedSatisfiedEntries(
  cycle: Cycle,
  walk: readonly BuildTaskWalkEntry[],
  read: VillageRead,
): void {
  for (const { task, revalidation } of walk) {
    // The selected task gets its own decision elsewhere in the visit, and settling it here would
    // store a second one.
    if (task.id === cycle.selection.taskId || revalidation?.decision !== 'already-satisfied') continue;
    // Without this check a partly satisfied task would reach the waiting branch of
    // handleAlreadySatisfied, and a task nobody selected would change status.
    if (!isFullTargetSatisfied(task, read.reconciled.slots)) continue;
    logFinalDecision(cycle, task.id, handleAlreadySatisfied(cycle, task, read));
  }
}

export function completeStrictSatisfiedTasks(cycle: QueueCycle, read: VillageRead): void {
  const { queue } = cycle;
  // A task with an open attempt is left out, because completing it from the read alone would
  // bypass the settlement of its press.
  const settled = previewWalk(queue, read).filter(({ task }) => !hasUnresolvedAttempt(queue.taskMeta[task.id]));
  completeUnselectedSatisfiedEntries(cycle, settled, read);
}
