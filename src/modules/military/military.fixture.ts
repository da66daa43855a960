/*
 * Builds the shared data for tests of the military module: a fixed clock, building entries, a
 * unit, a village, a training page and a schedule. The builders take partial overrides, and the
 * times in a schedule are counted from the same NOW, so results can be compared exactly. The last
 * helper gives a state store on a real temporary folder.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';
import type { TrainingBuildingEntry, VillageMilitary, VillageRecord } from '../../config/village.ts';
import { buildSafeDefaultVillage } from '../villages/defaultVillage.ts';
import { type Amounts, eachSlot } from './amounts.ts';
import type { TrainingPageObservation, TrainingUnit } from './page/trainingPage.ts';
import { type BuildingSchedule, type MilitaryBuildingStateEntry, UNVISITED } from './state/buildingState.ts';
import { createBuildingStateStore } from './state/buildingStateStore.ts';

export const NOW = Date.parse('2026-03-01T10:00:00.000Z');
export const BARRACKS: TrainingBuildingEntry = { type: 'barracks', buildingId: '19', unitId: '1', enabled: true };
export const STABLE: TrainingBuildingEntry = { type: 'stable', buildingId: '20', unitId: '1', enabled: true };
export const WORKSHOP: TrainingBuildingEntry = { type: 'workshop', buildingId: '21', unitId: '1', enabled: true };

export const UNIT: TrainingUnit = {
  troopId: 't1',
  unitClass: 'u21',
  name: 'Phalanx',
  present: 0,
  cost: { r1: 100, r2: 120, r3: 80, r4: 40 },
  upkeep: 1,
  secondsPerUnit: 300,
  max: 500,
};

export const each = (amount: number): Amounts => eachSlot(() => amount);
/**
 * Whole or negative minutes both work: 10 gives 10:10 UTC on the day of NOW, -10 gives 09:50.
 */
export const inMinutes = (minutes: number): string => new Date(NOW + minutes * 60_000).toISOString();

export function trainingVillage(id: string, military: Partial<VillageMilitary> = {}): VillageRecord {
  const village = buildSafeDefaultVillage(id, `V${id}`);
  // The merge is shallow: passing `trainingBuildings` replaces the list with the barracks instead
  // of adding to it.
  return { ...village, military: { enabled: true, mode: 'live', trainingBuildings: [BARRACKS], ...military } };
}

/**
 * Each key in `more` replaces the whole default. A `queue` given there therefore makes
 * `endSeconds` irrelevant.
 */
export function pageWith(endSeconds: number, more: Partial<TrainingPageObservation> = {}): TrainingPageObservation {
  return {
    formPresent: true,
    queue: { known: true, endSeconds, rows: [] },
    units: [UNIT],
    stock: { ...each(50_000), freeCrop: 1_000 },
    production: { ...each(600), r4: null },
    maxStorage: each(80_000),
    ...more,
  };
}

/** Read just now, with an hour of queue left, and due again in ten minutes for want of resources. */
export function planned(
  schedule: Partial<BuildingSchedule> = {},
): MilitaryBuildingStateEntry & { schedule: BuildingSchedule } {
  const times = { needVisitAt: inMinutes(10), observedAt: inMinutes(0), queueEndAt: inMinutes(60) };
  // The overrides come last, so a test can move a single time and keep the others.
  return { ...UNVISITED, schedule: { ...times, reason: 'resources', fillable: true, ...schedule } };
}

export function storeInTemporaryFolder(worldUrl: string | null = 'https://ts1.example.com') {
  const folder = mkdtempSync(join(tmpdir(), 'military-'));
  // Vitest ties this clean-up to the running test, so the helper has to be called inside one, not
  // at the top level of a test file.
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const states = createBuildingStateStore({ folder: () => folder, getSelectedGameWorldUrl: () => worldUrl });
  // The path is fixed to the folder of the default world and does not follow `worldUrl`.
  return { states, file: join(folder, 'ts1.example.com', 'buildings.json') };
}
