/*
 * Reads stored troop readings and combines those of one village into a single entry. Each building
 * and the rally point keep their own reading and time, and nothing is merged until an entry is
 * derived. Then the queues are joined and sorted, and the troops come either from the training
 * pages together or from the rally point alone. The fingerprint is built from the same derived
 * entry, so it changes only with what an entry would show.
 */
import { toIsoTime } from '../../utils/isoTime.ts';
import { knownMembers } from '../../utils/knownMembers.ts';
import { asRecord, isRecord, oneOf, type Reader, recordOf } from '../../utils/readers.ts';
import { asPositiveCount, asUnitKey, latest, readMembers, readUnitCounts, type UnitCounts } from './values.ts';

/** What was last read of a village's troops, page by page. Times are ISO texts. */
export type VillageTroopRecord = { buildings?: Record<string, BuildingRecord>; rallyPoint?: UnitReading };

/** Units and queue are read apart, each with its time. */
type BuildingRecord = Partial<UnitReading> & { queue?: QueueRow[]; queueObservedAt?: string };

type UnitReading = { observedAt: string; units: UnitCounts };
export type QueueRow = { unit: string; count: number; endsAt: string };

/** The readings of a village, put together. */
export type VillageTroopEntry = {
  troops?: UnitReading & { source: (typeof TROOP_SOURCE)[keyof typeof TROOP_SOURCE] };
  /** The soonest end first. */
  trainingQueue?: (QueueRow & { building: (typeof TRAINING_BUILDINGS)[number] })[];
  trainingQueueObservedAt?: string;
};

const TROOP_SOURCE = { TRAINING_PAGE: 'training-page', RALLY_POINT: 'rally-point' } as const;
const TRAINING_BUILDINGS = ['barracks', 'stable', 'workshop'] as const;
const MAX_QUEUE_ROWS = 20;

const HERO = 't11';

export const asTrainingBuilding = oneOf(TRAINING_BUILDINGS);
const asUnitReading = recordOf<UnitReading>({
  observedAt: toIsoTime,
  // readUnitCounts turns anything that is not a record into an empty one, so without this check a
  // reading with no units at all would pass.
  units: (raw) => (isRecord(raw) ? readUnitCounts(raw) : null),
});
const asQueueRow = recordOf<QueueRow>({
  // A hero makes the whole row fail, and asQueue then leaves it out.
  unit: (raw) => (raw === HERO ? null : asUnitKey(raw)),
  count: asPositiveCount,
  endsAt: toIsoTime,
});

/** An empty list says that nothing is in training; null, that the queue was not read. */
export const asQueue: Reader<QueueRow[]> = (raw) =>
  Array.isArray(raw) ? raw.flatMap((row) => asQueueRow(row) ?? []) : null;

export const asVillageTroopRecord: Reader<VillageTroopRecord> = (raw) => {
  if (!isRecord(raw)) return null;
  // Buildings other than the three tracked are dropped here.
  const buildings = isRecord(raw.buildings) ? readMembers(raw.buildings, asTrainingBuilding, readBuilding) : null;
  return knownMembers({ buildings, rallyPoint: asUnitReading(raw.rallyPoint) });
};

export function deriveVillageEntry({ buildings = {}, rallyPoint }: VillageTroopRecord): VillageTroopEntry {
  const readings = TRAINING_BUILDINGS.map((building) => ({ building, ...buildings[building] }));
  // The time of a queue counts only if the queue itself is there.
  const trainingQueueObservedAt = latest(readings.map(({ queue, queueObservedAt }) => queue && queueObservedAt));
  // Cut after sorting, so with more than 20 rows those that end last are lost.
  const trainingQueue = readings
    .flatMap(({ building, queue = [] }) => queue.map((row) => ({ building, ...row })))
    .sort((one, other) => Date.parse(one.endsAt) - Date.parse(other.endsAt))
    .slice(0, MAX_QUEUE_ROWS);
  // A queue that was read and is empty shows as an empty list with its time. If none was ever
  // read, both members are absent.
  return {
    ...knownMembers({ troops: newestTroops(readings, rallyPoint) }),
    ...(trainingQueueObservedAt && { trainingQueue, trainingQueueObservedAt }),
  };
}

/** Leaves the times out: the same troops read again are no news. */
export function fingerprintOf(record: VillageTroopRecord): string {
  // The source is part of the fingerprint, so a switch from training pages to the rally point is
  // news even with equal counts. The order of the queue rows matters too.
  const { troops, trainingQueue } = deriveVillageEntry(record);
  const queue = trainingQueue?.map(({ building, unit, count }) => [building, unit, count]);
  return JSON.stringify({ source: troops?.source, units: troops?.units, queue });
}

function newestTroops(buildings: readonly BuildingRecord[], rallyPoint?: UnitReading): VillageTroopEntry['troops'] {
  // Sorted so that the newest page comes last: when two pages show the same unit, the later count
  // overwrites the earlier one in the merge below.
  const oldestFirst = buildings
    .flatMap(({ observedAt, units }) => (observedAt && units ? { observedAt, units } : []))
    .sort((one, other) => Date.parse(one.observedAt) - Date.parse(other.observedAt));
  const observedAt = oldestFirst.at(-1)?.observedAt;
  // The rally point must be strictly newer than the newest page. On equal times the pages are
  // kept.
  if (rallyPoint && (!observedAt || rallyPoint.observedAt > observedAt)) {
    return { observedAt: rallyPoint.observedAt, source: TROOP_SOURCE.RALLY_POINT, units: { ...rallyPoint.units } };
  }
  // Pages add up: t1 from the barracks at 4 s and t4 from the stable at 1 s give both units, under
  // the newer time of 4 s.
  const units = Object.fromEntries(oldestFirst.flatMap((reading) => Object.entries(reading.units)));
  return observedAt ? { observedAt, source: TROOP_SOURCE.TRAINING_PAGE, units } : undefined;
}

/**
 * Units and queue are read apart, so one that does not read leaves the other standing.
 */
function readBuilding(raw: unknown): BuildingRecord {
  const { queue, queueObservedAt } = asRecord(raw) ?? {};
  return {
    ...asUnitReading(raw),
    ...knownMembers({ queue: asQueue(queue), queueObservedAt: toIsoTime(queueObservedAt) }),
  };
}
