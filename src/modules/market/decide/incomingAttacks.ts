/*
 * Reduces a scan of attacks to the earliest arrival per village, and tells whether the scan can be
 * relied on at all. Doubts are settled first: a doubted scan gives an empty map, so a missing
 * village means "no attack" only while `available` is true. The times found this way are what a
 * delivery's arrival is later compared with.
 */
import { type AttackGroupsRaw, buildAttackGroups } from '../../attackDetection/attacks/attackGroups.ts';

export type IncomingAttackProjection = {
  available: boolean;
  unavailableReason: AttackDataUnavailableReason | null;
  /** Only the villages that an attack is heading for. */
  earliestByVillageId: ReadonlyMap<string, number>;
};

type AttackDataUnavailableReason = 'attack-detection-off' | 'scan-incomplete' | 'scan-time-unknown' | 'scan-stale';

export type AttackDataPolicy = { attackDetectionEnabled: boolean; maxScanIntervalSeconds: number };

const ATTACK_DATA_GRACE_MS = 300_000;
const ATTACK_SCAN_FUTURE_TOLERANCE_MS = 60_000;
const ATTACK_SAFETY_MARGIN_MS = 3_600_000;

export function projectIncomingAttacks(
  scan: AttackGroupsRaw | null,
  nowMs: number,
  policy: AttackDataPolicy,
): IncomingAttackProjection {
  const earliestByVillageId = new Map<string, number>();
  const unavailableReason = findDoubt(scan, nowMs, policy);
  if (!scan || unavailableReason) return { available: false, unavailableReason, earliestByVillageId };

  for (const group of buildAttackGroups(scan.attacks, { reportedVillages: scan.reportedVillages }).villages) {
    const arrivals = group.attacks.map(({ arrivalAt }) => arrivalAt);
    const upcoming = arrivals.flatMap((at) => (at !== null && at >= nowMs ? at : []));
    // Attacks whose time is not known count as arriving now, the most careful reading, but only
    // where the group has no known time still ahead. Times already past are dropped and do not
    // make a group undated.
    const isUndated = group.detailPending || (group.reportedIncomingCount ?? 0) > 0 || arrivals.includes(null);
    if (upcoming.length > 0) earliestByVillageId.set(group.villageId, Math.min(...upcoming));
    else if (isUndated) earliestByVillageId.set(group.villageId, nowMs);
  }
  return { available: true, unavailableReason: null, earliestByVillageId };
}

/** Goods that arrive less than an hour before an attack, or after it, are not sent. */
export function attackBlocks(attackEarliestMs: number | null, deliveryArrivalMs: number): boolean {
  // With an attack at 10:00, goods landing at 09:00 may go, since 10:00 is not below 10:00; goods
  // landing at 09:01 are blocked.
  return attackEarliestMs !== null && attackEarliestMs < deliveryArrivalMs + ATTACK_SAFETY_MARGIN_MS;
}

function findDoubt(
  scan: AttackGroupsRaw | null,
  nowMs: number,
  { attackDetectionEnabled, maxScanIntervalSeconds }: AttackDataPolicy,
): AttackDataUnavailableReason | null {
  if (!attackDetectionEnabled) return 'attack-detection-off';
  if (!scan?.complete) return 'scan-incomplete';
  // A scan time slightly ahead of `nowMs` is tolerated, up to and including 60 seconds.
  if (scan.lastScanAt === null || scan.lastScanAt - nowMs > ATTACK_SCAN_FUTURE_TOLERANCE_MS) return 'scan-time-unknown';
  return nowMs - scan.lastScanAt > maxScanIntervalSeconds * 1_000 + ATTACK_DATA_GRACE_MS ? 'scan-stale' : null;
}
