/*
 * Condenses the jobs into what can be shown: counts, the next departure and the last ended job in
 * summarizeJobs, and one status per attack in displayJobs. Both judge lateness against the `now`
 * they are given, so a result is valid for that moment and has to be made anew as time passes. The
 * reservations of the snapshot are left for the caller to add.
 */
import { attackKeyOf, type DodgeEndState, type DodgeJob, hasEnded, wasDryRun } from './dodgeJob.ts';
import type { DodgePageReservation } from './reservations.ts';
import { resolveDispatchLateness } from './timing.ts';

export type NearestDodgeJob = Pick<
  DodgeJob,
  'attackKey' | 'movementId' | 'attackArrivalAt' | 'selectedSendBeforeAttackSeconds' | 'dispatchAt'
> & {
  villageDid: string;
  villageName: string | null;
  targetX: number | null;
  targetY: number | null;
  status: 'waiting' | 'due' | 'late';
};

export type DodgeSchedulerSnapshot = {
  scheduledCount: number;
  executingCount: number;
  /** The scheduled job whose troops leave next. */
  nearestJob: NearestDodgeJob | null;
  /** The job that ended last. */
  latestTerminal: {
    status: DodgeEndState;
    success: boolean | null;
    reason: string | null;
    completedAt: number | null;
    isDryRun: boolean;
  } | null;
  reservations: DodgePageReservation[];
};

/**
 * 'due' is listed apart because no stored status maps to it; it follows from the clock.
 */
type DodgeDisplayStatus = 'due' | (typeof DISPLAY_STATUS)[keyof typeof DISPLAY_STATUS];

/** What is shown beside an attack. */
export type DodgeJobDisplay = { status: DodgeDisplayStatus; dispatchAt: number };

const DISPLAY_STATUS = {
  scheduled: 'scheduled',
  executing: 'running',
  executed: 'completed',
  'executed-late': 'completed',
  'skipped-no-troops': 'skipped',
  failed: 'failed',
  late: 'late',
  cancelled: 'cancelled',
} as const;

/**
 * A dispatch past its tolerance still shows as due while the troops can get away; 'late' is kept
 * for those that can't.
 */
const NEAREST_STATUS = { waiting: 'waiting', due: 'due', 'late-sendable': 'due', 'too-late': 'late' } as const;

export function summarizeJobs(jobs: readonly DodgeJob[], now: number): Omit<DodgeSchedulerSnapshot, 'reservations'> {
  // filter returns a new array, so sorting leaves the caller's list in its order.
  const scheduled = jobs.filter(({ status }) => status === 'scheduled').sort((a, b) => a.dispatchAt - b.dispatchAt);
  // Newest first. A job that ended without a completion time counts as 0 and goes behind the dated
  // ones.
  const [latest] = jobs.filter(hasEnded).sort((a, b) => (b.completedAt ?? 0) - (a.completedAt ?? 0));
  return {
    scheduledCount: scheduled.length,
    executingCount: jobs.filter(({ status }) => status === 'executing').length,
    nearestJob: scheduled[0] ? describeNearest(scheduled[0], now) : null,
    latestTerminal: latest
      ? {
          status: latest.status,
          success: latest.result?.success ?? null,
          reason: latest.result?.reason ?? null,
          completedAt: latest.completedAt,
          isDryRun: wasDryRun(latest),
        }
      : null,
  };
}

/**
 * Where two jobs share an attack key, the later one in the list wins.
 */
export function displayJobs(jobs: readonly DodgeJob[], now: number): Map<string, DodgeJobDisplay> {
  return new Map(
    jobs.map((job) => [
      attackKeyOf(job),
      { status: resolveDodgeJobDisplayStatus(job, now), dispatchAt: job.dispatchAt },
    ]),
  );
}

/**
 * The clock matters only for scheduled jobs. One that is still waiting, or is too late but not yet
 * marked so, keeps showing as scheduled until its stored status changes.
 */
function resolveDodgeJobDisplayStatus(job: DodgeJob, now: number): DodgeDisplayStatus {
  const isDue = job.status === 'scheduled' && NEAREST_STATUS[resolveDispatchLateness(job, now)] === 'due';
  return isDue ? 'due' : DISPLAY_STATUS[job.status];
}

/**
 * Meant for a scheduled job: the status comes from the clock alone and ignores the job's own.
 */
function describeNearest(job: DodgeJob, now: number): NearestDodgeJob {
  return {
    attackKey: job.attackKey,
    movementId: job.movementId,
    villageDid: job.targetVillageDid,
    villageName: job.targetVillageName,
    attackArrivalAt: job.attackArrivalAt,
    selectedSendBeforeAttackSeconds: job.selectedSendBeforeAttackSeconds,
    dispatchAt: job.dispatchAt,
    targetX: job.targetCoords.x,
    targetY: job.targetCoords.y,
    status: NEAREST_STATUS[resolveDispatchLateness(job, now)],
  };
}
