/*
 * Opens the wall's page by pressing one of its drawn shapes. The wish is checked first, then the
 * wall is proven from a single reading of its structure, a point is searched on its visible
 * shapes, and after the press the opened page is verified against the same wall number. Each
 * refusal ends the run at once, so a later step can rely on what the earlier ones proved. The
 * places found while proving are indexes into one selector and hold only as long as the number of
 * shapes stays the same.
 */
import { WALL_SLOT_ID } from '../../game/catalog/slotDomain.ts';
import type { GamePage, Locator, Point } from '../../utils/gamePage.ts';
import { scrollToTarget } from './checkedPress.ts';
import type { SlotWish } from './citySlot.ts';
import type { SlotExpectation } from './clickPointProof.ts';
import { isMismatch } from './mismatch.ts';
import { BUILD_UI_NAVIGATION_CODE, type SlotOpened } from './navigationResult.ts';
import { readOrigin, verifyOpenedCitySlotPage } from './openedSlotPage.ts';
import type { SlotOpening } from './slotOpening.ts';
import { pathsOf, readSlotWrappers, SUMMARY_MAX_CANDIDATES, slotSelectors } from './slotStructure.ts';
import { checkCount, pressSlotPoint, probeCandidates, reacquireSlotTarget, visibleByArea } from './slotTarget.ts';
import {
  isWallGid,
  isWallPath,
  otherHandlers,
  resolveWallGid,
  summarizeWallSlotStructure,
  verifyWallSlotIdentity,
} from './wallIdentity.ts';
import { findWallShapePoint } from './wallShapePoint.ts';

/** A wall as it was proven, with the shapes that open it. */
type ProvenWall = {
  wallGid: number;
  /** How many shapes were drawn, and the places of those that can be pressed, the largest first. */
  pathCount: number;
  /**
   * Indexes among all the wall's shapes, not just the pressable ones, so they can be handed to nth
   * on the shape selector.
   */
  places: number[];
  structure: ReturnType<typeof summarizeWallSlotStructure>;
};

const WALL_MAX_WRAPPERS = 2;
/**
 * After these two outcomes the shape may still be in view, so the fresh look at the target decides
 * instead of the scroll.
 */
const WALL_TOLERATED_SCROLL_REASONS: readonly string[] = ['wheel-no-progress', 'target-outside-safe-zone-after-scroll'];
const { paths: PATHS } = slotSelectors(WALL_SLOT_ID);

/**
 * Opens the page of the wall that stands there. The game draws the wall in two halves, and only their shapes open it: a
 * press must land on one that names this very wall.
 */
export async function openWallSlot(page: GamePage, wish: SlotWish, opening: SlotOpening): Promise<SlotOpened> {
  const { expectedVillageId, random } = wish;
  checkWish(wish, opening);
  // Must be read before the press, since the verification afterwards compares the opened page with
  // where it came from.
  const originBefore = readOrigin(page, opening);
  const wall = await proveWall(page, wish.expectedGid, opening);
  // The proven number is used, not the wished one, which may be null. From here on the press and
  // the check of the page both ask for this very wall.
  const slot = { slotId: WALL_SLOT_ID, expectedGid: wall.wallGid, requireLinkProof: true };

  const { locator, point, index } = await findWallPoint(page, wall, { slot, random }, opening);
  const chosen = { target: 'wall-path', chosenIndex: index } as const;
  await pressSlotPoint(page, { locator, point, slot, chosen }, opening);
  const expected = { slotId: WALL_SLOT_ID, expectEmpty: false, expectedVillageId, originBefore };
  return verifyOpenedCitySlotPage(page, { ...expected, expectedBuildGid: wall.wallGid }, opening);
}

function checkWish({ expectedGid, expectEmpty }: SlotWish, opening: SlotOpening): void {
  // Building a new wall is refused outright, before the page's structure is read.
  if (expectEmpty) {
    opening.refuse(BUILD_UI_NAVIGATION_CODE.WALL_CLICK_TARGET_UNPROVEN, { reason: 'wall-construct-unsupported' });
  }
  // A null means that any wall will do, and its number is then taken from the drawings; a given
  // number has to belong to a wall.
  if (expectedGid !== null && !isWallGid(expectedGid)) {
    const details = { reason: 'expected-gid-not-a-wall', expectedGid };
    opening.refuse(BUILD_UI_NAVIGATION_CODE.WALL_CLICK_TARGET_UNPROVEN, details);
  }
}

async function proveWall(page: GamePage, wanted: number | null, opening: SlotOpening): Promise<ProvenWall> {
  const wrappers = await readSlotWrappers(page, WALL_SLOT_ID);
  if (!wrappers) return opening.refuse(BUILD_UI_NAVIGATION_CODE.SLOT_TARGET_UNSTABLE, { phase: 'structure-read' });
  // Summarised before the wall's number is known, so every path in it is marked as no candidate.
  const seen = { structure: summarizeWallSlotStructure(wrappers) };
  if (wrappers.length === 0) opening.refuse(BUILD_UI_NAVIGATION_CODE.SLOT_NOT_RESOLVED, seen);
  if (wrappers.length > WALL_MAX_WRAPPERS) opening.refuse(BUILD_UI_NAVIGATION_CODE.SLOT_WRAPPER_AMBIGUOUS, seen);

  // The return type never tells the compiler that a refusal does not come back, which lets the
  // next line take the number apart without a null check.
  const unproven = (reason: string, facts: object): never =>
    opening.refuse(BUILD_UI_NAVIGATION_CODE.WALL_CLICK_TARGET_UNPROVEN, { reason, ...facts });
  const { gid: expectedGid, source } = resolveWallGid(wanted, wrappers) ?? unproven('wall-gid-unknown', seen);
  const structure = summarizeWallSlotStructure(wrappers, expectedGid);
  const mismatch = verifyWallSlotIdentity(wrappers, expectedGid);
  if (isMismatch(mismatch)) {
    opening.refuse(BUILD_UI_NAVIGATION_CODE.SLOT_IDENTITY_MISMATCH, { expectedGid, mismatch, structure });
  }
  // A press on a shape would also set off handlers on the elements around it, so a single one of
  // them is enough to refuse.
  const handlers = otherHandlers(wrappers).slice(0, SUMMARY_MAX_CANDIDATES);
  if (handlers.length > 0) unproven('non-path-handler', { expectedGid, handlers });

  const paths = wrappers.flatMap(pathsOf);
  // The place counts all shapes: if the second and fourth of four name this wall, the candidates
  // are 1 and 3. Renumbering them as 0 and 1 would point the locator at the wrong shapes.
  const candidates = paths.flatMap((path, place) => (isWallPath(path, expectedGid) ? place : []));
  if (candidates.length === 0) unproven('no-shape-path', { expectedGid, structure });
  // The indexes come from the structure read earlier, so the selector has to find the same number
  // of shapes before any of them is used.
  await checkCount(page, PATHS, paths.length, { phase: 'path-locator-count', structure }, opening);

  const probes = await probeCandidates(page, PATHS, candidates);
  const probed = summarizeWallSlotStructure(wrappers, expectedGid, probes);
  // The summary is made again with the probes, so that a refusal for visibility shows what was
  // measured of each listed shape.
  const places = visibleByArea(probes);
  if (places.length === 0) {
    opening.refuse(BUILD_UI_NAVIGATION_CODE.SLOT_TARGET_NOT_VISIBLE, { expectedGid, structure: probed });
  }
  opening.note(`wall gid=${expectedGid} source=${source} candidates=${candidates.length} visible=${places.length}`);
  return { wallGid: expectedGid, pathCount: paths.length, places, structure: probed };
}

/** Tries one shape after the other until the page reports one of its points to lie on it. */
async function findWallPoint(
  page: GamePage,
  { wallGid, pathCount, places, structure }: ProvenWall,
  search: { slot: SlotExpectation; random: () => number },
  opening: SlotOpening,
): Promise<{ locator: Locator; point: Point; index: number }> {
  // One entry for each shape that was given up, kept for the final refusal.
  const attempts: object[] = [];
  // The facts are spread last, so a probe's real samples and hits replace the empty defaults.
  const missed = (index: number, facts: { reason: string | null; [fact: string]: unknown }) =>
    attempts.push({ index, samples: 0, hits: [], ...facts });

  for (const index of places) {
    const { success, reason: scrollReason } = await scrollToTarget(page, page.locator(PATHS).nth(index));
    if (!success && !WALL_TOLERATED_SCROLL_REASONS.includes(scrollReason)) {
      missed(index, { reason: 'scroll-failed', scrollReason });
      continue;
    }
    // The expected count and link number let the target be checked again after the scroll, which
    // may have given the page time to redraw.
    const target = { slotId: WALL_SLOT_ID, selector: PATHS, index, expectedCount: pathCount, expectedHrefGid: wallGid };
    const found = await reacquireSlotTarget(page, target);
    // A shape out of view costs only this attempt, and the next one is tried. Any other code ends
    // the whole search below, because the target itself no longer fits what was proven.
    if (!found.ok && found.code === BUILD_UI_NAVIGATION_CODE.SLOT_TARGET_NOT_VISIBLE) {
      missed(index, { reason: 'outside-viewport-after-scroll', scrollReason });
      continue;
    }
    if (!found.ok) {
      const chosen = { target: 'wall-path', chosenIndex: index, scrollReason };
      return opening.refuse(found.code, { ...found.details, ...chosen, structure });
    }
    opening.note(`locator=resolved target=wall-path chosen=${index} scroll=${scrollReason}`);

    const { locator } = found;
    const check = await findWallShapePoint(page, locator, search);
    if (check.ok) {
      opening.note(`point-check=ok path=${index} sample=${check.sample}/${check.samples}`);
      // The first accepted point ends the search, so the order of the places, largest shape first,
      // decides which shape is pressed.
      return { locator, point: check.point, index };
    }
    const { reason = null, geometry, samples, hits } = check;
    missed(index, { reason, geometry, samples, hits });
  }
  const details = { reason: 'no-accepted-point', expectedGid: wallGid, attempts, structure };
  return opening.refuse(BUILD_UI_NAVIGATION_CODE.WALL_CLICK_TARGET_UNPROVEN, details);
}
