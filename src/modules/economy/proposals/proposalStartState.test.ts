/*
 * Tests how doubtful entries of a build queue affect proposals and plans. One unclear barracks
 * entry is varied through the cases: it goes along into the starting state, or it holds back work
 * that it could concern. The village has a warehouse in slot 25 and nothing in slot 30, so an
 * upgrade that the entry leaves alone can be set against a construction that it may concern. Reads
 * whose gaps such entries do not explain give no starting state.
 */
import { describe, expect, test } from 'vitest';
import {
  findUnclearQueueEntriesBlockingAction,
  formatUnclearQueueEntries,
  toReconciledStateExcludingUnclearQueue,
} from '../village/buildUnclearQueueEntries.ts';
import type { ReconciledBuildState, UnclearQueueEntry } from '../village/reconciledBuildState.ts';
import { reconciledVillage } from '../village/village.fixture.ts';
import type { PlanEntry } from './materializedPlan.ts';
import { createProposalStartingProjectedState, findUnclearQueueEntryConcerningPlan } from './proposalStartState.ts';

/**
 * Names a building and a level but no slot, which leaves open where the construction takes place.
 */
const barracks: UnclearQueueEntry = {
  queueEntryId: '812',
  buildingName: 'Barracks',
  buildingKey: 'barracks',
  targetLevel: 1,
  remainingSeconds: 90,
  slotId: null,
  reason: 'build-queue-entry-unmatched',
};
/**
 * What the start state and the error tell of the entry. The remaining time is not part of it, as
 * it changes from read to read.
 */
const summary = {
  queueEntryId: '812',
  buildingName: 'Barracks',
  targetLevel: 1,
  slotId: null,
  reason: 'build-queue-entry-unmatched',
};
const complete = reconciledVillage({ 1: ['woodcutter', 6], 25: ['warehouse', 3], 26: ['stable', 4], 30: null });

/**
 * Makes a read incomplete for just the reasons of the given entries. Called with none, it is
 * incomplete without an explanation.
 */
function unclear(...entries: readonly UnclearQueueEntry[]): ReconciledBuildState {
  const warnings = entries.map((entry) => entry.reason);
  return { ...complete, complete: false, unclearQueueEntries: entries, warnings };
}

function entry(type: 'construct-building' | 'upgrade-building-to-level', slotId: number, index = 0): PlanEntry {
  const trace = { templateStepId: `step-${index}`, templateStepIndex: index, expandedIndex: null, sourceGroup: null };
  // Slot 25 holds a warehouse in `complete`, so an upgrade there has to name it; other slots get
  // an embassy.
  const buildingKey = slotId === 25 ? 'warehouse' : 'embassy';
  return {
    origin: 'original',
    id: `original:step-${index}:building`,
    action: { type, slotId, buildingKey, targetLevel: 4, ...trace },
    owningTemplateStepId: trace.templateStepId,
    owningTemplateStepIndex: index,
    dependencyKind: null,
    dependencyRelationship: null,
    sourceTemplateId: null,
    cost: {
      wood: 0,
      clay: 0,
      iron: 0,
      crop: 0,
      baseBuildTimeSeconds: 0,
      timeScenarios: { advertising25PercentReduction: { reductionPercent: 25, buildTimeSeconds: 0 } },
    },
  };
}

const onWarehouse = entry('upgrade-building-to-level', 25);
const onEmptySlot = entry('construct-building', 30, 2);

describe('a proposal starts from', () => {
  test('a complete read as it is', () => {
    expect(createProposalStartingProjectedState(complete).state).not.toHaveProperty('unclearQueueEntries');
  });

  test('a read with confined doubts, which it names but for their remaining time', () => {
    const start = createProposalStartingProjectedState(unclear(barracks));
    expect(start.state).toMatchObject({ complete: true, unclearQueueEntries: [summary] });
    // Only the remaining time differs, so equal results show that a later read of the same queue
    // gives the same start.
    expect(createProposalStartingProjectedState(unclear({ ...barracks, remainingSeconds: 5 }))).toEqual(start);
  });

  // The second and fourth reads carry a warning that no unclear entry accounts for; the third has
  // an entry, but no building key to compare work with.
  test.each<[string, ReconciledBuildState | null]>([
    ['no read', null],
    ['a queue that was not read to its end', { ...unclear(), warnings: ['travian-build-queue-incomplete'] }],
    [
      'a building without a name',
      unclear({ ...barracks, buildingKey: null, reason: 'build-queue-name-not-in-catalog' }),
    ],
    ['a further doubt', { ...unclear(barracks), warnings: ['planner-preview-incomplete'] }],
  ])('nothing when there is %s', (_what, state) => {
    expect(createProposalStartingProjectedState(state)).toEqual({
      ok: false,
      reason: 'reconciled-state-incomplete',
      state: null,
    });
  });
});

describe('a plan', () => {
  test('is refused for its first entry that a queued construction could concern', () => {
    // The warehouse upgrade comes first and is passed over. The error then names slot 30, the
    // first of the two constructions.
    const entries = [onWarehouse, onEmptySlot, entry('construct-building', 31, 3)];
    const itemError = {
      code: 'direct-request-unclear-queue-entry',
      details: {
        planEntryId: 'original:step-2:building',
        villageWide: false,
        unclearQueueEntries: [summary],
        action: { slotId: 30, group: null, affectedSlotIds: null },
      },
    };
    const reconciledState = unclear(barracks);
    expect(findUnclearQueueEntryConcerningPlan({ reconciledState, entries })).toMatchObject(itemError);
    // For a draft the same error is wrapped in another. `itemIndex` is 2, the step index given to
    // `onEmptySlot`, although that entry stands at position 1 of the list.
    expect(findUnclearQueueEntryConcerningPlan({ reconciledState, entries, draft: true })).toMatchObject({
      code: 'direct-request-draft-item-invalid',
      details: { itemIndex: 2, itemError },
    });
  });

  test.each([
    { read: 'a complete read', reconciledState: complete, entries: [onEmptySlot] },
    { read: 'work elsewhere', reconciledState: unclear(barracks), entries: [onWarehouse] },
  ])('is not concerned by $read', (subject) => {
    expect(findUnclearQueueEntryConcerningPlan(subject)).toBeNull();
  });
});

// The last value says whether the work is blocked; in the first case it is not. In the third, the
// shared slot 25 is enough, although barracks and warehouse differ. The fourth blocks because work
// without a slot leaves open whether the queued building concerns it.
test.each<[string, Partial<UnclearQueueEntry>, object, boolean]>([
  [
    'an upgrade of another field',
    { buildingKey: 'woodcutter', targetLevel: 7 },
    { slotId: 30, buildingKey: 'embassy' },
    false,
  ],
  [
    'a field of the group',
    { buildingKey: 'woodcutter', targetLevel: 7 },
    { type: 'upgrade-resource-group-to-level', group: 'all', affectedSlotIds: [2] },
    true,
  ],
  [
    'the very slot',
    { reason: 'build-queue-entry-ambiguous', slotId: 25 },
    { slotId: 25, buildingKey: 'warehouse' },
    true,
  ],
  ['work that names no slot', {}, { buildingKey: 'warehouse' }, true],
])('%s concerns the work: %j, %j', (_what, changes, action, blocking) => {
  const state = unclear({ ...barracks, ...changes });
  expect(findUnclearQueueEntriesBlockingAction(state, action).blocking).toBe(blocking);
});

test('a read without its confined doubts counts as complete, and a log line names them', () => {
  expect(toReconciledStateExcludingUnclearQueue(unclear(barracks))?.complete).toBe(true);
  // Incomplete with no unclear entry to explain it, so leaving such entries out cannot make the
  // read complete.
  expect(toReconciledStateExcludingUnclearQueue(unclear())).toBeNull();
  // Two spaces in a name become one underscore, and a missing name is written as `N.A.`; entries
  // are joined by commas alone, so the text has no blanks.
  expect(
    formatUnclearQueueEntries([
      { ...barracks, buildingName: 'Main  Building' },
      { ...barracks, buildingName: null },
    ]),
  ).toBe('812:Main_Building:L1:build-queue-entry-unmatched,812:N.A.:L1:build-queue-entry-unmatched');
});
