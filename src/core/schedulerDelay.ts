import { MINUTE_MS } from '../utils/durations.ts';

const DEFAULT_MIN_SLEEP_MS = 8_000;

/** How long a worker really sleeps: not at all, or at least the minimum. */
export function clampSchedulerDelayMs(delayMs: number, minSleepMs: number = DEFAULT_MIN_SLEEP_MS): number {
  if (!(delayMs > 0)) return 0;
  return Math.max(delayMs, Number.isFinite(minSleepMs) ? minSleepMs : DEFAULT_MIN_SLEEP_MS);
}

/** A delay as worker logs tell it: "~8s", "~4.5 min". */
export function formatSchedulerDelay(delayMs: number): string {
  const ms = Math.max(0, delayMs || 0);
  return ms < MINUTE_MS ? `~${Math.round(ms / 1_000)}s` : `~${(ms / MINUTE_MS).toFixed(1)} min`;
}
