import { createBuildSnapshotStore } from '../../modules/economy/store/buildSnapshotStore.ts';
import { SCOPE } from '../../modules/economy/tasks/tasks.fixture.ts';
import type { BuildStatusDeps } from './buildStatus.ts';

/** A build module that has read nothing, has no tasks and plans no visit, but for what is told. */
export function buildStatusDepsOf(changes: Partial<BuildStatusDeps> = {}): BuildStatusDeps {
  return {
    isBuildEnabled: () => false,
    getSelectedGameWorldUrl: () => SCOPE.serverHost,
    snapshotStore: createBuildSnapshotStore(),
    readOuts: {
      getDurableBuildTaskQueueStatus: () => ({ initialized: false, tasksByVillageId: {}, error: null }),
      getDurableBuildQueueOrderModeStatus: () => ({ orderMode: 'strict', error: null }),
    },
    runtime: {
      getBuildCapacityDiagnostics: () => [],
      getBuildCapacityObservations: () => [],
      getEarliestPendingBuildCheckTarget: () => null,
    },
    getBuildGoldFinishDecisions: () => [],
    getBuildNextWake: () => null,
    ...changes,
  };
}
