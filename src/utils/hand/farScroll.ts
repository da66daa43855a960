import type { Box, Size } from '../gamePage.ts';

/** The limits for a target far down a page; a near one needs none. */
export type FarScrollOptions = { maxStepPx?: number; maxAttempts?: number };

export const FAR_SCROLL_MAX_STEP_PX = 1_200;
export const FAR_SCROLL_MAX_ATTEMPTS = 60;

const FAR_FROM_PX = 3_200;
const USUAL_HEIGHT = 720;

export function scrollOptionsForDistance(box: Box | null, viewport: Size | null): FarScrollOptions {
  if (!box || !Number.isFinite(box.y)) return {};
  const distance = Math.abs(box.y + box.height / 2 - (viewport?.height ?? USUAL_HEIGHT) / 2);
  if (distance <= FAR_FROM_PX) return {};
  return {
    maxStepPx: FAR_SCROLL_MAX_STEP_PX,
    maxAttempts: Math.min(FAR_SCROLL_MAX_ATTEMPTS, Math.ceil(distance / FAR_SCROLL_MAX_STEP_PX) + 3),
  };
}
