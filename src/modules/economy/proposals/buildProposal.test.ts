/*
 * Exercises the path from a template and a village to a proposal, and from a reviewed digest to a
 * materialized plan. The first tests read the ids of the work entries, which show in what order
 * template steps, missing prerequisites and extra storage are planned. Later ones cover work that
 * is blocked, inputs that are refused, and the comparison of a plan with what was reviewed. The
 * small helpers keep each case down to its village and its steps.
 */
import { describe, expect, test } from 'vitest';
import type { BuildTemplateStep } from '../templates/buildTemplate.ts';
import { simulateBuildTemplate } from '../templates/templateSimulation.ts';
import { projectedVillage, type SlotPlan } from '../village/village.fixture.ts';
import {
  type BuildProposalInput,
  createExpandedBuildProposal,
  materializeApprovedBuildPlan,
  materializeReviewedBuildProposal,
} from './buildProposal.ts';

/**
 * Slots that are explicitly free, so that generated buildings have somewhere to go.
 */
const EMPTY = { 30: null, 31: null, 32: null, 33: null, 34: null, 35: null } as const;
/**
 * Both storages stand at level 20, which keeps storage steps out of the tests that are about
 * prerequisites.
 */
const STORED: SlotPlan = { ...EMPTY, 19: ['warehouse', 20], 20: ['granary', 20], 39: ['rallyPoint', 1] };

/**
 * The step id is the building key, which is why entry ids read like `original:embassy:building`. A
 * step without a slot leaves the choice to the planner.
 */
const building = (buildingKey: string, targetLevel: number, slotId?: number): BuildTemplateStep => ({
  id: buildingKey,
  type: 'building',
  buildingKey,
  slotPreference: slotId === undefined ? { mode: 'auto' } : { mode: 'fixed', slotId },
  targetLevel,
});

function input(village: SlotPlan, steps: readonly BuildTemplateStep[]): BuildProposalInput {
  return {
    template: { id: 'plan', name: 'Plan', schemaVersion: 1, tribeApplicability: 'any', steps },
    startingProjectedState: projectedVillage(village),
    context: { village: { isCapital: false }, tribe: 'gaul' },
    intendedServerHost: 'https://ts1.example.com',
    intendedVillageId: '7',
  };
}

/**
 * Throws only if there is no proposal at all. Work that is not `ok` still arrives inside a
 * proposal, so tests can look at its blockers.
 */
function workOf(village: SlotPlan, steps: readonly BuildTemplateStep[]) {
  const { proposal, error } = createExpandedBuildProposal(input(village, steps));
  if (!proposal) throw new Error(error?.code);
  const { work } = proposal.content;
  return { ...work, ids: work.entries.map((entry) => entry.id) };
}

test('a template that plans through takes one pass and keeps the village it started from', () => {
  const subject = input({ ...STORED, 26: ['mainBuilding', 3] }, [building('mainBuilding', 5), building('embassy', 2)]);
  const work = createExpandedBuildProposal(subject).proposal?.content.work;
  expect(work).toMatchObject({ ok: true, replayPassCount: 1, totals: { generatedTotals: { wood: 0 } } });
  // The planned levels, main building 5 and embassy 2, do not appear here: the resulting state
  // still equals the starting one.
  expect(work?.resultingProjectedState).toEqual(subject.startingProjectedState);
  expect(work?.entries.map((entry) => entry.id)).toEqual([
    'original:mainBuilding:building',
    'original:embassy:building',
  ]);
});

test('what a step lacks stands before it, after the steps before', () => {
  const { ok, ids, entries } = workOf({ ...STORED, 26: ['mainBuilding', 3] }, [
    building('embassy', 1),
    building('academy', 2),
    building('marketplace', 1),
  ]);
  expect(ok).toBe(true);
  // The academy needs barracks at level 3, which rise one level per entry. They stand directly
  // before the academy, not at the head of the plan.
  expect(ids).toEqual([
    'original:embassy:building',
    'generated:academy:prerequisite:barracks:slot31:0->1',
    'generated:academy:prerequisite:barracks:slot31:1->2',
    'generated:academy:prerequisite:barracks:slot31:2->3',
    'original:academy:building',
    'original:marketplace:building',
  ]);
  // The first barracks entry belongs to the academy step, since that step caused it; the barracks
  // have no template step of their own.
  expect(entries[1]).toMatchObject({
    owningTemplateStepId: 'academy',
    sourceTemplateId: 'plan',
    dependencyRelationship: { buildingKey: 'academy', requiredLevel: null },
  });
});

test('what a step lacks never takes a slot that the template names', () => {
  const { ok, ids } = workOf({ ...STORED, 26: ['mainBuilding', 3] }, [
    building('academy', 1, 30),
    building('embassy', 1, 31),
  ]);
  expect(ok).toBe(true);
  // Slots 30 and 31 are named by the steps, the second of them by a step that comes later, so the
  // barracks move on to 32.
  expect(ids[0]).toBe('generated:academy:prerequisite:barracks:slot32:0->1');
});

test('no storage is built for levels that the plan leaves out', () => {
  // The one generated entry is the main building level that the treasury needs. The target of 20
  // brings no warehouse or granary entry with it.
  expect(workOf({ ...STORED, 26: ['mainBuilding', 9] }, [building('treasury', 20)]).ids).toEqual([
    'generated:treasury:prerequisite:mainBuilding:slot26:9->10',
    'original:treasury:building',
  ]);
});

test('a building grows as far as the storage allows before more storage is asked for', () => {
  const village: SlotPlan = { 19: ['warehouse', 5], 20: ['granary', 10], 26: ['mainBuilding', 1] };
  // Warehouse level 5 carries the main building to 17, level 6 to 18 and level 7 to 19. Partial
  // climbs are marked with the level they reach; the entry that reaches the target has no such
  // suffix.
  expect(workOf(village, [building('mainBuilding', 19)]).ids).toEqual([
    'original:mainBuilding:building:segment-to-17',
    'generated:mainBuilding:storage:warehouse:slot19:5->6',
    'original:mainBuilding:building:segment-to-18',
    'generated:mainBuilding:storage:warehouse:slot19:6->7',
    'original:mainBuilding:building',
  ]);
});

test('a high level with missing prerequisites is reached in a young village too', () => {
  const { ok, blockers, entries } = workOf({ ...EMPTY, 26: ['mainBuilding', 1], 39: ['rallyPoint', 1] }, [
    building('academy', 20),
  ]);
  expect(blockers).toEqual([]);
  expect(ok).toBe(true);
  // This village starts without a warehouse or granary. The last entry must still carry the full
  // target, so a plan that stopped at a lower level would fail here.
  expect(entries.at(-1)).toMatchObject({ id: 'original:academy:building', action: { targetLevel: 20 } });
});

test('fields go up together as far as the storage allows before more storage is asked for', () => {
  const village: SlotPlan = {
    1: ['woodcutter', 0],
    2: ['clayPit', 3],
    3: ['ironMine', 0],
    4: ['cropland', 0],
    19: ['warehouse', 8],
    20: ['granary', 10],
  };
  const fields: BuildTemplateStep = { id: 'fields', type: 'resource-group', group: 'all', targetLevel: 10 };
  const { ok, ids, entries } = workOf(village, [fields]);
  expect(ok).toBe(true);
  // One entry covers the four fields although the clay pit starts at 3 and the others at 0.
  // Warehouse level 8 is enough up to field level 9; the last field level needs two more warehouse
  // levels, each its own entry.
  expect(ids).toEqual([
    'original:fields:0:segment-to-9',
    'generated:fields:storage:warehouse:slot19:8->9',
    'generated:fields:storage:warehouse:slot19:9->10',
    'original:fields:0',
  ]);
  // `expandedIndex` is the 0 that also stands in the entry id.
  expect(entries[0]?.action).toMatchObject({ group: 'all', affectedSlotIds: [1, 2, 3, 4], expandedIndex: 0 });
});

test('levels that a later warehouse brings within reach are not lost', () => {
  const { ok, ids } = workOf({ ...STORED, 26: ['mainBuilding', 10] }, [
    building('treasury', 20),
    building('warehouse', 20, 34),
    building('smithy', 1),
  ]);
  // `ok` does not mean that each target was reached: the treasury's last entry goes to 18, not to
  // 20.
  expect(ok).toBe(true);
  // The treasury comes first and gets as far as one warehouse allows. Once the second stands on
  // slot 34 it goes on to 18, before the smithy has its turn. Generated entries are filtered out
  // because only the order of the template's own steps matters here.
  expect(ids.filter((id) => id.startsWith('original:'))).toEqual([
    'original:treasury:building',
    'original:warehouse:building',
    'original:treasury:building:segment-to-18',
    'original:smithy:building',
  ]);
});

// An empty plan can mean two things: a warehouse already at its target is `ok`, while a treasury
// stuck at 15 is blocked. The embassy case names slot 19, where the warehouse stands. An unknown
// building makes the template as a whole invalid, so that blocker names no step.
test.each<[string, SlotPlan, BuildTemplateStep, object]>([
  ['nothing left to do', STORED, building('warehouse', 20), { ok: true, entries: [], blockers: [] }],
  [
    'nothing within reach of any storage',
    { ...STORED, 26: ['treasury', 15] },
    building('treasury', 20),
    { ok: false, blockers: [{ code: 'materialized-plan-nothing-reachable' }] },
  ],
  [
    'another building on the slot',
    STORED,
    building('embassy', 5, 19),
    {
      ok: false,
      resultingProjectedState: null,
      blockers: [{ stepId: 'embassy', code: 'building-identity-mismatch', subject: { buildingKey: 'embassy' } }],
    },
  ],
  [
    'a step that is none',
    STORED,
    building('castle', 5),
    { ok: false, blockers: [{ stepId: null, code: 'template-invalid' }] },
  ],
])('%s', (_what, village, step, work) => {
  expect(workOf(village, [step])).toMatchObject(work);
});

describe('refuses', () => {
  const subject = input(STORED, []);
  // Most cases break two things at once to fix the order of the checks: template before state,
  // state before host, host before village id.
  test.each<[string, Partial<BuildProposalInput>]>([
    ['materialized-plan-input-invalid', { template: null, startingProjectedState: null }],
    ['materialized-plan-projected-state-invalid', { startingProjectedState: null, intendedServerHost: '' }],
    ['expanded-proposal-server-host-required', { intendedServerHost: '', intendedVillageId: '' }],
    ['expanded-proposal-village-id-required', { intendedVillageId: '' }],
  ])('%s', (code, changes) => {
    const changed = { ...subject, ...changes };
    expect(createExpandedBuildProposal(changed)).toEqual({ ok: false, proposal: null, digest: null, error: { code } });
    // The digest 'x' matches nothing, yet the code is that of the bad input, so the inputs are
    // checked before digests are compared.
    const plan = materializeReviewedBuildProposal({ ...changed, reviewedProposalDigest: 'x' });
    expect(plan).toMatchObject({ ok: false, entries: [], blockers: [{ code }], error: { code } });
  });

  test('an approval without a reviewed digest', () => {
    const { error } = materializeReviewedBuildProposal({ ...subject, reviewedProposalDigest: '' });
    expect(error).toEqual({ code: 'materialized-plan-reviewed-proposal-invalid' });
  });
});

test('a changed proposal comes back and can be approved in its turn', () => {
  const subject = input({ ...STORED, 26: ['mainBuilding', 3] }, [building('mainBuilding', 5)]);
  // A digest that does not match yields the current proposal along with the refusal, so it can be
  // reviewed without another call.
  const { newProposal } = materializeReviewedBuildProposal({ ...subject, reviewedProposalDigest: 'outdated' });
  const reviewedProposalDigest = newProposal?.digest ?? '';
  // Passing only shows because the same input gives the same digest again; a digest that varied
  // between calls could never be approved.
  expect(materializeReviewedBuildProposal({ ...subject, reviewedProposalDigest })).toMatchObject({
    ok: true,
    reviewedProposalDigest,
    reviewedProposalServerHost: 'https://ts1.example.com',
    reviewedProposalVillageId: '7',
    error: null,
  });
});

test('a plan checked against a simulation alone never carries a reviewed digest', () => {
  const subject = input({ ...STORED, 26: ['mainBuilding', 3] }, [building('mainBuilding', 5)]);
  const { template, startingProjectedState, context } = subject;
  // The guard is there for the type, which allows a null template.
  const reviewedSimulationResult = template && simulateBuildTemplate(template, startingProjectedState, context);
  // The null digest matters further on: a plan without one is refused when an approval candidate
  // is made from it.
  expect(materializeApprovedBuildPlan({ ...subject, reviewedSimulationResult })).toMatchObject({
    ok: true,
    reviewedProposalDigest: null,
    freshSimulationResult: { ok: true },
  });
  // The main building now starts at 4 instead of 3. The new simulation succeeds by itself, and the
  // plan is refused because it no longer matches the reviewed one.
  const changed = { ...subject, startingProjectedState: projectedVillage({ ...STORED, 26: ['mainBuilding', 4] }) };
  expect(materializeApprovedBuildPlan({ ...changed, reviewedSimulationResult })).toMatchObject({
    ok: false,
    error: { code: 'materialized-plan-proposal-changed' },
    freshSimulationResult: { ok: true },
  });
});
