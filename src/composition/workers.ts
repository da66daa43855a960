/*
 * Builds the list of workers and starts none of them: each entry holds a start that takes an abort
 * signal and a reset that clears the queues of waiting actions. The farm runs its cycles on the
 * page through the shared autonomous worker, while the other two ignore the page and run loops of
 * their own.
 */
import type { BotWorker } from '../application/botWorker.ts';
import type { ModuleSwitches } from '../application/moduleSwitches.ts';
import { getTimingInterval } from '../config/config.ts';
import type { FarmRuntime } from '../modules/farm/farmRuntime.ts';
import type { Foundation } from './foundation.ts';
import type { Game } from './game.ts';
import type { composeStatistics } from './statistics.ts';
import type { Villages } from './villages.ts';

export type WorkerSurroundings = Foundation &
  Game &
  Villages & {
    switches: ModuleSwitches;
    /**
     * Only the cycle and the queue are used, so a caller need not supply a whole farm runtime.
     */
    farm: Pick<FarmRuntime<unknown>, 'runFarmQueueCycle' | 'farmActionQueue'>;
    statistics: ReturnType<typeof composeStatistics>;
  };

/** Who works while the bot runs, one entry a module. */
export function listWorkers(surroundings: WorkerSurroundings): BotWorker[] {
  const { config, switches, runAutonomousWorker, platformGameplay } = surroundings;
  const { farm, liveStatus, statistics, capitalCheck } = surroundings;

  return [
    {
      name: 'farm',
      start: (page, { signal }) =>
        runAutonomousWorker({
          name: '🌾 FARM',
          page,
          signal,
          isEnabled: switches.MODULE_EXECUTION_GATES.farm,
          // Worked out on each call, so a changed setting counts from the next one. A pair of [1,
          // 0.5] comes back as [0.5, 1]; a pair with a zero or a non-number gives the fallback
          // [0.5, 1].
          getInterval: () => getTimingInterval(config, 'farmWorkerCheckInterval', [0.5, 1]),
          runCycle: farm.runFarmQueueCycle,
          longBreakModule: 'farm',
          telemetryModuleKey: 'farm',
        }),
      reset: () => farm.farmActionQueue.clear(),
    },
    {
      name: 'liveStatus',
      start: (_, { signal }) =>
        liveStatus.run({ signal, isIntervalPaused: platformGameplay.isLiveStatusIntervalPaused }),
      runsInInspection: true,
      reset: () => liveStatus.liveStatusActionQueue.clear(),
    },
    {
      name: 'villageStatistics',
      start: (_, { signal }) => statistics.autoVisit.run({ signal }),
      // The capital check has no entry of its own in this list, so its queue is cleared together
      // with that of the statistics.
      reset() {
        statistics.statistics.villageStatisticsActionQueue.clear();
        capitalCheck.capitalCheckActionQueue.clear();
      },
    },
  ];
}
