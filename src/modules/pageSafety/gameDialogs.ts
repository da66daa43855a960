import { DIALOG } from '../../game/dialogs.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { asText, isRecord } from '../../utils/readers.ts';
import { readShownDialog, type ShownDialog } from './shownDialog.page.ts';

export const DIALOG_OVERLAY_SELECTOR = '.dialogOverlay.dialogVisible';

/** Those that the bot opens itself, and may have to leave open: only their cancel button may be pressed by whoever meets them. */
const IDENTIFIED_DIALOGS = Object.values(DIALOG);

/** The game dialog on the page. One that cannot be read counts as shown and unknown: nobody touches it. */
export async function findShownDialog(page: Pick<GamePage, 'evaluate' | 'failedAddress'>): Promise<ShownDialog> {
  try {
    return await page.evaluate(readShownDialog, { overlay: DIALOG_OVERLAY_SELECTOR, identified: IDENTIFIED_DIALOGS });
  } catch {
    return { isShown: !page.failedAddress?.(), identified: null };
  }
}

export async function isUnidentifiedOverlayShown(page: Pick<GamePage, 'evaluate'>): Promise<boolean> {
  const { isShown, identified } = await findShownDialog(page);
  return isShown && identified === null;
}

/** Whether a press that missed its target would have landed on a game dialog. */
export function hitsShowDialogOverlay(hits: unknown): boolean {
  return Array.isArray(hits) && hits.some((hit) => classesOf(hit).includes('dialogOverlay'));
}

function classesOf(hit: unknown): unknown[] {
  if (!isRecord(hit)) return [];
  if (Array.isArray(hit.classes)) return hit.classes;
  return (asText(hit.hitClass) ?? asText(hit.className) ?? '').split(/\s+/);
}
