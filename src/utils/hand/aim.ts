import { CodedError } from '../errors.ts';
import type { GamePage, Point } from '../gamePage.ts';
import { assertPageNotCovered } from '../pageInputGate.ts';
import { type Aim, aimInPage, type HitTestAccept } from './aim.page.ts';
import { readTarget, type Target } from './target.ts';

export const HUMAN_MOUSE_POINT_NOT_ON_TARGET = 'HUMAN_MOUSE_POINT_NOT_ON_TARGET';

const RANDOM_SPOTS = 6;
const GRID = [1 / 6, 1 / 2, 5 / 6];

/** Asks the page for a point on the target; the pointer's own place comes first when it is given. */
export function findAim(target: Target, accept: HitTestAccept | undefined, at: Point | null = null) {
  return readTarget(target, aimInPage, { at, spots: aimSpots(Math.random), accept: accept ?? null });
}

/**
 * A random spot of the target, then others mirrored to its other quarters and nearer and nearer to the middle, at last
 * a coarse grid for a target that is mostly covered.
 */
function aimSpots(random: () => number): Point[] {
  const first = { x: random() - 0.5, y: random() - 0.5 };
  const drawn = Array.from({ length: RANDOM_SPOTS }, (_, index) => {
    const nearness = 1 - index / (RANDOM_SPOTS - 1);
    return {
      x: 0.5 + first.x * nearness * (index % 2 === 0 ? 1 : -1),
      y: 0.5 + first.y * nearness * (index % 4 < 2 ? 1 : -1),
    };
  });
  return [...drawn, ...GRID.flatMap((y) => GRID.map((x) => ({ x, y })))];
}

/** Nothing was pressed: the page found no point of the target under the pointer, or it turned out to be covered. */
export async function pointNotOnTarget(page: GamePage, aim: Aim | null): Promise<CodedError> {
  await assertPageNotCovered(page, 'HUMAN mouse click');
  const why = aim?.box ? 'something else lies over it' : 'it has no visible box';
  return new CodedError(HUMAN_MOUSE_POINT_NOT_ON_TARGET, `No point of the target can be pressed: ${why}.`);
}
