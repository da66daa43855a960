import { expect, test } from 'vitest';
import { buildQueuePresentationForVillage } from '../../economy/tasks/buildQueuePresentation.ts';
import { group, taskOf } from '../../economy/tasks/tasks.fixture.ts';
import { createActualTravianBuildQueue } from '../../economy/village/actualBuildQueue.ts';
import { reconcileBuildState } from '../../economy/village/buildStateReconciliation.ts';
import { type ShownSlots, villageRead } from '../../economy/village/villageRead.fixture.ts';
import { projectMarketBuildDemand } from './buildDemand.ts';

const FIELDS: ShownSlots = {
  1: ['woodcutter', 5],
  2: ['cropland', 5],
  3: ['woodcutter', 5],
  4: ['clayPit', 5],
  5: ['ironMine', 5],
};
const CROPLAND_6 = { wood: 910, clay: 1_170, iron: 910, crop: 260 };

test.each([
  {
    why: 'one field of several',
    task: group('wood', [1, 3], 6),
    is: { wood: 520, clay: 1_300, iron: 650, crop: 780 },
  },
  {
    why: 'any one field, where several types may be next',
    task: group('all', [1, 2, 3, 4, 5], 6),
    is: { wood: 1_300, clay: 1_300, iron: 1_040, crop: 780 },
  },
  { why: 'the only field that is left', task: group('all', [2], 6), is: CROPLAND_6 },
  { why: 'nothing that is known, before the village is read', task: group('all', [9], 6), is: null },
])('the next price is that of $why', ({ task, is }) => {
  const tasks = [taskOf('a', task)];
  const read = villageRead(FIELDS);
  const reconciledState = reconcileBuildState(read);
  const actualQueue = createActualTravianBuildQueue({ ...read, villageId: '7', reconciledState });
  const build = {
    enabled: true,
    botTaskQueue: { tasksByVillageId: { 7: tasks }, errorsByVillageId: {} },
    queuePresentationByVillageId: { 7: buildQueuePresentationForVillage({ tasks, actualQueue, reconciledState }) },
  };
  expect(projectMarketBuildDemand(build, '7')?.nextTaskCost).toEqual(is);
});

test.each([true, false])('what a waiting task lacks is known, also where BUILD is off: %s', (enabled) => {
  const shortfall = { wood: { required: 900, available: 100 } };
  const reason = { code: 'resource-insufficient', source: null, details: { shortfall } };
  const waiting = taskOf('a', group('all', [2], 6));
  const tasks = [{ ...waiting, lifecycle: { ...waiting.lifecycle, status: 'waiting' as const, reason } }];
  const build = {
    enabled,
    botTaskQueue: { tasksByVillageId: { 7: tasks }, errorsByVillageId: {} },
    queuePresentationByVillageId: {},
  };
  expect(projectMarketBuildDemand(build, '7')?.blockedShortfall).toEqual(shortfall);
});
