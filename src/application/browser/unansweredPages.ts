import type { CDPSession, Page, Request } from 'playwright-core';
import { createLogger } from '../../logging/logger.ts';
import { inTime } from '../../utils/inTime.ts';
import { letGo } from '../../utils/letGo.ts';

/** As long as the bot waits for any page. */
const ANSWER_LIMIT_MS = 60_000;

const log = createLogger('BROWSER', '🌐');

/**
 * Stops loading a page that the server never sends. Whoever reads the page waits until it is there or given up, so the
 * browser would be held for good.
 */
export function giveUpUnansweredPages(page: Page, devTools: CDPSession, limitMs = ANSWER_LIMIT_MS): void {
  page.on('request', (request) => {
    if (request.isNavigationRequest() && request.frame() === page.mainFrame()) letGo(giveUpLate(request));
  });

  async function giveUpLate(request: Request): Promise<void> {
    try {
      await inTime(request.response(), limitMs, () => new Error('The server did not answer.'));
    } catch {
      await devTools.send('Page.stopLoading');
      log.warn(`The server has not answered for ${limitMs / 1_000} s: the page that was open stays.`);
    }
  }
}
