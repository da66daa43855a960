import { HAND_LIMITS } from '../../../utils/hand/limits.ts';

/** The longest that a click with a hard deadline takes, scrolling included: only the hold of the button runs past it. */
export function clickDeadlineHoldMs(deadlineMs: number): number {
  return deadlineMs + HAND_LIMITS.pressMaxMs;
}
