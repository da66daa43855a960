/** The most that one click may take, part by part. Whoever plans how long the page is held reckons with these. */
export const HAND_LIMITS = {
  visibleTimeoutMs: 5_000,
  moveDurationMaxMs: 600,
  moveStepsMax: 40,
  moveStepJitterMax: 1.15,
  preClickMaxMs: 400,
  pressMaxMs: 120,
  postClickMaxMs: 400,
  scrollPasses: 2,
  scrollAttempts: 8,
  scrollReadTimeoutMs: 2_000,
  wheelNotchesPerGesture: 4,
  wheelNotchDelayMaxMs: 160,
  settleTimeoutMs: 1_200,
  stableSamples: 3,
  stableDelayMs: 30,
  /** How far the pause before a press stops short of its deadline. */
  pressHeadroomMs: 50,
} as const;

/** From and to, in milliseconds. */
export type Pause = readonly [minMs: number, maxMs: number];

export const PRE_CLICK_PAUSE: Pause = [150, HAND_LIMITS.preClickMaxMs];
export const PRESS_HOLD: Pause = [40, HAND_LIMITS.pressMaxMs];
export const POST_CLICK_PAUSE: Pause = [150, HAND_LIMITS.postClickMaxMs];
