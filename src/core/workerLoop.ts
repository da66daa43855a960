/*
 * Repeats one module's cycle until its signal aborts, looking before each round for a reason to
 * pause. A round either waits a short while and looks again, or runs the cycle, lets the scheduler
 * plan the next delay, logs and reports it, and sleeps. Errors from the module's cycle or from its
 * schedule listener are logged and do not end the loop. The scheduler is told of pauses and of
 * each cycle's beginning and end before it is asked to plan; a plain one stands in when the worker
 * brings none. The factory binds what workers share, while the last reported pause belongs to each
 * run.
 */
import type { Config } from '../config/config.ts';
import type { LongBreakModule } from '../config/longBreak.ts';
import type { Range } from '../config/timing.ts';
import { MINUTE_MS } from '../utils/durations.ts';
import { safeErrorMessage } from '../utils/errors.ts';
import type { GamePage } from '../utils/gamePage.ts';
import { drawInteger } from '../utils/numbers.ts';
import { wait } from '../utils/wait.ts';
import type { LongBreaks } from './longBreaks.ts';
import {
  beginWorkerCycleHealth,
  type ModuleHealthRecorder,
  reportWorkerCycleHealth,
  type TelemetryModuleKey,
} from './moduleHealth.ts';
import { formatSchedulerDelay } from './schedulerDelay.ts';
import { planSleep, type WorkerCycleResult } from './sleepPlan.ts';
import type { WakeScheduler, WorkerPause } from './wakeScheduler.ts';

/** Runs a module's cycles until the signal aborts; a cycle that fails never ends it. */
export type RunAutonomousWorker = <Result extends WorkerCycleResult>(worker: WorkerOptions<Result>) => Promise<void>;

export type WorkerOptions<Result extends WorkerCycleResult> = {
  /** Heads its log lines, such as "🌾 FARM". */
  name: string;
  page: GamePage;
  signal: AbortSignal;
  /**
   * Asked again at each look that finds neither a break nor a cover, so a change takes effect
   * without restarting the worker.
   */
  isEnabled(): boolean;
  /** In minutes; drawn from when a cycle does not say when to come back. */
  getInterval(): Range;
  /**
   * Null and undefined both mean that the cycle has nothing to say about the next delay. The
   * signal is handed in so that a long cycle can stop early.
   */
  runCycle(page: GamePage, options: { signal: AbortSignal }): Promise<Result | null | undefined>;
  scheduler?: WakeScheduler<Result>;
  /**
   * Called synchronously before the loop sleeps; an error it throws is logged and dropped.
   */
  onScheduled?: (schedule: WorkerSchedule) => void;
  /** Without one the worker takes no long breaks. */
  longBreakModule?: LongBreakModule;
  telemetryModuleKey?: TelemetryModuleKey | null;
  /** Whether it works on while the bot finds back into the game after a page cover. */
  runsDuringPageCoverResume?: boolean;
};

/** Told after every cycle, and once when a pause begins. */
export type WorkerSchedule =
  | { paused: false; delayMs: number; label: string }
  | { paused: true; delayMs: null; label: 'paused'; reason: PauseReason; resumeInMs: number | null };

export type PauseReason = 'long-break' | 'page-covered' | 'off';

/** What all workers share. */
export type WorkerSurroundings = {
  config: Pick<Config, 'farmTimeouts' | 'timing'>;
  longBreaks: Pick<LongBreaks, 'isOnLongBreak' | 'getLongBreakModuleStates'>;
  /** Whether workers keep away because the game covers its page. */
  shouldWorkerPauseForPageCover: (worker: { runsDuringResume: boolean }) => boolean;
  healthRecorder: ModuleHealthRecorder;
};

/**
 * `lookAgainMs` is the loop's own addition: how long to wait before checking whether the cause
 * still holds.
 */
type Pause = WorkerPause & { reason: PauseReason; lookAgainMs: Range };

/**
 * The loop polls for the end of a pause, so these ranges bound how late it notices: up to a minute
 * after a long break, up to four seconds after being switched on.
 */
const LONG_BREAK_LOOK_MS: Range = [30_000, 60_000];
const OFF_LOOK_MS: Range = [2_000, 4_000];

/** For a module that nobody wakes early. */
const PLAIN_SCHEDULER: WakeScheduler<WorkerCycleResult> = {
  beginCycle() {},
  endCycle() {},
  notePaused() {},
  planNext: planSleep,
  // The same value as both bounds makes the wait exactly as long as planned.
  sleep: (delayMs, { signal }) => wait(delayMs, delayMs, { signal }),
};

export function createWorkerLoop({
  config,
  longBreaks,
  shouldWorkerPauseForPageCover,
  healthRecorder,
}: WorkerSurroundings): RunAutonomousWorker {
  return async function runAutonomousWorker<Result extends WorkerCycleResult>(worker: WorkerOptions<Result>) {
    const { name, page, signal, longBreakModule, scheduler = PLAIN_SCHEDULER, telemetryModuleKey = null } = worker;
    // The reason last reported, or null while working. It lets repeated looks during one pause
    // stay silent.
    let pausedFor: PauseReason | null = null;

    while (!signal.aborted) {
      const pause = findPause();
      // Compares reasons only, so a resume time that shifts during a pause is not reported again.
      // A change from one reason to another is, and so is the return to work, which passes null.
      if (pausedFor !== (pause?.reason ?? null)) reportPause(pause);
      if (pause) {
        await wait(...pause.lookAgainMs, { signal });
        continue;
      }

      const startedAt = Date.now();
      // A failed module cycle arrives here as null and is planned for like one without a result.
      const cycleResult = await runCycle();
      // A worker stopped during its cycle leaves without planning, logging or reporting a next
      // one.
      if (signal.aborted) return;
      const tookSeconds = ((Date.now() - startedAt) / 1_000).toFixed(1);

      const { delayMs, label } = scheduler.planNext({
        idleDelayMs: drawIdleDelayMs(worker.getInterval()),
        cycleResult,
        minSleepMs: config.farmTimeouts.minSchedulerSleepMs,
      });
      const delay = formatSchedulerDelay(delayMs);
      console.log(`${name} worker cycle completed in ${tookSeconds}s. Next ${label} in ${delay}.`);
      report({ paused: false, delayMs, label });
      await scheduler.sleep(delayMs, { signal });
    }

    // The order decides which reason is told when several hold: a long break hides a page cover,
    // and both hide the switched-off state.
    function findPause(): Pause | null {
      if (longBreakModule && longBreaks.isOnLongBreak({ module: longBreakModule })) {
        const { resumeAt } = longBreaks.getLongBreakModuleStates()[longBreakModule];
        return { reason: 'long-break', resumeAtMs: resumeAt, lookAgainMs: LONG_BREAK_LOOK_MS };
      }
      if (shouldWorkerPauseForPageCover({ runsDuringResume: worker.runsDuringPageCoverResume === true })) {
        return { reason: 'page-covered', resumeAtMs: null, lookAgainMs: config.timing.pageCoverPauseMs };
      }
      return worker.isEnabled() ? null : { reason: 'off', resumeAtMs: null, lookAgainMs: OFF_LOOK_MS };
    }

    function reportPause(pause: Pause | null): void {
      pausedFor = pause?.reason ?? null;
      scheduler.notePaused(pause);
      // The end of a pause is told to the scheduler alone; listeners learn of it from the report
      // after the next cycle.
      if (!pause) return;
      const { reason, resumeAtMs } = pause;
      if (reason === 'off') console.log(`${name} worker paused (OFF).`);
      // Null means that the end is unknown. A resume time already past gives 0, not a negative
      // number.
      const resumeInMs = resumeAtMs === null ? null : Math.max(0, resumeAtMs - Date.now());
      report({ paused: true, delayMs: null, label: 'paused', reason, resumeInMs });
    }

    async function runCycle(): Promise<Result | null> {
      scheduler.beginCycle();
      beginWorkerCycleHealth(healthRecorder, telemetryModuleKey);
      try {
        // The await must stay inside the `try`, or a rejected cycle would escape the catch and end
        // the worker.
        const result = (await worker.runCycle(page, { signal })) ?? null;
        reportWorkerCycleHealth(healthRecorder, telemetryModuleKey, { result });
        return result;
      } catch (error) {
        console.error(`${name} worker error: ${safeErrorMessage(error)}`);
        reportWorkerCycleHealth(healthRecorder, telemetryModuleKey, { threw: true, error });
        return null;
      } finally {
        // Runs after success and failure alike, so the scheduler is out of the cycle before
        // `planNext` is called.
        scheduler.endCycle();
      }
    }

    // Keeps a throwing listener from rejecting the worker's promise and so ending its cycles.
    function report(schedule: WorkerSchedule): void {
      try {
        worker.onScheduled?.(schedule);
      } catch (error) {
        console.warn(`${name} worker schedule report failed: ${safeErrorMessage(error)}`);
      }
    }
  };
}

/**
 * Converts minutes to milliseconds before drawing, so the result is not tied to whole minutes: [4,
 * 6] draws between 240,000 and 360,000.
 */
function drawIdleDelayMs([minMinutes, maxMinutes]: Range): number {
  return drawInteger(minMinutes * MINUTE_MS, maxMinutes * MINUTE_MS);
}
