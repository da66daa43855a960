/*
 * Brings a target into view and presses a point on it, turning what can go wrong into results with
 * a reason. Callers scroll first, then find a point, then press it. The point is checked again
 * between moving the mouse and pressing, because the page may have changed meanwhile.
 */
import type { GamePage, Locator, Point } from '../../utils/gamePage.ts';
import { expectToBeHeard } from '../../utils/hand/deafPage.ts';
import { clickPointWithDispatchEvidence, type DispatchEvidence } from '../../utils/hand/dispatchEvidence.ts';
import { type ScrollOptions, type ScrollReason, smoothScrollIntoSafeView } from '../../utils/hand/scroll.ts';
import { type PointHitSummary, type SlotExpectation, verifyCheckedClickPoint } from './clickPointProof.ts';

export type CheckedPress =
  | { ok: true }
  | { ok: false; reason: 'mouse-move-failed'; errorPhase: DispatchEvidence['errorPhase'] }
  | { ok: false; reason: 'pre-press-point-check-failed'; hit: PointHitSummary | null }
  | {
      ok: false;
      reason: 'dispatch-not-confirmed';
      errorPhase: DispatchEvidence['errorPhase'];
      /**
       * Tells a press that was tried but not confirmed, which may have taken effect, from one that
       * was not tried.
       */
      dispatchAttempted: boolean;
    };

export type ScrollOutcome = { success: boolean; reason: ScrollReason | 'scroll-threw' };

/** After these nobody knows where the target is; after any other failed scroll its point is checked all the same. */
export const UNREADABLE_SCROLL_REASONS: readonly ScrollOutcome['reason'][] = [
  'no-bounding-box',
  'target-lost-during-scroll',
  'scroll-threw',
];

/** Presses a point that the page has proven, and asks the page about it once more just before the button goes down. */
export async function pressCheckedPoint(
  page: GamePage,
  locator: Locator,
  point: Point,
  slot?: SlotExpectation,
): Promise<CheckedPress> {
  // Filled in by the callback below, so a refusal can report what lay under the point; it stays
  // null if the check didn't run.
  let hit: PointHitSummary | null = null;
  const { moved, dispatchAttempted, dispatchConfirmed, errorPhase } = await clickPointWithDispatchEvidence(
    page,
    point,
    {
      async verifyBeforePress(at) {
        const verification = await verifyCheckedClickPoint(locator, at, { slot });
        hit = verification.hit;
        // Skipped when the check fails, since no press follows then.
        if (verification.ok) expectToBeHeard(page);
        return verification;
      },
    },
  );
  if (!moved) return { ok: false, reason: 'mouse-move-failed', errorPhase };
  // Tested ahead of the missing confirmation, so that a refused point is reported with its hit and
  // not as a failed dispatch.
  if (errorPhase === 'pre-press-verify') return { ok: false, reason: 'pre-press-point-check-failed', hit };
  if (!dispatchConfirmed) return { ok: false, reason: 'dispatch-not-confirmed', errorPhase, dispatchAttempted };
  return { ok: true };
}

export async function scrollToTarget(
  page: GamePage,
  locator: Locator,
  options?: ScrollOptions,
): Promise<ScrollOutcome> {
  try {
    const { success, reason } = await smoothScrollIntoSafeView(page, locator, options);
    return { success, reason };
  } catch {
    // An exception becomes a reason of its own, which is among those after which the target counts
    // as unreadable.
    return { success: false, reason: 'scroll-threw' };
  }
}
