import type { OpenBrowser } from '../src/application/browser/openBrowser.ts';
import { letGo } from '../src/utils/letGo.ts';
import { singleFlight } from '../src/utils/singleFlight.ts';

/**
 * The bot ends with the window. While it plays, the page objects to being closed, and its owner is asked: in words that
 * the browser doesn't have.
 */
export async function askBeforeClosing({ page, devTools }: OpenBrowser, ask: () => Promise<boolean>): Promise<void> {
  /** The page objects to being loaded anew as well, and that ends nothing. */
  let isLoading = false;
  const question = singleFlight(async () => {
    if (await ask()) await page.close();
  });

  devTools.on('Page.frameStartedLoading', () => (isLoading = true));
  devTools.on('Page.frameStoppedLoading', () => (isLoading = false));
  page.on('dialog', (dialog) => letGo(isLoading ? dialog.accept() : dialog.dismiss().then(question.run)));
  page.on('domcontentloaded', () => letGo(allowObjection()));
  await devTools.send('Page.enable');

  /** The browser hears only a page that somebody has pressed. */
  function allowObjection(): Promise<unknown> {
    return devTools.send('Runtime.evaluate', { expression: '0', userGesture: true });
  }
}
