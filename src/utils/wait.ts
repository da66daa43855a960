import { drawInteger } from './numbers.ts';
import { getTimeSource } from './timeSource.ts';

export type WaitOptions = { signal?: AbortSignal | undefined };

/** Resolves after a random whole number of milliseconds from min to max; early, never rejecting, when aborted. */
export function wait(minMs: number, maxMs: number = minMs, { signal }: WaitOptions = {}): Promise<void> {
  if (signal?.aborted) return Promise.resolve();
  const { setTimer, clearTimer } = getTimeSource();
  return new Promise((resolve) => {
    const finish = () => {
      clearTimer(timer);
      signal?.removeEventListener('abort', finish);
      resolve();
    };
    const timer = setTimer(finish, drawInteger(minMs, maxMs));
    signal?.addEventListener('abort', finish, { once: true });
  });
}
