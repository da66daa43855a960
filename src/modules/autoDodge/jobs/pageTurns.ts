import { HOUR_MS } from '../../../utils/durations.ts';
import { PAGE_COVERED_CODE } from '../../../utils/pageInputGate.ts';
import { type Coordinates, type DodgeJob, type DodgeOutcome, isTargetOf, NO_TROOPS_TO_SEND } from './dodgeJob.ts';
import type { DodgePageReservation } from './reservations.ts';
import { hasTimeForAnotherTry, type PlannedTurn, planTurns } from './turns.ts';
import { areTroopsAway, isVillageEmptied } from './waves.ts';

export type JobTurn = PlannedTurn & { job: DodgeJob };

export type TurnContext = {
  now: number;
  /** How long a dodge is expected to take. */
  dodgeMs: number;
  /** Every job of the last day. */
  jobs: readonly DodgeJob[];
  targetOf(villageId: string): Coordinates | null;
};

/** The page's next hours: when each of these jobs should have it. */
export function planJobTurns(open: readonly DodgeJob[], context: TurnContext): JobTurn[] {
  const { now, dodgeMs, jobs, targetOf } = context;
  const turns = open.map((job) => {
    const isSpare =
      isVillageEmptied(job, jobs) || areTroopsAway(job, jobs) || open.some((other) => goesBefore(other, job));
    const spentMs = timeSpentInVain(job.targetVillageDid, targetOf(job.targetVillageDid), jobs, now);
    const { longestLeadSeconds, attackArrivalAt } = job;
    return {
      job,
      jobKey: job.jobKey,
      dispatchAt: job.dispatchAt,
      attackArrivalAt,
      hasClaim: !isSpare && hasTimeForAnotherTry(spentMs, dodgeMs),
      isSpare,
      earliestDispatchAt: longestLeadSeconds === null ? 0 : attackArrivalAt - longestLeadSeconds * 1000,
    };
  });
  return planTurns(turns, now, dodgeMs);
}

export function reservePage(planned: readonly JobTurn[], { now, dodgeMs }: TurnContext): DodgePageReservation[] {
  return planned
    .filter(({ hasClaim, job }) => hasClaim || job.status === 'executing')
    .map(({ job: { jobKey, attackKey, status, attackArrivalAt }, startAt, leaveAt }) => {
      const endAt = Math.max(leaveAt, startAt, now) + dodgeMs;
      return { jobKey, attackKey, status, dispatchAt: leaveAt, attackArrivalAt, startAt, endAt };
    });
}

/** A village has one dodge at a time: most of its attacks find it empty, once the first is dodged. */
function goesBefore(first: DodgeJob, job: DodgeJob): boolean {
  if (first === job || first.targetVillageDid !== job.targetVillageDid) return false;
  if (first.attackArrivalAt === job.attackArrivalAt) return first.jobKey < job.jobKey;
  return first.attackArrivalAt < job.attackArrivalAt;
}

/** By the dodges of the last hour that failed to take this village's troops to this target. */
function timeSpentInVain(
  villageId: string,
  target: Coordinates | null,
  jobs: readonly DodgeJob[],
  now: number,
): number {
  return jobs
    .filter((job) => job.targetVillageDid === villageId && job.attackArrivalAt > now - HOUR_MS)
    .filter((job) => isTargetOf(job, target))
    .reduce((sum, { result }) => sum + (result && isToBlame(result) ? (result.activeDurationMs ?? 0) : 0), 0);
}

/** A cover stands in everybody's way, and neither an empty village nor one that came too late will fail again. */
function isToBlame({ success, reason, step }: DodgeOutcome): boolean {
  return (
    success === false && reason !== PAGE_COVERED_CODE && reason !== NO_TROOPS_TO_SEND && !step?.startsWith('late-')
  );
}
