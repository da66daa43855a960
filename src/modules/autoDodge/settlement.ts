/*
 * Decides what becomes of a dodge job after an attempt: back to the schedule, tried again,
 * cancelled, late or ended. Where a job ends, the scheduler records that before the reports and
 * alerts are given the job. A failed try is repeated only while Confirm has not been pressed and
 * the next tick would still be in time. A job that met a page cover is remembered with the phase
 * of that cover, and isHeld keeps it waiting for as long as that phase lasts.
 */
import type { ActivityFeed } from '../../core/activityFeed.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import { isPageCoveredError, PAGE_COVERED_CODE } from '../../utils/pageInputGate.ts';
import type { DodgeFailureReason } from '../notifications/alertTexts.ts';
import { isBlockingPhase, type PageCoverPhase } from '../pageSafety/pageCoverPhase.ts';
import type { OwnVillageTroops } from '../rallyPoint/ownTroops.ts';
import type { DodgeResult } from './dodge/dodgeResult.ts';
import type { DodgeConfig } from './dodgeTarget.ts';
import { cancelsJob, returnsToSchedule } from './dodgeTask.ts';
import type { FailureAlerts } from './failureAlerts.ts';
import { attackKeyOf, type DodgeJob, type DodgeOutcome, NO_TROOPS_TO_SEND } from './jobs/dodgeJob.ts';
import type { DodgeScheduler } from './jobs/dodgeScheduler.ts';
import type { RestoreOutcome } from './jobs/restoreJobs.ts';
import { AUTO_DODGE_SCHEDULER_TICK_SECONDS, resolveDispatchLateness } from './jobs/timing.ts';
import { dodgeLog } from './log.ts';
import { findObstacle } from './obstacle.ts';

/** For module health and usage counts; none of them throws. */
type DodgeReports = {
  jobEnded(job: DodgeJob): void;
  jobsRestored(outcome: RestoreOutcome): void;
  troopsRead(read: { villageId: string; observedAtMs: number; troops: OwnVillageTroops }): void;
};

export type SettlementDeps = {
  config: DodgeConfig;
  scheduler: DodgeScheduler;
  reports: DodgeReports;
  alerts: FailureAlerts;
  feed: Pick<ActivityFeed, 'recordActivity'>;
  getPageCoverPhase(): PageCoverPhase;
};

/** Turns what came of a dodge into the state of its job, and tells whom it concerns. */
export type Settlement = {
  settle(job: DodgeJob, result: DodgeResult): void;
  /** For a dodge that threw, or never got the page; it may be tried again. */
  settleError(job: DodgeJob, error: unknown, activeDurationMs: number): void;
  settleLate(job: DodgeJob): void;
  /** Whether a job that met a cover still waits for it to go. */
  isHeld(job: DodgeJob): boolean;
};

export function createSettlement(deps: SettlementDeps): Settlement {
  const { config, scheduler, reports, alerts, feed, getPageCoverPhase } = deps;
  /** Each job with the phase of the cover that it met. */
  const held = new WeakMap<DodgeJob, PageCoverPhase>();

  return {
    settle,
    settleError(job, error, activeDurationMs) {
      // A cover is sorted out before the general case, because it has its own reason code and its
      // own log text and is not reported as an unexpected error.
      if (isPageCoveredError(error)) {
        settleCovered(job);
        return;
      }
      const reason = safeErrorMessage(error);
      dodgeLog.warn(`Unexpected error for attack ${attackKeyOf(job)}: ${reason}`);
      settleFailure(job, { success: false, reason, step: null, activeDurationMs }, 'unexpected-error');
    },
    settleLate(job) {
      // Lateness is the verdict only when nothing else kept the troops at home. With an obstacle
      // the job ends as a failed execution that carries the obstacle's step and reason.
      const obstacle = findObstacle(config, job.targetVillageDid);
      if (obstacle) scheduler.markJobExecuted(job.jobKey, { success: false, ...obstacle });
      else scheduler.markJobLate(job.jobKey);
      announce(job);
    },
    // A job that met no cover has no entry to match. A held one is let go as soon as the phase
    // changes, or when waiting one more tick would make it too late.
    isHeld: (job) => held.get(job) === getPageCoverPhase() && canWaitATick(job),
  };

  function settle(job: DodgeJob, result: DodgeResult): void {
    // The order of the branches counts: results that go back to the schedule or cancel the job are
    // taken out first, then refusals for lateness, and only the rest is judged as success or
    // failure.
    const { reason, step } = result;
    if (returnsToSchedule(result)) giveBack(job, reason);
    else if (cancelsJob(result)) {
      scheduler.markJobCancelled(job.jobKey, { success: false, reason, step });
      tell(job, 'cancelled: the attack is no longer incoming; nothing was sent.', 'ℹ️');
    } else if (result.dispatchLateness === 'too-late') {
      scheduler.markJobLate(job.jobKey, result);
      announce(job);
      dodgeLog.info(`Step: ${step} | refused: the attack lands too soon | Village: ${result.villageId ?? 'unknown'}`);
    } else {
      dodgeLog.info(describeResult(result));
      // A village with nobody to send ends the job even when there is time for another try. Any
      // other failure ends it only when no try is left.
      const isFinal = result.success || reason === NO_TROOPS_TO_SEND || !canTryAgain(job);
      if (isFinal) finish(job, result);
      else tryAgain(job, result);
    }
  }

  function settleCovered(job: DodgeJob): void {
    // This picks the log text alone. Whether the job gets another try is decided in settleFailure,
    // which does not look at the phase.
    const mayPass = canTryAgain(job) && getPageCoverPhase() !== 'covered';
    if (mayPass) tell(job, 'held: the game page may be covered; retried on the next tick, nothing was sent.');
    else tell(job, 'failed: the game page is covered (verification window); nothing was sent.');
    settleFailure(job, { success: false, reason: PAGE_COVERED_CODE, step: PAGE_COVERED_CODE });
  }

  function settleFailure(job: DodgeJob, failure: DodgeOutcome, reason?: DodgeFailureReason): void {
    if (canTryAgain(job)) tryAgain(job, failure, reason);
    else {
      scheduler.markJobExecuted(job.jobKey, failure);
      announce(job, reason);
    }
  }

  function tryAgain(job: DodgeJob, failure: DodgeOutcome, reason?: DodgeFailureReason): void {
    // Read once, so that the hold and the alert below go by the same phase.
    const phase = getPageCoverPhase();
    scheduler.returnJobToScheduled(job.jobKey, failure.reason ?? 'failed', failure);
    // The scheduler changes the status on this same object. If the job did not end up scheduled,
    // it is neither held nor alerted about.
    if (job.status !== 'scheduled') return;
    if (isBlockingPhase(phase)) held.set(job, phase);
    // In phase 'covered' an alert is queued although the job stays scheduled, a merely suspected
    // cover stays silent, and in the other phases the try is passed to noteFailedTry.
    if (phase === 'covered') alerts.queueDodgeFailureAlert(job, reason ?? PAGE_COVERED_CODE);
    else if (phase !== 'suspected') alerts.noteFailedTry(job, reason);
  }

  function giveBack(job: DodgeJob, interruption: string | null): void {
    // A null reason and 'bot-not-running' both become 'stopped-before-dispatch'; other reasons,
    // such as 'auto-dodge-not-allowed', are kept, and the check below depends on that.
    const reason = interruption && interruption !== 'bot-not-running' ? interruption : 'stopped-before-dispatch';
    scheduler.returnJobToScheduled(job.jobKey, reason);
    tell(job, `returned to the schedule (${reason}); nothing was sent.`);
    // Nobody looks at the job again before that is allowed.
    if (reason === 'auto-dodge-not-allowed') alerts.queueDodgeFailureAlert(job, 'refused');
  }

  function finish(job: DodgeJob, result: DodgeResult): void {
    const { targetVillageDid: villageId, targetVillageName: villageName } = job;
    scheduler.markJobExecuted(job.jobKey, result);
    // The troops are passed on whether or not the dodge succeeded, as long as the result carries
    // them.
    if (result.ownTroops) reports.troopsRead({ villageId, observedAtMs: Date.now(), troops: result.ownTroops });
    // A dry run can succeed too, but it must not show up in the feed as troops that got away.
    if (result.step === 'confirmed' && !result.isDryRun) {
      const params = { x: result.target?.x, y: result.target?.y };
      feed.recordActivity({ module: 'autoDodge', kind: 'troopsDodged', villageId, villageName, params });
    }
    // The journal's last word is on those who stayed.
    announce(job);
    if (result.success && result.leftBehind?.length) {
      dodgeLog.warn(`Unit types left at home: ${result.leftBehind.join(', ')} | Village: ${villageId}`);
    }
  }

  function announce(job: DodgeJob, reason?: DodgeFailureReason): void {
    // Cancelled jobs do not come through here, so settling one neither reports an end nor queues
    // an alert.
    reports.jobEnded(job);
    alerts.queueDodgeFailureAlert(job, reason);
  }
}

/** Never once Confirm may have been pressed: the same troops would be sent twice, or others after them. */
function canTryAgain(job: DodgeJob): boolean {
  return !job.confirmPressStarted && canWaitATick(job);
}

function canWaitATick(job: DodgeJob): boolean {
  // Asked for the time of the next tick, not for now: a job that could still be sent at this
  // moment but not one tick later has no try left.
  return resolveDispatchLateness(job, Date.now() + AUTO_DODGE_SCHEDULER_TICK_SECONDS * 1000) !== 'too-late';
}

function tell(job: DodgeJob, what: string, emoji = '🛑'): void {
  dodgeLog.info(`Dodge for attack ${attackKeyOf(job)} ${what}`, emoji);
}

function describeResult({ step, success, reason, dispatchLateness, villageId, target, isDryRun }: DodgeResult): string {
  // Shown only beside a success; a failure prints its reason in that place.
  const late = dispatchLateness === 'late-sendable' ? ' (late)' : '';
  return [
    `Step: ${step}`,
    success ? `success${late}` : `failed (${reason ?? 'unknown reason'})`,
    `Village: ${villageId ?? 'unknown'}`,
    `Target: ${target ? `${target.x}|${target.y}` : 'none'}`,
    `Dry-run: ${isDryRun}`,
  ].join(' | ');
}
