/*
 * Brings a snapshot of one village's game queue into a single form and, where a reconciled state
 * is given, ties its entries to building slots. The bindings are first gathered into a map by
 * event id, which each queue entry is then looked up in. A queue that is missing, incomplete or
 * ambiguous yields no entries and a reason, so that readers can tell an unknown queue from an
 * empty one. Slots known only as a set are bound too, but under a source of their own that a
 * separate check recognises.
 */
import { catalogNameLookup } from '../../../game/catalog/catalogLookup.ts';
import type { GameBuildQueueEntry, GameBuildQueueSnapshot } from './gameBuildQueue.ts';
import type { ReconciledBuildState, ReconciledSlot } from './reconciledBuildState.ts';
import { MARKER_SET_MATCHED_BY } from './slotChain.ts';

/** The game's queue of one village in the one form that the rest of the system reads. */
export type ActualBuildQueue = Readonly<{
  kind: typeof ACTUAL_TRAVIAN_BUILD_QUEUE_KIND;
  villageId: string | null;
  complete: boolean;
  /**
   * The count from the snapshot, or the number of entries when it gives none; null when
   * incomplete, never 0.
   */
  activeCount: number | null;
  /** Empty when incomplete. */
  entries: readonly ActualBuildQueueEntry[];
  observedAt: string | null;
  reason: ActualBuildQueueReason | null;
  /**
   * Passed on, without repeats, only from an incomplete snapshot; a complete queue has an empty
   * list here.
   */
  warnings: readonly string[];
}>;

/** Slot, source, key and level are those of the slot that the entry is bound to; null when it is not `matched`. */
export type ActualBuildQueueEntry = Readonly<{
  villageId: string;
  slotId: number | null;
  slotSource: string | null;
  buildingKey: string | null;
  currentLevel: number | null;
  buildingName: string | null;
  /** Found by the name, bound or not. */
  observedBuildingKey: string | null;
  targetLevel: number | null;
  queuePosition: number | null;
  remainingSeconds: number | null;
  timerCounting: boolean;
  completionTime: string | null;
  /**
   * The entry's own id if it has one, otherwise the event id as text; null when both are missing.
   */
  queueEntryId: string | null;
  sourceIdentity: { eventId: number | null };
  matched: boolean;
}>;

type ActualBuildQueueReason = (typeof REASON)[keyof typeof REASON];

export type ActualBuildQueueInput = {
  villageId: string | null;
  travianBuildQueue?: GameBuildQueueSnapshot | null;
  /** Without it no entry is bound to a slot: the raw queue. */
  reconciledState?: Bindings | null;
  observedAt?: string | null;
};

type Bindings = Pick<ReconciledBuildState, 'slots' | 'markerSetBindings'>;
type Binding = { slot: ReconciledSlot; matchedBy: string };

const ACTUAL_TRAVIAN_BUILD_QUEUE_KIND = 'actual-travian-build-queue';

export const ACTUAL_TRAVIAN_BUILD_QUEUE_REASON = {
  VILLAGE_ID_INVALID: 'village-id-invalid',
  SOURCE_MISSING: 'actual-queue-source-missing',
  SOURCE_INCOMPLETE: 'actual-queue-source-incomplete',
  DUPLICATE_EVENT_ID: 'actual-queue-duplicate-event-id',
} as const;

const REASON = ACTUAL_TRAVIAN_BUILD_QUEUE_REASON;

export function createActualTravianBuildQueue({
  villageId,
  travianBuildQueue: queue,
  reconciledState,
  observedAt,
}: ActualBuildQueueInput): ActualBuildQueue {
  // Also the base of the complete result below, which overrides only three of these fields.
  const incomplete = (reason: ActualBuildQueueReason | null, warnings: readonly string[] = []): ActualBuildQueue => ({
    kind: ACTUAL_TRAVIAN_BUILD_QUEUE_KIND,
    villageId,
    complete: false,
    activeCount: null,
    entries: [],
    observedAt: observedAt || null,
    reason,
    warnings: [...new Set(warnings)],
  });
  if (!villageId) return incomplete(REASON.VILLAGE_ID_INVALID);
  if (!queue) return incomplete(REASON.SOURCE_MISSING);
  if (!queue.complete) return incomplete(REASON.SOURCE_INCOMPLETE, queue.warnings);
  // Null ids are dropped before counting, so several entries without an id are no duplicates. Ids
  // 5, null, 5 give a list of two and a set of one, and the queue is refused: bindings go by event
  // id, and two entries would share one.
  const eventIds = queue.entries.flatMap(({ eventId }) => eventId ?? []);
  if (new Set(eventIds).size < eventIds.length) return incomplete(REASON.DUPLICATE_EVENT_ID);

  // Stays null or undefined without a state, and every entry then comes out with `matched` false.
  const bindings = reconciledState && bindingsByEventId(reconciledState);
  return {
    ...incomplete(null),
    complete: true,
    activeCount: queue.activeCount ?? queue.entries.length,
    entries: queue.entries.map((entry) => actualEntry(villageId, entry, bindings?.get(entry.eventId))),
  };
}

/** False for one of several equal entries whose slots are known only as a set: its timer may be another slot's. */
export function isActualEntrySlotPairingProven({ slotSource }: Pick<ActualBuildQueueEntry, 'slotSource'>): boolean {
  // True for an unbound entry as well, since its source is null; `matched` has to be asked
  // separately.
  return slotSource !== MARKER_SET_MATCHED_BY;
}

function bindingsByEventId({ slots, markerSetBindings }: Bindings): Map<number | null, Binding> {
  const bindings = new Map<number | null, Binding>();
  for (const slot of slots) {
    for (const { eventId, matchedBy } of slot.matchedQueueEntries) {
      // Entries without an event id get no key here, so looking up null finds nothing and they
      // stay unbound.
      if (eventId !== null) bindings.set(eventId, { slot, matchedBy });
    }
  }
  // Runs after the direct matches, so an event id found in both ends up marked as known only
  // through its set.
  for (const { slotIds, eventIds } of markerSetBindings) {
    // Pairs by place in the two lists: slots 1 and 3 with events 501 and 502 give 501 to slot 1
    // and 502 to slot 3. That order proves nothing about which timer belongs where, hence the
    // special source. An event with no slot at its place is left out.
    for (const [place, eventId] of eventIds.entries()) {
      const slot = slots.find(({ slotId }) => slotId === slotIds[place]);
      if (slot && eventId !== null) bindings.set(eventId, { slot, matchedBy: MARKER_SET_MATCHED_BY });
    }
  }
  return bindings;
}

function actualEntry(villageId: string, entry: GameBuildQueueEntry, binding?: Binding): ActualBuildQueueEntry {
  const { eventId, buildingName } = entry;
  // The level and key of the slot come from the binding, while the observed key comes from the
  // name alone. An unbound entry can therefore still say what is being built, though not where.
  return {
    villageId,
    slotId: binding?.slot.slotId ?? null,
    slotSource: binding?.matchedBy ?? null,
    buildingKey: binding?.slot.buildingKey ?? null,
    currentLevel: binding?.slot.observedLevel ?? null,
    buildingName,
    observedBuildingKey: catalogNameLookup()(buildingName),
    targetLevel: entry.targetLevel,
    queuePosition: entry.position,
    remainingSeconds: entry.remainingSeconds,
    timerCounting: entry.timerCounting,
    completionTime: entry.displayTime,
    queueEntryId: entry.queueEntryId || (eventId === null ? null : String(eventId)),
    sourceIdentity: { eventId },
    matched: binding !== undefined,
  };
}
