/*
 * Keeps the last readings of each village in one file for the selected world and derives the
 * combined entries whenever they are asked for. Both recordings check their reading first and then
 * go through update, which merges it, compares the derived troops before and after, and saves. The
 * revision is held in memory only and starts at 0 with each store, so it can be compared only
 * within the life of one store.
 */
import { toIsoTime } from '../../utils/isoTime.ts';
import { unlessEmpty } from '../../utils/knownMembers.ts';
import { isRecord } from '../../utils/readers.ts';
import { asVillageId, readMembers, readUnitCounts } from './values.ts';
import {
  asQueue,
  asTrainingBuilding,
  asVillageTroopRecord,
  deriveVillageEntry,
  fingerprintOf,
  type VillageTroopEntry,
  type VillageTroopRecord,
} from './villageTroops.ts';
import { createWorldStateFile, type TelemetryFolder } from './worldStateFile.ts';

/** The troops last seen in each village of the selected world. A recording answers whether it was taken. */
export type TroopObservationStore = {
  recordTrainingPage(reading: TroopReading & { building: string; queue?: readonly QueueRowReading[] | null }): boolean;
  recordRallyPoint(reading: TroopReading): boolean;
  getVillageEntries(): Record<string, VillageTroopEntry>;
  /** Rises whenever troops or a queue have changed in this process. */
  getRevision(): number;
};

type TroopReading = { villageId: string | number; observedAtMs: number; units: Readonly<Record<string, unknown>> };
type QueueRowReading = { unit: string | null; count: number | null; endsAt: string | null };

const TROOPS_FILE_NAME = 'troops.json';
const TROOPS_UNREADABLE_CODE = 'TELEMETRY_TROOPS_UNREADABLE';

export function createTroopObservationStore(folder: TelemetryFolder): TroopObservationStore {
  const file = createWorldStateFile<{ villages: Record<string, VillageTroopRecord> }>({
    ...folder,
    fileName: TROOPS_FILE_NAME,
    version: 1,
    createEmpty: () => ({ villages: {} }),
    // If villages is not a record, the file counts as unreadable. A single village that does not
    // read is merely left out.
    readState: ({ villages }) =>
      isRecord(villages) ? { villages: readMembers(villages, asVillageId, asVillageTroopRecord) } : null,
    unreadableCode: TROOPS_UNREADABLE_CODE,
  });
  let revision = 0;

  return {
    recordTrainingPage({ villageId, building, ...reading }) {
      const observedAt = toIsoTime(reading.observedAtMs);
      const units = unlessEmpty(readUnitCounts(reading.units));
      const queue = asQueue(reading.queue);
      // An empty queue is still a list and passes this test, so a page without units can report
      // that training has ended. Empty units have become null and say nothing.
      if (!asTrainingBuilding(building) || !observedAt || (!units && !queue)) return false;
      // Units and queue each bring their own time, and a part that was not read is left out, so
      // its earlier value and time survive the merge.
      const read = { ...(units && { observedAt, units }), ...(queue && { queue, queueObservedAt: observedAt }) };
      return update(villageId, ({ buildings }) => ({
        buildings: { ...buildings, [building]: { ...buildings?.[building], ...read } },
      }));
    },
    recordRallyPoint({ villageId, ...reading }) {
      const observedAt = toIsoTime(reading.observedAtMs);
      const units = unlessEmpty(readUnitCounts(reading.units));
      // Replaces the earlier rally point reading as a whole. The training pages stay stored beside
      // it, and the choice between them is made when the entry is derived.
      return observedAt && units ? update(villageId, () => ({ rallyPoint: { observedAt, units } })) : false;
    },
    getVillageEntries() {
      // Without an open file there are no entries, and the answer is an empty record.
      const entries = Object.entries(file.open()?.state.villages ?? {})
        .map(([villageId, record]) => [villageId, deriveVillageEntry(record)] as const)
        .filter(([, entry]) => unlessEmpty(entry));
      return Object.fromEntries(entries);
    },
    getRevision: () => revision,
  };

  // The change must return new objects and leave its argument as it is, because before is compared
  // with after. Its members replace the old ones whole, so a caller that alters one building has
  // to return them all.
  function update(rawVillageId: string | number, change: (record: VillageTroopRecord) => VillageTroopRecord): boolean {
    const villageId = asVillageId(rawVillageId);
    const entry = villageId && file.open();
    if (!villageId || !entry) return false;
    const before = entry.state.villages[villageId] ?? {};
    const after = { ...before, ...change(before) };
    entry.state.villages[villageId] = after;
    // A reading with the same troops does not raise the revision, yet it is saved below, so that
    // its newer time is kept.
    if (fingerprintOf(after) !== fingerprintOf(before)) revision += 1;
    file.save(entry);
    return true;
  }
}
