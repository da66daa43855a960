import { toTwoDecimals } from '../../../../utils/numbers.ts';
import { type Coordinates, mapIdOf, wrapCoordinate, wrapDelta } from '../../../../utils/worldMap.ts';
import type { MapTile } from '../tileObservation.ts';

export type PlannedTile = MapTile & { distance: number };

/** So many fields to each side of a centre tile. */
export type TileWindow = Readonly<{ halfWidth: number; halfHeight: number }>;

/** What one answer of the map's data is taken to cover. */
const MAP_POSITION_WINDOW: TileWindow = { halfWidth: 5, halfHeight: 4 };

/** Where a move must bring its target, so that it can be pressed. */
export const MAP_POSITION_CORE: TileWindow = { halfWidth: 3, halfHeight: 2 };

const FULL_TURN = 2 * Math.PI;

/** The tiles around a centre, nearest ring first; each ring begins at the right and turns counter-clockwise. */
export function planSpiralTiles({
  center,
  radiusFields,
}: {
  center: Coordinates;
  radiusFields: number;
}): PlannedTile[] {
  if (!Number.isInteger(radiusFields)) return [];
  return offsetsIn({ halfWidth: radiusFields, halfHeight: radiusFields })
    .map((offset) => ({
      offset,
      length: lengthOf(offset),
      turn: (Math.atan2(offset.y, offset.x) + FULL_TURN) % FULL_TURN,
    }))
    .filter(({ length }) => length > 0 && length <= radiusFields)
    .sort((one, other) => toTwoDecimals(one.length) - toTwoDecimals(other.length) || one.turn - other.turn)
    .flatMap(({ offset, length }) => {
      const { x, y } = shifted(center, offset);
      const mapId = mapIdOf(x, y);
      return mapId === null ? [] : [{ x, y, mapId, distance: toTwoDecimals(length) }];
    });
}

export function windowContains(centre: Coordinates, tile: Coordinates, window = MAP_POSITION_WINDOW): boolean {
  return (
    Math.abs(wrapDelta(centre.x, tile.x)) <= window.halfWidth &&
    Math.abs(wrapDelta(centre.y, tile.y)) <= window.halfHeight
  );
}

/** Row by row from the bottom left. */
function offsetsIn({ halfWidth, halfHeight }: TileWindow): Coordinates[] {
  const span = (half: number) => Array.from({ length: 2 * half + 1 }, (_, index) => index - half);
  return span(halfHeight).flatMap((y) => span(halfWidth).map((x) => ({ x, y })));
}

function lengthOf({ x, y }: Coordinates): number {
  return Math.sqrt(x * x + y * y);
}

function shifted(from: Coordinates, by: Coordinates): Coordinates {
  return { x: wrapCoordinate(from.x + by.x), y: wrapCoordinate(from.y + by.y) };
}
