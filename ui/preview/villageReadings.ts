/*
 * Makes up what was read from the game for a list of villages: build queues, building snapshots
 * and the account overview. All variety comes from a village's position in the list, through
 * remainders, so the same villages and the same `now` give the same readings. Observation times
 * are set back from `now`, by 6 minutes for the build readings and 12 for the overview.
 */
import type { BuildStatus } from '../../src/control/build/buildStatusTypes.ts';
import type { StoredBuildingSnapshot } from '../../src/modules/economy/store/storedBuildingSnapshot.ts';
import type { ActualBuildQueue } from '../../src/modules/economy/village/actualBuildQueue.ts';
import type { AccountOverviewSnapshot } from '../../src/modules/villageStatistics/accountOverview.ts';
import type { PreviewVillage } from './villages.ts';

const MINUTE = 60_000;
/**
 * Pairs of key and name, so that queueOf can pick both by one number.
 */
const WORKS = Object.entries({
  warehouse: 'Warehouse',
  granary: 'Granary',
  woodcutter: 'Woodcutter',
  mainBuilding: 'Main Building',
  marketplace: 'Marketplace',
  cropland: 'Cropland',
});

/** Every third village builds nothing, every fifth was never visited. */
export function buildReadings(
  villages: readonly PreviewVillage[],
  now: number,
): Pick<BuildStatus, 'actualQueueByVillageId' | 'snapshotsByVillageId'> {
  // Index 4, 9, 14 and so on drop out. The original index travels with the id, because counting
  // again after the filter would shift the pattern of the villages that follow. An unvisited
  // village has no entry in either map, which differs from a visited one whose queue is empty.
  const visited = villages.flatMap(({ id }, index) => (index % 5 === 4 ? [] : [{ id, index }]));
  const observedAt = new Date(now - 6 * MINUTE).toISOString();
  return {
    actualQueueByVillageId: Object.fromEntries(visited.map(({ id, index }) => [id, queueOf(id, index, observedAt)])),
    snapshotsByVillageId: Object.fromEntries(visited.map(({ id, index }) => [id, readingOf(id, index, observedAt)])),
  };
}

/**
 * The first village is the active and highlighted one; for an empty list both ids are null.
 */
export function accountOverview(villages: readonly PreviewVillage[], now: number): AccountOverviewSnapshot {
  const observedAt = new Date(now - 12 * MINUTE).toISOString();
  const [first] = villages;
  // Spread into the overview to mark it as a table that was read completely.
  const table = { route: '/village/statistics/overview', state: 'ready', reason: null, complete: true } as const;
  // Both merchant numbers fall by the same remainder, so six are always away: 14 of 20 for index
  // 0, 6 of 12 for index 8, then 14 of 20 again at index 9. The slot maximum is one above the
  // number of villages, which leaves room for one more.
  return {
    schemaVersion: 1,
    serverHost: 'ts4.example.travian.com',
    observedAt,
    state: 'ready',
    reason: null,
    capabilities: {
      villageStatistics: {
        state: 'available',
        evidence: { kind: 'sidebar-anchor', href: '/village/statistics', classes: [], text: null },
      },
    },
    villageSlots: { current: villages.length, max: villages.length + 1, text: null },
    activeVillageId: first?.id ?? null,
    villages: villages.map(({ id, name, coordinates }) => ({
      villageId: id,
      name,
      coordinates,
      active: id === first?.id,
    })),
    overview: {
      ...table,
      observedAt,
      headers: [],
      skippedRows: 0,
      highlightedVillageId: first?.id ?? null,
      villages: villages.map(({ id, name }, index) => ({
        villageId: id,
        name,
        href: '',
        highlighted: index === 0,
        attacks: { state: 'none', entries: [], text: null },
        constructionActivity: { state: 'unknown', entries: [] },
        troopTrainingActivity: trainingOf(index),
        merchants: {
          state: 'observed',
          available: 14 - (index % 9),
          capacity: 20 - (index % 9),
          text: null,
          href: null,
        },
      })),
    },
    training: null,
    statisticsPages: {},
    rootRoutes: [],
    errors: [],
  };
}

/**
 * The number of entries depends on the index: none when it leaves 2 on division by 3, otherwise
 * two for an even index and one for an odd one. Index 0 gets two, 1 gets one, 2 gets none, 3 gets
 * one.
 */
function queueOf(villageId: string, index: number, observedAt: string): ActualBuildQueue {
  // The entries know the building only by what was observed, and are not matched to a slot, so the
  // bound fields stay null.
  const unbound = { slotId: null, slotSource: null, buildingKey: null, currentLevel: null, matched: false };
  // `place` counts from 0 and the queue position from 1. Index 0 gets Warehouse to level 5 with
  // 900 seconds left, then Granary to level 6 with 5,600 seconds left; the second always finishes
  // 4,700 seconds after the first.
  const entries = [0, 1].slice(0, index % 3 === 2 ? 0 : 2 - (index % 2)).map((place) => ({
    ...unbound,
    villageId,
    queuePosition: place + 1,
    queueEntryId: String(place),
    sourceIdentity: { eventId: place },
    buildingName: WORKS[(index + place) % WORKS.length]?.[1] ?? null,
    observedBuildingKey: WORKS[(index + place) % WORKS.length]?.[0] ?? null,
    targetLevel: 5 + ((index + place) % 12),
    remainingSeconds: 900 + index * 1_130 + place * 4_700,
    timerCounting: true,
    completionTime: null,
  }));
  // An empty queue is still a complete reading: it says that nothing is being built, not that
  // nothing is known.
  const read = { complete: true, observedAt, reason: null, warnings: [] };
  return { kind: 'actual-travian-build-queue', villageId, ...read, activeCount: entries.length, entries };
}

/**
 * A deliberately partial snapshot: fields and building slots were never read, so their lists are
 * empty, their times null and `complete` false, while the build queue part has a time and a
 * source. The troop total of 1,300 is 1,204 + 96 and leaves out the hero. Movements exist for even
 * indexes only; `state` and `rows` test the same condition and must change together, or the state
 * would contradict the list.
 */
function readingOf(did: string, index: number, observedAt: string): StoredBuildingSnapshot {
  return {
    did,
    villageName: null,
    serverKey: null,
    complete: false,
    warnings: [],
    stock: null,
    resourceFields: [],
    mainBuildingSlots: [],
    dorf2Diagnostics: null,
    travianBuildQueue: null,
    activeBuildCount: null,
    buildQueueLimit: null,
    constructionQueueLimit: null,
    warehouseCapacity: null,
    granaryCapacity: null,
    oldestPartObservedAt: null,
    snapshotAt: observedAt,
    readAt: observedAt,
    partsObservedAt: { resourceFields: null, mainBuildingSlots: null, travianBuildQueue: observedAt },
    partsSource: { resourceFields: null, mainBuildingSlots: null, travianBuildQueue: 'build' },
    troopsAtHome: {
      observedAt,
      assumed: false,
      state: 'rows',
      units: [
        { unitId: 'u21', name: 'Phalanx', count: 1_204, kind: 'troop', tribe: 'gaul' },
        { unitId: 'u24', name: 'Theutates Thunder', count: 96, kind: 'troop', tribe: 'gaul' },
        { unitId: 'uhero', name: 'Hero', count: 1, kind: 'hero', tribe: null },
      ],
      troopTotal: 1_300,
    },
    movements: {
      state: index % 2 === 0 ? 'rows' : 'none',
      rows:
        index % 2 === 0
          ? [
              { section: 'incoming', type: 'def1', kind: 'reinforcement', count: 2, seconds: 1_500, assumed: false },
              { section: 'outgoing', type: 'att2', kind: 'attack', count: 6, seconds: 610, assumed: true },
            ]
          : [],
      observedAt,
    },
  };
}

function trainingOf(index: number) {
  const unit = { unitClass: 'u21', alt: null, label: null, count: 40 - index, unitName: 'Phalanx', href: null };
  const second = { ...unit, unitName: 'Theutates Thunder', count: 12 };
  // The order of the tests matters: index 4 divides by 4 but trains nothing, because 4 % 3 is 1
  // and that is asked first. Index 0 and 8 train two units, index 2 and 3 one.
  const entries = index % 3 === 1 ? [] : index % 4 === 0 ? [unit, second] : [unit];
  // The state is derived from the list, so "none" and an empty list cannot drift apart.
  return {
    state: entries.length > 0 ? ('observed' as const) : ('none' as const),
    entries: entries.map((entry) => ({ ...entry, buildingGid: 19 })),
  };
}
