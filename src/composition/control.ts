import type { BotApplication } from '../application/botApplication.ts';
import { createModuleCommands } from '../application/moduleCommands.ts';
import type { ModuleSwitches } from '../application/moduleSwitches.ts';
import type { SessionSetupCommands } from '../application/sessionSetupCommands.ts';
import { createCapitalCommand } from '../control/capitalCommand.ts';
import { createCommandDispatcher } from '../control/commandDispatcher.ts';
import { createCommandObject } from '../control/commandObject.ts';
import { createFarmCommands } from '../control/farmCommands.ts';
import type { LiveStatusCommands } from '../control/liveStatusCommands.ts';
import { createAppSettingsCommands } from '../control/settings/appSettingsCommands.ts';
import { createFarmSettingsSection } from '../control/settings/farmSettingsSection.ts';
import { createLongBreakSettingsSection } from '../control/settings/longBreakSettingsSection.ts';
import { createProxyCommands } from '../control/settings/proxyCommands.ts';
import { createSettingsCommands } from '../control/settings/settingsCommands.ts';
import { createSettingsCommandGuard } from '../control/settings/settingsGuard.ts';
import { createVillageSettingsCommands } from '../control/settings/villageSettingsCommands.ts';
import type { StatusSnapshot } from '../control/status/statusSnapshot.ts';
import { activityFeed } from '../core/activityFeed.ts';
import { onNewAttackEvent } from '../core/newAttackEvents.ts';
import { createLogger } from '../logging/logger.ts';
import { logStore } from '../logging/logStore.ts';
import * as appSettings from '../modules/appSettings/appSettings.ts';
import type { FarmRuntime } from '../modules/farm/farmRuntime.ts';
import type { FarmSettingsStore } from '../modules/farm/farmSettings.ts';
import { getAppDataRootDecision } from '../modules/storage/appDataRoot.ts';
import { createDebugCursorControl } from '../utils/hand/debugCursor.ts';
import type { Foundation } from './foundation.ts';
import type { Game } from './game.ts';
import type { composeStatistics } from './statistics.ts';
import type { Villages } from './villages.ts';

export type ControlSurroundings = Foundation &
  Game &
  Villages & {
    switches: ModuleSwitches;
    farmSettings: FarmSettingsStore;
    farm: FarmRuntime<StatusSnapshot>;
    statistics: ReturnType<typeof composeStatistics>;
    liveStatusCommands: LiveStatusCommands;
    buildControlStatusSnapshot: () => StatusSnapshot;
    botApplication: BotApplication<StatusSnapshot>;
    sessionSetup: SessionSetupCommands<StatusSnapshot>;
  };

/** Everything the owner can ask for: the dispatcher, and the command object of the control page. */
export function composeControl(surroundings: ControlSurroundings) {
  const { config, runtimeState, inspectionPolicy, switches, browser, buildControlStatusSnapshot } = surroundings;
  const { farm, farmSettings, statistics, liveStatus, liveStatusCommands, sessionSetup, botApplication } = surroundings;

  const guard = createSettingsCommandGuard({ inspectionPolicy });
  const modules = createModuleCommands({ switches, inspectionPolicy });
  const farmCommands = createFarmCommands({ config, settings: farmSettings, inspectionPolicy });
  const refreshCapital = createCapitalCommand(surroundings.capitalCheck);
  const app = createAppSettingsCommands({ settings: appSettings, guard });
  const proxy = createProxyCommands({ proxy: surroundings.browserProxy, guard });
  const villages = createVillageSettingsCommands({
    config,
    settings: surroundings.villageSettings,
    runtimeState,
    buildControlStatusSnapshot,
    guard,
  });
  const farmSection = createSettingsCommands(
    createFarmSettingsSection({
      settings: farmSettings,
      config,
      loadDeactivatedTargets: farm.loadDeactivatedTargets,
      getWorldHost: surroundings.getSelectedWorldHost,
    }),
    { guard },
  );
  const longBreakSection = createSettingsCommands(
    createLongBreakSettingsSection(surroundings.longBreakSettings, config),
    { guard },
  );
  const debugCursor = createDebugCursorControl({
    config,
    isPackaged: getAppDataRootDecision().packaged,
    getPage: browser.getTravianPage,
    log: createLogger('DEBUG CURSOR', '🖱️'),
  });

  const { executeControlCommand } = createCommandDispatcher({
    runtimeState,
    inspectionPolicy,
    authorizeGameplay: surroundings.authorizeGameplay,
    getActiveControlPage: browser.getTravianPage,
    buildControlStatusSnapshot,
    commands: {
      'farm.toggle': modules.toggleFarmEnabledCommand,
      'farm.run-now': (page) => farm.runFarmCycleNowCommand(page),
      'farm.strategy.roi': () => farmCommands.setFarmingStrategyCommand('roi'),
      'farm.strategy.bounty': () => farmCommands.setFarmingStrategyCommand('bounty'),
      'farm.strategy.hybrid': () => farmCommands.setFarmingStrategyCommand('hybrid'),
      'sendAll.toggle': farmCommands.toggleSendAllEnabledCommand,
      'villageOverview.refresh': statistics.refreshVillageOverviewCommand,
      'villages.capital.refresh': refreshCapital,
      'automation.stop-all': modules.stopAllAutomationCommand,
    },
  });

  const commandObject = createCommandObject({
    startBot: botApplication.start,
    stopBot: botApplication.stop,
    getBotStatus: botApplication.getStatus,
    getLogHistory: logStore.getLogHistory,
    getActivitySnapshot: activityFeed.getActivitySnapshot,
    getActivityJournal: activityFeed.getActivityJournal,
    getWorkspaceContext: () => ({ workspaceName: null, worldHost: surroundings.getSelectedWorldHost() }),

    getSessionSetupState: sessionSetup.getSessionSetupStateCommand,
    selectGameWorld: sessionSetup.selectGameWorldCommand,
    continueSessionEstablishment: sessionSetup.continueSessionEstablishmentCommand,
    retrySessionEstablishment: sessionSetup.retrySessionEstablishmentCommand,
    cancelSessionEstablishment: sessionSetup.cancelSessionEstablishmentCommand,

    executeCommand: executeControlCommand,
    stopAllAutomation: modules.stopAllAutomationCommand,
    refreshVillageOverview: () => executeControlCommand('villageOverview.refresh'),
    refreshCapital: () => executeControlCommand('villages.capital.refresh'),

    getFarmSettings: farmSection.get,
    setFarmSettings: farmSection.update,
    resetFarmSettings: farmSection.reset,

    getLongBreakSettings: longBreakSection.get,
    setLongBreakSettings: longBreakSection.update,
    resetLongBreakSettings: longBreakSection.reset,
    getAppSettings: app.getAppSettingsCommand,
    setLanguage: app.setLanguageCommand,
    setCombineVillageVisits: app.setCombineVillageVisitsCommand,
    getDebugCursorState: debugCursor.getState,
    setDebugCursorEnabled: debugCursor.setEnabled,

    updateVillageMilitarySettings: villages.updateVillageSettingsCommand,

    getBrowserProxySettings: proxy.getBrowserProxySettingsCommand,
    saveBrowserProxySettings: proxy.saveBrowserProxySettingsCommand,
    checkBrowserProxy: proxy.checkBrowserProxyCommand,

    getVillageOverview: statistics.getVillageOverviewCommand,
    selectLiveStatusVillage: liveStatus.selectVillage,
    refreshLiveStatus: liveStatusCommands.refreshLiveStatusCommand,

    onLog: logStore.onLogEntry,
    onActivity: activityFeed.onActivityChange,
    onNewAttack: onNewAttackEvent,
  });

  return {
    executeControlCommand,
    commandObject,
    updateVillageSettings: villages.executeVillageSettingsUpdateCommand,
  };
}
