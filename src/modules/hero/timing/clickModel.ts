import { HAND_LIMITS } from '../../../utils/hand/limits.ts';

export type ClickModel = Readonly<Record<keyof typeof CLICK_DEFAULTS, number>>;

/** The worst case of one click, part by part; it follows the hand's own limits. */
export const CLICK_DEFAULTS = {
  ...HAND_LIMITS,
  scrollReadsPerGesture: 3,
  scrollReadsOutsidePasses: 3,
  settlePollMaxMs: 100,
  /** Only the hold of the button may run past a click's deadline. */
  deadlineTailMaxMs: HAND_LIMITS.pressMaxMs,
} as const;

export function moveWorstCaseMs(model: ClickModel = CLICK_DEFAULTS): number {
  return Math.ceil(model.moveDurationMaxMs * model.moveStepJitterMax) + (model.moveStepsMax - 1);
}

export function scrollWorstCaseMs(model: ClickModel = CLICK_DEFAULTS): number {
  const { scrollPasses: passes, scrollAttempts: attempts } = model;
  const reads = passes * (model.scrollReadsPerGesture * attempts + 1) + model.scrollReadsOutsidePasses;
  const wheelMs = (model.wheelNotchesPerGesture - 1) * model.wheelNotchDelayMaxMs;
  const gestureMs = moveWorstCaseMs(model) + wheelMs + model.settleTimeoutMs + model.settlePollMaxMs;
  const settlingMs = passes * (model.stableSamples - 1) * model.stableDelayMs;
  return reads * model.scrollReadTimeoutMs + passes * attempts * gestureMs + settlingMs;
}

export function clickNoScrollMs(visibleTimeoutMs: number, model: ClickModel = CLICK_DEFAULTS): number {
  return visibleTimeoutMs + moveWorstCaseMs(model) + model.preClickMaxMs + model.pressMaxMs + model.postClickMaxMs;
}

export function clickWorstCaseMs(visibleTimeoutMs: number, model: ClickModel = CLICK_DEFAULTS): number {
  return clickNoScrollMs(visibleTimeoutMs, model) + scrollWorstCaseMs(model);
}

/** The longest that a click with a hard deadline takes, scrolling included. */
export function clickDeadlineHoldMs(deadlineMs: number, model: ClickModel = CLICK_DEFAULTS): number {
  return deadlineMs + model.deadlineTailMaxMs;
}
