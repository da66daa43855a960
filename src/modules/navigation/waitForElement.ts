import type { GamePage } from '../../utils/gamePage.ts';

/** Whether the page comes to hold an element of the selector in time, visible or not. */
export function waitForElement(page: GamePage, selector: string, timeout: number): Promise<boolean> {
  return page.waitForSelector(selector, { state: 'attached', timeout }).then(
    () => true,
    () => false,
  );
}
