import type { GamePage, Point } from '../gamePage.ts';
import { clamp } from '../numbers.ts';
import { humanPause, paced, whenHandRested } from '../pace.ts';
import { assertPageInputAllowed, assertPageNotCovered } from '../pageInputGate.ts';
import { wait } from '../wait.ts';
import { type Deadline, startDeadline } from './deadline.ts';
import { HAND_LIMITS, type Pause, PRESS_HOLD } from './limits.ts';
import { drawOvershootPx, moveDurationMs, type PathStep, planPath } from './path.ts';
import { perPage } from './perPage.ts';

/** The one pointer of a page: where it is, how it moves and presses. */
export type Pointer = {
  /** Where it was last moved to; before that the middle of the page. */
  position(): Point;
  moveTo(to: Point, options?: { deadline?: Deadline; random?: () => number }): Promise<Point>;
  /** Leads the pointer along a planned path in its time; the check runs before every step. */
  follow(path: readonly PathStep[], beforeStep?: () => void): Promise<void>;
  press(options?: PressOptions): Promise<void>;
  /** Turns the wheel where the pointer is; not at all once the time is over. */
  wheel(deltaY: number, deadline: Deadline): Promise<void>;
};

type PressOptions = {
  hold?: Pause | undefined;
  onDown?: () => unknown;
  /** The pause that a person makes once the button is up. */
  rest?: () => Promise<void>;
};

const UNKNOWN_MIDDLE: Point = { x: 640, y: 360 };
const STEP_MS = 20;

export const pointerOf = perPage(createPointer);

/** Moves the pointer to a point of the viewport like a person. */
export async function moveMouseToPoint(page: GamePage, point: Point): Promise<Point> {
  return pointerOf(page).moveTo(point);
}

export function isFinitePoint(point: Point): boolean {
  return Number.isFinite(point.x) && Number.isFinite(point.y);
}

export function samePoint(one: Point, other: Point): boolean {
  return one.x === other.x && one.y === other.y;
}

function createPointer(page: GamePage): Pointer {
  let last: Point | null = null;

  const position = () => last ?? middleOf(page);

  async function follow(path: readonly PathStep[], beforeStep: () => void = () => {}) {
    const startedAt = performance.now();
    for (const { x, y, atMs } of path) {
      beforeStep();
      await page.mouse.move(x, y);
      last = { x, y };
      const aheadMs = Math.floor(startedAt + atMs - performance.now());
      if (aheadMs > 0) await wait(aheadMs);
    }
  }

  return {
    position,
    follow,
    async moveTo(to, { deadline = startDeadline(), random = Math.random } = {}) {
      assertPageInputAllowed('HUMAN mouse move');
      if (!isFinitePoint(to)) throw new TypeError('The pointer can only move to a point with two finite coordinates.');
      const from = position();
      if (last && samePoint(from, to)) return to;

      await whenHandRested();
      const distance = Math.hypot(to.x - from.x, to.y - from.y);
      const durationMs = paced(moveDurationMs(distance, random));
      const steps = clamp(Math.round(durationMs / STEP_MS), 2, HAND_LIMITS.moveStepsMax);
      const path = planPath(from, to, { durationMs, steps, overshootPx: drawOvershootPx(distance, random), random });
      // A finger shows nothing on its way: only where it comes down counts.
      const shown = page.capabilities?.hover === false ? path.slice(-1) : path;
      const checkStep = () => {
        assertPageInputAllowed('HUMAN mouse move');
        deadline.check();
      };
      await deadline.run(() => follow(shown, checkStep));
      return to;
    },
    async press({ hold = PRESS_HOLD, onDown, rest } = {}) {
      await whenHandRested();
      assertPageInputAllowed('HUMAN mouse press');
      // A person's time runs on while the page takes in what he did.
      await Promise.all([page.mouse.down().then(onDown), humanPause(...hold)]);
      await Promise.all([page.mouse.up(), rest?.()]);
    },
    async wheel(deltaY, deadline) {
      await whenHandRested();
      // No aim has proven what lies there, as before a press.
      await deadline.run(() => assertPageNotCovered(page, 'HUMAN mouse wheel'));
      await deadline.run(() => page.mouse.wheel(0, deltaY));
    },
  };
}

function middleOf(page: GamePage): Point {
  const viewport = page.viewportSize();
  return viewport ? { x: viewport.width / 2, y: viewport.height / 2 } : UNKNOWN_MIDDLE;
}
