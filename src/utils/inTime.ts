const LONGEST_TIMER_MS = 2 ** 31 - 1;

/** Waits for a promise no longer than the limit; whatever it still does afterwards is ignored. */
export async function inTime<T>(promise: Promise<T>, limitMs: number, failure: () => Error): Promise<T> {
  let timer: NodeJS.Timeout | undefined;
  const over = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(failure()), Math.min(limitMs, LONGEST_TIMER_MS));
  });
  try {
    return await Promise.race([promise, over]);
  } finally {
    clearTimeout(timer);
  }
}
