import { drawInteger } from './numbers.ts';
import { getTimeSource } from './timeSource.ts';
import { wait } from './wait.ts';

export type PollOptions = { timeoutMs: number; pauseMs: readonly [min: number, max: number] };

/** Reads again and again until the value will do or the time is over; answers the value read last. */
export async function pollUntil<T>(
  read: () => T | Promise<T>,
  willDo: (value: T) => boolean,
  { timeoutMs, pauseMs }: PollOptions,
): Promise<T> {
  const endsAt = performance.now() + timeoutMs;
  for (;;) {
    const isLast = performance.now() >= endsAt;
    const value = await read();
    if (willDo(value) || isLast) return value;
    await pauseBeforeLook(pauseMs);
  }
}

/** Gives the page time to answer before it is looked at; a quick hand does not shorten that. */
export function pauseBeforeLook(pauseMs: PollOptions['pauseMs']): Promise<void> {
  return wait(getTimeSource().betweenLooks(drawInteger(...pauseMs)));
}
