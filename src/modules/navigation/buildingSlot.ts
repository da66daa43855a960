/*
 * Reads how the slot is drawn, compares its building and link with what was asked, clicks the link
 * and then checks the address that opens. Expected failures come back as a result with a code, and
 * the checks before the click keep a wrong slot from being pressed.
 */
import { waitForUrlFragment } from '../../game/waitForAddress.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { humanMouseClick } from '../../utils/hand/click.ts';
import { parseHrefId, parseNumericAttribute } from './addresses.ts';
import { isMismatch, mismatchOf } from './mismatch.ts';
import { BUILD_UI_NAVIGATION_CODE, type NavigationResult, navigationFailure } from './navigationResult.ts';
import { anchorsOf, readSlotWrappers, slotSelectors } from './slotStructure.ts';

/**
 * Opens a slot's page from the village centre by its building's link. Only the slot itself is checked; what must not go
 * wrong is opened with `openCityBuildingSlot`.
 */
export async function openBuildingSlot(
  page: GamePage,
  { slotId, expectedGid = null }: { slotId: number; expectedGid?: number | null },
): Promise<NavigationResult<{ ok: true; url: string }>> {
  if (!Number.isInteger(slotId)) {
    const details = { slotId: null, reason: 'invalid-input' };
    return navigationFailure(BUILD_UI_NAVIGATION_CODE.SLOT_NOT_RESOLVED, details);
  }
  const [wrapper] = (await readSlotWrappers(page, slotId)) ?? [];
  const anchors = wrapper ? anchorsOf(wrapper) : [];
  // Prefers a link that leads to a building page with a slot number. Falling back to the first one
  // lets an unfit link be reported as a mismatch rather than as a slot not found.
  const anchor = anchors.find(({ link }) => link?.buildPhp && link.hrefId !== null) ?? anchors[0];
  if (!wrapper || !anchor) return navigationFailure(BUILD_UI_NAVIGATION_CODE.SLOT_NOT_RESOLVED, { slotId });

  const gid = parseNumericAttribute(wrapper.dataGid);
  const linkedSlotId = anchor.link?.hrefId ?? null;
  // Without an expected building the `gid` check holds for whatever is there, but the link must
  // still carry this slot's number: a link to 27 fails for slot 26.
  const mismatch = mismatchOf({
    gid: { holds: expectedGid === null || gid === expectedGid, seen: gid },
    href: { holds: linkedSlotId === slotId, seen: linkedSlotId },
  });
  if (isMismatch(mismatch)) {
    const details = { slotId, expectedGid, mismatch };
    return navigationFailure(BUILD_UI_NAVIGATION_CODE.SLOT_IDENTITY_MISMATCH, details);
  }

  const link = page.locator(`${slotSelectors(slotId).anchors}[href*="build.php?id="]`);
  try {
    await humanMouseClick(page, link, { hitTestAccept: buildingSlotHitAccept(slotId) });
  } catch {
    return navigationFailure(BUILD_UI_NAVIGATION_CODE.CLICK_FAILED, { slotId });
  }

  // This waits for some building page; which slot it belongs to is settled by the id just below.
  if (!(await waitForUrlFragment(page, 'build.php'))) {
    return navigationFailure(BUILD_UI_NAVIGATION_CODE.CONTEXT_NOT_LOADED, { slotId, url: page.url() });
  }
  const observedSlotId = parseHrefId(page.url());
  if (observedSlotId !== slotId) {
    return navigationFailure(BUILD_UI_NAVIGATION_CODE.SLOT_IDENTITY_MISMATCH, { slotId, observedSlotId });
  }
  return { ok: true, url: page.url() };
}

/** A shape that the game draws over the slot's link counts as the link; another slot's does not. */
function buildingSlotHitAccept(slotId: number): string {
  // The wrapper encloses the link and the shapes drawn for the slot, so a hit on either is
  // accepted.
  return slotSelectors(slotId).wrapper;
}
