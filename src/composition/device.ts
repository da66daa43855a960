/*
 * Gathers what concerns the program as a whole into one module: status sections, log and activity
 * feeds, app, break and proxy settings, and the debug cursor. Most of its entries pass straight
 * through to stores and commands built elsewhere, and little state is kept here. Settings commands
 * are built from the shared gates, while status sections read live objects of the foundation and
 * the game. At each owner start, stored settings are taken up again and the journal is opened for
 * the world selected by then.
 */
import { createAppSettingsCommands } from '../control/settings/appSettingsCommands.ts';
import { createLongBreakSettingsSection } from '../control/settings/longBreakSettingsSection.ts';
import { createProxyCommands } from '../control/settings/proxyCommands.ts';
import { createSettingsCommands } from '../control/settings/settingsCommands.ts';
import { createBotStatus } from '../control/status/botStatus.ts';
import { createExecutionStatus } from '../control/status/executionStatus.ts';
import { createInspectionStatus } from '../control/status/inspectionStatus.ts';
import { createLongBreakStatus } from '../control/status/longBreakStatus.ts';
import { createPageCoverStatus } from '../control/status/pageCoverStatus.ts';
import { activityFeed } from '../core/activityFeed.ts';
import { onNewAttackEvent } from '../core/newAttackEvents.ts';
import { pageLock } from '../core/pageLock.ts';
import { pageReservationGate } from '../core/reservationGate.ts';
import { createLogger } from '../logging/logger.ts';
import { logStore } from '../logging/logStore.ts';
import { createGeneralSection } from '../modules/settingsTransfer/portable/flatSections.ts';
import { createLongBreakSection } from '../modules/settingsTransfer/shared/recordSections.ts';
import { getAppDataRootDecision } from '../modules/storage/appDataRoot.ts';
import { createDebugCursorControl } from '../utils/hand/debugCursor.ts';
import { defineModule } from './botModule.ts';
import type { Controls } from './controls.ts';
import type { Foundation } from './foundation.ts';
import type { Game } from './game.ts';

export type DeviceSurroundings = { foundation: Foundation; controls: Controls; game: Game };

/** What belongs to no module of the game: the app itself, its journal, its breaks and its browser. */
export function composeDevice({ foundation, controls, game }: DeviceSurroundings) {
  const { config, runtimeState, appSettings, longBreaks } = foundation;
  const { settingsGates, moduleCommands } = controls;
  // App settings and proxy commands take the guard alone. Only the break settings below receive
  // the full gates, with the shared store included.
  const { guard } = settingsGates;

  const app = createAppSettingsCommands({ settings: appSettings, guard });
  const breaksSection = createLongBreakSettingsSection(foundation.longBreakSettings, config);
  // Break settings use the general settings commands, which supply get, update and reset for a
  // section. They can also be shared, which is why they appear below as `sharedSection`, while the
  // app settings form the `portableSection`.
  const breaks = createSettingsCommands(breaksSection, settingsGates);
  const proxy = createProxyCommands({ proxy: game.browserProxy, guard });
  // The cursor control receives a way to get the page and not a page, because the browser need not
  // have one yet when the modules are composed.
  const debugCursor = createDebugCursorControl({
    config,
    isPackaged: getAppDataRootDecision().packaged,
    getPage: game.browser.getTravianPage,
    log: createLogger('DEBUG CURSOR', '🖱️'),
  });
  runtimeState.onTransition((state) => {
    // Runs at every entry into `running`, not just the first, so a page opened for a later run
    // gets the cursor too. Other states are ignored.
    if (state === 'running') debugCursor.showOnNewPage();
  });

  return defineModule({
    status: {
      // A function, so the time is that of reading the status. A plain `Date.now()` would freeze
      // the moment of composition.
      generatedAt: () => Date.now(),
      processStartedAt: runtimeState.getProcessStartedAt,
      inspection: createInspectionStatus(foundation.inspectionMode),
      pageCover: createPageCoverStatus(game.pageCoverGuard),
      bot: createBotStatus(runtimeState),
      execution: createExecutionStatus({ pageLock, reservationGate: pageReservationGate, longBreaks }),
      longBreak: createLongBreakStatus(longBreaks),
    },
    commands: { 'automation.stop-all': moduleCommands.stopAllAutomationCommand },
    operations: {
      stopAllAutomation: moduleCommands.stopAllAutomationCommand,

      getLogHistory: logStore.getLogHistory,
      getActivitySnapshot: activityFeed.getActivitySnapshot,
      getActivityJournal: activityFeed.getActivityJournal,
      onLog: logStore.onLogEntry,
      onActivity: activityFeed.onActivityChange,
      onNewAttack: onNewAttackEvent,

      getAppSettings: app.getAppSettingsCommand,
      setLanguage: app.setLanguageCommand,
      setCombineVillageVisits: app.setCombineVillageVisitsCommand,

      getLongBreakSettings: breaks.get,
      setLongBreakSettings: breaks.update,
      resetLongBreakSettings: breaks.reset,

      getBrowserProxySettings: proxy.getBrowserProxySettingsCommand,
      saveBrowserProxySettings: proxy.saveBrowserProxySettingsCommand,
      checkBrowserProxy: proxy.checkBrowserProxyCommand,
      getDebugCursorState: debugCursor.getState,
      setDebugCursorEnabled: debugCursor.setEnabled,
    },
    portableSection: createGeneralSection(appSettings),
    sharedSection: createLongBreakSection(foundation.longBreakSettings, config),
    // Reloading the village visit setting and opening the journal already happened once when the
    // foundation was composed. They are repeated so that a start works with what is stored now,
    // which may have changed since.
    onOwnerStart() {
      foundation.longBreakSettings.followStored(config);
      appSettings.reloadCombineVillageVisits();
      // Looks up the selected world at this moment, so the journal matches the world that is about
      // to be played.
      foundation.openJournal();
    },
    onShutDown: foundation.flushJournal,
  });
}
