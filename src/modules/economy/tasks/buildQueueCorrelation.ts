/*
 * Compares two reads of the game's build queue, one from before a press and one from after it, to
 * decide whether the press made the new entry. The inputs are checked first, then the single new
 * entry is looked for by id or, where ids are missing, by shape, and last it is compared with what
 * the press was for. Any doubt ends in a rejection with its reason and never in a guess. The
 * functions keep no state and do not change the reads.
 */
import { isPositiveInteger } from '../../../game/catalog/buildingDataChecks.ts';
import { toIsoTime } from '../../../utils/isoTime.ts';
import { isNonEmptyText } from '../../../utils/readers.ts';
import type { ActualBuildQueue, ActualBuildQueueEntry } from '../village/actualBuildQueue.ts';
import type { NextBuildAttempt } from './buildAttempt.ts';
import type { ReasonDetails } from './reasonLike.ts';

/** The proof that an entry of the game's queue, which names no slot, was made by one of the bot's presses. */
export type BuildQueueCorrelation = {
  readonly queueEntryId: string | null;
  readonly slotId: number;
  readonly buildingKey: string;
  readonly attemptedTargetLevel: number;
  readonly correlationSource: CorrelationSource;
  readonly correlatedAt: string | null;
  readonly finishesAt: string | null;
  readonly capturedAt: string | null;
};

export type QueueCorrelationResult =
  { correlated: true; reason: null; details: ReasonDetails; correlation: BuildQueueCorrelation } | Rejection;

type Rejection = { correlated: false; reason: RejectionReason; details: ReasonDetails; correlation: null };
type RejectionReason = (typeof QUEUE_CORRELATION_REJECTION)[keyof typeof QUEUE_CORRELATION_REJECTION];
type CorrelationSource = (typeof QUEUE_CORRELATION_SOURCE)[keyof typeof QUEUE_CORRELATION_SOURCE];

type QueueRead = Pick<ActualBuildQueue, 'complete' | 'villageId' | 'observedAt'> & {
  readonly entries: readonly EntryRead[];
};
type EntryRead = Pick<
  ActualBuildQueueEntry,
  'queueEntryId' | 'observedBuildingKey' | 'buildingName' | 'targetLevel' | 'remainingSeconds'
>;
/**
 * Has no correlated field, and that absence is how the caller tells a find from a rejection.
 */
type NewEntry = { entry: EntryRead; source: CorrelationSource };

const QUEUE_CORRELATION_SOURCE = {
  POST_DISPATCH_QUEUE_DELTA: 'post-dispatch-queue-delta',
  POST_DISPATCH_SEMANTIC_DELTA: 'post-dispatch-semantic-delta',
} as const;

const QUEUE_CORRELATION_REJECTION = {
  ATTEMPT_INVALID: 'attempt-invalid',
  PRE_OBSERVATION_INCOMPLETE: 'pre-observation-incomplete',
  POST_OBSERVATION_INCOMPLETE: 'post-observation-incomplete',
  SCOPE_MISMATCH: 'scope-mismatch',
  DUPLICATE_QUEUE_ENTRY_ID: 'duplicate-queue-entry-id',
  CONCURRENT_QUEUE_MUTATION: 'concurrent-queue-mutation',
  NO_NEW_QUEUE_ENTRY: 'no-new-queue-entry',
  MULTIPLE_NEW_QUEUE_ENTRIES: 'multiple-new-queue-entries',
  BUILDING_KEY_MISMATCH: 'building-key-mismatch',
  TARGET_LEVEL_MISMATCH: 'target-level-mismatch',
  SEMANTIC_DELTA_NOT_UNIQUE: 'semantic-delta-not-unique',
} as const;

const REJECTION = QUEUE_CORRELATION_REJECTION;

/** Proves that exactly one entry came between the two reads, and that it is what the press was for. */
export function correlateDispatchedAttemptToQueueEntry({
  beforeQueue,
  afterQueue,
  attempt: { slotId, buildingKey, attemptedTargetLevel },
  correlatedAt = null,
}: {
  beforeQueue: QueueRead | null | undefined;
  afterQueue: QueueRead | null | undefined;
  attempt: Pick<NextBuildAttempt, 'slotId' | 'buildingKey' | 'attemptedTargetLevel'>;
  correlatedAt?: string | null;
}): QueueCorrelationResult {
  // A malformed attempt is refused before the reads are looked at, so its reason wins over an
  // incomplete read.
  if (!isPositiveInteger(slotId) || !isNonEmptyText(buildingKey) || !isPositiveInteger(attemptedTargetLevel)) {
    return reject(REJECTION.ATTEMPT_INVALID);
  }
  if (!beforeQueue?.complete) return reject(REJECTION.PRE_OBSERVATION_INCOMPLETE);
  if (!afterQueue?.complete) return reject(REJECTION.POST_OBSERVATION_INCOMPLETE);
  // Two reads that both lack a village id would be equal, so the missing id has to be refused
  // separately.
  if (!beforeQueue.villageId || beforeQueue.villageId !== afterQueue.villageId) return reject(REJECTION.SCOPE_MISMATCH);

  const before = beforeQueue.entries;
  const after = afterQueue.entries;
  // Ids are used only if every entry of both reads has one. An empty later read would pass that
  // test without proving anything, so it goes by shape, where the count rejects it.
  const isIdentified = after.length > 0 && [...before, ...after].every((entry) => entry.queueEntryId);
  const found = isIdentified ? findNewIdentity(before, after) : findNewShape(before, after);
  if ('correlated' in found) return found;

  const { entry, source } = found;
  const observed = { observedBuildingKey: entry.observedBuildingKey, observedTargetLevel: entry.targetLevel };
  // The building name is no substitute here: an entry whose key was not recognised is a mismatch,
  // even if it was found by its name.
  if (entry.observedBuildingKey !== buildingKey) return reject(REJECTION.BUILDING_KEY_MISMATCH, observed);
  if (entry.targetLevel !== attemptedTargetLevel) return reject(REJECTION.TARGET_LEVEL_MISMATCH, observed);

  // Without a read time there is nothing to count the remaining seconds from, so the finish time
  // is null as well.
  const capturedAt = afterQueue.observedAt || null;
  const correlation = {
    queueEntryId: entry.queueEntryId || null,
    slotId,
    buildingKey,
    attemptedTargetLevel,
    correlationSource: source,
    correlatedAt,
    finishesAt: finishTime(capturedAt, entry.remainingSeconds),
    capturedAt,
  };
  return { correlated: true, reason: null, details: {}, correlation };
}

/** An entry is new because its own identity was not there before, never because the list grew. */
function findNewIdentity(before: readonly EntryRead[], after: readonly EntryRead[]): NewEntry | Rejection {
  const beforeIds = new Set(before.map((entry) => entry.queueEntryId));
  const afterIds = new Set(after.map((entry) => entry.queueEntryId));
  // A set smaller than its list means that an id occurs twice, and then no id in that read can be
  // relied on to name one entry.
  if (beforeIds.size < before.length || afterIds.size < after.length) return reject(REJECTION.DUPLICATE_QUEUE_ENTRY_ID);
  // This comes before the look at what was added. With 11 before and 13 after there is exactly one
  // new id, but 11 has gone, so the queue changed in some other way too and the press is not
  // proven to be the cause.
  const disappeared = [...beforeIds].filter((id) => !afterIds.has(id));
  if (disappeared.length > 0) return reject(REJECTION.CONCURRENT_QUEUE_MUTATION, { disappeared });
  const added = after.filter((entry) => !beforeIds.has(entry.queueEntryId));
  const [entry] = added;
  if (!entry) return reject(REJECTION.NO_NEW_QUEUE_ENTRY);
  if (added.length > 1) return reject(REJECTION.MULTIPLE_NEW_QUEUE_ENTRIES, { count: added.length });
  return { entry, source: QUEUE_CORRELATION_SOURCE.POST_DISPATCH_QUEUE_DELTA };
}

/** Without identities: the entry that is left when each earlier one has found its like. */
function findNewShape(before: readonly EntryRead[], after: readonly EntryRead[]): NewEntry | Rejection {
  const left = [...after];
  const counts = { beforeCount: before.length, afterCount: after.length };
  // The count must grow by exactly one. If one entry finishes while another is added, two stay two
  // and the delta is rejected, since shapes cannot show what happened.
  if (after.length !== before.length + 1) return reject(REJECTION.SEMANTIC_DELTA_NOT_UNIQUE, counts);
  // Each earlier entry strikes out one equal entry at most, so twins are counted properly:
  // woodcutter 1 before and two of woodcutter 1 after leave one, which is the new entry.
  for (const earlier of before) {
    const index = left.findIndex((entry) => shapeOf(entry) === shapeOf(earlier));
    if (index >= 0) left.splice(index, 1);
  }
  const [entry, ...others] = left;
  // The count has grown by one, so anything more than one leftover means that an earlier entry
  // found no like: cropland 3 before, then woodcutter 1 and clayPit 1, leaves two.
  if (!entry || others.length > 0) return reject(REJECTION.CONCURRENT_QUEUE_MUTATION);
  return { entry, source: QUEUE_CORRELATION_SOURCE.POST_DISPATCH_SEMANTIC_DELTA };
}

/**
 * Gives text such as woodcutter::1. The building name stands in for a missing key, and a question
 * mark for what is missing altogether, so two unknowns count as alike.
 */
function shapeOf({ observedBuildingKey, buildingName, targetLevel }: EntryRead): string {
  return `${observedBuildingKey ?? buildingName ?? '?'}::${targetLevel ?? '?'}`;
}

function finishTime(capturedAt: string | null, remainingSeconds: number | null): string | null {
  // Zero seconds is valid and gives the time of the read itself; a negative timer gives no finish
  // time.
  if (capturedAt === null || remainingSeconds === null || remainingSeconds < 0) return null;
  // Seconds become milliseconds: a read at 10:00:00 with 90 seconds left finishes at 10:01:30.
  return toIsoTime(Date.parse(capturedAt) + remainingSeconds * 1000);
}

function reject(reason: RejectionReason, details: ReasonDetails = {}): Rejection {
  return { correlated: false, reason, details, correlation: null };
}
