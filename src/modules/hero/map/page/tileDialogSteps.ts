/*
 * Counts, reads and closes the dialog that shows a tile's details. The count comes first in the
 * other two: reading needs exactly one dialog, and closing is believed only when the count is
 * zero, whatever the press itself answered.
 */
import { COORDINATES } from '../../../../game/frame.ts';
import type { GamePage } from '../../../../utils/gamePage.ts';
import { withIdentifiedDialogCloseAllowed } from '../../../../utils/pageInputGate.ts';
import { pauseBeforeLook, pollUntil } from '../../../../utils/pollUntil.ts';
import type { HeroTiming } from '../../timing/heroTiming.ts';
import { extractTileDetailsInPage, type TileDialogRead } from '../parsers/tileDialog.page.ts';
import type { StepResult } from '../tileSource.ts';
import { pressTheOnly } from './mapControls.ts';
import { countOf } from './mapLooks.ts';
import { MAP_SELECTORS } from './mapSelectors.ts';

const CLOSE_REASONS = { notUnique: 'close-control-not-unique', failed: 'close-click-failed' };

export function dialogCount(page: GamePage): Promise<number | null> {
  return countOf(page, MAP_SELECTORS.tileDetails);
}

export async function readDialog(page: GamePage): Promise<TileDialogRead | null> {
  if ((await dialogCount(page)) !== 1) return null;
  return page
    .locator(MAP_SELECTORS.tileDetails)
    .evaluate(extractTileDetailsInPage, COORDINATES)
    .catch(() => null);
}

export async function closeDialog(page: GamePage, timings: HeroTiming): Promise<StepResult> {
  const pressClose = () =>
    withIdentifiedDialogCloseAllowed(() => pressTheOnly(page, MAP_SELECTORS.dialogClose, CLOSE_REASONS));
  // An unanswered count is null and not 0, so a silent page does not pass for a closed dialog.
  const isGone = async () => (await dialogCount(page)) === 0;
  const goes = async () => {
    await pauseBeforeLook(timings.recentrePollMs);
    return pollUntil(isGone, Boolean, { timeoutMs: timings.dialogCloseTimeoutMs, pauseMs: timings.recentrePollMs });
  };

  const first = await pressClose();
  // Without a press that worked there is nothing to wait for, so its own reason goes back.
  if (!first.ok) return { ok: false, reason: first.reason };
  if (await goes()) return { ok: true, reason: null };
  // A press that comes before the dialog is at rest may miss.
  const second = await pressClose();
  // The second press also fails when the dialog went away in between and took its button along.
  // One look is then enough to tell that from a dialog still open.
  return (await (second.ok ? goes() : isGone()))
    ? { ok: true, reason: null }
    : { ok: false, reason: 'dialog-still-open' };
}
