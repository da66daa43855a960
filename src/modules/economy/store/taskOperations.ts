/*
 * Applies changes to stored tasks and their attempt journals, each as one read, change and save
 * inside `files.change`. Requests on a single task pass through `changeTask`, which settles faults
 * in the request first, finds the task, runs a small change function and saves only if that
 * function returned new objects. `changeAttempt` builds on it for changes to one journal entry.
 * Recovery works on the whole queue and so calls `files.change` itself. Refusals come back as
 * blockers and leave the stored queue as it was.
 */
import { isTimestamp } from '../../../utils/isoTime.ts';
import { jsonCopy } from '../../../utils/jsonCopy.ts';
import type { BotBuildTaskLifecycleResult } from '../tasks/botBuildTask.ts';
import { transitionBotBuildTask } from '../tasks/botBuildTaskLifecycle.ts';
import { recoverBotBuildTaskQueue } from '../tasks/botBuildTaskRecovery.ts';
import { ATTEMPT_OUTCOME_CODE, type BuildAttemptRecord } from '../tasks/buildAttempt.ts';
import { isValidReasonLikeShape } from '../tasks/reasonLike.ts';
import { transitionBotBuildTaskToReconciledCompletion } from '../tasks/reconciledCompletion.ts';
import type { BotBuildTaskMeta } from '../tasks/taskMeta.ts';
import { isAttemptPhase, isValidAttemptRecord } from './recordChecks.ts';
import {
  BOT_BUILD_TASK_STORE_ERROR_CODE as CODE,
  type StoreBlocker,
  type StoreErrorCode,
  storeBlocker,
} from './storeError.ts';
import type { AttemptScope, BotBuildTaskStore, TaskScope, TaskWriteResult } from './storeTypes.ts';
import { requireScope } from './tasksRoot.ts';
import { findStoredTask, NO_QUEUE, type StoredTask, type VillageFiles, withTask } from './villageFiles.ts';

type TaskOperations = Pick<
  BotBuildTaskStore,
  | 'recordTaskAttempt'
  | 'transitionScopedTask'
  | 'recordAttemptAndTransition'
  | 'updateTaskAttemptPhase'
  | 'resolveTaskAttemptOutcome'
  | 'applyReconciliationCompletion'
  | 'recoverScopedQueue'
>;

/**
 * Must hand back the same `task` and `meta` objects when nothing changed, since `changeTask`
 * compares by identity. It must not alter them in place, or the change would go unnoticed and
 * unsaved.
 */
type TaskChange = (stored: StoredTask) => StoredTask | StoreBlocker;

/** What a visit writes down. The store records and validates; it never judges whether evidence suffices. */
export function createTaskOperations(files: VillageFiles): TaskOperations {
  // The moved task and the longer journal are returned together, so one save holds both. If the
  // transition is refused, `moved` answers a blocker and the appended attempt is dropped with it.
  const recordAttemptAndTransition: TaskOperations['recordAttemptAndTransition'] = ({
    attempt,
    transition,
    ...scope
  }) =>
    changeTask(scope, attempt ? checkAttempt(attempt, scope) : null, ({ task, meta }) =>
      moved(
        transitionBotBuildTask(task, transition),
        attempt ? appendAttemptToMeta(meta, attempt) : meta,
        CODE.TRANSITION_FAILED,
      ),
    );

  return {
    recordAttemptAndTransition,
    // With a null attempt there is nothing to check, and the metadata passes through as the same
    // object.
    transitionScopedTask: (request) => recordAttemptAndTransition({ ...request, attempt: null }),

    // Sending the same attempt twice is harmless: the second call gets its old metadata back, so
    // it answers `changed: false` and saves nothing.
    recordTaskAttempt: ({ attempt, ...scope }) =>
      changeTask(scope, checkAttempt(attempt, scope), ({ task, meta }) => ({
        task,
        meta: appendAttemptToMeta(meta, attempt),
      })),

    // Evidence is added to what the attempt already has, never put in its place. Without an
    // `evidenceRef` the old list stays.
    updateTaskAttemptPhase: ({ phase, evidenceRef, updatedAt, ...scope }) =>
      changeAttempt(scope, checkPhaseUpdate(phase, evidenceRef, updatedAt), ({ evidenceRefs }) => ({
        phase,
        evidenceRefs: evidenceRef ? [...evidenceRefs, jsonCopy(evidenceRef)] : evidenceRefs,
        updatedAt,
      })),

    resolveTaskAttemptOutcome: ({ outcome, resolvedAt, ...scope }) =>
      changeAttempt(scope, checkOutcome(outcome, resolvedAt), () => ({
        outcome: jsonCopy(outcome),
        updatedAt: resolvedAt,
      })),

    // Evidence is not checked before the file is read. A refusal by the transition comes back
    // under its own code, with the transition's blocker in the details.
    applyReconciliationCompletion: ({ evidence, ...scope }) =>
      changeTask(scope, null, ({ task, meta }) =>
        moved(
          transitionBotBuildTaskToReconciledCompletion(task, evidence),
          meta,
          CODE.RECONCILIATION_COMPLETION_FAILED,
        ),
      ),

    recoverScopedQueue: ({ restartId, recoveredAt, ...scope }) =>
      files.change(scope, (stored, save) => {
        const untouched = { changed: false, transitions: [], ...NO_QUEUE };
        // A village without a queue has nothing to recover, so this is a success without changes,
        // not a refusal.
        if (!stored) return { ok: true, blocker: null, ...untouched };
        const recovery = recoverBotBuildTaskQueue({ envelope: stored.envelope, restartId, recoveredAt });
        if (!recovery.ok)
          return { ok: false, blocker: storeBlocker(CODE.RECOVERY_FAILED, recovery.blocker), ...untouched };
        const { changed, transitions, envelope } = recovery;
        // Without changes the loaded envelope and revision are answered as they are, and no new
        // revision is written.
        return { ok: true, blocker: null, changed, transitions, ...(changed ? save(envelope) : stored) };
      }),
  };

  /** `fault` is what is wrong with the request itself; then no file is touched. */
  function changeTask(scope: TaskScope, fault: StoreBlocker | null, change: TaskChange): TaskWriteResult {
    // Stands before the fault check, so a request that lacks its scope fails on that even when its
    // attempt is faulty too.
    requireScope(scope);
    if (fault) return refuse(fault);
    return files.change(scope, (stored, save) => {
      // A missing queue and a queue without this task both end in `TASK_NOT_FOUND`.
      const before = stored && findStoredTask(stored.envelope, scope.taskId);
      if (!before) return refuse(storeBlocker(CODE.TASK_NOT_FOUND, { taskId: scope.taskId }));
      const after = change(before);
      // A blocker is recognised by its `code` member, so a `StoredTask` must never get a member of
      // that name.
      if ('code' in after) return refuse(after);
      const changed = after.task !== before.task || after.meta !== before.meta;
      return { ok: true, blocker: null, changed, ...(changed ? save(withTask(stored.envelope, after)) : stored) };
    });
  }

  function changeAttempt(
    { attemptId, ...scope }: AttemptScope,
    fault: StoreBlocker | null,
    change: (attempt: BuildAttemptRecord) => Partial<BuildAttemptRecord>,
  ): TaskWriteResult {
    return changeTask(scope, fault, ({ task, meta }) => {
      const index = meta.attempts.findIndex((attempt) => attempt.attemptId === attemptId);
      // An unknown id gives index -1, and `attempts[-1]` is undefined, so the check below catches
      // it before `with` could throw a RangeError.
      const attempt = meta.attempts[index];
      if (!attempt) return storeBlocker(CODE.ATTEMPT_NOT_FOUND, { attemptId });
      // `with` copies the array and swaps one entry: at index 1 of three attempts, the first and
      // third stay the same objects. The metadata is a new object each time, so even an update
      // with equal values counts as changed and is saved.
      return { task, meta: { ...meta, attempts: meta.attempts.with(index, { ...attempt, ...change(attempt) }) } };
    });
  }
}

function moved(
  result: BotBuildTaskLifecycleResult,
  meta: BotBuildTaskMeta,
  failure: StoreErrorCode,
): ReturnType<TaskChange> {
  // The lifecycle's own blocker is kept inside the details, so the caller can still see why the
  // move was refused.
  return result.ok ? { task: result.task, meta } : storeBlocker(failure, { blocker: result.blocker });
}

/** An attempt that is in the journal already is not written again. */
function appendAttemptToMeta(meta: BotBuildTaskMeta, attempt: BuildAttemptRecord): BotBuildTaskMeta {
  // Compared by id alone: an attempt with a known id but other content leaves the first one in
  // place.
  if (meta.attempts.some(({ attemptId }) => attemptId === attempt.attemptId)) return meta;
  return { ...meta, attempts: [...meta.attempts, jsonCopy(attempt)] };
}

function checkAttempt(attempt: BuildAttemptRecord, { taskId, serverHost, villageId }: TaskScope): StoreBlocker | null {
  if (!isValidAttemptRecord(attempt)) return storeBlocker(CODE.ATTEMPT_INVALID);
  // A well-formed attempt may still belong to another task or village. All three members must
  // match, or it would land in the wrong journal.
  const isForThisTask =
    attempt.taskId === taskId && attempt.intendedServerHost === serverHost && attempt.intendedVillageId === villageId;
  return isForThisTask
    ? null
    : storeBlocker(CODE.ATTEMPT_INVALID, { reason: 'attempt scope/taskId does not match call scope' });
}

function checkPhaseUpdate(phase: string, evidenceRef: unknown, updatedAt: string): StoreBlocker | null {
  const invalid = (reason: string) => storeBlocker(CODE.ATTEMPT_PHASE_INVALID, { reason });
  if (!isAttemptPhase(phase)) return storeBlocker(CODE.ATTEMPT_PHASE_INVALID, { phase });
  // The shape is tested only when evidence was given; null and undefined pass as no evidence.
  if (evidenceRef && !isValidReasonLikeShape(evidenceRef)) return invalid('evidenceRef must be reason-like');
  return isTimestamp(updatedAt) ? null : invalid('updatedAt must be a caller-supplied ISO timestamp');
}

function checkOutcome(outcome: unknown, resolvedAt: string): StoreBlocker | null {
  // Resolving has to settle the attempt, so an outcome that is still `UNKNOWN` is refused like a
  // malformed one.
  if (!isValidReasonLikeShape(outcome) || outcome.code === ATTEMPT_OUTCOME_CODE.UNKNOWN) {
    return storeBlocker(CODE.OUTCOME_INVALID);
  }
  if (isTimestamp(resolvedAt)) return null;
  return storeBlocker(CODE.OUTCOME_INVALID, { reason: 'resolvedAt must be a caller-supplied ISO timestamp' });
}

function refuse(blocker: StoreBlocker): TaskWriteResult {
  return { ok: false, blocker, ...NO_QUEUE };
}
