/*
 * Carries out the owner's requests on a village's queue: removing, resuming, marking for gold and
 * clearing. A request about one task goes through a shared path that finds the task and asks a
 * callback for a decision, which is a set of changes, a refusal or null. Only changes are saved,
 * and the answer tells whether there were any. Clearing goes over the whole queue in one change
 * instead. Each decision is made inside files.change, on the queue handed to it there.
 */
import { BUILD_ACTION_TYPE } from '../../../game/catalog/buildAction.ts';
import { isTimestamp } from '../../../utils/isoTime.ts';
import { isAttemptAwaitingCancellationCheck } from '../tasks/attemptCancellation.ts';
import { BOT_BUILD_TASK_RESUME_REASON_CODE, type BotBuildTaskStatus, isTerminalTask } from '../tasks/botBuildTask.ts';
import { transitionBotBuildTask } from '../tasks/botBuildTaskLifecycle.ts';
import { ATTEMPT_OUTCOME_CODE } from '../tasks/buildAttempt.ts';
import type { ReasonDetails } from '../tasks/reasonLike.ts';
import type { BotBuildTaskStoreEnvelope } from '../tasks/taskEnvelope.ts';
import { readPressedAttemptsSinceResume } from '../tasks/taskMeta.ts';
import { resolveTaskRemovability } from '../tasks/taskRemovability.ts';
import { BOT_BUILD_TASK_STORE_ERROR_CODE as CODE, type StoreErrorCode, storeBlocker } from './storeError.ts';
import type {
  BotBuildTaskStore,
  OwnerRefusalReason,
  OwnerRequestResult,
  RetainedTask,
  StandingBuilding,
  TaskScope,
} from './storeTypes.ts';
import { requireScope } from './tasksRoot.ts';
import {
  findStoredTask,
  NO_QUEUE,
  type QueueChanges,
  type StoredTask,
  type VillageFiles,
  withTask,
} from './villageFiles.ts';

type OwnerOperations = Pick<
  BotBuildTaskStore,
  | 'removeScopedTask'
  | 'forceRemoveScopedTask'
  | 'clearScopedQueue'
  | 'resumeHeldScopedTask'
  | 'setScopedTaskFinishWithGold'
>;

type Refusal = { reason: OwnerRefusalReason; details?: ReasonDetails };

/** Null where everything is already as the owner wants it. */
type Decide = (stored: StoredTask, envelope: BotBuildTaskStoreEnvelope) => QueueChanges | Refusal | null;

/**
 * Typed over all refusal reasons, so a new reason does not compile until it has a code.
 */
const CODE_OF_REFUSAL: Readonly<Record<OwnerRefusalReason, StoreErrorCode>> = {
  'task-not-found': CODE.TASK_NOT_FOUND,
  'queue-not-initialized': CODE.QUEUE_NOT_INITIALIZED,
  'task-not-removable': CODE.TASK_NOT_REMOVABLE,
  'force-delete-not-allowed': CODE.FORCE_DELETE_NOT_ALLOWED,
  'resumed-at-invalid': CODE.RESUMED_AT_INVALID,
  'task-not-held': CODE.TASK_NOT_HELD,
  'transition-failed': CODE.TRANSITION_FAILED,
  'task-terminal': CODE.TASK_TERMINAL,
};

/** Whoever wants a task gone or going has no complaint when it is not there. */
const HARMLESS_REFUSALS: readonly OwnerRefusalReason[] = ['task-not-found', 'queue-not-initialized'];

/**
 * A held task is not among these, so its mark can still be changed.
 */
const GOLD_MARK_TERMINAL_STATUSES: readonly BotBuildTaskStatus[] = ['completed', 'skipped', 'failed'];

/** What the owner does to the queue. None of it touches the game, nor the record of what was approved. */
export function createOwnerOperations(files: VillageFiles): OwnerOperations {
  return {
    removeScopedTask({ buildings, ...scope }) {
      const { changed, ...answer } = request(scope, (stored, envelope) => {
        const { task, meta } = stored;
        const { removable, reason: blockReason } = resolveTaskRemovability(task, meta);
        // The later levels go in the same save, so the queue is never stored with upgrades whose
        // founding task has just been taken out.
        if (removable)
          return envelopeWithoutTasks(envelope, [task.id, ...listLaterLevels(stored, envelope, buildings)]);
        return {
          reason: 'task-not-removable',
          details: { taskId: task.id, blockReason, status: task.lifecycle.status },
        };
      });
      // When the task was not there, ok is true while removed is false.
      return { ...answer, removed: changed };
    },

    forceRemoveScopedTask({ buildings, ...scope }) {
      // Removability is not asked for the task itself, only for the later levels that would go
      // with it. Terminal tasks are refused.
      const { changed, ...answer } = request(scope, (stored, envelope) =>
        isTerminalTask(stored.task)
          ? wrongStatus('force-delete-not-allowed', stored)
          : envelopeWithoutTasks(envelope, [stored.task.id, ...listLaterLevels(stored, envelope, buildings)]),
      );
      return { ...answer, removed: changed, forced: changed };
    },

    resumeHeldScopedTask({ resumedAt, ...scope }) {
      // Worked out before the queue is opened, so a bad time is refused without touching the
      // files.
      const fault = isTimestamp(resumedAt) ? null : 'resumed-at-invalid';
      const { changed, ...answer } = request(scope, (stored, envelope) => resume(stored, envelope, resumedAt), fault);
      return { ...answer, resumed: changed };
    },

    setScopedTaskFinishWithGold({ finishWithGold, ...scope }) {
      const answer = request(scope, (stored, envelope) => markForGold(stored, envelope, finishWithGold));
      // Here a missing task is no success: the shared path answers ok for it, but a mark that
      // could not be set must not look set, so any blocker turns ok to false. An unchanged mark
      // has no blocker and stays ok.
      return answer.blocker ? { ...answer, ok: false, finishWithGold: null } : { ...answer, finishWithGold };
    },

    clearScopedQueue: (scope) =>
      files.change(scope, (stored, save) => {
        const removedTaskIds: string[] = [];
        const retained: RetainedTask[] = [];
        // Terminal tasks are left in the queue and reported in neither list. Of five tasks with
        // two terminal and one not removable, two are removed and one is retained.
        for (const task of stored?.envelope.tasks.filter((task) => !isTerminalTask(task)) ?? []) {
          const { removable, reason, details } = resolveTaskRemovability(task, stored?.envelope.taskMeta[task.id]);
          if (removable) removedTaskIds.push(task.id);
          else retained.push({ taskId: task.id, reason, details });
        }
        const removedCount = removedTaskIds.length;
        // With nothing to remove there is no save, and the stored queue is answered as it is.
        const queue = stored && removedCount > 0 ? save(envelopeWithoutTasks(stored.envelope, removedTaskIds)) : stored;
        const retainedCount = retained.length;
        return {
          ok: true,
          removedCount,
          retainedCount,
          removedTaskIds,
          retained,
          blocker: null,
          ...(queue ?? NO_QUEUE),
        };
      }),
  };

  // Refusals come in a fixed order: no task id, the caller's fault, no queue, no such task, and
  // last what the callback finds. The first two are answered without opening the queue.
  function request(
    scope: TaskScope,
    decide: Decide,
    fault: OwnerRefusalReason | null = null,
  ): OwnerRequestResult & { changed: boolean } {
    requireScope(scope);
    const taskId = scope.taskId || null;
    // A harmless refusal is ok but still carries its reason and blocker, so callers must not take
    // ok as proof that something changed.
    const refuse = ({ reason, details }: Refusal) => ({
      ok: HARMLESS_REFUSALS.includes(reason),
      changed: false,
      taskId,
      reason,
      blocker: storeBlocker(CODE_OF_REFUSAL[reason], details),
    });
    if (!taskId) return { ...refuse({ reason: 'task-not-found' }), ...NO_QUEUE };
    if (fault) return { ...refuse({ reason: fault }), ...NO_QUEUE };

    return files.change(scope, (stored, save) => {
      if (!stored) return { ...refuse({ reason: 'queue-not-initialized' }), ...NO_QUEUE };
      const found = findStoredTask(stored.envelope, taskId);
      if (!found) return { ...refuse({ reason: 'task-not-found', details: { taskId } }), ...stored };
      const decision = decide(found, stored.envelope);
      // The reason field is what tells a refusal from changes, so queue changes must never get a
      // field of that name.
      if (decision && 'reason' in decision) return { ...refuse(decision), ...stored };
      const queue = decision ? save(decision) : stored;
      return { ok: true, changed: decision !== null, taskId, reason: null, blocker: null, ...queue };
    });
  }
}

/** The attempts so far count as answered, so that the cancelled one does not hold the task again. */
function resume(stored: StoredTask, envelope: BotBuildTaskStoreEnvelope, resumedAt: string): ReturnType<Decide> {
  const { task, meta } = stored;
  if (task.lifecycle.status !== 'held') return wrongStatus('task-not-held', stored);
  // Keeps the code the task was held for, since the move to waiting is given a reason of its own.
  const details = { resumedAt, heldReasonCode: task.lifecycle.reason?.code ?? null };
  const moved = transitionBotBuildTask(task, {
    to: 'waiting',
    reason: { code: BOT_BUILD_TASK_RESUME_REASON_CODE, details },
  });
  if (!moved.ok) return { reason: 'transition-failed', details: { blocker: moved.blocker } };
  // With three attempts made so far the count is 3, so a fourth is the first one after the resume.
  const operatorResume = { attemptCount: meta.attempts.length, resumedAt };
  return withTask(envelope, { task: moved.task, meta: { ...meta, operatorResume } });
}

/** A mark that the owner has changed is the owner's, no longer an inherited one. */
function markForGold(stored: StoredTask, envelope: BotBuildTaskStoreEnvelope, wanted: boolean): ReturnType<Decide> {
  const { task, meta } = stored;
  if (GOLD_MARK_TERMINAL_STATUSES.includes(task.lifecycle.status)) return wrongStatus('task-terminal', stored);
  // An absent mark reads as false. The source is dropped from what is written, whichever way the
  // mark goes.
  const { finishWithGold = false, goldMarkSource: _, ...unmarked } = meta;
  // Asking for what is already set changes nothing, so an inherited mark stays inherited.
  if (finishWithGold === wanted) return null;
  return withTask(envelope, { task, meta: wanted ? { ...unmarked, finishWithGold: true } : unmarked });
}

/** What can't be done without a founding task: on an empty slot nothing is raised. */
function listLaterLevels(
  stored: StoredTask,
  { tasks, taskMeta }: BotBuildTaskStoreEnvelope,
  buildings: readonly StandingBuilding[] = [],
): string[] {
  const { action } = stored.task;
  // Only an unfounded construction takes others with it: once the building has been seen, the
  // later levels can go on without this task.
  if (action.type !== BUILD_ACTION_TYPE.CONSTRUCT_BUILDING || isFounded(stored)) return [];
  const { slotId, buildingKey } = action;
  // The caller's list may show the building standing though no attempt tells of it. Without a list
  // this rules nothing out.
  if (buildings.some((building) => building.slotId === slotId && building.buildingKey === buildingKey)) return [];
  // Takes only tasks behind this one, for the same slot and building. The position is found by
  // identity, so the stored task must be the very object in the list. If a build on slot 20 is
  // followed by levels 2 and 3 and level 3 is not removable, only level 2 is listed.
  return tasks
    .slice(tasks.indexOf(stored.task) + 1)
    .filter(({ action }) => 'slotId' in action && action.slotId === slotId && action.buildingKey === buildingKey)
    .filter((task) => resolveTaskRemovability(task, taskMeta[task.id]).removable)
    .map(({ id }) => id);
}

/** Whether the building was seen in the game, be it only under construction. */
function isFounded({ task, meta }: StoredTask): boolean {
  // An attempt at level 2 or above means that level 1 was already there.
  if (meta.attempts.some(({ nextAttempt }) => nextAttempt.attemptedTargetLevel > 1)) return true;
  const latest = readPressedAttemptsSinceResume(meta).at(-1);
  const isCompleted = latest?.outcome?.code === ATTEMPT_OUTCOME_CODE.OBSERVED_COMPLETED;
  // A press still awaiting its cancellation check counts as a building under construction, except
  // on a held task.
  return isCompleted || (task.lifecycle.status !== 'held' && isAttemptAwaitingCancellationCheck(latest));
}

function wrongStatus(reason: OwnerRefusalReason, { task }: StoredTask): Refusal {
  return { reason, details: { taskId: task.id, status: task.lifecycle.status } };
}

function envelopeWithoutTasks(
  { tasks, taskMeta }: BotBuildTaskStoreEnvelope,
  taskIds: readonly string[],
): QueueChanges {
  const gone = new Set(taskIds);
  // Meta goes with its task. Imports are not among the changes, so the record of the approval
  // stays.
  return {
    tasks: tasks.filter(({ id }) => !gone.has(id)),
    taskMeta: Object.fromEntries(Object.entries(taskMeta).filter(([id]) => !gone.has(id))),
  };
}
