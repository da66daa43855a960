/*
 * Opens the hero's attributes afresh and reads them. The portrait is clicked first, then the
 * Attributes tab if the address is not already the right one. After that the page must prove
 * itself by address and marker, finish loading, and pass the same checks once more before its
 * evidence is taken. The first step that fails ends the way with its reason and a note of which
 * clicks were made.
 */
import { waitForDocument } from '../../../game/waitForAddress.ts';
import { HERO_PAGE_CODE, HERO_PAGE_REASON, type HeroPageReason } from './heroPageCodes.ts';
import { ATTRIBUTES_TAB_INDEX, HERO_PAGE_SELECTORS, HERO_TAB_LAYOUTS } from './heroPageSelectors.ts';
import type { HeroPageSteps } from './heroPageSteps.ts';
import {
  type HeroAttributesEvidence,
  isHeroAttributesPageInPage,
  readHeroAttributesEvidenceInPage,
} from './parsers/attributes.page.ts';
import { HERO_ATTRIBUTES_PATHNAME } from './parsers/attributes.ts';

export type AttributesOpening = { portraitClicked: boolean; tabClicked: boolean } & (
  | { ok: true; code: null; reason: null; evidence: HeroAttributesEvidence }
  | { ok: false; code: typeof HERO_PAGE_CODE.PAGE_UNPROVEN; reason: HeroPageReason; evidence: null }
);

const DOCUMENT_TIMEOUT_MS = 5_000;

/** The portrait is pressed even on the attributes page: what stands there may be hours old. */
export async function openHeroAttributes(steps: HeroPageSteps): Promise<AttributesOpening> {
  const { page, timings, isAt, count, appears, click } = steps;
  const { portrait, heroPage, tabs, attributes: marker } = HERO_PAGE_SELECTORS;
  // Changed as the clicks happen and spread into each result, so a failure after the portrait but
  // before the tab reports true and false.
  const clicks = { portraitClicked: false, tabClicked: false };
  const fail = (reason: HeroPageReason): AttributesOpening => {
    return { ok: false, code: HERO_PAGE_CODE.PAGE_UNPROVEN, reason, ...clicks, evidence: null };
  };

  if ((await count(portrait)) !== 1) return fail(HERO_PAGE_REASON.PORTRAIT_NOT_UNIQUE);
  const portraitFailure = await click(page.locator(portrait), HERO_PAGE_REASON.PORTRAIT_CLICK_FAILED);
  // A failed click may still have landed, so the flag comes from the failure, and is true without
  // one.
  clicks.portraitClicked = portraitFailure?.clicked ?? true;
  if (portraitFailure) return fail(portraitFailure.reason);
  if (!(await appears(heroPage))) return fail(HERO_PAGE_REASON.HERO_PAGE_NOT_PROVEN);

  if (!isAt(HERO_ATTRIBUTES_PATHNAME)) {
    // An unreadable count becomes 0, which is in no known layout, so no tab is picked by position
    // on a page of unknown shape.
    if (!HERO_TAB_LAYOUTS.includes((await count(tabs)) ?? 0)) return fail(HERO_PAGE_REASON.TABS_UNEXPECTED);
    const tabFailure = await click(page.locator(tabs).nth(ATTRIBUTES_TAB_INDEX), HERO_PAGE_REASON.TAB_CLICK_FAILED);
    clicks.tabClicked = tabFailure?.clicked ?? true;
    if (tabFailure) return fail(tabFailure.reason);
  }

  try {
    const expected = { pathname: HERO_ATTRIBUTES_PATHNAME, marker };
    await page.waitForFunction(isHeroAttributesPageInPage, expected, { timeout: timings.heroPageTimeoutMs });
  } catch {
    return fail(HERO_PAGE_REASON.ATTRIBUTES_NOT_PROVEN);
  }
  await waitForDocument(page, DOCUMENT_TIMEOUT_MS);
  // The document may have changed while it finished loading, so address and marker are proven
  // again right before the read.
  if (!isAt(HERO_ATTRIBUTES_PATHNAME)) return fail(HERO_PAGE_REASON.WRONG_URL);
  if ((await count(marker)) !== 1) return fail(HERO_PAGE_REASON.MARKER_MISSING);

  const evidence = await page.evaluate(readHeroAttributesEvidenceInPage, HERO_PAGE_SELECTORS).catch(() => null);
  if (!evidence) return fail(HERO_PAGE_REASON.EVIDENCE_UNREADABLE);
  return { ok: true, code: null, reason: null, ...clicks, evidence };
}
