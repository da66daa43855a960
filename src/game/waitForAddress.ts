import type { GamePage } from '../utils/gamePage.ts';
import { pollUntil } from '../utils/pollUntil.ts';

export const NAVIGATION_LOAD_TIMEOUT_MS = 15_000;
/** Between two looks at a page that is to change. */
export const LOOK_PAUSE_MS = [100, 200] as const;

const DOCUMENT_TIMEOUT_MS = 30_000;

/** Whether the page's address comes to hold the text in time. */
export function waitForUrlFragment(
  page: GamePage,
  fragment: string,
  timeoutMs = NAVIGATION_LOAD_TIMEOUT_MS,
): Promise<boolean> {
  return pollUntil(() => page.url().includes(fragment), Boolean, { timeoutMs, pauseMs: LOOK_PAUSE_MS });
}

/** Gives the new document time to be read; one that is late is judged by what it shows. */
export async function waitForDocument(page: GamePage, timeout = DOCUMENT_TIMEOUT_MS): Promise<void> {
  await page.waitForLoadState('domcontentloaded', { timeout }).catch(() => {});
}
