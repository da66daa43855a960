import { errorCode } from '../utils/errors.ts';
import { asRecord, fieldsOf, isRecord } from '../utils/readers.ts';
import { readOr } from '../utils/readOr.ts';
import { isTelemetryCode, toTelemetryCode } from './telemetryCode.ts';

/** Keeps how each module's work went. It only listens: it never throws, and nobody decides anything by it. */
export type ModuleHealthRecorder = {
  /** Until the cycle ends, all errors of the module count as one failure. */
  beginCycle(moduleKey: string | null): boolean;
  endCycle(moduleKey: string | null): boolean;
  recordOk(moduleKey: string | null, atMs?: number | null): boolean;
  recordError(moduleKey: string | null, code: unknown, atMs?: number | null): boolean;
};

/** A module whose health is kept. */
export type TelemetryModuleKey = (typeof TELEMETRY_MODULE_KEYS)[number];

/** How a worker's cycle or a queued task ended. */
export type WorkOutcome = { threw?: boolean; error?: unknown; result?: unknown };

export type NpcCheckEnd = { lastStatus: string | null; lastCompletedAt: number | null; lastResult: unknown };
export type DodgeJobEnd = { status: string; completedAt?: number | null; result?: unknown };

type Recorder = ModuleHealthRecorder | null | undefined;

export const TELEMETRY_MODULE_KEYS = ['farm', 'build', 'military', 'npc', 'attackDetection', 'autoDodge'] as const;
export const ERROR_STREAK_CAP = 1000;

const UNREPORTED_NPC_STATUSES = ['disabled', 'auto-disabled'];
const GOOD_DODGE_STATUSES = ['executed', 'executed-late', 'skipped-no-troops'];

export function beginWorkerCycleHealth(recorder: Recorder, moduleKey: string | null): void {
  recorder?.beginCycle(moduleKey);
}

export function reportWorkerCycleHealth(recorder: Recorder, moduleKey: string | null, outcome: WorkOutcome): void {
  const code = failureCode(outcome);
  if (code) recorder?.recordError(moduleKey, code);
  else recorder?.recordOk(moduleKey);
  recorder?.endCycle(moduleKey);
}

/** A task that went well is no news: its cycle reports that. */
export function reportQueueTaskHealth(recorder: Recorder, moduleKey: string | null, outcome: WorkOutcome): void {
  const code = failureCode(outcome);
  if (code) recorder?.recordError(moduleKey, code);
}

/** A cycle that could not get into the game has failed, though it ends quietly. */
export function reportSessionUnavailable(recorder: Recorder, moduleKey: TelemetryModuleKey): void {
  recorder?.recordError(moduleKey, 'SESSION_UNAVAILABLE');
}

export function reportNpcCheckHealth(recorder: Recorder, workerState: NpcCheckEnd): void {
  const { lastStatus, lastCompletedAt, lastResult } = workerState;
  if (lastStatus === null || UNREPORTED_NPC_STATUSES.includes(lastStatus)) return;
  const { code, reason } = fieldsOf(lastResult);
  if (lastStatus === 'failed') recorder?.recordError('npc', toTelemetryCode(code, reason), lastCompletedAt);
  else recorder?.recordOk('npc', lastCompletedAt);
}

/** For a job that has just ended. */
export function reportAutoDodgeJobHealth(
  recorder: Recorder,
  getJob: (jobKey: string) => DodgeJobEnd | null | undefined,
  jobKey: string,
): void {
  const job = readOr(() => getJob(jobKey), null);
  if (!job) return;
  const { status, completedAt } = job;
  const code = asRecord(job.result)?.code;
  if (GOOD_DODGE_STATUSES.includes(status)) recorder?.recordOk('autoDodge', completedAt);
  if (status === 'late') recorder?.recordError('autoDodge', 'AUTODODGE_LATE', completedAt);
  if (status === 'failed') {
    recorder?.recordError('autoDodge', isTelemetryCode(code) ? code : 'AUTODODGE_FAILED', completedAt);
  }
}

export function reportAutoDodgeLateOnRestore(recorder: Recorder, restored: { lateOnRestoreCount: number }): void {
  const lateJobs = Math.min(restored.lateOnRestoreCount, ERROR_STREAK_CAP);
  for (let job = 0; job < lateJobs; job += 1) recorder?.recordError('autoDodge', 'AUTODODGE_LATE');
}

function failureCode({ threw, error, result }: WorkOutcome): string | null {
  if (threw) return toTelemetryCode(errorCode(error));
  return isRecord(result) && result.ok === false ? toTelemetryCode(result.code, result.reason) : null;
}
