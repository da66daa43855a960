/*
 * Gathers what the farm shows of itself: its switches, its next run, its manual cycle and the
 * reason for a pause. The schedule's time passes through the countdown first, so nextRunAt and
 * countdown.nextRunAt are the same value and both are null while the farm is off. Nothing here
 * catches errors, so a source that throws fails the whole snapshot.
 */
import type { Config } from '../../config/config.ts';
import type { FarmingStrategy } from '../../config/farm.ts';
import type { FarmSchedule, FarmStandstill } from '../../modules/farm/farmSchedule.ts';
import type { ManualFarmCycle, ManualFarmCycleStatus } from '../../modules/farm/manualFarmCycle.ts';
import type { StatusSection } from './createStatusSnapshot.ts';
import { type FarmCountdown, resolveFarmCountdownPayload } from './farmCountdown.ts';
import type { StatusSnapshot } from './statusSnapshot.ts';

export type FarmStatus = {
  enabled: boolean;
  sendAllEnabled: boolean;
  nextRunAt: number | null;
  countdown: FarmCountdown;
  standstill: FarmStandstill | null;
  strategy: FarmingStrategy;
  manualCycle: ManualFarmCycleStatus;
  /** Why the farm stands still although it is on. */
  pause: FarmPause | null;
};

export type FarmPause = { reason: 'long-break'; resumeAt: number } | { reason: 'page-covered'; resumeAt: null };

export type FarmStatusDeps = {
  isFarmEnabled: () => boolean;
  getSendAllEnabled: () => boolean;
  config: Pick<Config, 'farmingStrategy'>;
  schedule: Pick<FarmSchedule, 'getFarmNextRunAt' | 'getFarmStandstill'>;
  runtime: Pick<ManualFarmCycle<unknown>, 'getManualFarmCycleStatus'>;
};

export function createFarmStatus({
  isFarmEnabled,
  getSendAllEnabled,
  config,
  schedule,
  runtime,
}: FarmStatusDeps): StatusSection<'farm'> {
  return (snapshot) => {
    // Read once, so that the switch, the countdown and the pause can't disagree within one
    // snapshot.
    const enabled = isFarmEnabled();
    const countdown = resolveFarmCountdownPayload({
      isFarmEnabled: enabled,
      scheduledNextRunAt: schedule.getFarmNextRunAt(),
    });
    // The pause is worked out only for a farm that is on; this is what makes the snapshot build
    // longBreak and pageCover, and longBreak in turn looks at bot.
    return {
      enabled,
      sendAllEnabled: getSendAllEnabled(),
      nextRunAt: countdown.nextRunAt,
      countdown,
      standstill: schedule.getFarmStandstill(),
      strategy: config.farmingStrategy,
      manualCycle: runtime.getManualFarmCycleStatus(),
      pause: enabled ? projectFarmPause(snapshot) : null,
    };
  };
}

/** In the order in which the farm's worker looks at them; before the bot plays there is nothing to pause. */
export function projectFarmPause({
  longBreak,
  pageCover,
}: Pick<StatusSnapshot, 'longBreak' | 'pageCover'>): FarmPause | null {
  // Without break states, or with no mode for the farm, the answer is null even if the page is
  // covered.
  const farm = longBreak?.modules.farm;
  if (!farm?.mode) return null;
  // A break wins over a cover, but only with a known end: onBreak with a null resumeAt falls
  // through to the cover check.
  if (farm.onBreak && farm.resumeAt !== null) return { reason: 'long-break', resumeAt: farm.resumeAt };
  return pageCover.active ? { reason: 'page-covered', resumeAt: null } : null;
}
