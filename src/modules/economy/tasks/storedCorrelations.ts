import { isPositiveInteger } from '../../../game/catalog/buildingDataChecks.ts';
import { isNonEmptyText, isRecord } from '../../../utils/readers.ts';
import { ATTEMPT_OUTCOME_CODE, type BuildAttemptRecord, isUnresolvedAttempt } from './buildAttempt.ts';
import type { BuildQueueCorrelation } from './buildQueueCorrelation.ts';
import type { ReasonLike } from './reasonLike.ts';
import type { BotBuildTaskStoreEnvelope } from './taskEnvelope.ts';

export const ACTUAL_QUEUE_CORRELATION_EVIDENCE_CODE = 'actual-queue-entry-correlated';

export function toCorrelationEvidenceRef(correlation: BuildQueueCorrelation): ReasonLike {
  return { code: ACTUAL_QUEUE_CORRELATION_EVIDENCE_CODE, details: { ...correlation } };
}

/** The newest correlation among an attempt's evidence that can be read. */
export function readAttemptQueueCorrelation(
  attempt: BuildAttemptRecord | null | undefined,
): BuildQueueCorrelation | null {
  const stored: readonly unknown[] =
    attempt?.evidenceRefs.map(({ code, details }) => code === ACTUAL_QUEUE_CORRELATION_EVIDENCE_CODE && details) ?? [];
  return stored.findLast(isStoredCorrelation) ?? null;
}

/** Whether the attempt's construction may still stand in the game's queue. */
export function isReplayableAttempt(attempt: BuildAttemptRecord): boolean {
  return isUnresolvedAttempt(attempt) || attempt.outcome?.code === ATTEMPT_OUTCOME_CODE.OBSERVED_PENDING;
}

/** Of every attempt, not only each task's last: a group can have two of its fields queued at once. */
export function collectScopeQueueCorrelations(
  envelope: Pick<BotBuildTaskStoreEnvelope, 'taskMeta'> | null | undefined,
): BuildQueueCorrelation[] {
  return Object.values(envelope?.taskMeta ?? {})
    .flatMap((meta) => meta.attempts.filter(isReplayableAttempt))
    .flatMap((attempt) => readAttemptQueueCorrelation(attempt) ?? [])
    .filter((correlation) => isNonEmptyText(correlation.queueEntryId));
}

function isStoredCorrelation(details: unknown): details is BuildQueueCorrelation {
  return (
    isRecord(details) &&
    isPositiveInteger(details.slotId) &&
    isNonEmptyText(details.buildingKey) &&
    Number.isInteger(details.attemptedTargetLevel)
  );
}
