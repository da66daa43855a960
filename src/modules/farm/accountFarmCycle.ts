/*
 * Wraps one farm round with what has to happen around it: it checks that a village is enabled,
 * freezes the settings for the round, lets observers read the page, runs the farming and then
 * settles the schedule from the result. Usage is reported next, and finally the outcome is logged
 * and, for a real send, published to the activity feed. The time of the last send lives in the
 * closure, so it belongs to one created instance and starts as null. An error from the observer or
 * the round passes to the caller, and the settling steps are then skipped.
 */
import type { Config } from '../../config/config.ts';
import { getEnabledVillages } from '../../config/village.ts';
import { createLogger } from '../../logging/logger.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { publishFarmCycleSent } from './farmActivity.ts';
import type { RunFarming } from './farmCycle.ts';
import type { FarmCycleConfig } from './farmCyclePlan.ts';
import type { FarmCycleResult } from './farmCycleResult.ts';
import type { FarmSchedule } from './farmSchedule.ts';
import type { FarmSettingsStore } from './farmSettings.ts';

export type AccountFarmCycle = {
  /** One round over all lists of the account, unless they still rest; the caller holds the page. */
  executeAccountFarmCycle(page: GamePage, options?: { shouldStop?: () => boolean }): Promise<FarmCycleResult>;
  /** When a round last sent something. */
  getLastFarmSendAt(): number | null;
};

export type AccountFarmCycleDeps = {
  config: Config;
  settings: Pick<FarmSettingsStore, 'getSendAllEnabled' | 'getSendAllStartMode'>;
  schedule: Pick<FarmSchedule, 'resetFarmYieldRetries' | 'isFarmReady' | 'noteNothingSent'>;
  runFarming: RunFarming;
  /** Lets others read a village page that is loaded anyway. */
  observePassiveVillagePage: (page: GamePage, options: { source: 'farm' }) => Promise<unknown>;
  reportFarmCycleUsage: (result: FarmCycleResult) => void;
  now: () => number;
};

const log = createLogger('FARM', '🌾');

export function createAccountFarmCycle({
  config,
  settings,
  schedule,
  runFarming,
  observePassiveVillagePage,
  reportFarmCycleUsage,
  now,
}: AccountFarmCycleDeps): AccountFarmCycle {
  let lastFarmSendAt: number | null = null;

  return {
    getLastFarmSendAt: () => lastFarmSendAt,

    async executeAccountFarmCycle(page, { shouldStop = () => false } = {}) {
      if (getEnabledVillages(config).length === 0) {
        log.info('⏭ No enabled village configuration is available.');
        // Noted just when a round is due; during a rest the schedule is left as it is. The return
        // below also bypasses usage reporting and tell().
        if (schedule.isFarmReady()) schedule.noteNothingSent('noVillage');
        return { action: 'no-village', reason: 'no-enabled-village' };
      }
      const observe = (loaded: GamePage) => observePassiveVillagePage(loaded, { source: 'farm' });
      // Both send settings are read once here, so a change during the round waits for the next
      // one. The copy is shallow, and shouldStopFarm stays a live question.
      const cycleConfig: FarmCycleConfig = {
        ...config,
        sendAllEnabled: settings.getSendAllEnabled(),
        sendAllStartMode: settings.getSendAllStartMode(),
        shouldStopFarm: shouldStop,
        onBuildingViewLoaded: observe,
      };
      log.info('🌍 Opening account Farm Lists.');
      // Awaited before the round starts, because farming may lead the page elsewhere and the
      // loaded view would be gone.
      await observe(page);
      const result = await runFarming(page, cycleConfig);
      // A stopped round passes this test too, as it is neither yielded nor unsent; giving way
      // keeps the count of retries.
      if (!result.yielded && !result.notSent) schedule.resetFarmYieldRetries();
      const { obstacle = null, stopped } = result;
      // An obstacle is noted even while the farm rests; without one, a schedule still ready after
      // the round is noted with null. With obstacle 'noTroops' and no stop, 'noTroops' is noted;
      // with stopped set, nothing is.
      if ((obstacle || schedule.isFarmReady()) && !stopped) schedule.noteNothingSent(obstacle);
      reportFarmCycleUsage(result);
      tell(result);
      return result;
    },
  };

  function tell(result: FarmCycleResult): void {
    const { action, count, reason } = result;
    if (action === 'farm_sent') {
      // Set before publishing, so a failure there cannot lose the time. A dry run never gets here,
      // but an interrupted round with 2 lists sent can, since its action may be 'farm_sent' as
      // well.
      lastFarmSendAt = now();
      log.info(`✅ Account Farm Lists: sent ${count} list(s).`);
      publishFarmCycleSent(result);
    } else if (action === 'farm_dry_run') {
      log.info(`🧪 Account Farm Lists: prepared ${count} list(s), nothing sent.`);
    } else {
      log.info(`⏭ Account Farm Lists: ${reason ?? 'no action'}.`);
    }
  }
}
