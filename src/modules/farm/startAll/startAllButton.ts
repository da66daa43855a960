/*
 * Finds the game's start-all button, works out the point to press and presses it, with a test of
 * what lies at that point. The button must be the single match, visible and enabled. Its centre
 * then has to belong to that same button in the page, if need be after a scroll. The same test
 * runs once more right before the press, and each failure comes back as a reason instead of an
 * exception.
 */
import type { ElementHandle, GamePage, Point } from '../../../utils/gamePage.ts';
import { moveMouseToLocator } from '../../../utils/hand/click.ts';
import {
  clickPointWithDispatchEvidence,
  type DispatchEvidence,
  type PointVerdict,
} from '../../../utils/hand/dispatchEvidence.ts';
import { moveMouseToPoint } from '../../../utils/hand/pointer.ts';
import { smoothScrollIntoSafeView } from '../../../utils/hand/scroll.ts';
import { FARM_START_ALL_BUTTON_SELECTOR } from '../page/selectors.ts';
import { readStartButtonViewportPlacement } from '../page/startPress.ts';
import { findButtonAtPointInPage } from './buttonAtPoint.page.ts';

/**
 * Either a button or a reason: the optional undefined lets callers take both apart and test the
 * button alone.
 */
export type StartAllButton =
  { button: ElementHandle; reason?: undefined } | { button: null; reason: StartAllButtonFault };

type StartAllButtonFault =
  | 'start-all-button-missing'
  | 'start-all-button-not-unique'
  | 'start-all-button-not-visible'
  | 'start-all-button-disabled';

export type StartAllPressPoint = { point: Point; reason?: undefined } | { point: null; reason: string };

/**
 * Turns the result of the hit test into a reason for not pressing; null means that the button
 * itself is there.
 */
const WHAT_IS_THERE = { none: 'start-all-covered', other: 'other-button-at-point', own: null } as const;

/** The game's one button that starts every list of the account. */
export async function resolveStartAllButton(page: GamePage): Promise<StartAllButton> {
  const without = (reason: StartAllButtonFault) => ({ button: null, reason });
  const buttons = await page.$$(FARM_START_ALL_BUTTON_SELECTOR).catch(() => null);
  const [button, ...others] = buttons ?? [];
  // Only a query that answered with no elements counts as missing. A failed one leaves the button
  // undefined and ends at the next check.
  if (buttons?.length === 0) return without('start-all-button-missing');
  if (!button || others.length > 0) return without('start-all-button-not-unique');
  // A check that throws counts as a no.
  if (!(await button.isVisible().catch(() => false))) return without('start-all-button-not-visible');
  if (!(await button.isEnabled().catch(() => false))) return without('start-all-button-disabled');
  return { button };
}

/** Where the page itself finds the button, after scrolling to it where that is needed. */
export async function resolveStartAllPressPoint(page: GamePage, button: ElementHandle): Promise<StartAllPressPoint> {
  // A button that can already be pressed where it stands is not scrolled.
  const inPlace = await readStartAllPressPoint(page, button);
  if (inPlace.point) return inPlace;
  const scroll = await smoothScrollIntoSafeView(page, button, { mayBeFar: true });
  // Read again whatever the scroll reported: the new point decides, and the scroll's outcome just
  // goes into the reason, as in "scrolled/start-all-covered".
  const scrolled = await readStartAllPressPoint(page, button);
  const outcome = scroll.success ? 'scrolled' : scroll.reason;
  return scrolled.point ? scrolled : { point: null, reason: `${outcome}/${scrolled.reason}` };
}

/** Asks once more, with the pointer on the button, whether the farm may still press. */
export function pressStartAll(
  page: GamePage,
  button: ElementHandle,
  point: Point,
  mayPress: () => boolean,
): Promise<DispatchEvidence> {
  return clickPointWithDispatchEvidence(page, point, {
    async verifyBeforePress(at) {
      const verdict = await verifyStartAllAtPoint(button, at);
      // mayPress is asked after the awaited hit test, so it reflects the latest moment. A failed
      // hit test keeps its own reason.
      return verdict.ok && !mayPress() ? { ok: false, reason: 'farm-stopped' } : verdict;
    },
  });
}

/** What a dry run does instead of the press. */
export async function moveToStartAll(page: GamePage, button: ElementHandle, point: Point | null): Promise<void> {
  if (point) await moveMouseToPoint(page, point);
  else await moveMouseToLocator(page, button, { scrollOptions: { mayBeFar: true } });
}

async function readStartAllPressPoint(page: GamePage, button: ElementHandle): Promise<StartAllPressPoint> {
  const placement = await readStartButtonViewportPlacement(page, button);
  if (!placement.inside) return { point: null, reason: placement.reason };
  const box = await button.boundingBox().catch(() => null);
  if (!box) return { point: null, reason: 'no-bounding-box' };
  // The centre of the box: x 100 and width 80 give 140, y 40 and height 20 give 50.
  const point = { x: box.x + box.width / 2, y: box.y + box.height / 2 };
  const { ok, reason } = await verifyStartAllAtPoint(button, point);
  return ok ? { point } : { point: null, reason: reason ?? 'hit-test-unreadable' };
}

async function verifyStartAllAtPoint(button: ElementHandle, point: Point): Promise<PointVerdict> {
  try {
    // The function runs inside the page with this button as its first argument. An icon or text
    // within the button also counts as the button.
    const reason = WHAT_IS_THERE[await button.evaluate(findButtonAtPointInPage, point)];
    return { ok: reason === null, reason };
  } catch {
    // If the page cannot be asked, for example because the element is gone, the point does not
    // count as pressable.
    return { ok: false, reason: 'hit-test-unreadable' };
  }
}
