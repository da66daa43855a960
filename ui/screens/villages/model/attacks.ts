import type { AttackGroupsSnapshot } from '../../../../src/modules/attackDetection/attacks/attackGroups.ts';
import type { ObservationDescriptor } from './overviewRows.ts';

export type VillageAttackSummary = {
  /** Counted by the attack scan alone; null while that proves nothing. */
  incoming: number | null;
  /** The movements that the game's overview shows, in its own words. */
  overviewText: string | null;
  /** The overview says that there are none. */
  noMovements: boolean;
};

const ATTACK_SCAN_FRESH_MS = 20 * 60_000;

export function describeAttacks(
  villageId: string,
  attackGroups: AttackGroupsSnapshot | null,
  overview: ObservationDescriptor | undefined,
  nowMs: number,
): VillageAttackSummary {
  const group = attackGroups?.villages.find((village) => village.villageId === villageId);
  return {
    incoming: group
      ? Math.max(group.reportedIncomingCount ?? 0, group.attackCount)
      : isFreshScan(attackGroups, nowMs)
        ? 0
        : null,
    overviewText: overview?.items.join(', ') || null,
    noMovements: overview?.state === 'none',
  };
}

function isFreshScan(attackGroups: AttackGroupsSnapshot | null, nowMs: number): boolean {
  const { complete = false, lastScanAt = null } = attackGroups?.scanMeta ?? {};
  return complete && lastScanAt !== null && nowMs - lastScanAt <= ATTACK_SCAN_FRESH_MS;
}
