import type { InspectionPolicy } from '../../application/inspectionPolicy.ts';
import { createLogger } from '../../logging/logger.ts';
import { BotBuildTaskStoreError } from '../../modules/economy/store/storeError.ts';
import type {
  BotBuildTaskStore,
  OwnerRequestResult,
  StandingBuilding,
  TaskScope,
} from '../../modules/economy/store/storeTypes.ts';
import { hasActiveGoldMarkedTask } from '../../modules/economy/tasks/botBuildTaskBuckets.ts';
import { isBuildQueueOrderMode } from '../../modules/economy/tasks/queueOrderMode.ts';
import type { BuildScope } from '../../modules/economy/tasks/taskEnvelope.ts';
import { type StoragePersistencePolicy, storagePersistencePolicy } from '../../modules/storage/persistencePolicy.ts';
import { errorCode } from '../../utils/errors.ts';
import { nowIso } from '../../utils/isoTime.ts';
import { asRecord, fieldsOf, isNonEmptyText, type JsonRecord } from '../../utils/readers.ts';
import { readOr } from '../../utils/readOr.ts';
import type {
  ClearQueueAnswer,
  DeleteTaskAnswer,
  ForceDeleteTaskAnswer,
  GoldMarkAnswer,
  OrderModeAnswer,
  QueueBlocker,
  ResumeTaskAnswer,
  TaskAnswer,
} from './queueAnswers.ts';

export type BuildQueueCommandDeps = {
  taskStore: BotBuildTaskStore;
  inspectionPolicy: Pick<InspectionPolicy, 'isReadOnly' | 'refuseTaskRemoval'>;
  persistencePolicy?: Pick<StoragePersistencePolicy, 'isPersistenceBlocked' | 'refuseTaskRemoval'>;
  getSelectedGameWorldUrl: () => string | null;
  requestBuildWake: (reason: QueueWakeReason, scope: BuildScope) => unknown;
  isBuildGoldOn: () => boolean;
  getBuildings: (scope: BuildScope) => readonly StandingBuilding[];
};

type QueueWakeReason = 'task-removed' | 'lifecycle-changed' | 'settings-changed' | 'queue-cleared';

/** `nothing` is what the answer says when nothing was done; `check` names the fault of the command's own value. */
type Command<Nothing, Scope, Answer> = {
  nothing: Nothing;
  check?: (request: JsonRecord, scope: BuildScope) => string | null;
  run: (scope: Scope, request: JsonRecord) => Answer;
};

const log = createLogger('BUILD QUEUE', '🏗️');

/** What the owner does on the queue screen. Only the bot's own records change, never anything in the game. */
export function createBuildQueueCommands({
  taskStore,
  inspectionPolicy,
  persistencePolicy = storagePersistencePolicy,
  getSelectedGameWorldUrl,
  requestBuildWake,
  isBuildGoldOn,
  getBuildings,
}: BuildQueueCommandDeps) {
  const wake = (reason: QueueWakeReason, { serverHost, villageId }: BuildScope) =>
    requestBuildWake(reason, { serverHost, villageId });

  return {
    deleteBotBuildTaskCommand: (request?: unknown): DeleteTaskAnswer =>
      onTask(request, {
        nothing: { removed: false },
        run(scope) {
          const { removed, ...result } = taskStore.removeScopedTask({ ...scope, buildings: getBuildings(scope) });
          if (removed) {
            log.info(`Removed durable task ${scope.taskId} from village ${scope.villageId}.`);
            wake('task-removed', scope);
          }
          return { ...taskAnswer(result), removed };
        },
      }),

    forceDeleteBotBuildTaskCommand: (request?: unknown): ForceDeleteTaskAnswer =>
      onTask(request, {
        nothing: { removed: false, forced: false },
        run(scope) {
          const { removed, forced, ...result } = taskStore.forceRemoveScopedTask({
            ...scope,
            buildings: getBuildings(scope),
          });
          if (removed) {
            log.info(
              `Force-removed durable task ${scope.taskId} (and its attempt/recovery evidence) from village ${scope.villageId}.`,
            );
            wake('task-removed', scope);
          }
          return { ...taskAnswer(result), removed, forced };
        },
      }),

    resumeBotBuildTaskCommand: (request?: unknown): ResumeTaskAnswer =>
      onTask(request, {
        nothing: { resumed: false },
        run(scope) {
          const { resumed, ...result } = taskStore.resumeHeldScopedTask({ ...scope, resumedAt: nowIso() });
          if (resumed) {
            log.info(`Resumed held durable task ${scope.taskId} in village ${scope.villageId}.`);
            wake('lifecycle-changed', scope);
          }
          return { ...taskAnswer(result), resumed };
        },
      }),

    setBotBuildTaskFinishWithGoldCommand: (request?: unknown): GoldMarkAnswer =>
      onTask(request, {
        nothing: { changed: false, finishWithGold: null },
        check({ finishWithGold }, { serverHost }) {
          if (typeof finishWithGold !== 'boolean') return 'finish-with-gold-invalid';
          return serverHost ? null : 'world-not-selected';
        },
        run(scope, asked) {
          const result = taskStore.setScopedTaskFinishWithGold({
            ...scope,
            finishWithGold: asked.finishWithGold === true,
          });
          const { changed, finishWithGold, envelope } = result;
          if (changed) {
            const mark = finishWithGold ? 'set' : 'cleared';
            log.info(`Task ${scope.taskId} of village ${scope.villageId} finish-with-gold mark ${mark}.`);
            const mayFinish = finishWithGold && hasActiveGoldMarkedTask(envelope) && readOr(isBuildGoldOn, false);
            if (mayFinish) wake('settings-changed', scope);
          }
          return { ...taskAnswer(result), changed, finishWithGold };
        },
      }),

    setBuildQueueOrderModeCommand: (request?: unknown): OrderModeAnswer =>
      onVillage(request, {
        nothing: { changed: false },
        check: ({ mode }) => (isBuildQueueOrderMode(mode) ? null : 'order-mode-invalid'),
        failed: ({ villageId }) => ({ villageId, mode: null }),
        failureCode: 'queue-settings-corrupt',
        run(scope, { mode }) {
          const change = { ...scope, orderMode: String(mode), updatedAt: nowIso() };
          const { ok, changed, orderMode, blocker } = taskStore.setScopedQueueOrderMode(change);
          if (changed) {
            log.info(`Order mode of village ${scope.villageId} set to ${orderMode}.`);
            wake('settings-changed', scope);
          }
          return { ok, changed, villageId: scope.villageId, mode: orderMode, blocker };
        },
      }),

    clearBotBuildQueueCommand: (request?: unknown): ClearQueueAnswer =>
      onVillage(request, {
        nothing: { removedCount: 0, retainedCount: 0, retained: [] },
        run(scope) {
          const { ok, removedCount, retainedCount, retained, blocker } = taskStore.clearScopedQueue(scope);
          log.info(`Cleared village ${scope.villageId}: removed ${removedCount}, retained ${retainedCount}.`);
          if (removedCount > 0) wake('queue-cleared', scope);
          return { ok, removedCount, retainedCount, retained, blocker };
        },
      }),
  };

  function onTask<Nothing, Answer>(given: unknown, { nothing, check, run }: Command<Nothing, TaskScope, Answer>) {
    const asked = asRecord(given)?.taskId;
    const taskId = isNonEmptyText(asked) ? asked : '';
    return onVillage(given, {
      nothing,
      check: (request, scope) => (taskId ? (check?.(request, scope) ?? null) : 'task-id-required'),
      failed: () => ({ taskId, reason: 'queue-corrupt' }),
      run: (scope, request) => run({ ...scope, taskId }, request),
    });
  }

  /** The gates in their order, then the store; what the store throws is answered, with what `failed` adds. */
  function onVillage<Nothing, Answer>(
    given: unknown,
    command: Command<Nothing, BuildScope, Answer> & { failed?: (scope: BuildScope) => object; failureCode?: string },
  ): Answer | (Nothing & { ok: false; blocker: QueueBlocker }) {
    const { nothing, check, run, failed, failureCode = 'queue-corrupt' } = command;
    const refuse = (blocker: QueueBlocker) => ({ ...nothing, ok: false as const, blocker });
    if (inspectionPolicy.isReadOnly()) return refuse(inspectionPolicy.refuseTaskRemoval().blocker);
    if (persistencePolicy.isPersistenceBlocked()) return refuse(persistencePolicy.refuseTaskRemoval().blocker);

    const request = fieldsOf(given);
    const scope = {
      serverHost: readOr(getSelectedGameWorldUrl, null) ?? '',
      villageId: String(request.villageId ?? ''),
    };
    const fault = scope.villageId ? check?.(request, scope) : 'village-id-required';
    if (fault) return refuse({ code: fault });
    try {
      return run(scope, request);
    } catch (error) {
      const details = error instanceof BotBuildTaskStoreError ? error.details : null;
      return { ...failed?.(scope), ...refuse({ code: errorCode(error) || failureCode, details }) };
    }
  }
}

function taskAnswer({ ok, taskId, reason, blocker }: OwnerRequestResult): TaskAnswer {
  return { ok, taskId, reason, blocker };
}
