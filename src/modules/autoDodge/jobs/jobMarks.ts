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
} from './dodgeJob.ts';
import type { JobTable } from './jobTable.ts';
import { buildJobKey } from './planJob.ts';
import { AUTO_DODGE_MIN_LEAD_SECONDS, resolveAttackArrivalAt } from './timing.ts';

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
  /** The attack was read again: a dodge that was planned by a wrong clock gets its right hour. */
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
        change(job, { status: 'scheduled', result: failure ?? job.result });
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
      change(job, { status: classifyExecutionResult(result), completedAt: now(), result });
      logDecision(job.status, result.success ? 'Success: true' : `Reason: ${result.reason ?? 'unknown'}`, job);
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
      if (!job || !arrival.success || (hasEnded(job) && job.status !== 'late')) return;
      const { arrivalAt: attackArrivalAt } = arrival;
      const laterByMs = attackArrivalAt - job.attackArrivalAt;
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
    if (job.status !== 'executing') return 'unchanged';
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

const noLongerIncoming = (reason: string | null) => `The attack is no longer incoming (${reason ?? ATTACK_CANCELLED})`;
