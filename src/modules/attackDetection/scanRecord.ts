/*
 * Holds the outcome of the last scan in two closure variables that `record` alone writes and the
 * two getters read. An incomplete or failed scan empties the stored result, so older counts and
 * attacks are not shown as current. New attacks are announced from the result itself, whether or
 * not the scan was complete.
 */
import type { ActivityInput } from '../../core/activityEntry.ts';
import type { NewAttackEvent } from '../../core/newAttackEvents.ts';
import { createAttackDetectionJournal } from './attackJournal.ts';
import { type AttackGroupsRaw, compareArrivals } from './attacks/attackGroups.ts';
import type { AttackScanResult } from './scan/scanTypes.ts';

/** What the last scan found, for all who ask; and the news of new attacks, for all who listen. */
export type ScanRecord = {
  /** Null for a scan that threw. Answers the time of the record. */
  record(result: AttackScanResult | null): number;
  getAttackDetectionStatus(): AttackDetectionStatus;
  getAttackGroupsRaw(): AttackGroupsRaw;
};

/** All null before the first scan; the counts also after one that was incomplete. */
export type AttackDetectionStatus = {
  lastScanAt: number | null;
  lastScanSuccess: boolean | null;
  lastScanComplete: boolean | null;
  attackedVillageCount: number | null;
  activeAttackCount: number | null;
  newAttackCount: number | null;
};

export type ScanRecordDeps = {
  recordActivity(entry: ActivityInput): unknown;
  emitNewAttackEvent(event: NewAttackEvent): void;
};

export function createScanRecord({ recordActivity, emitNewAttackEvent }: ScanRecordDeps): ScanRecord {
  const journal = createAttackDetectionJournal(recordActivity);
  let lastScanAt: number | null = null;
  let completeScan: AttackScanResult | null = null;

  return {
    record(result) {
      lastScanAt = Date.now();
      // Replaced at each scan, also with null. The time above is kept separately, which lets the
      // status tell "no scan yet" from "last scan not complete".
      completeScan = result?.complete ? result : null;
      // Uses `result` and not `completeScan`: attacks found before a scan broke off are news all
      // the same. A count of 0 announces nothing.
      if (result?.newAttackCount) announce(result, lastScanAt);
      journal.noteScan(result);
      return lastScanAt;
    },
    // After a scan that threw, success and completeness are false and the three counts null;
    // before the first scan all six are null.
    getAttackDetectionStatus: () => ({
      lastScanAt,
      lastScanSuccess: lastScanAt === null ? null : completeScan?.success === true,
      lastScanComplete: lastScanAt === null ? null : completeScan !== null,
      attackedVillageCount: completeScan?.attackedVillageCount ?? null,
      activeAttackCount: completeScan?.activeSummaryCount ?? null,
      newAttackCount: completeScan?.newAttackCount ?? null,
    }),
    // The attack list is copied, so a caller may sort or cut it without changing the record; its
    // entries are shared.
    getAttackGroupsRaw: () => ({
      attacks: [...(completeScan?.attacks ?? [])],
      lastScanAt,
      complete: completeScan !== null,
      reportedVillages: completeScan?.reportedVillages ?? [],
    }),
  };

  // Names only the new attack that lands first, while the count covers all of them. `filter`
  // yields a fresh array, so sorting does not reorder the recorded result. If no listed attack is
  // marked new, the destructuring defaults leave village and arrival empty and the count is still
  // sent.
  function announce({ attacks, newAttackCount }: AttackScanResult, at: number): void {
    const [earliest] = attacks
      .filter(({ isNew }) => isNew)
      .sort((a, b) => compareArrivals(a.estimatedArrivalAt, b.estimatedArrivalAt));
    const {
      targetVillageDid: villageId,
      targetVillageName: villageName = null,
      exactArrivalTime = null,
    } = earliest ?? {};
    emitNewAttackEvent({ newAttackCount, at, villageName, arrival: exactArrivalTime });
    const params = { count: newAttackCount, arrival: exactArrivalTime ?? 'N.A.' };
    recordActivity({ module: 'attackDetection', kind: 'newAttack', villageId, villageName, params });
  }
}
