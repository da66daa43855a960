import { errorCode } from '../utils/errors.ts';
import { isRecord } from '../utils/readers.ts';
import { toTelemetryCode } from './telemetryCode.ts';

/** Keeps how each module's work went. It only listens: it never throws, and nobody decides anything by it. */
export type ModuleHealthRecorder = {
  /** Until the cycle ends, all errors of the module count as one failure. */
  beginCycle(moduleKey: string | null): boolean;
  endCycle(moduleKey: string | null): boolean;
  recordOk(moduleKey: string | null, atMs?: number | null): boolean;
  recordError(moduleKey: string | null, code: unknown, atMs?: number | null): boolean;
};

/** How a worker's cycle or a queued task ended. */
export type WorkOutcome = { threw?: boolean; error?: unknown; result?: unknown };

type Recorder = ModuleHealthRecorder | null | undefined;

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

function failureCode({ threw, error, result }: WorkOutcome): string | null {
  if (threw) return toTelemetryCode(errorCode(error));
  return isRecord(result) && result.ok === false ? toTelemetryCode(result.code, result.reason) : null;
}
