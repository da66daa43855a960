/*
 * Pins down the rules of a build task's life: which entries are accepted, which changes of status
 * are allowed and with what grounds, how long the history grows, when the game's state completes a
 * task, and how statuses are counted. Most cases are table rows that vary one valid base value, so
 * a failing row points at one rule.
 */
import { expect, test } from 'vitest';
import { createBotBuildQueue, validateBotBuildQueueEntry } from './botBuildQueue.ts';
import { BOT_BUILD_TASK_STATUS, type BotBuildTaskStatus, type BotBuildTaskTransition } from './botBuildTask.ts';
import { summarizeBotBuildTaskBuckets } from './botBuildTaskBuckets.ts';
import { transitionBotBuildTask } from './botBuildTaskLifecycle.ts';
import { transitionBotBuildTaskToReconciledCompletion } from './reconciledCompletion.ts';
import { construct, group, NOW, SCOPE, taskOf, upgrade } from './tasks.fixture.ts';

const action = upgrade(26, 'mainBuilding', 5);
/**
 * The valid base entry; the rows below spread it and spoil one or two fields.
 */
const entry = { id: 'a', villageId: '7', action };
const reason = { code: 'why' };
const evidence = { code: 'seen' };

// An empty id is invalid while a null village is missing. The row with slotPreference null also
// has a wrong slot, yet only the unresolved code is expected, because that check ends the action's
// checks.
test.each([
  { entry, codes: [] },
  { entry: { ...entry, id: '', villageId: null }, codes: ['id-invalid', 'village-id-required'] },
  { entry: { ...entry, action: { ...action, slotId: 3, slotPreference: null } }, codes: ['action-unresolved-auto'] },
  { entry: { ...entry, action: { ...action, slotId: 3 } }, codes: ['action-invalid'] },
  { entry: { ...entry, source: { kind: 'template', templateId: 't' } }, codes: [] },
  {
    entry: { ...entry, source: { more: 1, templateStepIndex: null } },
    codes: ['source-invalid', 'source-action-trace-conflict'],
  },
  { entry: { ...entry, more: 1 }, codes: ['unsupported-field'] },
  { entry: [], codes: ['entry-invalid'] },
])('an entry is refused for $codes', ({ entry, codes }) => {
  // The whole list is compared in order, so this also fixes the order in which the checks report.
  expect(validateBotBuildQueueEntry(entry).errors.map(({ code }) => code)).toEqual(codes);
});

test('a queue refuses an id twice', () => {
  expect(createBotBuildQueue([entry, entry]).errors).toEqual([
    { code: 'duplicate-entry-id', field: 'id', index: 1, entryId: 'a' },
  ]);
});

// The last column is a blocker code or whether the task changed. A ready task given only a reason
// stays unchanged, as it lacks evidence, and a completed one ignores even a malformed reason.
// Leaving or entering held turns on the exact reason code, and a BigInt in the details makes a
// reason invalid.
test.each<[BotBuildTaskStatus, BotBuildTaskTransition, string]>([
  ['planned', { to: 'ready', evidence }, 'changed'],
  ['planned', { to: 'completed', evidence }, 'transition-not-allowed'],
  ['planned', { to: 'ready', reason }, 'evidence-required'],
  ['planned', { to: 'ready', evidence: { code: '' } }, 'evidence-invalid'],
  ['planned', { to: 'waiting', evidence }, 'reason-required'],
  ['planned', { to: 'waiting', reason: { code: 'why', details: { endless: 1n } } }, 'reason-invalid'],
  ['waiting', { to: 'held', reason }, 'transition-not-allowed'],
  ['waiting', { to: 'held', reason: { code: 'externally-cancelled' } }, 'changed'],
  ['held', { to: 'held', reason }, 'transition-not-allowed'],
  ['held', { to: 'waiting', reason }, 'transition-not-allowed'],
  ['held', { to: 'waiting', reason: { code: 'operator-resumed' } }, 'changed'],
  ['waiting', { to: 'waiting', reason }, 'unchanged'],
  ['waiting', { to: 'waiting', reason: { code: 'other' } }, 'changed'],
  ['ready', { to: 'ready', reason: { code: 'other' } }, 'unchanged'],
  ['completed', { to: 'completed', reason: { code: '' } }, 'unchanged'],
])('from %s, %o: %s', (from, transition, expected) => {
  const { changed, blocker, task } = transitionBotBuildTask(taskOf('a', action, from, reason), transition);
  expect(blocker?.code ?? (changed ? 'changed' : 'unchanged')).toBe(expected);
  // A refusal carries no task to look at. A refresh within the same status must add nothing to the
  // history, a real change exactly one item.
  if (task) expect(task.lifecycle.history).toHaveLength(from === transition.to ? 0 : 1);
});

test('the history keeps the newest fifty changes', () => {
  let task = taskOf('a', action);
  // Steps 0 to 50 make 51 changes, one over the limit, so step-0 must drop out and step-1 become
  // the oldest. Waiting and blocked alternate because each may follow the other.
  for (let step = 0; step <= 50; step += 1) {
    const to = step % 2 ? 'blocked' : 'waiting';
    task = transitionBotBuildTask(task, { to, reason: { code: `step-${step}` } }).task ?? task;
  }
  expect(task.lifecycle.history).toHaveLength(50);
  expect(task.lifecycle.history[0]?.reason).toEqual({ code: 'step-1', details: {}, source: null });
});

const observedIdentity = { slotId: 26, buildingKey: 'mainBuilding' };
/**
 * The target seen on slot 30 and not on the task's own slot 26.
 */
const elsewhere = { observedIdentity: { ...observedIdentity, satisfiedBySlotId: 30 } };
/**
 * The slots are seen in another order than the group names them, which must not matter.
 */
const fields = { task: taskOf('a', group('wood', [1, 3], 5)), observedIdentity: { affectedSlotIds: [3, 1] } };

// A row without a task uses the upgrade to level 5; its other fields replace parts of a matching
// observation.
test.each([
  { why: 'the target stands', ok: true },
  { why: 'one level short', observedLevel: 4, ok: false },
  { why: 'judged before it was seen', evaluatedAt: '2026-01-01T09:59:59.000Z', ok: false },
  { why: 'another task', taskId: 'b', ok: false },
  { why: 'another village', intendedVillageId: 'other', ok: false },
  { why: 'held', task: taskOf('a', action, 'held'), ok: false },
  { why: 'an upgrade is never done elsewhere', ...elsewhere, ok: false },
  { why: 'a construction may be', task: taskOf('a', construct(26, 'mainBuilding', 5)), ...elsewhere, ok: true },
  { why: 'every field stands', ...fields, observedLevel: [5, 6], ok: true },
  { why: 'a field was not seen', ...fields, observedLevel: [5], ok: false },
])('completion by what the game shows, $why: $ok', ({ why: _, ok, task = taskOf('a', action), ...changes }) => {
  // The row's changes are spread last so that they win over the matching defaults.
  const result = transitionBotBuildTaskToReconciledCompletion(task, {
    intendedServerHost: SCOPE.serverHost,
    intendedVillageId: SCOPE.villageId,
    taskId: 'a',
    observedIdentity,
    observedLevel: 5,
    targetLevel: 5,
    capturedAt: NOW,
    evaluatedAt: NOW,
    ...changes,
  });
  // A refused completion has a null task, so its evidence code reads as undefined.
  expect(result.task?.lifecycle.evidence?.code).toBe(ok ? 'build-task-observed-already-satisfied' : undefined);
});

test('a failed task is active work, a held one is not', () => {
  // One task for each of the nine statuses: planned, waiting and ready are queued, blocked and
  // failed are blocked, and running is executing, which makes six active.
  const tasks = Object.values(BOT_BUILD_TASK_STATUS).map((status) => taskOf(status, action, status));
  expect(summarizeBotBuildTaskBuckets(tasks)).toEqual({
    activeCount: 6,
    historyCount: 2,
    heldCount: 1,
    invalidCount: 0,
    queued: 3,
    blocked: 2,
    executing: 1,
  });
});
