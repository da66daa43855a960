/*
 * Holds the state of one pass and the steps that the click and hover sources share. startMapPass
 * keeps the targets in pending and the costs in spent, and the steps close over both, so a source
 * sees their changes at once. moveTowards drags the map and hands the captured data to
 * useResponse, which tells the tiles and removes the complete ones from pending. It answers the
 * new centre, which the source must pass to the next pick, because points are worked out from it.
 */
import type { Point } from '../../../../utils/gamePage.ts';
import { toIso } from '../../../../utils/isoTime.ts';
import type { Coordinates } from '../../../../utils/worldMap.ts';
import type { HeroTiming } from '../../timing/heroTiming.ts';
import { isViewCentredOn } from '../geometry/mapView.ts';
import { resolveTilePoint } from '../geometry/tilePoint.ts';
import { dragMapSteps, moveStopCode } from '../moves/dragMoves.ts';
import type { MapPageAdapter } from '../page/mapPageAdapter.ts';
import type { CapturedResponse } from '../page/positionCapture.ts';
import { correlateResponse } from '../parsers/mapPosition.ts';
import { isCompleteObservation, type MapTile } from '../tileObservation.ts';
import {
  forwardSteps,
  SPEND_UNIT,
  type SpendTally,
  type Steps,
  type StopCheck,
  type StopEvent,
  spentEvent,
  stopEvent,
  TILE_SOURCE_STOP,
  type TileRequest,
  tileEvent,
} from '../tileSource.ts';

/**
 * Without now the system clock gives the time of each observation.
 */
export type TileSourceOptions = { adapter: MapPageAdapter; timings: HeroTiming; now?: () => number };

/** What both sources do in one pass over the map. A step that answers a stop ends the pass. */
export type MapPass = {
  /** The targets still to be read, by map id and in the caller's order. */
  readonly pending: Map<number, MapTile>;
  readonly spent: SpendTally;
  halt: StopCheck;
  observedAt(): string;
  open(): Steps<StopEvent | null>;
  /** Answers the tile in the middle of the map afterwards. */
  moveTowards(tile: Coordinates, options: { armResponse: boolean }): Steps<Coordinates | StopEvent>;
  /** Tells the tiles that came with the map's data; the complete ones are pending no more. */
  useResponse(response: CapturedResponse | null, centre: Coordinates): Steps<void>;
  /** The first of the targets that is on the view; null when none is. */
  pick(targets: Iterable<MapTile>, centre: Coordinates): Promise<AimedTile | StopEvent | null>;
};

export type AimedTile = { target: MapTile; point: Point };

/**
 * Tells a stop from the other outcomes, such as coordinates or an aimed tile, which have no type
 * of stop; null is no stop.
 */
export function isStop(outcome: object | null): outcome is StopEvent {
  return outcome !== null && 'type' in outcome && outcome.type === 'stop';
}

export function startMapPass(
  { adapter, timings, now = Date.now }: TileSourceOptions,
  { tiles, budget, signal, shouldStop }: TileRequest,
): MapPass {
  // A map keeps the order of insertion; if an id comes twice, the first place and the last tile
  // are kept.
  const pending = new Map(tiles.map((tile) => [tile.mapId, tile]));
  const spent = { move: 0, click: 0 };
  // An aborted signal goes before shouldStop, which is then not asked.
  const halt = () => (signal?.aborted ? TILE_SOURCE_STOP.ABORTED : shouldStop());
  const observedAt = () => toIso(now());

  async function* useResponse(response: CapturedResponse | null, centre: Coordinates): Steps<void> {
    // The view is read again, because the tiles are matched to this centre; if the map no longer
    // stands there, the response is dropped.
    if (!response?.body || !isViewCentredOn((await adapter.readView()).view, centre)) return;
    const correlated = correlateResponse(response.body, centre, { observedAt: observedAt() });
    // A response that cannot be used is no stop: it tells nothing, and the targets stay pending.
    for (const observation of correlated.ok ? correlated.observations : []) {
      yield tileEvent(null, observation);
      // Neighbours that were not asked for are told too, and deleting their ids changes nothing.
      // An incomplete target is told but stays pending.
      if (isCompleteObservation(observation)) pending.delete(observation.mapId);
    }
  }

  return {
    pending,
    spent,
    halt,
    observedAt,
    useResponse,
    async *open() {
      const opening = await adapter.openMap();
      // The click is counted before the outcome is judged, so an opening that fails still costs
      // its move.
      if (opening.clicked) {
        spent.move += 1;
        yield spentEvent(SPEND_UNIT.MOVE);
      }
      return opening.ok ? null : stopEvent(TILE_SOURCE_STOP.MAP_NOT_OPENED, { reason: opening.reason });
    },
    async *moveTowards(tile, { armResponse }) {
      // movesLeft is a function because spent grows while the drag runs: with a budget of 5 and 2
      // spent it answers 3, and 2 after one more move.
      const options = { timings, armResponse, movesLeft: () => budget.moves - spent.move, shouldHalt: halt };
      const move = yield* forwardSteps(dragMapSteps(adapter, tile, options), spent);
      if (!move.ok) return stopEvent(moveStopCode(move.reason), { reason: move.reason });
      yield* useResponse(move.response, move.centre);
      return move.centre;
    },
    async pick(targets, centre) {
      const read = await adapter.readView();
      if (!read.ok) return stopEvent(TILE_SOURCE_STOP.GEOMETRY_UNPROVEN, { reason: read.reason });
      for (const target of targets) {
        const found = resolveTilePoint({ target, centre, view: read.view });
        if (found.ok) return { target, point: found.point };
        // Being off the view only passes on to the next target; other reasons put the geometry
        // itself in doubt, so no later target is tried.
        if (found.reason !== 'off-view') return stopEvent(TILE_SOURCE_STOP.GEOMETRY_UNPROVEN, { reason: found.reason });
      }
      return null;
    },
  };
}
