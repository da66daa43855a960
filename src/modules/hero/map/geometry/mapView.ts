import type { Point, Size } from '../../../../utils/gamePage.ts';
import { type Coordinates, isSameTile } from '../../../../utils/worldMap.ts';

/** In pixels of the viewport. */
export type Area = Size & { left: number; top: number };

/** The map as the page draws it: pictures of blocks of tiles, each named for the tiles it shows. */
export type MapView = { area: Area; viewport: Size; blocks: (Area & { src: string | null })[] };

/** From the bottom left tile to the top right one. */
type BlockRange = { x1: number; y1: number; x2: number; y2: number };

export type MapBlock = Area & BlockRange & { field: Size };

/** The place under the middle of the map, in fractions of fields, and the tile it lies on. */
export type ViewFocus = Coordinates & { tile: Coordinates };

const FIELD_PX_AT_FULL_ZOOM = 60;

/** By how much of a field two measures of the same thing may differ. */
export const GEOMETRY_TOLERANCE_FRACTION = 0.25;

const UNIFORM_WITHIN_PX = 0.5;
const BLOCK_PATH = /\/map\/block\/(-?\d+)\.(-?\d+)\.(-?\d+)\.(-?\d+)\.png/;

export function isValidArea({ left, top, width, height }: Area): boolean {
  return [left, top, width, height].every(Number.isFinite) && width > 0 && height > 0;
}

export function middleOf({ left, top, width, height }: Area): Point {
  return { x: left + width / 2, y: top + height / 2 };
}

function parseBlockSource(src: string | null): BlockRange | null {
  const found = BLOCK_PATH.exec(src ?? '');
  if (!found) return null;
  const [x1 = 0, y1 = 0, x2 = 0, y2 = 0] = found.slice(1).map(Number);
  return x2 < x1 || y2 < y1 ? null : { x1, y1, x2, y2 };
}

export function measuredBlocks({ blocks }: MapView): MapBlock[] {
  return blocks.flatMap(({ src, ...area }) => {
    const range = parseBlockSource(src);
    if (!range || !isValidArea(area)) return [];
    const field = { width: area.width / (range.x2 - range.x1 + 1), height: area.height / (range.y2 - range.y1 + 1) };
    return [{ ...area, ...range, field }];
  });
}

/** The middle of a tile on the screen. */
export function tilePointFromBlocks(
  { x, y }: Coordinates,
  blocks: readonly MapBlock[],
): (Point & { fieldPx: number }) | null {
  const block = blocks.find(({ x1, y1, x2, y2 }) => x >= x1 && x <= x2 && y >= y1 && y <= y2);
  if (!block) return null;
  const { left, top, x1, y2, field } = block;
  return { x: left + (x - x1 + 0.5) * field.width, y: top + (y2 - y + 0.5) * field.height, fieldPx: field.width };
}

function tileAtPointFromBlocks({ x, y }: Point, blocks: readonly MapBlock[]): Coordinates | null {
  const block = blocks.find(
    ({ left, top, width, height }) => x >= left && x < left + width && y >= top && y < top + height,
  );
  if (!block) return null;
  const { left, top, x1, y2, field } = block;
  return { x: x1 + Math.floor((x - left) / field.width), y: y2 - Math.floor((y - top) / field.height) };
}

export function viewCentreTile(view: MapView | null): Coordinates | null {
  return view && isValidArea(view.area) ? tileAtPointFromBlocks(middleOf(view.area), measuredBlocks(view)) : null;
}

export function isViewCentredOn(view: MapView | null, centre: Coordinates): boolean {
  return isSameTile(viewCentreTile(view), centre);
}

export function viewFocus(view: MapView | null): ViewFocus | null {
  const tile = viewCentreTile(view);
  const point = view && tile && tilePointFromBlocks(tile, measuredBlocks(view));
  if (!point) return null;
  const middle = middleOf(view.area);
  return { tile, x: tile.x + (middle.x - point.x) / point.fieldPx, y: tile.y - (middle.y - point.y) / point.fieldPx };
}

/** The size of a field; null unless the map is proven to stand at full zoom. */
export function fullZoomFieldPx(view: MapView): number | null {
  const fields = measuredBlocks(view).map(({ field }) => field);
  const [first] = fields;
  if (!first || !isValidArea(view.area)) return null;
  const isNear = (one: number, other: number) => Math.abs(one - other) <= UNIFORM_WITHIN_PX;
  const isUniform =
    isNear(first.width, first.height) &&
    fields.every(({ width, height }) => isNear(width, first.width) && isNear(height, first.height));
  const isFull = Math.abs(first.width - FIELD_PX_AT_FULL_ZOOM) <= FIELD_PX_AT_FULL_ZOOM * GEOMETRY_TOLERANCE_FRACTION;
  return isUniform && isFull ? first.width : null;
}
