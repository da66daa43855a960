/*
 * Checks which build task may go next when several want the same slot: who keeps a slot, who still
 * awaits a cancellation check, and which flexible entry is selected. Fixtures build the tasks and
 * their stored attempts, which go straight into the selection and slot-hold functions. The tests
 * share the constants below and derive variants from them, so no test relies on another having
 * run.
 */
import { expect, test } from 'vitest';
import type { BotBuildTask } from '../tasks/botBuildTask.ts';
import { attemptOf, construct, metaOf, NOW, taskOf, upgrade } from '../tasks/tasks.fixture.ts';
import { villageRead } from '../village/villageRead.fixture.ts';
import {
  explainUnselectedWalkEntry,
  findEarlierWalkEntryOnSlots,
  findTaskRequiringReconciliation,
  resolveFlexibleDeadlineSlotIds,
  type SelectableWalkEntry,
  selectFlexibleTask,
} from './buildTaskSelectionPolicy.ts';
import { isBlockedOnGamePage } from './gamePageBlock.ts';
import {
  describeSlotHoldReason,
  findAnyTaskHoldingSlots,
  findEffectiveSlotConflict,
  isTaskAwaitingCancellationCheck,
  isTaskHoldingItsSlots,
} from './slotHolds.ts';

/**
 * One action for a, b and c puts all three on slot 26, so any two of them compete for it.
 */
const action = upgrade(26, 'mainBuilding', 5);
const a = taskOf('a', action);
const b = taskOf('b', action);
const c = taskOf('c', action);
/**
 * The codes become evidence in the order given, and later ones count: 'unconfirmed' alone holds
 * the slot, but followed by 'entry-observed' it no longer does.
 */
const pending = (...codes: string[]) =>
  attemptOf('observed-pending', { evidenceRefs: codes.map((code) => ({ code: `external-cancellation-${code}` })) });
const refused = attemptOf('no-attempt-evidence');
const refusedByPage = taskOf('page', action, 'waiting', {
  code: 'resource-insufficient',
  details: { source: 'exact-executor' },
});

/**
 * By default an entry is evaluated, not safe, and waits for no slot. It is therefore never
 * selected, yet it still bars later tasks from its slot.
 */
function entryOf(task: BotBuildTask, changes: Partial<SelectableWalkEntry> = {}): SelectableWalkEntry {
  return {
    task,
    state: 'evaluated',
    skipReason: null,
    safe: false,
    satisfied: false,
    pendingSlotIds: [],
    revalidation: null,
    ...changes,
  };
}

// Rows without a task use a. The two rows with a refused attempt differ only in operatorResume,
// which is what ends both the hold and the wait for a check.
test.each([
  { why: 'queued in the game', meta: metaOf([pending()]), holds: false, awaits: true },
  { why: 'missing once', meta: metaOf([pending('unconfirmed')]), holds: true, awaits: true },
  { why: 'seen again', meta: metaOf([pending('unconfirmed', 'entry-observed')]), holds: false, awaits: true },
  { why: 'destroyed', meta: metaOf([pending('destroyed', 'unconfirmed')]), holds: false, awaits: false },
  {
    why: 'a refused attempt hides nothing',
    meta: metaOf([pending('unconfirmed'), refused]),
    holds: true,
    awaits: true,
  },
  {
    why: 'answered by the owner',
    meta: metaOf([pending('unconfirmed'), refused], { operatorResume: { attemptCount: 1, resumedAt: NOW } }),
    holds: false,
    awaits: false,
  },
  { why: 'held', task: taskOf('a', action, 'held'), meta: metaOf(), holds: true, awaits: false },
  {
    why: 'done',
    task: taskOf('a', action, 'completed'),
    meta: metaOf([pending('unconfirmed')]),
    holds: false,
    awaits: false,
  },
])('$why: holds its slots $holds, awaits a check $awaits', ({ task = a, meta, holds, awaits }) => {
  expect([isTaskHoldingItsSlots(task, meta), isTaskAwaitingCancellationCheck(task, meta)]).toEqual([holds, awaits]);
});

test('the first holder in the queue is named, also a later one and one that pressed outside its own slot', () => {
  // Its own slot is 30, so the 26 reported below comes from its attempt and not from its action.
  const elsewhere = taskOf('c', construct(30, 'mainBuilding', 5));
  const taskMetaById = { a: metaOf([pending()]), c: metaOf([pending('unconfirmed')]) };
  const queue = { orderedTasks: [a, b, elsewhere], taskMetaById, task: b };
  // Task a stands earlier, but its pending attempt has no marker and so holds nothing; c is named
  // instead.
  expect(findAnyTaskHoldingSlots(queue)).toEqual({ holderTaskId: 'c', position: 'later', slotIds: [26] });
  expect(findAnyTaskHoldingSlots({ ...queue, includeUncheckedPending: true })).toMatchObject({
    holderTaskId: 'a',
    position: 'earlier',
  });
  // The override takes c out, and a still doesn't count without includeUncheckedPending, so no
  // holder is left.
  expect(findAnyTaskHoldingSlots({ ...queue, holdingOverrides: new Map([['c', false]]) })).toBeNull();
});

test('what the page refused stays refused while it waits for a slot', () => {
  // The new reason replaces the stored one, so it has to carry the page's refusal along; otherwise
  // the task would look unblocked once the slot is free.
  const reason = describeSlotHoldReason({ holderTaskId: 'c', position: 'later', slotIds: [26] }, refusedByPage);
  expect(reason).toMatchObject({ code: 'later-task-on-slot-held', details: { laterTaskId: 'c', slotIds: [26] } });
  expect(isBlockedOnGamePage(taskOf('a', action, 'waiting', reason))).toBe(true);
  expect(isBlockedOnGamePage(taskOf('a', action, 'blocked', { code: 'resource-insufficient' }))).toBe(false);
});

test('on the slot where a construction goes on, an earlier task always conflicts, a later one only in flight', () => {
  // The task's own slot is 30 while the construction goes on at 26, so comparing own slots alone
  // would miss the conflict.
  const task = taskOf('b', construct(30, 'mainBuilding', 5));
  const conflict = (orderedTasks: BotBuildTask[], taskMetaById = {}) =>
    findEffectiveSlotConflict({ orderedTasks, taskMetaById, task, effectiveSlotId: 26 });
  expect(conflict([a, task])).toEqual({
    otherTaskId: 'a',
    effectiveSlotId: 26,
    otherHolding: false,
    position: 'earlier',
  });
  expect(conflict([task, c])).toBeNull();
  // An attempt without an outcome counts as in flight, which is enough for a later task to
  // conflict.
  expect(conflict([task, c], { c: metaOf([attemptOf(null)]) })?.position).toBe('later');
});

test('an open press comes first; then the first safe task, and one that the page refused only as a last resort', () => {
  expect(findTaskRequiringReconciliation([a, b], { a: metaOf([pending()]), b: metaOf([attemptOf('unknown')]) })).toBe(
    b,
  );
  const unsafe = entryOf(a);
  // Placed ahead of the safe entry on purpose: the selection must pass over it although it comes
  // first.
  const blocked = entryOf(refusedByPage, { safe: true });
  const safe = entryOf(b, { safe: true });
  expect(selectFlexibleTask([unsafe, blocked, safe])).toEqual({ entry: safe, rule: 'first-safe' });
  expect(selectFlexibleTask([unsafe, blocked])).toEqual({ entry: blocked, rule: 'blocked-last-resort' });
  expect(selectFlexibleTask([unsafe])).toEqual({ entry: null, rule: 'no-safe-head' });
  expect([blocked, safe].map(explainUnselectedWalkEntry)).toEqual(['blocked-deferred', 'safe-later']);
});

test('flexible order never overtakes on one slot', () => {
  const { mainBuildingSlots } = villageRead({ 26: ['mainBuilding', 1], 30: null });
  // An entry that was not evaluated has no revalidation to name its effective slot. The observed
  // slots supply it: the main building stands on 26, so slot 30 is extended by 26.
  const unjudged = entryOf(taskOf('new', construct(30, 'mainBuilding', 3)), { state: 'approval-failed' });
  // Both share slot 26, but a satisfied entry has nothing left to do and lets b pass.
  expect(findEarlierWalkEntryOnSlots([entryOf(a, { satisfied: true })], b)).toBeNull();
  expect(findEarlierWalkEntryOnSlots([unjudged], b, mainBuildingSlots)).toEqual({
    earlierTaskId: 'new',
    slotIds: [26],
  });
});

test.each<[Partial<SelectableWalkEntry>, number[]]>([
  [{ pendingSlotIds: [5, 19] }, [19, 5]],
  [{ state: 'slot-ordered' }, [19]],
  [{ state: 'view-not-read' }, []],
  [{ pendingSlotIds: [] }, []],
])('beside a task that waits for slot 19, %o lets the village wait for %j', (changes, slotIds) => {
  // The result keeps the order of first sight without duplicates: 19 from the first entry, then 5
  // from the second. A slot-ordered entry adds nothing, while an unread view or an evaluated entry
  // with no pending slot empties the list.
  expect(resolveFlexibleDeadlineSlotIds([entryOf(a, { pendingSlotIds: [19] }), entryOf(b, changes)])).toEqual(slotIds);
});
