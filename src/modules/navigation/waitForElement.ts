import type { GamePage } from '../../utils/gamePage.ts';

/** Whether the page comes to hold an element of the selector in time, visible or not. */
export async function waitForElement(page: GamePage, selector: string, timeout: number): Promise<boolean> {
  const isThere = await page.$$eval(selector, ({ length }) => length > 0).catch(() => false);
  if (isThere) return true;
  const found = await page.waitForSelector(selector, { state: 'attached', timeout }).catch(() => null);
  return found !== null;
}
