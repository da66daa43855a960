import type { ReservationConflictFinder } from '../../../core/reservationGate.ts';
import { MINUTE_MS, SECOND_MS } from '../../../utils/durations.ts';
import { toIso } from '../../../utils/isoTime.ts';
import { type DodgeConfig, getDodgeTarget } from '../dodgeTarget.ts';
import { logDecision } from '../log.ts';
import { findObstacle, type Obstacle } from '../obstacle.ts';
import { type DetectedAttack, type DodgeJob, hasEnded, wasDryRun } from './dodgeJob.ts';
import { createJobMarks, type JobMarks } from './jobMarks.ts';
import type { JobsFile } from './jobsFile.ts';
import { createJobTable } from './jobTable.ts';
import { type JobTurn, planJobTurns, reservePage, type TurnContext } from './pageTurns.ts';
import { buildJobKey, drawLead, planJob } from './planJob.ts';
import { type DodgePageReservation, findReservationConflictIn } from './reservations.ts';
import { type RestoreCheck, type RestoreOutcome, restoreJobs } from './restoreJobs.ts';
import { type DodgeJobDisplay, type DodgeSchedulerSnapshot, displayJobs, summarizeJobs } from './schedulerSnapshot.ts';
import { type DodgeJobTiming, normalizeSendBeforeAttackSecondsRange, resolveDispatchLateness } from './timing.ts';
import { givesWay, listDue } from './turns.ts';
import { haveTroopsGotAway, isVillageEmptied, type Landing } from './waves.ts';

export type ScheduleAnswer = { scheduled: true; job: DodgeJob } | { scheduled: false; reason: string; job?: DodgeJob };

/** One job for each attack on a village with a dodge target. It owns no timer, and nothing in it waits. */
export type DodgeScheduler = JobMarks & {
  /** Looks neither at the switch nor at the mode: both may change before the job is due. */
  scheduleAutoDodgeJob(attack: DetectedAttack): ScheduleAnswer;
  /** For troops that would be home too early: a later departure is drawn, with no longer lead than this. */
  postponeJob(jobKey: string, longestLeadSeconds: number): void;
  /** In whatever state it is. */
  getPendingJob(jobKey: string): DodgeJob | null;
  /** Whether the dodge of another attack of the same wave has left nobody at home. */
  isVillageEmptied(landing: Landing): boolean;
  /** Whether any dodge of the last day has sent all of the village's troops away. */
  haveTroopsGotAway(landing: Landing): boolean;
  /**
   * Who may have the page now, the first one first, and whether others must make room for him. A job that could not
   * leave as things are set now waits for the owner until it is too late.
   */
  pickActionableJobs(now: number): { due: DodgeJob[]; isUrgent: boolean; late: DodgeJob[] };
  /** A dry run has sent nobody: as soon as the mode is live, its attack is to be dodged. */
  reopenDryRuns(now: number): void;
  /** The dodges that could not leave as things are set now, once it is time that the owner hears of it. */
  listObstructed(now: number): { job: DodgeJob; obstacle: Obstacle }[];
  /** For the dodge that holds the page and only waits: whether another should have it meanwhile. */
  hasEarlierReservationWaiting(jobKey: string, now: number): boolean;
  /** For the same: lets the troops leave before their second when others need the page after them. */
  hurryJob(jobKey: string, now: number): void;
  findReservationConflict: ReservationConflictFinder;
  getAutoDodgeSchedulerSnapshot(now?: number): DodgeSchedulerSnapshot;
  getJobsByAttackKeyForDisplay(now?: number): Map<string, DodgeJobDisplay>;
  restorePendingJobsFromDisk(now: number, check: RestoreCheck): RestoreOutcome;
};

export type DodgeSchedulerDeps = {
  config: DodgeConfig;
  file: JobsFile;
  clock?: () => number;
  random?: () => number;
};

/** Before the troops would leave: time enough to read a message and set a target. A switch is off on purpose. */
const NOTICE_MS: Readonly<Record<Obstacle['step'], number>> = { 'missing-target': 5 * MINUTE_MS, disabled: 0 };

export function createDodgeScheduler({
  config,
  file,
  clock = () => Date.now(),
  random = Math.random,
}: DodgeSchedulerDeps): DodgeScheduler {
  const table = createJobTable(file, clock);
  const marks = createJobMarks(table, clock);

  return {
    ...marks,
    scheduleAutoDodgeJob,
    postponeJob,
    getPendingJob: (jobKey) => table.jobs.get(jobKey) ?? null,
    isVillageEmptied: (landing) => isVillageEmptied(landing, table.list()),
    haveTroopsGotAway: (landing) => haveTroopsGotAway(landing, table.list()),
    pickActionableJobs(now) {
      const due = listDueTurns(now).filter(({ job }) => job.status === 'scheduled');
      return {
        due: due.map(({ job }) => job),
        isUrgent: due[0]?.hasClaim ?? false,
        late: table.list().filter((job) => job.status === 'scheduled' && isTooLate(job, now)),
      };
    },
    reopenDryRuns(now) {
      if (config.autoDodge.mode !== 'live') return;
      for (const job of table.list()) {
        if (wasDryRun(job) && !job.cancelRequested && !isTooLate(job, now)) marks.reopenJob(job.jobKey);
      }
    },
    listObstructed: (now) =>
      table.list().flatMap((job) => {
        const obstacle = hasEnded(job) || job.confirmPressStarted ? null : findObstacle(config, job.targetVillageDid);
        return obstacle && now >= job.dispatchAt - NOTICE_MS[obstacle.step] ? { job, obstacle } : [];
      }),
    hasEarlierReservationWaiting(jobKey, now) {
      return givesWay(jobKey, planPage(now), now, table.getExpectedDodgeDurationMs());
    },
    hurryJob(jobKey, now) {
      const turn = planPage(now).find((one) => one.jobKey === jobKey);
      if (!turn) return;
      // A second that has passed would make the dodge late.
      const leaveAt = Math.max(turn.leaveAt, now);
      if (leaveAt < turn.dispatchAt - SECOND_MS) marks.advanceJob(jobKey, leaveAt);
    },
    findReservationConflict: (hold) => findReservationConflictIn(getPageReservations(hold.now), hold),
    getAutoDodgeSchedulerSnapshot: (now = clock()) => ({
      ...summarizeJobs(listShown(), now),
      reservations: getPageReservations(now),
    }),
    getJobsByAttackKeyForDisplay: (now = clock()) => displayJobs(listShown(), now),
    restorePendingJobsFromDisk: (now, check) => restoreJobs(table, file.loadJobsFile(), now, check),
  };

  /** Without the jobs that have no target any more: unless the owner sets another in time, they end as failures. */
  function listShown(): DodgeJob[] {
    return table.list().filter((job) => job.status !== 'scheduled' || getDodgeTarget(config, job.targetVillageDid));
  }

  function scheduleAutoDodgeJob(attack: DetectedAttack): ScheduleAnswer {
    const skip = (reason: string, detail: string): ScheduleAnswer => {
      logDecision('skipped', detail, attack);
      return { scheduled: false, reason };
    };
    const jobKey = buildJobKey(attack);
    if (jobKey === null) return skip('missing-job-key', 'missing attackKey/movementId to schedule against');

    const known = table.jobs.get(jobKey);
    if (known?.status === 'cancelled') {
      logDecision('rescheduling', `Attack key ${jobKey} was cancelled but is detected again`, attack);
      table.jobs.delete(jobKey);
    } else if (known) {
      logDecision('duplicate', `Movement/attack key ${jobKey} already has a pending or terminal job`, attack);
      return { scheduled: false, reason: 'duplicate', job: known };
    }

    const plan = planJob(jobKey, attack, config.autoDodge, { now: clock(), random, jobs: table.list() });
    if (!plan.job) return skip(plan.reason, plan.detail);
    const { attackArrivalAt, selectedSendBeforeAttackSeconds: lead, dispatchAt } = plan.job;
    table.jobs.set(jobKey, plan.job);
    table.save();
    const times = `Arrival: ${toIso(attackArrivalAt)} | Selected send-before: ${lead}s | Dispatch: ${toIso(dispatchAt)}`;
    logDecision('scheduled', times, attack);
    return { scheduled: true, job: plan.job };
  }

  function postponeJob(jobKey: string, longestLeadSeconds: number): void {
    const job = table.jobs.get(jobKey);
    const configured = normalizeSendBeforeAttackSecondsRange(config.autoDodge.sendBeforeAttackSecondsRange);
    if (!job || !configured.success) return;
    const min = Math.min(configured.min, longestLeadSeconds);
    const max = Math.min(configured.max, longestLeadSeconds);
    const lead = drawLead({ min, max }, job, { random, jobs: table.list() });
    job.longestLeadSeconds = longestLeadSeconds;
    job.selectedSendBeforeAttackSeconds = lead;
    job.dispatchAt = job.attackArrivalAt - lead * 1000;
    table.save();
    logDecision('rescheduling', `Home before the landing | Dispatch: ${toIso(job.dispatchAt)}`, job);
  }

  function planPage(now: number): JobTurn[] {
    const open = table
      .list()
      .filter((job) => job.status === 'executing' || (job.status === 'scheduled' && canLeave(job, now)));
    return planJobTurns(open, contextAt(now));
  }

  function listDueTurns(now: number): JobTurn[] {
    return listDue(planPage(now), now, table.getExpectedDodgeDurationMs());
  }

  function getPageReservations(now: number): DodgePageReservation[] {
    return reservePage(planPage(now), contextAt(now));
  }

  function contextAt(now: number): TurnContext {
    const targetOf = (villageId: string) => getDodgeTarget(config, villageId);
    return { now, dodgeMs: table.getExpectedDodgeDurationMs(), jobs: table.list(), targetOf };
  }

  function canLeave(job: DodgeJob, now: number): boolean {
    return !isTooLate(job, now) && !findObstacle(config, job.targetVillageDid);
  }
}

const isTooLate = (job: DodgeJobTiming, now: number): boolean => resolveDispatchLateness(job, now) === 'too-late';
