import { drawInteger } from './numbers.ts';
import { getTimeSource } from './timeSource.ts';
import { type WaitOptions, wait } from './wait.ts';

/** So far behind a person the hand catches up; after more, as after a page that loads, it goes on from there. */
const CATCHES_UP_MS = 100;

let pace = 1;
/** When a person who needs no time to read would be done with the last pause or movement. */
let personDoneAt = Number.NEGATIVE_INFINITY;

/** Makes the hand so many times quicker, for practice runs; a real game is always played at pace 1. */
export function setHumanPace(times: number): void {
  if (!(times >= 1)) throw new RangeError(`A pace is 1 or more, not ${times}.`);
  pace = times;
}

/** What a human duration takes at the present pace. */
export function paced(ms: number): number {
  return takeHumanTime(ms, ms).lastsMs;
}

/**
 * A pause as a person makes it, shortened by the pace and cut to what time is left. What reading the page and deciding
 * have taken since the hand's last pause or movement passes within this one, as far as its least length allows.
 */
export function humanPause(
  minMs: number,
  maxMs: number = minMs,
  { signal, atMostMs = Number.POSITIVE_INFINITY }: WaitOptions & { atMostMs?: number } = {},
): Promise<void> {
  const { lastsMs, caughtUpMs } = takeHumanTime(drawInteger(minMs, maxMs), minMs);
  return wait(Math.max(0, Math.floor(Math.min(lastsMs - caughtUpMs, atMostMs))), undefined, { signal });
}

function takeHumanTime(ms: number, leastMs: number): { lastsMs: number; caughtUpMs: number } {
  const now = Date.now();
  const lateMs = now - personDoneAt;
  const behindMs = lateMs > 0 && lateMs < CATCHES_UP_MS ? lateMs : 0;
  const lastsMs = ms / pace;
  const caughtUpMs = lastsMs - behindMs >= leastMs / pace ? behindMs : 0;
  personDoneAt = now - behindMs + lastsMs;
  getTimeSource().noteHumanTime({ lastsMs, caughtUpMs, savedMs: ms - lastsMs });
  return { lastsMs, caughtUpMs };
}
