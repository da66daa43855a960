import type { Range } from '../../config/timing.ts';
import { MINUTE_MS } from '../../utils/durations.ts';

/** When the next automatic visit to the statistics is due; nothing is due while it is inactive. */
export type StatisticsAutoVisitSchedule = {
  /** Plans the first visit; never at once. */
  start(): number;
  planNext(fromMs?: number): number;
  /** Somebody else has just visited: the next one waits its full time again. */
  noteVisit(atMs?: number): number | null;
  msUntilDue(atMs?: number): number | null;
  stop(): void;
  isActive(): boolean;
  getNextDueAtMs(): number | null;
};

export type AutoVisitScheduleOptions = {
  getIntervalMinutes?: () => Range;
  random?: () => number;
  now?: () => number;
};

export const DEFAULT_AUTO_VISIT_INTERVAL_MINUTES: Range = [60, 180];

export function createStatisticsAutoVisitSchedule({
  getIntervalMinutes = () => DEFAULT_AUTO_VISIT_INTERVAL_MINUTES,
  random = Math.random,
  now = Date.now,
}: AutoVisitScheduleOptions = {}): StatisticsAutoVisitSchedule {
  let nextDueAtMs: number | null = null;

  const planNext = (fromMs = now()): number => {
    nextDueAtMs = fromMs + drawAutoVisitDelayMs(getIntervalMinutes(), random);
    return nextDueAtMs;
  };

  return {
    start: () => planNext(),
    planNext,
    noteVisit: (atMs) => (nextDueAtMs === null ? null : planNext(atMs)),
    msUntilDue: (atMs = now()) => (nextDueAtMs === null ? null : Math.max(0, nextDueAtMs - atMs)),
    stop() {
      nextDueAtMs = null;
    },
    isActive: () => nextDueAtMs !== null,
    getNextDueAtMs: () => nextDueAtMs,
  };
}

export function drawAutoVisitDelayMs([min, max]: Range, random: () => number = Math.random): number {
  return Math.floor((min + random() * (max - min)) * MINUTE_MS);
}
