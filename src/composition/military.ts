/*
 * Wires troop training: a store of building states, a wake scheduler, and the runtime that runs
 * the training queue. The states are the shared ground, read by the runtime, the troop wait, the
 * editor data and the village removal step. Changes from outside, such as new settings, village
 * visits, the switch or given-up builds, reach the worker as wake requests on one scheduler. Other
 * modules get the troop wait to learn whether a build should hold back for troops, and the states
 * themselves.
 */
import { getTimingInterval } from '../config/config.ts';
import { createMilitaryEditorDataCommand } from '../control/militaryEditorData.ts';
import { createMilitaryStatus } from '../control/status/militaryStatus.ts';
import { pageLock } from '../core/pageLock.ts';
import { pageReservationGate } from '../core/reservationGate.ts';
import type { TroopWaitSource } from '../modules/economy/worker/workerDeps.ts';
import { MILITARY_WORKER_NAME } from '../modules/military/militaryLog.ts';
import { createTrainingPageSide } from '../modules/military/page/pageSide.ts';
import { shouldBuildWaitForTroops } from '../modules/military/plan/troopWait.ts';
import { createBuildingStateStore } from '../modules/military/state/buildingStateStore.ts';
import { withdrawPauseAlerts } from '../modules/military/state/pauseSignals.ts';
import { createMilitaryRuntime } from '../modules/military/worker/militaryRuntime.ts';
import {
  bringWaitingOrdersForward,
  clearMilitaryBuildingPauses,
  createSettingsWakes,
} from '../modules/military/worker/ownerChanges.ts';
import { MILITARY_MODULE } from '../modules/military/worker/runtimeDeps.ts';
import { createMilitaryWakeScheduler } from '../modules/military/worker/wakeScheduler.ts';
import { MILITARY_ROOT } from '../modules/storage/dataRoots.ts';
import { militaryStateRemovalStep } from '../modules/villages/villageDataRemovalSteps.ts';
import { buildingStateKey } from '../modules/villages/villageMilitary.ts';
import { defineModule } from './botModule.ts';
import type { Building } from './building.ts';
import type { Controls } from './controls.ts';
import type { Foundation } from './foundation.ts';
import type { Game } from './game.ts';
import type { Hub } from './hub.ts';
import type { Villages } from './villages.ts';

export type Military = ReturnType<typeof composeMilitary>;

/**
 * The building module has to exist before this one, since its observer and its next build cost go
 * into the runtime. The reverse link, where builds wait for troops, is offered through the
 * returned troopWait.
 */
export type MilitarySurroundings = {
  foundation: Foundation;
  controls: Controls;
  hub: Hub;
  game: Game;
  villages: Villages;
  building: Building;
};

/** Trains troops. */
export function composeMilitary({ foundation, controls, hub, game, villages, building }: MilitarySurroundings) {
  const { config, switches, isBotRunning, longBreaks } = foundation;
  const { navigation, session } = game;
  const isExecutionEnabled = switches.MODULE_EXECUTION_GATES.military;

  // One store for the whole module. Folder and world are passed as functions, so the store can ask
  // for the current ones rather than keep those known at composition.
  const states = createBuildingStateStore({
    folder: MILITARY_ROOT.resolveActiveRoot,
    getSelectedGameWorldUrl: foundation.getSelectedGameWorldUrl,
  });
  const scheduler = createMilitaryWakeScheduler({ config, isMilitaryActive: isExecutionEnabled });
  // Wakes caused by settings go through this wrapper, so that withOneMilitaryWake, returned below,
  // can gather several changes under one wake. The wrapper knows only how to ask for a wake, not
  // the scheduler itself.
  const settingsWakes = createSettingsWakes(() => scheduler.requestWake('settings-changed'));
  const runtime = createMilitaryRuntime({
    config,
    states,
    navigation,
    pageLock,
    isBotRunning,
    getIsMilitaryEnabled: isExecutionEnabled,
    getIsBuildEnabled: switches.MODULE_EXECUTION_GATES.build,
    ensureSession: (page, workerName) => session.ensureWorkerSession(page, workerName, session.runLoginFlow),
    // A page side is made for the page it is given, so the runtime can work with whichever page
    // the worker holds at that time.
    pageSideOf: (page) => createTrainingPageSide(page, navigation),
    canStartPageHold: pageReservationGate.forKey('MILITARY'),
    observePassiveVillagePage: building.observePassiveVillagePage,
    getNextBuildCost: building.getNextBuildCost,
    getNetCrop: villages.getNetCrop,
    getActiveVillageIdHint: villages.getActiveVillageId,
    recordAccountTribe: villages.recordAccountTribe,
    healthRecorder: hub.healthRecorder,
    usage: hub.usage,
    readDataHub: hub.reader.read,
    onTrainingPageRead: hub.publishers.publishTrainingPage,
    villageVisitCoordinator: foundation.villageVisits,
    // The runtime never touches the scheduler directly for visits; it asks through this function,
    // and the reason travels with the request.
    requestVillageVisitWake: () => scheduler.requestWake('village-visit'),
    // Narrowed to the military module's key, so the question is asked about this module's break.
    isOnMilitaryLongBreak: () => longBreaks.isOnLongBreak({ module: MILITARY_MODULE }),
  });

  // States and clock are read anew on every call and nothing is cached, so a build decision
  // reflects the training state at that moment. With the execution gate closed, the rule is told
  // that military is disabled.
  const troopWait: TroopWaitSource = {
    shouldBuildWaitForTroops: (village) =>
      shouldBuildWaitForTroops(config, village, {
        isMilitaryEnabled: isExecutionEnabled(),
        states: states.readAllBuildingStates(),
        nowMs: Date.now(),
      }),
    // The key parts are passed on unchanged to buildingStateKey. A missing buildings map, an
    // unknown key and a building without a schedule all give null, so callers can't tell these
    // cases apart.
    getTrainingSchedule: (...key) =>
      states.readAllBuildingStates().buildings?.[buildingStateKey(...key)]?.schedule ?? null,
  };

  return defineModule({
    switches: {
      military: {
        // Switching on wakes the worker at once instead of leaving it to the next interval.
        // Switching off clears the building pauses, so old pauses don't greet the owner when
        // training is switched on again.
        onSwitched: (isOn) => (isOn ? scheduler.requestWake('military-enabled') : clearMilitaryBuildingPauses(states)),
      },
    },
    workers: [
      {
        name: 'military',
        // The scheduler is passed to the loop so that wake requests can reach it, and the
        // scheduler also answers whether the worker is enabled. The gate isn't passed here because
        // the scheduler already received it when it was created.
        start: (page, { signal }) =>
          game.runAutonomousWorker({
            name: MILITARY_WORKER_NAME,
            page,
            signal,
            scheduler,
            isEnabled: scheduler.isWorkerEnabled,
            // Read from config on each call, so a changed interval counts the next time the loop
            // asks.
            getInterval: () => getTimingInterval(config, 'militaryCheckInterval'),
            runCycle: runtime.runMilitaryQueueCycle,
            longBreakModule: MILITARY_MODULE,
            telemetryModuleKey: MILITARY_MODULE,
          }),
        // Both halves are needed: clearing the queue drops the pending actions, and the null note
        // tells the scheduler that no pause holds any more.
        reset() {
          runtime.militaryActionQueue.clear();
          scheduler.notePaused(null);
        },
      },
    ],
    status: {
      military: createMilitaryStatus({
        isMilitaryEnabled: () => switches.isOn('military'),
        // A next wake is shown only while the bot runs and the gate is open; otherwise the status
        // gets null, even if the scheduler still holds a time. The enabled flag above follows the
        // switch alone, so the status can say enabled without a next wake.
        getMilitaryNextWake: () => (isBotRunning() && isExecutionEnabled() ? scheduler.getNextWake() : null),
      }),
    },
    commands: { 'military.toggle': controls.moduleCommands.toggleMilitaryEnabledCommand },
    operations: {
      getMilitaryEditorData: createMilitaryEditorDataCommand({
        config,
        readAllBuildingStates: states.readAllBuildingStates,
        getSeenTribeId: villages.getSeenTribeId,
        getStoredTribeId: building.getTribeId,
      }),
    },
    onWorldSelected: withdrawPauseAlerts,
    // Goes straight to the scheduler and not through the settings wrapper, as no single village is
    // concerned.
    onVillageListChanged: () => scheduler.requestWake('settings-changed'),
    // Changes that don't touch training are ignored. The village is looked up in the live config,
    // and an id that isn't there is passed on as undefined.
    onVillageSettingsChanged({ villageId, concernsTraining }) {
      if (concernsTraining) settingsWakes.noteSettingsChanged(config.villages.find(({ id }) => id === villageId));
    },
    forgetVillage: [militaryStateRemovalStep(states)],

    trainingBuildingStates: states,
    troopWait,
    withOneMilitaryWake: settingsWakes.withOneMilitaryWake,
    /** The owner has given up builds, in one village or in all. */
    noteBuildsGivenUp(villageId?: string): void {
      // Without an id every village stays in. With villages 1 and 2 and the id 2, only the second
      // remains; an unknown id leaves an empty list. The worker is woken only if
      // bringWaitingOrdersForward reports a change. The local name hides the villages module
      // inside this function.
      const villages = config.villages.filter(({ id }) => villageId === undefined || id === villageId);
      if (bringWaitingOrdersForward(villages, states)) scheduler.requestWake('settings-changed');
    },
  });
}
