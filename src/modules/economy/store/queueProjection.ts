/*
 * Turns what a queue load gave, or the error it threw, into the plain shape that the status shows.
 * A failed load, a missing queue and a loaded one are three separate answers. For a loaded queue
 * the tasks are passed on as they are, and next to them stands a summary of each task's latest
 * attempt, recovery and gold mark. Nothing is read from disk or changed here.
 */
import { errorCode } from '../../../utils/errors.ts';
import { isTimestamp } from '../../../utils/isoTime.ts';
import { isNonEmptyText } from '../../../utils/readers.ts';
import { isCancellationCheckRetired, readPendingCancellationMarker } from '../tasks/attemptCancellation.ts';
import type { BotBuildTask } from '../tasks/botBuildTask.ts';
import type { BuildAttemptRecord } from '../tasks/buildAttempt.ts';
import type { BuildQueueCorrelation } from '../tasks/buildQueueCorrelation.ts';
import { collectScopeQueueCorrelations, readAttemptQueueCorrelation } from '../tasks/storedCorrelations.ts';
import { type BotBuildTaskMeta, type GoldMarkSource, hasUnresolvedAttempt } from '../tasks/taskMeta.ts';
import { BOT_BUILD_TASK_STORE_ERROR_CODE } from './storeError.ts';
import type { QueueLoadResult } from './storeTypes.ts';

/** A village's stored queue as the status shows it. */
export type BotBuildTaskQueueProjection = {
  /**
   * False for a missing queue and for a failed load alike; `error` tells the two apart.
   */
  readonly initialized: boolean;
  readonly tasksByVillageId: Readonly<Record<string, readonly BotBuildTask[]>>;
  /**
   * Left out together with `queueCorrelations` when there is no loaded queue.
   */
  readonly executionMetaByTaskId?: Readonly<Record<string, BotBuildTaskExecutionMeta>>;
  readonly queueCorrelations?: readonly BuildQueueCorrelation[];
  readonly error: { readonly code: string; readonly message: string } | null;
};

export type BotBuildTaskExecutionMeta = {
  readonly latestAttemptId: string | null;
  readonly latestAttemptOutcomeCode: string | null;
  readonly latestAttemptQueueEntryId: string | null;
  readonly latestAttemptFinishesAt: string | null;
  /**
   * `unconfirmed` while a cancellation marker is pending, `destroyed` once its check is retired,
   * null when neither holds.
   */
  readonly latestAttemptCancellationEvidence: 'destroyed' | 'unconfirmed' | null;
  readonly attemptCount: number;
  /**
   * Covers what `hasUnresolvedAttempt` finds in the metadata as a whole, unlike the `latest`
   * fields, which describe one attempt.
   */
  readonly unresolvedAttempt: boolean;
  readonly recoveryRequiresResolution: boolean;
  readonly finishWithGold: boolean;
  readonly goldMarkSource: GoldMarkSource | null;
};

/** Takes what a load answered, or what it threw. The tasks are the store's own records, which nobody changes. */
export function projectBotBuildTaskQueueForUi(load: QueueLoadResult | Error): BotBuildTaskQueueProjection {
  if (load instanceof Error) {
    // An error without a code of its own is reported as an invalid envelope, so the status has a
    // code to show in either case.
    const code = errorCode(load) || BOT_BUILD_TASK_STORE_ERROR_CODE.INVALID_ENVELOPE;
    return { initialized: false, tasksByVillageId: {}, error: { code, message: load.message } };
  }
  const { envelope } = load;
  // A village without a queue file is no failure, hence no error.
  if (!envelope) return { initialized: false, tasksByVillageId: {}, error: null };
  return {
    initialized: true,
    tasksByVillageId: { [envelope.villageId]: envelope.tasks },
    executionMetaByTaskId: Object.fromEntries(
      envelope.tasks.map(({ id }) => [id, projectExecutionMetaForUi(envelope.taskMeta[id])]),
    ),
    queueCorrelations: collectScopeQueueCorrelations(envelope),
    error: null,
  };
}

/**
 * Accepts missing metadata, so a task without any still gets a full summary: null for the texts, 0
 * attempts and false for the recovery and gold flags.
 */
function projectExecutionMetaForUi(meta: BotBuildTaskMeta | undefined): BotBuildTaskExecutionMeta {
  // Attempts are kept oldest first, so the last is the latest; an empty list gives undefined,
  // which the reads below allow for.
  const latest = meta?.attempts.at(-1);
  const { queueEntryId, finishesAt } = readAttemptQueueCorrelation(latest) ?? {};
  // The queue entry id and finish time are checked before they are shown: an empty id or a text
  // that is no timestamp becomes null. Recovery and gold count only when exactly true.
  return {
    latestAttemptId: latest?.attemptId ?? null,
    latestAttemptOutcomeCode: latest?.outcome?.code ?? null,
    latestAttemptQueueEntryId: isNonEmptyText(queueEntryId) ? queueEntryId : null,
    latestAttemptFinishesAt: isTimestamp(finishesAt) ? finishesAt : null,
    latestAttemptCancellationEvidence: readAttemptCancellationEvidence(latest),
    attemptCount: meta?.attempts.length ?? 0,
    unresolvedAttempt: hasUnresolvedAttempt(meta),
    recoveryRequiresResolution: meta?.recovery?.requiresResolution === true,
    finishWithGold: meta?.finishWithGold === true,
    goldMarkSource: meta?.goldMarkSource ?? null,
  };
}

/**
 * The retired check is asked first, so it wins even if a pending marker can still be read from the
 * same attempt.
 */
function readAttemptCancellationEvidence(attempt: BuildAttemptRecord | undefined): 'destroyed' | 'unconfirmed' | null {
  if (isCancellationCheckRetired(attempt)) return 'destroyed';
  return readPendingCancellationMarker(attempt) ? 'unconfirmed' : null;
}
