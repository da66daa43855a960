/*
 * Answers questions about a village's stored build queue and turns store failures into values the
 * caller can show. Work state, queue status and order mode report a failure in their answer, while
 * the time lists and the head preview fall back to an empty list or null. The queue status is the
 * one answer that is cached, keyed by the envelope object the store returns. The head preview
 * needs both the envelope and the order mode, so it builds on the order mode read-out.
 */
import { errorCode, safeErrorMessage } from '../../../utils/errors.ts';
import { readOr } from '../../../utils/readOr.ts';
import { readAttemptFinishesAt, readAttemptsToCheckForCancellation } from '../decide/externalCancellation.ts';
import { readMarketDeliveryRecheckAt } from '../decide/marketDeliveryWait.ts';
import { type DurableBuildHeadPreview, previewHead } from '../decide/passive/headPreview.ts';
import { bindApprovals } from '../decide/taskApproval.ts';
import { type BotBuildTaskQueueProjection, projectBotBuildTaskQueueForUi } from '../store/queueProjection.ts';
import { BotBuildTaskStoreError } from '../store/storeError.ts';
import type { BotBuildTaskStore } from '../store/storeTypes.ts';
import { isBotBuildTaskActive } from '../tasks/botBuildTaskBuckets.ts';
import type { BuildQueueOrderMode } from '../tasks/queueOrderMode.ts';
import type { BotBuildTaskStoreEnvelope, BuildScope } from '../tasks/taskEnvelope.ts';

/** A village's building as its files tell it. None of these touches the page, takes a lock, writes or throws. */
export type BuildReadOuts = {
  getDurableBuildWorkPendingState(scope: BuildScope): DurableBuildWorkPendingState;
  /** When the ordered constructions end; in the order of the tasks, past times included. */
  getDurableBuildAttemptFinishTimes(scope: BuildScope): string[];
  /**
   * Tasks without a recheck time are left out, so the list can be shorter than the queue. An
   * unreadable queue gives an empty list.
   */
  getDurableBuildMarketDeliveryRecheckTimes(scope: BuildScope): string[];
  /**
   * Null when the queue is absent or unreadable, and also when its order mode can't be read.
   */
  getDurableBuildHeadPreview(scope: BuildScope): DurableBuildHeadPreview | null;
  getDurableBuildTaskQueueStatus(scope: BuildScope): BotBuildTaskQueueProjection;
  getDurableBuildQueueOrderModeStatus(scope: BuildScope): QueueOrderModeStatus;
};

type DurableBuildWorkPendingState = {
  hasPendingWork: boolean;
  /**
   * One held task and no active one gives true; one held beside one active gives false. An empty
   * queue gives false as well.
   */
  onlyHeldTasks: boolean;
  /** The queue could not be read. */
  failedClosed: boolean;
  errorCode: string | null;
};

type QueueOrderModeStatus =
  | { orderMode: BuildQueueOrderMode; error: null }
  | { orderMode: null; error: { code: string; message: string | null } };

export function createBuildReadOuts(
  taskStore: Pick<BotBuildTaskStore, 'loadScopedQueue' | 'loadScopedQueueOrderMode'>,
): BuildReadOuts {
  // The store answers the same record while a file is unchanged, and the status asks for every village at every poll.
  const projections = new WeakMap<BotBuildTaskStoreEnvelope, BotBuildTaskQueueProjection>();
  // Makes an unreadable queue and an absent one look the same, so it suits just the read-outs that
  // need not tell them apart.
  const loadOrNull = (scope: BuildScope) => readOr(() => taskStore.loadScopedQueue(scope).envelope, null);

  function getDurableBuildQueueOrderModeStatus(scope: BuildScope): QueueOrderModeStatus {
    try {
      return { orderMode: taskStore.loadScopedQueueOrderMode(scope).orderMode, error: null };
    } catch (error) {
      // An error without a code still gets one, so a null orderMode comes with a code to show.
      const code = errorCode(error) ?? 'order-mode-unreadable';
      return { orderMode: null, error: { code, message: safeErrorMessage(error) } };
    }
  }

  return {
    getDurableBuildQueueOrderModeStatus,

    getDurableBuildWorkPendingState(scope) {
      try {
        // An absent envelope is an empty queue and no failure: both flags are false and
        // failedClosed stays false.
        const tasks = taskStore.loadScopedQueue(scope).envelope?.tasks ?? [];
        const hasPendingWork = tasks.some(isBotBuildTaskActive);
        const onlyHeldTasks = !hasPendingWork && tasks.some(({ lifecycle }) => lifecycle.status === 'held');
        return { hasPendingWork, onlyHeldTasks, failedClosed: false, errorCode: null };
      } catch (error) {
        // No pending work here means unknown, not finished. A caller has to look at failedClosed
        // before trusting the two flags.
        return {
          hasPendingWork: false,
          onlyHeldTasks: false,
          failedClosed: true,
          errorCode: readStoreErrorCode(error),
        };
      }
    },

    getDurableBuildAttemptFinishTimes(scope) {
      // The defaults cover an unreadable queue, for which the result is an empty list.
      const { tasks = [], taskMeta = {} } = loadOrNull(scope) ?? {};
      return tasks
        .filter(isBotBuildTaskActive)
        .flatMap(({ id }) => readAttemptsToCheckForCancellation(taskMeta[id]))
        .flatMap((attempt) => readAttemptFinishesAt(attempt) ?? []);
    },

    getDurableBuildMarketDeliveryRecheckTimes: (scope) =>
      loadOrNull(scope)?.tasks.flatMap((task) => readMarketDeliveryRecheckAt(task) ?? []) ?? [],

    getDurableBuildHeadPreview(scope) {
      const envelope = loadOrNull(scope);
      const orderMode = envelope && getDurableBuildQueueOrderModeStatus(scope).orderMode;
      // The chain stops at the first null, so the approvals are bound and the head previewed only
      // with both parts at hand.
      return envelope && orderMode && previewHead(bindApprovals(envelope, scope), orderMode);
    },

    getDurableBuildTaskQueueStatus(scope) {
      try {
        const load = taskStore.loadScopedQueue(scope);
        // The lookup goes by object identity, so an equal but newly loaded envelope is projected
        // again. A load without an envelope is projected at each call, as there is no object to
        // key it by.
        const projection = (load.envelope && projections.get(load.envelope)) ?? projectBotBuildTaskQueueForUi(load);
        if (load.envelope) projections.set(load.envelope, projection);
        return projection;
      } catch (error) {
        // The projection takes an Error as well as a load, so a thrown value of another kind is
        // wrapped first.
        return projectBotBuildTaskQueueForUi(error instanceof Error ? error : new Error(String(error)));
      }
    },
  };
}

/**
 * Gives a code for the store's own errors alone. A file system error is unknown here even if it
 * has a code, unlike in the order mode read-out.
 */
export function readStoreErrorCode(error: unknown): string {
  return error instanceof BotBuildTaskStoreError ? error.code : 'unknown';
}
