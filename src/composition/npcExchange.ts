/*
 * Wires the exchange with the game's merchant, both on the owner's command and on its own.
 * Settings are applied to config first, then the runtime is built with the gold books: the ledger
 * for this module, the common journal and the daily cap. Each finished exchange tells the building
 * module that the village's resources changed. The manual read-out and the automatic snapshot both
 * come from the one runtime, and the commands answer with them so the screen shows the state after
 * the action.
 */
import { createNpcExchangeReadOut } from '../control/npcExchangeReadOut.ts';
import { createNpcSettingsSection } from '../control/settings/npcSettingsSection.ts';
import { createSettingsCommands } from '../control/settings/settingsCommands.ts';
import { pageReservationGate } from '../core/reservationGate.ts';
import { createNpcExchangeRuntime } from '../modules/npcExchange/npcExchangeRuntime.ts';
import { createNpcSettings } from '../modules/npcExchange/settings/npcSettings.ts';
import { createNpcExchangeSection } from '../modules/settingsTransfer/portable/flatSections.ts';
import { SETTINGS_ROOT } from '../modules/storage/dataRoots.ts';
import { defineModule } from './botModule.ts';
import type { Building } from './building.ts';
import type { Controls } from './controls.ts';
import type { Foundation } from './foundation.ts';
import type { Game } from './game.ts';
import type { Gold } from './gold.ts';
import type { Hub } from './hub.ts';
import type { Villages } from './villages.ts';

/**
 * Gold is composed outside and handed in, so the journal used here is the same one that the other
 * gold spenders write to.
 */
export type NpcExchangeSurroundings = {
  foundation: Foundation;
  controls: Controls;
  hub: Hub;
  game: Game;
  villages: Villages;
  building: Building;
  gold: Gold;
};

/** Trades the capital's resources with the game's merchant. */
export function composeNpcExchange(surroundings: NpcExchangeSurroundings) {
  const { foundation, controls, hub, game, villages, building, gold } = surroundings;
  const { config, switches, runtimeState, isBotRunning, getSelectedGameWorldUrl } = foundation;
  const { session, navigation } = game;

  const settings = createNpcSettings(SETTINGS_ROOT.resolveActiveRoot);
  settings.applyTo(config);
  // Kept as a function so that the cap is taken from the effective settings at each question. If
  // the owner lowers it from 10 to 5, the next check already sees 5. The runtime's books and the
  // module's result use the same function.
  const getDailyCap = () => settings.effective().dailyMaxSpendGold;

  const runtime = createNpcExchangeRuntime({
    config,
    session,
    navigation,
    isBotRunning,
    books: { ledger: gold.npcLedger, journal: gold.journal, getDailyCap, getSelectedGameWorldUrl },
    getVillagesReady: runtimeState.isVillagesReady,
    isExecutionAllowed: foundation.isExecutionAllowed,
    isInspectionModeActive: foundation.inspectionMode.isActive,
    authorizeGameplay: foundation.authorizeGameplay,
    // Needs both the running bot and the open gate, so stopping the bot or closing the gate is
    // enough to turn the answer to false at the next check.
    isStillAllowed: () => isBotRunning() && switches.MODULE_EXECUTION_GATES.npc(),
    canStartPageHold: pageReservationGate.forKey('NPC_EXCHANGE'),
    ensureSession: (page, workerName) => session.ensureWorkerSession(page, workerName, session.runLoginFlow),
    getCapitalSnapshot: villages.liveStatus.store.getVillageSnapshot,
    readDataHub: hub.reader.read,
    // The building observer finishes before the live status reads the page, and an error in it
    // prevents that second reading. The whole result of the live status is returned, not just the
    // village.
    async observeLoadedVillagePage(page, options) {
      await building.observePassiveVillagePage(page, options);
      return villages.liveStatus.observeLoadedPage(page, options);
    },
    healthRecorder: hub.healthRecorder,
    reportNpcExchangeUsage: hub.usage.reportNpcExchangeUsage,
    onVillageVisitEnded: foundation.villageVisits.noteVisitEnded,
    // The building module is told through setImmediate, after the current call has finished, so
    // its work neither delays the exchange nor throws into it. The arguments are settled now,
    // before the delay. Without a selected world nothing is sent.
    onExchangeDone({ villageId }) {
      const serverHost = getSelectedGameWorldUrl();
      if (serverHost) setImmediate(building.noteVillageResourcesChanged, { serverHost, villageId, source: 'npc' });
    },
  });

  // Hooks into the common stop: when everything is stopped, the runtime is told to end its
  // exchange as well, beside the ordinary worker reset.
  controls.moduleCommands.onAllStopped(runtime.endNpcExchange);

  // The runtime's members are spread into the argument, so they are called without their object
  // and must not rely on this. They come last, so a runtime member named config or runtimeState
  // would replace the one given before it.
  const buildManualSnapshot = createNpcExchangeReadOut({ config, runtimeState, ...runtime });
  const section = createNpcSettingsSection(settings, config);
  const settingsCommands = createSettingsCommands(section, controls.settingsGates);

  return defineModule({
    switches: {
      npc: { startsOn: settings.getAutoNpcEnabledPreference, savePreference: settings.setAutoNpcEnabledPreference },
    },
    workers: [
      {
        name: 'npcExchange',
        start: runtime.startNpcExchangeRuntime,
        reset: runtime.resetNpcExchangeWorkerRuntimeState,
      },
    ],
    status: {
      // Both snapshots are built anew at each status request.
      npcExchange: () => ({ manual: buildManualSnapshot(), automatic: runtime.buildNpcExchangeAutoSnapshotForUI() }),
    },
    commands: {
      // The toggle is awaited before the snapshot is taken, so the answer shows the new state. If
      // the toggle rejects, no snapshot is built.
      async 'npcExchange.auto.toggle'() {
        await controls.moduleCommands.toggleNpcExchangeAutoEnabledCommand();
        return runtime.buildNpcExchangeAutoSnapshotForUI();
      },
      // The snapshot is built after the exchange has answered and is placed last, so it wins over
      // a snapshot field in the answer itself. A rejected run passes its error on without one.
      async 'npcExchange.run-now'(page, options) {
        const answer = await runtime.runCapitalNpcExchangeCommand(page, options);
        return { ...answer, snapshot: buildManualSnapshot() };
      },
    },
    operations: {
      getNpcSettings: settingsCommands.get,
      setNpcSettings: settingsCommands.update,
      resetNpcSettings: settingsCommands.reset,
    },
    portableSection: createNpcExchangeSection(settings, config),
    // The runtime keeps its config object from composition, so stored settings have to be followed
    // into that same object at the owner's start.
    onOwnerStart: () => settings.followStored(config),

    getDailyCap,
  });
}
