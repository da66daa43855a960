/*
 * Keeps one health record per known module in memory and counts failures in a row. beginCycle and
 * endCycle put a bracket around the reports of one run: after its first error, further errors no
 * longer raise the streak and an ok is refused. Reports outside a cycle count one by one. A key
 * that is no known module is answered with false and stores nothing.
 */
import {
  ERROR_STREAK_CAP,
  type ModuleHealthRecorder,
  TELEMETRY_MODULE_KEYS,
  type TelemetryModuleKey,
} from '../../core/moduleHealth.ts';
import { toTelemetryCode } from '../../core/telemetryCode.ts';
import { asFiniteNumber } from '../../utils/readers.ts';

/** An ok leaves the last error standing, and an error the last ok: the streak tells which came last. */
type ModuleHealthRecord = {
  lastOkAt: number | null;
  lastErrorCode: string | null;
  lastErrorAt: number | null;
  errorStreak: number;
};

export type ModuleHealth = ModuleHealthRecorder & { getModuleHealth(moduleKey: string | null): ModuleHealthRecord };

const NOTHING_REPORTED: ModuleHealthRecord = { lastOkAt: null, lastErrorCode: null, lastErrorAt: null, errorStreak: 0 };

function isTelemetryModuleKey(key: string | null): key is TelemetryModuleKey {
  return TELEMETRY_MODULE_KEYS.some((known) => known === key);
}

export function createModuleHealthRecorder({ now = Date.now }: { now?: () => number } = {}): ModuleHealth {
  const records = new Map<string | null, ModuleHealthRecord>();
  const openCycles = new Map<string | null, { failed: boolean }>();
  // Hands out a copy, so that no caller can change a stored record or the shared NOTHING_REPORTED.
  const getModuleHealth = (key: string | null) => ({ ...(records.get(key) ?? NOTHING_REPORTED) });

  return {
    getModuleHealth,
    beginCycle(key) {
      if (isTelemetryModuleKey(key)) openCycles.set(key, { failed: false });
      return isTelemetryModuleKey(key);
    },
    endCycle: (key) => openCycles.delete(key),
    recordOk(key, atMs) {
      // Without this check, an ok later in a failed cycle would set the streak back to 0 and hide
      // the failure.
      if (!isTelemetryModuleKey(key) || openCycles.get(key)?.failed) return false;
      records.set(key, { ...getModuleHealth(key), lastOkAt: asFiniteNumber(atMs) ?? now(), errorStreak: 0 });
      return true;
    },
    recordError(key, code, atMs) {
      if (!isTelemetryModuleKey(key)) return false;
      const { lastOkAt, errorStreak } = getModuleHealth(key);
      const cycle = openCycles.get(key);
      // Three errors in one cycle take a streak of 2 to 3, not to 5, while code and time follow
      // the latest error.
      records.set(key, {
        lastOkAt,
        lastErrorCode: toTelemetryCode(code),
        lastErrorAt: asFiniteNumber(atMs) ?? now(),
        errorStreak: cycle?.failed ? errorStreak : Math.min(errorStreak + 1, ERROR_STREAK_CAP),
      });
      // Set after the record is written, because the streak above depends on whether the cycle had
      // failed before.
      if (cycle) cycle.failed = true;
      return true;
    },
  };
}
