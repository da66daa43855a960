import type { GamePage } from '../utils/gamePage.ts';
import { pollUntil } from '../utils/pollUntil.ts';
import { PAGE_SIGNS, readPageSigns } from './pageSigns.page.ts';

export const NAVIGATION_LOAD_TIMEOUT_MS = 15_000;
/** Between two looks at a page that is to change. */
export const LOOK_PAUSE_MS = [100, 200] as const;

const DOCUMENT_TIMEOUT_MS = 30_000;

/** Whether the page's address comes to hold the text in time. It can't any more once the game asks for a login. */
export async function waitForUrlFragment(
  page: GamePage,
  fragment: string,
  timeoutMs = NAVIGATION_LOAD_TIMEOUT_MS,
): Promise<boolean> {
  const isThere = () => page.url().includes(fragment);
  const isOver = async () => isThere() || (await isSignedOut(page));
  await pollUntil(isOver, Boolean, { timeoutMs, pauseMs: LOOK_PAUSE_MS });
  return isThere();
}

/** Gives the new document time to be read; one that is late is judged by what it shows. */
export async function waitForDocument(page: GamePage, timeout = DOCUMENT_TIMEOUT_MS): Promise<void> {
  await page.waitForLoadState('domcontentloaded', { timeout }).catch(() => {});
}

async function isSignedOut(page: GamePage): Promise<boolean> {
  const signs = await page.evaluate(readPageSigns, PAGE_SIGNS).catch(() => null);
  return signs !== null && !signs.gameFrame && (signs.passwordField || signs.accountAvatars);
}
