/*
 * Decides whether a task waits or is blocked after the executor declined to act. Ordinary refusals
 * are settled by a list of codes, while structural ones wait only until they have come back a set
 * number of times in a row. The run is counted from the earlier attempts passed in, so nothing is
 * stored here.
 */
import { buildDefaults } from '../../../config/build.ts';
import { asText } from '../../../utils/readers.ts';
import { BUILD_UI_NAVIGATION_STRUCTURAL_CODES } from '../../navigation/navigationResult.ts';
import type { ExecutorCode } from '../executor/executorCodes.ts';
import type { ExecutorRefusal } from '../executor/executorResult.ts';
import { ATTEMPT_OUTCOME_CODE, type BuildAttemptRecord } from '../tasks/buildAttempt.ts';
import type { ReasonDetails } from '../tasks/reasonLike.ts';

export type RefusalDecision = {
  decision: 'waiting' | 'blocked';
  navigationCode: string | null;
  /** How often in a row the page has refused in this very way. */
  structuralRepeat: ReasonDetails | null;
};

/** What may pass by itself; every other refusal blocks. */
const EXECUTOR_WAITING_REASON_CODES: readonly ExecutorCode[] = [
  'pending-construction-at-slot',
  'construction-queue-capacity-unavailable',
  'queue-full',
  'navigation-failed',
  'observation-failed',
  'observation-incomplete',
  'reconciliation-incomplete',
  'actual-queue-incomplete',
  'live-cost-unavailable',
  'resource-balance-unavailable',
  'construction-action-identity-unstable',
  'build-click-not-dispatched',
  'build-button-unavailable',
  'construction-action-target-unclickable',
  'upgrade-block-not-found',
  'visit-observation-invalid',
  'construction-option-prerequisites-pending',
];

/** These come back for as long as the page is as it is, so their number in a row is bounded. */
const STRUCTURAL_EXECUTOR_REASON_CODES: readonly ExecutorCode[] = [
  'construction-action-target-unclickable',
  'upgrade-block-not-found',
];

export function decideExecutorNotAttempted(
  { code: reasonCode, details }: ExecutorRefusal,
  priorAttempts: readonly BuildAttemptRecord[],
  configuredLimit: number,
): RefusalDecision {
  // The navigation code is kept only for a failed navigation that gives a non-empty text reason;
  // any other refusal has null here.
  const navigationCode = (reasonCode === 'navigation-failed' && asText(details.reason)) || null;
  const isStructural =
    STRUCTURAL_EXECUTOR_REASON_CODES.includes(reasonCode) ||
    BUILD_UI_NAVIGATION_STRUCTURAL_CODES.some((code) => code === navigationCode);
  if (!isStructural) {
    const decision = EXECUTOR_WAITING_REASON_CODES.includes(reasonCode) ? 'waiting' : 'blocked';
    return { decision, navigationCode, structuralRepeat: null };
  }

  // An attempt without an outcome, or with another outcome, reason or navigation code, ends the
  // run. A missing stored navigation code is read as null so that it can equal the null above.
  const isSameRefusal = ({ outcome }: BuildAttemptRecord) =>
    outcome?.code === ATTEMPT_OUTCOME_CODE.NO_ATTEMPT_EVIDENCE &&
    outcome.details?.reasonCode === reasonCode &&
    (outcome.details.navigationCode ?? null) === navigationCode;
  // The refusal at hand is counted too. With five earlier attempts of which index 2 is the last
  // that differs, 5 - 2 = 3: two equal ones and this one. With no differing attempt the index is
  // -1, so an empty history gives 0 + 1 = 1.
  const consecutiveCount = priorAttempts.length - priorAttempts.findLastIndex((attempt) => !isSameRefusal(attempt));
  // A limit that is not a whole number of at least 1 is replaced by the default. With a limit of
  // 3, the first two refusals in a row wait and the third blocks.
  const limit =
    Number.isInteger(configuredLimit) && configuredLimit >= 1
      ? configuredLimit
      : buildDefaults().buildStructuralNavigationFailureLimit;
  return {
    decision: consecutiveCount >= limit ? 'blocked' : 'waiting',
    navigationCode,
    structuralRepeat: { ...(navigationCode ? { navigationCode } : { reasonCode }), consecutiveCount, limit },
  };
}
