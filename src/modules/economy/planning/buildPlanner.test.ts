/*
 * Runs createBuildPlan on small made-up villages and checks its steps, totals, blockers and final
 * state. The cases go from whole plans, which stop at the first blocked action, to the outcome of
 * single actions. Others cover levels too dear for any storage, the order in which a group's
 * fields rise, and the slots that constructions take. The helpers at the top build the village and
 * the actions, and most prices come from the real building catalog.
 */
import { describe, expect, test } from 'vitest';
import type { BuildAction } from '../../../game/catalog/buildAction.ts';
import { getBuildingCatalog } from '../../../game/catalog/buildingCatalog.ts';
import { projectedVillage, type SlotPlan } from '../village/village.fixture.ts';
import { createBuildPlan } from './buildPlanner.ts';

/**
 * Each slot number maps to a building and its level, or to null for an empty slot. Both storages
 * are at 20, so what stops the treasury is the largest capacity, not a storage that could still
 * grow.
 */
const RICH: SlotPlan = { 19: ['warehouse', 20], 20: ['granary', 20], 21: ['treasury', 13], 22: null };

/**
 * Slots up to 18 are resource fields and need the other action type, so the slot number picks it.
 */
const upgrade = (slotId: number, buildingKey: string, targetLevel: number): BuildAction => ({
  type: slotId <= 18 ? 'upgrade-resource-field-to-level' : 'upgrade-building-to-level',
  slotId,
  buildingKey,
  targetLevel,
});
const raiseFields = (group: 'all' | 'wood', targetLevel: number): BuildAction => ({
  type: 'upgrade-resource-group-to-level',
  group,
  targetLevel,
});
/**
 * Options come last in the literal, so a test can add a catalog or storage capacities, or replace
 * a default.
 */
const plan = (village: SlotPlan, actions: readonly BuildAction[], options = {}) =>
  createBuildPlan({ projectedState: projectedVillage(village), actions, ...options });

test('an empty list leaves the village as it is', () => {
  const projectedState = projectedVillage(RICH);
  const result = createBuildPlan({ projectedState, actions: [] });
  expect(result).toMatchObject({ ok: true, steps: [], totals: { wood: 0, baseBuildTimeSeconds: 0 } });
  // The very same object comes back, not an equal copy.
  expect(result.finalProjectedState).toBe(projectedState);
});

test('nothing is planned on a village that cannot be trusted', () => {
  // An incomplete village is refused before any action is looked at, so there are no steps at all,
  // not even ones marked as not evaluated.
  const projectedState = { ...projectedVillage(RICH), complete: false };
  const result = createBuildPlan({ projectedState, actions: [upgrade(21, 'treasury', 14)] });
  expect(result).toMatchObject({ ok: false, steps: [], finalProjectedState: null });
  expect(result.blockers).toEqual([{ code: 'projected-state-invalid' }]);
});

test('the first blocked action ends the plan, and only what came before it counts', () => {
  // The second action names a treasury on the empty slot 22. The third would follow on from the
  // first, from 14 to 15, so only the stop keeps it out.
  const { ok, steps, totals, blockers, finalProjectedState } = plan(RICH, [
    upgrade(21, 'treasury', 14),
    upgrade(22, 'treasury', 14),
    upgrade(21, 'treasury', 15),
  ]);
  expect(ok).toBe(false);
  expect(steps.map((step) => step.status)).toEqual(['planned', 'blocked', 'not-evaluated']);
  expect(steps[2]?.warnings).toEqual([{ code: 'not-evaluated' }]);
  expect(blockers).toMatchObject([{ code: 'building-identity-mismatch', actualBuildingKey: null }]);
  // One step was planned, so its cost alone makes up the total.
  expect(totals.wood).toBe(steps[0]?.cost.wood);
  expect(totals.timeScenarios.advertising25PercentReduction.buildTimeSeconds).toBe(totals.baseBuildTimeSeconds * 0.75);
  // The final village keeps the level planned before the blocked action.
  expect(finalProjectedState?.appliedSteps).toHaveLength(1);
});

describe('one action', () => {
  // Each row gives a name, a village, an action and the part of the resulting step that matters.
  test.each<[string, SlotPlan, BuildAction, object]>([
    ['the level it has', RICH, upgrade(21, 'treasury', 13), { status: 'no-op', blockers: [] }],
    ['a lower level', RICH, upgrade(21, 'treasury', 12), { blockers: [{ code: 'target-below-current' }] }],
    ['a level beyond the maximum', RICH, upgrade(21, 'treasury', 21), { blockers: [{ code: 'invalid-action' }] }],
    [
      'an unread level',
      { 21: ['treasury', null] },
      upgrade(21, 'treasury', 5),
      { blockers: [{ code: 'current-level-unknown' }] },
    ],
    ['a slot nobody knows', RICH, upgrade(30, 'treasury', 5), { blockers: [{ code: 'slot-not-found', slotId: 30 }] }],
    [
      'a field above 10 outside the capital',
      { 1: ['woodcutter', 9] },
      upgrade(1, 'woodcutter', 11),
      { blockers: [{ code: 'resource-field-effective-max-exceeded', effectiveMaxLevel: 10 }] },
    ],
    [
      'fields above 10 outside the capital',
      { 1: ['woodcutter', 9] },
      raiseFields('all', 11),
      { blockers: [{ code: 'resource-field-effective-max-exceeded', group: 'all', effectiveMaxLevel: 10 }] },
    ],
    ['fields the village lacks', RICH, raiseFields('wood', 5), { blockers: [{ code: 'resource-group-no-fields' }] }],
  ])('to %s', (_what, village, action, step) => {
    // toMatchObject lets other fields differ but compares array lengths, so a row that lists one
    // blocker also rules out a second.
    expect(plan(village, [action]).steps[0]).toMatchObject(step);
  });
});

describe('levels dearer than any storage', () => {
  // The granary is already at 20, so the second action has nothing to do; its no-op shows that the
  // plan went on past the treasury.
  const toTheTop = [upgrade(21, 'treasury', 20), upgrade(20, 'granary', 20)];

  test('are left out when asked to', () => {
    const { ok, steps } = plan(RICH, toTheTop, { truncateUnreachableCapacity: true });
    expect(ok).toBe(true);
    // From 13 the treasury gets levels 14 and 15. Level 16 is the first that needs more than the
    // 80000 a warehouse can hold.
    expect(steps[0]?.transitions.map(({ toLevel }) => toLevel)).toEqual([14, 15]);
    expect(steps[0]?.warnings).toMatchObject([
      { requestedTargetLevel: 20, truncatedTargetLevel: 15, storageBuildingKey: 'warehouse', maximumCapacity: 80000 },
    ]);
  });

  test('leave nothing to do when the next one is among them, and the plan goes on', () => {
    // Starting at 15, the cut leaves no level at all, yet this step does not count as blocked.
    const { ok, steps } = plan({ ...RICH, 21: ['treasury', 15] }, toTheTop, { truncateUnreachableCapacity: true });
    expect(ok).toBe(true);
    expect(steps.map((step) => step.status)).toEqual(['unreachable-capacity', 'no-op']);
  });

  test('block otherwise', () => {
    // Without the option, levels 14 and 15 are dropped as well, since an action is planned whole
    // or not at all.
    const { steps, storageAnalysis } = plan(RICH, toTheTop);
    expect(steps[0]).toMatchObject({ status: 'blocked', transitions: [] });
    // No level of a single warehouse would hold 92245, hence the null.
    expect(steps[0]?.blockers).toEqual([
      {
        code: 'warehouse-capacity-insufficient',
        requiredCapacity: 92245,
        availableCapacity: 80000,
        minimumSingleBuildingLevel: null,
      },
    ]);
    expect(storageAnalysis.warehouse.sufficientForAllPlannedTransitions).toBe(false);
  });

  test('stop a whole group at the lowest level that all its fields reach', () => {
    // Two field types are needed here, as their levels differ in price and one of them sets the
    // limit for both. Being the capital lifts the limit of 10 that would otherwise block the
    // action.
    const village: SlotPlan = { ...RICH, 1: ['woodcutter', 12], 2: ['cropland', 12] };
    const options = { truncateUnreachableCapacity: true, village: { isCapital: true } };
    const [step] = plan(village, [raiseFields('all', 20)], options).steps;
    // The fields take turns: both reach 13 before either goes to 14.
    expect(step?.transitions.map(({ slotId, toLevel }) => [slotId, toLevel])).toEqual([
      [1, 13],
      [2, 13],
      [1, 14],
      [2, 14],
    ]);
    expect(step?.warnings).toMatchObject([{ group: 'all', truncatedTargetLevel: 14 }]);
    expect(step?.warnings[0]).not.toHaveProperty('slotId');
  });
});

// The warehouse goes from 1 to 3 in one action. Level 3 must fit the 1700 that level 2 provides,
// so 1700 passes and 1701 is one too many.
test.each([
  { wood: 1700, status: 'planned' },
  { wood: 1701, status: 'blocked' },
])('a warehouse level that costs $wood is $status by the 1700 of the level before', ({ wood, status }) => {
  // The spreads copy the entry and the changed row, so the shared catalog keeps its prices for the
  // other tests.
  const catalog = getBuildingCatalog().map((entry) => ({
    ...entry,
    levels: entry.levels?.map((row) => (entry.key === 'warehouse' && row.level === 3 ? { ...row, wood } : row)),
  }));
  expect(plan({ 19: ['warehouse', 1] }, [upgrade(19, 'warehouse', 3)], { catalog }).steps[0]?.status).toBe(status);
});

// An observed capacity of 0 counts as unknown, just like a missing one. The last row is known but
// too small for the next level.
test.each([
  { warehouse: 0, granary: 9000, code: 'warehouse-capacity-unknown' },
  { warehouse: 9000, code: 'granary-capacity-unknown' },
  { warehouse: 300, granary: 9000, code: 'warehouse-capacity-insufficient' },
])('what the page shows counts instead of the slots: $code', ({ code, ...observedStorageCapacity }) => {
  // The rest object holds just the capacities a row lists, so the granary stays absent in the
  // second row.
  const { blockers } = plan({ 19: ['warehouse', 5] }, [upgrade(19, 'warehouse', 6)], { observedStorageCapacity });
  expect(blockers).toMatchObject([{ code }]);
});

// The expected pairs are slot and new level. With all fields, the lower levels go first and slot
// 4, already at 4, is left out. With wood, the clay pit at 0 is ignored and slot 1 is finished
// before slot 3 starts.
test.each<['all' | 'wood', SlotPlan, number, number[][]]>([
  [
    'all',
    { 1: ['woodcutter', 2], 2: ['clayPit', 2], 3: ['ironMine', 3], 4: ['cropland', 4] },
    4,
    [
      [1, 3],
      [2, 3],
      [1, 4],
      [2, 4],
      [3, 4],
    ],
  ],
  [
    'wood',
    { 1: ['woodcutter', 2], 2: ['clayPit', 0], 3: ['woodcutter', 1] },
    3,
    [
      [1, 3],
      [3, 2],
      [3, 3],
    ],
  ],
])('raises the fields of "%s" in order', (group, village, targetLevel, order) => {
  const [step] = plan(village, [raiseFields(group, targetLevel)]).steps;
  expect(step?.transitions.map(({ slotId, toLevel }) => [slotId, toLevel])).toEqual(order);
});

test('constructs on the slots that earlier constructions left free', () => {
  const construct = (buildingKey: string): BuildAction => ({
    type: 'construct-building',
    buildingKey,
    targetLevel: 1,
    slotPreference: { mode: 'auto' },
  });
  // Two free slots for three constructions: the first two take 22 and 30, and the last finds none.
  const village: SlotPlan = { 21: ['mainBuilding', 1], 22: null, 30: null };
  const { steps } = plan(village, ['granary', 'cranny', 'embassy'].map(construct));
  // The blocked step has no transitions, which gives the undefined.
  expect(steps.map((step) => step.transitions[0]?.slotId)).toEqual([22, 30, undefined]);
  expect(steps[2]?.blockers).toMatchObject([{ code: 'no-compatible-slot' }]);
});

test('a step holds its own copy of the action', () => {
  // The literal type is needed because the object is declared apart from the call; as a plain
  // string it would not fit the action union.
  const action = { type: 'upgrade-building-to-level' as const, slotId: 21, buildingKey: 'treasury', targetLevel: 14 };
  const [step] = plan(RICH, [action]).steps;
  expect(step?.sourceAction).toEqual(action);
  // A later change to the caller's action object therefore doesn't replace what the step recorded.
  expect(step?.sourceAction).not.toBe(action);
});
