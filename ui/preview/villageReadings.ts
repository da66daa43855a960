import type { AccountOverviewSnapshot } from '../../src/modules/villageStatistics/accountOverview.ts';
import type { BuildingReading, BuildQueue, BuildReadings } from '../screens/villages/model/sources.ts';
import type { PreviewVillage } from './villages.ts';

const MINUTE = 60_000;
const WORKS = ['Warehouse', 'Granary', 'Woodcutter', 'Main Building', 'Marketplace', 'Cropland'];

/** Every third village builds nothing, every fifth was never visited. */
export function buildReadings(villages: readonly PreviewVillage[], now: number): BuildReadings {
  const visited = villages.flatMap(({ id }, index) => (index % 5 === 4 ? [] : [{ id, index }]));
  const observedAt = new Date(now - 6 * MINUTE).toISOString();
  return {
    actualQueueByVillageId: Object.fromEntries(visited.map(({ id, index }) => [id, queueOf(index)])),
    snapshotsByVillageId: Object.fromEntries(visited.map(({ id, index }) => [id, readingOf(index, observedAt)])),
  };
}

export function accountOverview(villages: readonly PreviewVillage[], now: number): AccountOverviewSnapshot {
  const observedAt = new Date(now - 12 * MINUTE).toISOString();
  const [first] = villages;
  const table = { route: '/village/statistics/overview', state: 'ready', reason: null, complete: true } as const;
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

function queueOf(index: number): BuildQueue {
  const entries = [0, 1].map((place) => ({
    queuePosition: place + 1,
    buildingName: WORKS[(index + place) % WORKS.length] ?? null,
    targetLevel: 5 + ((index + place) % 12),
    remainingSeconds: 900 + index * 1_130 + place * 4_700,
  }));
  return { complete: true, entries: index % 3 === 2 ? [] : entries.slice(0, 1 + (index % 2 === 0 ? 1 : 0)) };
}

function readingOf(index: number, observedAt: string): BuildingReading {
  return {
    snapshotAt: observedAt,
    partsObservedAt: { travianBuildQueue: observedAt },
    partsSource: { travianBuildQueue: 'build' },
    troopsAtHome: {
      state: 'rows',
      units: [
        { unitId: 'u21', name: 'Phalanx', count: 1_204, kind: 'troop' },
        { unitId: 'u24', name: 'Theutates Thunder', count: 96, kind: 'troop' },
        { unitId: 'uhero', name: 'Hero', count: 1, kind: 'hero' },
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
  const entries = index % 3 === 1 ? [] : index % 4 === 0 ? [unit, second] : [unit];
  return {
    state: entries.length > 0 ? ('observed' as const) : ('none' as const),
    entries: entries.map((entry) => ({ ...entry, buildingGid: 19 })),
  };
}
