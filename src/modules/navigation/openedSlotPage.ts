/*
 * Checks after a press in the village centre that the right build page has opened, and makes the
 * successful answer with its address and evidence. verifyOpenedCitySlotPage goes from cheap to
 * costly: address, loaded document, origin, slot, village, and last the building shown. A check
 * that fails calls opening.refuse, and the lines after it rely on that call not returning. The
 * origin has to be read before the press, which readOrigin does.
 */
import { awaitActiveVillageId } from '../../game/frame.ts';
import { NAVIGATION_LOAD_TIMEOUT_MS, waitForDocument, waitForUrlFragment } from '../../game/waitForAddress.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { buildPageGid, buildPageSlotId, safeOrigin, sanitizeUrlPath } from './addresses.ts';
import type { BuildPageProof } from './buildPageProof.page.ts';
import { readBuildPageProof, waitForBuildPageProof } from './buildPageProof.ts';
import { BUILD_UI_NAVIGATION_CODE, type SlotOpened, type SlotPageKind } from './navigationResult.ts';
import type { SlotOpening } from './slotOpening.ts';

export type ExpectedSlotPage = {
  slotId: number;
  /** The choice of new buildings must have opened. */
  expectEmpty: boolean;
  expectedVillageId: string | number | null;
  /** The world the page showed before the press. */
  originBefore: string;
  /** The building that the page must show; null leaves that to the caller. */
  expectedBuildGid?: number | null;
};

/** The world that the page shows before a press. */
export function readOrigin(page: GamePage, opening: SlotOpening): string {
  const phase = 'pre-click-origin-unreadable';
  // Without a readable origin there would be nothing to compare with after the press, so the
  // opening is refused while nothing has been pressed yet.
  return safeOrigin(page.url()) ?? opening.refuse(BUILD_UI_NAVIGATION_CODE.HOST_CHANGED, { phase });
}

/** Proves that a press in the village centre opened the slot's page, in the same world and the right village. */
export async function verifyOpenedCitySlotPage(
  page: GamePage,
  { slotId, expectEmpty, expectedVillageId, originBefore, expectedBuildGid = null }: ExpectedSlotPage,
  opening: SlotOpening,
): Promise<SlotOpened> {
  await awaitBuildPage(page, opening);
  await waitForDocument(page);

  const url = page.url();
  const urlPath = sanitizeUrlPath(url);
  // Compared before the slot, since build.php?id=25 on another host would pass the slot's check.
  if (safeOrigin(url) !== originBefore) {
    opening.refuse(BUILD_UI_NAVIGATION_CODE.HOST_CHANGED, { phase: 'post-click' });
  }
  // An address without a slot fails too, as nothing it yields equals the expected number.
  const observedSlotId = buildPageSlotId(url);
  if (observedSlotId !== slotId) {
    opening.refuse(BUILD_UI_NAVIGATION_CODE.SLOT_POST_CLICK_MISMATCH, { observedSlotId, urlPath });
  }
  if (expectedVillageId !== null) {
    const observedVillageId = await awaitActiveVillageId(page);
    // Compared as text, so an expected 7 matches an active "7".
    if (observedVillageId !== String(expectedVillageId)) {
      const details = { expectedVillageId, observedVillageId, urlPath };
      opening.refuse(BUILD_UI_NAVIGATION_CODE.VILLAGE_IDENTITY_MISMATCH, details);
    }
  }

  const pageKind = expectEmpty ? 'construction-choice-page' : 'building-page';
  // An empty slot or a named building has to be proven. Otherwise the page is just read, and even
  // a null proof goes to the caller as evidence.
  const mustProve = expectEmpty || expectedBuildGid !== null;
  const proof = mustProve ? await proveBuildPage(page, expectedBuildGid, opening) : await readBuildPageProof(page);
  opening.note(`result=${pageKind}`);
  return slotOpened(page, pageKind, proof);
}

export async function awaitBuildPage(page: GamePage, opening: SlotOpening): Promise<void> {
  if (await waitForUrlFragment(page, 'build.php')) return;
  opening.refuse(BUILD_UI_NAVIGATION_CODE.CONTEXT_NOT_LOADED, { urlPath: sanitizeUrlPath(page.url()) });
}

/** Proves which building the page shows; without an expected one it must be the choice of new buildings. */
export async function proveBuildPage(
  page: GamePage,
  expectedGid: number | null,
  opening: SlotOpening,
): Promise<BuildPageProof> {
  // A differing gid in the address ends the check before the longer wait for the page. An address
  // without a gid is no refusal yet; the page's own content then decides.
  const observedGid = buildPageGid(page.url());
  if (expectedGid !== null && observedGid !== null && observedGid !== expectedGid) {
    const details = { expectedGid, observedGid, urlPath: sanitizeUrlPath(page.url()) };
    opening.refuse(BUILD_UI_NAVIGATION_CODE.SLOT_POST_CLICK_MISMATCH, details);
  }

  await waitForDocument(page, NAVIGATION_LOAD_TIMEOUT_MS);
  const proof = await waitForBuildPageProof(page);
  const seen = { ...(expectedGid !== null && { expectedGid }), urlPath: sanitizeUrlPath(page.url()), page: proof };
  if (!proof?.buildContainer) {
    const details = { reason: 'build-container-missing', ...seen };
    return opening.refuse(BUILD_UI_NAVIGATION_CODE.SLOT_PAGE_NOT_LOADED, details);
  }
  // Null and 0 both count as "no building". If none is expected and the page shows 10, then 10
  // against 0 is refused; if 10 is expected and the page names none, 0 against 10 is refused as
  // well.
  if ((proof.buildGid ?? 0) !== (expectedGid ?? 0)) {
    const reason = expectedGid === null ? 'build-page-shows-existing-building' : 'build-page-gid-mismatch';
    opening.refuse(BUILD_UI_NAVIGATION_CODE.SLOT_PAGE_NOT_PROVEN, { reason, ...seen });
  }
  return proof;
}

export function slotOpened(page: GamePage, pageKind: SlotPageKind, proof: BuildPageProof | null): SlotOpened {
  const url = page.url();
  return { ok: true, url, pageKind, evidence: { urlPath: sanitizeUrlPath(url), page: proof } };
}
