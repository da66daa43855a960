import type { ActivityFeed } from '../../core/activityFeed.ts';
import type { QueueOutcome } from '../../core/queueProcessor.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import { isPageCoveredError, PAGE_COVERED_CODE } from '../../utils/pageInputGate.ts';
import type { DodgeFailureReason } from '../notifications/alertTexts.ts';
import type { PageCoverPhase } from '../pageSafety/pageCoverPhase.ts';
import type { OwnVillageTroops } from '../rallyPoint/ownTroops.ts';
import type { DodgeResult } from './dodge/dodgeResult.ts';
import { cancelsJob, returnsToSchedule } from './dodgeTask.ts';
import type { FailureAlerts } from './failureAlerts.ts';
import { attackKeyOf, type DodgeJob } from './jobs/dodgeJob.ts';
import type { DodgeScheduler } from './jobs/dodgeScheduler.ts';
import type { RestoreOutcome } from './jobs/restoreJobs.ts';
import { AUTO_DODGE_SCHEDULER_TICK_SECONDS, resolveDispatchLateness } from './jobs/timing.ts';
import { dodgeLog } from './log.ts';

/** For module health and usage counts; none of them throws. */
type DodgeReports = {
  jobEnded(job: DodgeJob): void;
  jobsRestored(outcome: RestoreOutcome): void;
  troopsRead(read: { villageId: string; observedAtMs: number; troops: OwnVillageTroops }): void;
};

export type SettlementDeps = {
  scheduler: DodgeScheduler;
  reports: DodgeReports;
  alerts: FailureAlerts;
  feed: Pick<ActivityFeed, 'recordActivity'>;
  getPageCoverPhase(): PageCoverPhase;
};

/** Turns what came of a dodge into the state of its job, and tells whom it concerns. */
export type Settlement = {
  /** "held" when the job waits for a suspected cover to be cleared up. */
  settle(job: DodgeJob, outcome: QueueOutcome<DodgeResult>): 'held' | 'settled';
  settleLate(job: DodgeJob): void;
  /** Whether a job that met a suspected cover still waits. */
  isHeld(job: DodgeJob): boolean;
};

export function createSettlement({ scheduler, reports, alerts, feed, getPageCoverPhase }: SettlementDeps): Settlement {
  const held = new WeakSet<DodgeJob>();

  return {
    settle(job, outcome) {
      const isCover = outcome.status === 'error' && isPageCoveredError(outcome.error);
      if (isCover && getPageCoverPhase() !== 'covered' && canWaitATick(job)) return hold(job);
      held.delete(job);
      if (isCover) failUnderCover(job);
      else if (outcome.status === 'ok') settleResult(job, outcome.result);
      else if (outcome.status === 'idle' || outcome.cancelled) giveBack(job, null);
      else failUnexpectedly(job, outcome.error);
      return 'settled';
    },
    settleLate(job) {
      scheduler.markJobLate(job.jobKey);
      announce(job);
    },
    isHeld(job) {
      if (getPageCoverPhase() !== 'suspected' || !canWaitATick(job)) held.delete(job);
      return held.has(job);
    },
  };

  function hold(job: DodgeJob): 'held' {
    scheduler.returnJobToScheduled(job.jobKey, PAGE_COVERED_CODE);
    if (!held.has(job)) tell(job, 'held: the game page may be covered; retried on the next tick, nothing was sent.');
    held.add(job);
    return 'held';
  }

  function failUnderCover(job: DodgeJob): void {
    scheduler.markJobExecuted(job.jobKey, { success: false, reason: PAGE_COVERED_CODE, step: PAGE_COVERED_CODE });
    announce(job);
    tell(job, 'failed: the game page is covered (verification window); nothing was sent.');
  }

  function giveBack(job: DodgeJob, interruption: string | null): void {
    const reason = interruption && interruption !== 'bot-not-running' ? interruption : 'stopped-before-dispatch';
    scheduler.returnJobToScheduled(job.jobKey, reason);
    tell(job, `returned to the schedule (${reason}); nothing was sent.`);
  }

  function failUnexpectedly(job: DodgeJob, error: unknown): void {
    const reason = safeErrorMessage(error);
    scheduler.markJobExecuted(job.jobKey, { success: false, reason, step: null });
    announce(job, 'unexpected-error');
    dodgeLog.warn(`Unexpected error for attack ${attackKeyOf(job)}: ${reason}`);
  }

  function settleResult(job: DodgeJob, result: DodgeResult): void {
    const { reason, step } = result;
    if (returnsToSchedule(result)) giveBack(job, reason);
    else if (cancelsJob(result)) {
      scheduler.markJobCancelled(job.jobKey, { success: false, reason, step });
      tell(job, 'cancelled: the attack is no longer incoming; nothing was sent.', 'ℹ️');
    } else if (result.dispatchLateness === 'too-late') {
      scheduler.markJobLate(job.jobKey, result);
      announce(job);
      dodgeLog.info(`Step: ${step} | refused: the attack lands too soon | Village: ${result.villageId ?? 'unknown'}`);
    } else finish(job, result);
  }

  function finish(job: DodgeJob, result: DodgeResult): void {
    const { targetVillageDid: villageId, targetVillageName: villageName } = job;
    scheduler.markJobExecuted(job.jobKey, result);
    announce(job);
    if (result.ownTroops) reports.troopsRead({ villageId, observedAtMs: Date.now(), troops: result.ownTroops });
    if (result.step === 'confirmed' && !result.isDryRun) {
      const params = { x: result.target?.x, y: result.target?.y };
      feed.recordActivity({ module: 'autoDodge', kind: 'troopsDodged', villageId, villageName, params });
    }
    dodgeLog.info(describeResult(result));
    if (result.success && result.leftBehind?.length) {
      dodgeLog.warn(`Unit types left at home: ${result.leftBehind.join(', ')} | Village: ${villageId}`);
    }
  }

  function announce(job: DodgeJob, reason?: DodgeFailureReason): void {
    reports.jobEnded(job);
    alerts.queueDodgeFailureAlert(job, reason);
  }
}

function canWaitATick(job: DodgeJob): boolean {
  return resolveDispatchLateness(job, Date.now() + AUTO_DODGE_SCHEDULER_TICK_SECONDS * 1000) !== 'too-late';
}

function tell(job: DodgeJob, what: string, emoji = '🛑'): void {
  dodgeLog.info(`Dodge for attack ${attackKeyOf(job)} ${what}`, emoji);
}

function describeResult({ step, success, reason, dispatchLateness, villageId, target, isDryRun }: DodgeResult): string {
  const late = dispatchLateness === 'late-sendable' ? ' (late)' : '';
  return [
    `Step: ${step}`,
    success ? `success${late}` : `failed (${reason ?? 'unknown reason'})`,
    `Village: ${villageId ?? 'unknown'}`,
    `Target: ${target ? `${target.x}|${target.y}` : 'none'}`,
    `Dry-run: ${isDryRun}`,
  ].join(' | ');
}
