import type { BotBuildTask, BotBuildTaskStatus, BotBuildTaskTransition } from '../tasks/botBuildTask.ts';
import { TRANSITION_MATRIX } from '../tasks/botBuildTask.ts';
import type { ReasonDetails, ReasonLike } from '../tasks/reasonLike.ts';
import type { Cycle } from './cycle.ts';
import {
  type DurableOrchestrationResult,
  failResult,
  type PlainResult,
  BUILD_DURABLE_ORCHESTRATION_RESULT as RESULT,
} from './orchestrationResult.ts';

export type RefusedMove = { blocker: { code: string; details: ReasonDetails | null }; failedAt?: BotBuildTaskStatus };

/** Where the way to a status leads through last; to all others it is "waiting". */
const STATUS_BEFORE: Partial<Record<BotBuildTaskStatus, BotBuildTaskStatus>> = {
  completed: 'running',
  running: 'ready',
};

/** The statuses that a task passes on its shortest allowed way, the target included; null when there is none. */
export function computeTransitionPath(from: BotBuildTaskStatus, to: BotBuildTaskStatus): BotBuildTaskStatus[] | null {
  if (from === to) return [];
  if (TRANSITION_MATRIX[from].includes(to)) return [to];
  const via = STATUS_BEFORE[to] ?? 'waiting';
  const way = TRANSITION_MATRIX[via].includes(to) ? computeTransitionPath(from, via) : null;
  return way && [...way, to];
}

/** Moves the task and answers the given result, or that the store refused the move. */
export function concludeWith<Result extends DurableOrchestrationResult>(
  cycle: Cycle,
  task: BotBuildTask,
  transition: BotBuildTaskTransition,
  result: Result,
): Result | PlainResult {
  const refused = applyFinalTransition(cycle, task, transition);
  return refused ? failResult(RESULT.TRANSITION_FAILED, { blocker: refused.blocker }) : result;
}

/** Why the task could not be worked on stays the answer, whether or not the block could be stored. */
export function persistPreExecutionBlock(
  cycle: Cycle,
  task: BotBuildTask,
  reason: ReasonLike,
  result: PlainResult,
): PlainResult {
  const refused = applyFinalTransition(cycle, task, { to: 'blocked', reason });
  return refused ? { ...result, details: { ...result.details, transitionBlocker: refused.blocker } } : result;
}

/** Hops that were written stay when a later one is refused. */
export function applyIntermediateHops(
  { taskStore, scope }: Cycle,
  taskId: string,
  path: readonly BotBuildTaskStatus[],
  record: ReasonLike,
): RefusedMove | null {
  for (const to of path) {
    const transition = { to, reason: record, evidence: record };
    const { blocker } = taskStore.transitionScopedTask({ ...scope, taskId, transition });
    if (blocker) return { blocker, failedAt: to };
  }
  return null;
}

function applyFinalTransition(
  cycle: Cycle,
  task: BotBuildTask,
  transition: BotBuildTaskTransition,
): RefusedMove | null {
  const { to } = transition;
  const fromStatus = task.lifecycle.status;
  const path = computeTransitionPath(fromStatus, to);
  if (!path) return { blocker: { code: 'no-safe-transition-path', details: { fromStatus, to } } };
  const hop = { code: 'durable-orchestration-transition-hop', details: { to } };
  const refused = applyIntermediateHops(cycle, task.id, path.slice(0, -1), hop);
  if (refused) return refused;
  const { blocker } = cycle.taskStore.transitionScopedTask({ ...cycle.scope, taskId: task.id, transition });
  return blocker && { blocker };
}
