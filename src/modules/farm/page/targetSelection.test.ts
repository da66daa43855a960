/*
 * Runs the selection against an in-memory list instead of a page. The fake keeps a set of ticked
 * ids and a log of row clicks, and its methods replace the real tick operations through the
 * context. The tests can therefore compare three things: the returned result, the clicks it took
 * and the ticks left behind. The last test draws from the budget function directly, many times
 * with real randomness.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { ElementHandle, GamePage } from '../../../utils/gamePage.ts';
import { type ChosenTarget, selectTargetsWithinBudgets } from './targetChoice.ts';
import { selectFarmListTargets, type TargetSelectionContext } from './targetSelection.ts';

/**
 * Empty objects are enough, because the fake operations never use the page or the container they
 * are given.
 */
const page = {} as GamePage;
const container = {} as ElementHandle;

const target = (targetId: string, requiredTroops: number): ChosenTarget => ({
  targetId,
  requiredTroops,
  requiredUnitClass: 't1',
});
/**
 * Together these need 20 + 15 + 10 = 45 troops, exactly the default budget of the fake list, so by
 * default no target has to be left out.
 */
const TARGETS = [target('a', 20), target('b', 15), target('c', 10)];

beforeEach(() => {
  for (const method of ['log', 'warn'] as const) vi.spyOn(console, method).mockImplementation(() => {});
});

/** A list whose boxes obey, but for the rows named as stuck, and whose select-all box may tick too little. */
function fakeList({
  targets = TARGETS,
  ticked = [] as string[],
  stuck = [] as string[],
  selectAllTicks = null as string[] | null,
} = {}) {
  // Shared by the fake's methods below; a test may start it with ticks that were there before the
  // selection ran.
  const checked = new Set(ticked);
  const clicks: string[] = [];
  const context: TargetSelectionContext<ChosenTarget> = {
    container,
    intendedTargets: targets,
    allSelectableRowIds: targets.map(({ targetId }) => targetId),
    availableByTroopType: { t1: 45 },
    // A fresh copy per call, so an answer the code already holds does not change when later clicks
    // alter the set.
    getCheckedRowIds: async () => [...checked],
    // Without onlyIds it empties the list, and with them it removes just those ids. The code under
    // test uses both ways.
    async clearSelection(_page, _container, { onlyIds } = {}) {
      for (const id of onlyIds ?? [...checked]) checked.delete(id);
      return [];
    },
    // The click is logged even when the row is stuck, so retries show up in the log although the
    // tick never appears.
    async clickRowCheckbox(_page, { targetId }) {
      clicks.push(targetId);
      if (!stuck.includes(targetId)) checked.add(targetId);
      return { success: !stuck.includes(targetId), finalState: checked.has(targetId) };
    },
    findSelectAllCheckbox: async () => ({
      handle: selectAllTicks && ({ isVisible: async () => true, isEnabled: async () => true } as ElementHandle),
      count: selectAllTicks ? 1 : 0,
    }),
    // Reports success whatever it ticked. A box that leaves a row out is thus noticed only by
    // comparing the ticked ids.
    async clickSelectAllCheckbox() {
      for (const id of selectAllTicks ?? []) checked.add(id);
      return { success: true, finalState: true };
    },
  };
  return { checked, clicks, context };
}

// In the last case the second click on 'b' is the repair's attempt after a, b and c were clicked
// in turn. The stale 'x' in the case before is unticked without a click, and 'b' is not clicked
// again since it was already right.
test.each<{ list: Parameters<typeof fakeList>[0]; expected: object; clicks: string[]; ticked: string[]; why: string }>([
  {
    list: { selectAllTicks: ['a', 'b', 'c'] },
    expected: { success: true, mode: 'select-all', selectedCount: 3 },
    clicks: [],
    ticked: ['a', 'b', 'c'],
    why: 'the select-all box does it all',
  },
  {
    list: { selectAllTicks: ['a', 'b'] },
    expected: { success: true, mode: 'individual' },
    clicks: ['a', 'b', 'c'],
    ticked: ['a', 'b', 'c'],
    why: 'the select-all box leaves a row out',
  },
  {
    list: { targets: [target('a', 20), target('a', 20)], selectAllTicks: ['a'] },
    expected: { success: true, mode: 'individual' },
    clicks: ['a', 'a'],
    ticked: ['a'],
    why: 'a target has two rows, and the select-all box would tick both',
  },
  {
    list: { ticked: ['x', 'b'] },
    expected: { success: true, mode: 'individual', selectedTargetIds: ['a', 'b', 'c'] },
    clicks: ['a', 'c'],
    ticked: ['a', 'b', 'c'],
    why: 'one tick is stale and one already right',
  },
  {
    list: { stuck: ['b'] },
    expected: { success: false, reason: 'selection-mismatch', missingIds: ['b'], checkedCount: 2 },
    clicks: ['a', 'b', 'c', 'b'],
    ticked: [],
    why: 'a row cannot be ticked: the list is left without ticks',
  },
])('$why', async ({ list, expected, clicks, ticked }) => {
  const fake = fakeList(list);
  await expect(selectFarmListTargets(page, fake.context)).resolves.toMatchObject(expected);
  expect(fake.clicks).toEqual(clicks);
  // Sorted because the set keeps the order of ticking, which does not matter here.
  expect([...fake.checked].sort()).toEqual(ticked);
});

test('ticks a random choice when the troops do not suffice for all', async () => {
  const { checked, context } = fakeList({ selectAllTicks: ['a', 'b', 'c'] });
  // With 25 troops, 'a' takes 20 and the 5 left are too few for 'b' or 'c'. The fixed random
  // function makes the draw repeatable. A select-all box is on offer, yet it must not be used for
  // a partial choice.
  const choice = { ...context, availableByTroopType: { t1: 25 }, random: () => 0 };
  await expect(selectFarmListTargets(page, choice)).resolves.toMatchObject({ mode: 'individual-random' });
  expect([...checked]).toEqual(['a']);
});

test('stops between two rows and leaves the ticks to the caller', async () => {
  const { checked, clicks, context } = fakeList();
  // Answers null until one row has been clicked, so the interruption falls between the first row
  // and the second.
  const shouldInterrupt = () => (clicks.length === 1 ? 'yield' : null);
  await expect(selectFarmListTargets(page, { ...context, shouldInterrupt })).resolves.toMatchObject({
    success: false,
    reason: 'interrupted',
    interrupted: 'yield',
  });
  // Unlike a mismatch, an interruption clears nothing: the tick on 'a' is still there afterwards.
  expect([...checked]).toEqual(['a']);
});

test('never plans more troops than there are', () => {
  for (let draw = 0; draw < 50; draw += 1) {
    const { selectedTargets, allocatedByTroopType } = selectTargetsWithinBudgets(TARGETS, { t1: 25 }, Math.random);
    const ids = selectedTargets.map(({ targetId }) => targetId).sort();
    // A budget of 25 has two outcomes that leave no room for a further target: 'a' with 20, or 'b'
    // and 'c' with 15 + 10. Any other set would mean a draw stopped early or overspent.
    expect([['a'], ['b', 'c']]).toContainEqual(ids);
    expect(allocatedByTroopType.t1).toBeLessThanOrEqual(25);
  }
});
