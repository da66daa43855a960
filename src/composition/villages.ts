import { pageReservationGate } from '../core/reservationGate.ts';
import { createLiveStatusRuntime } from '../modules/liveStatus/liveStatusRuntime.ts';
import { createLiveStatusStore } from '../modules/liveStatus/liveStatusStore.ts';
import { SETTINGS_ROOT, VILLAGES_ROOT } from '../modules/storage/dataRoots.ts';
import { storagePersistencePolicy } from '../modules/storage/persistencePolicy.ts';
import { createAccountTribeStore } from '../modules/villages/accountTribe.ts';
import { createCapitalCheckRuntime } from '../modules/villages/capitalCheck.ts';
import { createObservedTribeRecorder } from '../modules/villages/observedTribe.ts';
import { createProvenCapital } from '../modules/villages/provenCapital.ts';
import { createSessionClock } from '../modules/villages/sessionClock.ts';
import { createVillageDataRemoval } from '../modules/villages/villageDataRemoval.ts';
import { buildVillageDataRemovalSteps } from '../modules/villages/villageDataRemovalSteps.ts';
import { createVillageReconciler } from '../modules/villages/villageReconciler.ts';
import { createVillageSettings } from '../modules/villages/villageSettings.ts';
import { createVillageStore } from '../modules/villages/villageStore.ts';
import { createVillageSwitchObserver } from '../modules/villages/villageSwitchObserver.ts';
import { createVillageSync } from '../modules/villages/villageSync.ts';
import type { Foundation } from './foundation.ts';
import type { Game } from './game.ts';

export type Villages = ReturnType<typeof composeVillages>;

export type VillagesSurroundings = Pick<
  Foundation & Game,
  | 'config'
  | 'runtimeState'
  | 'isBotRunning'
  | 'inspectionMode'
  | 'longBreaks'
  | 'getSelectedGameWorldUrl'
  | 'navigation'
> & { browser: Pick<Game['browser'], 'getTravianPage'> };

/** The account's villages: their list and settings, the capital, and what the page shows of them from minute to minute. */
export function composeVillages(surroundings: VillagesSurroundings) {
  const { config, runtimeState, isBotRunning, inspectionMode, longBreaks, browser, navigation } = surroundings;
  const { getSelectedGameWorldUrl } = surroundings;

  const store = createVillageStore({
    folder: VILLAGES_ROOT.resolveActiveRoot,
    resolveSelectedGameWorldUrl: getSelectedGameWorldUrl,
  });
  const tribes = createAccountTribeStore({
    folder: SETTINGS_ROOT.resolveActiveRoot,
    resolveSelectedGameWorldUrl: getSelectedGameWorldUrl,
  });
  const recordTribe = createObservedTribeRecorder({ ...tribes, resolveSelectedGameWorldUrl: getSelectedGameWorldUrl });
  // A module that keeps something of each village hands its store in here.
  const { forgetVillageData } = createVillageDataRemoval({ steps: buildVillageDataRemovalSteps({ config }) });
  const reconciler = createVillageReconciler({
    config,
    store,
    isReady: runtimeState.isVillagesReady,
    forgetVillageData,
    canForgetVillages: () => !storagePersistencePolicy.isPersistenceBlocked() && !inspectionMode.isActive(),
  });

  const liveStatusStore = createLiveStatusStore();
  const liveStatus = createLiveStatusRuntime({
    store: {
      ...liveStatusStore,
      recordObservation(observation) {
        const recorded = liveStatusStore.recordObservation(observation);
        recordTribe(observation);
        reconciler.observe(observation);
        return recorded;
      },
    },
    getPage: browser.getTravianPage,
    canRead() {
      if (!isBotRunning()) return { ok: false, reason: 'bot-not-running' };
      return runtimeState.isVillagesReady() ? { ok: true } : { ok: false, reason: 'villages-not-ready' };
    },
    isOnBreak: longBreaks.isOnLongBreak,
    switchVillage: navigation.switchVillage,
    resolveServerHost: getSelectedGameWorldUrl,
    canStartPageHold: pageReservationGate.forKey('LIVE_STATUS'),
  });

  const { discoverCapitalAgainstLiveVillages, applyProvenCapital } = createProvenCapital({
    config,
    discoverCapital: navigation.discoverCapitalVillageId,
    observeLoadedPage: liveStatus.observeLoadedPage,
    reconcileLatest: reconciler.reconcileLatest,
  });
  const sessionClock = createSessionClock();
  runtimeState.onTransition(sessionClock.onLifecycleState);

  const { observeAfterSwitch } = createVillageSwitchObserver({
    observePassiveVillagePage: async () => null,
    observeLoadedPage: liveStatus.observeLoadedPage,
  });

  return {
    observeAfterSwitch,
    villageSettings: createVillageSettings({ config, store }),
    villageReconciler: reconciler,
    villageSync: createVillageSync({
      config,
      store,
      readSidebar: navigation.readSidebar,
      discoverCapital: navigation.discoverCapitalVillageId,
      reconciler,
    }),
    capitalCheck: createCapitalCheckRuntime({
      discoverCapital: discoverCapitalAgainstLiveVillages,
      applyProvenCapital,
      resolveWorldKey: getSelectedGameWorldUrl,
      canStartPageHold: pageReservationGate.forKey('VILLAGE_CAPITAL'),
    }),
    liveStatus,
    sessionClock,
    readAccountTribe: tribes.readAccountTribe,
  };
}
