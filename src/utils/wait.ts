import { drawInteger } from './numbers.ts';
import { getTimeSource } from './timeSource.ts';

/** A sleeping computer lets its timers stand still: a long sleep looks at the date this often. */
const LOOK_AT_DATE_MS = 10_000;

export type WaitOptions = { signal?: AbortSignal | undefined };

/** Resolves after a random whole number of milliseconds from min to max; early, never rejecting, when aborted. */
export function wait(minMs: number, maxMs: number = minMs, { signal }: WaitOptions = {}): Promise<void> {
  if (signal?.aborted) return Promise.resolve();
  return new Promise((resolve) => {
    const finish = () => {
      stopTimer();
      signal?.removeEventListener('abort', finish);
      resolve();
    };
    const stopTimer = setSleepTimer(finish, drawInteger(minMs, maxMs));
    signal?.addEventListener('abort', finish, { once: true });
  });
}

/** Runs after the delay, or soon after the computer has woken up past that time. Answers how to stop it. */
export function setSleepTimer(run: () => void, delayMs: number): () => void {
  const { setTimer, clearTimer } = getTimeSource();
  const dueAt = Date.now() + delayMs;
  let leftMs = delayMs;
  let timer = begin();
  return () => clearTimer(timer);

  function begin(): NodeJS.Timeout {
    const spellMs = Math.min(leftMs, LOOK_AT_DATE_MS);
    leftMs -= spellMs;
    return setTimer(() => {
      if (leftMs > 0 && Date.now() < dueAt) timer = begin();
      else run();
    }, spellMs);
  }
}
