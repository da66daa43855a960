import type { AutoDodgeMode } from '../../config/protection.ts';
import type { DodgeEndState } from './jobs/dodgeJob.ts';
import type { DodgeSchedulerSnapshot, NearestDodgeJob } from './jobs/schedulerSnapshot.ts';

/** The dodge's section of the status. */
export type AutoDodgeUiSnapshot = {
  enabled: boolean;
  mode: AutoDodgeMode;
  activeAttackCount: number;
  /** An attack on any other village is not dodged. */
  villagesWithTarget: string[];
  scheduledCount: number;
  status: 'disabled' | 'executing' | 'countdown' | DodgeEndState | 'waiting-for-attacks';
  latestTerminalStatus: DodgeEndState | null;
  /** It sent nobody. */
  latestWasDryRun?: true;
  /** `secondsUntilDispatch` is negative once the dispatch time has passed. */
  nearestJob: (Omit<NearestDodgeJob, 'movementId'> & { secondsUntilDispatch: number }) | null;
  /** It moves no troops here, whatever its switch says. */
  notOnThisDevice?: true;
};

type Facts = Pick<AutoDodgeUiSnapshot, 'enabled' | 'mode' | 'activeAttackCount' | 'villagesWithTarget'>;

export function projectAutoDodge(facts: Facts, jobs: DodgeSchedulerSnapshot, now: number): AutoDodgeUiSnapshot {
  return {
    ...facts,
    scheduledCount: jobs.scheduledCount,
    status: facts.enabled ? statusOf(jobs) : 'disabled',
    latestTerminalStatus: jobs.latestTerminal?.status ?? null,
    ...(jobs.latestTerminal?.isDryRun && { latestWasDryRun: true }),
    nearestJob: jobs.nearestJob && countDown(jobs.nearestJob, now),
  };
}

function statusOf({
  executingCount,
  nearestJob,
  latestTerminal,
}: DodgeSchedulerSnapshot): AutoDodgeUiSnapshot['status'] {
  if (executingCount > 0 || nearestJob?.status === 'due') return 'executing';
  if (nearestJob) return 'countdown';
  return latestTerminal?.status ?? 'waiting-for-attacks';
}

function countDown({ movementId: _, ...job }: NearestDodgeJob, now: number): AutoDodgeUiSnapshot['nearestJob'] {
  return { ...job, secondsUntilDispatch: Math.round((job.dispatchAt - now) / 1000) };
}
