import { join } from 'node:path';
import type { BotBuildTask } from '../tasks/botBuildTask.ts';
import { type BotBuildTaskStoreEnvelope, type BuildScope, emptyEnvelope } from '../tasks/taskEnvelope.ts';
import type { BotBuildTaskMeta } from '../tasks/taskMeta.ts';
import { createQueueFile } from './queueFile.ts';
import { createQueueLock } from './queueLock.ts';
import type { NoQueue, QueueLoadResult, StoredQueue } from './storeTypes.ts';
import { villageFolderIn } from './tasksRoot.ts';

/** The folders of the villages under one root: what every operation of the store goes through. */
export type VillageFiles = {
  folderOf(scope: BuildScope): string;
  queuePathOf(scope: BuildScope): string;
  load(scope: BuildScope): QueueLoadResult;
  /** The lock guards every file in the village's folder. */
  locked<T>(scope: BuildScope, work: () => T): T;
  /** Reads, decides and writes under one hold of the lock. */
  change<T>(scope: BuildScope, decide: (stored: StoredQueue | null, save: SaveQueue) => T): T;
  /** Both only under the lock. */
  createQueue(scope: BuildScope): StoredQueue;
  removeQueue(scope: BuildScope): void;
};

/** Writes the queue with these parts replaced, one revision on. */
type SaveQueue = (changes: QueueChanges) => StoredQueue;

export type QueueChanges = Partial<Pick<BotBuildTaskStoreEnvelope, 'imports' | 'tasks' | 'taskMeta'>>;

export type StoredTask = { task: BotBuildTask; meta: BotBuildTaskMeta };

export const NO_QUEUE: NoQueue = { envelope: null, revision: null };

export function createVillageFiles(resolveRoot: () => string): VillageFiles {
  const queueFile = createQueueFile();
  const withQueueLock = createQueueLock();
  const folderOf = (scope: BuildScope) => villageFolderIn(resolveRoot, scope);
  const queuePathOf = (scope: BuildScope) => join(folderOf(scope), 'queue.json');
  const load = (scope: BuildScope) => queueFile.loadRawEnvelope(queuePathOf(scope), scope);

  function write(envelope: BotBuildTaskStoreEnvelope, expectedRevision: number): StoredQueue {
    queueFile.persistEnvelope(queuePathOf(envelope), envelope, expectedRevision);
    return { envelope, revision: envelope.revision };
  }

  return {
    folderOf,
    queuePathOf,
    load,
    locked: (scope, work) => withQueueLock(folderOf(scope), work),
    change: (scope, decide) =>
      withQueueLock(folderOf(scope), () => {
        const { envelope, revision } = load(scope);
        return decide(envelope && { envelope, revision }, (changes) =>
          write({ ...(envelope ?? emptyEnvelope(scope)), ...changes, revision: revision + 1 }, revision),
        );
      }),
    createQueue: (scope) => write(emptyEnvelope(scope), 0),
    removeQueue: (scope) => queueFile.remove(queuePathOf(scope)),
  };
}

export function findStoredTask({ tasks, taskMeta }: BotBuildTaskStoreEnvelope, taskId: string): StoredTask | null {
  const task = tasks.find(({ id }) => id === taskId);
  const meta = taskMeta[taskId];
  return task && meta ? { task, meta } : null;
}

/** The task and its meta in the place of the old ones. */
export function withTask({ tasks, taskMeta }: BotBuildTaskStoreEnvelope, { task, meta }: StoredTask): QueueChanges {
  return {
    tasks: tasks.map((stored) => (stored.id === task.id ? task : stored)),
    taskMeta: { ...taskMeta, [task.id]: meta },
  };
}
