import type { ObservationDescriptor } from './overviewRows.ts';
import type { VillagesSources } from './sources.ts';

export type VillageAttackSummary = {
  /** Counted by the attack scan alone; null while that proves nothing. */
  incoming: number | null;
  /** The movements that the game's overview shows, in its own words. */
  overviewText: string | null;
  /** The overview says that there are none. */
  noMovements: boolean;
};

/** For so long, a look that found no attack proves that there is none. */
const FRESH_MS = 20 * 60_000;

export function describeAttacks(
  villageId: string,
  { attackGroups, overview }: Pick<VillagesSources, 'attackGroups' | 'overview'>,
  seen: ObservationDescriptor | undefined,
  nowMs: number,
): VillageAttackSummary {
  const group = attackGroups?.villages.find((village) => village.villageId === villageId);
  const { complete = false, lastScanAt = null } = attackGroups?.scanMeta ?? {};
  const isFresh = (at: number | null) => at !== null && nowMs - at <= FRESH_MS;
  return {
    incoming: group
      ? Math.max(group.reportedIncomingCount ?? 0, group.attackCount)
      : complete && isFresh(lastScanAt)
        ? 0
        : null,
    overviewText: seen?.items.join(', ') || null,
    noMovements: seen?.state === 'none' && isFresh(Date.parse(overview?.observedAt ?? '')),
  };
}
