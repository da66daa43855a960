/*
 * Records account and village figures from live status reads, and farm list targets. Both
 * publishers first resolve the page's host to a server key and stop when there is none. They then
 * hand the origin and the values to recordAll, which leaves out what is null.
 */
import type { FarmListTargetsEvent } from '../../farm/startAll/farmListTargetIndex.ts';
import type { LiveStatusObservation } from '../../liveStatus/observation.ts';
import { type HubAccess, serverKeyOfHost } from '../selectedWorld.ts';
import { fullCapacity, fullStock, recordAll } from './values.ts';

export type LiveStatusRead = Pick<LiveStatusObservation, 'pageHost' | 'observedAt' | 'account' | 'village'>;
export type FarmListTargetsRead = Pick<FarmListTargetsEvent, 'host' | 'lists' | 'readAt'>;

export function publishLiveStatusObservation(access: HubAccess, read: LiveStatusRead): void {
  const { observedAt, account, village } = read;
  const serverKey = serverKeyOfHost(access, read.pageHost);
  if (!serverKey) return;
  // Both calls below share this source, so the account datums also carry the village's module name
  // when the village has one.
  const source = { module: village?.source || 'live-status', page: 'liveStatus' };
  const { gold, silver, tribe, plusActive: plus } = account;
  recordAll(access.hub, { serverKey, observedAt, source }, { gold, silver, tribe, plus });
  if (!village) return;
  const { warehouse, granary } = village.capacity;
  // The stores are dated by the village's own observedAt, not by the account's.
  recordAll(
    access.hub,
    { serverKey, villageId: village.villageId, observedAt: village.observedAt, source },
    { stock: fullStock(village.resources), capacity: fullCapacity(warehouse, granary) },
  );
}

export function publishFarmListTargets(access: HubAccess, { host, lists, readAt }: FarmListTargetsRead): void {
  const serverKey = serverKeyOfHost(access, host);
  if (!serverKey) return;
  const source = { module: 'farm', page: 'farmList' };
  recordAll(access.hub, { serverKey, observedAt: readAt, source }, { farmListTargets: { lists } });
}
