import { toIso } from '../../../utils/isoTime.ts';
import { logDecision } from '../log.ts';
import {
  ATTACK_CANCELLED,
  attackKeyOf,
  cancelledOutcome,
  classifyExecutionResult,
  type DetectedAttack,
  type DodgeJob,
  type DodgeOutcome,
  hasEnded,
  isTargetOf,
  wasDryRun,
} from './dodgeJob.ts';
import type { JobTable } from './jobTable.ts';
import { buildJobKey } from './planJob.ts';
import { AUTO_DODGE_MIN_LEAD_SECONDS, resolveAttackArrivalAt } from './timing.ts';
import { WAVE_MS } from './waves.ts';

type CancelOutcome = { jobKey: string; outcome: 'cancelled' | 'cancel-requested' | 'unchanged' };

/** Every step of a job's life. Each is on disk when it returns; one that does not fit the job's state does nothing. */
export type JobMarks = {
  /** A job that is executing is only asked to stop. */
  cancelAutoDodgeJobByAttackKey(attackKey: string): CancelOutcome[];
  markJobExecuting(jobKey: string): DodgeJob | null;
  /** Cancels the job instead when that was asked for meanwhile; `failure` is what came of a try that failed. */
  returnJobToScheduled(jobKey: string, reason: string, failure?: DodgeOutcome): void;
  markJobCancelled(jobKey: string, outcome?: DodgeOutcome): void;
  markJobLate(jobKey: string, result?: DodgeOutcome): void;
  markJobExecuted(jobKey: string, result: DodgeOutcome): void;
  isJobCancelRequested(jobKey: string): boolean;
  clearJobCancelRequest(jobKey: string, reason: string): void;
  markJobConfirmPressStarted(jobKey: string): void;
  /** Only on proof that Confirm was not pressed after all. */
  clearJobConfirmPress(jobKey: string): void;
  /** The computer's clock was set: every attack lands when it would have, which has another date now. */
  moveJobs(byMs: number): void;
  /** Its attack is to be dodged after all, as long as there is time. */
  reopenJob(jobKey: string): void;
  /** The troops leave before their drawn second. */
  advanceJob(jobKey: string, dispatchAt: number): void;
  /**
   * The attack was read again: a dodge that was planned by a wrong clock gets its right hour. Once the dodge is over,
   * a landing at another time is another attack, which may have the number of an old one.
   */
  noteArrival(attack: DetectedAttack): void;
};

/** Two reads of one countdown differ by less. A slow page tells a later landing than the true one, never an earlier. */
const ARRIVAL_TOLERANCE_MS = { earlier: 5_000, later: 30_000 } as const;

export function createJobMarks(table: JobTable, now: () => number): JobMarks {
  const openJob = (jobKey: string) => {
    const job = table.jobs.get(jobKey);
    return job && !hasEnded(job) ? job : null;
  };

  return {
    markJobCancelled,
    isJobCancelRequested: (jobKey) => table.jobs.get(jobKey)?.cancelRequested ?? false,

    cancelAutoDodgeJobByAttackKey: (attackKey) =>
      table
        .list()
        .filter((job) => attackKeyOf(job) === attackKey)
        .map((job) => ({ jobKey: job.jobKey, outcome: cancel(job) })),

    markJobExecuting(jobKey) {
      const job = openJob(jobKey);
      if (job?.status !== 'scheduled') return null;
      change(job, { status: 'executing', confirmTracking: true, confirmPressStarted: false });
      return job;
    },

    returnJobToScheduled(jobKey, reason, failure) {
      const job = openJob(jobKey);
      if (job?.status !== 'executing') return;
      if (job.cancelRequested) markJobCancelled(jobKey);
      else {
        change(job, { status: 'scheduled', ...(failure && afterTry(job, failure)) });
        logDecision('scheduled', `Returned to the schedule before sending (${reason})`, job);
      }
    },

    markJobLate(jobKey, result) {
      const job = openJob(jobKey);
      if (!job) return;
      change(job, { status: 'late', completedAt: now(), result: result ?? job.result });
      const why = `the attack lands in less than ${AUTO_DODGE_MIN_LEAD_SECONDS}s, run skipped`;
      const step = result?.step ? ` (${result.step})` : '';
      logDecision('late', `Dispatch was due at ${toIso(job.dispatchAt)}; ${why}${step}`, job);
    },

    markJobExecuted(jobKey, result) {
      const job = openJob(jobKey);
      if (!job) return;
      table.learnFrom(result);
      change(job, { status: classifyExecutionResult(result), completedAt: now(), ...afterTry(job, result) });
      const outcome = result.success ? 'Success: true' : `Reason: ${result.reason ?? 'unknown'}`;
      logDecision(job.status, wasDryRun(job) ? `${outcome} | Dry-run: nobody was sent` : outcome, job);
    },

    clearJobCancelRequest(jobKey, reason) {
      const job = openJob(jobKey);
      if (!job?.cancelRequested) return;
      change(job, { cancelRequested: false });
      logDecision('cancel-cleared', `The attack is still listed (${reason}); the dodge goes on`, job);
    },

    markJobConfirmPressStarted(jobKey) {
      const job = openJob(jobKey);
      if (job?.status === 'executing') change(job, { confirmPressStarted: true });
    },

    clearJobConfirmPress(jobKey) {
      const job = openJob(jobKey);
      if (job?.confirmPressStarted) change(job, { confirmPressStarted: false });
    },

    reopenJob(jobKey) {
      const job = table.jobs.get(jobKey);
      if (!job) return;
      change(job, { status: 'scheduled', completedAt: null, result: null });
      logDecision('rescheduling', 'Only a dry run has dodged the attack so far', job);
    },

    advanceJob(jobKey, dispatchAt) {
      const job = openJob(jobKey);
      if (!job) return;
      const selectedSendBeforeAttackSeconds = Math.ceil((job.attackArrivalAt - dispatchAt) / 1000);
      change(job, { dispatchAt, selectedSendBeforeAttackSeconds });
      logDecision('rescheduling', `Others need the page | Dispatch: ${toIso(job.dispatchAt)}`, job);
    },

    moveJobs(byMs) {
      for (const job of table.list()) {
        job.attackArrivalAt += byMs;
        job.dispatchAt += byMs;
        if (job.completedAt !== null) job.completedAt += byMs;
      }
      table.save();
    },

    noteArrival(attack) {
      const job = table.jobs.get(buildJobKey(attack) ?? '');
      const arrival = resolveAttackArrivalAt(attack);
      if (!job || !arrival.success) return;
      const { arrivalAt: attackArrivalAt } = arrival;
      const laterByMs = attackArrivalAt - job.attackArrivalAt;
      if (hasEnded(job) && job.status !== 'late') {
        if (Math.abs(laterByMs) <= WAVE_MS) {
          // It was not recalled after all.
          if (job.cancelRequested) change(job, { cancelRequested: false });
          return;
        }
        table.jobs.delete(job.jobKey);
        table.save();
        logDecision('rescheduling', `Another attack has the key ${job.jobKey}`, job);
        return;
      }
      if (laterByMs >= -ARRIVAL_TOLERANCE_MS.earlier && laterByMs <= ARRIVAL_TOLERANCE_MS.later) return;
      const dispatchAt = attackArrivalAt - job.selectedSendBeforeAttackSeconds * 1000;
      change(job, { attackArrivalAt, dispatchAt });
      if (job.status === 'late') change(job, { status: 'scheduled', completedAt: null, result: null });
      logDecision('rescheduling', `Arrival: ${toIso(attackArrivalAt)} | Dispatch: ${toIso(dispatchAt)}`, job);
    },
  };

  function markJobCancelled(jobKey: string, outcome = cancelledOutcome()): void {
    const job = openJob(jobKey);
    if (!job) return;
    change(job, { status: 'cancelled', completedAt: now(), result: outcome });
    logDecision('cancelled', `${noLongerIncoming(outcome.reason)}; nothing was sent`, job);
  }

  function cancel(job: DodgeJob): CancelOutcome['outcome'] {
    if (job.status === 'scheduled') {
      markJobCancelled(job.jobKey);
      return 'cancelled';
    }
    if (job.status !== 'executing') {
      // Or it would be dodged once more as soon as the mode is live.
      if (wasDryRun(job)) change(job, { cancelRequested: true });
      return 'unchanged';
    }
    if (!job.cancelRequested) {
      change(job, { cancelRequested: true });
      logDecision('cancel-requested', `${noLongerIncoming(null)}; the running dodge stops before Confirm`, job);
    }
    return 'cancel-requested';
  }

  function change(job: DodgeJob, fields: Partial<DodgeJob>): void {
    Object.assign(job, fields);
    table.save();
  }
}

/** A failure counts the time of those before it, unless the owner has named another target since. */
function afterTry(job: DodgeJob, result: DodgeOutcome): Pick<DodgeJob, 'result' | 'targetCoords'> {
  const { target = null } = result;
  const targetCoords = target ?? job.targetCoords;
  const hasFailedAgain = !result.success && job.result?.success === false && (!target || isTargetOf(job, target));
  if (!hasFailedAgain) return { targetCoords, result };
  const activeDurationMs = (job.result?.activeDurationMs ?? 0) + (result.activeDurationMs ?? 0);
  return { targetCoords, result: { ...result, activeDurationMs } };
}

const noLongerIncoming = (reason: string | null) => `The attack is no longer incoming (${reason ?? ATTACK_CANCELLED})`;
