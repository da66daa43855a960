import { type Config, getTimingInterval } from '../../config/config.ts';
import { planSleep, type WorkerCycleResult } from '../../core/sleepPlan.ts';
import { createWakeableSleep } from '../../core/wakeableSleep.ts';
import type { WakeScheduler } from '../../core/wakeScheduler.ts';
import type { RunAutonomousWorker } from '../../core/workerLoop.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import type { AttackDetectionRuntime } from './attackDetectionRuntime.ts';
import { WORKER_NAME } from './log.ts';

/** Scans whenever one is due. It takes no long breaks, and is the first to work again after a page cover. */
export type AttackDetectionWorker = {
  start(page: GamePage, options: { signal: AbortSignal }): Promise<void>;
  /** Makes the next scan due at once; answers false when none can run. */
  requestAttackScan(): boolean;
  /** Lets no sleep outlast what the settings allow now. */
  followSettings(): void;
};

export type AttackDetectionWorkerDeps = {
  config: Pick<Config, 'timing' | 'attackDetection'>;
  runtime: Pick<
    AttackDetectionRuntime,
    'runAttackDetectionQueueCycle' | 'getAttackDetectionCadenceStatus' | 'withdrawAlerts'
  >;
  runAutonomousWorker: RunAutonomousWorker;
  isEnabled(): boolean;
};

export function createAttackDetectionWorker(deps: AttackDetectionWorkerDeps): AttackDetectionWorker {
  const { config, runtime, runAutonomousWorker, isEnabled } = deps;
  const sleeper = createWakeableSleep();
  let run: AbortSignal | null = null;
  let isScanWanted = false;

  const scheduler: WakeScheduler<WorkerCycleResult> = {
    beginCycle() {
      isScanWanted = false;
    },
    endCycle() {
      // A scan that was under way when it was switched off may have raised one.
      if (!isEnabled()) runtime.withdrawAlerts();
    },
    notePaused() {},
    planNext: planSleep,
    // A scan that was under way when one was asked for has not seen the page as it is now.
    sleep: (delayMs, options) => sleeper.sleep(isScanWanted ? 0 : delayMs, options),
  };

  return {
    start(page, { signal }) {
      run = signal;
      return runAutonomousWorker({
        name: WORKER_NAME,
        page,
        signal,
        isEnabled,
        scheduler,
        getInterval: () => getTimingInterval(config, 'attackDetectionCheckInterval'),
        runCycle: runtime.runAttackDetectionQueueCycle,
        telemetryModuleKey: 'attackDetection',
        runsDuringPageCoverResume: true,
      });
    },
    requestAttackScan() {
      if (!run || run.aborted || !isEnabled()) return false;
      isScanWanted = true;
      sleeper.moveTo(Date.now());
      return true;
    },
    followSettings() {
      if (!isEnabled()) runtime.withdrawAlerts();
      const latestAt = Date.now() + config.attackDetection.baseScanIntervalMaxSeconds * 1_000;
      const { deferredForDodge } = runtime.getAttackDetectionCadenceStatus();
      const isTooLate = !deferredForDodge && Number(sleeper.endsAt()) > latestAt;
      // Switched off, it sleeps no longer, but looks every few seconds whether it is on again.
      if (!isEnabled() || isTooLate) sleeper.moveTo(Date.now());
    },
  };
}
