/*
 * Merges two readings of a village's game queue, the capacity observation and the plain read, into
 * one list of rows and a state for it. The observation is preferred when it lists entries or can
 * prove the queue empty; otherwise the rows come from the read. Entries of both kinds are brought
 * to one row shape, stamped with the time of the reading they came from.
 */
import type { ShownActualQueue } from '../../../src/control/build/buildStatusTypes.ts';
import type { ActualBuildQueueEntry } from '../../../src/modules/economy/village/actualBuildQueue.ts';
import type {
  BuildCapacityObservation,
  CapacityQueueEntry,
} from '../../../src/modules/economy/village/buildCapacity.ts';
import { parseTime } from './formats.ts';

export type BuildOpsQueue = {
  queueState: BuildOpsQueueStateDescriptor;
  queueRows: readonly BuildOpsQueueRowDescriptor[];
};

export type BuildOpsQueueStateDescriptor = {
  state: 'entries' | 'confirmed-empty' | 'incomplete' | 'not-observed';
  /**
   * Zero states that the queue is empty; null means that the readings don't settle it.
   */
  count: number | null;
};

export type BuildOpsQueueRowDescriptor = {
  queuePosition: number | null;
  queueEntryId: string | null;
  buildingName: string | null;
  targetLevel: number | null;
  remainingSeconds: number | null;
  observedAt: string | null;
  matched: boolean;
  /** Only a proven one. */
  slotId: number | null;
  /** This and the next only a capacity observation knows. */
  finishesAt: string | null;
  blocksNextAttempt: boolean | null;
};

/** The game's queue of a village. Without a whole reading it is never called empty. */
export function describeGameQueue(
  observation: BuildCapacityObservation | null,
  read: ShownActualQueue | null,
): BuildOpsQueue {
  // Entries in the observation win whatever the read's age; just an empty observation has to be
  // measured against the read.
  const isObserved = observation && (observation.actualQueue.entries.length > 0 || provesEmptyQueue(observation, read));
  const queueRows = isObserved
    ? observation.actualQueue.entries.map((entry) => toRow(entry, observation.observedAt))
    : (read?.entries.map((entry) => toRow(entry, read.observedAt)) ?? []);
  if (queueRows.length > 0) return { queueRows, queueState: { state: 'entries', count: queueRows.length } };
  if (observation?.actualQueue.state === 'observed' || read?.complete) {
    return { queueRows, queueState: { state: 'confirmed-empty', count: 0 } };
  }
  // No rows and no proof of emptiness: a partial read gives 'incomplete', no read at all
  // 'not-observed'.
  return { queueRows, queueState: { state: read ? 'incomplete' : 'not-observed', count: null } };
}

function provesEmptyQueue(
  { actualQueue, observedAt }: BuildCapacityObservation,
  read: ShownActualQueue | null,
): boolean {
  const observedAtMs = parseTime(observedAt);
  if (actualQueue.state !== 'observed' || (actualQueue.count ?? 0) > 0 || observedAtMs === null) return false;
  // An observation of 12:00 proves nothing against a read of 12:05, which may have seen a
  // construction start in between. Equal times are proof enough, and a read that is absent or has
  // no readable time leaves the observation compared with itself, which passes.
  return (parseTime(read?.observedAt) ?? observedAtMs) <= observedAtMs;
}

function toRow(
  entry: CapacityQueueEntry | ActualBuildQueueEntry,
  observedAt: string | null,
): BuildOpsQueueRowDescriptor {
  const { queuePosition, queueEntryId, buildingName, targetLevel, remainingSeconds, matched } = entry;
  // The key's presence tells a capacity entry from a plain one. For a plain entry the two fields
  // below stay null, which means unknown and not "doesn't block".
  const judged = 'finishesAt' in entry ? entry : null;
  // Equal marks on several slots don't tell which entry is whose.
  const isSlotProven = matched && entry.slotSource !== 'under-construction-marker-set';
  return {
    queuePosition,
    queueEntryId,
    buildingName,
    targetLevel,
    remainingSeconds,
    matched,
    observedAt,
    slotId: isSlotProven ? entry.slotId : null,
    finishesAt: judged?.finishesAt ?? null,
    blocksNextAttempt: judged?.blocksNextAttempt ?? null,
  };
}
