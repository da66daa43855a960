/*
 * Checks proposals for whole villages from end to end. The first tests expand the fixture's
 * template into a plan, replay it entry by entry through the planner, and compare the resulting
 * village with the catalog. The later ones take the digest of a reviewed proposal and show that an
 * approval holds for the same input only: reordered members leave it valid, while a changed
 * village, template, price or game world is refused.
 */
import { describe, expect, test } from 'vitest';
import type { BuildAction } from '../../../game/catalog/buildAction.ts';
import { getBuildingCatalog, getBuildingCatalogEntryByKey } from '../../../game/catalog/buildingCatalog.ts';
import { SUPPORTED_TRIBES } from '../../../game/catalog/catalogTribe.ts';
import type { ConcreteBuildAction } from '../../../game/catalog/concreteBuildAction.ts';
import { isRecord } from '../../../utils/readers.ts';
import { planSingleAction } from '../planning/buildPlanner.ts';
import { evaluateBuildingAvailabilityFromProjectedState } from '../village/buildingAvailability.ts';
import { getProjectedBuildingLevel } from '../village/projectedVillageState.ts';
import { getAggregateStorageCapacity } from '../village/storageCapacity.ts';
import { applyProjectedBuildingLevel } from '../village/village.fixture.ts';
import { createApprovalCandidate, createApprovalRecord, validateApprovalRecord } from './approvalBinding.ts';
import {
  type BuildProposalInput,
  createExpandedBuildProposal,
  materializeReviewedBuildProposal,
} from './buildProposal.ts';
import { wholeVillage, wholeVillageBuildings } from './wholeVillage.fixture.ts';

const villages = SUPPORTED_TRIBES.flatMap((tribe) => [
  { tribe, place: 'capital', isCapital: true },
  { tribe, place: 'village', isCapital: false },
]);

test.each(villages)('fills a new $tribe $place, each entry buildable in its turn', ({ tribe, isCapital }) => {
  const input = wholeVillage(tribe, isCapital);
  const work = createExpandedBuildProposal(input).proposal?.content.work;
  // This also fails when there is no proposal at all, so the fallback to an empty list below
  // cannot hide a missing plan.
  expect(work?.blockers).toEqual([]);

  // The replay begins at the state the proposal began at and hands each result to the next entry.
  // An entry that comes before its prerequisite or its storage is therefore not planned, and the
  // message names its id.
  let state = input.startingProjectedState;
  for (const { id, action } of work?.entries ?? []) {
    const planned = planSingleAction(toBuildAction(action), state, input.context);
    expect(planned.step.status, id).toBe('planned');
    state = planned.state;
  }

  // Capacity is taken after the whole replay, because the plan itself raises the warehouses.
  const affordable = getAggregateStorageCapacity(
    state,
    'warehouse',
    getBuildingCatalogEntryByKey('warehouse'),
  ).capacity;
  for (const buildingKey of wholeVillageBuildings(tribe, isCapital)) {
    const levels = getBuildingCatalogEntryByKey(buildingKey)?.levels ?? [];
    // A level counts as reachable when its dearest resource fits into the warehouse: a row of 100,
    // 120, 90 and 40 needs room for 120. The number of such rows can stand for the highest level
    // only while they run without a gap from level 1.
    const reachable = levels.filter((row) => Math.max(row.wood, row.clay, row.iron, row.crop) <= (affordable ?? 0));
    expect(getProjectedBuildingLevel(state, buildingKey), buildingKey).toBe(reachable.length);
  }
  const stillPossible = getBuildingCatalog().filter((catalogEntry) => {
    const subject = { catalogEntry, projectedState: state, ...input.context };
    return evaluateBuildingAvailabilityFromProjectedState(subject).status === 'available';
  });
  expect(stillPossible).toEqual([]);
});

test.each(SUPPORTED_TRIBES)('fills a %s village asked for from the last building to the first, too', (tribe) => {
  const input = wholeVillage(tribe, false);
  // The copy is needed because `reverse` works in place and would turn the input's own steps
  // round. The fields now come last, and the warehouse just before them.
  const template = { ...input.template, steps: [...input.template.steps].reverse() };
  const work = createExpandedBuildProposal({ ...input, template }).proposal?.content.work;
  expect(work?.blockers).toEqual([]);
});

test.each(SUPPORTED_TRIBES)('the two villages of a %s account leave no building out', (tribe) => {
  const built = new Set([...wholeVillageBuildings(tribe, true), ...wholeVillageBuildings(tribe, false)]);
  // An entry without a tribe restriction counts as allowed for the tribe under test.
  const missing = getBuildingCatalog().filter(
    ({ key, isResourceField, restrictions }) =>
      !built.has(key) && !isResourceField && (restrictions?.tribesAllowed ?? [tribe]).includes(tribe),
  );
  // A wall's slot is never built on, and only one palace may stand in a whole account.
  const wall = { roman: 'cityWall', teuton: 'earthWall', gaul: 'palisade' }[tribe];
  // The order matters here: the filter keeps the catalog's order, in which the palace comes before
  // the walls.
  expect(missing.map(({ key }) => key)).toEqual(['palace', wall]);
});

describe('the approval of a reviewed proposal', () => {
  const input = wholeVillage('roman', false);
  const { template, startingProjectedState: village, context } = input;
  const reviewedProposalDigest = createExpandedBuildProposal(input).digest ?? '';
  // The changes replace parts of the input, but the digest stays that of the unchanged proposal.
  // Both steps get the same changed input, so a refusal comes from the digest and not from a
  // mismatch between the two.
  const approve = (changes: Partial<BuildProposalInput>) => {
    const subject = { ...input, ...changes };
    const materializedPlan = materializeReviewedBuildProposal({ ...subject, reviewedProposalDigest });
    return { materializedPlan, candidate: createApprovalCandidate({ ...subject, materializedPlan }) };
  };

  // The trip through JSON stands for saving the record and loading it again.
  test('holds while nothing has changed, whatever the order of members, and survives a file', () => {
    const { candidate } = approve({ template: reordered(template), startingProjectedState: reordered(village) });
    if (!candidate.ok) throw new Error(candidate.error.code);
    const record = createApprovalRecord({ candidate, decision: 'approved', approvedAt: '2026-03-01T10:00:00.000Z' });
    expect(validateApprovalRecord(JSON.parse(JSON.stringify(record)))).toEqual({ valid: true, errors: [] });
  });

  // Each case changes one thing and leaves the rest as reviewed. The price case adds 5 wood to the
  // level 3 row of every catalog entry and touches no level or slot.
  test.each<{ changed: string; changes: Partial<BuildProposalInput> }>([
    {
      changed: 'village',
      changes: {
        startingProjectedState: applyProjectedBuildingLevel(village, {
          slotId: 26,
          buildingKey: 'mainBuilding',
          targetLevel: 2,
        }).state,
      },
    },
    { changed: 'template', changes: { template: { ...template, steps: template.steps.slice(0, -1) } } },
    {
      changed: 'price in the catalog',
      changes: {
        context: {
          ...context,
          catalog: getBuildingCatalog().map((entry) => ({
            ...entry,
            levels: entry.levels?.map((row) => (row.level === 3 ? { ...row, wood: row.wood + 5 } : row)),
          })),
        },
      },
    },
    { changed: 'game world', changes: { intendedServerHost: 'https://ts2.example.com' } },
  ])('is worth nothing with another $changed', ({ changes }) => {
    const { materializedPlan, candidate } = approve(changes);
    expect(materializedPlan).toMatchObject({ ok: false, error: { code: 'materialized-plan-proposal-changed' } });
    // The refusal still carries the newly computed proposal with its own digest.
    expect(materializedPlan.newProposal?.digest).toMatch(/^[0-9a-f]{64}$/);
    expect(candidate).toMatchObject({ ok: false, error: { code: 'approval-materialized-plan-not-ok' } });
  });
});

/**
 * A new building is tied to the slot the plan chose; with a free choice of slot the replay could
 * drift away from the plan. The affected slots of a field group are left out, as the planner takes
 * only group and level.
 */
function toBuildAction(action: ConcreteBuildAction): BuildAction {
  const { type, targetLevel } = action;
  if (type === 'upgrade-resource-group-to-level') return { type, group: action.group, targetLevel };
  const { slotId, buildingKey } = action;
  return type === 'construct-building'
    ? { type, buildingKey, targetLevel, slotPreference: { mode: 'fixed', slotId } }
    : { type, slotId, buildingKey, targetLevel };
}

/** The same data with the members of every record the other way round. */
function reordered<T>(value: T): T {
  // `JSON.stringify` calls this for a value before it walks into the result, so nested records are
  // turned round too. Keys that are whole numbers still come out in ascending order, as in any
  // JavaScript object.
  const reverse = (_key: string, member: unknown) =>
    isRecord(member) ? Object.fromEntries(Object.entries(member).reverse()) : member;
  return JSON.parse(JSON.stringify(value, reverse));
}
