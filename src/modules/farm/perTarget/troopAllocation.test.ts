/*
 * Runs the allocation and the later trim against fake farm lists, and checks both their answers
 * and the rows that end up ticked. `arrange` turns short strings into the lists of the fake page
 * and into ranked targets, so that both describe the same rows.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { FarmListCandidate } from '../farmListRow.ts';
import { createFakeLists, PAGE } from '../farmLists.fixture.ts';
import type { RankedTarget } from './rankedTarget.ts';
import { verifyAndTrimListSelection } from './selectionTrim.ts';
import { allocateFarmListTargets } from './troopAllocation.ts';

beforeEach(() => {
  for (const method of ['log', 'warn'] as const) vi.spyOn(console, method).mockImplementation(() => {});
});

/** Targets as "list/id/troops", best first. */
async function arrange(troops: number, given: string[]) {
  const wanted = given
    .map((text) => text.split('/'))
    .map(([list = '', id = '', each]) => ({ list, id, each: Number(each) }));
  const game = createFakeLists({
    troops,
    lists: ['71', '72'].map((id) => ({
      id,
      targets: wanted.filter(({ list }) => list === id).map(({ id }) => ({ id })),
    })),
  });
  // The order of the strings becomes the ranking. `rowIndex` is left out: the sort by row then
  // compares NaN, which counts as equal, so the rows keep the order given.
  const targets = wanted.map(
    ({ list, id, each }, index) =>
      ({
        targetId: id,
        listId: list,
        listIndex: Number(list) - 71,
        elementId: null,
        listLabel: `List ${list}`,
        troopOwner: null,
        requiredTroops: each,
        requiredUnitClass: 't1',
        requiredTribeClass: 'tribe1',
        globalRank: index + 1,
      }) satisfies Partial<FarmListCandidate & RankedTarget> as unknown as RankedTarget,
  );
  const options = { mostTargets: Infinity, checkboxDelayRange: [0, 0] as [number, number], debugCalculations: true };
  const allocate = (shouldInterrupt = (): 'yield' | null => null) =>
    allocateFarmListTargets(game.farmPage, PAGE, targets, { ...options, shouldInterrupt });
  const ticked = () => game.lists.flatMap((list) => list.targets.filter((target) => target.ticked).map(({ id }) => id));
  return { ...game, targets, allocate, ticked };
}

// With 100 troops, 40 and 50 are accepted, so 20 more do not fit into the 10 left. With 30, the
// probe for 40 fails but leaves the count known, and 25 fit. With none, the third target still
// gets its own reason, because a requirement of 0 is checked before the budget.
test.each([
  {
    why: 'the best first, and one budget for all lists',
    troops: 100,
    targets: ['71/a/40', '72/b/50', '71/c/20'],
    selected: ['a', 'b'],
    rejected: ['Skipped: required 20 t1 troops, but only 10 remain'],
  },
  {
    why: 'too few for the first, enough for a smaller one',
    troops: 30,
    targets: ['71/a/40', '71/b/25'],
    selected: ['b'],
    rejected: ['Skipped: troop type t1 has insufficient capacity (30)'],
  },
  {
    why: 'nobody at home',
    troops: 0,
    targets: ['71/a/40', '72/b/1', '71/c/0'],
    selected: [],
    rejected: [
      'Skipped: troop type t1 has insufficient capacity (0)',
      'Skipped: troop type t1 already marked unavailable this cycle',
      'Skipped: troop requirement is missing or invalid',
    ],
  },
])('$why', async ({ troops, targets, selected, rejected }) => {
  const game = await arrange(troops, targets);
  const { selectedTargets, rejectionReasons } = await game.allocate();
  expect(selectedTargets.map(({ targetId }) => targetId)).toEqual(selected);
  expect(rejectionReasons.map(({ reason }) => reason)).toEqual(rejected);
  expect(game.ticked()).toEqual(selected);
});

test('a list whose ticks cannot be proven loses its targets, and no other list does', async () => {
  const game = await arrange(100, ['71/a/40', '72/b/50']);
  const select = game.farmPage.selectFarmListTargets;
  // The real selection still runs; only its answer for List 71 is replaced, so the rejection rests
  // on that answer and not on the boxes.
  game.farmPage.selectFarmListTargets = async (page, context) => {
    const result = await select(page, context);
    if (context.listLabel === 'List 72') return result;
    const seen = { expectedCount: 1, checkedCount: 0, missingIds: ['a'], unexpectedIds: [] };
    return { ...result, ...seen, success: false, mode: 'individual', reason: 'selection-mismatch' };
  };
  const { selectedTargets, rejectionReasons } = await game.allocate();
  expect(selectedTargets.map(({ targetId }) => targetId)).toEqual(['b']);
  expect(rejectionReasons).toMatchObject([{ reason: 'Skipped: batched checkbox selection could not be verified' }]);
});

// The question comes before each target and again before each list. After one null, `a` alone was
// looked at: its probe ticked it, but probe ticks are not counted. After four, three targets are
// chosen and list 71 is done, while `c` stays unticked.
test.each([
  { asks: 1, ticked: ['a'], tickedCount: 0, when: 'while targets are chosen' },
  { asks: 4, ticked: ['a', 'b'], tickedCount: 2, when: 'between two lists' },
])('an interruption $when leaves $ticked', async ({ asks, ticked, tickedCount }) => {
  const game = await arrange(100, ['71/a/40', '71/b/20', '72/c/30']);
  let asked = 0;
  const allocation = await game.allocate(() => (asked++ < asks ? null : 'yield'));
  expect(allocation).toMatchObject({ interrupted: 'yield', tickedCount });
  expect(game.ticked()).toEqual(ticked);
});

// The smaller limit decides: 40 + 30 fill the 70 at home, and 20 more would make 90. Null sets no
// limit, so the 90 fit into 100. With 40 to spend, `a` takes all.
test.each([
  { atHome: 70, remaining: 100, kept: ['a', 'b'] },
  { atHome: null, remaining: 100, kept: ['a', 'b', 'c'] },
  { atHome: 100, remaining: 40, kept: ['a'] },
])('with $atHome at home and $remaining left to spend, $kept stay', async ({ atHome, remaining, kept }) => {
  const game = await arrange(100, ['71/a/40', '71/b/30', '71/c/20']);
  await game.allocate();
  // Replaced after allocating, because the probe reads the footer through the same method and
  // needs the 100 to accept all three.
  game.farmPage.waitForUnitIconValue = async () => atHome;
  const left = new Map([['t1', remaining]]);
  const trim = await verifyAndTrimListSelection(game.farmPage, PAGE, 'List', game.targets, left);
  expect(trim.keptTargets.map(({ targetId }) => targetId)).toEqual(kept);
  expect(game.ticked()).toEqual(kept);
});
