import { asInteger, isRecord } from '../../../../utils/readers.ts';
import type { BotBuildTask } from '../../tasks/botBuildTask.ts';
import { isBotBuildTaskActive } from '../../tasks/botBuildTaskBuckets.ts';
import type { BuildQueueCorrelation } from '../../tasks/buildQueueCorrelation.ts';
import type { BuildQueueOrderMode } from '../../tasks/queueOrderMode.ts';
import { collectScopeQueueCorrelations } from '../../tasks/storedCorrelations.ts';
import type { BotBuildTaskMeta } from '../../tasks/taskMeta.ts';
import { ATTEMPT_OBSERVED_PENDING_REASON_CODE } from '../buildStrictLookAhead.ts';
import { findTaskRequiringReconciliation } from '../buildTaskSelectionPolicy.ts';
import type { SlotContext } from '../revalidation/effectiveSlotGuard.ts';
import { BUILD_EXECUTION_REVALIDATION_CODE } from '../revalidation/revalidationResult.ts';
import { findStrictSlotHold } from '../strictOrder.ts';
import type { ApprovedQueue } from '../taskApproval.ts';

/** What the next visit would work on, by the stored queue alone. It may move a visit, and never leads to a press. */
export type DurableBuildHeadPreview = {
  orderMode: BuildQueueOrderMode;
  /** A task with an open attempt would be taken before the head. */
  reconciliationPending: boolean;
  head: HeadPreviewCandidate;
  candidates: readonly HeadPreviewCandidate[];
  knownCorrelations: readonly BuildQueueCorrelation[];
  slotContext: SlotContext;
};

export type HeadPreviewCandidate = {
  task: BotBuildTask;
  approvalOk: boolean;
  slotHeld: boolean;
  /** The level that the game has queued for the task, as far as the task tells. */
  queuedTargetLevel: number | null;
};

/** Null without an active task. */
export function previewHead(queue: ApprovedQueue, orderMode: BuildQueueOrderMode): DurableBuildHeadPreview | null {
  const { tasks, taskMeta } = queue;
  const activeTasks = tasks.filter(isBotBuildTaskActive);
  const candidates = activeTasks.map((task) => ({
    task,
    approvalOk: queue.resolveTaskApprovalBinding(task).ok,
    slotHeld: findStrictSlotHold(queue, task) !== null,
    queuedTargetLevel: readStoredQueuedTargetLevel(task, taskMeta[task.id]),
  }));
  const [head] = candidates;
  if (!head) return null;
  return {
    orderMode,
    reconciliationPending: findTaskRequiringReconciliation(activeTasks, taskMeta) !== null,
    head,
    candidates,
    knownCorrelations: collectScopeQueueCorrelations(queue),
    slotContext: { tasks, taskMeta },
  };
}

function readStoredQueuedTargetLevel({ lifecycle: { reason } }: BotBuildTask, meta?: BotBuildTaskMeta): number | null {
  if (reason?.code === ATTEMPT_OBSERVED_PENDING_REASON_CODE) {
    return asInteger(meta?.attempts.at(-1)?.nextAttempt.attemptedTargetLevel);
  }
  if (reason?.code !== BUILD_EXECUTION_REVALIDATION_CODE.PENDING_CONSTRUCTION_AT_SLOT) return null;
  const { details } = reason;
  if (isRecord(details.queuedNextLevelRefused)) return null;
  return asInteger('queuedTopLevel' in details ? details.queuedTopLevel : details.inGameTargetLevel);
}
