import { getTimeSource } from '../utils/timeSource.ts';

/** The clock a sleep runs on. */
export type Timers = {
  now(): number;
  setTimer(run: () => void, delayMs: number): NodeJS.Timeout;
  clearTimer(timer: NodeJS.Timeout): void;
};

/** A worker's sleep between two cycles that somebody else may shorten. */
export type WakeableSleep = {
  /** Resolves after the delay, at the instant it was moved to, or at once when aborted; never rejects. */
  sleep(delayMs: number, options?: { signal?: AbortSignal | undefined }): Promise<void>;
  /** When the sleep under way ends; null when nobody sleeps. */
  endsAt(): number | null;
  /** Lets the sleep under way end at this instant instead. */
  moveTo(atMs: number): void;
};

type Sleep = { endsAt: number; timer: NodeJS.Timeout; end: () => void };

export const systemTimers: Timers = {
  now: () => Date.now(),
  setTimer: (run, delayMs) => getTimeSource().setTimer(run, delayMs),
  clearTimer: (timer) => getTimeSource().clearTimer(timer),
};

export function createWakeableSleep({ now, setTimer, clearTimer }: Timers = systemTimers): WakeableSleep {
  let current: Sleep | null = null;

  return {
    endsAt: () => current?.endsAt ?? null,
    moveTo(atMs) {
      if (!current) return;
      clearTimer(current.timer);
      current.endsAt = atMs;
      current.timer = setTimer(current.end, Math.max(0, atMs - now()));
    },
    sleep(delayMs, { signal } = {}) {
      if (signal?.aborted) return Promise.resolve();
      return new Promise((resolve) => {
        const end = () => {
          clearTimer(mine.timer);
          signal?.removeEventListener('abort', end);
          if (current === mine) current = null;
          resolve();
        };
        const ms = Math.max(0, delayMs || 0);
        const mine: Sleep = { endsAt: now() + ms, timer: setTimer(end, ms), end };
        current = mine;
        signal?.addEventListener('abort', end, { once: true });
      });
    },
  };
}
