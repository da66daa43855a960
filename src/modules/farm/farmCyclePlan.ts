import type { Config } from '../../config/config.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import type { ShouldInterrupt } from './farmListPage.ts';
import type { SendAllStartMode } from './farmSettings.ts';

/** The configuration as one cycle found it when it began, whatever the owner changes meanwhile. */
export type FarmCycleConfig = Config & {
  sendAllEnabled: boolean;
  sendAllStartMode: SendAllStartMode;
  /** Whether the bot is stopping or the farm may no longer run. */
  shouldStopFarm: () => boolean;
  /** Told when the way to the lists has led through the village centre. */
  onBuildingViewLoaded: (page: GamePage) => unknown;
};

/** What the ways to send have in common. */
export type FarmCyclePlan = {
  config: FarmCycleConfig;
  /** Everything is prepared and nothing pressed. */
  isDryRun: boolean;
  /** The most lists to handle. */
  farmListCount: number;
  /** Asked wherever no press is half done. */
  shouldInterrupt: ShouldInterrupt;
};

/** What the log calls the lists of all villages, which one cycle serves together. */
export const ACCOUNT_FARM_LABEL = 'Account Farm Lists';
