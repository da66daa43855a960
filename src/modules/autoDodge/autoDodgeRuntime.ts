/*
 * Checks the planned jobs on a fixed tick and turns those that are due into dodges. A tick settles
 * jobs that came too late, reports obstructed ones and then places a request for the page, without
 * waiting for it. Once the queue serves that request, the job is chosen afresh and marked as
 * executing, the dodge runs, and its result or error goes to the settlement. The requests map is
 * the state that ties this together: a priority present in it gets no second request, so it must
 * be cleared before the next one is placed.
 */
import { ActionQueue } from '../../core/actionQueue.ts';
import { activityFeed } from '../../core/activityFeed.ts';
import { isPageLockRunReset, type WithPageLock } from '../../core/pageLock.ts';
import { createQueueProcessor } from '../../core/queueProcessor.ts';
import { createTask, TASK_PRIORITIES, TASK_TYPES, type TaskPriority } from '../../core/tasks.ts';
import { createWakeableSleep } from '../../core/wakeableSleep.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { readOr } from '../../utils/readOr.ts';
import type { AttackRegistry } from '../attackDetection/attacks/attackRegistry.ts';
import { hasLanded } from '../attackDetection/attacks/registryEntry.ts';
import { getDodgeTarget } from './dodgeTarget.ts';
import { type DodgeTaskDeps, runDodgeTask } from './dodgeTask.ts';
import { createFailureAlerts, type DodgeFailureAlert } from './failureAlerts.ts';
import type { DetectedAttack, DodgeJob } from './jobs/dodgeJob.ts';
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
  /**
   * Built from the config, the registry and the scheduler at the moment of the call.
   */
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
    /**
     * Falls back to the shared activityFeed when left out.
     */
    feed?: SettlementDeps['feed'];
    withPageLock?: WithPageLock;
  };

export function createAutoDodgeRuntime(deps: AutoDodgeRuntimeDeps): AutoDodgeRuntime {
  const { config, scheduler, registry, reports, feed = activityFeed, withPageLock } = deps;
  const queue = new ActionQueue();
  // The mode is passed as a function, so a switch to or from live while the program runs counts at
  // the time the alerts ask for it.
  const alerts = createFailureAlerts(deps.notifyDodgeFailure, scheduler, feed, () => config.autoDodge.mode !== 'live');
  // The settlement shares this one alerts instance with the runtime. The feed stands after the
  // spread because deps.feed may be undefined and would otherwise replace the fallback.
  const settlement = createSettlement({ ...deps, alerts, feed });
  const pause = createWakeableSleep();
  /** The requests for the page; whoever goes is chosen only when one is served. */
  const requests = new Map<TaskPriority, Promise<void>>();

  return {
    autoDodgeActionQueue: queue,
    whenIdle: () => Promise.all(requests.values()),
    whenFailureAlertsSettled: alerts.whenFailureAlertsSettled,

    async runAutoDodgeSchedulerLoop(page, { signal }) {
      while (!signal.aborted) {
        try {
          // Only places a request and returns, so the ticks go on while a dodge holds the page. An
          // error thrown here is logged and costs this one tick; the loop carries on after the
          // sleep.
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
      // One reading of the clock serves the count, the scheduler snapshot and the projection, so
      // they describe the same moment.
      const now = Date.now();
      const { enabled, mode, targetsByVillageId } = config.autoDodge;
      const activeAttackCount = readOr(() => countIncoming(now), 0);
      // An entry in the map is not enough: the village is listed only if getDodgeTarget yields a
      // target for it.
      const villagesWithTarget = Object.keys(targetsByVillageId).filter((id) => getDodgeTarget(config, id));
      const facts = { enabled, mode, activeAttackCount, villagesWithTarget };
      return projectAutoDodge(facts, scheduler.getAutoDodgeSchedulerSnapshot(now), now);
    },

    reportUndodgedAttack(attack, reason) {
      const { enabled, mode } = config.autoDodge;
      const jobKey = buildJobKey(attack);
      const targetVillageDid = attack.targetVillageDid?.toString() ?? '';
      const arrival = resolveAttackArrivalAt(attack);
      // Silence is right here when dodging is off or not live, since the owner then expects no
      // dodge. Without a job key or an arrival time there is nothing to build the alert from.
      if (!enabled || mode !== 'live' || jobKey === null || !arrival.success) return;
      // A village without a target has no dodge set up, so its owner is not misled by hearing
      // nothing.
      if (!getDodgeTarget(config, targetVillageDid)) return;
      const { targetVillageName = null } = attack;
      const { arrivalAt: attackArrivalAt } = arrival;
      alerts.reportUndodged(
        { jobKey, targetVillageDid, targetVillageName, attackArrivalAt, enrichedAttack: attack },
        reason,
      );
    },
  };

  // The registry may still hold attacks that have landed; these are left out, so the figure covers
  // what is yet to come.
  function countIncoming(now: number): number {
    return Object.values(registry.loadAndCleanRegistry({ now })).filter((attack) => !hasLanded(attack, now)).length;
  }

  function processDueAutoDodgeJobs(page: GamePage): void {
    // Comes before the jobs are looked at, because the steps below compare them with the current
    // time. Late jobs are settled before the page is requested.
    deps.followClock();
    scheduler.reopenDryRuns(Date.now());
    for (const job of scheduler.pickActionableJobs(Date.now()).late) settlement.settleLate(job);
    for (const { job, obstacle } of scheduler.listObstructed(Date.now())) alerts.reportObstacle(job, obstacle);
    requestPage(page);
  }

  function requestPage(page: GamePage): void {
    const next = chooseNext();
    if (!next) return;
    // Without a claim, no attack scan is cut short for it.
    const priority = next.isUrgent ? TASK_PRIORITIES.CRITICAL : TASK_PRIORITIES.HIGH;
    // A waiting request is reused, as it picks its job only when served. If a HIGH request is
    // pending and a job then becomes urgent, a CRITICAL one is placed beside it; whichever is
    // served first takes the job that is first in line by then.
    if (!requests.has(priority)) requests.set(priority, runAutoDodgeQueueCycle(page, priority));
  }

  function chooseNext(): { job: DodgeJob; isUrgent: boolean } | null {
    const { due, isUrgent } = scheduler.pickActionableJobs(Date.now());
    // Takes the first due job that the settlement does not hold back, so the scheduler's order
    // decides among the rest.
    const job = due.find((one) => !settlement.isHeld(one));
    return job ? { job, isUrgent } : null;
  }

  async function runAutoDodgeQueueCycle(page: GamePage, priority: TaskPriority): Promise<void> {
    queue.enqueue(createTask({ type: TASK_TYPES.AUTO_DODGE, priority }));
    // The handler keeps the priority of this cycle, so it clears this cycle's entry in the map.
    const handlers = { AUTO_DODGE: () => runNextDodge(page, priority) };
    const outcome = await createQueueProcessor({ queue, handlers, withPageLock }).processNext();
    if (outcome.status === 'ok') return;
    // The handler clears the entry itself when it gets through. After any other outcome it may
    // still be there, and requestPage would then place no further request at this priority.
    requests.delete(priority);
    if (outcome.status === 'idle' || isPageLockRunReset(outcome.error)) return;
    // A page that nobody could have has failed whoever would have gone.
    const job = begin();
    if (job) settlement.settleError(job, outcome.error, 0);
  }

  async function runNextDodge(page: GamePage, priority: TaskPriority): Promise<void> {
    const job = begin();
    if (job) await runJob(page, job);
    // Must come before requestPage, which would otherwise find this priority taken and do nothing.
    requests.delete(priority);
    // The next in line asks before others get the page; one that is to be tried again would only meet the same.
    if (job && chooseNext()?.job !== job) requestPage(page);
  }

  // Choosing and marking happen without an await in between, so two requests cannot interleave
  // here and pick the same job. Null when no job is left to go.
  function begin(): DodgeJob | null {
    const next = chooseNext();
    return next && scheduler.markJobExecuting(next.job.jobKey);
  }

  async function runJob(page: GamePage, job: DodgeJob): Promise<void> {
    const begunAt = Date.now();
    try {
      settlement.settle(job, await runDodgeTask(deps, page, job));
    } catch (error) {
      const now = Date.now();
      // Until their second the troops may only have waited.
      const workedSince = job.dispatchAt < now ? Math.max(begunAt, job.dispatchAt) : begunAt;
      // Example: begun at second 0 with departure at second 40, an error at second 50 counts as 10
      // s of work. An error at second 30 counts in full, as 30 s, because the departure is still
      // ahead.
      settlement.settleError(job, error, now - workedSince);
    }
  }

  function restore(now: number): void {
    const outcome = scheduler.restorePendingJobsFromDisk(now, {
      isSourceAttackActive: (job) => isAttackUnderWay(registry.loadAndCleanRegistry({ now }), job, now),
    });
    // Keys whose job the scheduler no longer has are dropped.
    const jobsOf = (keys: string[]) => keys.flatMap((key) => scheduler.getPendingJob(key) ?? []);
    const unknown = jobsOf(outcome.confirmOutcomeUnknownJobKeys);
    reports.jobsRestored(outcome);
    // Jobs whose confirmation has an unknown outcome are reported as ended; the late ones below
    // get an alert only.
    for (const job of unknown) reports.jobEnded(job);
    for (const job of [...jobsOf(outcome.lateJobKeys), ...unknown]) {
      // An alert helps only while the attack is still on its way; one that lands at this very
      // moment gets none.
      if (job.attackArrivalAt > now) alerts.queueDodgeFailureAlert(job);
    }
  }
}
