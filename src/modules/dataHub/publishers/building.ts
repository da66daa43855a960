/*
 * Publishes what was read of a village's buildings: a passive page read, a build record and a
 * production read. Each publisher checks the world first and then lets recordAll drop the values
 * that are null. A passive read goes out under one time and source, while a build record is split
 * into parts, because each part has its own.
 */
import { toIsoTime } from '../../../utils/isoTime.ts';
import { villageIdOf } from '../observation.ts';
import { type HubAccess, selectedServerKey, serverKeyOfHost } from '../selectedWorld.ts';
import type { BuildPartName, BuildProductionRead, BuildSnapshotRead, PassiveVillageRead } from './reads.ts';
import { buildQueueOf, fullCapacity, fullStock, productionValues, type ReadValues, recordAll } from './values.ts';

/** The source tags of the build module's own reads. */
const BUILD_OWN_SOURCES: readonly string[] = ['build', 'build-refresh'];

const PAGE_BY_VIEW = { resource: 'dorf1', building: 'dorf2' } as const;

export function publishPassiveVillage(access: HubAccess, read: PassiveVillageRead): void {
  const { serverKey, villageId, fresh } = read;
  // This read brings its own server key, so it is compared with the selected world instead of
  // being resolved from a host.
  if (!serverKey || serverKey !== selectedServerKey(access)) return;
  const module = read.source || 'passive-observer';
  const source = { module, page: PAGE_BY_VIEW[read.view], documentTimeOrigin: read.timeOrigin };
  recordAll(
    access.hub,
    { serverKey, villageId, observedAt: fresh.documentAt, source },
    {
      stock: fullStock(fresh.stock),
      capacity: fullCapacity(fresh.warehouseCapacity, fresh.granaryCapacity),
      buildQueue: buildQueueOf(fresh),
      fields: fresh.resourceFields,
      slots: fresh.mainBuildingSlots,
      troopsAtHome: fresh.troopsAtHome,
      ...productionValues(read.production),
    },
  );
}

export function publishBuildSnapshot(access: HubAccess, { record, ...read }: BuildSnapshotRead): void {
  const serverKey = selectedServerKey(access);
  const villageId = villageIdOf(read.villageId);
  if (!villageId || !serverKey || record.serverKey !== serverKey) return;

  // A part that another module read was published when it was read.
  const publishPart = (part: BuildPartName, page: string, values: ReadValues) => {
    const module = record.partsSource?.[part];
    const observedAt = toIsoTime(record.partsObservedAt?.[part]);
    // Each part is judged alone: with resourceFields from 'farm' and mainBuildingSlots from
    // 'build-refresh', the slots are recorded and the fields are not.
    if (!module || !BUILD_OWN_SOURCES.includes(module) || !observedAt) return;
    recordAll(access.hub, { serverKey, villageId, observedAt, source: { module, page } }, values);
  };
  publishPart('resourceFields', PAGE_BY_VIEW.resource, { fields: record.resourceFields });
  publishPart('mainBuildingSlots', PAGE_BY_VIEW.building, { slots: record.mainBuildingSlots });
  // Capacity has no part name of its own, so it takes the time and source of the queue. An
  // incomplete queue becomes null, and capacity is then recorded without it.
  publishPart('travianBuildQueue', 'villageView', {
    buildQueue: buildQueueOf(record),
    capacity: fullCapacity(record.warehouseCapacity, record.granaryCapacity),
  });
}

export function publishBuildProduction(access: HubAccess, read: BuildProductionRead): void {
  const serverKey = serverKeyOfHost(access, read.pageUrl);
  const villageId = villageIdOf(read.villageId);
  // Page and visit must both resolve to a server key, so a fitting pageUrl does not make up for a
  // foreign serverHost.
  if (!serverKey || !serverKeyOfHost(access, read.serverHost) || !villageId) return;
  const source = { module: 'build', page: PAGE_BY_VIEW.resource };
  recordAll(
    access.hub,
    { serverKey, villageId, observedAt: read.observedAt, source },
    productionValues(read.production),
  );
}
