import { setSleepTimer } from '../utils/wait.ts';

/** A worker's sleep between two cycles that somebody else may shorten. */
export type WakeableSleep = {
  /** Resolves after the delay, at the instant it was moved to, or at once when aborted; never rejects. */
  sleep(delayMs: number, options?: { signal?: AbortSignal | undefined }): Promise<void>;
  /** When the sleep under way ends; null when nobody sleeps. */
  endsAt(): number | null;
  /** Lets the sleep under way end at this instant instead. */
  moveTo(atMs: number): void;
};

type Sleep = { endsAt: number; stopTimer: () => void; end: () => void };

export function createWakeableSleep(): WakeableSleep {
  let current: Sleep | null = null;

  return {
    endsAt: () => current?.endsAt ?? null,
    moveTo(atMs) {
      if (!current) return;
      current.stopTimer();
      current.endsAt = atMs;
      current.stopTimer = setSleepTimer(current.end, Math.max(0, atMs - Date.now()));
    },
    sleep(delayMs, { signal } = {}) {
      if (signal?.aborted) return Promise.resolve();
      return new Promise((resolve) => {
        const end = () => {
          mine.stopTimer();
          signal?.removeEventListener('abort', end);
          if (current === mine) current = null;
          resolve();
        };
        const ms = Math.max(0, delayMs || 0);
        const mine: Sleep = { endsAt: Date.now() + ms, stopTimer: setSleepTimer(end, ms), end };
        current = mine;
        signal?.addEventListener('abort', end, { once: true });
      });
    },
  };
}
