/*
 * Runs the farm's account cycle under the page lock and tells the caller when to come back. The
 * queue cycle refuses to overlap itself, gives way to a reserved page, then puts one task in the
 * farm's queue and lets the processor run it. That task is the worker cycle, which checks
 * permission, session, mode and schedule before it sends anything. The delay of a worker cycle is
 * read from the shared schedule; null means that no return time is given.
 */
import type { Config } from '../../config/config.ts';
import { ActionQueue } from '../../core/actionQueue.ts';
import {
  type ModuleHealthRecorder,
  reportSessionUnavailable,
  type TelemetryModuleKey,
} from '../../core/moduleHealth.ts';
import type { WithPageLock } from '../../core/pageLock.ts';
import { createQueueProcessor } from '../../core/queueProcessor.ts';
import { formatDeferral, type PageHoldCheck, readHoldDeferral } from '../../core/reservationGate.ts';
import { clampSchedulerDelayMs, formatSchedulerDelay } from '../../core/schedulerDelay.ts';
import { createTask } from '../../core/tasks.ts';
import { createLogger } from '../../logging/logger.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import type { AccountFarmCycle } from './accountFarmCycle.ts';
import type { FarmCycleResult } from './farmCycleResult.ts';
import type { FarmSchedule } from './farmSchedule.ts';

/** When the worker comes back. */
type FarmWorkerResult = { nextDelayMs: number; nextLabel: string; deferred?: true };

export type FarmWorker = {
  /** One cycle, if the farm may run and is due; the caller holds the page. */
  runFarmWorkerCycle(page: GamePage): Promise<FarmWorkerResult | null>;
  /** The worker's cycle: waits for the page, in the farm's own queue. */
  runFarmQueueCycle(page: GamePage, options?: { signal?: AbortSignal }): Promise<FarmWorkerResult | null>;
  farmActionQueue: ActionQueue;
  /** Whether a worker cycle waits for the page or holds it. */
  isFarmTaskInFlight(): boolean;
};

export type FarmWorkerDeps = {
  config: Pick<Config, 'mode' | 'farmTimeouts'>;
  schedule: FarmSchedule;
  accountCycle: Pick<AccountFarmCycle, 'executeAccountFarmCycle'>;
  ensureSession: (page: GamePage, workerName: string) => Promise<boolean>;
  isBotRunning: () => boolean;
  isExecutionEnabled: () => boolean;
  canStartPageHold: PageHoldCheck;
  healthRecorder: ModuleHealthRecorder;
  telemetryModuleKey: TelemetryModuleKey;
  withPageLock: WithPageLock;
  /** Runs the task and tells afterwards which village it has left. */
  duringVillageVisit: <T>(task: () => Promise<T>) => Promise<T>;
  /**
   * Must run on the same clock as a deferral's retryAtMs, because the two are subtracted.
   */
  now: () => number;
};

export const FARM_WORKER_NAME = '🌾 FARM';

const log = createLogger('FARM', '🌾');

export function createFarmWorker({
  config,
  schedule,
  accountCycle,
  ensureSession,
  isBotRunning,
  isExecutionEnabled,
  canStartPageHold,
  healthRecorder,
  telemetryModuleKey,
  withPageLock,
  duringVillageVisit,
  now,
}: FarmWorkerDeps): FarmWorker {
  // Lives as long as the worker, while a new processor is made for every queue cycle.
  const farmActionQueue = new ActionQueue();
  let isTaskInFlight = false;
  // A function and not a value, because the bot can be stopped or the farm switched off while a
  // cycle is waiting.
  const mayRun = () => isBotRunning() && isExecutionEnabled();

  return {
    farmActionQueue,
    runFarmWorkerCycle,
    isFarmTaskInFlight: () => isTaskInFlight,

    async runFarmQueueCycle(page, { signal } = {}) {
      // There is no await between this check and the line that sets the flag, so two calls can't
      // both get through.
      if (isTaskInFlight) return null;
      const deferral = readHoldDeferral(canStartPageHold, now());
      if (deferral) {
        log.info(`Not started: ${formatDeferral(deferral)}.`);
        // The clock moves on between the two readings, so the difference can reach zero or less;
        // the result is at least 1 ms.
        const nextDelayMs = Math.max(1, deferral.retryAtMs - now());
        return { nextDelayMs, nextLabel: 'dodge-reserved retry', deferred: true };
      }
      isTaskInFlight = true;
      try {
        // Made anew each time because the handler is bound to the page of this call.
        const processor = createQueueProcessor({
          queue: farmActionQueue,
          handlers: { FARM: () => duringVillageVisit(() => runFarmWorkerCycle(page)) },
          healthRecorder,
          telemetryModuleKey,
          withPageLock,
        });
        farmActionQueue.enqueue(createTask({ type: 'FARM' }));
        const outcome = await processor.processNext({ signal });
        if (outcome.status === 'ok') return outcome.result;
        // A cancelled task is no failure and ends in null without an error in the log.
        if (outcome.status === 'error' && !outcome.cancelled) {
          log.error(`queue task failed: ${safeErrorMessage(outcome.error)}`, '🌾');
        }
        return null;
      } finally {
        // Without the finally, a throw would leave the flag set and every later queue cycle would
        // return null at once.
        isTaskInFlight = false;
      }
    },
  };

  async function runFarmWorkerCycle(page: GamePage): Promise<FarmWorkerResult | null> {
    // Asked here as well, since the task may have waited for the page since it was queued.
    if (!mayRun()) {
      log.info('⏭ FARM is no longer allowed to run (stopped, OFF or not authorized); cycle skipped.');
      return null;
    }
    if (!(await ensureSession(page, FARM_WORKER_NAME))) {
      reportSessionUnavailable(healthRecorder, telemetryModuleKey);
      return null;
    }
    // Comes after the session check, so an observer still has its session ensured but gets no
    // further.
    if (config.mode === 'observer') {
      log.info('👁 Observer mode: Farm List execution is disabled.');
      return null;
    }
    // Has to come before the question whether the farm is ready, which is answered from that
    // schedule.
    schedule.ensureFarmSchedule();
    if (!schedule.isFarmReady()) {
      const next = comeBack('run');
      log.info(`⏳ Account Farm List cooldown active. Next run in ${formatSchedulerDelay(next.nextDelayMs)}.`);
      return next;
    }
    // The cycle gets the live check, so a stop in the middle of it can be noticed.
    return planNext(await accountCycle.executeAccountFarmCycle(page, { shouldStop: () => !mayRun() }));
  }

  // The order matters: a cycle that yielded is treated as a retry even if it also reports notSent.
  // Only when neither is set does the action decide, and an action other than a real or dry send
  // gives null.
  function planNext({ action, yielded, notSent }: FarmCycleResult): FarmWorkerResult | null {
    if (yielded) {
      const next = comeBack('retry');
      const delay = formatSchedulerDelay(next.nextDelayMs);
      log.info(`↻ Cycle cut short by priority work; unsent Farm Lists retry in ${delay} with no cooldown.`);
      return next;
    }
    if (notSent) {
      // The retry count only picks the label and the wording; the delay is taken from the schedule
      // in both cases.
      const isShort = schedule.getFarmYieldRetryCount() > 0;
      const next = comeBack(isShort ? 'retry' : 'run');
      const kind = isShort ? 'short retry' : 'normal FARM interval';
      log.info(`↻ Start all not sent; next try in ${formatSchedulerDelay(next.nextDelayMs)} (${kind}).`);
      return next;
    }
    return action === 'farm_sent' || action === 'farm_dry_run' ? comeBack('run') : null;
  }

  /** As the schedule stands now. */
  function comeBack(nextLabel: string): FarmWorkerResult {
    // Read at the moment of the call, so comeBack must run after the cycle has updated the
    // schedule.
    const remainingMs = schedule.getFarmCooldownRemainingMs();
    return { nextDelayMs: clampSchedulerDelayMs(remainingMs, config.farmTimeouts.minSchedulerSleepMs), nextLabel };
  }
}
