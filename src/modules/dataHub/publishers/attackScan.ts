/*
 * Publishes an attack scan in two independent passes: attack flags from the reported villages,
 * which need a complete scan, and stores from the village snapshots, which do not. Both go through
 * one local helper that drops an entry without a village id or a usable time.
 */
import { toIsoTime } from '../../../utils/isoTime.ts';
import { villageIdOf } from '../observation.ts';
import { type HubAccess, serverKeyOfHost } from '../selectedWorld.ts';
import type { AttackScanRead } from './reads.ts';
import { asAmount, fullCapacity, fullStock, type ReadValues, recordAll } from './values.ts';

export function publishAttackScan(access: HubAccess, scan: AttackScanRead): void {
  const serverKey = serverKeyOfHost(access, scan.pageUrl);
  if (!serverKey) return;

  const publish = (villageId: string | null, atMs: number | null, page: string, values: ReadValues) => {
    const observedAt = toIsoTime(atMs);
    const source = { module: 'attack-detection', page };
    if (villageId && observedAt) recordAll(access.hub, { serverKey, villageId, observedAt, source }, values);
  };

  for (const { incomingAttacksAmount: amount, ...village } of (scan.complete && scan.reportedVillages) || []) {
    const villageId = villageIdOf(village.villageId);
    // Just 0 and null give a flag: 0 records attackPresent false, null records true, and an amount
    // of 3 records nothing.
    if (!villageId || (amount !== 0 && amount !== null)) continue;
    const attackFlags = { attackPresent: amount === null, count: asAmount(scan.accountAttackCounts?.[villageId]) };
    publish(villageId, scan.scannedAtMs, 'attackScan', { attackFlags });
  }
  for (const { villageId, capturedAt, resources } of scan.villageSnapshots ?? []) {
    // The snapshot says lumber where fullStock wants wood; without the renaming no stock would be
    // whole.
    publish(villageIdOf(villageId), capturedAt, 'villageSnapshot', {
      stock: fullStock({ ...resources, wood: resources?.lumber }),
      capacity: fullCapacity(resources?.warehouseCapacity, resources?.granaryCapacity),
    });
  }
}
