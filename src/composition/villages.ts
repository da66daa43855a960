/*
 * Ties together what is known of the account's villages. An observation of the live page enters
 * through recordObservation, is stored and published, updates the tribe and reaches the
 * reconciler, which works on the config and the village store and tells the modules of list
 * changes. Capital checks use the same reconciler and live status, so a proven capital goes the
 * same way. Other modules are reached through getModules only when something happens, since they
 * need not exist yet during composition. The returned module adds the worker, commands and
 * reactions to this, along with the readings that other parts ask for.
 */
import { createCapitalCommand } from '../control/capitalCommand.ts';
import { createLiveStatusCommands } from '../control/liveStatusCommands.ts';
import { createVillageSettingsCommands } from '../control/settings/villageSettingsCommands.ts';
import { createLiveStatus } from '../control/status/liveStatus.ts';
import { createVillagesStatus } from '../control/status/villagesStatus.ts';
import { pageReservationGate } from '../core/reservationGate.ts';
import { createLiveStatusRuntime } from '../modules/liveStatus/liveStatusRuntime.ts';
import { createLiveStatusStore } from '../modules/liveStatus/liveStatusStore.ts';
import { createMilitarySection } from '../modules/settingsTransfer/shared/militarySection.ts';
import { SETTINGS_ROOT, VILLAGES_ROOT } from '../modules/storage/dataRoots.ts';
import { storagePersistencePolicy } from '../modules/storage/persistencePolicy.ts';
import { createAccountTribeStore } from '../modules/villages/accountTribe.ts';
import { createCapitalCheckRuntime } from '../modules/villages/capitalCheck.ts';
import { createObservedTribeRecorder } from '../modules/villages/observedTribe.ts';
import type { TrainingBuildingStates } from '../modules/villages/obsoleteTraining.ts';
import { createProvenCapital } from '../modules/villages/provenCapital.ts';
import { createSessionClock } from '../modules/villages/sessionClock.ts';
import { createVillageDataRemoval } from '../modules/villages/villageDataRemoval.ts';
import { isHidden } from '../modules/villages/villageListMerge.ts';
import { createVillageReconciler } from '../modules/villages/villageReconciler.ts';
import { createVillageSettings } from '../modules/villages/villageSettings.ts';
import { createVillageStore } from '../modules/villages/villageStore.ts';
import {
  createVillageSwitchObserver,
  type VillageSwitchObserverDeps,
} from '../modules/villages/villageSwitchObserver.ts';
import { createVillageSync } from '../modules/villages/villageSync.ts';
import { letGo } from '../utils/letGo.ts';
import { readOr } from '../utils/readOr.ts';
import { type BotModule, defineModule } from './botModule.ts';
import type { Controls } from './controls.ts';
import type { Foundation } from './foundation.ts';
import type { Game } from './game.ts';
import type { Hub } from './hub.ts';

export type Villages = ReturnType<typeof composeVillages>;

export type VillagesSurroundings = {
  foundation: Foundation;
  controls: Controls;
  hub: Hub;
  game: Game;
  /**
   * Asked at each event and not kept, so every module known by then is told.
   */
  getModules: () => readonly BotModule[];
  getTrainingBuildingStates: () => TrainingBuildingStates;
  observePassiveVillagePage: VillageSwitchObserverDeps['observePassiveVillagePage'];
};

/** The account's villages: their list and settings, the capital, and what the page shows of them from minute to minute. */
export function composeVillages(surroundings: VillagesSurroundings) {
  // The hub is left out here on purpose of timing: it is read from surroundings when an
  // observation comes in.
  const { foundation, controls, game, getModules, getTrainingBuildingStates, observePassiveVillagePage } = surroundings;
  const { config, runtimeState, isBotRunning, inspectionMode, longBreaks, getSelectedGameWorldUrl } = foundation;
  const { browser, navigation } = game;

  const store = createVillageStore({
    folder: VILLAGES_ROOT.resolveActiveRoot,
    getSelectedGameWorldUrl,
  });
  const tribes = createAccountTribeStore({
    folder: SETTINGS_ROOT.resolveActiveRoot,
    getSelectedGameWorldUrl,
  });
  const { persistObservedAccountTribe, doubtTribe } = createObservedTribeRecorder({ tribes, getSelectedGameWorldUrl });
  // Saving a selected world puts the recorded tribe in doubt, because it may belong to another
  // account.
  foundation.selectedWorldStore.onSaved(doubtTribe);
  // Shared by the reconciler and the village sync, so a new round reaches the modules alike
  // whichever of them notices it.
  const onNewRound = () => {
    for (const module of getModules()) module.onNewRound?.();
  };
  const { forgetVillageData } = createVillageDataRemoval({
    // Modules without such steps count as an empty list; the steps of the others are joined in
    // module order.
    getSteps: () => getModules().flatMap(({ forgetVillage = [] }) => forgetVillage),
  });
  const reconciler = createVillageReconciler({
    config,
    store,
    isReady: runtimeState.isVillagesReady,
    forgetVillageData,
    // Both must hold: storage may be written and no inspection is running. Otherwise the data of
    // vanished villages stays.
    canForgetVillages: () => !storagePersistencePolicy.isPersistenceBlocked() && !inspectionMode.isActive(),
    // The new round is announced before the list changes, so modules have dropped the old round's
    // data when they hear of the new villages.
    onListChanged(changes, isNewRound) {
      if (isNewRound) onNewRound();
      for (const module of getModules()) module.onVillageListChanged?.(changes);
    },
  });

  const liveStatusStore = createLiveStatusStore();
  const liveStatus = createLiveStatusRuntime({
    store: {
      ...liveStatusStore,
      // Wraps the store's own method and must stay after the spread to take effect. The store
      // records first, so whatever the later steps trigger already reads the new state; the caller
      // still gets the store's answer.
      recordObservation(observation) {
        const recorded = liveStatusStore.recordObservation(observation);
        surroundings.hub.publishers.publishLiveStatusObservation(observation);
        persistObservedAccountTribe(observation);
        reconciler.observe(observation);
        return recorded;
      },
    },
    getPage: browser.getTravianPage,
    // Gives the first reason that applies: a stopped bot is reported as such even when the
    // villages are not ready either.
    canRead() {
      if (!isBotRunning()) return { ok: false, reason: 'bot-not-running' };
      return runtimeState.isVillagesReady() ? { ok: true } : { ok: false, reason: 'villages-not-ready' };
    },
    isOnBreak: longBreaks.isOnLongBreak,
    switchVillage: navigation.switchVillage,
    observePassiveVillagePage,
    getSelectedGameWorldUrl,
    canStartPageHold: pageReservationGate.forKey('LIVE_STATUS'),
  });

  // Discovery and application come as a pair, and both are handed to the capital check below.
  const { discoverCapitalAgainstLiveVillages, applyProvenCapital } = createProvenCapital({
    config,
    discoverCapital: navigation.discoverCapitalVillageId,
    observeLoadedPage: liveStatus.observeLoadedPage,
    reconcileLatest: reconciler.reconcileLatest,
  });
  const sessionClock = createSessionClock();
  // The clock hears of every lifecycle transition from here on, and the live status commands read
  // the session from it.
  runtimeState.onTransition(sessionClock.onLifecycleState);

  const { observeAfterSwitch } = createVillageSwitchObserver({
    observePassiveVillagePage,
    observeLoadedPage: liveStatus.observeLoadedPage,
  });

  const capitalCheck = createCapitalCheckRuntime({
    discoverCapital: discoverCapitalAgainstLiveVillages,
    applyProvenCapital,
    getSelectedGameWorldUrl,
    canStartPageHold: pageReservationGate.forKey('VILLAGE_CAPITAL'),
  });
  // One command with two callers: the owner's refresh, and the reaction to a list without a
  // capital.
  const refreshCapital = createCapitalCommand(capitalCheck);
  const live = createLiveStatusCommands({
    config,
    runtimeState,
    longBreaks,
    liveStatus,
    sessionClock,
    villageReconciler: reconciler,
  });

  const villageSettings = createVillageSettings({
    config,
    store,
    getTrainingBuildingStates,
    // Passed on to whichever modules listen, in their order.
    onSettingsChanged(change) {
      for (const module of getModules()) module.onVillageSettingsChanged?.(change);
    },
  });
  // Used for the status section and also returned, so both show the same list.
  const listVillages = createVillagesStatus(villageSettings);
  const settingsCommands = createVillageSettingsCommands({
    config,
    runtimeState,
    settings: villageSettings,
    buildControlStatusSnapshot: controls.getStatusSnapshot,
    ...controls.settingsGates,
  });

  /** Before the bot has played, those that it knew last time. */
  function getOwnVillages() {
    // Hidden villages do not count: of three with one hidden, two are returned. If none is left,
    // the stored list is used instead, with an empty list as the fallback for the read.
    const present = config.villages.filter((village) => !isHidden(village));
    return present.length > 0 ? present : readOr(store.loadPersistedVillages, []);
  }

  return defineModule({
    workers: [
      {
        name: 'liveStatus',
        // The signal ends the run; the second function lets the game's platform pause the
        // interval.
        start: (_, { signal }) =>
          liveStatus.run({ signal, isIntervalPaused: game.platformGameplay.isLiveStatusIntervalPaused }),
        runsInInspection: true,
        // The capital check has no worker of its own, so its queue is cleared along with the live
        // status.
        reset() {
          liveStatus.liveStatusActionQueue.clear();
          capitalCheck.capitalCheckActionQueue.clear();
        },
      },
    ],
    status: {
      villages: listVillages,
      liveStatus: createLiveStatus(live.getLiveStatusProjection),
    },
    commands: { 'villages.capital.refresh': refreshCapital },
    operations: {
      updateVillageMilitarySettings: settingsCommands.updateVillageSettingsCommand,
      selectLiveStatusVillage: liveStatus.selectVillage,
      refreshLiveStatus: live.refreshLiveStatusCommand,
    },
    sharedSection: createMilitarySection(villageSettings),
    onOwnerStart: villageSettings.followStored,
    // Assigns a new array instead of emptying the old one, so code must read config.villages
    // afresh. Until villages are seen, getOwnVillages falls back to the store.
    onWorldSelected() {
      // The villages of the world before must not be taken for this one's.
      config.villages = [];
    },
    onNewRound: doubtTribe,
    // A hidden capital counts as lost, and so does an empty list, since some() is false for it.
    // The refresh is not awaited, and it is left out during inspection.
    onVillageListChanged() {
      const isCapitalLost = !config.villages.some((village) => village.isCapital && !isHidden(village));
      if (isCapitalLost && !inspectionMode.isActive()) letGo(refreshCapital(browser.getTravianPage()));
    },

    listVillages,
    getOwnVillages,
    liveStatus,
    recordNetCrop: liveStatusStore.recordNetCrop,
    getNetCrop: liveStatusStore.getNetCrop,
    observeAfterSwitch,
    villageSync: createVillageSync({
      config,
      store,
      readSidebar: navigation.readSidebar,
      discoverCapital: navigation.discoverCapitalVillageId,
      reconciler,
      onNewRound,
    }),
    getActiveVillageId: liveStatusStore.getActiveVillageId,
    // Null as long as no tribe has been seen on the page.
    getSeenTribeId: () => liveStatusStore.getProjection().account.tribe.value?.id ?? null,
    // A stale reading becomes null, meaning not known; a fresh false stays false, so callers must
    // tell the two apart.
    getSeenPlusActive() {
      const { value, stale } = liveStatusStore.getProjection().account.plusActive;
      return stale ? null : value;
    },
    readAccountTribe: tribes.readAccountTribe,
    recordAccountTribe: tribes.recordAccountTribe,
    isLongBreakActiveNow: live.isLongBreakActiveNow,
    executeVillageSettingsUpdateCommand: settingsCommands.executeVillageSettingsUpdateCommand,
  });
}
