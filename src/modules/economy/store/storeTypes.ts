import type { BotBuildTaskStatus, BotBuildTaskTransition } from '../tasks/botBuildTask.ts';
import type { RecoveryTransition } from '../tasks/botBuildTaskRecovery.ts';
import type { AttemptPhase, BuildAttemptRecord } from '../tasks/buildAttempt.ts';
import type { BuildQueueOrderMode } from '../tasks/queueOrderMode.ts';
import type { ReasonLike } from '../tasks/reasonLike.ts';
import type { ReconciliationEvidence } from '../tasks/reconciledCompletion.ts';
import type { BotBuildTaskStoreEnvelope, BuildScope } from '../tasks/taskEnvelope.ts';
import type { TaskRemovalBlockReason } from '../tasks/taskRemovability.ts';
import type { StoreBlocker } from './storeError.ts';

/**
 * The durable home of the build tasks, one file for each village. Every operation is synchronous, answers a refusal
 * as a record and throws `BotBuildTaskStoreError` when the village's files can't be used.
 */
export type BotBuildTaskStore = {
  resolveScopedQueueFilePath(scope: BuildScope): string;
  /** While the file is unchanged, this is the very same record as before. */
  loadScopedQueue(scope: BuildScope): QueueLoadResult;
  initializeScopedQueue(scope: BuildScope): { ok: true; created: boolean } & StoredQueue;
  importApprovedPlan(request: PlanImportRequest): PlanImportResult;
  recordTaskAttempt(request: TaskScope & { attempt: BuildAttemptRecord }): TaskWriteResult;
  transitionScopedTask(request: TaskScope & { transition: BotBuildTaskTransition }): TaskWriteResult;
  /** Both in one write, or neither. */
  recordAttemptAndTransition(
    request: TaskScope & { attempt?: BuildAttemptRecord | null; transition: BotBuildTaskTransition },
  ): TaskWriteResult;
  resolveTaskAttemptOutcome(request: AttemptScope & { outcome: ReasonLike; resolvedAt: string }): TaskWriteResult;
  updateTaskAttemptPhase(
    request: AttemptScope & { phase: AttemptPhase; evidenceRef?: ReasonLike | null; updatedAt: string },
  ): TaskWriteResult;
  recoverScopedQueue(request: BuildScope & { restartId: string; recoveredAt?: string }): QueueRecoveryResult;
  removeScopedTask(request: TaskRemovalRequest): TaskRemovalResult;
  forceRemoveScopedTask(request: TaskRemovalRequest): TaskRemovalResult & { forced: boolean };
  clearScopedQueue(scope: BuildScope): QueueClearResult;
  applyReconciliationCompletion(request: TaskScope & { evidence: ReconciliationEvidence }): TaskWriteResult;
  resumeHeldScopedTask(request: TaskScope & { resumedAt: string }): TaskResumeResult;
  setScopedTaskFinishWithGold(request: TaskScope & { finishWithGold: boolean }): GoldMarkResult;
  resolveScopedQueueSettingsFilePath(scope: BuildScope): string;
  loadScopedQueueOrderMode(scope: BuildScope): OrderModeLoadResult;
  setScopedQueueOrderMode(request: BuildScope & { orderMode: string; updatedAt: string }): OrderModeChangeResult;
  inspectScopedVillage(scope: BuildScope): { ok: true; taskCount: number };
  forgetScopedVillage(scope: BuildScope): { ok: true; removed: boolean };
};

export type TaskScope = BuildScope & { readonly taskId: string };
/** With the buildings that were last seen in the village. */
export type TaskRemovalRequest = TaskScope & { readonly buildings?: readonly StandingBuilding[] };
export type StandingBuilding = { readonly slotId: number; readonly buildingKey: string | null };
export type AttemptScope = TaskScope & { readonly attemptId: string };

/** The queue as it is on disk after an operation. */
export type StoredQueue = { envelope: BotBuildTaskStoreEnvelope; revision: number };
export type NoQueue = { envelope: null; revision: null };

export type QueueLoadResult = ({ state: 'loaded' } & StoredQueue) | { state: 'missing'; envelope: null; revision: 0 };

export type TaskWriteResult =
  ({ ok: true; blocker: null; changed: boolean } & StoredQueue) | ({ ok: false; blocker: StoreBlocker } & NoQueue);

export type PlanImportRequest = BuildScope & {
  /** As it came from the control page; the store proves it. */
  readonly approvalRecord: unknown;
  /** Made once when the owner approves, and the same when the request is sent again. */
  readonly approvalEventId: string;
  readonly importedAt: string;
};

export type PlanImportResult = { taskIds: readonly string[]; addedTasks: number; alreadyImported: boolean } & (
  | ({ ok: true; blocker: null } & StoredQueue)
  | ({ ok: false; blocker: StoreBlocker & { message: string } } & NoQueue)
);

type QueueRecoveryResult = { changed: boolean; transitions: readonly RecoveryTransition[] } & (
  | ({ ok: true; blocker: null } & (StoredQueue | NoQueue))
  | ({ ok: false; blocker: StoreBlocker } & NoQueue)
);

/** What came of something the owner asked for one task. */
export type OwnerRequestResult = {
  ok: boolean;
  taskId: string | null;
  reason: OwnerRefusalReason | null;
  blocker: StoreBlocker | null;
} & (StoredQueue | NoQueue);

export type OwnerRefusalReason =
  | 'task-not-found'
  | 'queue-not-initialized'
  | 'task-not-removable'
  | 'force-delete-not-allowed'
  | 'resumed-at-invalid'
  | 'task-not-held'
  | 'transition-failed'
  | 'task-terminal';

type TaskRemovalResult = OwnerRequestResult & { removed: boolean };
type TaskResumeResult = OwnerRequestResult & { resumed: boolean };
type GoldMarkResult = OwnerRequestResult & { changed: boolean; finishWithGold: boolean | null };

export type RetainedTask = { taskId: string; reason: TaskRemovalBlockReason; details: { status: BotBuildTaskStatus } };

type QueueClearResult = {
  ok: true;
  removedCount: number;
  retainedCount: number;
  removedTaskIds: string[];
  retained: RetainedTask[];
  blocker: null;
} & (StoredQueue | NoQueue);

export type OrderModeLoadResult = {
  state: 'missing' | 'loaded';
  orderMode: BuildQueueOrderMode;
  updatedAt: string | null;
};

export type OrderModeChangeResult =
  | {
      ok: true;
      changed: boolean;
      orderMode: BuildQueueOrderMode;
      /** Null when the file could not be used. */
      previousOrderMode: BuildQueueOrderMode | null;
      replacedInvalid: boolean;
      blocker: null;
    }
  | { ok: false; changed: false; orderMode: null; previousOrderMode: null; blocker: StoreBlocker };
