import type { Page } from 'playwright-core';
import { createLogger } from '../../logging/logger.ts';
import { safeErrorMessage } from '../../utils/errors.ts';

/** How the game lies in its window: behind the front tab, seen, or seen with the window in front of all others. */
export type GameView = 'behind' | 'seen' | 'raised';

/** Nobody can own this origin. */
const ADDRESS = 'https://taloven.invalid/';

const log = createLogger('BROWSER', '🌐');

/**
 * On Linux a press in the tab that a window shows brings that window to the front, and the keyboard with it: what the
 * owner types elsewhere would go into the game. Behind another tab, the game is pressed without that.
 */
export function createFrontTab(game: Page, getContent: () => string) {
  let tab: Page | null = null;
  let content = '';
  let isUnwanted = false;
  let view: GameView | null = null;
  let lastStep = Promise.resolve();

  /** Brings the game into a view, one after the other; the last one asked for stays. */
  return function show(wanted: GameView): Promise<void> {
    lastStep = lastStep.then(() => change(wanted)).catch(tellFailure);
    return lastStep;
  };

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
    await opened.route(ADDRESS, (route) => route.fulfill({ contentType: 'text/html; charset=utf-8', body: content }));
    content = getContent();
    await opened.goto(ADDRESS);
  }

  /** In the language that the owner has chosen meanwhile. */
  async function word(shown: Page): Promise<void> {
    const wanted = getContent();
    if (wanted === content || shown.url() !== ADDRESS) return;
    content = wanted;
    await shown.reload();
  }

  function tellFailure(error: unknown): void {
    if (!game.isClosed()) log.warn(`The game's tab stays as it is: ${safeErrorMessage(error)}`);
  }
}
