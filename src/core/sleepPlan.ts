import { asFiniteNumber } from '../utils/readers.ts';
import { clampSchedulerDelayMs } from './schedulerDelay.ts';

/** What a module's cycle says about the next one; its other fields are the module's own. */
export type WorkerCycleResult = {
  /** When to come back; without it the loop draws from the module's interval. */
  nextDelayMs?: number | null;
  nextLabel?: string | null;
  [field: string]: unknown;
};

export type FinishedCycle<Result extends WorkerCycleResult> = {
  /** For a cycle that does not say when to come back. */
  idleDelayMs: number;
  /** Null when the cycle failed or had nothing to say. */
  cycleResult: Result | null;
  minSleepMs: number;
};

/** How long a worker sleeps after a cycle, and what its log calls the next one. */
export type PlannedSleep = { delayMs: number; label: string };

export function planSleep({ idleDelayMs, cycleResult, minSleepMs }: FinishedCycle<WorkerCycleResult>): PlannedSleep {
  const delayMs = Math.floor(asFiniteNumber(cycleResult?.nextDelayMs) ?? idleDelayMs);
  return { delayMs: clampSchedulerDelayMs(delayMs, minSleepMs), label: cycleResult?.nextLabel ?? 'check' };
}
