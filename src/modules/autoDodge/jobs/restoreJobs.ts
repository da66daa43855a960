/*
 * Brings stored jobs back after a restart without risking that a dodge is sent twice. Jobs that
 * had ended go into the table as they are, and their results are fed to it. The unfinished ones
 * pass through judge, which picks a new status from how far the Confirm press had come, a pending
 * cancel request and the time left. The changes are written into the job objects themselves, and
 * the table is saved once after that.
 */
import { toIso } from '../../../utils/isoTime.ts';
import { readOr } from '../../../utils/readOr.ts';
import type { Registry } from '../../attackDetection/attacks/registryEntry.ts';
import { logDecision, scheduleLog } from '../log.ts';
import { cancelledOutcome, type DodgeJob, hasEnded, OUTCOME_UNKNOWN_AFTER_RESTART } from './dodgeJob.ts';
import type { JobTable } from './jobTable.ts';
import { resolveDispatchLateness } from './timing.ts';

export type RestoreOutcome = {
  restoredCount: number;
  lateOnRestoreCount: number;
  lateSendableOnRestoreCount: number;
  lateJobKeys: string[];
  confirmOutcomeUnknownJobKeys: string[];
};

export type RestoreCheck = { isSourceAttackActive: (job: DodgeJob) => boolean };

/**
 * `sendsLate` is needed because such a job goes back to 'scheduled' and its status no longer tells
 * it apart from one that is on time.
 */
type Verdict = { change: Partial<DodgeJob>; detail: string; sendsLate?: true };

/** Takes stored jobs into the table and judges the unfinished ones anew; what the table already holds wins. */
export function restoreJobs(
  table: JobTable,
  stored: readonly DodgeJob[],
  now: number,
  check: RestoreCheck,
): RestoreOutcome {
  const jobs = stored.filter(({ jobKey }) => !table.jobs.has(jobKey));
  const unfinished = jobs.filter((job) => !hasEnded(job));
  // Oldest first, so that the table learns from the results in the order in which the dodges
  // ended.
  const ended = jobs.filter(hasEnded).sort((a, b) => (a.completedAt ?? 0) - (b.completedAt ?? 0));
  for (const job of jobs) table.jobs.set(job.jobKey, job);
  for (const { result } of ended) table.learnFrom(result);

  let sentLate = 0;
  for (const job of unfinished) {
    const { change, detail, sendsLate } = judge(job, now, check);
    // Changes the same object that the table already holds, so it needs no second set.
    Object.assign(job, change);
    if (sendsLate) sentLate += 1;
    logDecision(job.status, detail, job);
  }
  // Reads the statuses after the verdicts. Among these jobs 'failed' can come only from a Confirm
  // press that may have started, since the jobs that had failed earlier were sorted out as ended.
  const keysOf = (status: DodgeJob['status']) => unfinished.flatMap((job) => (job.status === status ? job.jobKey : []));
  const late = keysOf('late');
  const unknown = keysOf('failed');
  if (jobs.length > 0) {
    table.save();
    const counts = `${late.length} marked late, ${sentLate} sent late, ${unknown.length} not repeated after a Confirm press`;
    scheduleLog.info(`restored ${jobs.length} job(s) from disk (${counts}).`);
  }
  return {
    restoredCount: jobs.length,
    lateOnRestoreCount: late.length,
    lateSendableOnRestoreCount: sentLate,
    lateJobKeys: late,
    confirmOutcomeUnknownJobKeys: unknown,
  };
}

/** Whether the registry still holds the job's attack as on its way to the job's village. */
export function isAttackUnderWay(registry: Registry, job: DodgeJob, now: number): boolean {
  // The movement id is compared only for a job without an attack key. An entry with no estimated
  // arrival counts as 0 and so as landed.
  return Object.entries(registry).some(
    ([attackKey, { movementId, targetVillageDid, estimatedArrivalAt }]) =>
      (job.attackKey ? attackKey === job.attackKey : movementId === job.movementId?.toString()) &&
      targetVillageDid === job.targetVillageDid &&
      (estimatedArrivalAt ?? 0) > now,
  );
}

function judge(job: DodgeJob, now: number, { isSourceAttackActive }: RestoreCheck): Verdict {
  // A running job counts as not pressed only if its press was tracked and had not started. Without
  // tracking nobody can tell, so it is treated as pressed.
  const neverPressed = job.status === 'scheduled' || (job.confirmTracking && !job.confirmPressStarted);
  if (!neverPressed) {
    const result = { success: false, reason: OUTCOME_UNKNOWN_AFTER_RESTART, step: 'restore' };
    return {
      change: { status: 'failed', completedAt: now, result },
      detail: 'Restored from disk: the Confirm press may have started before the restart; the dodge is not repeated',
    };
  }
  // Must come after the check for a press: a cancel request can't call back troops that may have
  // left.
  if (job.cancelRequested) {
    return {
      change: { status: 'cancelled', completedAt: now, result: cancelledOutcome() },
      detail: 'Restored from disk with a cancel request; nothing was sent',
    };
  }

  const due = toIso(job.dispatchAt);
  const scheduled = { status: 'scheduled', confirmPressStarted: false } as const;
  const lateness = resolveDispatchLateness(job, now);
  if (lateness === 'waiting' || lateness === 'due') {
    return { change: scheduled, detail: `Restored from disk | Dispatch: ${due}` };
  }
  // Past the tolerance, the attack has to be confirmed as active before troops are sent; otherwise
  // the job ends as late.
  if (lateness === 'late-sendable' && readOr(() => isSourceAttackActive(job), false)) {
    const detail = 'Restored from disk past dueToleranceSeconds; the attack is still active, sending late';
    return { change: scheduled, detail: `${detail} | Dispatch was due: ${due}`, sendsLate: true };
  }
  const unconfirmed = lateness === 'late-sendable' ? '; the source attack is not confirmed active' : '';
  return {
    change: { status: 'late', completedAt: now },
    detail: `Restored from disk already past dueToleranceSeconds (dispatch was due at ${due})${unconfirmed}`,
  };
}
