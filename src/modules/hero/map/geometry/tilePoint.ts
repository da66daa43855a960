import type { Point, Size } from '../../../../utils/gamePage.ts';
import { type Coordinates, wrapDelta } from '../../../../utils/worldMap.ts';
import {
  type Area,
  GEOMETRY_TOLERANCE_FRACTION,
  isValidArea,
  type MapView,
  measuredBlocks,
  middleOf,
  tilePointFromBlocks,
} from './mapView.ts';

export type Bounds = { left: number; top: number; right: number; bottom: number };

export type TilePoint =
  { ok: true; point: Point } | { ok: false; reason: 'view-unreadable' | 'off-view' | 'geometry-disagrees' };

/** `centre` is the tile that is taken to lie under the middle of the map. */
type TileOnView = { target: Coordinates; centre: Coordinates };

const CLICK_MARGIN_FIELDS = 1;

/** Where the tile must be, counted in fields from the middle of the map. */
function tilePointFromCentre({ target, centre, area, fieldPx }: TileOnView & { area: Area; fieldPx: number }): Point {
  const middle = middleOf(area);
  return {
    x: middle.x + fieldPx * wrapDelta(centre.x, target.x),
    y: middle.y - fieldPx * wrapDelta(centre.y, target.y),
  };
}

/** The part of the map that the window shows, less a margin. */
export function clickableArea(area: Area, viewport: Size, marginPx: number): Bounds {
  return {
    left: Math.max(area.left, 0) + marginPx,
    top: Math.max(area.top, 0) + marginPx,
    right: Math.min(area.left + area.width, viewport.width) - marginPx,
    bottom: Math.min(area.top + area.height, viewport.height) - marginPx,
  };
}

export function isInsideMapArea({ x, y }: Point, { area, viewport }: MapView, marginPx: number): boolean {
  const { left, top, right, bottom } = clickableArea(area, viewport, marginPx);
  return isValidArea(area) && x >= left && x <= right && y >= top && y <= bottom;
}

/** A tile has a point only where the pictures and the count from the middle agree. */
export function resolveTilePoint({ target, centre, view }: TileOnView & { view: MapView }): TilePoint {
  if (!isValidArea(view.area)) return { ok: false, reason: 'view-unreadable' };
  const measured = tilePointFromBlocks(target, measuredBlocks(view));
  if (!measured) return { ok: false, reason: 'off-view' };
  const { fieldPx, ...point } = measured;
  const expected = tilePointFromCentre({ target, centre, area: view.area, fieldPx });
  const gapPx = Math.max(Math.abs(point.x - expected.x), Math.abs(point.y - expected.y));
  if (gapPx > fieldPx * GEOMETRY_TOLERANCE_FRACTION) return { ok: false, reason: 'geometry-disagrees' };
  return isInsideMapArea(point, view, fieldPx * CLICK_MARGIN_FIELDS)
    ? { ok: true, point }
    : { ok: false, reason: 'off-view' };
}
