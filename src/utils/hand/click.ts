import { createLogger } from '../../logging/logger.ts';
import { CodedError } from '../errors.ts';
import type { GamePage, Point } from '../gamePage.ts';
import { pauseAndLook, restHand } from '../pace.ts';
import { assertPageInputAllowed, assertPageNotCovered } from '../pageInputGate.ts';
import type { HitTestAccept } from './aim.page.ts';
import { findAim, pointNotOnTarget } from './aim.ts';
import { type Deadline, startDeadline } from './deadline.ts';
import { expectToBeHeard } from './deafPage.ts';
import { HAND_LIMITS, type Pause, POST_CLICK_PAUSE, PRE_CLICK_PAUSE } from './limits.ts';
import { pointerOf, samePoint } from './pointer.ts';
import { type ScrollOptions, smoothScrollIntoSafeView } from './scroll.ts';
import { isInSafeZone, SAFE_MARGINS } from './scrollPlan.ts';
import { type Target, waitUntilVisible } from './target.ts';

export type MoveToTargetOptions = {
  /** How long the target may take to become visible. */
  timeout?: number;
  hitTestAccept?: HitTestAccept;
  scrollOptions?: ScrollOptions;
};

export type ClickOptions = MoveToTargetOptions & {
  /** The hard limit for everything up to the press. */
  deadlineMs?: number;
  downUpDelay?: Pause;
  /** Asked right before the press: whether the target is still what it was taken for. */
  isStillRight?: () => Promise<boolean>;
};

export const HUMAN_MOUSE_TARGET_CHANGED = 'HUMAN_MOUSE_TARGET_CHANGED';

/** How often a press follows a target that moved away from under the pointer. */
const FOLLOWS = 3;

const log = createLogger('HUMAN', '🖱️');

/** Clicks the first element of the target like a person; the button goes down only where the page finds the target. */
export async function humanMouseClick(page: GamePage, target: Target, options: ClickOptions = {}): Promise<Point> {
  assertPageInputAllowed('HUMAN mouse click');
  const deadline = startDeadline(options.deadlineMs);
  await moveOnto(page, target, options, deadline);

  deadline.enter('pre-click');
  const lastLook = () => {
    deadline.enter('press');
    return stayOn(page, target, options, deadline);
  };
  const { at, isLink } = await pauseAndLook(...PRE_CLICK_PAUSE, lastLook, {
    atMostMs: deadline.leftMs() - HAND_LIMITS.pressHeadroomMs,
  });
  deadline.check();
  await pointerOf(page).press({
    hold: options.downUpDelay,
    onDown: () => isLink && expectToBeHeard(page),
    rest: () => restHand(...POST_CLICK_PAUSE, { atMostMs: deadline.leftMs() }),
  });
  return at;
}

/** The same way as a click's, up to the arrival on the target; nothing is pressed. */
export async function moveMouseToLocator(
  page: GamePage,
  target: Target,
  options: MoveToTargetOptions = {},
): Promise<Point> {
  assertPageInputAllowed('HUMAN mouse move');
  return moveOnto(page, target, options, startDeadline());
}

async function moveOnto(
  page: GamePage,
  target: Target,
  { timeout = HAND_LIMITS.visibleTimeoutMs, hitTestAccept, scrollOptions = {} }: MoveToTargetOptions,
  deadline: Deadline,
): Promise<Point> {
  let aim = await deadline.run(() => findAim(target, hitTestAccept));
  const isWithinReach =
    aim?.point && aim.box && isInSafeZone(aim.box, aim.viewport, { ...SAFE_MARGINS, ...scrollOptions });
  if (!isWithinReach) {
    await deadline.run(() => assertPageNotCovered(page, 'HUMAN mouse scroll'));
    await deadline.run(() => waitUntilVisible(target, timeout));
    deadline.enter('scroll');
    const scroll = await smoothScrollIntoSafeView(page, target, scrollOptions, deadline);
    if (!scroll.success) log.debug(`Target not in the safe view (${scroll.reason}); its point decides.`);
    deadline.enter('target');
    aim = await deadline.run(() => findAim(target, hitTestAccept));
  }
  if (!aim?.point) throw await deadline.run(() => pointNotOnTarget(page, aim));
  deadline.enter('move');
  return pointerOf(page).moveTo(aim.point, { deadline });
}

/** Asks the page for the target under the pointer right before the press, and follows one that moved meanwhile. */
async function stayOn(
  page: GamePage,
  target: Target,
  { hitTestAccept, isStillRight }: ClickOptions,
  deadline: Deadline,
): Promise<{ at: Point; isLink: boolean }> {
  const pointer = pointerOf(page);
  for (let follow = 0; ; follow += 1) {
    if (isStillRight && !(await deadline.run(isStillRight))) {
      throw new CodedError(HUMAN_MOUSE_TARGET_CHANGED, 'The target is no longer what it was; nothing was pressed.');
    }
    const at = pointer.position();
    const aim = await deadline.run(() => findAim(target, hitTestAccept, at));
    if (!aim?.point || follow === FOLLOWS) throw await deadline.run(() => pointNotOnTarget(page, aim));
    if (samePoint(aim.point, at)) return { at, isLink: aim.isLink };
    await pointer.moveTo(aim.point, { deadline });
  }
}
