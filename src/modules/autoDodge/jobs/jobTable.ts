import { safeErrorMessage } from '../../../utils/errors.ts';
import { scheduleLog } from '../log.ts';
import { type DodgeJob, type DodgeOutcome, hasEnded } from './dodgeJob.ts';
import type { JobsFile } from './jobsFile.ts';
import { DODGE_DURATION_HISTORY_SIZE, resolveExpectedDodgeDurationMs } from './reservations.ts';

/** The jobs in memory, and how long the last dodges took. */
export type JobTable = {
  jobs: Map<string, DodgeJob>;
  list(): DodgeJob[];
  /** Writes the whole table. A file that fails keeps no troops at home: the table goes on without it. */
  save(): void;
  /** Remembers how long a dodge took, if it succeeded. */
  learnFrom(outcome: DodgeOutcome | null): void;
  getExpectedDodgeDurationMs(): number;
};

const TERMINAL_RETENTION_MS = 24 * 3_600_000;

export function createJobTable(file: JobsFile, now: () => number): JobTable {
  const jobs = new Map<string, DodgeJob>();
  const list = () => [...jobs.values()];
  let durationsMs: number[] = [];

  return {
    jobs,
    list,
    save() {
      for (const { jobKey, completedAt } of list().filter(hasEnded)) {
        if (completedAt !== null && now() - completedAt > TERMINAL_RETENTION_MS) jobs.delete(jobKey);
      }
      try {
        file.writeJobsFile(list());
      } catch (error) {
        scheduleLog.warn(
          `failed to persist jobs (${safeErrorMessage(error)}); continuing with in-memory state only (previous file on disk is unaffected).`,
        );
      }
    },
    learnFrom(outcome) {
      const durationMs = (outcome?.success && outcome.activeDurationMs) || 0;
      if (durationMs > 0) durationsMs = [...durationsMs, durationMs].slice(-DODGE_DURATION_HISTORY_SIZE);
    },
    getExpectedDodgeDurationMs: () => resolveExpectedDodgeDurationMs(durationsMs),
  };
}
