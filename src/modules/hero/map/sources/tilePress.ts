/*
 * Presses one aimed tile and tells what its dialog says. The order of the steps carries the
 * guarantees: no dialog may be open before the press, the click is told as spent before the wait,
 * and the dialog is closed before the reading is judged. The answer is null when the pass may go
 * on and a stop otherwise.
 */
import { readOr } from '../../../../utils/readOr.ts';
import { isSameTile } from '../../../../utils/worldMap.ts';
import type { MapPageAdapter } from '../page/mapPageAdapter.ts';
import { isTileObservation, parseTileDetails } from '../parsers/tileDialog.ts';
import {
  SPEND_UNIT,
  type Steps,
  type StopEvent,
  spentEvent,
  stopEvent,
  TILE_SOURCE_STOP,
  type TileRequest,
  tileEvent,
} from '../tileSource.ts';
import type { AimedTile } from './mapPass.ts';

type TilePressOptions = Pick<TileRequest, 'keepDialogOpen'> & { observedAt(): string };

/** Presses one tile and reads its dialog. Nothing halts it: a dialog once opened is closed, or held for the caller. */
export async function* describeOne(
  map: MapPageAdapter,
  { target, point }: AimedTile,
  { keepDialogOpen, observedAt }: TilePressOptions,
): Steps<StopEvent | null> {
  // An unknown count is refused like an open dialog, since an older dialog could be read as the
  // answer to this press.
  if ((await map.dialogCount()) !== 0) return stopEvent(TILE_SOURCE_STOP.DIALOG_STATE_UNPROVEN);
  const press = await map.clickTile(point);
  if (!press?.moved || !press.dispatchAttempted) {
    return stopEvent(TILE_SOURCE_STOP.CLICK_FAILED, { errorPhase: press ? press.errorPhase : 'unexpected' });
  }
  // Told before the wait, so a press that opens nothing still counts against the budget.
  yield spentEvent(SPEND_UNIT.CLICK);
  if (!(await map.waitForDialog())) return stopEvent(TILE_SOURCE_STOP.DIALOG_NOT_OPENED);

  const read = await map.readDialog();
  const seen = read && parseTileDetails(read, { observedAt: observedAt() });
  const isTarget = isTileObservation(seen) && isSameTile(seen, target);
  // Held only if the raid link names the target and the caller agrees; without a link the dialog
  // is closed.
  const isHeld = isTarget && seen.linkMapId === target.mapId && readOr(() => keepDialogOpen?.(seen), false);
  // Closed ahead of the checks below, because each of them can return.
  const closing = isHeld ? null : await map.closeDialog();

  if (!seen) return stopEvent(TILE_SOURCE_STOP.DIALOG_UNREADABLE);
  if (!isTarget) {
    const details = { expected: { x: target.x, y: target.y }, observed: { x: seen.x, y: seen.y } };
    return stopEvent(TILE_SOURCE_STOP.GEOMETRY_MISMATCH, details);
  }
  // A missing link is no contradiction, as not every kind of tile has one.
  if (seen.linkMapId !== null && seen.linkMapId !== target.mapId) {
    return stopEvent(TILE_SOURCE_STOP.MAPID_MISMATCH, { expected: target.mapId, observed: seen.linkMapId });
  }
  yield { ...tileEvent(target, seen), ...(isHeld && { dialogHeld: true }) };
  // A failed closing is told after the observation, so the reading is not lost with it.
  return closing?.ok === false ? stopEvent(TILE_SOURCE_STOP.DIALOG_NOT_CLOSED, { reason: closing.reason }) : null;
}
