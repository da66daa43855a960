/*
 * Wires the build worker together. A single wake scheduler, visit book and set of page turns are
 * created here and shared, so the cycle, the passive visits and the snapshot refresh work on the
 * same plans and queue for the page in the same place. Callers get the cycle's own methods plus
 * calls to wake, forget and inspect. Outside events change the book first and wake the scheduler
 * afterwards, so that the cycle which follows finds the changed plan.
 */
import { readOr } from '../../../utils/readOr.ts';
import type { BuildScope } from '../tasks/taskEnvelope.ts';
import { type BuildCycle, createBuildCycle } from './buildCycle.ts';
import {
  BUILD_WAKE_REASON,
  type BuildWakeReason,
  type BuildWakeScheduler,
  createBuildWakeScheduler,
} from './buildWakeScheduler.ts';
import { createPageTurns } from './pageTurns.ts';
import { createPassiveVisits, type PassiveVisits } from './passiveVisits.ts';
import { createSnapshotRefresh, type SnapshotRefresh } from './snapshotRefresh.ts';
import {
  type CapacityObservationRow,
  createVisitBook,
  listCapacityRows,
  listScheduleRows,
  type VisitScheduleRow,
} from './visitBook.ts';
import type { VisitReason } from './visitSchedule.ts';
import type { BuildWorkerDeps } from './workerDeps.ts';

/** The build worker as a whole, built once. Its plans last as long as one run of the bot. */
export type BuildRuntime = BuildCycle &
  Omit<PassiveVisits, 'putOffByPassiveRead'> & {
    scheduler: BuildWakeScheduler;
    runBuildSnapshotRefreshQueueCycle: SnapshotRefresh;
    /** With a scope, that village is due at once, whatever was planned or seen of it. */
    requestBuildWake(reason: BuildWakeReason, scope?: BuildScope): void;
    forgetVillage(villageId: string): void;
    getBuildCapacityDiagnostics(): VisitScheduleRow[];
    getBuildCapacityObservations(): CapacityObservationRow[];
    getEarliestPendingBuildCheckTarget(nowMs: number): BuildCheckTarget | null;
  };

type BuildCheckTarget = { atMs: number; villageId: string; taskId: string | null; visitReason: VisitReason };

const NOT_WOKEN = { woken: false, reason: 'wake-failed' };

export function createBuildRuntime(deps: BuildWorkerDeps): BuildRuntime {
  const scheduler = createBuildWakeScheduler();
  const book = createVisitBook(deps.getSelectedGameWorldUrl);
  const turns = createPageTurns(deps.healthRecorder);
  // Passive visits get the scheduler's own requestWake, so an early visit they plan shortens the
  // same sleep that an owner's change does. They are built before the cycle because the cycle
  // takes them in.
  const passive = createPassiveVisits(deps, book, scheduler.requestWake);
  const cycle = createBuildCycle(deps, { book, turns, passive });
  const getBuildCapacityDiagnostics = () => listScheduleRows(book.listPages());

  return {
    ...cycle,
    scheduler,
    runBuildSnapshotRefreshQueueCycle: createSnapshotRefresh(deps, turns),
    notePassiveVillageObservation: (event) => readOr(() => passive.notePassiveVillageObservation(event), NOT_WOKEN),
    noteVillageResourcesChanged: (event) => readOr(() => passive.noteVillageResourcesChanged(event), NOT_WOKEN),

    requestBuildWake(reason, scope) {
      // Only this reason changes what happens here: the cycle's state is reset before anything is
      // woken. The other reasons lead to the same wake.
      if (reason === BUILD_WAKE_REASON.BUILD_ENABLED) cycle.startAfresh();
      if (scope) book.invalidate({ serverHost: scope.serverHost, villageId: scope.villageId });
      scheduler.requestWake();
    },

    forgetVillage(villageId) {
      book.forget(villageId);
      deps.nextBuildCosts.clearNextBuildCost(villageId);
    },

    getBuildCapacityDiagnostics,
    getBuildCapacityObservations: () => listCapacityRows(book.listPages()),
    // Works on the same rows as the diagnostics. Visits due at nowMs or earlier are left out, and
    // so is a row whose time can't be parsed, since NaN fails the comparison. With nowMs 1000 and
    // visits at 900, 1500 and 1200, the answer is the one at 1200; with none left it is null.
    getEarliestPendingBuildCheckTarget(nowMs) {
      const targets = getBuildCapacityDiagnostics().map((row) => ({
        atMs: Date.parse(row.nextVisitAt),
        villageId: row.villageId,
        taskId: row.decidingTaskId,
        visitReason: row.nextVisitReason,
      }));
      return targets.filter(({ atMs }) => atMs > nowMs).sort((a, b) => a.atMs - b.atMs)[0] ?? null;
    },
  };
}
