/*
 * Turns the body of a map response into tile observations in two stages. parseMapPositionResponse
 * checks the body as a whole and keeps one observation per map id; correlateResponse then keeps
 * those that windowContains accepts around the given centre and counts the rest as ignored. Both
 * answer with an ok flag that must be checked before observations is read, and a problem from the
 * first stage travels on in the details of the second.
 */
import { isRecord } from '../../../../utils/readers.ts';
import { type Coordinates, isSameTile } from '../../../../utils/worldMap.ts';
import { windowContains } from '../geometry/tilePlans.ts';
import type { TileObservation } from '../tileObservation.ts';
import { TILE_SOURCE_STOP } from '../tileSource.ts';
import { parseMapTile } from './mapTile.ts';

type ResponseProblem = (typeof RESPONSE_PROBLEM)[keyof typeof RESPONSE_PROBLEM];

export type ParsedResponse =
  { ok: true; observations: TileObservation[]; skipped: number } | { ok: false; problem: ResponseProblem };

export type CorrelatedResponse =
  | { ok: true; observations: TileObservation[]; ignored: number }
  | { ok: false; code: string; details: { problem: ResponseProblem } | { ignored: number } };

const RESPONSE_PROBLEM = {
  NOT_AN_OBJECT: 'response-not-an-object',
  NO_TILES: 'response-without-tiles',
  DUPLICATE_POSITION: 'response-duplicate-position',
  COORDINATES_CONTRADICT: 'response-coordinates-contradict-position',
} as const;

/** The data that the map fetches for itself. An answer that contradicts itself is refused whole. */
export function parseMapPositionResponse(body: unknown, options: { observedAt: string }): ParsedResponse {
  if (!isRecord(body)) return { ok: false, problem: RESPONSE_PROBLEM.NOT_AN_OBJECT };
  const { tiles } = body;
  if (!Array.isArray(tiles) || tiles.length === 0) return { ok: false, problem: RESPONSE_PROBLEM.NO_TILES };
  const byMapId = new Map<number, TileObservation>();
  // A tile that parseMapTile answers with null drops out here without failing the response.
  // textCoordinates is split off because it serves the check below and is no part of an
  // observation.
  for (const { textCoordinates, ...seen } of tiles.flatMap((tile) => parseMapTile(tile, options) ?? [])) {
    if (byMapId.has(seen.mapId)) return { ok: false, problem: RESPONSE_PROBLEM.DUPLICATE_POSITION };
    // A tile whose text shows no coordinates has nothing to contradict and passes.
    if (textCoordinates && !isSameTile(textCoordinates, seen)) {
      return { ok: false, problem: RESPONSE_PROBLEM.COORDINATES_CONTRADICT };
    }
    byMapId.set(seen.mapId, seen);
  }
  // Duplicates have been refused by now, so the difference is the number of tiles that could not
  // be placed: 5 tiles with 1 unplaced give skipped 1.
  return { ok: true, observations: [...byMapId.values()], skipped: tiles.length - byMapId.size };
}

/** Only the tiles around the centre that the view has proven. */
export function correlateResponse(
  body: unknown,
  centre: Coordinates,
  options: { observedAt: string },
): CorrelatedResponse {
  const parsed = parseMapPositionResponse(body, options);
  if (!parsed.ok) return { ok: false, code: TILE_SOURCE_STOP.RESPONSE_UNUSABLE, details: { problem: parsed.problem } };
  const observations = parsed.observations.filter((seen) => windowContains(centre, seen));
  const ignored = parsed.observations.length - observations.length;
  // Nine tiles read with none in the window end here with ignored 9, not as a success with an
  // empty list.
  if (observations.length === 0)
    return { ok: false, code: TILE_SOURCE_STOP.RESPONSE_UNCORRELATED, details: { ignored } };
  return { ok: true, observations, ignored };
}
