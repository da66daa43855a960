/*
 * Decides whether a cycle that was interrupted, or could not press start-all, is tried again after
 * a short range or at the normal farm interval. The schedule keeps the count of short retries in a
 * row; this code reads it, arms the next time and shapes the result for the caller. Both kinds of
 * retry draw on the same count.
 */
import type { Range } from '../../config/timing.ts';
import { buildFarmYieldResult, type FarmCycleResult } from './farmCycleResult.ts';
import type { FarmInterruption } from './farmListPage.ts';
import { type FarmSchedule, MAX_CONSECUTIVE_YIELD_RETRIES } from './farmSchedule.ts';

/** When a cycle that was cut short, or could not press, is tried again. */
export type FarmRetries = {
  /** Arms the next try after a yield or a stop and answers the cycle's result. */
  scheduleAfterInterruption(result: FarmCycleResult): FarmCycleResult;
  /** The same for a cycle that has touched no list yet. */
  interruptedBeforeAnyTick(interruption: FarmInterruption, totalLists: number): FarmCycleResult;
  scheduleStartAllRetry(result: FarmCycleResult): FarmCycleResult;
};

export type FarmRetryTimes = { farmInterval: Range; yieldRetryRange: Range; startAllRetryRange: Range };

const TOO_MANY = `${MAX_CONSECUTIVE_YIELD_RETRIES} short retries in a row already;`;

export function createFarmRetries({
  schedule,
  isDryRun,
  farmInterval,
  yieldRetryRange,
  startAllRetryRange,
}: FarmRetryTimes & { schedule: FarmSchedule; isDryRun: boolean }): FarmRetries {
  const mayRetrySoon = () => schedule.getFarmYieldRetryCount() < MAX_CONSECUTIVE_YIELD_RETRIES;

  function scheduleAfterInterruption(result: FarmCycleResult): FarmCycleResult {
    // The count is asked before it is marked, so with a limit of 3 the fourth yield in a row falls
    // through to the normal interval.
    if (result.yielded && mayRetrySoon()) {
      schedule.markFarmYieldRetry(yieldRetryRange);
      return result;
    }
    if (result.yielded) {
      schedule.markFarmExecuted(farmInterval);
      console.log(`🌾 FARM | ↻ ${TOO_MANY} this yield takes the normal FARM interval.`);
      // No longer told as a yield, so that the caller does not expect a short retry.
      return { ...result, yielded: false, yieldRetryCapped: true };
    }
    // A skip arms nothing here, and the cooldown stays as it was.
    if (result.action !== 'skip') schedule.markFarmExecuted(farmInterval);
    return result;
  }

  return {
    scheduleAfterInterruption,
    interruptedBeforeAnyTick: (interruption, totalLists) =>
      scheduleAfterInterruption(
        buildFarmYieldResult({ processedLists: 0, totalLists, isDryRun, stopped: interruption === 'stop' }),
      ),
    scheduleStartAllRetry({ reason, obstacle }) {
      // Taken before the schedule is marked, because the obstacle below depends on what was
      // decided here.
      const isPassing = mayRetrySoon();
      if (isPassing) {
        schedule.markFarmYieldRetry(startAllRetryRange);
        // Read back after arming, so that the log tells the delay really set.
        const seconds = Math.round(schedule.getFarmCooldownRemainingMs() / 1_000);
        const retry = `short retry ${schedule.getFarmYieldRetryCount()}/${MAX_CONSECUTIVE_YIELD_RETRIES}`;
        console.log(`🌾 FARM | Start all: retry in ~${seconds} s (${retry}); no list is started one by one.`);
      } else {
        schedule.markFarmExecuted(farmInterval);
        console.log(`🌾 FARM | Start all: ${TOO_MANY} next try at the normal FARM interval.`);
      }
      return {
        action: 'skip',
        reason: `Start all not sent: ${reason}`,
        obstacle: obstacle ?? (isPassing ? undefined : 'startAllRefused'),
        mode: 'start-all',
        notSent: true,
      };
    },
  };
}
