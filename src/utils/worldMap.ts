/** A place on the game's map: x grows to the right, y upward, and beyond each edge lies the opposite one. */
export type Coordinates = { x: number; y: number };

/** Coordinates run from minus this to this, on both axes. */
const WORLD_RADIUS = 200;

export function wrapCoordinate(value: number, worldRadius = WORLD_RADIUS): number {
  const size = 2 * worldRadius + 1;
  return ((((value + worldRadius) % size) + size) % size) - worldRadius;
}

/** The shorter way along one axis, with its sign. */
export function wrapDelta(from: number, to: number, worldRadius = WORLD_RADIUS): number {
  return wrapCoordinate(to - from, worldRadius);
}

/** In fields, as the crow flies; not rounded. */
export function wrappedDistance(from: Coordinates, to: Coordinates, worldRadius = WORLD_RADIUS): number {
  // Not `hypot`: it may round two equal distances apart, and ties decide orders.
  return Math.sqrt(wrapDelta(from.x, to.x, worldRadius) ** 2 + wrapDelta(from.y, to.y, worldRadius) ** 2);
}

/** The game's number of a tile, row by row from the top left; null for a place outside the world. */
export function mapIdOf(x: number, y: number, worldRadius = WORLD_RADIUS): number | null {
  const isInside = [x, y].every((value) => Number.isInteger(value) && Math.abs(value) <= worldRadius);
  return isInside ? (worldRadius - y) * (2 * worldRadius + 1) + x + worldRadius + 1 : null;
}

export function tileKey(x: number, y: number): string {
  return `${x}|${y}`;
}

export function isSameTile(one: Coordinates | null | undefined, other: Coordinates | null | undefined): boolean {
  return !!one && !!other && one.x === other.x && one.y === other.y;
}
