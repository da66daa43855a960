import type { PageElement, Point, Size } from '../../utils/gamePage.ts';

export type WallShapeRequest = {
  /** How many places of the outline to try, and where along it to begin, from 0 to 1. */
  samples: number;
  phase: number;
  /** How far to step off the outline, in the shape's own units; the first that lands inside counts. */
  offsets: readonly number[];
};

export type WallShapeGeometry = {
  /** The page can measure the shape. */
  supported: boolean;
  length: number | null;
  sampled: number;
  /** Points inside the shape's fill, as the window sees them. */
  points: Point[];
  viewport: Size;
};

/** The wall is a narrow curved band: points inside it are found by stepping off its outline to either side. */
export function wallShapePointsInPage(
  found: PageElement | PageElement[],
  { samples, phase, offsets }: WallShapeRequest,
): WallShapeGeometry {
  const path = Array.isArray(found) ? found[0] : found;
  const viewport = { width: window.innerWidth, height: window.innerHeight };
  const geometry: WallShapeGeometry = { supported: false, length: null, sampled: 0, points: [], viewport };
  if (!(path instanceof SVGPathElement)) return geometry;

  const length = path.getTotalLength();
  const matrix = path.getScreenCTM();
  geometry.supported = true;
  geometry.length = Math.round(length);
  if (length <= 0 || !matrix) return geometry;

  const step = Math.max(length / 1000, 0.5);
  for (let sample = 0; sample < samples; sample += 1) {
    const at = ((phase + sample / samples) % 1) * length;
    const ahead = at + step <= length ? 1 : -1;
    const place = path.getPointAtLength(at);
    const next = path.getPointAtLength(at + ahead * step);
    const tangent = { x: ahead * (next.x - place.x), y: ahead * (next.y - place.y) };
    const norm = Math.hypot(tangent.x, tangent.y);
    geometry.sampled += 1;
    if (norm === 0) continue;

    const inside = offsets
      .flatMap((offset) => [offset, -offset])
      .map((offset) => new DOMPoint(place.x - (tangent.y / norm) * offset, place.y + (tangent.x / norm) * offset))
      .find((point) => path.isPointInFill(point));
    if (!inside) continue;
    const { x, y } = inside.matrixTransform(matrix);
    geometry.points.push({ x, y });
  }
  return geometry;
}
