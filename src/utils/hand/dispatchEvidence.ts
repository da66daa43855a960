import type { GamePage, Point } from '../gamePage.ts';
import { pauseAndLook, restHand } from '../pace.ts';
import { pageInputBlockedReason } from '../pageInputGate.ts';
import { type Pause, POST_CLICK_PAUSE, PRE_CLICK_PAUSE } from './limits.ts';
import { isFinitePoint, pointerOf } from './pointer.ts';

export type PointVerdict = { ok: boolean; reason?: string | null };

export type EvidenceClickOptions = {
  /** Says right before the press whether the point still is the right one; without it nothing is pressed. */
  verifyBeforePress?: (point: Point) => Promise<PointVerdict | boolean> | PointVerdict | boolean;
  preClickDelay?: Pause;
  postClickDelay?: Pause;
  downUpDelay?: Pause;
  /** A click at a bare point has no deadline. */
  deadlineMs?: never;
};

/** How far a click got, and so whether the game may have received it. */
export type DispatchEvidence = {
  /** The pointer arrived. */
  moved: boolean;
  /** The button went down. */
  dispatchAttempted: boolean;
  /** It came up again. */
  dispatchConfirmed: boolean;
  errorPhase:
    | 'page-covered'
    | 'invalid-point'
    | 'unverified-point'
    | 'controller-unavailable'
    | 'move'
    | 'pre-click'
    | 'pre-press-verify'
    | 'press-release'
    | null;
  preVerify?: { ok: boolean; reason: string | null };
};

/** Clicks a bare point of the viewport like a person. Never fails: the answer says what happened. */
export async function clickPointWithDispatchEvidence(
  page: GamePage,
  point: Point,
  {
    verifyBeforePress,
    preClickDelay = PRE_CLICK_PAUSE,
    postClickDelay = POST_CLICK_PAUSE,
    downUpDelay,
  }: EvidenceClickOptions = {},
): Promise<DispatchEvidence> {
  const evidence: DispatchEvidence = {
    moved: false,
    dispatchAttempted: false,
    dispatchConfirmed: false,
    errorPhase: null,
  };
  const end = (errorPhase: DispatchEvidence['errorPhase']) => ({ ...evidence, errorPhase });

  if (pageInputBlockedReason()) return end('page-covered');
  if (!isFinitePoint(point)) return end('invalid-point');
  if (!verifyBeforePress) return end('unverified-point');
  if (page.isClosed()) return end('controller-unavailable');
  const pointer = pointerOf(page);

  try {
    await pointer.moveTo(point);
  } catch {
    return end('move');
  }
  evidence.moved = true;
  evidence.preVerify = await pauseAndLook(...preClickDelay, () => verdictOn(point, verifyBeforePress));
  if (!evidence.preVerify.ok) return end('pre-press-verify');

  try {
    await pointer.press({
      hold: downUpDelay,
      onDown: () => {
        evidence.dispatchAttempted = true;
      },
      rest: () => restHand(...postClickDelay),
    });
  } catch {
    return end(evidence.dispatchAttempted ? 'press-release' : 'pre-click');
  }
  evidence.dispatchConfirmed = true;
  return end(null);
}

async function verdictOn(
  point: Point,
  verify: NonNullable<EvidenceClickOptions['verifyBeforePress']>,
): Promise<{ ok: boolean; reason: string | null }> {
  try {
    const verdict = await verify(point);
    return typeof verdict === 'boolean'
      ? { ok: verdict, reason: null }
      : { ok: verdict.ok, reason: verdict.reason ?? null };
  } catch {
    return { ok: false, reason: 'verify-threw' };
  }
}
