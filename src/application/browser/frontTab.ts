import type { Page } from 'playwright-core';
import { createLogger } from '../../logging/logger.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import { call, member } from './libraryInsides.ts';
import type { OpenBrowser } from './openBrowser.ts';
import { isMinimised } from './unseenPage.ts';

/** How the game lies in its window: behind the front tab, seen, or seen with the window in front of all others. */
export type GameView = 'behind' | 'seen' | 'raised';

/** A real address would be asked for on the net, through the game's proxy too. */
const ADDRESS = 'about:blank';

const log = createLogger('BROWSER', '🌐');

/**
 * On Linux a press in the tab that a window shows brings that window to the front, and the keyboard with it: what the
 * owner types elsewhere would go into the game. Behind another tab, the game is pressed without that.
 */
export function createFrontTab(
  { page: game, devTools }: Pick<OpenBrowser, 'page' | 'devTools'>,
  getContent: () => string,
) {
  let tab: Page | null = null;
  let content = '';
  let isUnwanted = false;
  let view: GameView | null = null;
  let lastStep: Promise<unknown> = Promise.resolve();

  return {
    /** Brings the game into a view, one after the other; the last one asked for stays. */
    show: (wanted: GameView): Promise<unknown> => inTurn(() => change(wanted)),
    /** Covers the game again that its owner has looked at. Answers whether it had to: that brings the window to the front. */
    coverAgain: async (): Promise<boolean> => (await inTurn(coverIfSeen)) === true,
  };

  function inTurn(step: () => Promise<unknown>): Promise<unknown> {
    lastStep = lastStep.then(step).catch(tellFailure);
    return lastStep;
  }

  async function change(wanted: GameView): Promise<void> {
    const isNew = view !== wanted;
    view = wanted;
    if (wanted === 'behind') return tab ? word(tab) : cover();
    const covering = tab;
    tab = null;
    // The owner may have gone elsewhere in it. Closing it shows the game, and leaves the keyboard where it is.
    const isHis = covering !== null && covering.url() !== ADDRESS;
    if (!isHis) await covering?.close();
    if (isNew && (isHis || wanted === 'raised')) await game.bringToFront();
  }

  async function coverIfSeen(): Promise<boolean> {
    // Nothing in a minimised window is seen, whichever tab it shows.
    if (view !== 'behind' || (await isMinimised(devTools))) return false;
    if (!tab) {
      isUnwanted = false;
      await cover();
      return true;
    }
    if ((await tab.evaluate('document.visibilityState')) === 'visible') return false;
    await tab.bringToFront();
    return true;
  }

  async function cover(): Promise<void> {
    // The owner has closed it: he wants to see the game.
    if (isUnwanted) return;
    const opened = await game.context().newPage();
    tab = opened;
    opened.once('close', () => {
      if (tab !== opened) return;
      tab = null;
      isUnwanted = true;
    });
    await letKnowWhetherSeen(opened);
    await opened.emulateMedia({ colorScheme: null });
    content = getContent();
    await opened.setContent(content);
  }

  /** In the language that the owner has chosen meanwhile. */
  async function word(shown: Page): Promise<void> {
    const wanted = getContent();
    if (wanted === content || shown.url() !== ADDRESS) return;
    content = wanted;
    await shown.setContent(content);
  }

  function tellFailure(error: unknown): void {
    if (!game.isClosed()) log.warn(`The game's tab stays as it is: ${safeErrorMessage(error)}`);
  }
}

/** The automation library makes every page believe that it is seen. */
async function letKnowWhetherSeen(page: Page): Promise<void> {
  const delegate = member(call(member(page, '_connection'), 'toImpl', page), 'delegate');
  const line = member(member(delegate, '_mainFrameSession'), '_client');
  await call(line, 'send', 'Emulation.setFocusEmulationEnabled', { enabled: false });
}
