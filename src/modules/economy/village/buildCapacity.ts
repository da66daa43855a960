/*
 * Judges whether another construction can be attempted in a village and, if not, when a new look
 * is worthwhile. Queue entries get an absolute end and a flag for standing on a slot that the next
 * attempt waits for. From these comes a finding, a reason with an optional end, which a proven
 * queue limit may still replace. One shared builder turns the finding into the full observation,
 * so state, permission and time follow from the reason alone.
 */
import { toIsoTime } from '../../../utils/isoTime.ts';
import type { SidebarEvidence } from '../../villageStatistics/pageObservers.page.ts';
import { evaluateVillageStatisticsCapability } from '../../villageStatistics/statisticsCapability.ts';
import {
  type ActualBuildQueue,
  type ActualBuildQueueEntry,
  isActualEntrySlotPairingProven,
} from './actualBuildQueue.ts';
import { BUILD_QUEUE_LIMIT_STATE, type ConstructionQueueLimit } from './constructionQueueLimit.ts';

/** Whether the game's queue has room for the next attempt, and if not, from when on a visit can be of use. */
export type BuildCapacityObservation = Readonly<{
  kind: typeof BUILD_CAPACITY_OBSERVATION_KIND;
  observedAt: string | null;
  villageId: string | null;
  serverHost: string | null;
  /** Only recorded: it never changes the verdict. */
  plusCapability: PlusCapability;
  constructionQueueLimit: ConstructionQueueLimit;
  actualQueue: Readonly<{
    state: ValueOf<typeof BUILD_QUEUE_OBSERVATION_STATE>;
    entries: readonly CapacityQueueEntry[];
    /**
     * Null for an unknown queue, 0 for one that was read and found empty.
     */
    count: number | null;
    earliestCompletionAt: string | null;
    latestObservedCompletionAt: string | null;
  }>;
  capacity: BuildCapacityVerdict;
}>;

export type CapacityQueueEntry = Omit<
  ActualBuildQueueEntry,
  'villageId' | 'buildingKey' | 'currentLevel' | 'completionTime' | 'sourceIdentity'
> &
  Readonly<{ finishesAt: string | null; blocksNextAttempt: boolean }>;

export type BuildCapacityVerdict = Readonly<{
  state: ValueOf<typeof BUILD_CAPACITY_STATE>;
  /**
   * Null means that it cannot be told, which callers must keep apart from a plain false.
   */
  canAttemptNow: boolean | null;
  reason: BuildCapacityReason;
  /** Before this moment no visit can find room for the next attempt. */
  nextUsefulBuildCheckAt: string | null;
}>;

export type BuildCapacityReason = ValueOf<typeof BUILD_CAPACITY_REASON>;

type PlusCapability = Readonly<{ state: string; evidence: unknown }>;

export type BuildCapacityInput = {
  villageId: string | null;
  serverHost?: string | null;
  actualQueue: ActualBuildQueue | null;
  /** When the queue was read. */
  observedAt: string | null;
  constructionQueueLimit?: ConstructionQueueLimit | null;
  /**
   * Added to the awaited end. Fractions are cut off; a negative, non-finite or missing value gives
   * the default, while 0 is kept.
   */
  settlingMarginMs?: number | null;
  /** The slots whose constructions the next attempt must wait for. */
  blockedSlotIds?: readonly number[] | null;
  /** The visit ended on an entry for which no slot was found. */
  unattributedQueueWait?: boolean;
  plusCapability?: PlusCapability | null;
  sidebarEvidence?: SidebarEvidence | null;
};

type ValueOf<T> = T[keyof T];
/** Why the queue is as it is, and the end that is worth waiting for. */
type Finding = readonly [reason: BuildCapacityReason, until?: string];

const BUILD_CAPACITY_OBSERVATION_KIND = 'build-capacity-observation';

const BUILD_QUEUE_OBSERVATION_STATE = { OBSERVED: 'observed', UNKNOWN: 'unknown' } as const;

const BUILD_CAPACITY_STATE = {
  AVAILABLE: 'available',
  BLOCKED: 'blocked',
  AMBIGUOUS: 'ambiguous',
  UNKNOWN: 'unknown',
} as const;

export const BUILD_CAPACITY_REASON = {
  QUEUE_EMPTY: 'queue-empty',
  QUEUE_BLOCKED_UNTIL_COMPLETION: 'queue-blocked-until-completion',
  QUEUE_STATE_AMBIGUOUS: 'queue-state-ambiguous',
  ACTUAL_QUEUE_INCOMPLETE: 'actual-queue-incomplete',
  TIMER_UNAVAILABLE: 'timer-unavailable',
  QUEUE_ENTRY_UNATTRIBUTED: 'queue-entry-unattributed',
  QUEUE_FULL: 'queue-full',
  VILLAGE_ID_INVALID: 'village-id-invalid',
  OBSERVED_AT_INVALID: 'observed-at-invalid',
} as const;

const DEFAULT_SETTLING_MARGIN_MS = 5_000;

const REASON = BUILD_CAPACITY_REASON;
const BLOCKED = { state: BUILD_CAPACITY_STATE.BLOCKED, canAttemptNow: false };
const UNKNOWN = { state: BUILD_CAPACITY_STATE.UNKNOWN, canAttemptNow: null };
/**
 * The record type makes the compiler demand an entry for each reason, so a new reason cannot be
 * added without its meaning.
 */
const MEANING: Record<BuildCapacityReason, Pick<BuildCapacityVerdict, 'state' | 'canAttemptNow'>> = {
  [REASON.QUEUE_EMPTY]: { state: BUILD_CAPACITY_STATE.AVAILABLE, canAttemptNow: true },
  [REASON.QUEUE_STATE_AMBIGUOUS]: { state: BUILD_CAPACITY_STATE.AMBIGUOUS, canAttemptNow: null },
  [REASON.QUEUE_BLOCKED_UNTIL_COMPLETION]: BLOCKED,
  [REASON.TIMER_UNAVAILABLE]: BLOCKED,
  [REASON.QUEUE_ENTRY_UNATTRIBUTED]: BLOCKED,
  [REASON.QUEUE_FULL]: BLOCKED,
  [REASON.ACTUAL_QUEUE_INCOMPLETE]: UNKNOWN,
  [REASON.VILLAGE_ID_INVALID]: UNKNOWN,
  [REASON.OBSERVED_AT_INVALID]: UNKNOWN,
};

export function createBuildCapacityObservation(input: BuildCapacityInput): BuildCapacityObservation {
  const { villageId, actualQueue, observedAt, constructionQueueLimit: given } = input;
  // Anything but a proven limit is reduced to a bare unknown, so its evidence does not reach the
  // observation.
  const limit: ConstructionQueueLimit =
    given?.state === BUILD_QUEUE_LIMIT_STATE.PROVEN
      ? given
      : { state: BUILD_QUEUE_LIMIT_STATE.UNKNOWN, limit: null, evidence: null };
  // Null entries mean that the queue is unknown; an empty list means that it was observed to be
  // empty.
  const observe = (entries: readonly CapacityQueueEntry[] | null, [reason, until]: Finding) =>
    ({
      kind: BUILD_CAPACITY_OBSERVATION_KIND,
      observedAt,
      villageId: villageId || null,
      serverHost: input.serverHost ?? null,
      plusCapability: plusCapabilityOf(input),
      constructionQueueLimit: limit,
      actualQueue: {
        state: entries ? BUILD_QUEUE_OBSERVATION_STATE.OBSERVED : BUILD_QUEUE_OBSERVATION_STATE.UNKNOWN,
        entries: entries ?? [],
        count: entries?.length ?? null,
        earliestCompletionAt: endsOf(entries ?? [])[0] ?? null,
        latestObservedCompletionAt: endsOf(entries ?? []).at(-1) ?? null,
      },
      capacity: {
        ...MEANING[reason],
        reason,
        nextUsefulBuildCheckAt: until ? toIsoTime(Date.parse(until) + marginOf(input)) : null,
      },
    }) as const;

  if (!villageId) return observe(null, [REASON.VILLAGE_ID_INVALID]);
  // Must come before the entries are built, because their ends are counted from this time.
  if (!observedAt || Number.isNaN(Date.parse(observedAt))) return observe(null, [REASON.OBSERVED_AT_INVALID]);
  if (!actualQueue?.complete) return observe(null, [REASON.ACTUAL_QUEUE_INCOMPLETE]);

  const entries = actualQueue.entries.map((entry) => capacityEntry(entry, observedAt, input.blockedSlotIds ?? []));
  const finding = judgeEntries(entries, input.unattributedQueueWait === true);
  // Taken over the whole queue, since any construction that ends frees a place in a full one.
  const firstEnd = earliestEndOfAll(entries);
  const isProvenFull = limit.limit !== null && entries.length >= limit.limit;
  // A finding that already names an end keeps it, as waiting for a particular slot says more than
  // a full queue. With a limit of 1 and one unrelated entry of 600 s, the ambiguous finding has no
  // end and becomes `queue-full` until 600 s, to which the margin is added. If any entry lacks a
  // timer, `firstEnd` is null and the finding stands.
  return observe(entries, !finding[1] && isProvenFull && firstEnd ? [REASON.QUEUE_FULL, firstEnd] : finding);
}

/**
 * The order of the checks decides the reason: an empty queue first, then an unattributed wait,
 * then the blocked slots.
 */
function judgeEntries(entries: readonly CapacityQueueEntry[], isUnattributed: boolean): Finding {
  if (entries.length === 0) return [REASON.QUEUE_EMPTY];
  const [firstEnd] = endsOf(entries);
  // Uses the earliest known end even if other entries have no timer. If none has one, the blocked
  // slots are still tried.
  if (isUnattributed && firstEnd) return [REASON.QUEUE_ENTRY_UNATTRIBUTED, firstEnd];
  const blockers = entries.filter(({ blocksNextAttempt }) => blocksNextAttempt);
  // Entries exist but none stands on a blocked slot, so without a limit it stays open whether
  // there is room.
  if (blockers.length === 0) return [REASON.QUEUE_STATE_AMBIGUOUS];
  // If both twins block, each brings in both, and the list holds them twice. That does no harm,
  // because the number of ends doubles with the number of entries.
  const until = earliestEndOfAll(blockers.flatMap((blocker) => entriesThatMayBe(blocker, entries)));
  return until ? [REASON.QUEUE_BLOCKED_UNTIL_COMPLETION, until] : [REASON.TIMER_UNAVAILABLE];
}

/** Of equal entries whose slots are known only as a set, any may be the one on the blocked slot. */
function entriesThatMayBe(blocker: CapacityQueueEntry, entries: readonly CapacityQueueEntry[]): CapacityQueueEntry[] {
  // A proven pairing stands for itself. For twins of 900 s and 300 s with slot 1 blocked, both are
  // considered and 300 s is the wait, though the 900 s one was listed for slot 1.
  if (isActualEntrySlotPairingProven(blocker)) return [blocker];
  return entries.filter(
    (entry) =>
      !isActualEntrySlotPairingProven(entry) &&
      entry.observedBuildingKey === blocker.observedBuildingKey &&
      entry.targetLevel === blocker.targetLevel,
  );
}

/** Null when one of them has no countdown. */
function earliestEndOfAll(entries: readonly CapacityQueueEntry[]): string | null {
  const ends = endsOf(entries);
  // One missing end spoils the answer, because that entry might finish before the others. An empty
  // list gives null too.
  return ends.length === entries.length ? (ends[0] ?? null) : null;
}

function endsOf(entries: readonly CapacityQueueEntry[]): string[] {
  // Entries without an end are dropped, so the result may be shorter than the input. Sorting as
  // text puts times in order only while they share one fixed ISO form.
  return entries.flatMap(({ finishesAt }) => finishesAt ?? []).sort();
}

function capacityEntry(
  entry: ActualBuildQueueEntry,
  observedAt: string,
  blockedSlotIds: readonly number[],
): CapacityQueueEntry {
  const { remainingSeconds, slotId, matched } = entry;
  // `remainingSeconds` counts from the moment the queue was read, so the end is that moment plus
  // the seconds: 600 adds 600,000 ms. An entry without a slot can never block the next attempt.
  return {
    queuePosition: entry.queuePosition,
    queueEntryId: entry.queueEntryId,
    buildingName: entry.buildingName,
    observedBuildingKey: entry.observedBuildingKey,
    targetLevel: entry.targetLevel,
    remainingSeconds,
    finishesAt: remainingSeconds === null ? null : toIsoTime(Date.parse(observedAt) + remainingSeconds * 1000),
    timerCounting: entry.timerCounting,
    slotId,
    slotSource: entry.slotSource,
    matched,
    blocksNextAttempt: matched && slotId !== null && blockedSlotIds.includes(slotId),
  };
}

/**
 * A capability handed in with a state wins over the sidebar, which is evaluated only in its
 * absence. With neither, the result says so and does not claim that Plus is missing.
 */
function plusCapabilityOf({ plusCapability, sidebarEvidence, serverHost = null }: BuildCapacityInput): PlusCapability {
  if (plusCapability?.state) return { state: plusCapability.state, evidence: plusCapability.evidence ?? null };
  if (sidebarEvidence) return evaluateVillageStatisticsCapability(sidebarEvidence, { serverHost });
  return { state: 'not-confirmed', evidence: { kind: 'no-evidence-supplied' } };
}

function marginOf({ settlingMarginMs: ms }: BuildCapacityInput): number {
  return typeof ms === 'number' && Number.isFinite(ms) && ms >= 0 ? Math.floor(ms) : DEFAULT_SETTLING_MARGIN_MS;
}
