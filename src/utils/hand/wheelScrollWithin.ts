import type { GamePage } from '../gamePage.ts';
import { assertPageInputAllowed, isPageCoveredError } from '../pageInputGate.ts';
import { findAim } from './aim.ts';
import { startDeadline } from './deadline.ts';
import { pointerOf } from './pointer.ts';
import { smoothScrollIntoSafeView } from './scroll.ts';
import { type WheelStop, wheelEvents } from './scrollPlan.ts';
import type { Target } from './target.ts';
import { notchPxOf, settle, turnWheel } from './wheel.ts';

export type WheelScrollOptions = {
  direction: 'up' | 'down';
  /** Reads how far the box is scrolled. */
  readScrollTop: () => Promise<number>;
};

export type WheelScrollResult = {
  scrolled: boolean;
  reason: 'scrolled' | WheelStop;
  before: number | null;
  after: number | null;
};

const GESTURE_PX = 300;

/** Turns the wheel once over a scrolling box and says how far it went. */
export async function wheelScrollWithin(
  page: GamePage,
  target: Target,
  { direction, readScrollTop }: WheelScrollOptions,
): Promise<WheelScrollResult> {
  assertPageInputAllowed('HUMAN scroll');
  const read = () => readScrollTop().catch(() => null);
  const before = await read();
  const end = (reason: WheelScrollResult['reason'], after: number | null = before): WheelScrollResult => ({
    scrolled: reason === 'scrolled',
    reason,
    before,
    after,
  });
  if (before === null) return end('scroll-container-unreadable');

  await smoothScrollIntoSafeView(page, target);
  const aim = await findAim(target, undefined, pointerOf(page).position());
  if (!aim?.box) return end('scroll-container-not-visible');
  if (!aim.point) return end('no-safe-wheel-point');

  const notchPx = notchPxOf(page);
  const turn = { at: aim.point, direction: direction === 'down' ? 1 : -1 } as const;
  try {
    await turnWheel(page, turn, wheelEvents(Math.max(notchPx, GESTURE_PX), notchPx), startDeadline());
  } catch (error) {
    if (isPageCoveredError(error)) throw error;
    return end('wheel-input-failed');
  }

  const { value: after, hasMoved } = await settle(read, Object.is, before);
  if (after === null) return end('scroll-container-unreadable', after);
  return end(hasMoved ? 'scrolled' : 'wheel-no-progress', after);
}
