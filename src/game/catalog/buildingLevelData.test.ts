/*
 * Tests the lookups on the supplied level data and the check that guards it. The first two tests
 * read the real file, so they depend on its figures. The two tables pass made-up stores directly
 * to validateLevelDataStore, first sound ones, then one fault per case with its exact message.
 */
import { expect, test } from 'vitest';
import { getBuilding, getBuildingCosts, validateLevelDataStore } from './buildingLevelData.ts';

test('looks a building up by game id or key, and a text of digits is a key', () => {
  expect(getBuilding(10)?.buildingKey).toBe('warehouse');
  expect(getBuildingCosts('warehouse', 1)).toEqual({ wood: 130, clay: 160, iron: 90, crop: 40 });
  expect(getBuilding(15)?.levels[0]?.buildTimeSeconds1x).toBe(2000);
  // Index 19 is level 20, as the file lists this building's rows in ascending order.
  expect(getBuilding('granary')?.levels[19]?.storageCapacity).toBe(80_000);
  // The number 10 finds the warehouse above, but the text '10' is looked up as a key and finds
  // nothing.
  expect(getBuilding('10')).toBeNull();
  expect(getBuildingCosts('warehouse', 21)).toBeNull();
  // Levels are matched exactly, so a fraction is not rounded to a neighbouring row.
  expect(getBuildingCosts('warehouse', 1.5)).toBeNull();
  expect(getBuilding('smithy')?.levels[0]?.storageCapacity).toBeUndefined();
});

test('hands out copies', () => {
  const row = getBuilding('smithy')?.levels[0];
  // Object.assign gets round the readonly type to change the returned row; the stored cost of 180
  // must survive that.
  Object.assign(row ?? {}, { wood: 0 });
  expect(getBuildingCosts('smithy', 1)?.wood).toBe(180);
});

/**
 * Carries a build time, which the level data must have although the catalog check lets it be
 * absent. The iron of 0 shows that a cost may be zero.
 */
const row = (level: number, more: object = {}) => ({
  level,
  wood: 1,
  clay: 1,
  iron: 0,
  crop: 1,
  buildTimeSeconds1x: 10,
  ...more,
});
const building = (levels: unknown, more: object = {}) => ({ gid: 1, buildingKey: 'hut', levels, ...more });

test.each([
  { why: 'rows in any order', levels: [row(3), row(1), row(2)] },
  { why: 'equal neighbouring capacities', levels: [100, 100, 120].map((c, i) => row(i + 1, { storageCapacity: c })) },
  { why: 'no upkeep', levels: [row(1, { upkeep: 0 }), row(2)] },
])('accepts $why', ({ levels }) => {
  expect(() => validateLevelDataStore([building(levels)])).not.toThrow();
});

// The last case lists level 2 before level 1: capacities are compared by level, so 90 at level 2
// falls below the 100 of level 1, whatever the order of the rows.
test.each([
  [{}, 'Building level data store must be an array.'],
  [[null], 'Building level data entry must be an object.'],
  [[building([row(1)], { gid: 0 })], 'Building level data entry has invalid gid: 0'],
  [[building([row(1)]), building([row(1)])], 'Building level data gid must be unique: duplicate gid 1'],
  [[building([row(1)], { buildingKey: '' })], 'Building level data entry (gid 1) has invalid buildingKey: '],
  [
    [building([row(1)]), building([row(1)], { gid: 2 })],
    "Building level data buildingKey must be unique: duplicate key 'hut'",
  ],
  [[building([])], "Building level data entry 'hut' must have a non-empty levels array."],
  [[building([null])], "Building level data entry 'hut' has invalid level number: undefined"],
  [[building([row(1), row(1)])], "Building level data entry 'hut' has duplicate level: 1"],
  [[building([row(1, { clay: '5' })])], "Building level data entry 'hut' level 1 has invalid clay: 5"],
  [[building([row(1, { upkeep: -1 })])], "Building level data entry 'hut' level 1 has invalid upkeep: -1"],
  [
    [building([row(1, { buildTimeSeconds1x: undefined })])],
    "Building level data entry 'hut' level 1 has invalid buildTimeSeconds1x: undefined",
  ],
  [
    [building([row(1, { storageCapacity: 1.5 })])],
    "Building level data entry 'hut' level 1 has invalid storageCapacity: 1.5",
  ],
  [
    [building([row(4), row(1), row(2)])],
    "Building level data entry 'hut' has non-contiguous levels starting from 1: got [1, 2, 4]",
  ],
  [
    [building([row(1, { storageCapacity: 5 }), row(2)])],
    "Building level data entry 'hut' declares storageCapacity on some levels but not all.",
  ],
  [
    [building([row(2, { storageCapacity: 90 }), row(1, { storageCapacity: 100 })])],
    "Building level data entry 'hut' has non-monotonic storageCapacity at level 2: 90 < 100",
  ],
])('refuses faulty data %#', (content, message) => {
  expect(() => validateLevelDataStore(content)).toThrow(new Error(message));
});
