/*
 * Tests the template simulation and the template validator. The simulation cases wrap a few steps
 * in a template and run it on a small projected village, either the shared one or a variation of
 * it, and then compare statuses, concrete actions and blockers. The last table feeds the validator
 * sound and broken templates and expects exact lists of error codes. Many expected slots follow
 * from the levels in `VILLAGE`, so changing a level there changes the results.
 */
import { expect, test } from 'vitest';
import { projectedVillage, type SlotPlan } from '../village/village.fixture.ts';
import { type BuildTemplate, type BuildTemplateStep, validateBuildTemplate } from './buildTemplate.ts';
import { validateBuildTemplatePreviewInput } from './simulationRecords.ts';
import { simulateBuildTemplate } from './templateSimulation.ts';

/**
 * Each slot id has a building and its level, or null when the slot is empty. Slots 2 and 3 share
 * level 7 on purpose for the tests: that tie shows which field is taken first.
 */
const VILLAGE: SlotPlan = {
  1: ['woodcutter', 5],
  2: ['woodcutter', 7],
  3: ['clayPit', 7],
  4: ['ironMine', 2],
  5: ['cropland', 2],
  19: ['warehouse', 8],
  20: ['granary', 8],
  26: ['mainBuilding', 5],
  30: null,
  31: null,
  39: ['rallyPoint', 1],
  40: null,
};

const template = (...steps: readonly BuildTemplateStep[]): BuildTemplate => ({
  id: 'plan',
  name: 'Plan',
  schemaVersion: 3,
  tribeApplicability: 'any',
  steps,
});
const building = (buildingKey: string, targetLevel: number, slotId?: number): BuildTemplateStep => ({
  id: `${buildingKey}-${targetLevel}`,
  type: 'building',
  buildingKey,
  slotPreference: slotId === undefined ? { mode: 'auto' } : { mode: 'fixed', slotId },
  targetLevel,
});
/**
 * `count` is left out altogether when it isn't given, since a step without it means the whole
 * group and not a number of fields.
 */
const fields = (group: 'all' | 'wood', targetLevel: number, count?: number): BuildTemplateStep => ({
  id: 'fields',
  type: 'resource-group',
  group,
  targetLevel,
  ...(count !== undefined && { count }),
});
const note: BuildTemplateStep = { id: 'note', type: 'note', text: 'Found a village' };
const simulateIn = (village: SlotPlan, ...steps: readonly BuildTemplateStep[]) =>
  simulateBuildTemplate(template(...steps), projectedVillage(village), {
    village: { isCapital: false },
    tribe: 'gaul',
  });
const simulate = (...steps: readonly BuildTemplateStep[]) => simulateIn(VILLAGE, ...steps);

test('takes each step on the village the steps before left', () => {
  // The first embassy step constructs on slot 30, and the second finds that embassy there and
  // upgrades it. The main building stands at 5, so a target of 4 is already met.
  const result = simulate(
    building('embassy', 2),
    building('embassy', 3),
    note,
    building('mainBuilding', 4),
    building('rallyPoint', 2, 39),
    building('palisade', 1, 40),
    building('embassy', 5),
  );
  expect(result.steps.map((step) => step.status)).toEqual([
    'planned',
    'planned',
    'note',
    'already-satisfied',
    'planned',
    'blocked',
    'not-evaluated',
  ]);
  // What was planned before the blocked step stays in the result, although the result as a whole
  // isn't ok.
  expect(result.concreteActions).toMatchObject([
    { type: 'construct-building', slotId: 30, targetLevel: 2, templateStepId: 'embassy-2', expandedIndex: null },
    { type: 'upgrade-building-to-level', slotId: 30, targetLevel: 3 },
    { type: 'upgrade-building-to-level', slotId: 39, targetLevel: 2 },
  ]);
  expect(result).toMatchObject({ ok: false, blockers: [{ stepIndex: 5, code: 'building-identity-mismatch' }] });
  // The result goes through JSON first, so it has to stay valid after being stored or sent as
  // text.
  expect(validateBuildTemplatePreviewInput(JSON.parse(JSON.stringify(result)))).toBe(true);
});

test('raises fields of all types together', () => {
  const { concreteActions } = simulate(fields('all', 6));
  // Slots 2 and 3 are at 7 and need nothing for level 6, so only 1, 4 and 5 are listed, all in a
  // single action.
  expect(concreteActions).toMatchObject([
    { group: 'all', affectedSlotIds: [1, 4, 5], expandedIndex: 0, sourceGroup: 'all', targetLevel: 6 },
  ]);
});

test('raises only the highest fields of a group when they are counted', () => {
  const { steps, concreteActions } = simulate(fields('all', 8, 2));
  // Both fields stand at level 7, and the lower slot id goes first.
  expect(steps[0]?.expandedSteps?.map(({ slotId, status }) => [slotId, status])).toEqual([
    [2, 'planned'],
    [3, 'planned'],
  ]);
  expect(concreteActions).toMatchObject([
    { type: 'upgrade-resource-field-to-level', slotId: 2, buildingKey: 'woodcutter', sourceGroup: 'all' },
    { type: 'upgrade-resource-field-to-level', slotId: 3, buildingKey: 'clayPit', expandedIndex: 1 },
  ]);
  // Only slots 1 and 2 hold woodcutters, so three wood fields can't be chosen.
  expect(simulate(fields('wood', 8, 3)).blockers).toMatchObject([
    { code: 'resource-group-count-exceeds-fields', details: { group: 'wood', count: 3, fieldCount: 2 } },
  ]);
});

test('counted fields go up together or not at all', () => {
  // The clay pit at 9 is now the highest field and is planned before the woodcutter at 7, whose
  // part is then blocked.
  const village: SlotPlan = { ...VILLAGE, 3: ['clayPit', 9], 19: ['warehouse', 9] };
  const [step] = simulateIn(village, fields('all', 10, 2)).steps;
  expect(step?.expandedSteps?.map(({ slotId, status }) => [slotId, status])).toEqual([
    [3, 'planned'],
    [2, 'blocked'],
  ]);
  // The first part is still shown as planned, but the step as a whole hands on none of its work,
  // and its state is the one from before the step.
  expect(step).toMatchObject({ status: 'blocked', concreteActions: [], transitions: [] });
  expect(step?.resultingProjectedState.appliedSteps).toEqual([]);
});

const valid = template(building('embassy', 2));

// Each row has the expected codes, in order, and the subject. The lists are compared exactly, so
// an extra error fails a row too, and the rows with an empty list must pass without errors.
test.each<[string[], object]>([
  [[], valid],
  [[], template({ ...building('woodcutter', 5, 3) }, note, fields('wood', 3, 2))],
  [['template-invalid'], []],
  [['id-invalid', 'name-invalid'], { ...valid, id: 'a b', name: '  ' }],
  [['schema-version-unsupported'], { ...valid, schemaVersion: 4 }],
  [['unsupported-field'], { ...valid, schemaVersion: 1, finishWithGold: true }],
  [['gold-mark-invalid'], { ...valid, finishWithGold: 'yes' }],
  [['step-id-duplicate'], template(building('embassy', 2), building('embassy', 2))],
  [['step-type-invalid'], { ...template(note), schemaVersion: 2 }],
  [['step-unsupported-field'], { ...template(fields('wood', 3, 2)), schemaVersion: 2 }],
  [['count-invalid'], template(fields('wood', 3, 0))],
  [['note-text-invalid'], template({ ...note, textKey: 'notes.found' })],
  [['slot-preference-invalid'], template(building('rallyPoint', 1, 25))],
  [['slot-preference-invalid'], template(building('embassy', 1, 39))],
  [['slot-preference-invalid'], template(building('embassy', 1, 3))],
  [['building-key-invalid', 'target-level-invalid'], template(building('castle', 0))],
])('finds %j', (codes, subject) => {
  expect(validateBuildTemplate(subject).errors.map((error) => error.code)).toEqual(codes);
});
