/*
 * Publishes training pages and marketplace pages. Both start from placeOf, which demands a server
 * key, a village id and a usable time. A training page tells of one building while the
 * trainingQueue datum holds all buildings of the village, so the stored datum is fetched first,
 * this building's entry is put into it, and the whole is recorded again.
 */
import { toIsoTime } from '../../../utils/isoTime.ts';
import type { BuildingTraining } from '../datums.ts';
import { villageIdOf } from '../observation.ts';
import { type HubAccess, serverKeyOfHost } from '../selectedWorld.ts';
import type { MarketplaceRead, TrainingPageRead } from './reads.ts';
import { asAmount, capacityOfMaxStorage, merchantsOf, recordAll, stockOfRows } from './values.ts';

export function publishTrainingPage(access: HubAccess, read: TrainingPageRead): void {
  const { hub } = access;
  const { observation, building, observedAtMs } = read;
  const place = placeOf(access, read);
  if (!observation.formPresent || !place || !building) return;
  const origin = { ...place, source: { module: 'military', page: 'training' } };
  recordAll(hub, origin, {
    stock: stockOfRows(observation.stock),
    capacity: capacityOfMaxStorage(observation.maxStorage),
  });

  const entry = trainingQueueEntry(read, place.observedAt);
  const stored = hub.get({ ...place, datum: 'trainingQueue' });
  const buildings = stored.ok ? stored.value : {};
  // A missing time parses to NaN, which is greater than nothing, so a building without an entry
  // does not block the read. An equal time is not later either, and the read then replaces the
  // entry.
  const isLater = (time = '') => Date.parse(time) > observedAtMs;
  if (!entry || isLater(buildings[building]?.observedAt)) return;
  // The datum is as new as its newest building, or the hub would refuse it.
  const observedAt = stored.ok && isLater(stored.observedAt) ? stored.observedAt : place.observedAt;
  // Builds a new object, because the hub's entries are frozen. The other buildings keep their
  // entries and times.
  recordAll(hub, { ...origin, observedAt }, { trainingQueue: { ...buildings, [building]: entry } });
}

export function publishMarketplace(access: HubAccess, read: MarketplaceRead): void {
  const { page, merchants, offers } = read;
  const place = placeOf(access, read);
  if (!place) return;
  // An empty list of offers is still truthy and records a count of 0, while null or undefined
  // passes through and is left out.
  recordAll(
    access.hub,
    { ...place, source: { module: 'market', page } },
    { merchants: merchantsOf(merchants), openOffers: offers && { count: offers.length } },
  );
}

function placeOf(access: HubAccess, read: TrainingPageRead | MarketplaceRead) {
  const serverKey = serverKeyOfHost(access, read.pageUrl);
  const villageId = villageIdOf(read.villageId);
  const observedAt = toIsoTime(read.observedAtMs);
  return serverKey && villageId && observedAt ? { serverKey, villageId, observedAt } : null;
}

function trainingQueueEntry(read: TrainingPageRead, observedAt: string): BuildingTraining | null {
  const { queue } = read.observation;
  // Turns remaining seconds into a moment, counted from the read: 60 seconds left on a read at 20
  // seconds end at 80.
  const after = (seconds: number | null) => (seconds === null ? null : toIsoTime(read.observedAtMs + seconds * 1000));
  const endsAt = after(queue?.endSeconds ?? null);
  if (!queue?.known || !queue.rows || !endsAt) return null;
  return {
    buildingId: read.buildingId ?? null,
    observedAt,
    endsAt,
    rows: queue.rows.map(({ unitClass, count, seconds }) => ({
      unitClass,
      count: asAmount(count),
      endsAt: after(seconds),
    })),
  };
}
