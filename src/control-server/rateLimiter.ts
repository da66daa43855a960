/** Lets so many through in each stretch of time; a new one begins with the first who comes after the last is over. */
export type RateLimiter = { take(): { allowed: true } | { allowed: false; retryAfterMs: number } };

export function createFixedWindowRateLimiter({
  windowMs,
  maxRequests,
  now = Date.now,
}: {
  windowMs: number;
  maxRequests: number;
  now?: () => number;
}): RateLimiter {
  let endsAt = Number.NEGATIVE_INFINITY;
  let count = 0;

  return {
    take() {
      const at = now();
      if (at >= endsAt) {
        endsAt = at + windowMs;
        count = 0;
      }
      if (count >= maxRequests) return { allowed: false, retryAfterMs: endsAt - at };
      count += 1;
      return { allowed: true };
    },
  };
}
