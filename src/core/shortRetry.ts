import { drawInteger } from '../utils/numbers.ts';

/** How often in a row a module that gave the page up comes back soon, before it waits its usual time. */
export const MAX_SHORT_YIELD_RETRIES = 3;

export function drawShortRetryDelayMs(random: () => number = Math.random): number {
  return drawInteger(30_000, 90_000, random);
}
