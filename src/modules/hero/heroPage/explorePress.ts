/*
 * Presses the explore button of one chosen adventure, and tells whether the press may have
 * happened. The row is proven in full first, then checked in a single page read, and checked that
 * way again by the click helper's isStillRight callback, where the caller's last gate also has its
 * say. A refusal before the press comes back with clicked false. Once a press may have landed, the
 * result carries clicked true, even on failure, with what the page shows afterwards.
 */
import { parseDurationSeconds } from '../../../game/texts.ts';
import { HUMAN_MOUSE_TARGET_CHANGED } from '../../../utils/hand/click.ts';
import { FAR_SCROLL_MAX_ATTEMPTS, FAR_SCROLL_MAX_STEP_PX } from '../../../utils/hand/farScroll.ts';
import { PAGE_COVERED_CODE } from '../../../utils/pageInputGate.ts';
import { asInteger, within } from '../../../utils/readers.ts';
import type { ExploreTarget } from '../state/adventureState.ts';
import { asCount } from '../state/heroSnapshot.ts';
import { readListEvidence, readSettledListEvidence } from './adventureListOpening.ts';
import { HERO_PAGE_REASON } from './heroPageCodes.ts';
import { HERO_PAGE_SELECTORS } from './heroPageSelectors.ts';
import type { HeroPageSteps } from './heroPageSteps.ts';
import { type AdventureListEvidence, readAdventureRowInPage } from './parsers/adventureList.page.ts';
import { ADVENTURES_PATHNAME } from './parsers/adventureList.ts';
import { rowMatchesTarget, rowOffersTarget } from './parsers/adventureRows.ts';
import { PLACE_PATTERN } from './parsers/adventureViewData.ts';
import { withoutTrailingSlashes } from './parsers/heroText.ts';

export type ExploreOptions = {
  /** Counts from the usual deadline of a click up to the ceiling for this one. */
  deadlineMs: number | null;
  /** Asked with the pointer on the button: a code refuses the press, and is its reason. */
  lastGate: () => string | null;
};

/** `clicked` is false only when the button surely was not pressed. */
export type ExplorePressResult = { startedSeen: boolean; evidence: AdventureListEvidence | null } & (
  | { ok: boolean; reason: string | null; clicked: true }
  | { ok: false; reason: string; clicked: false }
);

/** A list has up to some 260 rows. */
const FAR_SCROLL = { maxStepPx: FAR_SCROLL_MAX_STEP_PX, maxAttempts: FAR_SCROLL_MAX_ATTEMPTS };

/** One press starts the adventure, and the game asks nothing: it goes only to a row that still is the target. */
export async function pressExplore(
  steps: HeroPageSteps,
  target: ExploreTarget,
  { deadlineMs, lastGate }: ExploreOptions,
): Promise<ExplorePressResult> {
  const { page, timings, appears, click } = steps;
  const proof = await proveRow(steps, target);
  if ('refusal' in proof) return notPressed(proof.refusal);
  // Bound to the row count from the proof: if the list grows or shrinks, the index may point to
  // another adventure.
  const isPressable = () => isRowPressable(steps, target, proof.rowCount);
  if (!(await isPressable())) return notPressed(HERO_PAGE_REASON.EXPLORE_ROW_CHANGED);

  // Keeps the reason of the latest check, because isStillRight can answer only yes or no.
  let lastRefusal: string | null = null;
  const button = page.locator(HERO_PAGE_SELECTORS.exploreButtons).nth(target.rowIndex);
  // A deadline that this range reader turns into null falls back to the usual click deadline.
  const asDeadline = within(timings.heroClickDeadlineMs, timings.adventureExploreClickDeadlineMs, asInteger);
  const failure = await click(button, HERO_PAGE_REASON.EXPLORE_CLICK_FAILED, {
    deadlineMs: asDeadline(deadlineMs) ?? timings.heroClickDeadlineMs,
    scrollOptions: FAR_SCROLL,
    async isStillRight() {
      // The row is checked before the gate is asked, so a changed row is reported as such and the
      // gate is not called.
      lastRefusal = (await isPressable()) ? lastGate() : HERO_PAGE_REASON.EXPLORE_ROW_CHANGED;
      return lastRefusal === null;
    },
  });
  if (failure?.code === PAGE_COVERED_CODE) return notPressed(HERO_PAGE_REASON.EXPLORE_PAGE_COVERED);
  // The click helper says just that the target changed; the remembered reason tells whether the
  // row or the gate refused.
  if (failure?.code === HUMAN_MOUSE_TARGET_CHANGED && lastRefusal) return notPressed(lastRefusal);
  // From here on a failure means the button may have been pressed, so the result must not claim
  // otherwise.
  if (failure && !failure.clicked) return notPressed(failure.reason);

  // The place becomes a class in the selector; proveRow has already tested it against
  // PLACE_PATTERN.
  const startedSeen = await appears(`${HERO_PAGE_SELECTORS.adventureStarted}.${target.place}`);
  const evidence = await readListEvidence(page);
  // With a failed click ok stays false even if the started notice was seen, so callers need
  // startedSeen as well to judge what happened.
  return { ok: !failure, reason: failure?.reason ?? null, clicked: true, startedSeen, evidence };
}

async function proveRow(
  { page, isAt, count }: HeroPageSteps,
  target: ExploreTarget,
): Promise<{ rowCount: number } | { refusal: string }> {
  if (!isValidTarget(target)) return { refusal: HERO_PAGE_REASON.EXPLORE_TARGET_INVALID };
  if (!isAt(ADVENTURES_PATHNAME)) return { refusal: HERO_PAGE_REASON.EXPLORE_NOT_ON_LIST };
  // Anything but a plain zero refuses.
  if ((await count(HERO_PAGE_SELECTORS.adventureStarted)) !== 0) {
    return { refusal: HERO_PAGE_REASON.EXPLORE_ALREADY_STARTED };
  }
  const rows = (await readSettledListEvidence(page))?.rows;
  if (!rows) return { refusal: HERO_PAGE_REASON.EXPLORE_EVIDENCE_UNREADABLE };

  const row = rows[target.rowIndex];
  if (!row || !rowMatchesTarget(row, target)) return { refusal: HERO_PAGE_REASON.EXPLORE_ROW_SHIFTED };
  // The button is found by its position among all explore buttons, which fits the row index only
  // if each row has exactly one. With 5 rows and 5 buttons, button 3 belongs to row 3; a row
  // without one would shift the rest.
  const isAligned = rows.every(({ exploreButtons }) => exploreButtons === 1);
  if (!isAligned || (await count(HERO_PAGE_SELECTORS.exploreButtons)) !== rows.length) {
    return { refusal: HERO_PAGE_REASON.EXPLORE_BUTTON_NOT_UNIQUE };
  }
  // The button must be known to be enabled: a value other than false refuses.
  return row.exploreDisabled === false ? { rowCount: rows.length } : { refusal: HERO_PAGE_REASON.EXPLORE_DISABLED };
}

async function isRowPressable({ page }: HeroPageSteps, target: ExploreTarget, rowCount: number): Promise<boolean> {
  const row = { index: target.rowIndex, selectors: HERO_PAGE_SELECTORS };
  // One evaluation reads address, counts and row together, so they describe the same moment. A
  // failed read counts as not pressable.
  const read = await page.evaluate(readAdventureRowInPage, row).catch(() => null);
  if (!read || withoutTrailingSlashes(read.pathname) !== ADVENTURES_PATHNAME || read.startedCount > 0) return false;
  return read.rowCount === rowCount && read.buttonCount === rowCount && rowOffersTarget(read.row, target);
}

function isValidTarget({ rowIndex, place, durationText }: ExploreTarget): boolean {
  return asCount(rowIndex) !== null && PLACE_PATTERN.test(place) && parseDurationSeconds(durationText) !== null;
}

function notPressed(reason: string): ExplorePressResult {
  return { ok: false, reason, clicked: false, startedSeen: false, evidence: null };
}
