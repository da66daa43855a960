/*
 * Builds the two attack parts of the status from what the detection runtime remembers, without
 * starting a scan. The groups leave out attacks that have landed by the snapshot's time and join
 * the rest with the dodge jobs. The detection part reads those finished groups and the page cover
 * from the snapshot, so both have to be in it first.
 */
import type { AttackDetectionRuntime } from '../../modules/attackDetection/attackDetectionRuntime.ts';
import { buildAttackGroupsSnapshot, type GroupedDodgeJob } from '../../modules/attackDetection/attacks/attackGroups.ts';
import { hasLanded } from '../../modules/attackDetection/attacks/registryEntry.ts';
import type { AttackDetectionStatus } from '../../modules/attackDetection/scanRecord.ts';
import type { RetryCause } from '../../modules/attackDetection/scanRetries.ts';
import type { MonitoringMode } from '../../modules/attackDetection/scanSchedule.ts';
import type { StatusSections } from './createStatusSnapshot.ts';

export type AttackDetectionSection = AttackDetectionStatus & {
  enabled: boolean;
  /** Null, like the three below, before the first scan. */
  nextCheckAt: number | null;
  monitoringMode: MonitoringMode | null;
  nextCheckDeferredForDodge: boolean | null;
  nextCheckRetryCause: RetryCause | null;
  earliestActiveAttackAt: number | null;
  /** A covered page hides attacks. */
  blind: boolean;
};

export type AttackStatusDeps = {
  runtime: Pick<
    AttackDetectionRuntime,
    'getAttackDetectionStatus' | 'getAttackDetectionCadenceStatus' | 'getAttackGroupsRaw'
  >;
  isAttackDetectionEnabled(): boolean;
  getJobsByAttackKeyForDisplay(): ReadonlyMap<string, GroupedDodgeJob>;
};

export function createAttackStatus({
  runtime,
  isAttackDetectionEnabled,
  getJobsByAttackKeyForDisplay,
}: AttackStatusDeps): Pick<StatusSections, 'attackDetection' | 'attackGroups'> {
  return {
    // The earliest attack is taken from the first village, which relies on the groups listing the
    // village with the soonest arrival first. Without any village it is null.
    attackDetection({ attackGroups, pageCover }) {
      const { nextCheckAt, monitoringMode, deferredForDodge, retryCause } = runtime.getAttackDetectionCadenceStatus();
      return {
        enabled: isAttackDetectionEnabled(),
        ...runtime.getAttackDetectionStatus(),
        nextCheckAt,
        monitoringMode,
        nextCheckDeferredForDodge: deferredForDodge,
        nextCheckRetryCause: retryCause,
        earliestActiveAttackAt: attackGroups.villages[0]?.earliestArrivalAt ?? null,
        blind: pageCover.active,
      };
    },
    attackGroups({ generatedAt }) {
      // Everything but the attacks is passed on unchanged, so the groups keep the data of the scan
      // they come from.
      const { attacks, ...scan } = runtime.getAttackGroupsRaw();
      // Compared with the snapshot's own time, not the clock, so all its parts agree: an attack
      // due at 12:10 is missing from a snapshot generated at 12:10.
      const incoming = attacks.filter((attack) => !hasLanded(attack, generatedAt));
      return buildAttackGroupsSnapshot(incoming, { ...scan, dodgeJobsByAttackKey: getJobsByAttackKeyForDisplay() });
    },
  };
}
