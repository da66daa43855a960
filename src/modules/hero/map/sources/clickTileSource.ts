/*
 * Reads tiles by pressing them one after another and tells each step as an event. pressTiles opens
 * the map, moves towards the centre of the request and then loops: aim at a pending tile, drag the
 * map when none is in view, press through describeOne, pause. A target leaves pending when it is
 * pressed, or earlier when the map's own data told it completely. The inner generators return
 * their stop, and describeTiles yields it as the last event.
 */
import { viewCentreTile } from '../geometry/mapView.ts';
import { pauseUnlessHalted } from '../moves/haltablePause.ts';
import {
  type ClickTileSource,
  forwardSteps,
  type Steps,
  type StopEvent,
  stopEvent,
  TILE_SOURCE_STOP,
  type TileRequest,
} from '../tileSource.ts';
import { isStop, type MapPass, startMapPass, type TileSourceOptions } from './mapPass.ts';
import { describeOne } from './tilePress.ts';

export type ClickSourceOptions = TileSourceOptions & {
  /** Also reads what the map fetches by itself; a tile that is complete there is not pressed. */
  passiveMapPosition?: boolean;
};

export function createClickTileSource(options: ClickSourceOptions): ClickTileSource {
  const { adapter, timings, passiveMapPosition = false } = options;
  const armResponse = passiveMapPosition && adapter.capabilities.networkResponses;

  async function* open(pass: MapPass): Steps<StopEvent | null> {
    // Armed before the map opens, so that a response during the opening is not missed.
    const capture = armResponse ? adapter.armMapPositionResponse() : null;
    const failure = yield* pass.open();
    if (failure || !capture) return failure;
    await adapter.hoverMap({ stopWhen: capture.isSettled });
    const response = await capture.take();
    const centre = viewCentreTile((await adapter.readView()).view);
    // Without a readable centre the response cannot be matched to a view; it is left unused and
    // the pass goes on to press.
    if (centre) yield* pass.useResponse(response, centre);
    return null;
  }

  async function* pressTiles(request: TileRequest): Steps<StopEvent> {
    const { center, budget, keepDialogOpen } = request;
    const pass = startMapPass(options, request);
    // These belong to the pass and change under its steps, so they must not be copied; hasClicks
    // reads the tally afresh each time.
    const { pending, spent, observedAt } = pass;
    const hasClicks = () => spent.click < budget.clicks;

    if (pending.size === 0) return stopEvent(TILE_SOURCE_STOP.DONE);
    // A move is needed as well as a click, because opening the map can itself cost one.
    const refusal = !hasClicks() || budget.moves < 1 ? TILE_SOURCE_STOP.BUDGET : pass.halt();
    if (refusal) return stopEvent(refusal);
    let centre = (yield* open(pass)) ?? (yield* pass.moveTowards(center, { armResponse }));
    if (isStop(centre)) return centre;

    for (;;) {
      const [first] = pending.values();
      if (!first) return stopEvent(TILE_SOURCE_STOP.DONE);
      const end = hasClicks() ? pass.halt() : TILE_SOURCE_STOP.BUDGET;
      if (end) return stopEvent(end);

      let aim = await pass.pick(pending.values(), centre);
      if (!aim) {
        centre = yield* pass.moveTowards(first, { armResponse });
        if (isStop(centre)) return centre;
        // The data that came with the move may have completed this tile, and then it needs no
        // press.
        if (!pending.has(first.mapId)) continue;
        // Still not in view after a move towards it: stopping here keeps the loop from dragging
        // after the same tile for ever.
        aim = (await pass.pick([first], centre)) ?? stopEvent(TILE_SOURCE_STOP.TILE_NOT_CLICKABLE);
      }
      if (isStop(aim)) return aim;

      // Removed before the press, so a target is pressed at most once in a pass.
      pending.delete(aim.target.mapId);
      const failure = yield* forwardSteps(describeOne(adapter, aim, { keepDialogOpen, observedAt }), spent);
      if (failure) return failure;
      // The pause is taken only when another press can follow, and a halt during it ends the pass.
      const halt =
        pending.size > 0 && hasClicks() && (await pauseUnlessHalted(adapter, timings.tilePauseMs, pass.halt));
      if (halt) return stopEvent(halt);
    }
  }

  return {
    kind: 'click',
    closeHeldDialog: adapter.closeDialog,
    pause: adapter.pause,
    async *describeTiles(request) {
      // The inner yield* passes the events on and evaluates to the returned stop, which the outer
      // yield then tells.
      yield yield* pressTiles(request);
    },
  };
}
