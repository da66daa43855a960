import { isBotBuildTaskActive } from '../tasks/botBuildTaskBuckets.ts';
import { isReplayableAttempt, readAttemptQueueCorrelation } from '../tasks/storedCorrelations.ts';
import type { BotBuildTaskStoreEnvelope } from '../tasks/taskEnvelope.ts';

/**
 * When each queue entry of a marked task was ordered, by the entry's id. Only an attempt's proven entry counts: the
 * same building ordered by hand is not marked.
 */
export function readMarkedEntries(envelope: BotBuildTaskStoreEnvelope | null): Map<string, number> {
  const attempts = (envelope?.tasks ?? []).filter(isBotBuildTaskActive).flatMap(({ id }) => {
    const meta = envelope?.taskMeta[id];
    return meta?.finishWithGold ? meta.attempts.filter(isReplayableAttempt) : [];
  });
  return new Map(
    attempts.flatMap((attempt) => {
      const entryId = readAttemptQueueCorrelation(attempt)?.queueEntryId;
      return entryId ? [[entryId, Date.parse(attempt.createdAt)] as const] : [];
    }),
  );
}
