/*
 * Checks the queue as its owner sees it, from tasks, village slots and running orders down to
 * steps, counts and costs. The helper sends one village read through the real reconciliation and
 * queue building, so the pairing of orders with slots is tested along with the presentation.
 * Prices come from the catalog and not from fixed numbers, so the tests state which levels are
 * charged and how often.
 */
import { expect, test } from 'vitest';
import { getBuildingCosts } from '../../../game/catalog/buildingLevelData.ts';
import { createActualTravianBuildQueue } from '../village/actualBuildQueue.ts';
import { reconcileBuildState } from '../village/buildStateReconciliation.ts';
import { type ShownOrder, type ShownSlots, villageRead } from '../village/villageRead.fixture.ts';
import type { BotBuildTask, BotBuildTaskStatus } from './botBuildTask.ts';
import { buildQueuePresentationForVillage } from './buildQueuePresentation.ts';
import { construct, group, NOW, taskOf, upgrade } from './tasks.fixture.ts';

/**
 * Both the queue and the presentation get the same reconciled state; otherwise slots and paired
 * entries could disagree.
 */
function present(tasks: BotBuildTask[], slots: ShownSlots, orders: ShownOrder[] = []) {
  const read = villageRead(slots, orders);
  const reconciledState = reconcileBuildState(read);
  const actualQueue = createActualTravianBuildQueue({ ...read, villageId: '7', reconciledState });
  return buildQueuePresentationForVillage({ tasks, actualQueue, reconciledState });
}

const MAIN: ShownSlots = { 26: ['mainBuilding', 4] };
/**
 * A level without a price becomes NaN, which no real sum equals. With zero as the fallback, a
 * missing price would match the zero that the summary counts for it.
 */
const wood = (key: string, level: number) => getBuildingCosts(key, level)?.wood ?? Number.NaN;

// The waiting status shows in three ways, depending on its reason code.
test.each<[BotBuildTaskStatus, string, string]>([
  ['failed', 'anything', 'blocked'],
  ['running', 'anything', 'uncertain'],
  ['waiting', 'pending-construction-at-slot', 'uncertain'],
  ['waiting', 'intermediate-level-satisfied-awaiting-next-level', 'ready'],
  ['waiting', 'resource-insufficient', 'waiting'],
])('without an entry in the game, %s for %s shows as %s', (status, code, shown) => {
  const { groups } = present([taskOf('a', upgrade(26, 'mainBuilding', 6), status, { code })], MAIN);
  // From level 4 to 6 there are two steps. The status of the task shows on the first, and the
  // second is merely planned.
  expect(groups[0]?.steps.map((step) => step.displayStatus)).toEqual([shown, 'planned']);
});

test('one construction is shown for one task, and never for a held one', () => {
  // The finish time is deliberately no timestamp, so it must come out as null while the valid
  // observation time is kept.
  const hold = { code: 'externally-cancelled', details: { queueEntryId: '9', finishesAt: 'soon', observedAt: NOW } };
  const { groups, heldGroups, summary } = present(
    [
      taskOf('held', upgrade(26, 'mainBuilding', 5), 'held', hold),
      taskOf('done', upgrade(26, 'mainBuilding', 4), 'completed'),
      taskOf('first', upgrade(26, 'mainBuilding', 5), 'blocked'),
      taskOf('second', upgrade(26, 'mainBuilding', 6)),
      taskOf('unread', upgrade(27, 'cranny', 2)),
    ],
    MAIN,
    [['mainBuilding', 5]],
  );
  // The single level 5 order goes to the first task that passes level 5, although that task is
  // blocked. The second task shows the same level as planned, and the slot that was not read has
  // no steps at all.
  expect(groups.map(({ steps }) => steps.map((step) => step.displayStatus))).toEqual([
    ['building'],
    ['planned', 'planned'],
    [],
  ]);
  // The second task still has two steps, but level 5 is already ordered in the game, so one
  // upgrade remains.
  expect(groups.map((task) => task.remainingUpgradeCount)).toEqual([0, 1, null]);
  expect(heldGroups).toMatchObject([
    { steps: [{ displayStatus: 'held' }], hold: { queueEntryId: '9', finishesAt: null, observedAt: NOW } },
  ]);
  // The blocked task is not counted as blocked, because its step shows as building. The one
  // uncertain task is the one without steps.
  expect(summary).toMatchObject({
    activeTaskCount: 3,
    activeBuilds: [{ slotId: 26, toLevel: 5, remainingSeconds: 60 }],
    futureStepsCount: 1,
    queuedCount: 1,
    blockedCount: 0,
    uncertainCount: 1,
    heldCount: 1,
    // Both tasks pass level 5, which is paid.
    resourcesStillRequired: { wood: wood('mainBuilding', 6) },
  });
});

test('a group goes level by level; what is paid is not required, and a timer of unproven pairing is not shown', () => {
  // Slots 1 and 14 go from 2 to 3 while slot 3 is there already. The first step therefore covers
  // two fields and the second, to level 4, all three.
  const { groups, summary } = present(
    [taskOf('a', group('wood', [1, 3, 14], 4))],
    { 1: ['woodcutter', 2, true], 3: ['woodcutter', 3], 14: ['woodcutter', 2, true] },
    [
      ['woodcutter', 3],
      ['woodcutter', 3],
    ],
  );
  expect(groups[0]).toMatchObject({
    nextFieldUpgrade: { slotId: 3, attemptedTargetLevel: 4 },
    remainingUpgradeCount: 3,
    steps: [
      {
        fieldSlotIds: [1, 14],
        dispatched: true,
        remainingSeconds: null,
        dispatchedCost: { wood: 2 * wood('woodcutter', 3) },
      },
      { fieldSlotIds: [1, 3, 14], dispatched: false, dispatchedCost: null },
    ],
  });
  // The two levels 3 are paid, which leaves three levels 4 to pay for.
  expect(summary).toMatchObject({ activeBuildCount: 2, resourcesStillRequired: { wood: 3 * wood('woodcutter', 4) } });
});

test('all fields: each is priced as what it is, and a tie between types foretells nothing', () => {
  const tasks = [taskOf('a', group('all', [1, 2], 1))];
  const slots: ShownSlots = { 1: ['woodcutter', 0], 2: ['cropland', 0] };
  // Woodcutter and cropland are both at level 0, so neither can be named as next. The step has no
  // single building or unit price, yet its total is known.
  expect(present(tasks, slots).groups[0]).toMatchObject({
    nextFieldUpgrade: null,
    steps: [{ buildingKey: null, unitCost: null, cost: { wood: wood('woodcutter', 1) + wood('cropland', 1) } }],
  });
  // With the cropland ordered the tie is gone: the step names what is being built, and the
  // woodcutter comes next.
  expect(present(tasks, slots, [['cropland', 1]]).groups[0]).toMatchObject({
    nextFieldUpgrade: { slotId: 1, buildingKey: 'woodcutter' },
    steps: [{ buildingKey: 'cropland', slotId: 2, dispatchedCost: { wood: wood('cropland', 1) } }],
  });
});

test('a construction is shown where its building stands already', () => {
  const { groups } = present([taskOf('a', construct(25, 'academy', 3))], { 25: null, 30: ['academy', 2] });
  // The group key keeps the planned slot 25, while the work and its step move to slot 30, where
  // the academy has level 2.
  expect(groups).toMatchObject([
    { groupKey: 'slot:25', slotId: 30, reservedSlotIds: [25], steps: [{ slotId: 30, toLevel: 3 }] },
  ]);
});

test('the level of another building on the slot is not taken for the one that is planned there', () => {
  const tasks = [taskOf('a', construct(22, 'marketplace', 1), 'blocked')];
  const { groups, summary } = present(tasks, { 22: ['barracks', 3] });
  // Taking the barracks' level 3 as current would put the target of 1 in the past. Level 0 keeps
  // the step, and with it the blocked count.
  expect(groups).toMatchObject([{ currentLevel: 0, steps: [{ toLevel: 1, displayStatus: 'blocked' }] }]);
  expect(summary).toMatchObject({ blockedCount: 1, uncertainCount: 0 });
});
