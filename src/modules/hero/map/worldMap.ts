/** Coordinates run from minus this to this, on both axes. */
export const WORLD_RADIUS = 200;

/** The game's number of a tile, row by row from the top left; null for a place outside the world. */
export function mapIdOf(x: number, y: number, worldRadius = WORLD_RADIUS): number | null {
  const isInside = [x, y].every((value) => Number.isInteger(value) && Math.abs(value) <= worldRadius);
  return isInside ? (worldRadius - y) * (2 * worldRadius + 1) + x + worldRadius + 1 : null;
}
