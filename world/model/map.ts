import type { Point, Tile, Village, World } from './types.ts';

const RADIUS = 200;
const SPAN = 2 * RADIUS + 1;

/** A coordinate brought back onto the map: beyond one edge lies the other. */
export const wrap = (value: number): number => ((((value + RADIUS) % SPAN) + SPAN) % SPAN) - RADIUS;

/** The shorter way along one axis. */
export function delta(from: number, to: number): number {
  const ahead = (((to - from) % SPAN) + SPAN) % SPAN;
  return ahead > RADIUS ? ahead - SPAN : ahead;
}

export const distance = (a: Point, b: Point): number => Math.hypot(delta(a.x, b.x), delta(a.y, b.y));

export const mapId = ({ x, y }: Point): number => (RADIUS - y) * SPAN + x + RADIUS + 1;

export const pointOf = (id: number): Point => ({
  x: ((id - 1) % SPAN) - RADIUS,
  y: RADIUS - Math.floor((id - 1) / SPAN),
});

export const isAt = (a: Point, b: Point): boolean => a.x === b.x && a.y === b.y;

export const villageAt = (world: World, point: Point): Village | undefined =>
  world.villages.find((village) => isAt(village, point));

/** What stands there besides own villages; undefined in the wilderness. */
export const tileAt = (world: World, point: Point): Tile | undefined => world.tiles.find((tile) => isAt(tile, point));

export function placeName(world: World, point: Point): string {
  const tile = tileAt(world, point);
  if (tile?.kind === 'village') return tile.name;
  if (tile?.kind === 'oasis') return tile.owner ? 'Occupied oasis' : 'Unoccupied oasis';
  return villageAt(world, point)?.name ?? (tile ? 'Abandoned valley' : 'Wilderness');
}
