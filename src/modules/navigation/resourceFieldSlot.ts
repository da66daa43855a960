/*
 * Opens a resource field by clicking its link, with checks on both sides of the press. The link's
 * facts are read in the page and compared with the caller's expectation; after the click, the new
 * page's address and building are checked in turn. Each failed check goes through opening.refuse,
 * which throws, so a later step can rely on the earlier ones. runSlotOpening turns that throw into
 * a returned failure.
 */
import { VILLAGE_PARTS } from '../../game/frame.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { humanMouseClick } from '../../utils/hand/click.ts';
import { parseHrefId, parseNumericAttribute, sanitizeUrlPath } from './addresses.ts';
import { isMismatch, mismatchOf, type SlotMismatch } from './mismatch.ts';
import { type NavigationLog, technicalLog } from './navigationLog.ts';
import { BUILD_UI_NAVIGATION_CODE, type NavigationResult, type SlotOpened } from './navigationResult.ts';
import { awaitBuildPage, proveBuildPage, slotOpened } from './openedSlotPage.ts';
import { type ResourceFieldIdentity, resourceFieldInPage } from './resourceField.page.ts';
import { runSlotOpening } from './slotOpening.ts';

/**
 * The level has to match exactly; a field that has already risen above it is refused too.
 */
export type ExpectedField = { slotId: number; expectedGid: number; expectedLevel: number };

/**
 * Opens a field's page from the resource view. The field must be what the caller expects right before the press, and
 * the page that opens must show that building.
 */
export function openResourceFieldSlot(
  page: GamePage,
  { log = technicalLog, ...expected }: ExpectedField & { log?: NavigationLog },
): Promise<NavigationResult<SlotOpened>> {
  const { slotId, expectedGid, expectedLevel } = expected;
  return runSlotOpening(slotId, log, async (opening) => {
    // NaN and fractions are stopped before slotId becomes part of a selector. Zero passes, as a
    // field of level 0 needs.
    if (![slotId, expectedGid, expectedLevel].every(Number.isInteger)) {
      opening.refuse(BUILD_UI_NAVIGATION_CODE.SLOT_NOT_RESOLVED, { reason: 'invalid-input' });
    }
    const selector = `a${VILLAGE_PARTS.field}[data-aid="${slotId}"]`;
    // A failed evaluation counts like a missing link: both give null and end as SLOT_NOT_RESOLVED.
    const identity = await page.evaluate(resourceFieldInPage, selector).catch(() => null);
    if (!identity) return opening.refuse(BUILD_UI_NAVIGATION_CODE.SLOT_NOT_RESOLVED);
    const mismatch = verifyResourceFieldIdentity(identity, expected);
    if (isMismatch(mismatch)) {
      const details = { expectedGid, expectedLevel, mismatch };
      opening.refuse(BUILD_UI_NAVIGATION_CODE.SLOT_IDENTITY_MISMATCH, details);
    }

    const hitTestAccept = resourceFieldHitAccept(slotId);
    await humanMouseClick(page, page.locator(selector), { hitTestAccept }).catch(() =>
      opening.refuse(BUILD_UI_NAVIGATION_CODE.CLICK_FAILED),
    );

    await awaitBuildPage(page, opening);
    // The link only promised where it leads. If slot 5 was pressed and the address now says id=6,
    // the opening is refused before the building is looked at.
    const observedSlotId = parseHrefId(page.url());
    if (observedSlotId !== slotId) {
      const details = { observedSlotId, urlPath: sanitizeUrlPath(page.url()) };
      opening.refuse(BUILD_UI_NAVIGATION_CODE.SLOT_IDENTITY_MISMATCH, details);
    }
    const proof = await proveBuildPage(page, expectedGid, opening);
    opening.note(`result=field-page gid=${proof.buildGid}`);
    return slotOpened(page, 'field-page', proof);
  });
}

/** What a field's link says otherwise than expected. */
export function verifyResourceFieldIdentity(
  { dataAid, href, classGid, classLevel, ...field }: ResourceFieldIdentity,
  { slotId, expectedGid, expectedLevel }: ExpectedField,
): SlotMismatch {
  const dataGid = parseNumericAttribute(field.dataGid);
  // Without a data-gid, the class gid3 gives 3. Without either, gid stays null, which equals no
  // expected number and so is reported.
  const gid = dataGid ?? classGid;
  const linkedSlotId = parseHrefId(href);
  return mismatchOf({
    dataAid: { holds: dataAid === String(slotId), seen: dataAid },
    gidInconsistent: {
      holds: dataGid === null || classGid === null || dataGid === classGid,
      seen: { dataGid, classGid },
    },
    gid: { holds: gid === expectedGid, seen: gid },
    level: { holds: classLevel === expectedLevel, seen: classLevel },
    href: { holds: linkedSlotId === slotId, seen: linkedSlotId },
  });
}

/** The field's own path in the drawing over the links counts as the field; a neighbour's does not. */
function resourceFieldHitAccept(slotId: number): { selector: string; within: string } {
  // The slot number is part of a whole class name, so buildingSlot1 does not match a path of
  // buildingSlot12.
  return { selector: `svg${VILLAGE_PARTS.field} path.buildingSlot${slotId}`, within: VILLAGE_PARTS.fields };
}
