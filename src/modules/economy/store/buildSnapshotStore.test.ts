/*
 * Runs the snapshot store through its public methods, and checks which parts of a read win, whose
 * source they carry and what survives between reads. Passive reads go in through a helper that
 * fills a whole record, own reads go in directly, and the stored record is then compared. Times
 * are seconds on one shared clock, so a larger number means a newer document. The store is made
 * anew for each test that uses it, so no record passes from one test to another.
 */
import { expect, test, vi } from 'vitest';
import { emptyBuildingSnapshot, type VillageView } from '../village/buildingSnapshot.ts';
import { withUnreadPartsFromStored } from '../village/snapshotParts.ts';
import { at, CENTRE, FIELDS, gameQueueOf, viewReadOf } from '../village/snapshots.fixture.ts';
import { createBuildSnapshotStore } from './buildSnapshotStore.ts';
import { type PassiveFreshRecord, readFailedVisit } from './storedBuildingSnapshot.ts';

const STOCK = { wood: 1, clay: 2, iron: 3, crop: 4 };
/**
 * The same world as the default of the helper below, so own and passive reads meet in one record.
 */
const OWN = { source: 'build', serverKey: 'one' } as const;

function setUp() {
  const store = createBuildSnapshotStore();
  // What a test passes beyond source and serverKey lands in the record last, and so replaces the
  // default of that name. The view decides which of the two building lists is present.
  const see = (view: VillageView, seconds: number, { source = 'farm', serverKey = 'one', ...differs } = {}) => {
    const fresh: PassiveFreshRecord = {
      did: '7',
      villageName: 'Oakford',
      documentAt: at(seconds),
      stock: STOCK,
      movements: null,
      ...(view === 'resource' ? { resourceFields: FIELDS } : { mainBuildingSlots: CENTRE }),
      travianBuildQueue: gameQueueOf({}),
      activeBuildCount: 1,
      warehouseCapacity: 800,
      granaryCapacity: 800,
      constructionQueueLimit: {
        state: 'proven',
        limit: 2,
        evidence: { source: 'village-boxes', tribeId: 3, plusActive: true },
      },
      troopsAtHome: { state: 'absent', units: [], troopTotal: null },
      ...differs,
    };
    return store.recordPassiveVillageObservation('7', fresh, { view, source, serverKey });
  };
  return { store, see, stored: () => store.getLatestBuildingSnapshot('7') };
}

test('two passive reads make a whole village, each part with its own time and source', () => {
  const { see, stored } = setUp();
  // Movements are null in the record, so they are not among the parts taken.
  expect(see('resource', 10).parts).toEqual(['resourceFields', 'travianBuildQueue', 'stock', 'troopsAtHome']);
  expect(stored()).toMatchObject({ complete: false, warnings: ['snapshot-part-not-observed'] });
  // The record holds troops here too, but they are taken from the resource view only. That is why
  // troopsAtHome below keeps the time of the first read.
  expect(see('building', 20, { source: 'market' }).parts).toEqual(['mainBuildingSlots', 'travianBuildQueue', 'stock']);
  expect(stored()).toMatchObject({
    complete: true,
    warnings: [],
    resourceFields: FIELDS,
    mainBuildingSlots: CENTRE,
    buildQueueLimit: 2,
    snapshotAt: at(20),
    oldestPartObservedAt: at(10),
    troopsAtHome: { observedAt: at(10), assumed: true },
    partsSource: { resourceFields: 'farm', mainBuildingSlots: 'market', travianBuildQueue: 'market' },
  });
});

test('an older document never replaces a newer one, but brings what nobody has seen', () => {
  const { store, see, stored } = setUp();
  store.recordVillageBuildingSnapshot('7', viewReadOf('building', 20), OWN);
  // The queue stored at 20 beats the one of document 10. Fields, stock and troops have no stored
  // time yet, so the older document may still bring them.
  expect(see('resource', 10).parts).toEqual(['resourceFields', 'stock', 'troopsAtHome']);
  const before = stored();
  expect(before).toMatchObject({ travianBuildQueue: { entries: [] }, snapshotAt: at(20), complete: true });
  // The same document again has equal times, and equal is not newer.
  expect(see('resource', 10).reason).toBe('nothing-new');
  expect(see('resource', 30, { source: 'hero' }).reason).toBe('input-invalid');
  // Identity, not equality: a refused read must not even make a new record.
  expect(stored()).toBe(before);
  expect(store.getBuildSnapshotStoreState().lastSnapshotAt).toBe(at(20));
});

test('an unread queue leaves the stored one, and nothing survives from another world', () => {
  const { see, stored } = setUp();
  const unread = { source: 'farm', travianBuildQueue: null, warehouseCapacity: null };
  see('building', 10);
  // Capacities travel with the queue, so with no queue read the stored 800 stays, and snapshotAt
  // stays at the time of the stored queue.
  see('resource', 20, unread);
  expect(stored()).toMatchObject({ activeBuildCount: 1, warehouseCapacity: 800, snapshotAt: at(10) });
  // Second 5 is older than all that is stored, yet it is taken, since a record of another world is
  // no base to compare with.
  see('resource', 5, { ...unread, serverKey: 'two' });
  expect(stored()).toMatchObject({ serverKey: 'two', mainBuildingSlots: [], travianBuildQueue: null, complete: false });
});

test("an own read vouches only for what it read, keeps the others' stock, and is told on", () => {
  const { store, see, stored } = setUp();
  // Throws on purpose: a failing listener must not keep the record from being stored.
  const listener = vi.fn(() => {
    throw new Error('its own fault');
  });
  store.setOwnSnapshotListener(listener);
  see('resource', 10);
  // The fields carried over keep their time of 10, by which the store knows them as the farm
  // read's.
  const shown = withUnreadPartsFromStored(viewReadOf('building', 20), stored());
  store.recordVillageBuildingSnapshot('7', shown, { ...OWN, readComplete: true });
  expect(stored()).toMatchObject({ stock: STOCK, partsSource: { resourceFields: 'farm', mainBuildingSlots: 'build' } });
  // Called once, though two reads were recorded: the passive one is not told on.
  expect(listener).toHaveBeenCalledExactlyOnceWith({ villageId: '7', record: stored() });

  store.recordVillageBuildingSnapshot('7', { ...viewReadOf('building', 30), complete: false }, OWN);
  // An incomplete read without readComplete names no source, even for the part it has just
  // observed.
  expect(stored()?.partsSource).toEqual({ resourceFields: null, mainBuildingSlots: null, travianBuildQueue: null });
  // The second call finds nothing left to remove.
  expect([1, 2].map(() => store.forgetVillageBuildingSnapshot('7').removed)).toEqual([true, false]);
  expect(store.getBuildSnapshotStoreState()).toMatchObject({ latestByVillageId: {}, lastUpdatedVillageId: null });
});

test('a failed visit is told by its warning and the missing queue', () => {
  const failed = { ...emptyBuildingSnapshot('7', at(0)), warnings: ['other', 'snapshot-collection-threw'] };
  expect(readFailedVisit(failed)).toEqual({ warning: 'snapshot-collection-threw', at: at(0) });
  // The warning alone is not enough: with a queue present, the visit did not fail.
  expect(readFailedVisit({ ...failed, travianBuildQueue: gameQueueOf() })).toBeNull();
});
