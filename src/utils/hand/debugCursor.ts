import type { Logger } from '../../logging/logger.ts';
import { safeErrorMessage } from '../errors.ts';
import type { GamePage } from '../gamePage.ts';
import { letGo } from '../letGo.ts';
import { drawDebugCursor, removeDebugCursor } from './debugCursor.page.ts';
import { perPage } from './perPage.ts';
import { pointerOf } from './pointer.ts';

export type DebugCursorState = { success: true; available: boolean; enabled: boolean };
export type DebugCursorRefusal = {
  success: false;
  reason: 'debug-cursor-unavailable-in-packaged-build' | 'debug-cursor-invalid-value';
  available: boolean;
  enabled: boolean;
};

/** The switch for a visible dot that marks the bot's pointer on the game page; development builds only. */
export type DebugCursorControl = {
  getState(): DebugCursorState;
  setEnabled(enabled: unknown): Promise<DebugCursorState | DebugCursorRefusal>;
  /** Every start opens a page that has not heard of the switch. */
  showOnNewPage(): void;
};

export type DebugCursorDeps = {
  config: { debugCursor: boolean };
  isPackaged: boolean;
  getPage: () => GamePage | null;
  log: Logger;
};

export function createDebugCursorControl({ config, isPackaged, getPage, log }: DebugCursorDeps): DebugCursorControl {
  const getState = (): DebugCursorState => ({
    success: true,
    available: !isPackaged,
    enabled: !isPackaged && config.debugCursor,
  });

  return {
    getState,
    showOnNewPage() {
      if (getState().enabled) letGo(draw(true));
    },
    async setEnabled(enabled) {
      if (isPackaged) {
        const reason = 'debug-cursor-unavailable-in-packaged-build';
        return { success: false, reason, available: false, enabled: false };
      }
      if (typeof enabled !== 'boolean') {
        return { ...getState(), success: false, reason: 'debug-cursor-invalid-value' };
      }
      config.debugCursor = enabled;
      await draw(enabled);
      log.info(`Debug cursor ${enabled ? 'on' : 'off'}.`);
      return getState();
    },
  };

  async function draw(shown: boolean): Promise<void> {
    const page = getPage();
    try {
      if (page) await showDebugCursor(page, shown);
    } catch (error) {
      log.warn(`The debug cursor could not be drawn: ${safeErrorMessage(error)}`);
    }
  }
}

/** Shows or hides the dot, also on every document that the page opens from now on. */
async function showDebugCursor(page: GamePage, shown: boolean): Promise<void> {
  const redraw = redrawOf(page);
  page.off('domcontentloaded', redraw);
  if (shown) page.on('domcontentloaded', redraw);
  await (shown ? page.evaluate(drawDebugCursor, pointerOf(page).position()) : page.evaluate(removeDebugCursor));
}

const redrawOf = perPage((page) => () => letGo(page.evaluate(drawDebugCursor, pointerOf(page).position())));
