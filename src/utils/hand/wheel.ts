import type { GamePage } from '../gamePage.ts';
import { humanPause } from '../pace.ts';
import { wait } from '../wait.ts';
import type { Deadline } from './deadline.ts';
import { HAND_LIMITS } from './limits.ts';
import { pointerOf } from './pointer.ts';
import type { WheelTurn } from './scrollPlan.ts';

/** What a reading came to once the wheel had done its work. */
export type Settled<T> = { value: T; isStill: boolean; hasMoved: boolean };

const NOTCH_PX = 100;
const NOTCH_DELAY_MIN_MS = 40;
/** So many equal reads show that a turn of the wheel had no effect: the page may take a moment to begin. */
const UNMOVED_SAMPLES = 8;

/** How far one notch of the wheel scrolls. */
export function notchPxOf(page: GamePage): number {
  return page.capabilities?.wheelNotchPx ?? NOTCH_PX;
}

/** One gesture: the pointer goes where the wheel works, then the notches follow one another. */
export async function turnWheel(
  page: GamePage,
  { at, direction }: Pick<WheelTurn, 'at' | 'direction'>,
  events: readonly number[],
  deadline: Deadline,
): Promise<number> {
  const pointer = pointerOf(page);
  await pointer.moveTo(at, { deadline });
  const turn = (distance: number) => pointer.wheel(direction * distance, deadline);
  const pause = () => humanPause(NOTCH_DELAY_MIN_MS, HAND_LIMITS.wheelNotchDelayMaxMs, { atMostMs: deadline.leftMs() });
  for (const distance of events.slice(0, -1)) await Promise.all([turn(distance), pause()]);
  for (const distance of events.slice(-1)) await turn(distance);
  return events.length;
}

/** Reads again and again until the page keeps still after a turn of the wheel, or shows that it does not move at all. */
export async function settle<T>(
  read: () => Promise<T>,
  isSame: (one: T, other: T) => boolean,
  before: T,
): Promise<Settled<T>> {
  const endsAt = performance.now() + HAND_LIMITS.settleTimeoutMs;
  let spacing = wait(HAND_LIMITS.stableDelayMs);
  let value = await read();
  let equalReads = 1;
  for (;;) {
    const hasMoved = !isSame(value, before);
    const isStill = equalReads >= (hasMoved ? HAND_LIMITS.stableSamples : UNMOVED_SAMPLES);
    if (isStill || performance.now() >= endsAt) return { value, isStill, hasMoved };

    await spacing;
    spacing = wait(HAND_LIMITS.stableDelayMs);
    const next = await read();
    equalReads = isSame(next, value) ? equalReads + 1 : 1;
    value = next;
  }
}
