/*
 * Opens a slot of the village centre in stages: read and prove its structure, choose a link or
 * shape, scroll, find the target again, check a point, press it and verify the page that opens.
 * Each stage hands its findings to the next, and a refusal ends the whole run through the shared
 * `opening`. The wall's slot takes a path of its own after the same input check. The order
 * matters, as later stages rely on positions and counts read earlier.
 */
import { WALL_SLOT_ID } from '../../game/catalog/slotDomain.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { scrollToTarget, UNREADABLE_SCROLL_REASONS } from './checkedPress.ts';
import { type CitySlotProbes, summarizeCitySlotStructure, verifyCitySlotIdentity } from './citySlotIdentity.ts';
import { findCheckedClickPoint } from './clickPointProof.ts';
import type { ElementFacts } from './elements.page.ts';
import { isMismatch } from './mismatch.ts';
import { type NavigationLog, technicalLog } from './navigationLog.ts';
import { BUILD_UI_NAVIGATION_CODE, type NavigationResult, type SlotOpened } from './navigationResult.ts';
import { readOrigin, verifyOpenedCitySlotPage } from './openedSlotPage.ts';
import { runSlotOpening, type SlotOpening } from './slotOpening.ts';
import {
  anchorsOf,
  pathsOf,
  placesThatProve,
  readSlotWrappers,
  type SlotWrapper,
  slotSelectors,
} from './slotStructure.ts';
import { checkCount, pressSlotPoint, probeCandidates, reacquireSlotTarget, visibleByArea } from './slotTarget.ts';
import { openWallSlot } from './wallSlot.ts';

export type CitySlotOptions = {
  slotId: number;
  /** The building that must stand there; null for any. */
  expectedGid?: number | null;
  /** Nothing may stand there: the choice of new buildings is opened. */
  expectEmpty?: boolean;
  /** The village that must be active after the press. */
  expectedVillageId?: string | number | null;
  log?: NavigationLog;
  random?: () => number;
};

/** What is asked of a slot, every choice made. */
export type SlotWish = Required<Omit<CitySlotOptions, 'log'>>;

/**
 * Opens a slot's page from the village centre. The slot is proven before the press, the press lands where the page
 * reports this very slot, and the page that opens is proven again. Every refusal tells what the slot looked like.
 */
export function openCityBuildingSlot(
  page: GamePage,
  {
    slotId,
    expectedGid = null,
    expectEmpty = false,
    expectedVillageId = null,
    log = technicalLog,
    random = Math.random,
  }: CitySlotOptions,
): Promise<NavigationResult<SlotOpened>> {
  const wish = { slotId, expectedGid, expectEmpty, expectedVillageId, random };
  return runSlotOpening(slotId, log, (opening) => {
    // A slot can't be both empty and hold an expected building, so asking for both is refused
    // before the page is touched.
    if (!Number.isInteger(slotId) || (expectEmpty && expectedGid !== null)) {
      // Here and below, code after `opening.refuse` counts on it not returning.
      opening.refuse(BUILD_UI_NAVIGATION_CODE.SLOT_NOT_RESOLVED, { reason: 'invalid-input' });
    }
    return slotId === WALL_SLOT_ID ? openWallSlot(page, wish, opening) : openOrdinarySlot(page, wish, opening);
  });
}

async function openOrdinarySlot(page: GamePage, wish: SlotWish, opening: SlotOpening): Promise<SlotOpened> {
  const { slotId, expectEmpty, expectedVillageId, random } = wish;
  // Read before the press, because afterwards the page may already be elsewhere; the final check
  // gets it for comparison.
  const originBefore = readOrigin(page, opening);
  const { set, index, visible, structure } = await chooseTarget(page, wish, opening);
  const { target, selector, expectedCount, places } = set;
  const chosen = { target, chosenIndex: index };

  // `index` is a position among all elements that the selector matches, not among the candidates,
  // so it can go straight into `nth`.
  const { reason: scrollReason } = await scrollToTarget(page, page.locator(selector).nth(index));
  // Other failed scrolls go on: the target may still be within reach, and the checks below decide.
  if (UNREADABLE_SCROLL_REASONS.includes(scrollReason)) {
    const details = { phase: 'scroll', scrollReason, ...chosen, structure };
    opening.refuse(BUILD_UI_NAVIGATION_CODE.SLOT_TARGET_UNSTABLE, details);
  }
  // Scrolling takes time in which the page can redraw, so the element and its box are read anew
  // and the expected count is passed along again.
  const found = await reacquireSlotTarget(page, { slotId, selector, index, expectedCount });
  if (!found.ok) return opening.refuse(found.code, { ...found.details, ...chosen, scrollReason, structure });
  const { locator, box } = found;
  opening.note(
    `locator=resolved target=${target} candidates=${places.length} visible=${visible} bbox=true chosen=${index} scroll=${scrollReason}`,
  );

  // Gets the whole wish, not just the slot number, so the point is tested against the expected
  // building or emptiness too. The same wish is used again for the press.
  const check = await findCheckedClickPoint(locator, box, { slot: wish, random });
  if (!check.ok) {
    const { samples, hits, reason = null } = check;
    const details = { phase: 'pre-move', ...chosen, samples, hits, reason };
    return opening.refuse(BUILD_UI_NAVIGATION_CODE.SLOT_POINT_CHECK_FAILED, details);
  }
  const { point, sample, samples } = check;
  opening.note(`point-check=ok sample=${sample}/${samples}`);
  await pressSlotPoint(page, { locator, point, slot: wish, chosen }, opening);
  return verifyOpenedCitySlotPage(page, { slotId, expectEmpty, expectedVillageId, originBefore }, opening);
}

/** Proves the slot by all that is drawn for it, and takes the largest visible link to it, or else shape. */
async function chooseTarget(page: GamePage, wish: SlotWish, opening: SlotOpening) {
  const { slotId, expectedGid, expectEmpty } = wish;
  const wrappers = await readSlotWrappers(page, slotId);
  // An unreadable structure is told apart from an empty list, which means that the slot isn't
  // there.
  if (!wrappers) return opening.refuse(BUILD_UI_NAVIGATION_CODE.SLOT_TARGET_UNSTABLE, { phase: 'structure-read' });
  const structure = summarizeCitySlotStructure(wrappers, slotId);
  const [wrapper, ...others] = wrappers;
  if (!wrapper) return opening.refuse(BUILD_UI_NAVIGATION_CODE.SLOT_NOT_RESOLVED, { structure });
  // With two wrappers for one slot number it would be unclear which one the later checks are
  // about.
  if (others.length > 0) opening.refuse(BUILD_UI_NAVIGATION_CODE.SLOT_WRAPPER_AMBIGUOUS, { structure });
  const mismatch = verifyCitySlotIdentity(wrapper, wish);
  if (isMismatch(mismatch)) {
    const details = { expectedGid, expectEmpty, mismatch, structure };
    opening.refuse(BUILD_UI_NAVIGATION_CODE.SLOT_IDENTITY_MISMATCH, details);
  }

  const sets = pressableSets(wrapper, slotId);
  // Refuses only if neither links nor shapes lead to the slot; one kind is enough to go on.
  if (sets.every(({ places }) => places.length === 0)) {
    opening.refuse(BUILD_UI_NAVIGATION_CODE.SLOT_TARGET_NOT_FOUND, { structure });
  }
  // The structure was read in one step and the locators look again. If the counts differ, an index
  // from the first reading could point at another element.
  for (const { selector, expectedCount, countPhase: phase } of sets) {
    await checkCount(page, selector, expectedCount, { phase, structure }, opening);
  }

  const probes: CitySlotProbes = {};
  // Links come first, and shapes are probed only when no link is visible. Probes gather across
  // both rounds, so a refusal can show what was seen of each kind.
  for (const set of sets) {
    const found = await probeCandidates(page, set.selector, set.places);
    probes[set.target] = found;
    const [index, ...others] = visibleByArea(found);
    if (index === undefined) continue;
    const probed = summarizeCitySlotStructure(wrappers, slotId, probes);
    // `visible` counts the chosen one too: with three visible candidates `others` holds two, and 1
    // + 2 = 3.
    return { set, index, visible: 1 + others.length, structure: probed };
  }
  const probed = summarizeCitySlotStructure(wrappers, slotId, probes);
  return opening.refuse(BUILD_UI_NAVIGATION_CODE.SLOT_TARGET_NOT_VISIBLE, { structure: probed });
}

/** The slot's links and then its shapes, each with the places of those that open the slot. */
function pressableSets(wrapper: SlotWrapper, slotId: number) {
  const selectors = slotSelectors(slotId);
  // The count covers all elements of the kind, while `places` keeps just those that prove the
  // slot. With four links of which two prove it, the count is 4 and `places` has two entries.
  const setOf = (elements: readonly ElementFacts[]) => ({
    expectedCount: elements.length,
    places: placesThatProve(elements, slotId),
  });
  return [
    { target: 'anchor', selector: selectors.anchors, countPhase: 'locator-count', ...setOf(anchorsOf(wrapper)) },
    { target: 'path', selector: selectors.paths, countPhase: 'path-locator-count', ...setOf(pathsOf(wrapper)) },
  ] as const;
}
