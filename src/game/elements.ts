import type { GamePage } from '../utils/gamePage.ts';

/** Whether the page holds such an element now, visible or not; what can't be counted is not there. */
export async function isOnPage(page: GamePage, selector: string): Promise<boolean> {
  return (await countOnPage(page, selector).catch(() => 0)) > 0;
}

/** Fails when the page does not answer: for whoever takes an element's going for a proof. */
export function countOnPage(page: GamePage, selector: string): Promise<number> {
  return page.locator(selector).count();
}

/** Whether the page holds exactly one: of two, nobody knows which is meant. Fails when it does not answer. */
export async function isOnPageOnce(page: GamePage, selector: string): Promise<boolean> {
  return (await countOnPage(page, selector)) === 1;
}

/** Whether the page comes to hold an element in time, visible or not. */
export function waitForElement(page: GamePage, selector: string, timeout: number): Promise<boolean> {
  return waitForState(page, selector, 'attached', timeout);
}

/** Whether the first such element comes to be seen in time. */
export function waitUntilShown(page: GamePage, selector: string, timeout: number): Promise<boolean> {
  return waitForState(page, selector, 'visible', timeout);
}

function waitForState(
  page: GamePage,
  selector: string,
  state: 'attached' | 'visible',
  timeout: number,
): Promise<boolean> {
  return page.waitForSelector(selector, { state, timeout }).then(
    () => true,
    () => false,
  );
}
