import type { GamePage, Point } from '../gamePage.ts';
import { assertPageInputAllowed, assertPageNotCovered } from '../pageInputGate.ts';
import { findAim, pointNotOnTarget } from './aim.ts';
import { type ClickOptions, humanMouseClick, type MoveToTargetOptions, moveMouseToLocator } from './click.ts';
import type { Pause } from './limits.ts';
import { findRestingPoint } from './moveAway.page.ts';
import { perPage } from './perPage.ts';
import { pointerOf, samePoint } from './pointer.ts';
import { SAFE_MARGINS } from './scrollPlan.ts';
import { readTarget, type Target } from './target.ts';

/** The mouse of one page, for whoever moves and presses in steps of their own. */
export type MouseController = {
  moveToLocator(target: Target, options?: MoveToTargetOptions): Promise<Point>;
  /** Presses where the pointer stands; after `moveToLocator` only while the target is still there. */
  pressAndRelease(options?: { downUpDelay?: Pause }): Promise<void>;
  clickLocator(target: Target, options?: ClickOptions): Promise<Point>;
  /** Takes the pointer off an element to a place near it that answers to nothing. */
  moveAwayFrom(target: Target, options?: { random?: () => number }): Promise<MoveAwayResult>;
};

type MoveAwayResult = { success: true; point: Point } | { success: false; reason: 'missing-box-or-viewport' };

const AWAY_TRIES = 5;
const AWAY_PX = [35, 90] as const;

export const getMouseController = perPage(createMouseController);

function createMouseController(page: GamePage): MouseController {
  const pointer = pointerOf(page);
  let aimed: { target: Target; options: MoveToTargetOptions; point: Point } | null = null;

  return {
    async moveToLocator(target, options = {}) {
      const point = await moveMouseToLocator(page, target, options);
      aimed = { target, options, point };
      return point;
    },
    async pressAndRelease({ downUpDelay } = {}) {
      await assertPageNotCovered(page, 'HUMAN mouse press');
      if (aimed && samePoint(aimed.point, pointer.position())) {
        const aim = await findAim(aimed.target, aimed.options.hitTestAccept, aimed.point);
        if (!aim?.point || !samePoint(aim.point, aimed.point)) throw await pointNotOnTarget(page, aim);
      }
      await pointer.press({ hold: downUpDelay });
    },
    clickLocator: (target, options) => humanMouseClick(page, target, options),
    async moveAwayFrom(target, { random = Math.random } = {}) {
      assertPageInputAllowed('HUMAN mouse move');
      const ways = Array.from({ length: AWAY_TRIES }, () => {
        const distance = AWAY_PX[0] + (AWAY_PX[1] - AWAY_PX[0]) * random();
        const angle = 2 * Math.PI * random();
        return { x: distance * Math.cos(angle), y: distance * Math.sin(angle) };
      });
      const point = await readTarget(target, findRestingPoint, { ways, margins: SAFE_MARGINS });
      if (!point) return { success: false, reason: 'missing-box-or-viewport' };
      return { success: true, point: await pointer.moveTo(point, { random }) };
    },
  };
}
