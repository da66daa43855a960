/*
 * Checks the rules that decide whether a building can be constructed, from single rules up to the
 * answers for whole villages. The first tests feed hand-made or catalog entries and a fixture
 * village straight into the evaluator. The later ones go through the wrappers for reconciled and
 * projected states, which add the handling of partial reads and planned buildings. A slot plan
 * maps a slot id to a building with its level, or to null for an empty slot.
 */
import { expect, test } from 'vitest';
import type { BuildingCatalogEntry } from '../../../game/catalog/buildingCatalog.ts';
import { getBuildingCatalogEntryByKey } from '../../../game/catalog/buildingCatalog.ts';
import type { VillageState } from './availabilityVillageState.ts';
import {
  buildAvailabilityByVillageId,
  evaluateBuildingAvailability,
  evaluateBuildingAvailabilityFromProjectedState,
  evaluateBuildingAvailabilityFromReconciledState,
} from './buildingAvailability.ts';
import { applyProjectedBuildingLevel, projectedVillage, reconciledVillage, type SlotPlan } from './village.fixture.ts';

/**
 * The base village: a field and the centre have been read, and slot 20 is empty, so placement adds
 * no blocker unless a test changes that.
 */
const FREE: SlotPlan = { 1: ['woodcutter', 10], 19: ['mainBuilding', 5], 20: null };

/**
 * An entry without restrictions or prerequisites, so that each blocker in an answer comes from
 * what the test itself added.
 */
function hut(more: Partial<BuildingCatalogEntry> = {}): BuildingCatalogEntry {
  return { gid: 99, key: 'hut', maxLevel: 20, isResourceField: false, singleInstance: true, ...more };
}

/**
 * Flattens the answer to the status followed by the blocker codes in their order. One comparison
 * thus also catches a surplus, missing or misplaced blocker.
 */
function evaluate(entry: BuildingCatalogEntry, villageState: VillageState, context = {}) {
  const { status, blockers } = evaluateBuildingAvailability({ catalogEntry: entry, villageState, context });
  return [status, ...blockers.map(({ code }) => code)];
}

// The first string of an answer is the status and the rest are blocker codes, which is why
// 'already-built' can stand twice in a row. In the full village it also outranks
// 'no-compatible-slot', although that blocker comes first in the list.
test.each<[why: string, entry: BuildingCatalogEntry, plan: SlotPlan, context: object, ...answer: string[]]>([
  ['nothing speaks against it', hut(), FREE, {}, 'available'],
  ['it stands', hut(), { ...FREE, 21: ['hut', 1] }, {}, 'already-built', 'already-built'],
  ['its level 0 is no building yet', hut(), { ...FREE, 21: ['hut', 0] }, {}, 'available'],
  [
    'it stands in a full village',
    hut(),
    { 19: ['hut', 1] },
    {},
    'already-built',
    'no-compatible-slot',
    'already-built',
  ],
  ['the village is full', hut(), { 19: ['smithy', 1] }, {}, 'not-possible-here', 'no-compatible-slot'],
  ['only the special slots are free', hut(), { 39: null, 40: null }, {}, 'locked', 'placement-unknown'],
  ['the village centre was not read', hut(), { 1: ['woodcutter', 1] }, {}, 'locked', 'placement-unknown'],
  [
    'nobody knows whether several may stand',
    hut({ singleInstance: undefined }),
    { ...FREE, 21: ['hut', 1] },
    ...([{}, 'locked', 'multiplicity-unknown'] as const),
  ],
])('%s', (_why, entry, plan, context, ...answer) => {
  expect(evaluate(entry, reconciledVillage(plan), context)).toEqual(answer);
});

const forTeutons = hut({ restrictions: { tribesAllowed: ['teuton'] } });
const forCapitals = hut({ restrictions: { capital: 'required' } });
const outsideCapitals = hut({ restrictions: { capital: 'forbidden' } });

// The number 2 and the name 'teuton' are both accepted, but 'Teuton' and '2' are not converted and
// count as unknown. The last row shows that an unknown capital status does not matter to a
// building without a capital rule.
test.each([
  [forTeutons, { tribe: 2 }, ['available']],
  [forTeutons, { tribe: 'teuton' }, ['available']],
  [forTeutons, { tribe: 'gaul' }, ['not-possible-here', 'tribe-not-allowed']],
  [forTeutons, { tribe: 'Teuton' }, ['locked', 'tribe-unknown']],
  [forTeutons, { tribe: '2' }, ['locked', 'tribe-unknown']],
  [forTeutons, { tribe: 4 }, ['locked', 'tribe-unknown']],
  [forCapitals, { isCapital: true }, ['available']],
  [forCapitals, { isCapital: false }, ['not-possible-here', 'capital-required']],
  [forCapitals, { isCapital: null }, ['locked', 'capital-unknown']],
  [outsideCapitals, { isCapital: true }, ['not-possible-here', 'capital-forbidden']],
  [hut(), { isCapital: null }, ['available']],
])('rules of tribe and capital %#', (entry, context, answer) => {
  expect(evaluate(entry, reconciledVillage(FREE), context)).toEqual(answer);
});

const granary = getBuildingCatalogEntryByKey('granary');

// The highest standing level decides: 3 and 20 pass, 3 and 19 are refused with 19 as the observed
// level. One unread level makes the answer unknown, even beside a granary of level 20.
test.each([
  { levels: [3, 20], blocker: null },
  { levels: [3, 19], blocker: { code: 'additional-instance-threshold', requiredLevel: 20, observedLevel: 19 } },
  { levels: [0], blocker: { code: 'additional-instance-threshold', requiredLevel: 20, observedLevel: 0 } },
  { levels: [20, null], blocker: { code: 'multiplicity-unknown', field: 'additional-instance-threshold' } },
])('a further granary beside those at $levels', ({ levels, blocker }) => {
  // The granaries go on slots 30, 31 and so on, which leaves slot 20 empty and keeps placement out
  // of the answer.
  const granaries = Object.fromEntries(levels.map((level, index) => [30 + index, ['granary', level] as const]));
  const { blockers } = evaluateBuildingAvailability({
    catalogEntry: granary,
    villageState: reconciledVillage({ ...FREE, ...granaries }),
  });
  // Only the listed fields of the blocker are compared, but the array must match in length, so no
  // other rule may have objected.
  expect(blockers).toEqual(blocker ? [expect.objectContaining(blocker)] : []);
});

test('names each missing prerequisite with the level it has', () => {
  const sawmill = getBuildingCatalogEntryByKey('sawmill');
  const blockersIn = (plan: SlotPlan) =>
    evaluateBuildingAvailability({ catalogEntry: sawmill, villageState: reconciledVillage(plan) }).blockers;
  const of = { type: 'prerequisite' };
  // Level 9 of 10 is a level too low. The main building counts as level 0, and so as missing,
  // because the centre was read and does not show it.
  expect(blockersIn({ 1: ['woodcutter', 9], 20: null })).toEqual([
    { ...of, code: 'prerequisite-level', buildingKey: 'woodcutter', requiredLevel: 10, observedLevel: 9 },
    { ...of, code: 'prerequisite-missing', buildingKey: 'mainBuilding', requiredLevel: 5, observedLevel: 0 },
  ]);
  // Here the plan holds no resource field at all, so the woodcutter's level is unknown instead of
  // 0.
  expect(blockersIn({ 19: ['mainBuilding', 5], 20: null })).toEqual([
    {
      type: 'unknown-context',
      code: 'prerequisite-observation-unknown',
      field: 'prerequisite',
      buildingKey: 'woodcutter',
    },
  ]);
});

test('a forbidden neighbour outside the catalog is found, or feared where a building is unidentified', () => {
  const entry = hut({ restrictions: { notWithGid: [40, 44] } });
  const { slots } = reconciledVillage(FREE);
  // An occupied ordinary slot without a catalog key. The two variants below differ in the gid: one
  // has the forbidden 40, the other has none and could be anything.
  const unidentified = { ...slots[1], slotId: 21, special: false, empty: false, buildingKey: null, observedLevel: 1 };
  const wonder = { ...unidentified, slotId: 22, gid: 40 };
  const stranger = { ...unidentified, gid: null };
  const UNKNOWN = 'conflict-observation-unknown';
  expect(evaluate(entry, { slots })).toEqual(['available']);
  // The certain hit on 40 silences the doubt about the stranger, and nothing is said of 44.
  expect(evaluate(entry, { slots: [...slots, stranger, wonder] })).toEqual(['not-possible-here', 'building-conflict']);
  // With no certain hit there is one unknown blocker for each forbidden gid, 40 and 44, hence the
  // code twice.
  expect(evaluate(entry, { slots: [...slots, stranger] })).toEqual(['locked', UNKNOWN, UNKNOWN]);
});

test('the rally point and the walls never go on an ordinary slot', () => {
  for (const key of ['rallyPoint', 'cityWall']) {
    // Slots 20, 39 and 40 are all empty here, so the refusal cannot come from a lack of room.
    const { status } = evaluateBuildingAvailability({
      catalogEntry: getBuildingCatalogEntryByKey(key),
      villageState: reconciledVillage({ ...FREE, 39: null, 40: null }),
      context: { tribe: 'roman' },
    });
    expect(status, key).toBe('not-possible-here');
  }
});

test('resource fields are not judged here, and no building at all is an error', () => {
  // No village state is passed, because the answer for a resource field is given before the
  // village is looked at.
  expect(evaluateBuildingAvailability({ catalogEntry: getBuildingCatalogEntryByKey('cropland') })).toEqual({
    status: 'locked',
    mode: 'resource-field',
    blockers: [
      { type: 'unknown-context', code: 'resource-field-placement-unknown', field: 'resource-field-placement-mode' },
    ],
  });
  expect(() => evaluateBuildingAvailability({ catalogEntry: null })).toThrow(
    'evaluateBuildingAvailability requires a catalogEntry.',
  );
});

test('a partial read leaves everything unknown, but no certain rule', () => {
  // The slots are as good as in the other tests; only the flag differs. This shows that an
  // incomplete state is set aside as a whole, not used for the slots it does hold.
  const reconciledState = { ...reconciledVillage(FREE), complete: false, warnings: ['half'] };
  const entry = hut({
    restrictions: { conflictsWith: ['barn'] },
    prerequisites: [
      { buildingKey: 'smithy', level: 1 },
      { buildingKey: 'academy', level: 1 },
    ],
  });
  const answer = evaluateBuildingAvailabilityFromReconciledState({ catalogEntry: entry, reconciledState });
  expect(answer.status).toBe('locked');
  expect(answer.observation).toEqual({ complete: false, warnings: ['half'] });
  // The codes follow the order of the rules: conflict, placement, single instance, then one for
  // each prerequisite.
  expect(answer.blockers.map(({ code }) => code)).toEqual([
    'conflict-observation-unknown',
    'placement-unknown',
    'observation-unknown',
    'prerequisite-observation-unknown',
    'prerequisite-observation-unknown',
  ]);
  const village = { isCapital: false };
  const capitalOnly = { catalogEntry: forCapitals, reconciledState, village };
  // The capital rule needs no slots, so it still excludes the building for certain after a partial
  // read.
  expect(evaluateBuildingAvailabilityFromReconciledState(capitalOnly).status).toBe('not-possible-here');
});

test('planned buildings count as standing', () => {
  // Two slots are empty at the start, so one is left after the cranny has taken slot 20. Without
  // slot 21 the embassy would fail for lack of room.
  const start = projectedVillage({ ...FREE, 21: null });
  const planned = applyProjectedBuildingLevel(start, { slotId: 20, buildingKey: 'cranny', targetLevel: 1 }).state;
  const statusOf = (key: string, projectedState = planned) =>
    evaluateBuildingAvailabilityFromProjectedState({ catalogEntry: getBuildingCatalogEntryByKey(key), projectedState })
      .status;
  expect(statusOf('cranny', start)).toBe('available');
  expect(statusOf('cranny')).toBe('locked');
  expect(statusOf('embassy')).toBe('available');
  // The same plan marked incomplete no longer proves anything, so 'available' falls back to
  // 'locked'.
  expect(statusOf('embassy', planned && { ...planned, complete: false })).toBe('locked');
});

test('answers every building of every village that was read', () => {
  // Village 7 is read and listed, 8 is listed nowhere and has no state, and 9 is read but missing
  // from the list of villages.
  const availability = buildAvailabilityByVillageId({
    reconciledStateByVillageId: { 7: reconciledVillage(FREE), 8: null, 9: reconciledVillage(FREE) },
    villages: [{ id: 7, isCapital: true }],
    tribe: 3,
  });
  expect(Object.keys(availability)).toEqual(['7', '9']);
  // One answer for each catalog key, so this number has to change whenever the catalog gains or
  // loses a building.
  expect(Object.keys(availability['7'] ?? {})).toHaveLength(38);
  expect(availability['7']?.stonemasonsLodge?.status).toBe('available');
  // Nothing marks village 9 as capital or not, and that alone blocks a building with a capital
  // rule.
  expect(availability['9']?.stonemasonsLodge?.blockers.map(({ code }) => code)).toEqual(['capital-unknown']);
});
