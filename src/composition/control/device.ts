/*
 * Offers the control page the settings of the app, the long breaks and the browser's proxy, and a
 * switch for the debug cursor. Each group is made from its own store, and the first three share
 * the guard given by the tools. Only operations are returned, so none of this can be reached as a
 * command by name.
 */
import { createAppSettingsCommands } from '../../control/settings/appSettingsCommands.ts';
import { createLongBreakSettingsSection } from '../../control/settings/longBreakSettingsSection.ts';
import { createProxyCommands } from '../../control/settings/proxyCommands.ts';
import { createSettingsCommands } from '../../control/settings/settingsCommands.ts';
import { createLogger } from '../../logging/logger.ts';
import * as appSettings from '../../modules/appSettings/appSettings.ts';
import { getAppDataRootDecision } from '../../modules/storage/appDataRoot.ts';
import { createDebugCursorControl } from '../../utils/hand/debugCursor.ts';
import type { Foundation } from '../foundation.ts';
import type { Game } from '../game.ts';
import type { ControlPart, ControlTools } from './controlPart.ts';

/** What belongs to no module of the game: the app itself, its breaks and its browser. */
export function controlDevice(
  { config, longBreakSettings, browser, browserProxy }: Foundation & Game,
  { guard }: ControlTools,
): ControlPart {
  // The imported settings module itself serves as the store, so there is one set of app settings
  // for the process.
  const app = createAppSettingsCommands({ settings: appSettings, guard });
  // The section describes what is stored, and the general settings commands make get, update and
  // reset from it. The farm settings are built the same way.
  const longBreaks = createSettingsCommands(createLongBreakSettingsSection(longBreakSettings, config), { guard });
  const proxy = createProxyCommands({ proxy: browserProxy, guard });
  // Whether the app is packaged is decided once, here. The page is passed as a getter instead,
  // because the browser may open or change its page later.
  const debugCursor = createDebugCursorControl({
    config,
    isPackaged: getAppDataRootDecision().packaged,
    getPage: browser.getTravianPage,
    log: createLogger('DEBUG CURSOR', '🖱️'),
  });

  return {
    operations: {
      getAppSettings: app.getAppSettingsCommand,
      setLanguage: app.setLanguageCommand,
      setCombineVillageVisits: app.setCombineVillageVisitsCommand,

      getLongBreakSettings: longBreaks.get,
      setLongBreakSettings: longBreaks.update,
      resetLongBreakSettings: longBreaks.reset,

      getBrowserProxySettings: proxy.getBrowserProxySettingsCommand,
      saveBrowserProxySettings: proxy.saveBrowserProxySettingsCommand,
      checkBrowserProxy: proxy.checkBrowserProxyCommand,
      getDebugCursorState: debugCursor.getState,
      setDebugCursorEnabled: debugCursor.setEnabled,
    },
  };
}
