/*
 * Runs a visit from its input to its result. It checks the input, recovers the queue from the
 * store, reads the order mode and binds the approvals, and then hands over to the strict cycle,
 * the flexible cycle or the reconciliation of an open attempt. The steps share one cycle object:
 * they note the chosen task and its timing in `selection`, which is read again at the end for the
 * log and the result. Failures while the store is first read become results, and later throws
 * reject the visit.
 */
import { safeErrorMessage } from '../../../utils/errors.ts';
import {
  BUILD_TASK_SELECTION_RULE,
  findTaskRequiringReconciliation,
  selectStrictHeadTask,
} from '../decide/buildTaskSelectionPolicy.ts';
import { bindApprovals } from '../decide/taskApproval.ts';
import { stopVisitObservation } from '../reading/visitObservation.ts';
import { isBotBuildTaskActive } from '../tasks/botBuildTaskBuckets.ts';
import type { BuildQueueOrderMode } from '../tasks/queueOrderMode.ts';
import type { BotBuildTaskStoreEnvelope } from '../tasks/taskEnvelope.ts';
import { beginCycle, type Cycle, type DurableOrchestrationInput, type OrchestrationDeps } from './cycle.ts';
import { logFinalDecision, selectTask } from './decisionLines.ts';
import { runFlexibleTaskCycle, selectWalkedTask } from './flexibleCycle.ts';
import { publishLoadedVillagePage } from './freshObservation.ts';
import { reconcileUnresolvedAttempt } from './openAttempt.ts';
import {
  type DurableOrchestrationResult,
  failResult,
  okResult,
  type PlainResult,
  BUILD_DURABLE_ORCHESTRATION_RESULT as RESULT,
} from './orchestrationResult.ts';
import { readStoreErrorCode } from './readOuts.ts';
import { runStrictTaskCycle } from './strictCycle.ts';

export type BuildOrchestrator = {
  /**
   * Carries one task of one village to one decision, with one press at most. It rejects only when the store throws on
   * a write, or the executor after its press; an attempt that was written down then stays open.
   */
  runDurableBuildOrchestrationCycle(input: DurableOrchestrationInput): Promise<DurableOrchestrationResult>;
};

export function createBuildOrchestrator(deps: OrchestrationDeps): BuildOrchestrator {
  return {
    async runDurableBuildOrchestrationCycle(input) {
      // This comes before the cycle begins, so bad input touches neither the store nor the page
      // and leaves nothing to stop.
      const field = findInvalidField(input);
      if (field) return failResult(RESULT.INPUT_INVALID, { field });

      const cycle = beginCycle(deps, input);
      const { visit, selection } = cycle;
      // The observation is stopped whether the cycle returns or rejects. After a rejection nothing
      // below runs, so there is no final line for that visit.
      const result = await runSelectedTaskCycle(cycle).finally(() => stopVisitObservation(visit.observation));
      // The task id is filled in while the cycle runs. It stays empty when the visit ended before
      // a task was chosen, as with an empty queue or a store error, and then no page is read and
      // nothing is logged.
      if (selection.taskId) {
        if (!visit.published) await publishLoadedVillagePage(cycle);
        logFinalDecision(cycle, selection.taskId, result, selection.externalDestruction);
      }
      return selection.resourceTiming ? { ...result, resourceTiming: selection.resourceTiming } : result;
    },
  };
}

async function runSelectedTaskCycle(begun: Cycle): Promise<DurableOrchestrationResult> {
  const recovered = recoverQueue(begun);
  // Only a failure has a `code`, which is how it is told from a recovered envelope.
  if ('code' in recovered) return recovered;
  const { envelope } = recovered;
  const activeTasks = envelope?.tasks.filter(isBotBuildTaskActive) ?? [];
  const head = selectStrictHeadTask(activeTasks);
  if (!envelope || !head) {
    begun.onTaskSelection({ candidates: 0, selectedTaskId: null });
    return okResult(RESULT.NO_TASKS);
  }
  const orderMode = readVillageOrderMode(begun);
  if (typeof orderMode !== 'string') return orderMode;

  // The copy is shallow, so `selection` and `visit` are the same objects as in `begun`. What later
  // steps write into them reaches the caller, and a deep copy here would lose it.
  const cycle = { ...begun, queue: bindApprovals(envelope, begun.scope) };
  // A task with an unsettled attempt goes before the head in both modes. Its press may have
  // reached the game, and another press before that is known could order a level twice.
  const unsettled = findTaskRequiringReconciliation(activeTasks, envelope.taskMeta);
  const openAttempt = unsettled && envelope.taskMeta[unsettled.id]?.attempts.at(-1);
  const task = unsettled ?? head;
  if (orderMode === 'flexible') {
    // The flexible walk chooses and reports its own task, so nothing is selected before it. With
    // an open attempt there is no choice to make, and the selection is reported as a walk that
    // checked 0 tasks.
    if (!openAttempt) return runFlexibleTaskCycle(cycle, head);
    selectWalkedTask(cycle, task, { checked: 0, rule: BUILD_TASK_SELECTION_RULE.UNRESOLVED_ATTEMPT, skipped: [] });
  } else {
    cycle.onTaskSelection({ candidates: activeTasks.length, selectedTaskId: task.id });
    selectTask(cycle, task);
  }
  return openAttempt ? reconcileUnresolvedAttempt(cycle, task, openAttempt) : runStrictTaskCycle(cycle, head);
}

/**
 * The store can refuse in two ways, by returning a blocker or by throwing. Both become a store
 * error, with the blocker or the error's code and message as details. A null envelope is no
 * failure and leads to the answer for no tasks.
 */
function recoverQueue(cycle: Cycle): { envelope: BotBuildTaskStoreEnvelope | null } | PlainResult {
  const { taskStore, scope, restartId, now: recoveredAt } = cycle;
  try {
    const { envelope, blocker } = taskStore.recoverScopedQueue({ ...scope, restartId, recoveredAt });
    return blocker ? failResult(RESULT.STORE_ERROR, { blocker }) : { envelope };
  } catch (error) {
    return failResult(RESULT.STORE_ERROR, describeStoreError(error));
  }
}

function readVillageOrderMode({ taskStore, scope }: Cycle): BuildQueueOrderMode | PlainResult {
  try {
    return taskStore.loadScopedQueueOrderMode(scope).orderMode;
  } catch (error) {
    // The source tells this failure from one of the queue itself, as both have the same result
    // code.
    return failResult(RESULT.STORE_ERROR, { ...describeStoreError(error), source: 'order-mode' });
  }
}

function describeStoreError(error: unknown) {
  return { errorCode: readStoreErrorCode(error), message: safeErrorMessage(error) };
}

/**
 * Returns the name of the first unusable field, or null. An empty string counts as not given, and
 * `now` has to be a date that can be parsed. A maximum age of 0 is accepted, while a negative one,
 * NaN or infinity is refused.
 */
function findInvalidField(input: DurableOrchestrationInput): keyof DurableOrchestrationInput | null {
  const empty = (['intendedServerHost', 'intendedVillageId', 'restartId'] as const).find((field) => !input[field]);
  if (empty) return empty;
  if (Number.isNaN(Date.parse(input.now))) return 'now';
  const { maxAgeMs } = input.freshnessPolicy;
  return Number.isFinite(maxAgeMs) && maxAgeMs >= 0 ? null : 'freshnessPolicy';
}
