/*
 * Gathers what the build status holds about one village into a single descriptor. The village is
 * looked up first, and without it there is no descriptor; its id then picks the tasks, snapshot,
 * capacity observation and queue read from their maps. The queue is described twice, once merged
 * from both readings and once from the read alone, so that a consumer can go by the read when it
 * is newer than the verdict. Missing data becomes null or a state of its own.
 */
import type { BuildStatus, StatusError } from '../../../src/control/build/buildStatusTypes.ts';
import type { BotBuildTask } from '../../../src/modules/economy/tasks/botBuildTask.ts';
import type { VillageSettingsView } from '../../../src/modules/villages/villageSettingsView.ts';
import { isActiveTask } from '../buildTasks.ts';
import { type BuildOpsCapacityDescriptor, getBuildOpsCapacityDescriptor } from './capacity.ts';
import { type BuildOpsQueue, describeGameQueue } from './queueRows.ts';

export type ListedVillage = Pick<VillageSettingsView, 'id' | 'name' | 'enabled' | 'isCapital'>;

export type BuildOpsDurableWork = {
  state: 'pending' | 'none' | 'missing' | 'error';
  error: StatusError | null;
  /** The active ones, in their order. */
  tasks: readonly BotBuildTask[];
};

/** What the back end has established about building in one village; nothing is added to it. */
export type BuildOpsVillageDetailDescriptor = BuildOpsQueue & {
  id: string;
  name: string;
  isCapital: boolean;
  buildEnabled: boolean;
  /**
   * 'missing' means that the village has no task list at all, 'none' that its list holds no active
   * task.
   */
  durableWorkState: BuildOpsDurableWork['state'];
  durableStoreError: StatusError | null;
  /** Null without a snapshot. */
  snapshotComplete: boolean | null;
  snapshotAt: string | null;
  actualQueueObservedAt: string | null;
  /** The queue by the plain read alone, which may be newer than the verdict. */
  actualQueueProjection: BuildOpsQueue;
  capacity: BuildOpsCapacityDescriptor;
  plusCapability: 'available' | 'not-confirmed';
  nextTask: (BotBuildTask & { hasUnresolvedAttempt: boolean }) | null;
};

export function getBuildOpsVillageDetailDescriptor(
  build: BuildStatus,
  villages: readonly ListedVillage[],
  villageId: string | null,
): BuildOpsVillageDetailDescriptor | null {
  const village = villages.find(({ id }) => id === villageId);
  // Covers both a null id and an id that is no longer in the list.
  if (!village) return null;
  const { id, name, isCapital, enabled } = village;
  const work = buildOpsResolveDurableWorkState(build, id);
  const snapshot = build.snapshotsByVillageId[id];
  const observation = build.capacityByVillageId[id] ?? null;
  const read = build.actualQueueByVillageId[id] ?? null;
  // The first active task in list order is the next one; with none, the task and what is derived
  // from it stay empty.
  const [task] = work.tasks;
  const meta = task && build.botTaskQueue.executionMetaByTaskId[task.id];
  // Either sign is enough. A task without execution meta counts as having no unresolved attempt.
  const hasUnresolvedAttempt = meta ? meta.unresolvedAttempt || meta.recoveryRequiresResolution : false;
  return {
    id,
    name: name || id,
    isCapital,
    buildEnabled: enabled,
    durableWorkState: work.state,
    durableStoreError: work.error,
    snapshotComplete: snapshot?.complete ?? null,
    snapshotAt: snapshot?.snapshotAt ?? null,
    actualQueueObservedAt: read?.observedAt ?? null,
    actualQueueProjection: describeGameQueue(null, read),
    capacity: getBuildOpsCapacityDescriptor(observation),
    plusCapability: observation?.plusCapability.state === 'available' ? 'available' : 'not-confirmed',
    nextTask: task ? { ...task, hasUnresolvedAttempt } : null,
    ...describeGameQueue(observation, read),
  };
}

/**
 * Reads a village's stored tasks and keeps the ways of having none apart.
 */
export function buildOpsResolveDurableWorkState({ botTaskQueue }: BuildStatus, villageId: string): BuildOpsDurableWork {
  const error = botTaskQueue.errorsByVillageId[villageId];
  // An error comes before the tasks: even if a list is there as well, it is withheld and the
  // result is empty.
  if (error) return { state: 'error', error, tasks: [] };
  const tasks = botTaskQueue.tasksByVillageId[villageId]?.filter(isActiveTask);
  // Must be tested before the length, since an absent list is not an empty one: no list gives
  // 'missing', a list of finished tasks gives 'none'.
  if (!tasks) return { state: 'missing', error: null, tasks: [] };
  return { state: tasks.length > 0 ? 'pending' : 'none', error: null, tasks };
}
