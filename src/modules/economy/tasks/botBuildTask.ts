import type { ConcreteBuildAction } from '../../../game/catalog/concreteBuildAction.ts';
import type { BotBuildQueueSource } from './botBuildQueue.ts';
import type { NormalizedReason, ReasonDetails, ReasonLike } from './reasonLike.ts';

/** The durable unit of the bot's own building: one action on settled slots of one village. */
export type BotBuildTask = {
  readonly id: string;
  readonly villageId: string;
  readonly action: ConcreteBuildAction;
  readonly source: BotBuildQueueSource | null;
  readonly lifecycle: BotBuildTaskLifecycle;
};

export type BotBuildTaskLifecycle = {
  readonly status: BotBuildTaskStatus;
  readonly reason: NormalizedReason | null;
  readonly evidence: NormalizedReason | null;
  /** Oldest first. */
  readonly history: readonly LifecycleHistoryEntry[];
};

type LifecycleHistoryEntry = {
  readonly from: BotBuildTaskStatus;
  readonly to: BotBuildTaskStatus;
  readonly reason: NormalizedReason | null;
  readonly evidence: NormalizedReason | null;
};

export type BotBuildTaskTransition = {
  readonly to: BotBuildTaskStatus;
  readonly reason?: ReasonLike | null;
  readonly evidence?: ReasonLike | null;
};

export type BotBuildTaskStatus = (typeof BOT_BUILD_TASK_STATUS)[keyof typeof BOT_BUILD_TASK_STATUS];

export type LifecycleBlocker = {
  readonly code: (typeof BOT_BUILD_TASK_LIFECYCLE_ERROR)[keyof typeof BOT_BUILD_TASK_LIFECYCLE_ERROR];
  readonly details: ReasonDetails;
};

/** Unchanged, `task` is the very one that was passed in. */
export type BotBuildTaskLifecycleResult =
  | { ok: true; changed: boolean; task: BotBuildTask; blocker: null }
  | { ok: false; changed: false; task: null; blocker: LifecycleBlocker };

export const BOT_BUILD_TASK_STATUS = {
  PLANNED: 'planned',
  WAITING: 'waiting',
  READY: 'ready',
  RUNNING: 'running',
  BLOCKED: 'blocked',
  COMPLETED: 'completed',
  SKIPPED: 'skipped',
  FAILED: 'failed',
  HELD: 'held',
} as const;

export const TRANSITION_MATRIX: Readonly<Record<BotBuildTaskStatus, readonly BotBuildTaskStatus[]>> = {
  planned: ['waiting', 'ready', 'blocked', 'skipped'],
  waiting: ['ready', 'blocked', 'skipped', 'held'],
  ready: ['waiting', 'running', 'blocked', 'skipped'],
  running: ['waiting', 'blocked', 'completed', 'failed'],
  blocked: ['waiting', 'ready', 'skipped'],
  failed: ['waiting', 'ready', 'skipped'],
  held: ['waiting'],
  completed: [],
  skipped: [],
};

/** The only reason for which a task is held: its construction was cancelled outside the bot. */
export const BOT_BUILD_TASK_HOLD_REASON_CODE = 'externally-cancelled';

/** The only reason for which a held task goes on. */
export const BOT_BUILD_TASK_RESUME_REASON_CODE = 'operator-resumed';

export const BOT_BUILD_TASK_LIFECYCLE_ERROR = {
  TASK_INVALID: 'task-invalid',
  ENTRY_INVALID: 'entry-invalid',
  TRANSITION_NOT_ALLOWED: 'transition-not-allowed',
  REASON_REQUIRED: 'reason-required',
  REASON_INVALID: 'reason-invalid',
  EVIDENCE_REQUIRED: 'evidence-required',
  EVIDENCE_INVALID: 'evidence-invalid',
  RECONCILIATION_EVIDENCE_INVALID: 'reconciliation-evidence-invalid',
} as const;

/** A failed task is not among them: it may be tried again. */
const TERMINAL_STATUSES: readonly BotBuildTaskStatus[] = ['completed', 'skipped'];

export function isTerminalTask(task: BotBuildTask): boolean {
  return TERMINAL_STATUSES.includes(task.lifecycle.status);
}
