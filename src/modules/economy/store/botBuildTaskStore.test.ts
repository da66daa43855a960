/*
 * Exercises the task store against real files in a temporary folder: restarts, refused requests,
 * removals, damaged files and the separate settings file. Most tests start from `pressed`, which
 * queues two tasks and leaves the first running with an open attempt. `restart` gives a further
 * store on the same files, which shows what was really written and whether one store notices the
 * writes of another. Refusals come back as a blocker or reason, while unusable files and scopes
 * throw coded errors.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { expect, test } from 'vitest';
import type { BotBuildTaskStatus } from '../tasks/botBuildTask.ts';
import { attemptOf, construct, NOW, SCOPE, upgrade } from '../tasks/tasks.fixture.ts';
import { createBotBuildTaskStore } from './botBuildTaskStore.ts';
import { projectBotBuildTaskQueueForUi } from './queueProjection.ts';
import { queueActions } from './store.fixture.ts';
import { temporaryStore } from './temporaryStore.fixture.ts';

const coded = (code: string) => expect.objectContaining({ code: `bot-build-task-store-${code}` });
/**
 * The same code goes into the reason and the evidence, so that a test needs to name only the one
 * it looks for.
 */
const step = (to: BotBuildTaskStatus, code = 'why') => ({ to, reason: { code }, evidence: { code } });

/** Two tasks, of which the first has been pressed a moment ago. */
function pressed() {
  const { store, restart } = temporaryStore();
  const [taskId = '', otherId = ''] = queueActions(store, [upgrade(26, 'mainBuilding', 2), upgrade(27, 'cranny', 2)]);
  const task = { ...SCOPE, taskId };
  const attempt = attemptOf(null, { taskId });
  store.transitionScopedTask({ ...task, transition: step('ready') });
  store.recordAttemptAndTransition({ ...task, attempt, transition: step('running') });
  const press = { ...task, attemptId: attempt.attemptId };
  return {
    store,
    restart,
    task,
    other: { ...SCOPE, taskId: otherId },
    attempt,
    press,
    path: store.resolveScopedQueueFilePath(SCOPE),
  };
}

test('after a restart an open press is flagged, and keeps its task until it is settled', () => {
  const { restart, task, press } = pressed();
  const store = restart();
  const recover = (restartId: string) => store.recoverScopedQueue({ ...SCOPE, restartId, recoveredAt: NOW });
  const whyKept = () => store.removeScopedTask(task).blocker?.details?.blockReason;

  // The task is still running, so its status is the reason given, although its attempt is open
  // too.
  expect(whyKept()).toBe('task-status-not-removable');
  expect(recover('').blocker).toEqual(coded('recovery-failed'));
  // `pressed` leaves the file at revision 3, and the recovery is one more write. The task goes
  // back to waiting but keeps its attempt, as nobody knows yet what became of the press.
  expect(recover('one')).toMatchObject({
    revision: 4,
    transitions: [{ taskId: task.taskId, to: 'waiting', preservedAttemptId: 'attempt' }],
    envelope: { taskMeta: { [task.taskId]: { recovery: { restartId: 'one', latestAttemptId: 'attempt' } } } },
  });
  // Another restart id alone changes nothing while the press is open: no write, and the revision
  // stays 4.
  expect(recover('two')).toMatchObject({ changed: false, revision: 4 });
  expect(restart().loadScopedQueue(SCOPE)).toEqual(store.loadScopedQueue(SCOPE));
  expect(whyKept()).toBe('task-unresolved-attempt');

  store.resolveTaskAttemptOutcome({ ...press, outcome: { code: 'observed-pending' }, resolvedAt: NOW });
  // Settling the press isn't enough, as the recovery mark still holds the task. It takes the next
  // recovery, with a new restart id, to free it.
  expect(whyKept()).toBe('task-recovery-requires-resolution');
  recover('two');
  expect(store.removeScopedTask(task)).toMatchObject({ ok: true, removed: true });
  expect(restart().inspectScopedVillage(SCOPE)).toEqual({ ok: true, taskCount: 1 });
});

test('a request that is refused, or asks for nothing new, writes nothing', () => {
  const { store, task, other, attempt, press, path } = pressed();
  const before = readFileSync(path, 'utf8');
  // The first request repeats a stored attempt id, which is no error and changes nothing, not even
  // the phase. The fourth pairs a new attempt with a transition that fails, so the attempt must
  // not be stored either.
  const results = [
    store.recordTaskAttempt({ ...task, attempt: { ...attempt, phase: 'click-sent' } }),
    store.recordTaskAttempt({ ...other, attempt }),
    store.recordTaskAttempt({ ...task, attempt: { ...attempt, attemptId: 'new', createdAt: 'now' } }),
    store.recordAttemptAndTransition({ ...task, attempt: { ...attempt, attemptId: 'new' }, transition: step('held') }),
    store.transitionScopedTask({ ...task, taskId: 'none', transition: step('waiting') }),
    store.resolveTaskAttemptOutcome({ ...press, outcome: { code: 'unknown' }, resolvedAt: NOW }),
    store.updateTaskAttemptPhase({ ...press, attemptId: 'none', phase: 'click-sent', updatedAt: NOW }),
    store.updateTaskAttemptPhase({ ...press, phase: 'click-sent', evidenceRef: { code: '' }, updatedAt: NOW }),
    store.resumeHeldScopedTask({ ...task, resumedAt: NOW }),
  ];
  // In the order of the requests above; undefined stands for the repeated attempt, which isn't
  // blocked.
  expect(results.map(({ blocker }) => blocker?.code.replace('bot-build-task-store-', ''))).toEqual([
    undefined,
    'attempt-invalid',
    'attempt-invalid',
    'transition-failed',
    'task-not-found',
    'outcome-invalid',
    'attempt-not-found',
    'attempt-phase-invalid',
    'task-not-held',
  ]);
  expect(readFileSync(path, 'utf8')).toBe(before);
});

test('a cancelled construction is shown, holds its task, and is answered by a resume', () => {
  const { store, restart, task, press } = pressed();
  const evidenceRef = { code: 'external-cancellation-unconfirmed' };
  // The evidence given with the phase is what the projection below shows as an unconfirmed
  // cancellation, next to an outcome that is already settled.
  store.updateTaskAttemptPhase({ ...press, phase: 'click-sent', evidenceRef, updatedAt: NOW });
  store.resolveTaskAttemptOutcome({ ...press, outcome: { code: 'observed-pending' }, resolvedAt: NOW });
  store.transitionScopedTask({ ...task, transition: step('waiting') });
  store.transitionScopedTask({ ...task, transition: step('held', 'externally-cancelled') });
  expect(
    projectBotBuildTaskQueueForUi(store.loadScopedQueue(SCOPE)).executionMetaByTaskId?.[task.taskId],
  ).toMatchObject({
    latestAttemptOutcomeCode: 'observed-pending',
    latestAttemptCancellationEvidence: 'unconfirmed',
    unresolvedAttempt: false,
  });

  expect(store.resumeHeldScopedTask({ ...task, resumedAt: NOW }).resumed).toBe(true);
  // Loaded through a new store, so the resume is proven to be in the file. The attempt stays in
  // the history, and the resume notes that there was one at that time.
  const { envelope } = restart().loadScopedQueue(SCOPE);
  expect(envelope?.tasks[0]?.lifecycle.reason).toMatchObject({ details: { heldReasonCode: 'externally-cancelled' } });
  expect(envelope?.taskMeta[task.taskId]).toMatchObject({
    operatorResume: { attemptCount: 1 },
    attempts: [{ phase: 'click-sent' }],
  });
});

test('clearing keeps an open press; force takes it, but never history, which gets no gold mark either', () => {
  const { store, task, other } = pressed();
  const [doneId = ''] = queueActions(store, [upgrade(28, 'granary', 2)]);
  store.transitionScopedTask({ ...SCOPE, taskId: doneId, transition: step('skipped') });
  // Matching arrays must have the same length, so the skipped task is proven to be neither removed
  // nor listed as retained.
  expect(store.clearScopedQueue(SCOPE)).toMatchObject({
    removedTaskIds: [other.taskId],
    retained: [{ taskId: task.taskId, reason: 'task-status-not-removable', details: { status: 'running' } }],
  });
  expect(store.forceRemoveScopedTask({ ...SCOPE, taskId: doneId })).toMatchObject({
    ok: false,
    reason: 'force-delete-not-allowed',
  });
  expect(store.setScopedTaskFinishWithGold({ ...SCOPE, taskId: doneId, finishWithGold: true })).toMatchObject({
    ok: false,
    reason: 'task-terminal',
  });
  const { forced, envelope } = store.forceRemoveScopedTask(task);
  // Forcing drops the pressed task together with its metadata, while the metadata of the skipped
  // one stays.
  expect([forced, Object.keys(envelope?.taskMeta ?? {})]).toEqual([true, [doneId]]);
});

/**
 * Describes what happened to the founding task before its removal. `presses` lists its attempts in
 * order, `stands` is the building found on slot 30, and `left` names the tasks that stay besides
 * the two that stay in every scene.
 */
type FoundingScene = {
  seen: string;
  presses: [level: number, outcome: string | null][];
  isHeld?: true;
  stands?: string;
  left: string[];
};

// The upgrade to level 3 survives only if barracks stand on the slot or a construction was seen
// and not cancelled. A cancelled second level also spares it, because level 1 must have been there
// before.
test.each<FoundingScene>([
  { seen: 'nothing', presses: [], left: [] },
  { seen: 'the building, whoever has built it', presses: [], stands: 'barracks', left: ['barracks 3'] },
  { seen: 'another building there', presses: [], stands: 'academy', left: [] },
  { seen: 'an open press', presses: [[1, null]], left: [] },
  { seen: 'a failed press', presses: [[1, 'failed']], left: [] },
  { seen: 'a construction', presses: [[1, 'observed-pending']], left: ['barracks 3'] },
  { seen: 'a cancelled construction', presses: [[1, 'observed-pending']], isHeld: true, left: [] },
  { seen: 'a cancelled second level', presses: [[2, 'observed-pending']], isHeld: true, left: ['barracks 3'] },
])('after $seen, a founding task takes with it what can’t be done without it', ({ presses, isHeld, stands, left }) => {
  const { store } = temporaryStore();
  // The gap skips the upgrade to level 3; `openId` is the upgrade to level 4.
  const [taskId = '', , openId = ''] = queueActions(store, [
    construct(30, 'barracks', 2),
    upgrade(30, 'barracks', 3),
    upgrade(30, 'barracks', 4),
    construct(31, 'academy', 1),
  ]);
  const task = { ...SCOPE, taskId };
  const open = attemptOf(null, { taskId: openId, attemptId: 'open' });
  // The open press keeps the upgrade to level 4 in every scene, even though it depends on the
  // founding task as well.
  store.recordTaskAttempt({ ...SCOPE, taskId: openId, attempt: open });
  for (const [attemptedTargetLevel, outcome] of presses) {
    const nextAttempt = { ...open.nextAttempt, attemptedTargetLevel };
    store.recordTaskAttempt({ ...task, attempt: attemptOf(outcome, { taskId, nextAttempt }) });
  }
  store.transitionScopedTask({ ...task, transition: step('waiting') });
  if (isHeld) store.transitionScopedTask({ ...task, transition: step('held', 'externally-cancelled') });

  const removal = { ...task, buildings: stands ? [{ slotId: 30, buildingKey: stands }] : [] };
  // The plain removal is tried first and force is used only where it is refused, so both ways have
  // to treat the dependent tasks alike.
  const safely = store.removeScopedTask(removal);
  const { envelope } = safely.ok ? safely : store.forceRemoveScopedTask(removal);
  const names = envelope?.tasks.map(
    ({ action }) => `${'slotId' in action && action.buildingKey} ${action.targetLevel}`,
  );
  // The academy on slot 31 has nothing to do with slot 30 and must stay.
  expect(names).toEqual([...left, 'barracks 4', 'academy 1']);
});

test.each([
  ['"revision": 3', '"revision": ', 'malformed-json'],
  ['"schemaVersion": 2', '"schemaVersion": 1', 'invalid-envelope'],
  ['"revision": 3', '"revision": 3, "note": 1', 'invalid-envelope'],
  ['example.com"', 'example.com/"', 'scope-mismatch'],
  ['"targetLevel": 2', '"targetLevel": 20', 'invalid-import-entry'],
  ['"status": "running"', '"status": "asleep"', 'invalid-task'],
  ['"outcome": null,', '', 'invalid-task-meta'],
  ['"recovery": null', '"finishWithGold": false', 'invalid-task-meta'],
  ['"importKey": "', '"importKey": "x', 'invalid-import-entry'],
])('a file with %s changed to %s is %s, and stays as it is until it is mended', (from, to, code) => {
  const { store, other, path } = pressed();
  const sound = readFileSync(path, 'utf8');
  // `replace` with a string changes only the first match, so each case damages a single spot.
  const damaged = sound.replace(from, to);
  writeFileSync(path, damaged);
  expect(() => store.loadScopedQueue(SCOPE)).toThrow(coded(code));
  // Writing and forgetting are refused like reading, so that a damaged file isn't overwritten or
  // deleted before somebody can mend it.
  expect(() => store.removeScopedTask(other)).toThrow(coded(code));
  expect(() => store.forgetScopedVillage(SCOPE)).toThrow(coded(code));
  expect(readFileSync(path, 'utf8')).toBe(damaged);
  // As an editor may save it.
  writeFileSync(path, `\uFEFF${sound}\n`);
  // A byte order mark and a final line break are no damage: the same store works again without a
  // restart.
  expect(store.removeScopedTask(other).removed).toBe(true);
});

test('what was read is kept only while the file is unchanged, and only for its own scope', () => {
  const { store, restart, other } = pressed();
  // `toBe` compares identity, so the second load must return the very object of the first.
  expect(store.loadScopedQueue(SCOPE)).toBe(store.loadScopedQueue(SCOPE));
  // A second store changes the file behind the first one's back; the first must notice it and read
  // again.
  restart().removeScopedTask(other);
  expect(store.loadScopedQueue(SCOPE).envelope?.tasks).toHaveLength(1);
  // The added slash makes it another scope, which must not be served from what was kept for the
  // first.
  expect(() => store.loadScopedQueue({ ...SCOPE, serverHost: `${SCOPE.serverHost}/` })).toThrow(
    coded('scope-mismatch'),
  );
  restart().forgetScopedVillage(SCOPE);
  expect(store.loadScopedQueue(SCOPE).state).toBe('missing');
});

test('the file is plain JSON with two blanks a level, whatever was kept from the write before', () => {
  const { store, task, other, press, path } = pressed();
  // Umlaut, emoji, line break and quotes test the encoding and the escaping.
  const evidenceRef = { code: 'seen', details: { text: 'Höhle\n"🏗"' } };
  for (const write of [
    () => store.updateTaskAttemptPhase({ ...press, phase: 'click-sent', evidenceRef, updatedAt: NOW }),
    () => store.removeScopedTask(other),
    () => store.forceRemoveScopedTask(task),
  ]) {
    const { envelope } = write();
    // Compared after each write, as text reused from the one before would show up here: one task
    // changes, one goes, then the last one goes.
    expect(readFileSync(path, 'utf8')).toBe(JSON.stringify(envelope, null, 2));
  }
});

test('the order mode has a file of its own; a broken one may be replaced, another village’s never', () => {
  const { store } = temporaryStore();
  const path = store.resolveScopedQueueSettingsFilePath(SCOPE);
  const set = (orderMode: string) => store.setScopedQueueOrderMode({ ...SCOPE, orderMode, updatedAt: NOW });
  // Strict already holds without a file, so setting it writes none. The capital letter makes the
  // second mode unknown.
  expect([set('strict').changed, set('Strict').ok, existsSync(path)]).toEqual([false, false, false]);
  expect(set('flexible')).toMatchObject({ changed: true, previousOrderMode: 'strict', replacedInvalid: false });
  expect(store.loadScopedQueueOrderMode(SCOPE)).toEqual({ state: 'loaded', orderMode: 'flexible', updatedAt: NOW });

  const sound = readFileSync(path, 'utf8');
  // As an editor may save it.
  writeFileSync(path, `\uFEFF${sound}`, 'utf16le');
  expect(store.loadScopedQueueOrderMode(SCOPE).orderMode).toBe('flexible');
  writeFileSync(path, sound.replace('{', '{"note": 1,'));
  // An unknown field makes the whole file invalid instead of being ignored.
  expect(() => store.inspectScopedVillage(SCOPE)).toThrow('Unsupported queue settings field(s): note');
  // The broken file is replaced, and the earlier mode is null because it could not be relied on.
  expect(set('strict')).toMatchObject({ changed: true, previousOrderMode: null, replacedInvalid: true });
  // This file is sound but belongs to village 8, so it is not replaced like a broken one.
  writeFileSync(path, sound.replace(SCOPE.villageId, '8'));
  expect(() => set('strict')).toThrow(coded('scope-mismatch'));
});

test('a village is forgotten whole, or not at all', () => {
  const { store, path } = pressed();
  writeFileSync(store.resolveScopedQueueSettingsFilePath(SCOPE), '{');
  // The settings are checked before anything is deleted, so the queue file survives the failure.
  expect(() => store.forgetScopedVillage(SCOPE)).toThrow(coded('malformed-json'));
  expect(existsSync(path)).toBe(true);
  // Setting the mode replaces the broken settings, after which the village can be forgotten along
  // with its folder.
  store.setScopedQueueOrderMode({ ...SCOPE, orderMode: 'flexible', updatedAt: NOW });
  expect([store.forgetScopedVillage(SCOPE).removed, existsSync(dirname(path))]).toEqual([true, false]);
  expect(store.forgetScopedVillage(SCOPE).removed).toBe(false);
  expect(store.initializeScopedQueue(SCOPE)).toMatchObject({ created: true, revision: 0 });
  // Initializing again finds the queue and leaves it at revision 0.
  expect(store.initializeScopedQueue(SCOPE)).toMatchObject({ created: false, revision: 0 });
});

test('no village id leads out of the root, and a root must be a folder of its own', () => {
  const { store, tasksRootDir } = temporaryStore();
  // Three steps up from the file lead to the root only if `../..` has become a single folder name.
  expect(dirname(dirname(dirname(store.resolveScopedQueueFilePath({ ...SCOPE, villageId: '../..' }))))).toBe(
    tasksRootDir,
  );
  expect(() => store.loadScopedQueue({ ...SCOPE, villageId: '' })).toThrow(coded('village-id-required'));
  // A relative path is refused as a root.
  expect(() => createBotBuildTaskStore({ tasksRootDir: 'tasks' })).toThrow(coded('tasks-root-invalid'));
});
