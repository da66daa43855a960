/*
 * Wires the market module, which sends deliveries and places offers. Stored settings are applied
 * to config before the runtime is built on that same config. The runtime borrows from the other
 * modules: building for page observation and build status, military for the troop wait, defence
 * for attack groups and owner messages, and the hub for shared readings. In return it wakes the
 * build worker after a delivery and publishes what it read on the marketplace. No switch is
 * declared here, so the module is turned on and off through its settings alone.
 */
import { createMarketSettingsSection } from '../control/settings/marketSettingsSection.ts';
import { createSettingsCommands } from '../control/settings/settingsCommands.ts';
import { pageLock } from '../core/pageLock.ts';
import { pageReservationGate } from '../core/reservationGate.ts';
import { createMarketJournalStore } from '../modules/market/journal/journalStore.ts';
import { createMarketOffers } from '../modules/market/offers/marketOffers.ts';
import { offerTabOn } from '../modules/market/offers/tab/offerTab.ts';
import { createMarketNavigation } from '../modules/market/page/marketNavigation.ts';
import { createMarketRuntime } from '../modules/market/runtime/marketRuntime.ts';
import { sendFormOn } from '../modules/market/send/sendForm.ts';
import { createMarketSettings } from '../modules/market/settings/marketSettings.ts';
import { createMarketSection } from '../modules/settingsTransfer/shared/recordSections.ts';
import { MARKET_ROOT, SETTINGS_ROOT } from '../modules/storage/dataRoots.ts';
import { settingsRemovalStep } from '../modules/villages/villageDataRemovalSteps.ts';
import { readOr } from '../utils/readOr.ts';
import { defineModule } from './botModule.ts';
import type { Building } from './building.ts';
import type { Controls } from './controls.ts';
import type { Defence } from './defence.ts';
import type { Foundation } from './foundation.ts';
import type { Game } from './game.ts';
import type { Hub } from './hub.ts';
import type { Military } from './military.ts';
import type { Villages } from './villages.ts';

/**
 * Building, military and defence must be composed before the market, because their functions are
 * handed straight to the runtime while it is being created.
 */
export type MarketSurroundings = {
  foundation: Foundation;
  controls: Controls;
  hub: Hub;
  game: Game;
  villages: Villages;
  building: Building;
  military: Military;
  defence: Defence;
};

/** Moves resources between the villages and places offers. Its settings switch it; Stop All does not. */
export function composeMarket({
  foundation,
  controls,
  hub,
  game,
  villages,
  building,
  military,
  defence,
}: MarketSurroundings) {
  const { config, switches, runtimeState } = foundation;
  const { navigation, session } = game;
  const { settingsGates } = controls;

  const settings = createMarketSettings(SETTINGS_ROOT.resolveActiveRoot);
  // Must come before the runtime and the settings section, which both receive this config object;
  // otherwise they would be created on a config without the stored market settings.
  settings.applyTo(config);
  const runtime = createMarketRuntime({
    config,
    pageLock,
    sendFormOn,
    isExecutionAllowed: foundation.isExecutionAllowed,
    isBotRunning: foundation.isBotRunning,
    isVillagesReady: runtimeState.isVillagesReady,
    journalStore: createMarketJournalStore({
      folder: MARKET_ROOT.resolveActiveRoot,
      getSelectedGameWorldUrl: foundation.getSelectedGameWorldUrl,
    }),
    // The runtime supplies the context and decides when the offers object is made; only the way to
    // reach the offer tab is fixed here.
    createOffers: (context) => createMarketOffers(context, offerTabOn),
    canStartPageHold: pageReservationGate.forKey('MARKET'),
    runAutonomousWorker: game.runAutonomousWorker,
    ensureSession: (page, workerName) => session.ensureWorkerSession(page, workerName, session.runLoginFlow),
    activateVillageForWorker: navigation.activateVillageForWorker,
    marketNavigation: createMarketNavigation(navigation),
    // Two observers see the same loaded page, one after the other. The building observer is
    // awaited first, and if it throws, the live status is not read and the error reaches the
    // runtime. The answer is only the village from the live observation, or null when there was no
    // observation or it held no village.
    async observeLoadedVillagePage(page, options) {
      await building.observePassiveVillagePage(page, options);
      return (await villages.liveStatus.observeLoadedPage(page, options)).observation?.village ?? null;
    },
    getVillageSnapshot: villages.liveStatus.store.getVillageSnapshot,
    getBuildStatus: building.getBuildStatus,
    // The military answer is an object; the market needs only its wait flag, so the other details
    // stop here.
    isBuildWaitingForTroops: (village) => military.troopWait.shouldBuildWaitForTroops(village).wait,
    getAttackGroupsRaw: defence.getAttackGroupsRaw,
    isAttackDetectionEnabled: switches.MODULE_EXECUTION_GATES.attackDetection,
    readDataHub: hub.reader.read,
    notify: defence.sendOwnerMessage,
    // Arriving resources can make a build affordable, so each reported delivery asks the build
    // worker to wake, with the reason attached.
    onDeliverySent: () => building.requestBuildWake('delivery-sent'),
    onMarketplaceRead: hub.publishers.publishMarketplace,
    onVillageVisitEnded: foundation.villageVisits.noteVisitEnded,
  });

  // The section gets the settings store and the live config together, plus the readiness check,
  // and the get, update and reset operations below are all made from this one section.
  const section = createMarketSettingsSection({ settings, config, isVillagesReady: runtimeState.isVillagesReady });
  const settingsCommands = createSettingsCommands(section, settingsGates);

  return defineModule({
    workers: [{ name: 'market', start: runtime.startMarketRuntime, reset: () => runtime.marketActionQueue.clear() }],
    status: { market: () => readOr(runtime.getMarketSnapshot, null) },
    commands: { 'market.run-now': runtime.runMarketCycleNow },
    operations: {
      getMarketSettings: settingsCommands.get,
      setMarketSettings: settingsCommands.update,
      resetMarketSettings: settingsCommands.reset,
      // Options may be left out altogether; the limit is then undefined and the runtime decides
      // how much to list.
      getMarketStatus: (options) => ({ success: true, status: runtime.getMarketStatus({ limit: options?.limit }) }),
    },
    sharedSection: createMarketSection(settings, config),
    // When the owner starts the bot, the stored settings are followed into the same config object
    // that the runtime already holds.
    onOwnerStart: () => settings.followStored(config),
    forgetVillage: [
      settingsRemovalStep('market', {
        // Asked when a village is being removed, not at composition, since shared mode can change
        // while the program runs.
        isShared: () => settingsGates.shared.isSharedModeActive(),
        inspect: settings.inspectMarketVillage,
        // Forgetting gets the live config as well as the village id, so that the running
        // configuration can be dealt with together with the stored settings.
        forget: (villageId) => settings.forgetMarketVillage(villageId, config),
      }),
    ],

    getActiveDeliveries: runtime.getActiveDeliveries,
  });
}
