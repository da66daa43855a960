import { drawInteger } from './numbers.ts';

export type WaitOptions = { signal?: AbortSignal | undefined };

/** Resolves after a random whole number of milliseconds from min to max; early, never rejecting, when aborted. */
export function wait(minMs: number, maxMs: number = minMs, { signal }: WaitOptions = {}): Promise<void> {
  if (signal?.aborted) return Promise.resolve();
  return new Promise((resolve) => {
    const finish = () => {
      clearTimeout(timer);
      signal?.removeEventListener('abort', finish);
      resolve();
    };
    const timer = setTimeout(finish, drawInteger(minMs, maxMs));
    signal?.addEventListener('abort', finish, { once: true });
  });
}
