import { ActionQueue } from '../../core/actionQueue.ts';
import { activityFeed } from '../../core/activityFeed.ts';
import type { WithPageLock } from '../../core/pageLock.ts';
import { createQueueProcessor, type QueueOutcome } from '../../core/queueProcessor.ts';
import { createTask, TASK_PRIORITIES, TASK_TYPES } from '../../core/tasks.ts';
import { createWakeableSleep } from '../../core/wakeableSleep.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { readOr } from '../../utils/readOr.ts';
import type { AttackRegistry } from '../attackDetection/attacks/attackRegistry.ts';
import { hasLanded } from '../attackDetection/attacks/registryEntry.ts';
import type { DodgeResult } from './dodge/dodgeResult.ts';
import { getDodgeTarget } from './dodgeTarget.ts';
import { type DodgeTaskDeps, runDodgeTask } from './dodgeTask.ts';
import { createFailureAlerts, type DodgeFailureAlert } from './failureAlerts.ts';
import { attackKeyOf, type DetectedAttack, type DodgeJob } from './jobs/dodgeJob.ts';
import { buildJobKey } from './jobs/planJob.ts';
import { isAttackUnderWay } from './jobs/restoreJobs.ts';
import { AUTO_DODGE_SCHEDULER_TICK_SECONDS, resolveAttackArrivalAt } from './jobs/timing.ts';
import { scheduleLog } from './log.ts';
import { createSettlement, type SettlementDeps } from './settlement.ts';
import { type AutoDodgeUiSnapshot, projectAutoDodge } from './uiSnapshot.ts';

/** Turns planned jobs into dodges. */
export type AutoDodgeRuntime = {
  autoDodgeActionQueue: ActionQueue;
  /** Never throws. */
  restoreAutoDodgeJobsFromDisk(): void;
  /** Looks at the jobs every few seconds until the signal aborts; it takes no break. */
  runAutoDodgeSchedulerLoop(page: GamePage, options: { signal: AbortSignal }): Promise<void>;
  buildAutoDodgeSnapshotForUI(): AutoDodgeUiSnapshot;
  /** Tells the owner of an attack that gets no dodge, while he may think that it is taken care of. */
  reportUndodgedAttack(attack: DetectedAttack, reason: 'late' | 'not-on-this-device'): void;
  /** Resolves when no dodge is under way any more. */
  whenIdle(): Promise<unknown>;
  whenFailureAlertsSettled(): Promise<unknown>;
};

export type AutoDodgeRuntimeDeps = DodgeTaskDeps &
  Pick<SettlementDeps, 'reports' | 'getPageCoverPhase'> & {
    registry: Pick<AttackRegistry, 'loadAndCleanRegistry'>;
    notifyDodgeFailure(alert: DodgeFailureAlert): Promise<unknown>;
    feed?: SettlementDeps['feed'];
    withPageLock?: WithPageLock;
  };

export function createAutoDodgeRuntime(deps: AutoDodgeRuntimeDeps): AutoDodgeRuntime {
  const { config, scheduler, registry, reports, feed = activityFeed, withPageLock } = deps;
  const queue = new ActionQueue();
  const alerts = createFailureAlerts(deps.notifyDodgeFailure, scheduler, feed);
  const settlement = createSettlement({ ...deps, alerts, feed });
  const pause = createWakeableSleep();
  /** By attack key. */
  const inFlight = new Map<string, Promise<void>>();

  return {
    autoDodgeActionQueue: queue,
    whenIdle: () => Promise.all(inFlight.values()),
    whenFailureAlertsSettled: alerts.whenFailureAlertsSettled,

    async runAutoDodgeSchedulerLoop(page, { signal }) {
      while (!signal.aborted) {
        try {
          if (deps.isBotRunning() && deps.isExecutionAllowed()) processDueAutoDodgeJobs(page);
        } catch (error) {
          scheduleLog.error(`scheduler loop error: ${safeErrorMessage(error)}`, '🛡️');
        }
        await pause.sleep(AUTO_DODGE_SCHEDULER_TICK_SECONDS * 1000, { signal });
      }
    },

    restoreAutoDodgeJobsFromDisk() {
      try {
        restore(Date.now());
      } catch (error) {
        const why = safeErrorMessage(error);
        scheduleLog.warn(`restoring jobs from disk failed (${why}); continuing with an empty scheduler registry.`);
      }
    },

    buildAutoDodgeSnapshotForUI() {
      const now = Date.now();
      const { enabled, mode, targetsByVillageId } = config.autoDodge;
      const activeAttackCount = readOr(() => countIncoming(now), 0);
      const villagesWithTarget = Object.keys(targetsByVillageId).filter((id) => getDodgeTarget(config, id));
      const facts = { enabled, mode, activeAttackCount, villagesWithTarget };
      return projectAutoDodge(facts, scheduler.getAutoDodgeSchedulerSnapshot(now), now);
    },

    reportUndodgedAttack(attack, reason) {
      const { enabled, mode } = config.autoDodge;
      const jobKey = buildJobKey(attack);
      const targetVillageDid = attack.targetVillageDid?.toString() ?? '';
      const arrival = resolveAttackArrivalAt(attack);
      if (!enabled || mode !== 'live' || jobKey === null || !arrival.success) return;
      if (!getDodgeTarget(config, targetVillageDid)) return;
      const { targetVillageName = null } = attack;
      const { arrivalAt: attackArrivalAt } = arrival;
      alerts.reportUndodged(
        { jobKey, targetVillageDid, targetVillageName, attackArrivalAt, enrichedAttack: attack },
        reason,
      );
    },
  };

  function countIncoming(now: number): number {
    return Object.values(registry.loadAndCleanRegistry({ now })).filter((attack) => !hasLanded(attack, now)).length;
  }

  function processDueAutoDodgeJobs(page: GamePage): void {
    deps.followClock();
    const { due, late } = scheduler.pickActionableJobs(Date.now());
    for (const job of late) settlement.settleLate(job);
    for (const { job, obstacle } of scheduler.listObstructed(Date.now())) alerts.reportObstacle(job, obstacle);
    for (const job of due) {
      if (inFlight.has(attackKeyOf(job)) || settlement.isHeld(job)) continue;
      if (scheduler.markJobExecuting(job.jobKey)) inFlight.set(attackKeyOf(job), execute(page, job));
    }
  }

  async function execute(page: GamePage, job: DodgeJob): Promise<void> {
    const outcome = await runAutoDodgeQueueCycle(page, job);
    inFlight.delete(attackKeyOf(job));
    // The next job may be due by now; one that is to be tried again would only meet the same.
    if (settlement.settle(job, outcome) === 'settled') pause.moveTo(Date.now());
  }

  function runAutoDodgeQueueCycle(page: GamePage, job: DodgeJob): Promise<QueueOutcome<DodgeResult>> {
    const payload = { jobKey: job.jobKey };
    queue.enqueue(createTask({ type: TASK_TYPES.AUTO_DODGE, priority: TASK_PRIORITIES.CRITICAL, payload }));
    const handlers = { AUTO_DODGE: () => runDodgeTask(deps, page, job) };
    return createQueueProcessor({ queue, handlers, withPageLock }).processNext();
  }

  function restore(now: number): void {
    const outcome = scheduler.restorePendingJobsFromDisk(now, {
      isSourceAttackActive: (job) => isAttackUnderWay(registry.loadAndCleanRegistry({ now }), job, now),
    });
    const jobsOf = (keys: string[]) => keys.flatMap((key) => scheduler.getPendingJob(key) ?? []);
    const unknown = jobsOf(outcome.confirmOutcomeUnknownJobKeys);
    reports.jobsRestored(outcome);
    for (const job of unknown) reports.jobEnded(job);
    for (const job of [...jobsOf(outcome.lateJobKeys), ...unknown]) {
      if (job.attackArrivalAt > now) alerts.queueDodgeFailureAlert(job);
    }
  }
}
