import { drawInteger } from './numbers.ts';
import { getTimeSource } from './timeSource.ts';
import { type WaitOptions, wait } from './wait.ts';

let pace = 1;
let humanMs = 0;

/** Makes the hand so many times quicker, for practice runs; a real game is always played at pace 1. */
export function setHumanPace(times: number): void {
  if (!(times >= 1)) throw new RangeError(`A pace is 1 or more, not ${times}.`);
  pace = times;
}

/** What a human duration takes at the present pace. */
export function paced(ms: number): number {
  humanMs += ms / pace;
  getTimeSource().noteSaved(ms - ms / pace);
  return ms / pace;
}

/** All that the hand's pauses and movements have taken so far: whatever else takes time can be made quicker. */
export function getHumanMs(): number {
  return humanMs;
}

/** A pause as a person makes it, shortened by the pace and cut to what time is left. */
export function humanPause(
  minMs: number,
  maxMs: number = minMs,
  { signal, atMostMs = Number.POSITIVE_INFINITY }: WaitOptions & { atMostMs?: number } = {},
): Promise<void> {
  const pauseMs = Math.min(paced(drawInteger(minMs, maxMs)), atMostMs);
  return wait(Math.max(0, Math.floor(pauseMs)), undefined, { signal });
}
