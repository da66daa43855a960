/*
 * Looks for a place to press on one wall shape in two stages. The page first offers points inside
 * the shape's fill, and those within the window are then probed against the expected slot.
 * Failures before the probing have the same basic form as a probe without hits, so a caller can
 * report them alike.
 */
import type { GamePage, Locator } from '../../utils/gamePage.ts';
import { readTarget } from '../../utils/hand/target.ts';
import { isInsideViewport } from './boxes.ts';
import { probePointCandidates, type SlotExpectation, unitRandom } from './clickPointProof.ts';
import { wallShapePointsInPage } from './wallShape.page.ts';

const WALL_SHAPE_SAMPLES = 16;
const WALL_FILL_OFFSETS = [3, 6, 10];
const NO_POINT = { ok: false, samples: 0, hits: [] } as const;

/** Finds a point inside one of the wall's shapes at which the page itself reports that shape. */
export async function findWallShapePoint(
  page: GamePage,
  locator: Locator,
  { slot, random }: { slot: SlotExpectation; random: () => number },
) {
  const request = { samples: WALL_SHAPE_SAMPLES, phase: unitRandom(random), offsets: WALL_FILL_OFFSETS };
  const shape = await readTarget(locator, wallShapePointsInPage, request);
  if (!shape) return { ...NO_POINT, reason: 'geometry-unreadable', geometry: null } as const;

  const { points: inFill, viewport, ...measured } = shape;
  // Where the browser sets no fixed viewport, the window size measured along with the shape stands
  // in.
  const points = inFill.filter((point) => isInsideViewport(point, page.viewportSize() ?? viewport));
  // Only counts are kept for the report: 12 points in the fill with 9 of them in view give inFill
  // 12 and inViewport 9.
  const geometry = { ...measured, inFill: inFill.length, inViewport: points.length };
  if (points.length === 0) return { ...NO_POINT, reason: 'no-fill-point', geometry } as const;
  return { ...(await probePointCandidates(locator, points, slot)), geometry };
}
