/*
 * Decides whether a task may be removed and, if not, names a single reason. The checks run in a
 * fixed order, status first, then the open attempt, then the recovery flag, so a task that fails
 * several of them reports only the first. A refusal also carries the status that the task had.
 */
import type { BotBuildTask, BotBuildTaskStatus } from './botBuildTask.ts';
import { type BotBuildTaskMeta, hasUnresolvedAttempt } from './taskMeta.ts';

export type TaskRemovalBlockReason = (typeof TASK_REMOVAL_BLOCK_REASON)[keyof typeof TASK_REMOVAL_BLOCK_REASON];

export type TaskRemovability =
  | { removable: true; reason: null; details: null }
  | { removable: false; reason: TaskRemovalBlockReason; details: { status: BotBuildTaskStatus } };

const TASK_REMOVAL_BLOCK_REASON = {
  STATUS_NOT_REMOVABLE: 'task-status-not-removable',
  UNRESOLVED_ATTEMPT: 'task-unresolved-attempt',
  RECOVERY_REQUIRES_RESOLUTION: 'task-recovery-requires-resolution',
} as const;

const REMOVABLE_TASK_STATUSES: readonly BotBuildTaskStatus[] = ['planned', 'waiting', 'ready', 'blocked', 'held'];

/** A task with an open press holds the only record from which that press can be settled. */
export function resolveTaskRemovability(task: BotBuildTask, taskMeta: BotBuildTaskMeta | undefined): TaskRemovability {
  const { status } = task.lifecycle;
  const keep = (reason: TaskRemovalBlockReason) => ({ removable: false, reason, details: { status } }) as const;
  // A list of what is allowed: a status that is added to the type stays unremovable until it is
  // listed too.
  if (!REMOVABLE_TASK_STATUSES.includes(status)) return keep(TASK_REMOVAL_BLOCK_REASON.STATUS_NOT_REMOVABLE);
  if (hasUnresolvedAttempt(taskMeta)) return keep(TASK_REMOVAL_BLOCK_REASON.UNRESOLVED_ATTEMPT);
  // Without metadata this check and the one above both pass, so the status alone decides.
  if (taskMeta?.recovery?.requiresResolution) return keep(TASK_REMOVAL_BLOCK_REASON.RECOVERY_REQUIRES_RESOLUTION);
  return { removable: true, reason: null, details: null };
}
