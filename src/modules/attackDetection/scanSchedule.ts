import type { Range } from '../../config/timing.ts';
import { drawInteger } from '../../utils/numbers.ts';

export type MonitoringMode = 'normal' | 'cancel-window-recheck' | 'retry';

export type ScanCadence = { mode: MonitoringMode; delayMs: number; nextCheckAt: number; deferredForDodge: boolean };

/** The span around a planned dodge in which the page is the dodge's; both ends belong to it. */
export type DodgeWindow = { start: number; end: number };

export type DodgePlan = { reservations: readonly { startAt: number; endAt: number; dispatchAt: number }[] };

export type ScanScheduleOptions = {
  now: number;
  /** When the page was loaded that the last scan has read: the interval counts from then. */
  pageLoadedAt: number;
  baseIntervalSeconds: Range;
  recheckDueTimes: readonly number[];
  /** Null unless the scan is to be repeated soon. */
  retryDelaySeconds: Range | null;
  /** Whether the last scan left villages out. */
  wasCutShort: boolean;
  dodgeWindows: readonly DodgeWindow[];
  random?: () => number;
};

export const RETRY_DELAY_SECONDS: Range = [60, 90];

const RECHECK_JITTER_SECONDS: Range = [5, 20];
const AFTER_DODGE_JITTER_SECONDS: Range = [5, 20];
const DODGE_WINDOW_BEFORE_DISPATCH_MS = 90_000;
const DODGE_WINDOW_AFTER_DISPATCH_MS = 60_000;
/** Outlasts any one dodge; but a train of fakes fills hours with them, and must not hide an attack elsewhere. */
const LONGEST_DEFERRAL_MS = 7 * 60_000;
const LONGEST_DEFERRAL_ONCE_CUT_SHORT_MS = 60_000;

export function collectDodgeWindows({ reservations }: DodgePlan): DodgeWindow[] {
  return reservations.map(({ startAt, endAt, dispatchAt }) => ({
    start: Math.min(startAt, dispatchAt - DODGE_WINDOW_BEFORE_DISPATCH_MS),
    end: Math.max(endAt, dispatchAt + DODGE_WINDOW_AFTER_DISPATCH_MS),
  }));
}

/** The earliest of interval, re-check and retry, moved out of the dodges' way; a scan gives way to those it meets. */
export function resolveNextScanSchedule(options: ScanScheduleOptions): ScanCadence {
  const { now, recheckDueTimes, retryDelaySeconds, dodgeWindows, random = Math.random } = options;
  const longestDeferralMs = options.wasCutShort ? LONGEST_DEFERRAL_ONCE_CUT_SHORT_MS : LONGEST_DEFERRAL_MS;
  const drawMs = (seconds: Range) => drawInteger(...seconds, random) * 1_000;

  const intervalEndsAt = Math.min(now, options.pageLoadedAt) + drawMs(options.baseIntervalSeconds);
  const candidates: [MonitoringMode, number][] = [['normal', Math.max(now, intervalEndsAt)]];
  if (recheckDueTimes.length > 0) {
    const dueAt = Math.min(...recheckDueTimes);
    const at = dueAt > now ? dueAt + drawMs(RECHECK_JITTER_SECONDS) : now + drawMs(RETRY_DELAY_SECONDS);
    candidates.push(['cancel-window-recheck', at]);
  }
  if (retryDelaySeconds) candidates.push(['retry', now + drawMs(retryDelaySeconds)]);
  const [mode, wantedAt] = candidates.reduce((earliest, next) => (next[1] < earliest[1] ? next : earliest));

  const nextCheckAt = Math.min(pushOutOfDodgeWindows(wantedAt), wantedAt + longestDeferralMs);
  return { mode, nextCheckAt, delayMs: nextCheckAt - now, deferredForDodge: nextCheckAt !== wantedAt };

  function pushOutOfDodgeWindows(at: number): number {
    const window = dodgeWindows.find(({ start, end }) => start <= at && at <= end);
    return window ? pushOutOfDodgeWindows(window.end + drawMs(AFTER_DODGE_JITTER_SECONDS)) : at;
  }
}
