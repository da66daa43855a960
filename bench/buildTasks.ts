/*
 * Times the task store and the queue presentation on a queue that has been worked on for long.
 * Tasks are first queued through the store, then their file is rewritten with attempts and status
 * histories, and only then is it loaded and measured. The rows cover a small update to one
 * attempt, a first read by a new store, a repeated read by the same store, and the presentation of
 * all tasks.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createBotBuildTaskStore } from '../src/modules/economy/store/botBuildTaskStore.ts';
import { queueActions } from '../src/modules/economy/store/store.fixture.ts';
import type { BotBuildTaskStore } from '../src/modules/economy/store/storeTypes.ts';
import type { BotBuildTask } from '../src/modules/economy/tasks/botBuildTask.ts';
import { transitionBotBuildTask } from '../src/modules/economy/tasks/botBuildTaskLifecycle.ts';
import type { BuildAttemptRecord } from '../src/modules/economy/tasks/buildAttempt.ts';
import { buildQueuePresentationForVillage } from '../src/modules/economy/tasks/buildQueuePresentation.ts';
import { toCorrelationEvidenceRef } from '../src/modules/economy/tasks/storedCorrelations.ts';
import { attemptOf, NOW, SCOPE, upgrade } from '../src/modules/economy/tasks/tasks.fixture.ts';
import { reconciledVillage } from '../src/modules/economy/village/village.fixture.ts';
import { medianMs } from './medianMs.ts';
import type { BenchRow } from './types.ts';

/**
 * The row names spell out 200 tasks and 1,000 attempts, which is 200 times 5, so they have to
 * change along with these numbers. The task count should also stay a multiple of the 20 slots, or
 * the division below leaves some tasks out.
 */
const TASKS = 200;
const ATTEMPTS_EACH = 5;
const SLOT_IDS = Array.from({ length: 20 }, (_, index) => 19 + index);

/** Each press costs a few writes, while the page is held. */
export async function bench(): Promise<BenchRow[]> {
  const tasksRootDir = mkdtempSync(join(tmpdir(), 'bench-build-tasks-'));
  try {
    const store = createBotBuildTaskStore({ tasksRootDir });
    // Goes slot by slot: ten tasks for slot 19 with levels 2, 4 and so on up to 20, then the same
    // for slot 20.
    const actions = SLOT_IDS.flatMap((slotId) =>
      Array.from({ length: TASKS / SLOT_IDS.length }, (_, index) => upgrade(slotId, 'warehouse', 2 * (index + 1))),
    );
    const [taskId = ''] = queueActions(store, actions);
    // Has to come before the load below, or the presented tasks would lack their histories.
    age(store);
    // The attempt id has the form that provenAttempt gives out, so this names the first attempt of
    // the first task. Each run writes the same phase to it again.
    const press = { ...SCOPE, taskId, attemptId: `${taskId}:0`, phase: 'click-sent', updatedAt: NOW } as const;
    const tasks = store.loadScopedQueue(SCOPE).envelope?.tasks;
    // Every slot stands at level 1, below the lowest queued target of 2, so no task is already
    // fulfilled.
    const reconciledState = reconciledVillage(Object.fromEntries(SLOT_IDS.map((slotId) => [slotId, ['warehouse', 1]])));
    return [
      {
        name: 'task store write, 200 tasks and 1,000 attempts',
        value: medianMs(() => store.updateTaskAttemptPhase(press), 10),
        unit: 'ms',
        limit: 50,
      },
      {
        name: 'the same file read for the first time',
        value: medianMs(() => createBotBuildTaskStore({ tasksRootDir }).loadScopedQueue(SCOPE), 5),
        unit: 'ms',
      },
      { name: 'the same file read again', value: medianMs(() => store.loadScopedQueue(SCOPE)), unit: 'ms', limit: 0.2 },
      {
        name: 'queue of 200 tasks presented anew',
        value: medianMs(() => buildQueuePresentationForVillage({ tasks, reconciledState })),
        unit: 'ms',
      },
    ];
  } finally {
    rmSync(tasksRootDir, { recursive: true });
  }
}

/** Gives every task its attempts, each with its proof and its three changes of status. */
function age(store: BotBuildTaskStore): void {
  const { envelope } = store.initializeScopedQueue(SCOPE);
  const attemptsOf = (taskId: string) =>
    Array.from({ length: ATTEMPTS_EACH }, (_, number) => provenAttempt(taskId, number));
  // The attempts are made twice from the same ids, here for the history and below for the
  // metadata, so both speak of the same attempts. Each task goes through 5 times 3 transitions.
  const tasks = envelope.tasks.map((task) => attemptsOf(task.id).reduce(throughAttempt, task));
  const taskMeta = Object.fromEntries(
    tasks.map(({ id }) => [id, { ...envelope.taskMeta[id], attempts: attemptsOf(id) }]),
  );
  // Written straight to the store's own file, past its methods. Everything else in the envelope
  // and in each task's metadata is carried over.
  writeFileSync(store.resolveScopedQueueFilePath(SCOPE), JSON.stringify({ ...envelope, tasks, taskMeta }, null, 2));
}

function provenAttempt(taskId: string, number: number): BuildAttemptRecord {
  // The attempt number serves as queue entry id, so the five attempts of a task have different
  // proofs.
  const proof = toCorrelationEvidenceRef({
    queueEntryId: String(number),
    slotId: 26,
    buildingKey: 'mainBuilding',
    attemptedTargetLevel: 2,
    correlationSource: 'post-dispatch-queue-delta',
    correlatedAt: NOW,
    finishesAt: NOW,
    capturedAt: NOW,
  });
  return attemptOf('observed-pending', { taskId, attemptId: `${taskId}:${number}`, evidenceRefs: [proof, proof] });
}

function throughAttempt(task: BotBuildTask, { attemptId, nextAttempt }: BuildAttemptRecord): BotBuildTask {
  const grounds = { code: 'fresh-revalidation-safe-candidate', details: { attemptId, nextAttempt } };
  // The last status, waiting, is where the next attempt sets out from on its way back to ready. A
  // transition that yields no task leaves the task as it was, and the remaining ones are still
  // tried.
  return (['ready', 'running', 'waiting'] as const).reduce(
    (before, to) => transitionBotBuildTask(before, { to, reason: grounds, evidence: grounds }).task ?? before,
    task,
  );
}
