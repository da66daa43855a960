import type { ElementHandle, Locator, PageElement } from '../gamePage.ts';
import { inTime } from '../inTime.ts';
import { HAND_LIMITS } from './limits.ts';

/** What the hand can be sent to: the first element that a locator finds, or one certain element. */
export type Target = Locator | ElementHandle;

/** A page function for both kinds of target; a locator hands over all its matches, perhaps none. */
export type ElementRead<R, A> = (found: PageElement | PageElement[], argument: A) => R;

export function waitUntilVisible(target: Target, timeout: number): Promise<void> {
  return isLocator(target)
    ? target.first().waitFor({ state: 'visible', timeout })
    : target.waitForElementState('visible', { timeout });
}

/** Reads a target as it is now, without waiting for one to appear; null when the page does not answer in time. */
export async function readTarget<R, A>(
  target: Target,
  read: ElementRead<R, A>,
  argument: A,
  limitMs: number = HAND_LIMITS.visibleTimeoutMs,
): Promise<R | null> {
  const answer = isLocator(target) ? target.evaluateAll(read, argument) : target.evaluate(read, argument);
  try {
    return await inTime(answer, limitMs, () => new Error('The page did not answer in time.'));
  } catch {
    return null;
  }
}

function isLocator(target: Target): target is Locator {
  return 'evaluateAll' in target;
}
