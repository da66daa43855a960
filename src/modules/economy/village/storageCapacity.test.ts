/*
 * Pins the storage arithmetic against the catalogue's own warehouse levels: what a cost requires,
 * what the standing warehouses hold now and at most, and how high a single one must be. The
 * villages come from the projection fixture, so the functions see projected levels.
 */
import { expect, test } from 'vitest';
import { type BuildingCatalogEntry, getBuildingCatalogEntryByKey } from '../../../game/catalog/buildingCatalog.ts';
import {
  computeStorageRequirement,
  findMinimumSingleBuildingLevel,
  getAggregateStorageCapacity,
  getMaximumAggregateStorageCapacity,
} from './storageCapacity.ts';
import { projectedVillage } from './village.fixture.ts';

const warehouse = getBuildingCatalogEntryByKey('warehouse');

test('a cost needs its dearest amount at once', () => {
  expect(computeStorageRequirement({ wood: 500, clay: 900, iron: 700, crop: 1000 })).toEqual({
    warehouseRequiredCapacity: 900,
    granaryRequiredCapacity: 1000,
  });
});

// The maximum depends on the number of buildings and not on their levels: none counts as one
// (80,000), and two give 160,000 even where a level is unknown.
test.each([
  { levels: [], capacity: 800, maximum: 80_000, why: 'nothing built: the basic capacity' },
  { levels: [1], capacity: 1200, maximum: 80_000, why: 'one building: its own, and nothing on top' },
  { levels: [3, 5], capacity: 2300 + 4000, maximum: 160_000, why: 'two buildings: their sum' },
  { levels: [3, null], capacity: null, maximum: 160_000, why: 'one level unknown: all unknown' },
  { levels: [3, 0], capacity: null, maximum: 160_000, why: 'no capacity at level 0: unknown' },
])('warehouses at $levels hold $capacity ($why)', ({ levels, capacity, maximum }) => {
  // Levels go on slots 20, 21 and so on: [3, 5] becomes level 3 on slot 20 and level 5 on slot 21.
  const village = projectedVillage(
    Object.fromEntries(levels.map((level, index) => [20 + index, ['warehouse', level] as const])),
  );
  expect(getAggregateStorageCapacity(village, 'warehouse', warehouse)).toEqual({
    capacity,
    unknown: capacity === null,
  });
  expect(getMaximumAggregateStorageCapacity(village, 'warehouse', warehouse)).toBe(maximum);
});

test('without a known highest level there is no maximum', () => {
  const endless: BuildingCatalogEntry = { gid: 10, key: 'warehouse', maxLevel: null, isResourceField: false };
  expect(getMaximumAggregateStorageCapacity(projectedVillage({}), 'warehouse', endless)).toBeNull();
});

// The bound is inclusive: 1200 still fits level 1, and one more needs level 2. No level holds
// 80,001, hence null.
test.each([
  [0, 1],
  [1200, 1],
  [1201, 2],
  [80_001, null],
])('holding %i takes a single building of level %s', (required, level) => {
  expect(findMinimumSingleBuildingLevel(warehouse, required)).toBe(level);
});
