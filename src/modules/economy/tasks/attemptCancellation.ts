import { ATTEMPT_OUTCOME_CODE, type BuildAttemptRecord } from './buildAttempt.ts';
import type { ReasonDetails } from './reasonLike.ts';

type Attempt = BuildAttemptRecord | null | undefined;

/** The construction was missing in one read. */
export const CANCELLATION_UNCONFIRMED_EVIDENCE_CODE = 'external-cancellation-unconfirmed';
/** It was seen again, which voids every marker before. */
export const CANCELLATION_ENTRY_OBSERVED_EVIDENCE_CODE = 'external-cancellation-entry-observed';
/** The building fell, so there is nothing left to check. */
export const CANCELLATION_DESTROYED_EVIDENCE_CODE = 'external-cancellation-destroyed';

/** Why a task waits whose construction was missing in one read. */
export const CANCELLATION_UNCONFIRMED_REASON_CODE = 'cancellation-unconfirmed';

export function isCancellationCheckRetired(attempt: Attempt): boolean {
  return attempt?.evidenceRefs.some(({ code }) => code === CANCELLATION_DESTROYED_EVIDENCE_CODE) ?? false;
}

/** An attempt whose construction was seen in the game's queue, where the owner may cancel it. */
export function isAttemptAwaitingCancellationCheck(attempt: Attempt): boolean {
  return attempt?.outcome?.code === ATTEMPT_OUTCOME_CODE.OBSERVED_PENDING && !isCancellationCheckRetired(attempt);
}

/** What was noted when the construction went missing, unless it has been seen since. */
export function readPendingCancellationMarker(attempt: Attempt): ReasonDetails | null {
  if (isCancellationCheckRetired(attempt)) return null;
  const newest = attempt?.evidenceRefs.findLast(
    ({ code }) => code === CANCELLATION_UNCONFIRMED_EVIDENCE_CODE || code === CANCELLATION_ENTRY_OBSERVED_EVIDENCE_CODE,
  );
  return newest?.code === CANCELLATION_UNCONFIRMED_EVIDENCE_CODE ? (newest.details ?? {}) : null;
}
