import type { BrowserContext } from 'playwright-core';
import { type PageLock, pageLock } from '../../core/pageLock.ts';
import { letGo } from '../../utils/letGo.ts';
import type { DevTools } from './directLine.ts';

type TabOfBrowser = { context: Pick<BrowserContext, 'pages' | 'on'>; devTools: DevTools };

/** As small and as seldom as can be: nobody looks at these pictures. */
const PICTURES = { format: 'jpeg', quality: 1, maxWidth: 10, maxHeight: 10, everyNthFrame: 1_000_000 } as const;

/**
 * Behind another tab or in a minimised window a page is drawn once a second, and takes in each movement of the hand only
 * then: troops would leave too late. One that somebody watches is drawn as if it were seen; that costs too much to go on
 * while nobody works on the page.
 */
export function keepUnseenPageDrawn(
  { context, devTools }: TabOfBrowser,
  /** A start works on the page without holding it. */
  isStarting: () => boolean = () => false,
  lock: Pick<PageLock, 'setPageLockHoldPreparer' | 'setPageLockIdleListener'> = pageLock,
): void {
  let isHeld = false;
  let isWatched = false;

  const isWorkedOn = () => isHeld || isStarting();
  const watch = () => letGo(watchIfUnseen());
  // The page may lie behind the new one from now on.
  context.on('page', watch);
  watch();

  // Work begins meanwhile: only the hand needs a page that is drawn.
  lock.setPageLockHoldPreparer(() => {
    isHeld = true;
    watch();
  });
  lock.setPageLockIdleListener(() => {
    isHeld = false;
    if (!isWatched || isStarting()) return;
    letGo(devTools.send('Page.stopScreencast'));
    isWatched = false;
  });

  async function watchIfUnseen(): Promise<void> {
    if (isWatched || !isWorkedOn() || !(await isMaybeUnseen()) || !isWorkedOn() || isWatched) return;
    isWatched = true;
    await devTools.send('Page.startScreencast', PICTURES);
  }

  async function isMaybeUnseen(): Promise<boolean> {
    return context.pages().length > 1 || isMinimised(devTools);
  }
}

export async function isMinimised(devTools: DevTools): Promise<boolean> {
  const window = await devTools.send('Browser.getWindowForTarget').catch(() => null);
  return window?.bounds.windowState === 'minimized';
}
