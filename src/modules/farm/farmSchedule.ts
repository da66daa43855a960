import type { Range } from '../../config/timing.ts';
import { MINUTE_MS, SECOND_MS } from '../../utils/durations.ts';
import { drawInteger } from '../../utils/numbers.ts';
import type { FarmObstacle } from './farmCycleResult.ts';
import type { FarmListKey } from './farmListIdentity.ts';

/**
 * When the account's farm lists are sent next. Only in memory: after a restart the farm is due at once. Intervals are
 * in minutes, ranges of short retries in seconds.
 */
export type FarmSchedule = {
  /** Makes the schedule when there is none, due at once; an existing one stays as it is. */
  ensureFarmSchedule(): void;
  isFarmReady(): boolean;
  getFarmCooldownRemainingMs(): number;
  /** Null before the schedule exists; long past while it has never run. */
  getFarmNextRunAt(): number | null;
  noteNothingSent(obstacle: FarmObstacle | null): void;
  getFarmStandstill(): FarmStandstill | null;
  /** Arms the normal cooldown and forgets what interrupted cycles have left. */
  markFarmExecuted(interval: Range): void;
  /** Comes back soon, but never sooner than the schedule is due. */
  markFarmYieldRetry(retryRange: Range): void;
  /** How many short retries were armed in a row. */
  getFarmYieldRetryCount(): number;
  resetFarmYieldRetries(): void;
  /** Lists that an interrupted cycle has sent wait for a cooldown of their own. */
  recordPartlySentFarmLists(keys: readonly FarmListKey[], interval: Range): void;
  getPartlySentFarmListKeys(): ReadonlySet<FarmListKey>;
  /** As after a restart: the lists of another game world don't rest from the raids of this one's. */
  forgetWorld(): void;
};

/** The farm is still due, since its last cycle could send nothing; without an obstacle that passes by itself. */
export type FarmStandstill = { obstacle: FarmObstacle | null };

export const MAX_CONSECUTIVE_YIELD_RETRIES = 3;

export function createFarmSchedule({ now = Date.now, random = Math.random } = {}): FarmSchedule {
  let dueAt: number | null = null;
  let standstill: FarmStandstill | null = null;
  let yieldRetries = 0;
  /** From when each list may be sent again. */
  const partlySent = new Map<FarmListKey, number>();

  const drawMs = ([min, max]: Range, unitMs: number) => drawInteger(min * unitMs, max * unitMs, random);

  return {
    ensureFarmSchedule() {
      dueAt ??= 0;
    },
    isFarmReady: () => dueAt !== null && now() >= dueAt,
    getFarmCooldownRemainingMs: () => Math.max(0, (dueAt ?? 0) - now()),
    getFarmNextRunAt: () => dueAt,
    noteNothingSent(obstacle) {
      standstill = { obstacle };
    },
    getFarmStandstill: () => standstill,
    markFarmExecuted(interval) {
      standstill = null;
      dueAt = now() + drawMs(interval, MINUTE_MS);
      yieldRetries = 0;
      partlySent.clear();
    },
    markFarmYieldRetry(retryRange) {
      standstill = null;
      dueAt = Math.max(dueAt ?? 0, now() + drawMs(retryRange, SECOND_MS));
      yieldRetries += 1;
    },
    getFarmYieldRetryCount: () => yieldRetries,
    resetFarmYieldRetries() {
      yieldRetries = 0;
    },
    recordPartlySentFarmLists(keys, interval) {
      const freeAt = now() + drawMs(interval, MINUTE_MS);
      for (const key of keys) partlySent.set(key, freeAt);
    },
    getPartlySentFarmListKeys() {
      for (const [key, freeAt] of partlySent) {
        if (freeAt <= now()) partlySent.delete(key);
      }
      return new Set(partlySent.keys());
    },
    forgetWorld() {
      dueAt = null;
      standstill = null;
      yieldRetries = 0;
      partlySent.clear();
    },
  };
}
