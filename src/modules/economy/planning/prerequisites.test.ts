/*
 * Checks how resolveBuildPrerequisites extends a construction with the levels it needs first, and
 * what it reports when there is nothing to add or no way through. Villages are slot plans spread
 * from two bases, one with empty slots only and one that also has storages and a rally point.
 * outline reduces the proposed rows to building and level, so their order can be compared as plain
 * text.
 */
import { expect, test } from 'vitest';
import type { BuildAction } from '../../../game/catalog/buildAction.ts';
import { projectedVillage, type SlotPlan } from '../village/village.fixture.ts';
import { resolveBuildPrerequisites } from './prerequisites.ts';

/**
 * Slots without a building, so that constructions have somewhere to go.
 */
const EMPTY = { 30: null, 31: null, 32: null, 33: null, 34: null } as const;
/**
 * Storages at level 10 keep storage rows out of the tests that are about prerequisites alone.
 */
const STORED: SlotPlan = { ...EMPTY, 19: ['warehouse', 10], 20: ['granary', 10], 39: ['rallyPoint', 1] };

const construct = (buildingKey: string, targetLevel = 1): BuildAction => ({
  type: 'construct-building',
  buildingKey,
  targetLevel,
  slotPreference: { mode: 'auto' },
});
const resolve = (buildingKey: string, village: SlotPlan, targetLevel = 1) =>
  resolveBuildPrerequisites({
    action: construct(buildingKey, targetLevel),
    projectedState: projectedVillage(village),
    village: { isCapital: false },
    tribe: 'roman',
  });
/**
 * Storage rows and prerequisite rows name their building and target level differently, so each
 * kind is read through its own fields.
 */
const outline = ({ proposedPrerequisiteSequence: rows }: ReturnType<typeof resolve>) =>
  rows.map((row) =>
    row.kind === 'storage' ? `${row.storageBuildingKey} ${row.targetLevel}` : `${row.buildingKey} ${row.toLevel}`,
  );

// The first embassy can be built at once. The second asks for level 20 in a village without
// storages, and the plan for the sawmill gives no woodcutter field, although the sawmill needs
// one.
test.each<[string, string, SlotPlan, number, string]>([
  ['already-buildable', 'embassy', { ...STORED, 26: ['mainBuilding', 1] }, 1, 'planned'],
  ['non-prerequisite-blocker', 'embassy', { ...EMPTY, 26: ['mainBuilding', 1] }, 20, 'blocked'],
  ['observation-unknown', 'sawmill', { ...EMPTY, 26: ['mainBuilding', 5] }, 1, 'blocked'],
])('%s: nothing to propose for %s', (reason, buildingKey, village, targetLevel, status) => {
  const expansion = resolve(buildingKey, village, targetLevel);
  expect(expansion.readiness).toEqual({ isExpansionReady: reason === 'already-buildable', reason });
  expect(expansion).toMatchObject({ baseline: { status }, proposedPrerequisiteSequence: [], missingPrerequisites: [] });
  // Nothing was proposed to clear the way, so a blocked baseline leaves no resulting village.
  expect(expansion.resultingProjectedState === null).toBe(status === 'blocked');
});

test('raises what stands and constructs what is missing, deepest need first', () => {
  const expansion = resolve('smithy', { ...STORED, 26: ['mainBuilding', 1] });
  expect(expansion.ok).toBe(true);
  // Each row is one level. The academy needs the barracks at 3, so all three barracks levels come
  // before it, and the main building is raised from 1 to 3 ahead of both.
  expect(outline(expansion)).toEqual([
    'mainBuilding 2',
    'mainBuilding 3',
    'barracks 1',
    'barracks 2',
    'barracks 3',
    'academy 1',
  ]);
  // The barracks are not among the nodes, although the proposal contains them; they show up in the
  // edge that starts at the academy.
  expect(expansion.dependencyGraph.nodes).toEqual([
    { buildingKey: 'mainBuilding', requiredLevel: 3 },
    { buildingKey: 'academy', requiredLevel: 1 },
  ]);
  expect(expansion.dependencyGraph.edges).toContainEqual({ from: 'academy', to: 'barracks', requiredLevel: 3 });
  expect(expansion.proposedOriginalStep).toMatchObject({ status: 'planned', transitions: [{ buildingKey: 'smithy' }] });
  // Six prerequisite levels and the smithy itself make seven applied steps.
  expect(expansion.resultingProjectedState?.appliedSteps).toHaveLength(7);
});

test('puts the storage that a prerequisite needs before it, and the storage of the building itself last', () => {
  const village: SlotPlan = { ...EMPTY, 26: ['mainBuilding', 9] };
  const expansion = resolve('treasury', village);
  expect(expansion.readiness.reason).toBe('expansion-resolved');
  // The main building needs one more level and gets no storage row before it. The village has no
  // storages, so the warehouse is then built up from 1 to 4 one level at a time, while a single
  // granary level is enough.
  expect(outline(expansion)).toEqual([
    'mainBuilding 10',
    'warehouse 1',
    'warehouse 2',
    'warehouse 3',
    'warehouse 4',
    'granary 1',
  ]);
});

test('a field cannot be raised as a building, and the way there is told', () => {
  const village: SlotPlan = { ...STORED, 1: ['woodcutter', 3], 26: ['mainBuilding', 4] };
  const expansion = resolve('sawmill', village);
  expect(expansion.readiness.reason).toBe('prerequisite-unresolved');
  // The field stands at 3 and the sawmill wants 10. The planner's invalid-action stays readable
  // inside the two blockers wrapped around it, so the cause can be traced from the outside in.
  expect(expansion.blockers).toMatchObject([
    {
      code: 'prerequisite-dependency-nested-unresolved',
      buildingKey: 'woodcutter',
      requiredLevel: 10,
      nestedBlocker: {
        code: 'prerequisite-dependency-candidate-blocked',
        plannerBlockers: [{ code: 'invalid-action' }],
      },
    },
  ]);
});

test('refuses what is no action, and a village that cannot be trusted', () => {
  const village = projectedVillage(STORED);
  // Calls the resolver directly, since the resolve helper builds its own village and could not
  // pass an altered one.
  const resolveFor = (action: BuildAction, projectedState: typeof village) =>
    resolveBuildPrerequisites({ action, projectedState });
  // An unknown building key is refused before anything is planned, hence the null baseline.
  expect(resolveFor(construct('castle'), village)).toMatchObject({
    baseline: null,
    readiness: { reason: 'invalid-input' },
    blockers: [{ code: 'prerequisite-dependency-action-invalid', errors: [{ code: 'building-key-unknown' }] }],
  });
  // The embassy is a valid action, so the incomplete village is the only ground for refusal.
  expect(resolveFor(construct('embassy'), { ...village, complete: false }).blockers).toEqual([
    { code: 'prerequisite-dependency-projected-state-invalid' },
  ]);
});
