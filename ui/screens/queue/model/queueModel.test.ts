/*
 * Checks the texts and switch states that the queue models derive from a prepared scene. The scene
 * is built once at a fixed time, and the tests share it without changing it: each one spreads it
 * into a new object with its own differences. Most go through momentOf, which wraps the build
 * status as the models expect it. Expected strings are the real English texts, so a change of
 * wording in the dictionary breaks these tests too.
 */
import { expect, test } from 'vitest';
import type { BuildStatus } from '../../../../src/control/build/buildStatusTypes.ts';
import type { BotBuildTaskExecutionMeta } from '../../../../src/modules/economy/store/queueProjection.ts';
import { construct, upgrade } from '../../../../src/modules/economy/tasks/tasks.fixture.ts';
import { createConstructionTimingTracker } from '../../../parts/constructionTiming.ts';
import { UNTRIED } from '../../../preview/buildQueues.ts';
import { SCENES } from '../../../preview/scenes.ts';
import { getBotTaskQueueStateDescriptor, getQueueTotalsDescriptor } from './botQueue.ts';
import { getQueueCardDescriptor, listShownGroups } from './cards.ts';
import { getQueueAttemptFinishLabel, getQueueBuildCountdownLabel, type QueueMoment } from './countdowns.ts';
import { getQueueStepDetails } from './details.ts';
import { getBuildGoldTaskMarkDescriptor } from './goldMark.ts';
import { getQueueOrderModeDescriptor } from './orderMode.ts';
import { getQueueVillageOverviewRows } from './overview.ts';
import { getQueueDeleteConfirmDescriptor, getQueueForceDeleteConfirmDescriptor } from './questions.ts';
import { getQueueClearResultMessage, getQueueDeleteResultMessage } from './results.ts';

/**
 * Months count from zero, so this is 14 May, ten minutes before midnight in local time. A finish
 * 40 minutes ahead then falls on the next day, which brings the date into the label.
 */
const NOW = new Date(2030, 4, 14, 23, 50).getTime();
const { build, villages } = SCENES.thirty({ now: NOW }).status;
/**
 * The empty defaults only satisfy the type checker; the tests need a scene with at least two
 * villages.
 */
const [villageId = '', otherId = ''] = villages.map(({ id }) => id);
const queue = build.botTaskQueue;
const [entry] = build.actualQueueByVillageId[villageId]?.entries ?? [];

/**
 * The scene's execution meta is replaced by a single record, for the first village's task 0.
 * Changes are spread last, so a botTaskQueue among them replaces the whole queue, this record
 * included. Each moment gets a new tracker, so no timing carries over from one test to the next.
 */
function momentOf(changes: Partial<BuildStatus> = {}, meta: Partial<BotBuildTaskExecutionMeta> = {}): QueueMoment {
  const executionMetaByTaskId = { [`${villageId}-0`]: { ...UNTRIED, ...meta } };
  const changed = { ...build, botTaskQueue: { ...queue, executionMetaByTaskId }, ...changes };
  return { build: changed, villageId, nowMs: NOW, tracker: createConstructionTimingTracker() };
}

function firstGroup() {
  const [group] = listShownGroups(momentOf());
  // Failing here names the cause, where a missing group would otherwise surface as a puzzling
  // mismatch later.
  if (!group) throw new Error('The scene has no task.');
  return group;
}

// The reading is 360 seconds old: 900 - 360 = 540 seconds, or 00:09:00. 45 seconds have run out
// since, which proves nothing about the building, while a zero that was read as zero is shown as a
// plain time.
test.each([
  [{}, 900, '00:09:00 left'],
  [{}, 45, 'Timer elapsed — awaiting refresh'],
  [{}, 0, '00:00:00 left'],
  [{}, null, 'Remaining time unknown'],
  [{ enabled: false }, 900, 'BUILD is off'],
])('with %j, %s seconds read six minutes ago are "%s"', (changes, remainingSeconds, text) => {
  expect(getQueueBuildCountdownLabel(momentOf(changes), { slotId: 1, toLevel: 2, remainingSeconds })).toBe(text);
});

// 2,400,000 ms is 40 minutes, so the finish falls at 00:30 on the 15th. A finish one minute ago
// lies after the last reading and still awaits a refresh; one ten minutes ago lies before it, so
// the label disappears.
test.each<[Partial<BotBuildTaskExecutionMeta>, string | null]>([
  [
    {
      latestAttemptQueueEntryId: entry?.queueEntryId ?? 'none',
      latestAttemptFinishesAt: new Date(NOW + 2_400_000).toISOString(),
    },
    'In Travian queue until 15.05 00:30 · 00:40:00 left',
  ],
  [
    { latestAttemptFinishesAt: new Date(NOW - 60_000).toISOString() },
    'In Travian queue until 23:49 · Timer elapsed — awaiting refresh',
  ],
  // The queue was read since, six minutes ago.
  [{ latestAttemptFinishesAt: new Date(NOW - 600_000).toISOString() }, null],
  // Finished with gold.
  [{ latestAttemptQueueEntryId: 'gone', latestAttemptFinishesAt: new Date(NOW + 2_400_000).toISOString() }, null],
  [{}, 'In Travian queue, finish time N.A.'],
  [{ latestAttemptCancellationEvidence: 'unconfirmed' }, 'Entry gone from the Travian queue — awaiting check'],
  [{ latestAttemptCancellationEvidence: 'destroyed' }, 'Entry no longer in the Travian queue'],
  [{ latestAttemptOutcomeCode: 'observed-completed' }, null],
])('an order with %j reads "%s"', (meta, text) => {
  // The row's meta is spread last, so a row can override the pending outcome, as the last one
  // does.
  const moment = momentOf({}, { latestAttemptOutcomeCode: 'observed-pending', ...meta });
  expect(getQueueAttemptFinishLabel(moment, `${villageId}-0`)).toBe(text);
});

test('a group that is built on two fields counts down for each, and not for its last order', () => {
  const group = firstGroup();
  // The slots get 540 and 1260 seconds. Less the 360 since the reading, 180 and 900 remain, which
  // are the 00:03:00 and 00:15:00 expected below.
  const buildingEntries = [3, 7].map((slotId) => ({ slotId, remainingSeconds: slotId * 180, queuePosition: null }));
  const steps = group.steps.slice(0, 1).map((step) => ({ ...step, buildingEntries }));
  const moment = momentOf({}, { latestAttemptOutcomeCode: 'observed-pending' });
  const card = getQueueCardDescriptor(moment, { ...group, isResourceGroup: true, steps });
  // The last attempt is pending, so it could have a label of its own. With two fields under
  // construction, the badges must carry the times instead.
  expect(card.attemptFinishLabel).toBeNull();
  expect(card.steps[0]?.badges).toMatchObject([
    { label: 'BUILDING: slot 3', remainingTimeLabel: '00:03:00 left' },
    { label: 'BUILDING: slot 7', remainingTimeLabel: '00:15:00 left' },
  ]);
});

test.each([
  [construct(30, 'barracks', 1), true],
  [upgrade(30, 'barracks', 2), false],
])('before %j is deleted, the owner reads which later levels may go too: %s', (action, isTold) => {
  // The first task gets the action under test, followed by a later level on the same slot 30 and
  // one on slot 31 that must not be mentioned.
  const { taskId, steps } = firstGroup();
  const tasks = queue.tasksByVillageId[villageId]?.flatMap((task) =>
    task.id === taskId
      ? [
          { ...task, action },
          { ...task, id: 'later', action: upgrade(30, 'barracks', 5) },
          { ...task, id: 'elsewhere', action: upgrade(31, 'barracks', 7) },
        ]
      : task,
  );
  const moment = momentOf({ botTaskQueue: { ...queue, tasksByVillageId: { [villageId]: tasks ?? [] } } });
  // If no details are found, the second question's result is undefined, which equals neither true
  // nor false, so the test fails instead of passing unnoticed.
  const details = getQueueStepDetails(moment, steps[0]?.stepId ?? '');
  const questions = [
    getQueueDeleteConfirmDescriptor(getQueueCardDescriptor(moment, firstGroup())),
    details && getQueueForceDeleteConfirmDescriptor(details),
  ];
  const told = 'Later levels in the queue: Barracks → level 5.';
  // Matching the end of the text also proves that level 7 on the other slot isn't listed after
  // level 5.
  expect(questions.map((question) => question?.body.endsWith(told))).toEqual([isTold, isTold]);
});

test('an inherited gold mark names its step, and none can be set without Plus', () => {
  const markOf = (fromTaskId: string | null) => {
    const goldMarkSource = {
      kind: 'inherited',
      fromTemplateStepId: 's',
      fromTemplateStepIndex: 0,
      fromTaskId,
    } as const;
    const moment = momentOf({}, { finishWithGold: true, goldMarkSource });
    return getBuildGoldTaskMarkDescriptor(moment, firstGroup(), { availability: 'plus-required', isLocked: false });
  };
  // The source task is among the groups shown, so its label and level are used. With a null task
  // id the template index 0 gives step 1 instead.
  expect(markOf(`${villageId}-1`).label).toBe('Finish with gold (from step «Granary 11»)');
  expect(markOf(null)).toEqual({
    label: 'Finish with gold (from step «step 1»)',
    checked: true,
    disabled: true,
    noteText: 'Travian Plus required',
  });
});

test('tasks that cannot be read never count as none', () => {
  // Only the first village is damaged; the others keep their counts, so the effect on the
  // neighbours can be seen too.
  const damaged = { ...queue, errorsByVillageId: { [villageId]: { code: 'broken', message: null } } };
  // The error has to be named whether or not the queue is initialized.
  for (const initialized of [true, false]) {
    expect(getBotTaskQueueStateDescriptor({ ...damaged, initialized }, villageId).label).toContain('loaded (broken)');
  }
  expect(getBotTaskQueueStateDescriptor(damaged, otherId).label).toContain('count unavailable');
  expect(getQueueTotalsDescriptor(undefined, damaged, villageId).botTaskCount).toBe('Unknown');

  // The added village has no counts. It gets no row, but it turns the message into the partial
  // one.
  const listed = [...villages.slice(0, 3), { id: 'new', name: '', enabled: true, isCapital: false }];
  const { rows, message } = getQueueVillageOverviewRows({ ...build, botTaskQueue: damaged }, listed, {
    selectedVillageId: null,
    nowMs: NOW,
  });
  // Four villages are listed and two rows remain: the damaged one without numbers, and one that
  // has work.
  expect(rows.map(({ countsText }) => countsText)).toEqual(['N.A.', '2 / 1 / 1']);
  expect(message).toBe('BUILD tasks of some villages are unavailable (N.A.)');
});

// A damaged settings file can be replaced by choosing a mode, so the switch stays enabled; a
// failed status read leaves nothing that may be replaced.
test.each([
  ['bot-build-task-store-queue-settings-invalid', false],
  ['order-mode-status-failed', true],
])('after %s the order is unknown, and its switch disabled: %s', (code, disabled) => {
  const damaged = { ...build, orderModeErrorsByVillageId: { [villageId]: { code, message: null } } };
  expect(getQueueOrderModeDescriptor(damaged, villageId)).toMatchObject({ disabled, indeterminate: true });
});

test('a result says what was kept, and why', () => {
  // One reason appears twice among three kept tasks, so the message must group them as 2 and 1, in
  // order of first appearance.
  const kept = (['task-unresolved-attempt', 'task-status-not-removable', 'task-unresolved-attempt'] as const).map(
    (reason) => ({ taskId: 't', reason, details: { status: 'running' } }) as const,
  );
  expect(getQueueClearResultMessage({ ok: true, removedCount: 1, retainedCount: 3, retained: kept })).toBe(
    'Removed 1 tasks. Kept 3: 2 with an unresolved execution attempt, 1 in a protected execution state.',
  );
  expect(getQueueClearResultMessage({ ok: true, removedCount: 0 })).toBe('No removable tasks in this queue.');
  expect(getQueueDeleteResultMessage({ ok: true, removed: false, reason: 'task-not-found' })).toBe(
    'Could not remove the task: task-not-found',
  );
});
