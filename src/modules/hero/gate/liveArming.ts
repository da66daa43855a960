/*
 * Decides whether typed text may arm live mode. A home name that is not filled blocks first, and
 * only then is the typed text compared. A mismatch comes back with an empty blockers list, so
 * callers tell the two refusals apart by error.
 */
import { asFilledText } from '../../../utils/readers.ts';
import { HERO_HOME_CODE } from '../heroPage/heroHome.ts';

export type LiveArming =
  | { ok: true; error: null; blockers: string[] }
  | { ok: false; error: (typeof LIVE_ARMING_ERROR)[keyof typeof LIVE_ARMING_ERROR]; blockers: string[] };

export const LIVE_ARMING_ERROR = {
  BLOCKED: 'hero-live-arming-blocked',
  CONFIRMATION_MISMATCH: 'hero-live-confirmation-mismatch',
} as const;

export function liveArmBlockers({ homeName }: { homeName: string | null }): string[] {
  return asFilledText(homeName) ? [] : [HERO_HOME_CODE.UNRESOLVED];
}

/** The owner arms live mode by typing the name of the hero's home village, letter for letter. */
export function evaluateLiveArming({
  homeName,
  confirmation,
}: {
  homeName: string | null;
  confirmation: unknown;
}): LiveArming {
  const blockers = liveArmBlockers({ homeName });
  if (blockers.length > 0) return { ok: false, error: LIVE_ARMING_ERROR.BLOCKED, blockers };
  // Both sides pass the same reader, so surrounding spaces are forgiven but letter case is not.
  if (asFilledText(confirmation) === asFilledText(homeName)) return { ok: true, error: null, blockers };
  return { ok: false, error: LIVE_ARMING_ERROR.CONFIRMATION_MISMATCH, blockers };
}
