/*
 * Builds the worker that raises villages, together with its stores, its status and the commands on
 * its queue. Page readings flow into the snapshot and production stores, and the runtime plans
 * from these and from the task store. Owner commands, switches and changed settings do not build
 * by themselves: they change what is stored and then wake the runtime. Gold and runtime need each
 * other, so gold is composed first and reaches the runtime through a function that looks it up
 * late. The returned record serves the bot's frames as well as other modules, which share its
 * stores.
 */
import type { Range } from '../config/timing.ts';
import { getEnabledVillages } from '../config/village.ts';
import { createBuildStatus } from '../control/build/buildStatus.ts';
import type { BuildStatus } from '../control/build/buildStatusTypes.ts';
import { createBuildQueueCommands } from '../control/build/queueCommands.ts';
import { createBuildSnapshotRefreshCommand } from '../control/build/refreshCommand.ts';
import { pageReservationGate } from '../core/reservationGate.ts';
import { resolveServerKey } from '../game/serverKey.ts';
import type { MarketDeliveriesReader } from '../modules/economy/decide/marketDeliveryWait.ts';
import {
  createPassiveVillageObserver,
  type PassiveVillageObserver,
} from '../modules/economy/reading/passive/passiveVillageObserver.ts';
import { createActiveBotBuildTaskStore } from '../modules/economy/store/botBuildTaskStore.ts';
import { createBuildSnapshotStore } from '../modules/economy/store/buildSnapshotStore.ts';
import { createBuildOrchestrator } from '../modules/economy/visit/orchestrator.ts';
import { createBuildPageSide } from '../modules/economy/visit/pageSide.ts';
import { createBuildReadOuts } from '../modules/economy/visit/readOuts.ts';
import { type BuildRuntime, createBuildRuntime } from '../modules/economy/worker/buildRuntime.ts';
import { BUILD_TELEMETRY_KEY, BUILD_WORKER_NAME, type TroopWaitSource } from '../modules/economy/worker/workerDeps.ts';
import { createNextBuildCosts } from '../modules/resourcePlanning/nextBuildCosts.ts';
import { createVillageProductionStore } from '../modules/resourcePlanning/villageProduction.ts';
import { buildSnapshotRemovalStep, buildTasksRemovalStep } from '../modules/villages/villageDataRemovalSteps.ts';
import type { GamePage } from '../utils/gamePage.ts';
import { readOr } from '../utils/readOr.ts';
import { defineModule } from './botModule.ts';
import { composeBuildGold } from './buildGold.ts';
import type { Controls } from './controls.ts';
import type { Foundation } from './foundation.ts';
import type { Game } from './game.ts';
import type { Gold } from './gold.ts';
import type { Hub } from './hub.ts';
import type { Villages } from './villages.ts';

/**
 * Taken from the returned record, so a field added or removed there changes at once what dependent
 * modules such as build planning may use.
 */
export type Building = ReturnType<typeof composeBuilding>;

/**
 * Whole surroundings are also passed on to the gold part, which picks its own fields from them.
 */
export type BuildingSurroundings = {
  foundation: Foundation;
  controls: Controls;
  hub: Hub;
  game: Game;
  villages: Villages;
  gold: Gold;
  /**
   * Not used by building itself; the gold part takes it out of the surroundings for its commands.
   */
  getNpcDailyCap: () => number | null;
  /**
   * A function and not a value, so the source need not exist yet when building is composed.
   */
  getTroopWait: () => TroopWaitSource;
  /** The owner has taken tasks from one village's queue, or switched building off. */
  onBuildsGivenUp: (villageId?: string) => void;
  /**
   * Handed unchanged to the runtime, which can then weigh deliveries without a dependency on the
   * market's module.
   */
  getMarketDeliveries: MarketDeliveriesReader;
};

/** Every change wakes the worker, so this pass only renews the next prices, long before they count as old. */
const IDLE_PASS_MINUTES: Range = [45, 60];

/** Raises the villages by their approved plans. */
export function composeBuilding(surroundings: BuildingSurroundings) {
  const { foundation, controls, hub, game, villages, getTroopWait, onBuildsGivenUp, getMarketDeliveries } =
    surroundings;
  const { config, switches, inspectionPolicy, isBotRunning, getSelectedGameWorldUrl } = foundation;
  const { navigation, session } = game;
  const isExecutionEnabled = switches.MODULE_EXECUTION_GATES.build;
  // Two conditions, the running bot and the module's own gate, both asked at each call. A stopped
  // bot gives false even while building is switched on.
  const isWorking = () => isBotRunning() && isExecutionEnabled();
  // Adds the village to the conditions above. With villages 1 and 2 enabled, a working bot gives
  // true for 2 and false for 3; a stopped bot gives false for each of them.
  const isWorkingIn = (villageId: string) =>
    isWorking() && getEnabledVillages(config).some(({ id }) => id === villageId);

  const taskStore = createActiveBotBuildTaskStore();
  const readOuts = createBuildReadOuts(taskStore);
  const snapshotStore = createBuildSnapshotStore();
  // The listener is set before the runtime exists, so no snapshot that the runtime stores can go
  // unpublished for want of it.
  snapshotStore.setOwnSnapshotListener(hub.publishers.publishBuildSnapshot);
  const production = createVillageProductionStore();
  const nextBuildCosts = createNextBuildCosts({ getSelectedGameWorldUrl });
  const getTribeId = () => readOr(() => villages.readAccountTribe().tribeId, null);

  // This observer is used in two ways: the runtime calls it through its own wrapper below, and
  // other modules get it bare from the returned record. Its callbacks name the runtime, which is
  // created further down, so no page may be observed until composition has finished.
  const { observe: observePassiveVillagePage }: PassiveVillageObserver = createPassiveVillageObserver({
    getSelectedGameWorldUrl,
    recordObservation: snapshotStore.recordPassiveVillageObservation,
    // One reading serves two stores. The crop figure is repeated as netCrop for the villages,
    // while the production store gets the reading as it came.
    onProduction(read) {
      villages.recordNetCrop({ ...read, netCrop: read.production.crop });
      production.record(read);
    },
    onObserved: hub.publishers.publishPassiveVillage,
    // Whoever has read the page goes on first.
    onRecorded: (event) => setImmediate(runtime.notePassiveVillageObservation, event),
  });

  // A failed stock reading turns into null instead of a rejection, so it cannot spoil the page
  // visit during which it was taken.
  const observeStock = (page: GamePage, options: { source: string }) =>
    villages.liveStatus.observeLoadedPage(page, options).catch(() => null);

  // Must come before the runtime, which takes this record as one of its parts.
  const gold = composeBuildGold(surroundings, {
    taskStore,
    snapshotStore,
    getTribeId,
    isWorkingIn,
    // The arrow delays the lookup of the runtime until a wake is asked for. Passing the runtime's
    // function directly would throw here, since that constant has no value yet.
    requestBuildWake: (reason, scope): void => runtime.requestBuildWake(reason, scope),
  });
  // The explicit type is needed because gold and runtime refer to each other, and inference could
  // otherwise run in a circle.
  const runtime: BuildRuntime = createBuildRuntime({
    config,
    getSelectedGameWorldUrl,
    navigation,
    readOuts,
    snapshotStore,
    production,
    nextBuildCosts,
    // The inner call reaches the observer created above, not this method, so it does not recurse.
    // Both readings run side by side and the caller waits for both; only a failure of the passive
    // reading can reject.
    async observePassiveVillagePage(page, options) {
      await Promise.all([observePassiveVillagePage(page, options), observeStock(page, options)]);
    },
    observeStock,
    getTribeId,
    getMarketDeliveries,
    gold,
    isEnabled: isWorking,
    // The login flow is supplied here, so the runtime can ask for a session without knowing how
    // one is made.
    ensureSession: (page, workerName) => session.ensureWorkerSession(page, workerName, session.runLoginFlow),
    orchestrator: createBuildOrchestrator({
      taskStore,
      snapshotStore,
      pageSide: createBuildPageSide(navigation, isWorkingIn),
    }),
    getNetCrop: villages.getNetCrop,
    getTroopWait,
    canStartPageHold: pageReservationGate.forKey('BUILD'),
    healthRecorder: hub.healthRecorder,
    onOwnProductionRecorded: hub.publishers.publishBuildProduction,
    onVillageVisitEnded: foundation.villageVisits.noteVisitEnded,
  });
  // From here on the runtime exists, and the code below can use its wake directly.
  const { requestBuildWake, scheduler } = runtime;

  const queue = createBuildQueueCommands({
    taskStore,
    inspectionPolicy,
    // The wake goes out first, then the news that builds were given up. Only removed tasks and a
    // cleared queue count as that: a reason such as 'settings-changed' wakes the worker and stops
    // there.
    requestBuildWake(reason, scope) {
      requestBuildWake(reason, scope);
      if (reason === 'task-removed' || reason === 'queue-cleared') onBuildsGivenUp(scope.villageId);
    },
    getSelectedGameWorldUrl,
    isBuildGoldOn: gold.isBuildGoldOn,
    // Snapshots are looked up by village id alone, so the server key decides whether the one found
    // belongs to the requested world. A mismatch gives an empty list rather than another world's
    // buildings.
    getBuildings({ serverHost, villageId }) {
      const snapshot = snapshotStore.getLatestBuildingSnapshot(villageId);
      return snapshot?.serverKey === resolveServerKey(serverHost) ? snapshot.mainBuildingSlots : [];
    },
  });
  const readBuildStatus = createBuildStatus({
    getSelectedGameWorldUrl,
    snapshotStore,
    readOuts,
    runtime,
    // Reports the switch alone, so status can show building as on while the bot stands still.
    isBuildEnabled: () => switches.isOn('build'),
    getBuildGoldFinishDecisions: gold.getBuildGoldFinishDecisions,
    // A wake time means something only while the worker may act; otherwise null is reported, even
    // if the scheduler still holds a time.
    getBuildNextWake: () => (isWorking() ? scheduler.getNextWake() : null),
  });

  /** The status section alone, without the rest of a snapshot. */
  const getBuildStatus = (): BuildStatus =>
    readBuildStatus({ villages: villages.listVillages(), generatedAt: Date.now() });

  // The first group of fields is what the frames collect; those after the blank line are for other
  // modules and are kept in the type by defineModule.
  return defineModule({
    switches: {
      build: {
        // Switching on needs only a wake. Switching off drops the next prices of all villages and
        // reports the builds as given up without a village id, which means everywhere.
        onSwitched(isOn) {
          if (isOn) return requestBuildWake('build-enabled');
          nextBuildCosts.clearAllNextBuildCosts();
          onBuildsGivenUp();
        },
      },
    },
    workers: [
      {
        name: 'build',
        // The loop is given the module's gate alone, whereas the runtime inside it also asks
        // whether the bot runs.
        start: (page, { signal }) =>
          game.runAutonomousWorker({
            name: BUILD_WORKER_NAME,
            page,
            signal,
            scheduler,
            isEnabled: isExecutionEnabled,
            // Returns the idle range, so an otherwise undisturbed worker still comes round to
            // renew prices.
            getInterval: () => IDLE_PASS_MINUTES,
            runCycle: runtime.runBuildQueueCycle,
            longBreakModule: 'build',
            telemetryModuleKey: BUILD_TELEMETRY_KEY,
          }),
        // Clears the runtime's memory and the scheduler's pause together, so a new start does not
        // inherit a pause from the last run.
        reset() {
          runtime.startAfresh();
          scheduler.notePaused(null);
        },
      },
    ],
    status: { build: readBuildStatus },
    commands: {
      'build.toggle': controls.moduleCommands.toggleBuildEnabledCommand,
      'build.snapshot.refresh': createBuildSnapshotRefreshCommand(runtime.runBuildSnapshotRefreshQueueCycle),
    },
    operations: {
      deleteBotBuildTask: queue.deleteBotBuildTaskCommand,
      forceDeleteBotBuildTask: queue.forceDeleteBotBuildTaskCommand,
      resumeBotBuildTask: queue.resumeBotBuildTaskCommand,
      setBotBuildQueueOrderMode: queue.setBuildQueueOrderModeCommand,
      setBotBuildTaskFinishWithGold: queue.setBotBuildTaskFinishWithGoldCommand,
      clearBotBuildQueue: queue.clearBotBuildQueueCommand,
      getBuildGoldSettings: gold.getBuildGoldSettingsCommand,
      setBuildGoldSettings: gold.saveBuildGoldSettingsCommand,
    },
    // No scope is given, since a changed list may concern more than one village.
    onVillageListChanged: () => requestBuildWake('settings-changed'),
    onVillageSettingsChanged({ villageId }) {
      const serverHost = getSelectedGameWorldUrl();
      // A scoped wake needs a world beside the village. Before one is selected there is nothing to
      // address, and the change passes without a wake.
      if (serverHost) requestBuildWake('settings-changed', { serverHost, villageId });
    },
    forgetVillage: [
      buildTasksRemovalStep(taskStore),
      buildSnapshotRemovalStep((villageId) => {
        // The runtime keeps its own knowledge of a village beside the store, so both must let go;
        // the step's result is the store's alone.
        runtime.forgetVillage(villageId);
        return snapshotStore.forgetVillageBuildingSnapshot(villageId);
      }),
    ],

    taskStore,
    readOuts,
    snapshotStore,
    observePassiveVillagePage,
    requestBuildWake,
    getTribeId,
    getNextBuildCost: nextBuildCosts.getNextBuildCost,
    noteVillageResourcesChanged: runtime.noteVillageResourcesChanged,
    getBuildStatus,
    // Each call works out the build status of all villages and picks one from it. For ten villages
    // in a loop that means ten full statuses, so take getBuildStatus once there instead. An
    // unknown village gives null.
    getReconciledState: (villageId: string) => getBuildStatus().reconciledStateByVillageId[villageId] ?? null,
  });
}
