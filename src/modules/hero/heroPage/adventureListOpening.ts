/*
 * Brings the page to the adventure list and returns what the list says, or the reason why the page
 * could not be proven. If the list is not open yet, its button is clicked; then the page's element
 * and address are both checked before anything is read. Reading goes through a settling step, as
 * the list's data can be there before its rows are drawn. Each result also tells whether a click
 * was made.
 */
import type { GamePage } from '../../../utils/gamePage.ts';
import { ADVENTURE_RENDER_SETTLE } from '../timing/heroTiming.ts';
import { HERO_PAGE_CODE, HERO_PAGE_REASON, type HeroPageReason } from './heroPageCodes.ts';
import { HERO_PAGE_SELECTORS } from './heroPageSelectors.ts';
import type { HeroPageSteps } from './heroPageSteps.ts';
import {
  type AdventureListEvidence,
  isAdventureListSettledInPage,
  readAdventureListEvidenceInPage,
} from './parsers/adventureList.page.ts';
import { ADVENTURES_PATHNAME } from './parsers/adventureList.ts';
import { isAdventureEvidenceSettled } from './parsers/adventureRows.ts';
import { expectedAdventureRowsOf } from './parsers/adventureViewData.ts';

export type AdventureListOpening = { clicked: boolean } & (
  | { ok: true; code: null; reason: null; evidence: AdventureListEvidence }
  | { ok: false; code: typeof HERO_PAGE_CODE.PAGE_UNPROVEN; reason: HeroPageReason; evidence: null }
);

export async function openAdventureList(steps: HeroPageSteps): Promise<AdventureListOpening> {
  const { page, isAt, count, appears, click } = steps;
  const { adventureButton, adventurePage } = HERO_PAGE_SELECTORS;
  let clicked = false;
  const fail = (reason: HeroPageReason): AdventureListOpening => {
    return { ok: false, code: HERO_PAGE_CODE.PAGE_UNPROVEN, reason, clicked, evidence: null };
  };

  if (!isAt(ADVENTURES_PATHNAME)) {
    // Anything but exactly one button refuses, so the click cannot land on a different match.
    if ((await count(adventureButton)) !== 1) return fail(HERO_PAGE_REASON.ADVENTURE_BUTTON_NOT_UNIQUE);
    const failure = await click(page.locator(adventureButton), HERO_PAGE_REASON.ADVENTURE_CLICK_FAILED);
    // No failure means the click went through. A failed click may still have reached the page, so
    // its own flag is passed on.
    clicked = failure?.clicked ?? true;
    if (failure) return fail(failure.reason);
  }
  if (!(await appears(adventurePage))) return fail(HERO_PAGE_REASON.ADVENTURE_PAGE_NOT_PROVEN);
  // Checked again after the wait, as the click may have led to another address.
  if (!isAt(ADVENTURES_PATHNAME)) return fail(HERO_PAGE_REASON.ADVENTURE_WRONG_URL);

  const evidence = await readSettledListEvidence(page);
  if (!evidence) return fail(HERO_PAGE_REASON.ADVENTURE_EVIDENCE_UNREADABLE);
  return { ok: true, code: null, reason: null, clicked, evidence };
}

export function readListEvidence(page: GamePage): Promise<AdventureListEvidence | null> {
  return page.evaluate(readAdventureListEvidenceInPage, HERO_PAGE_SELECTORS).catch(() => null);
}

/** The list's data come before its table: that gets time to be drawn, and is then read as it is. */
export async function readSettledListEvidence(page: GamePage): Promise<AdventureListEvidence | null> {
  const first = await readListEvidence(page);
  const expectedRows = first && expectedAdventureRowsOf(first);
  // Returns at once when nothing could be read, when no row count can be expected, or when the
  // rows already match it.
  if (!first || expectedRows === null || isAdventureEvidenceSettled(first, expectedRows)) return first;
  const { timeoutMs: timeout, pollMs: polling } = ADVENTURE_RENDER_SETTLE;
  const settled = { expectedRows, selectors: HERO_PAGE_SELECTORS };
  // A timeout is no error here: the second read reports whatever stands there by then.
  await page.waitForFunction(isAdventureListSettledInPage, settled, { timeout, polling }).catch(() => {});
  return readListEvidence(page);
}
