import type { FarmingStrategy } from '../../config/farm.ts';

/** How a farm cycle ended. One that needs a login hands on what the navigation said: only `success` and `reason`. */
export type FarmCycleResult = {
  action?: FarmCycleAction;
  /** Lists sent, or prepared in a dry run. */
  count?: number;
  /** Why nothing, or not everything, was done. */
  reason?: string | null;
  /** Absent where none is known, and the next cycle may simply try again. */
  obstacle?: FarmObstacle;
  strategy?: FarmingStrategy;
  /** In the order in which they were started. */
  sentLists?: SentFarmList[];
  mode?: 'start-all';
  /** The page was given up to something more important. */
  yielded?: boolean;
  /** The bot is stopping, or the farm may no longer run. */
  stopped?: boolean;
  /** The game's button that starts all lists was not pressed. */
  notSent?: boolean;
  /** Gave way once too often in a row: comes back at the usual time. */
  yieldRetryCapped?: boolean;
  remainingMs?: number;
  success?: boolean;
  skipped?: boolean;
  listsSent?: number;
  /** When the first of the targets that were all raided lately may be raided again. */
  nextAvailableAt?: number;
  nextAvailableInMs?: number;
};

type FarmCycleAction = 'farm_sent' | 'farm_dry_run' | 'skip' | 'dry_run_skip' | 'no-village' | 'no-op' | 'error';

/**
 * Why nothing can be sent: no village is enabled, none opens the lists, there is no list, or no fit target; or the
 * button for all lists stays unpressed, for more lists than allowed, an unreadable file, or another reason that
 * doesn't pass. These are for the owner to mend; troops come back by themselves.
 */
export type FarmObstacle =
  | 'noVillage'
  | 'noListTab'
  | 'noLists'
  | 'noTargets'
  | 'noTroops'
  | 'tooManyLists'
  | 'switchedOffUnreadable'
  | 'startAllRefused';

/** `targets` is null when the list's rows were not all read. */
export type SentFarmList = { name: string | null; targets: number | null };

const FARM_YIELD_REASON = 'yielded-to-priority-work';
const FARM_STOP_REASON = 'farm-stopped-before-next-list';

export function skipFarm(reason: string): FarmCycleResult {
  return { action: 'skip', reason };
}

/** The result of a cycle that ends between two lists. */
export function buildFarmYieldResult({
  processedLists,
  totalLists,
  sentCount = 0,
  preparedCount = 0,
  isDryRun = false,
  stopped = false,
}: {
  processedLists: number;
  totalLists: number;
  sentCount?: number;
  preparedCount?: number;
  isDryRun?: boolean;
  stopped?: boolean;
}): FarmCycleResult {
  const why = stopped ? 'stopped (bot stopping or FARM no longer allowed)' : 'yielded to priority work';
  console.log(`🌾 FARM ${why} after ${processedLists}/${totalLists} lists.`);
  const count = isDryRun ? preparedCount : sentCount;
  const done: FarmCycleResult =
    count > 0
      ? { action: isDryRun ? 'farm_dry_run' : 'farm_sent', count }
      : skipFarm(stopped ? FARM_STOP_REASON : FARM_YIELD_REASON);
  return { ...done, ...(stopped ? { stopped } : { yielded: true }) };
}
