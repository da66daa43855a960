import type { FinishedCycle, PlannedSleep, WorkerCycleResult } from './sleepPlan.ts';

/** Why a worker runs no cycle, and until when where that is known. */
export type WorkerPause = { reason: string; resumeAtMs: number | null };

/**
 * A module's say in when its worker wakes. The worker loop calls it around every cycle; what it was asked for meanwhile
 * shortens the sleep, so cycles stay strictly one after the other.
 */
export type WakeScheduler<Result extends WorkerCycleResult> = {
  beginCycle(): void;
  endCycle(): void;
  planNext(cycle: FinishedCycle<Result>): PlannedSleep;
  /** Ends at its time, when aborted, or earlier when somebody wakes the module. */
  sleep(delayMs: number, options: { signal: AbortSignal }): Promise<void>;
  /** The worker pauses, or with null no longer does. */
  notePaused(pause: WorkerPause | null): void;
};
