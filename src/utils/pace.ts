import { drawInteger } from './numbers.ts';
import { getTimeSource } from './timeSource.ts';
import { type WaitOptions, wait } from './wait.ts';

let pace = 1;
let humanMs = 0;
let rested = Promise.resolve();

/** Nobody looks for his next target only once his hand is ready for it. */
const EYES_AHEAD_MS = 50;
/** The last look before an act takes about so long. */
const LOOK_MS = 4;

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

/** A pause of the hand, before its end of which the page may be looked at again, though never before its shortest time. */
export async function restHand(minMs: number, maxMs: number, { atMostMs }: { atMostMs?: number } = {}): Promise<void> {
  const restMs = drawInteger(minMs, maxMs);
  const aheadMs = Math.min(EYES_AHEAD_MS, restMs - minMs);
  await humanPause(restMs - aheadMs, undefined, { atMostMs });
  rested = humanPause(aheadMs);
}

/** A pause that ends with a look, so that an act can follow both at once. */
export async function pauseAndLook<T>(
  minMs: number,
  maxMs: number,
  look: () => Promise<T>,
  { atMostMs }: { atMostMs?: number } = {},
): Promise<T> {
  const pauseMs = drawInteger(minMs, maxMs);
  const lookMs = Math.min(LOOK_MS, pauseMs);
  await humanPause(pauseMs - lookMs, undefined, { atMostMs });
  const [seen] = await Promise.all([look(), humanPause(lookMs)]);
  return seen;
}

/** The mouse and whoever types into a field wait for this. */
export const whenHandRested = (): Promise<void> => rested;
