/*
 * Checks which decision the build revalidation reaches for sample villages. One table lists cases
 * that must end in a safe candidate, the other cases that must not, each with its decision and
 * code. A case states only what differs from the default task, village and read. Two further
 * blocks cover what a single judgement cannot show: a refusal remembered between reads, and a slot
 * that two tasks want.
 */
import { describe, expect, test } from 'vitest';
import type { ConcreteBuildAction } from '../../../../game/catalog/concreteBuildAction.ts';
import { construct, field, group, metaOf, SCOPE, taskOf, upgrade } from '../../tasks/tasks.fixture.ts';
import { type GameVillage, order, PLENTY, readOf, timeAfter, villageOf } from '../villageRead.fixture.ts';
import { revalidateGuarded } from './effectiveSlotGuard.ts';
import { revalidateBuildExecution } from './revalidateBuildExecution.ts';
import { describeRevalidationSkip, readFirstReason } from './revalidationResult.ts';

/**
 * Whatever a case leaves out falls back to a default: the action to `MAIN_TO_5`, the village and
 * the read to those of the fixtures.
 */
type Case = {
  why: string;
  action?: ConcreteBuildAction;
  village?: Partial<GameVillage>;
  /**
   * Options of the read itself, such as the time of judgement, the views seen or the net crop, as
   * opposed to what stands in the village.
   */
  read?: Parameters<typeof readOf>[1];
};

/**
 * The cases expect level 2 in slot 26, so a target of 5 leaves room for a level on top of a queued
 * 3.
 */
const MAIN_TO_5 = upgrade(26, 'mainBuilding', 5);
/**
 * Both recorded slots are woodcutters, so their queue entries look alike and the twin case can
 * prove no timer for either.
 */
const WOOD_TO_3 = group('wood', [1, 2], 3);
const ALL_TO_3 = group('all', [1, 2, 3, 4], 3);
/**
 * An order under a name that belongs to no building, which leaves an entry in the queue that
 * cannot be matched to a slot.
 */
const STRANGER = { ...order(0, 1), name: 'Moon Gate' };

/**
 * Calls the revalidation without the effective slot guard, so no verdict in the two tables depends
 * on what other tasks hold.
 */
const judge = ({ action = MAIN_TO_5, village, read }: Case) =>
  revalidateBuildExecution(taskOf('task', action), readOf(villageOf(village), read));

// `next` names only the parts of the attempt that a case is about. Two cases sit exactly on a
// limit: a read 300 seconds old still passes, and so does a stock equal to the price. An order for
// 3 on a completed level 2 leads to an attempt at 4. For all fields, a net crop of 9 leads to slot
// 4, while 10 lets the stock decide, and clay at 900 leads to slot 3.
test.each<Case & { next: object }>([
  { why: 'one level, whatever the target', next: { slotId: 26, currentLevel: 2, attemptedTargetLevel: 3 } },
  { why: 'a read exactly as old as allowed', read: { evaluatedAt: timeAfter(300) }, next: { slotId: 26 } },
  {
    why: 'a stock equal to the price',
    action: field(1, 'woodcutter', 2),
    village: { stock: { wood: 65, clay: 165, iron: 85, crop: 100 } },
    next: { cost: { wood: 65, clay: 165, iron: 85, crop: 100 } },
  },
  {
    why: 'on top of its own construction, with a free lane',
    village: { orders: [order(26, 3)] },
    next: { currentLevel: 2, queuedTargetLevel: 3, attemptedTargetLevel: 4 },
  },
  {
    why: 'a price that only the storages of a fast world hold',
    action: upgrade(26, 'mainBuilding', 12),
    village: { slots: { 26: ['mainBuilding', 11] } },
    read: { seen: { storageCapacity: { warehouse: 2400, granary: 2400 } } },
    next: { slotId: 26, attemptedTargetLevel: 12 },
  },
  {
    why: 'a new building',
    action: construct(19, 'warehouse', 3),
    next: { type: 'construct-building', currentLevel: 0 },
  },
  {
    why: "a building of the tribe whose wall stands, not of the account's",
    action: construct(19, 'trapper', 1),
    village: { slots: { 40: ['palisade', 1] } },
    read: { tribe: 'teuton' },
    next: { buildingKey: 'trapper' },
  },
  {
    why: 'a construction whose building stands goes on as an upgrade',
    action: construct(21, 'cranny', 3),
    next: { type: 'upgrade-building-to-level', slotId: 21, attemptedTargetLevel: 2 },
  },
  {
    why: 'a unique building goes on where it stands',
    action: construct(19, 'mainBuilding', 5),
    next: { type: 'upgrade-building-to-level', slotId: 26 },
  },
  {
    why: 'an unclear entry of another building',
    village: { orders: [order(1, 2)] },
    read: { views: ['building'] },
    next: { slotId: 26 },
  },
  { why: 'the lowest field', action: WOOD_TO_3, village: { slots: { 1: ['woodcutter', 2] } }, next: { slotId: 2 } },
  {
    why: 'one of two equal fields, for the price of one',
    action: group('wood', [1, 2], 2),
    next: { slotId: 1, cost: { wood: 65, clay: 165, iron: 85, crop: 100 } },
  },
  {
    why: 'a recorded field, whatever a lower one outside needs',
    action: group('wood', [1], 3),
    village: { slots: { 1: ['woodcutter', 2] } },
    next: { slotId: 1, attemptedTargetLevel: 3 },
  },
  {
    why: 'the free sibling of a lower field under construction',
    action: group('wood', [1, 2], 5),
    village: { slots: { 2: ['woodcutter', 3] }, orders: [order(1, 2)] },
    next: { slotId: 2, buildingKey: 'woodcutter', attemptedTargetLevel: 4 },
  },
  { why: 'all fields, little net crop', action: ALL_TO_3, read: { netCrop: 9 }, next: { slotId: 4 } },
  {
    why: 'all fields, least in stock',
    action: ALL_TO_3,
    village: { stock: { ...PLENTY, clay: 900 } },
    read: { netCrop: 10 },
    next: { type: 'upgrade-resource-group-to-level', slotId: 3, buildingKey: 'clayPit' },
  },
])('safe: $why', (subject) => {
  // A partial match: evidence such as the transitions may be present without being listed in the
  // case.
  expect(judge(subject)).toMatchObject({
    ok: true,
    decision: 'safe-candidate',
    evidence: { nextAttempt: subject.next },
  });
});

// `is` joins the decision and the code. Several cases also fix the order of the checks: another
// village is reported even for a read 999 seconds old, and a prerequisite in the queue even
// without any wood. A queue that was not read whole is invalid even at the target, whereas an
// unknown entry does not hide that the target is reached. The limits are tested just outside:
// 300.001 seconds is too old, a read 0.001 seconds ahead of its judgement is refused, and 164 clay
// does not pay 165.
test.each<Case & { is: string; details?: object }>([
  { why: 'too old', read: { evaluatedAt: timeAfter(300.001) }, is: 'blocked observation-stale' },
  { why: 'read after it is judged', read: { evaluatedAt: timeAfter(-0.001) }, is: 'blocked observation-stale' },
  {
    why: 'another village, before its age',
    read: { evaluatedAt: timeAfter(999), seen: { identity: { ...SCOPE, villageId: '7' } } },
    is: 'blocked village-mismatch',
  },
  { why: 'another world', read: { seen: { identity: { ...SCOPE, serverHost: 'x' } } }, is: 'blocked server-mismatch' },
  {
    why: 'a queue that was not read whole, even at the target',
    action: upgrade(26, 'mainBuilding', 2),
    read: { seen: { travianBuildQueue: { entries: [], activeCount: null, complete: false, warnings: [] } } },
    is: 'invalid reconciliation-incomplete',
    details: { villageWide: true },
  },
  { why: 'an entry nobody knows', village: { orders: [STRANGER] }, is: 'invalid reconciliation-incomplete' },
  {
    why: 'the same, with the target completed',
    action: upgrade(26, 'mainBuilding', 2),
    village: { orders: [STRANGER] },
    is: 'already-satisfied already-satisfied',
  },
  { why: 'an unknown stock is no shortfall', village: { stock: null }, is: 'invalid resource-balance-unknown' },
  {
    why: 'one short',
    action: field(1, 'woodcutter', 2),
    village: { stock: { ...PLENTY, clay: 164 } },
    is: 'blocked resource-insufficient',
    details: { shortfall: { clay: { available: 164, required: 165 } } },
  },
  { why: 'its view unread', read: { views: ['resource'] }, is: 'blocked slot-not-found' },
  {
    why: "fields alone go by the page's storages",
    action: field(1, 'woodcutter', 2),
    read: { views: ['resource'], seen: { storageCapacity: { warehouse: 100, granary: 800 } } },
    is: 'blocked warehouse-capacity-insufficient',
    details: { availableCapacity: 100 },
  },
  {
    why: 'a field beyond the cap outside the capital',
    action: field(1, 'woodcutter', 12),
    village: { slots: { 1: ['woodcutter', 10] } },
    is: 'blocked resource-field-effective-max-exceeded',
  },
  { why: 'another building there', action: upgrade(21, 'granary', 2), is: 'blocked building-identity-mismatch' },
  {
    why: 'a queued level is not reached',
    action: upgrade(26, 'mainBuilding', 3),
    village: { orders: [order(26, 3)] },
    is: 'waiting pending-construction-at-slot',
    details: { slotId: 26, remainingSeconds: 600, inGameTargetLevel: 3 },
  },
  { why: 'one lane', village: { orders: [order(26, 3)], lanes: 1 }, is: 'waiting pending-construction-at-slot' },
  {
    why: 'lanes unknown',
    village: { orders: [order(26, 3)], lanes: null },
    is: 'waiting pending-construction-at-slot',
  },
  {
    why: 'both lanes its own',
    village: { orders: [order(26, 3), order(26, 4)] },
    is: 'waiting pending-construction-at-slot',
    details: { inGameTargetLevel: 3, queuedTopLevel: 4 },
  },
  {
    why: 'too little for the level on top',
    village: { orders: [order(26, 3)], stock: { ...PLENTY, clay: 0 } },
    is: 'waiting pending-construction-at-slot',
    details: { queuedNextLevelShortfall: { level: 4, reason: 'resource-insufficient', shortfall: { clay: {} } } },
  },
  {
    why: 'a prerequisite still in the queue, whatever the stock',
    action: construct(19, 'barracks', 1),
    village: { orders: [order(26, 3, 40)], stock: { ...PLENTY, wood: 0 } },
    is: 'waiting prerequisite-under-construction',
    details: { pendingSlotIds: [26], pendingEntry: { remainingSeconds: 40 } },
  },
  {
    why: 'a second cranny while the first is on its way to the top',
    action: construct(19, 'cranny', 1),
    village: { slots: { 21: ['cranny', 9] }, orders: [order(21, 10, 40)] },
    is: 'waiting prerequisite-under-construction',
    details: { buildingKey: 'cranny', requiredLevel: 10, pendingSlotIds: [21] },
  },
  {
    why: 'a unique building elsewhere',
    action: construct(19, 'mainBuilding', 2),
    is: 'already-satisfied already-satisfied',
  },
  {
    why: 'twin fields, whose timers belong to either',
    action: WOOD_TO_3,
    village: { orders: [order(1, 2), order(2, 2)] },
    is: 'waiting pending-construction-at-slot',
    details: { slotId: 1, remainingSeconds: null },
  },
  { why: 'a field of another type', action: group('wood', [1, 3], 3), is: 'blocked resource-field-identity-mismatch' },
  { why: 'no fields', action: group('wood', [], 3), is: 'invalid resource-group-scope-empty' },
])('$is: $why', (subject) => {
  const result = judge(subject);
  expect(`${result.decision} ${describeRevalidationSkip(result)}`).toBe(subject.is);
  // A satisfied result has neither blockers nor warnings, hence the empty object; a case without
  // `details` passes whatever the reason holds.
  expect(readFirstReason(result)?.details ?? {}).toMatchObject(subject.details ?? {});
});

test('a level that the page refused on top of the queue is not tried again until the slot has changed', () => {
  // Slot, completed level and queued top are the three values that the evaluation compares with
  // the read; the reason is only carried along.
  const queuedNextLevelRefused = {
    slotId: 26,
    currentLevel: 2,
    queuedTargetLevel: 3,
    reason: 'offered-level-mismatch',
  };
  const reason = { code: 'pending-construction-at-slot', details: { queuedNextLevelRefused } };
  // The refusal reaches the judgement through the reason stored with the waiting task.
  const task = taskOf('task', MAIN_TO_5, 'waiting', reason);
  // `same` shows the slot as it was when refused, at 2 with 3 queued. In `later` that level is
  // finished and 4 is queued, so both numbers differ from the refusal.
  const same = readOf(villageOf({ orders: [order(26, 3)] }));
  const later = readOf(villageOf({ slots: { 26: ['mainBuilding', 3] }, orders: [order(26, 4)] }));

  // The repeated wait holds the whole refusal again, with its reason, so it is not lost by a
  // judgement that tried nothing.
  expect(revalidateBuildExecution(task, same).warnings).toMatchObject([reason]);
  // Level 4 is queued on a completed 3, so the attempt is 5, the last level below which the target
  // still allows building on top.
  expect(revalidateBuildExecution(task, later).evidence.nextAttempt?.attemptedTargetLevel).toBe(5);
});

// The task reserves slot 19, but its main building stands in 26, so a press would land on the slot
// that the other task names.
describe('a construction that goes on where another task works', () => {
  const task = taskOf('task', construct(19, 'mainBuilding', 5));
  // The two variants of the other task differ only in their state, so a different decision at the
  // same place in the list comes from the hold alone.
  const planned = taskOf('other', upgrade(26, 'mainBuilding', 3));
  const held = taskOf('other', upgrade(26, 'mainBuilding', 3), 'held');

  // Place in the list matters for a planned task: before this one it makes it wait, after it it
  // changes nothing. A held one blocks even from behind.
  test.each([
    { why: 'an earlier one goes first', tasks: [planned, task], decision: 'waiting' },
    { why: 'a later one that is only planned does not count', tasks: [task, planned], decision: 'safe-candidate' },
    { why: 'a held one keeps the slot', tasks: [task, held], decision: 'blocked' },
  ])('$why', ({ tasks, decision }) => {
    // The guard receives the journals by task id, so both tasks get one.
    const taskMeta = { task: metaOf(), other: metaOf() };
    // Task and read are the same in all three cases, and the revalidation alone gives a safe
    // candidate; only the guard, which sees the list of tasks, tells them apart.
    expect(revalidateGuarded(task, readOf(villageOf()), { tasks, taskMeta }).decision).toBe(decision);
  });
});
