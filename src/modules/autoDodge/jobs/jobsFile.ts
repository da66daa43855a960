/*
 * Keeps the dodge jobs in one JSON file, so that a restart can pick them up again. Writing
 * flattens each job into a plain record under its job key; loading takes those records apart field
 * by field and rebuilds full jobs, with a cautious value wherever a field can't be read. Nothing
 * is cached here: each call works out the path and goes to the disk. A failed load ends in a
 * warning and an empty list, while a failed write is left to the caller.
 */
import { join } from 'node:path';
import { safeErrorMessage } from '../../../utils/errors.ts';
import {
  asBoolean,
  asFiniteNumber,
  asRecord,
  asText,
  isRecord,
  type JsonRecord,
  oneOf,
  within,
} from '../../../utils/readers.ts';
import { readJsonFile, writeJsonFile } from '../../storage/jsonFile.ts';
import { scheduleLog } from '../log.ts';
import { DODGE_END_STATES, type DodgeJob, type DodgeOutcome } from './dodgeJob.ts';
import type { DodgeJobTiming } from './timing.ts';

/** Every dodge job, across restarts. */
export type JobsFile = {
  /** In the file's order; none when it can't be read. */
  loadJobsFile(): DodgeJob[];
  /** Throws when it can't; the file then stays as it was. */
  writeJobsFile(jobs: readonly DodgeJob[]): void;
};

const FILE_NAME = 'auto-dodge-jobs.json';
const SCHEMA_VERSION = 1;
/**
 * The largest millisecond count a JavaScript Date can hold; a number beyond it gives an invalid
 * date.
 */
const LATEST_DATE_MS = 8.64e15;
/** Times that can't be read count as long past, so that nothing is sent by them. */
const LONG_PAST: DodgeJobTiming = { dispatchAt: 0, attackArrivalAt: 0, dueToleranceSeconds: 0 };

const asStatus = oneOf(['scheduled', 'executing', ...DODGE_END_STATES]);
const asTime = within(0, LATEST_DATE_MS);
/**
 * Text is tried first and a number only when that gives nothing, so an id of 0 still counts as an
 * id.
 */
const asId = (raw: unknown) => asText(raw) ?? asFiniteNumber(raw);

export function createJobsFile(folder: () => string): JobsFile {
  const path = () => join(folder(), FILE_NAME);

  return {
    loadJobsFile() {
      try {
        // An entry that is no record is dropped alone; the other jobs still load.
        return Object.entries(readStoredJobs(path())).flatMap(([key, raw]) => (isRecord(raw) ? jobOf(key, raw) : []));
      } catch (error) {
        const why = safeErrorMessage(error);
        scheduleLog.warn(`jobs file could not be read (${why}); continuing with an empty scheduler registry.`);
        return [];
      }
    },
    writeJobsFile(jobs) {
      const stored = Object.fromEntries(jobs.map((job) => [job.jobKey, storedFormOf(job)]));
      writeJsonFile(path(), { schemaVersion: SCHEMA_VERSION, jobs: stored });
    },
  };
}

/**
 * A missing file is an ordinary empty start, without a warning. An unreadable one throws, which
 * loadJobsFile turns into its warning.
 */
function readStoredJobs(path: string): JsonRecord {
  const stored = readJsonFile(path);
  if (stored.state === 'missing') return {};
  if (stored.state === 'unreadable') throw new Error(stored.message);
  if (!isRecord(stored.value)) throw new Error('jobs file root is not a plain JSON object');
  return asRecord(stored.value.jobs) ?? {};
}

/**
 * A field added to DodgeJob has to be added both here and in jobOf to outlast a restart.
 * longestLeadSeconds and enrichedAttack are left out and come back as null.
 */
function storedFormOf(job: DodgeJob): JsonRecord {
  return {
    jobKey: job.jobKey,
    attackKey: job.attackKey,
    movementId: job.movementId,
    targetVillageDid: job.targetVillageDid,
    targetVillageId: job.targetVillageId,
    targetVillageName: job.targetVillageName,
    targetX: job.targetCoords.x,
    targetY: job.targetCoords.y,
    attackArrivalAt: job.attackArrivalAt,
    selectedSendBeforeAttackSeconds: job.selectedSendBeforeAttackSeconds,
    dispatchAt: job.dispatchAt,
    dueToleranceSeconds: job.dueToleranceSeconds,
    status: job.status,
    cancelRequested: job.cancelRequested,
    confirmTracking: job.confirmTracking,
    confirmPressStarted: job.confirmPressStarted,
    createdAt: job.createdAt,
    completedAt: job.completedAt,
    result: outcomeOf(job.result),
  };
}

/**
 * The key comes from the entry's name, not from the jobKey field stored inside it.
 */
function jobOf(jobKey: string, raw: JsonRecord): DodgeJob {
  const status = asStatus(raw.status);
  return {
    jobKey,
    attackKey: asText(raw.attackKey),
    movementId: asId(raw.movementId),
    targetVillageDid: String(asId(raw.targetVillageDid) ?? ''),
    targetVillageId: asId(raw.targetVillageId),
    targetVillageName: asText(raw.targetVillageName),
    targetCoords: { x: asFiniteNumber(raw.targetX), y: asFiniteNumber(raw.targetY) },
    ...timingOf(raw),
    selectedSendBeforeAttackSeconds: asFiniteNumber(raw.selectedSendBeforeAttackSeconds) ?? 0,
    longestLeadSeconds: null,
    // Of a job in an unknown state nobody can say that it never pressed Confirm.
    status: status ?? 'executing',
    confirmTracking: status !== null && raw.confirmTracking === true,
    confirmPressStarted: raw.confirmPressStarted === true,
    cancelRequested: raw.cancelRequested === true,
    createdAt: asFiniteNumber(raw.createdAt),
    completedAt: asFiniteNumber(raw.completedAt),
    result: outcomeOf(raw.result),
    enrichedAttack: null,
  };
}

function timingOf(raw: JsonRecord): DodgeJobTiming {
  const dispatchAt = asTime(raw.dispatchAt);
  const attackArrivalAt = asTime(raw.attackArrivalAt);
  const dueToleranceSeconds = asTime(raw.dueToleranceSeconds);
  // One bad time discards all three: a good dispatchAt with no attackArrivalAt gives 0, 0 and 0,
  // never a mix of real and made-up times.
  if (dispatchAt === null || attackArrivalAt === null || dueToleranceSeconds === null) return LONG_PAST;
  return { dispatchAt, attackArrivalAt, dueToleranceSeconds };
}

/**
 * Serves both directions. The target of an outcome is not kept; the job's own coordinates are
 * stored instead.
 */
function outcomeOf(raw: unknown): DodgeOutcome | null {
  if (!isRecord(raw)) return null;
  return {
    success: asBoolean(raw.success),
    reason: asText(raw.reason),
    step: asText(raw.step),
    activeDurationMs: asFiniteNumber(raw.activeDurationMs),
  };
}
