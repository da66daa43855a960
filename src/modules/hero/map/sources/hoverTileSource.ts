/*
 * Reads tiles by resting the pointer on them and using the map data that arrives meanwhile.
 * hoverTiles opens the map, makes sure that no dialog is there, waits for a settled centre and
 * then loops over the pending tiles not yet tried. Complete observations shrink pending, while
 * tries remembers each attempt, so a tile without a usable answer stays pending but is not tried
 * again. describeTiles ends with a stop that carries the attempts, the hovers and the number left
 * unresolved.
 */
import { type Coordinates, isSameTile } from '../../../../utils/worldMap.ts';
import { lookUntilSettled } from '../moves/settledView.ts';
import type { MapTile } from '../tileObservation.ts';
import {
  type HoverTileSource,
  type Steps,
  type StopEvent,
  stopEvent,
  TILE_SOURCE_STOP,
  type TileRequest,
} from '../tileSource.ts';
import { isStop, type MapPass, startMapPass, type TileSourceOptions } from './mapPass.ts';

/** `hovers` counts the rests that succeeded. */
type Tries = { attempted: number[]; hovers: number };

export function createHoverTileSource(options: TileSourceOptions): HoverTileSource {
  const { adapter, timings } = options;
  const canHover = adapter.capabilities.hover;

  /** Nothing here means to open a dialog: one that is there is closed, and ends the pass. */
  async function strayDialog(): Promise<StopEvent | null> {
    const count = await adapter.dialogCount();
    if (count === 0) return null;
    // Null is an unknown count, not zero, so the pass cannot go on as if no dialog were there.
    if (count === null) return stopEvent(TILE_SOURCE_STOP.DIALOG_STATE_UNPROVEN);
    const { ok, reason } = await adapter.closeDialog();
    return ok
      ? stopEvent(TILE_SOURCE_STOP.HOVER_DIALOG_OPENED)
      : stopEvent(TILE_SOURCE_STOP.DIALOG_NOT_CLOSED, { reason });
  }

  /** The pictures may still be loading: two looks in a row must name the same tile. */
  async function settledCentre({ halt }: MapPass): Promise<Coordinates | StopEvent> {
    const { isSettled, focus, read } = await lookUntilSettled(
      adapter,
      timings,
      (look, before) => isSameTile(look.focus?.tile, before.focus?.tile) || halt() !== null,
    );
    // A halt also ends the look above, so isSettled alone does not prove two equal looks; the halt
    // has to be asked first.
    const code = halt();
    if (code) return stopEvent(code);
    if (isSettled && focus) return focus.tile;
    return stopEvent(TILE_SOURCE_STOP.GEOMETRY_UNPROVEN, { reason: read.ok ? 'centre-unreadable' : read.reason });
  }

  async function* hoverTiles(pass: MapPass, tries: Tries, { budget, onAttempt }: TileRequest): Steps<StopEvent> {
    const { pending } = pass;
    const markTried = ({ mapId }: MapTile) => {
      tries.attempted.push(mapId);
      onAttempt?.(mapId);
    };

    if (pending.size === 0) return stopEvent(TILE_SOURCE_STOP.DONE);
    if (!canHover) return stopEvent(TILE_SOURCE_STOP.STALE_NO_HOVER);
    const refusal = budget.moves < 1 ? TILE_SOURCE_STOP.BUDGET : pass.halt();
    if (refusal) return stopEvent(refusal);
    // Each step runs only when the one before it answered null, so the value is either the first
    // stop or the settled centre.
    let centre = (yield* pass.open()) ?? (await strayDialog()) ?? (await settledCentre(pass));
    if (isStop(centre)) return centre;

    for (;;) {
      const untried = [...pending.values()].filter(({ mapId }) => !tries.attempted.includes(mapId));
      const [first] = untried;
      // Done means that nothing is left to try, not that every tile was read; the unresolved count
      // tells the difference.
      if (!first) return stopEvent(TILE_SOURCE_STOP.DONE);
      const halt = pass.halt();
      if (halt) return stopEvent(halt);

      let aim = await pass.pick(untried, centre);
      if (!aim) {
        centre = yield* pass.moveTowards(first, { armResponse: true });
        if (isStop(centre)) return centre;
        const stray = await strayDialog();
        if (stray) return stray;
        // The move may have brought complete data for this tile, which then needs no rest.
        if (!pending.has(first.mapId)) continue;
        aim = await pass.pick([first], centre);
      }
      if (isStop(aim)) return aim;
      // Without an aim even after the move, the first tile is marked as tried and passed over.
      // Without that mark the loop would choose it again.
      markTried(aim?.target ?? first);
      if (!aim) continue;

      // Armed before the pointer moves, since the response can arrive before the rest is over.
      const capture = adapter.armMapPositionResponse();
      const rest = await adapter.hoverTile(aim.point);
      // Attempts are counted before the rest and hovers after it: 5 attempts with 2 failed rests
      // leave hovers at 3.
      if (rest.ok) tries.hovers += 1;
      const response = rest.ok ? await capture.take() : null;
      // Asked even after a failed rest, and before the response is used: a dialog ends the pass
      // with that response unread.
      const stray = await strayDialog();
      if (stray) return stray;
      yield* pass.useResponse(response, centre);
    }
  }

  return {
    kind: 'hover',
    canHover,
    async *describeTiles(request) {
      const pass = startMapPass(options, request);
      // Created out here and filled by hoverTiles, so the counts are at hand whichever stop ends
      // the pass.
      const tries: Tries = { attempted: [], hovers: 0 };
      const { code, details } = yield* hoverTiles(pass, tries, request);
      yield stopEvent(code, { ...details, ...tries, unresolved: pass.pending.size });
    },
  };
}
