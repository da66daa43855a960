/*
 * Measures the elements that could open a slot, finds the chosen one again after a scroll and
 * presses a point on it. A target is known by selector and place, so that place means something
 * only while the number of matches stays the same; this is why counts are compared before the
 * place is used. reacquireSlotTarget returns its failures as values, whereas checkCount and
 * pressSlotPoint end the opening through opening.refuse, which throws.
 */
import type { Box, GamePage, Locator, Point } from '../../utils/gamePage.ts';
import { boxCenterInsideViewport, isUsableBox, readBox } from './boxes.ts';
import { pressCheckedPoint } from './checkedPress.ts';
import { anchorProvesSlot, type SlotExpectation } from './clickPointProof.ts';
import { BUILD_UI_NAVIGATION_CODE, type NavigationFailure, navigationFailure } from './navigationResult.ts';
import { numericAttributeOrMarker } from './pageSummary.ts';
import type { SlotOpening } from './slotOpening.ts';
import { readElements, summarizeLink } from './slotStructure.ts';

/** Whether an element that opens the slot can be seen and pressed. */
export type SlotCandidateProbe = {
  visible: boolean;
  box: boolean;
  /**
   * Null only without a box; a box that is not usable still shows its rounded size.
   */
  size: string | null;
  area: number;
};

export type SlotTarget = {
  slotId: number;
  /** The set the target was chosen from, its place there, and how many there were. */
  selector: string;
  index: number;
  expectedCount: number;
  /**
   * Null or absent puts no demand on the building; any number, 0 included, must equal the link's.
   */
  expectedHrefGid?: number | null;
};

/** A target as refusals name it. */
export type ChosenTarget = { target: 'anchor' | 'path' | 'wall-path'; chosenIndex: number };

async function probeSlotCandidate(page: GamePage, selector: string, index: number): Promise<SlotCandidateProbe> {
  const candidate = page.locator(selector).nth(index);
  // A check that fails counts as not visible, so one bad candidate does not bring down the probing
  // of the rest.
  const visible = await candidate.isVisible().catch(() => false);
  const box = await readBox(candidate);
  return {
    visible,
    box: isUsableBox(box),
    size: box && `${Math.round(box.width)}x${Math.round(box.height)}`,
    area: isUsableBox(box) ? box.width * box.height : 0,
  };
}

export async function probeCandidates(
  page: GamePage,
  selector: string,
  indexes: readonly number[],
): Promise<Map<number, SlotCandidateProbe>> {
  // Results are keyed by the given places, not by their order in the list: indexes 0 and 2 give
  // the keys 0 and 2. The probes run at the same time.
  const probes = indexes.map(async (index) => [index, await probeSlotCandidate(page, selector, index)] as const);
  return new Map(await Promise.all(probes));
}

/** Refuses when the page shows another number of elements than were read. */
export async function checkCount(
  page: GamePage,
  selector: string,
  expectedCount: number,
  { phase, structure }: { phase: string; structure: unknown },
  opening: SlotOpening,
): Promise<void> {
  // A failed count becomes null, which equals no expected number and is therefore refused like a
  // changed one.
  const observedCount = await page
    .locator(selector)
    .count()
    .catch(() => null);
  if (observedCount === expectedCount) return;
  const details = { phase, expectedCount, observedCount, structure };
  opening.refuse(BUILD_UI_NAVIGATION_CODE.SLOT_TARGET_UNSTABLE, details);
}

/** The places of those that can be pressed, the largest first. */
export function visibleByArea(probes: ReadonlyMap<number, SlotCandidateProbe>): number[] {
  // With areas of 400 at place 0 and 900 at place 2 the answer is 2, 0. Equal areas keep the order
  // of the map, and an empty answer means that nothing can be pressed.
  return [...probes]
    .filter(([, { visible, box }]) => visible && box)
    .sort(([, one], [, other]) => other.area - one.area)
    .map(([index]) => index);
}

/** Nothing read before a scroll is trusted after it: the target is looked up, proven and measured again. */
export async function reacquireSlotTarget(
  page: GamePage,
  { slotId, selector, index, expectedCount, expectedHrefGid = null }: SlotTarget,
): Promise<{ ok: true; locator: Locator; box: Box } | NavigationFailure> {
  const unstable = (phase: string, facts = {}) =>
    navigationFailure(BUILD_UI_NAVIGATION_CODE.SLOT_TARGET_UNSTABLE, { phase, ...facts });

  const elements = await readElements(page, selector);
  const observedCount = elements?.length ?? null;
  // An unanswered read gives null and fails here too, so the elements are known to have been read
  // further down.
  if (observedCount !== expectedCount) return unstable('post-scroll-count', { expectedCount, observedCount });

  const { wrapperAid = null, link = null } = elements?.[index] ?? {};
  const isSameBuilding = expectedHrefGid === null || link?.hrefGid === expectedHrefGid;
  // An equal count does not show that the same element is still at this place. It must lie in the
  // slot's wrapper, have a link of its own that opens the slot, and name the expected building if
  // one was given.
  if (wrapperAid !== String(slotId) || !link?.own || !anchorProvesSlot(link, slotId) || !isSameBuilding) {
    const observed = { wrapperAid: numericAttributeOrMarker(wrapperAid), ...summarizeLink({ link }) };
    return unstable('post-scroll-identity', { observed });
  }

  const locator = page.locator(selector).nth(index);
  // Measured only after the identity holds, since the scroll has moved the element and an earlier
  // box would give the wrong point.
  const box = await readBox(locator);
  if (!isUsableBox(box)) return unstable('post-scroll-box');
  // A usable box may still lie off screen, where a mouse can't reach it; its centre decides.
  if (!boxCenterInsideViewport(box, page.viewportSize())) {
    const reason = 'outside-viewport-after-scroll';
    return navigationFailure(BUILD_UI_NAVIGATION_CODE.SLOT_TARGET_NOT_VISIBLE, { reason });
  }
  return { ok: true, locator, box };
}

/** Presses a proven point of the slot, once. */
export async function pressSlotPoint(
  page: GamePage,
  { locator, point, slot, chosen }: { locator: Locator; point: Point; slot: SlotExpectation; chosen: ChosenTarget },
  opening: SlotOpening,
): Promise<void> {
  const press = await pressCheckedPoint(page, locator, point, slot);
  if (!press.ok && press.reason === 'mouse-move-failed') {
    const { errorPhase } = press;
    opening.refuse(BUILD_UI_NAVIGATION_CODE.SLOT_MOUSE_MOVE_FAILED, { errorPhase, ...chosen });
  }
  // A failed move has already thrown, so this is logged for every other outcome, including a press
  // that fails afterwards.
  opening.note('mouse-move=ok');
  if (!press.ok && press.reason === 'pre-press-point-check-failed') {
    const { hit } = press;
    opening.refuse(BUILD_UI_NAVIGATION_CODE.SLOT_POINT_CHECK_FAILED, { phase: 'pre-press', ...chosen, hit });
  }
  // What remains is a failure of the press itself. dispatchAttempted goes along so that the caller
  // can tell whether a press may have reached the page.
  if (!press.ok) {
    const { errorPhase, dispatchAttempted } = press;
    opening.refuse(BUILD_UI_NAVIGATION_CODE.CLICK_FAILED, { errorPhase, dispatchAttempted, ...chosen });
  }
  opening.note('click=dispatched');
}
