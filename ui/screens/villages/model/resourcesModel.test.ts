/*
 * Checks the resources table from the numbers of a single store up to the finished model. A
 * made-up village goes through resourceAnalysis and resourceCell to test tones, percentages and
 * fill times at the edges of their limits. The sort helpers are tested on plain values, and the
 * whole model is built from a preview scene whose live status is replaced or removed.
 */
import { expect, test } from 'vitest';
import type { LiveVillage } from '../../../parts/liveVillage.ts';
import { resourceCell } from './resourceCells.ts';
import { compareSortValues, getVillagesResourcesModel, nextSort, type ResourceSort } from './resourcesModel.ts';
import { NOW, sourcesOf } from './sources.fixture.ts';
import { resourceAnalysis } from './stores.ts';

const HOUR = 3600;
const BY_VILLAGE: ResourceSort = { key: 'village', direction: 1 };

/** Stores of 4000 that fill with 1000 an hour; an empty granary. */
function village(
  resources: Partial<LiveVillage['resources']>,
  production: Partial<LiveVillage['production']> = {},
): LiveVillage {
  return {
    villageId: '7',
    name: 'Oakford',
    coordinates: null,
    observedAt: new Date(NOW).toISOString(),
    stale: false,
    source: null,
    freeCrop: null,
    resources: { wood: 0, clay: 0, iron: 0, crop: 0, ...resources },
    capacity: { warehouse: 4000, granary: 4000 },
    production: {
      wood: 1000,
      clay: 1000,
      iron: 1000,
      crop: 1000,
      netCrop: 1000,
      netCropObservedAt: null,
      ...production,
    },
  };
}

// The tone follows the exact share and the text a rounded one: 3396 of 4000 is 84.9 percent, which
// reads as 85% but stays below the limit of 85. An overfull store, 5000 of 4000, is cut to 100.
test.each([
  { wood: 5000, text: '100%', tone: 'warning', barPercent: 100 },
  { wood: 3400, text: '85%', tone: 'warning', barPercent: 85 },
  { wood: 3396, text: '85%', tone: 'wood', barPercent: 84.9 },
])('wood of $wood in a store of 4000 is drawn as $tone', ({ wood, ...expected }) => {
  expect(resourceCell('storage', 'wood', resourceAnalysis(village({ wood })), null)).toMatchObject(expected);
});

// Both limits belong to the more urgent side: exactly one hour is still danger and exactly three
// hours still a warning, while one second more moves to the next tone.
test.each([
  { left: 0, expected: { kind: 'full' } },
  { left: HOUR, expected: { kind: 'filling', tone: 'danger', finishAtMs: NOW + HOUR * 1000 } },
  { left: HOUR + 1, expected: { kind: 'filling', tone: 'warning' } },
  { left: 3 * HOUR, expected: { kind: 'filling', tone: 'warning' } },
  { left: 3 * HOUR + 1, expected: { kind: 'filling', tone: null } },
])('a warehouse that is full in $left seconds: $expected', ({ left, expected }) => {
  // Works back from the time wanted to the clay in store: for one hour that is 4000 - 1000 = 3000.
  // Wood and iron start empty and need four hours, so clay is the first to fill in each of these
  // cases.
  const analysis = resourceAnalysis(village({ clay: 4000 - (left * 1000) / HOUR }));
  expect(resourceCell('storage', 'warehouseFull', analysis, null)).toMatchObject(expected);
});

// Only the time depends on the net crop. The share is still known, as 400 of 4000 gives 10%.
test.each([
  { production: { netCrop: null }, why: 'what is left to store is not known' },
  { production: { netCrop: -20 }, why: 'the troops eat more than grows' },
])('no time for the granary: $why', ({ production }) => {
  const analysis = resourceAnalysis(village({ crop: 400 }, production));
  expect(resourceCell('storage', 'granaryFull', analysis, null)).toEqual({ kind: 'unknown' });
  expect(resourceCell('storage', 'crop', analysis, null)).toMatchObject({ text: '10%' });
});

// Nulls stay at the end in both directions. The accented name shows that the order is by locale,
// since comparing character codes would put it after holt.
test.each([
  { values: [2, null, 3, null, 1], direction: 1, expected: [1, 2, 3, null, null] },
  { values: [2, null, 3, null, 1], direction: -1, expected: [3, 2, 1, null, null] },
  { values: ['holt', 'ávila', 'berg'], direction: 1, expected: ['ávila', 'berg', 'holt'] },
] as const)('sorts $values by $direction', ({ values, direction, expected }) => {
  const sorted = values.toSorted((a: string | number | null, b: string | number | null) =>
    compareSortValues(a, b, direction),
  );
  expect(sorted).toEqual(expected);
});

// Coming back to the village column starts again at ascending, whatever the direction was on the
// column before.
test('amounts begin with the largest, names with A, and a second click turns the order round', () => {
  const byWood = nextSort(BY_VILLAGE, 'wood');
  expect(byWood).toEqual({ key: 'wood', direction: -1 });
  expect(nextSort(byWood, 'wood')).toEqual({ key: 'wood', direction: 1 });
  expect(nextSort(byWood, 'village')).toEqual(BY_VILLAGE);
});

test('the production of all is only summed up when every read village tells its own', () => {
  const sources = sourcesOf('one');
  const [first] = sources.villages;
  // Stops the test if the scene has no live status or no village, and narrows both types for the
  // code below.
  if (!sources.liveStatus || !first) throw new Error('no village');
  const { liveStatus } = sources;
  const sumOf = (production: Partial<LiveVillage['production']>) => {
    // The live villages are keyed by id, so the made-up one takes over the id of the scene's
    // village; under its own id 7 it would not be found.
    const villages = { [first.id]: { ...village({}, production), villageId: first.id } };
    const model = getVillagesResourcesModel(
      { ...sources, liveStatus: { ...liveStatus, villages } },
      { tab: 'production', sort: BY_VILLAGE },
    );
    return model.productionSum;
  };
  // Four rates of 1000 add up to 4000. One missing rate makes the whole sum unknown instead of
  // 3000.
  expect(sumOf({})).toBe('4 000');
  expect(sumOf({ iron: null })).toBeNull();
});

test('a village that nobody read has no values but the merchants of the game’s overview', () => {
  const { rows, summary } = getVillagesResourcesModel(
    { ...sourcesOf('one'), liveStatus: null },
    { tab: 'resources', sort: BY_VILLAGE },
  );
  expect(rows[0]).toMatchObject({ observed: false });
  // The four resource cells depend on the live reading. The merchants still have a value because
  // the overview of the scene remains, while its hub is null.
  expect(rows[0]?.cells.map((cell) => cell.kind)).toEqual(['unknown', 'unknown', 'unknown', 'unknown', 'value']);
  expect(summary).toEqual({ villages: 1, nearLimit: 0, fillingSoon: 0 });
});
