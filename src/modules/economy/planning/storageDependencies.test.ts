/*
 * Checks which warehouse and granary levels are proposed for a required capacity or a whole cost,
 * and in what order. The villages come from a fixture that maps slot numbers to a building and its
 * level, with null for an empty slot. Most cases go through a single warehouse shortage and
 * compare a short text per step; the others cover refusals, circles, both sides together and the
 * headroom count.
 */
import { expect, test } from 'vitest';
import { getBuildingCatalog } from '../../../game/catalog/buildingCatalog.ts';
import { projectedVillage, type SlotPlan } from '../village/village.fixture.ts';
import { replayGeneratedSequence } from './dependencyRows.ts';
import {
  computeStorageLevelHeadroom,
  resolveStorageDependency,
  resolveStorageDependencyForBlocker,
} from './storageDependencies.ts';

const MAIN: SlotPlan = { 26: ['mainBuilding', 10] };
/**
 * Only the code and the required capacity steer the search. The available capacity of 0 is merely
 * handed back in the result; the real one is read from the village.
 */
const resolveWarehouse = (village: SlotPlan, requiredCapacity: number, scope = {}) =>
  resolveStorageDependencyForBlocker(
    {
      code: 'warehouse-capacity-insufficient',
      requiredCapacity,
      availableCapacity: 0,
      minimumSingleBuildingLevel: null,
    },
    projectedVillage(village),
    scope,
  );
const outline = (resolution: ReturnType<typeof resolveWarehouse>) =>
  resolution?.sequence.map((step) => `${step.storageBuildingKey} ${step.slotId}: ${step.targetLevel}`);

// In the case with two warehouses, level 4 in slot 20 must still fall short of 7300, or the search
// would stop there. In the last case the granary comes first because warehouse level 14 cannot be
// paid for without it, and it takes the only empty slot.
test.each<[string, SlotPlan, number, string[]]>([
  ['nothing while the 800 of an unbuilt storage suffice', { ...MAIN, 19: null }, 800, []],
  ['a first warehouse', { ...MAIN, 19: null }, 801, ['warehouse 19: 1']],
  [
    'the lower of two first',
    { 19: ['warehouse', 5], 20: ['warehouse', 3] },
    7300,
    ['warehouse 20: 4', 'warehouse 20: 5'],
  ],
  ['a second one only above a full first', { ...MAIN, 19: ['warehouse', 20], 20: null }, 81000, ['warehouse 20: 1']],
  [
    'the granary that its own level needs',
    { ...MAIN, 19: ['warehouse', 13], 20: null },
    25900,
    ['granary 20: 1', 'warehouse 19: 14'],
  ],
])('proposes %s', (_what, village, requiredCapacity, sequence) => {
  const resolution = resolveWarehouse(village, requiredCapacity);
  expect(resolution?.resolved).toBe(true);
  expect(outline(resolution)).toEqual(sequence);
});

test('a further warehouse without a slot is refused with the planner’s reason', () => {
  expect(resolveWarehouse({ ...MAIN, 19: ['warehouse', 20] }, 90000)).toMatchObject({
    resolved: false,
    resultingCapacity: null,
    sequence: [],
    blocker: { code: 'storage-dependency-candidate-blocked', plannerBlockers: [{ code: 'no-compatible-slot' }] },
  });
});

test('a warehouse level that only itself could pay for is noticed as a circle', () => {
  // The entries are copied rather than changed, so the altered price stays within this test.
  const catalog = getBuildingCatalog().map((entry) => ({
    ...entry,
    levels: entry.levels?.map((row) => (entry.key === 'warehouse' && row.level === 2 ? { ...row, wood: 1300 } : row)),
  }));
  // The need for 1500 leads to one for 1300, and that leads to 1300 again at the same capacity.
  // Only this third call repeats a signature, hence the two wrappers around the cycle.
  expect(resolveWarehouse({ 19: ['warehouse', 1] }, 1500, { catalog })?.blocker).toMatchObject({
    code: 'storage-dependency-nested-shortage-unresolved',
    nestedBlocker: {
      code: 'storage-dependency-nested-shortage-unresolved',
      nestedBlocker: { code: 'storage-dependency-cycle-detected', requiredCapacity: 1300 },
    },
  });
});

test('both sides of a cost come in one order that can really be built', () => {
  const projectedState = projectedVillage({ ...MAIN, 19: null, 20: null, 21: null });
  const cost = { wood: 60000, clay: 100, iron: 100, crop: 30000 };
  const { ok, combined } = resolveStorageDependency({ cost, projectedState });
  // The replay expects dependency rows, which carry a kind that plain storage steps lack.
  const rows = combined?.sequence.map((step) => ({ kind: 'storage' as const, ...step })) ?? [];
  expect(ok).toBe(true);
  expect(rows.length).toBeGreaterThan(20);
  // Replaying from the starting village shows that each level is possible at its place in the
  // joined order, across the change from one side to the other.
  expect(replayGeneratedSequence(rows, projectedState, {})).not.toBeNull();
  expect(combined?.totals.wood).toBe(rows.reduce((sum, row) => sum + row.cost.wood, 0));
});

test('a cost of nothing needs nothing', () => {
  const cost = { wood: 0, clay: 0, iron: 0, crop: 0 };
  expect(resolveStorageDependency({ cost, projectedState: projectedVillage(MAIN), sourceTrace: 'x' })).toEqual({
    ok: true,
    warehouse: null,
    granary: null,
    combined: null,
    sourceTrace: 'x',
  });
});

test('only a shortage can be lifted', () => {
  const village = projectedVillage(MAIN);
  // With an unknown capacity there is no required amount to build towards, so the answer is null
  // and not a failed resolution.
  expect(resolveStorageDependencyForBlocker({ code: 'warehouse-capacity-unknown' }, village, {})).toBeNull();
});

test.each([
  { state: { ...projectedVillage(MAIN), complete: false }, headroom: 0 },
  { state: projectedVillage({ 19: ['warehouse', 19] }), headroom: 2 },
  { state: projectedVillage({ 19: ['warehouse', 15], 20: null }), headroom: 45 },
])('leaves $headroom storage levels to build', ({ state, headroom }) => {
  expect(computeStorageLevelHeadroom(state)).toBe(headroom);
});
