/*
 * Tries one press of a build button and reports how far it got as data, not as an exception. The
 * steps run in a fixed order: identity, scroll, a point on the button, viewport, and last the
 * dispatch helper, which gets a callback that repeats the identity and point checks. A step that
 * fails before the dispatch ends the press under its own error phase, with flags saying that
 * nothing was moved or sent. The result is meant for mayHaveReachedGame, which tells such a stop
 * from a press that may have counted.
 */
import type { GamePage, Locator } from '../../../utils/gamePage.ts';
import { clickPointWithDispatchEvidence, type DispatchEvidence } from '../../../utils/hand/dispatchEvidence.ts';
import { isInsideViewport, readBox } from '../../navigation/boxes.ts';
import { scrollToTarget } from '../../navigation/checkedPress.ts';
import { type CountedHit, findCheckedClickPoint, verifyCheckedClickPoint } from '../../navigation/clickPointProof.ts';

/** How far the press of a build button got. */
export type BuildPressEvidence = Omit<DispatchEvidence, 'errorPhase'> & {
  errorPhase:
    | DispatchEvidence['errorPhase']
    | 'target-identity'
    | 'scroll'
    | 'point-check'
    | 'outside-viewport'
    | 'unexpected';
  identityReason?: string;
  scrollReason?: string;
  samples?: number;
  hits?: CountedHit[];
};

/** Says whether the button still is the one that is meant. */
export type VerifyTarget = () => Promise<TargetVerdict>;

type TargetVerdict = { ok: true } | { ok: false; reason: string };

const UNMOVED = { moved: false, dispatchAttempted: false, dispatchConfirmed: false };

/** A failure that nobody foresaw proves nothing about the press. */
export const UNEXPECTED_PRESS_FAILURE: BuildPressEvidence = { ...UNMOVED, errorPhase: 'unexpected' };

/**
 * Errs towards yes: an attempt without confirmation counts, and so does 'unexpected' although its
 * flags are all false. A stop at 'scroll' gives false.
 */
export function mayHaveReachedGame({ dispatchAttempted, dispatchConfirmed, errorPhase }: BuildPressEvidence): boolean {
  return dispatchAttempted || dispatchConfirmed || errorPhase === 'unexpected';
}

/** Presses once, at a point proven to lie on the button; asks before it moves and before it presses. Never fails. */
export function clickBuildButtonWithDispatchEvidence(
  page: GamePage,
  button: Locator,
  { verifyTarget }: { verifyTarget: VerifyTarget },
): Promise<BuildPressEvidence> {
  // A verifier that throws counts as a plain no. Without this catch the failure would surface as
  // 'unexpected', which is treated as a possible press.
  const readTargetIdentity = () => verifyTarget().catch(() => ({ ok: false, reason: 'target-identity' }) as const);
  return pressBuildButtonAtCheckedPoint(page, button, readTargetIdentity).catch(() => UNEXPECTED_PRESS_FAILURE);
}

async function pressBuildButtonAtCheckedPoint(
  page: GamePage,
  button: Locator,
  verifyTarget: VerifyTarget,
): Promise<BuildPressEvidence> {
  const identity = await verifyTarget();
  if (!identity.ok) return { ...UNMOVED, errorPhase: 'target-identity', identityReason: identity.reason };
  const scroll = await scrollToTarget(page, button);
  if (!scroll.success) return { ...UNMOVED, errorPhase: 'scroll', scrollReason: scroll.reason };
  const check = await findCheckedClickPoint(button, await readBox(button));
  if (!check.ok) return { ...UNMOVED, errorPhase: 'point-check', samples: check.samples, hits: check.hits };
  const viewport = page.viewportSize();
  // The point is measured against the viewport after the scroll, and an unknown viewport size
  // counts as outside.
  if (!viewport || !isInsideViewport(check.point, viewport)) return { ...UNMOVED, errorPhase: 'outside-viewport' };

  return clickPointWithDispatchEvidence(page, check.point, {
    async verifyBeforePress(point) {
      const again = await verifyTarget();
      if (!again.ok) return again;
      const { ok, reason } = await verifyCheckedClickPoint(button, point);
      return { ok, reason: ok ? null : (reason ?? 'point-off-target') };
    },
  });
}
