/*
 * Builds the farm's parts and joins them into one object of functions. A run passes from the
 * worker or the manual cycle to the account cycle, then to the farm cycle, which opens the lists
 * and has three ways of sending to choose from. The parts share one schedule, one record of
 * deactivated targets and one target index, so what a run notes there is what the returned getters
 * and loaders draw on. The id of the last village switched to is also kept here, so that the end
 * of a worker's visit can be reported.
 */
import type { Config } from '../../config/config.ts';
import type { ModuleHealthRecorder, TelemetryModuleKey } from '../../core/moduleHealth.ts';
import { type PageLock, pageLock } from '../../core/pageLock.ts';
import type { PageHoldCheck } from '../../core/reservationGate.ts';
import type { VillageVisit } from '../../core/villageVisits.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import type { Navigation } from '../navigation/navigation.ts';
import type { RunLoginFlow } from '../session/gameSession.ts';
import type { EnsureWorkerSession } from '../session/workerSession.ts';
import { type AccountFarmCycle, createAccountFarmCycle } from './accountFarmCycle.ts';
import { createFarmCycle } from './farmCycle.ts';
import type { FarmCycleResult } from './farmCycleResult.ts';
import { createFarmPage, type FarmPage } from './farmPage.ts';
import type { FarmPageSafety } from './farmPageSafety.ts';
import { createFarmSchedule, type FarmSchedule } from './farmSchedule.ts';
import type { FarmSettingsStore } from './farmSettings.ts';
import { createFarmWorker, FARM_WORKER_NAME, type FarmWorker } from './farmWorker.ts';
import { createManualFarmCycle, type ManualFarmCycle } from './manualFarmCycle.ts';
import { createFarmListVillageFallback } from './opening/farmListVillages.ts';
import { createListsOpening } from './opening/listsOpening.ts';
import { createPerTargetCycle } from './perTarget/perTargetCycle.ts';
import { createRecentlySentTargets } from './perTarget/recentlySentTargets.ts';
import { createSendAllCycle } from './sendAll/sendAllCycle.ts';
import { createDeactivatedTargets, type DeactivatedTargets } from './startAll/deactivatedTargets.ts';
import {
  createFarmListTargetIndex,
  type FarmListTargetIndex,
  type FarmListTargetsEvent,
} from './startAll/farmListTargetIndex.ts';
import { createStartAllCycle } from './startAll/startAllCycle.ts';

/** All of the farm that others use. */
export type FarmRuntime<Snapshot> = Pick<AccountFarmCycle, 'executeAccountFarmCycle'> &
  Pick<FarmWorker, 'runFarmWorkerCycle' | 'runFarmQueueCycle' | 'farmActionQueue'> &
  ManualFarmCycle<Snapshot> &
  Pick<FarmSchedule, 'ensureFarmSchedule' | 'getFarmNextRunAt' | 'getFarmStandstill' | 'forgetWorld'> &
  Pick<DeactivatedTargets, 'loadDeactivatedTargets'> &
  Pick<FarmListTargetIndex, 'loadFarmListTargets'>;

/**
 * The optional members have defaults: the shared page lock, the system clock, the key 'farm', and
 * a farm page built from pageSafety. When farmPage is passed in, pageSafety is not used here.
 */
export type FarmRuntimeDeps<Snapshot> = {
  config: Config;
  settings: Pick<FarmSettingsStore, 'getSendAllEnabled' | 'getSendAllStartMode'>;
  /** The folder of what the farm remembers. */
  farmRoot: () => string;
  navigation: Pick<
    Navigation,
    'openRallyPoint' | 'ensureSafePage' | 'activateVillageForWorker' | 'getCurrentActiveVillageId'
  >;
  pageSafety: FarmPageSafety;
  ensureWorkerSession: EnsureWorkerSession;
  runLoginFlow: RunLoginFlow;
  getStatusSnapshot: () => Snapshot;
  /** The host of the selected game world. */
  getWorldHost: () => string | null;
  healthRecorder: ModuleHealthRecorder;
  telemetryModuleKey?: TelemetryModuleKey;
  reportFarmCycleUsage: (result: FarmCycleResult) => void;
  observePassiveVillagePage: (page: GamePage, options: { source: 'farm' }) => Promise<unknown>;
  onFarmListTargetsRecorded: (event: FarmListTargetsEvent) => void;
  isBotRunning: () => boolean;
  /** Whether the farm is switched on and the bot may act. */
  isExecutionEnabled: () => boolean;
  /** Whether the owner's own run may act, the switch aside. */
  isManualRunAllowed: () => boolean;
  canStartPageHold: PageHoldCheck;
  /** Told when a scheduled cycle has left a village that it had switched to. */
  onVillageVisitEnded: (visit: VillageVisit) => unknown;
  lock?: Pick<PageLock, 'withPageLock' | 'hasWaiterAbove'>;
  farmPage?: FarmPage;
  now?: () => number;
};

/** The farm as a whole, built once; its schedule outlives every run of the bot. */
export function createFarmRuntime<Snapshot>({
  config,
  settings,
  farmRoot,
  navigation,
  pageSafety,
  ensureWorkerSession,
  runLoginFlow,
  getStatusSnapshot,
  getWorldHost,
  healthRecorder,
  telemetryModuleKey = 'farm',
  reportFarmCycleUsage,
  observePassiveVillagePage,
  onFarmListTargetsRecorded,
  isBotRunning,
  isExecutionEnabled,
  isManualRunAllowed,
  canStartPageHold,
  onVillageVisitEnded,
  lock = pageLock,
  farmPage = createFarmPage({ pageSafety }),
  now = Date.now,
}: FarmRuntimeDeps<Snapshot>): FarmRuntime<Snapshot> {
  // Taken off its object and called without it, so a lock passed in must not need `this` in
  // withPageLock. hasWaiterAbove is still called on the lock itself.
  const { withPageLock } = lock;
  const hasHigherPriorityWaiter = () => lock.hasWaiterAbove('NORMAL');
  // A single instance for the farm cycle, the account cycle, the worker and the returned getters;
  // a second one would have its own due time. Until ensureFarmSchedule is called, the farm counts
  // as not ready.
  const schedule = createFarmSchedule({ now });
  const deactivatedTargets = createDeactivatedTargets(farmRoot);
  const targetIndex = createFarmListTargetIndex({ rootDir: farmRoot, onFarmListTargetsRecorded, now });
  // Id of the village the farm last switched to, or null when there is none or the last attempt
  // failed. It holds one id, so a task that switches to A and then to B reports only B.
  let activatedVillageId: string | null = null;

  const { openFarmLists } = createFarmListVillageFallback({
    // Read at each call, so a village list replaced in the config later is still seen.
    getVillages: () => config.villages,
    activateVillage,
    readActiveVillage: navigation.getCurrentActiveVillageId,
    hasHigherPriorityWaiter,
    openRallyPoint: navigation.openRallyPoint,
    now,
  });
  const runFarming = createFarmCycle({
    farmPage,
    schedule,
    openLists: createListsOpening({
      openFarmLists,
      ensureSafePage: navigation.ensureSafePage,
      refreshFarmListsPage: (page) => farmPage.refreshFarmListsPage(page),
    }),
    hasHigherPriorityWaiter,
    runStartAllCycle: createStartAllCycle({
      farmPage,
      deactivatedTargets,
      targetIndex,
      getWorldHost,
      now,
    }),
    runSendAllCycle: createSendAllCycle({ farmPage }),
    runPerTargetCycle: createPerTargetCycle({
      farmPage,
      recentlySent: createRecentlySentTargets({ rootDir: farmRoot, now }),
      now,
    }),
  });
  const accountCycle = createAccountFarmCycle({
    config,
    settings,
    schedule,
    runFarming,
    observePassiveVillagePage,
    reportFarmCycleUsage,
    now,
  });
  // Shared by the worker and the manual cycle, so both work under the same page lock, session
  // check and account cycle.
  const surroundings = {
    config,
    accountCycle,
    ensureSession: (page: GamePage, workerName: string) => ensureWorkerSession(page, workerName, runLoginFlow),
    isBotRunning,
    canStartPageHold,
    withPageLock,
    now,
  };
  // Only the worker gets duringVillageVisit, so manual runs do not report the villages they switch
  // to.
  const worker = createFarmWorker({
    ...surroundings,
    schedule,
    isExecutionEnabled,
    healthRecorder,
    telemetryModuleKey,
    duringVillageVisit,
  });
  // Must come after the worker, whose isFarmTaskInFlight it needs.
  const manual = createManualFarmCycle({
    ...surroundings,
    isFarmTaskInFlight: worker.isFarmTaskInFlight,
    isManualRunAllowed,
    getStatusSnapshot,
  });

  return {
    executeAccountFarmCycle: accountCycle.executeAccountFarmCycle,
    runFarmWorkerCycle: worker.runFarmWorkerCycle,
    runFarmQueueCycle: worker.runFarmQueueCycle,
    farmActionQueue: worker.farmActionQueue,
    ...manual,
    ensureFarmSchedule: schedule.ensureFarmSchedule,
    getFarmNextRunAt: schedule.getFarmNextRunAt,
    getFarmStandstill: schedule.getFarmStandstill,
    forgetWorld: schedule.forgetWorld,
    loadDeactivatedTargets: deactivatedTargets.loadDeactivatedTargets,
    loadFarmListTargets: targetIndex.loadFarmListTargets,
  };

  // Switches to a configured village and remembers it. An id that is not in the config gives false
  // without any navigation, and a refused switch also clears the id of an earlier one.
  async function activateVillage(page: GamePage, { id }: { id: string }): Promise<boolean> {
    const village = config.villages.find((each) => each.id === id);
    const activated = village && (await navigation.activateVillageForWorker(page, village, FARM_WORKER_NAME));
    activatedVillageId = activated ? id : null;
    return activatedVillageId !== null;
  }

  // Reads and clears in one step, so the same switch cannot be reported twice.
  function takeActivatedVillageId(): string | null {
    const villageId = activatedVillageId;
    activatedVillageId = null;
    return villageId;
  }

  // Runs the task and then reports the village it ended on, if it switched at all. If the task
  // fails, its error goes to the caller and nothing is reported.
  async function duringVillageVisit<T>(task: () => Promise<T>): Promise<T> {
    // Drops an id left by a run outside this function. If a manual run left '12' and this task
    // switches nowhere, '12' would otherwise be reported as its visit.
    takeActivatedVillageId();
    const result = await task();
    const villageId = takeActivatedVillageId();
    if (villageId !== null) {
      try {
        // The time is read after the task is done, so it marks the end of the visit and not the
        // switch.
        onVillageVisitEnded({ module: 'farm', villageId, at: now() });
      } catch {
        // The visit is over: who was told of it must not disturb the farm.
      }
    }
    return result;
  }
}
