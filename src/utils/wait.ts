export type WaitOptions = { signal?: AbortSignal | undefined };

/** Resolves after a random whole number of milliseconds from min to max; early, never rejecting, when aborted. */
export function wait(minMs: number, maxMs: number = minMs, { signal }: WaitOptions = {}): Promise<void> {
  if (signal?.aborted) return Promise.resolve();
  const delayMs = Math.floor(Math.random() * (maxMs - minMs + 1) + minMs);
  return new Promise((resolve) => {
    const finish = () => {
      clearTimeout(timer);
      signal?.removeEventListener('abort', finish);
      resolve();
    };
    const timer = setTimeout(finish, delayMs);
    signal?.addEventListener('abort', finish, { once: true });
  });
}
