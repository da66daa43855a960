import { fileURLToPath } from 'node:url';
import { playUntilInterrupted, prepareToPlayAlone } from './desktop/alone.ts';
import { createBotApplication } from './src/application/botApplication.ts';
import { createBotRun } from './src/application/botRun.ts';
import { createModuleSwitches } from './src/application/moduleSwitches.ts';
import { createSessionSetupCommands } from './src/application/sessionSetupCommands.ts';
import { composeControl } from './src/composition/control.ts';
import { composeFarm } from './src/composition/farm.ts';
import { composeFoundation } from './src/composition/foundation.ts';
import { composeGame } from './src/composition/game.ts';
import { createLateCipher } from './src/composition/secureStorage.ts';
import { composeServers } from './src/composition/servers.ts';
import { composeStatistics } from './src/composition/statistics.ts';
import { composeStatus } from './src/composition/status.ts';
import { composeVillages } from './src/composition/villages.ts';
import { listWorkers } from './src/composition/workers.ts';
import { createLiveStatusCommands } from './src/control/liveStatusCommands.ts';
import type { StatusSnapshot } from './src/control/status/statusSnapshot.ts';
import { installConsoleCapture } from './src/logging/consoleCapture.ts';
import { getBuildingCatalog } from './src/modules/economy/buildingCatalog.ts';
import { createFarmSettings } from './src/modules/farm/farmSettings.ts';
import { SETTINGS_ROOT } from './src/modules/storage/dataRoots.ts';
import { entryFile } from './src/modules/storage/entrypoint.ts';
import { initializeRuntimeStorage } from './src/modules/storage/runtimeStorage.ts';
import type { CredentialCipher } from './src/modules/storage/sealedText.ts';
import { letGo } from './src/utils/letGo.ts';

const isProgram = entryFile() === fileURLToPath(import.meta.url);
if (isProgram) prepareToPlayAlone();

// Before anything else, so that the owner also reads why a start failed.
installConsoleCapture();
initializeRuntimeStorage();
// A faulty data file stops the program here, not in the middle of a game.
getBuildingCatalog();

const { cipher, provideCipher } = createLateCipher();
const foundation = composeFoundation();
const game = composeGame({
  ...foundation,
  cipher,
  observeAfterSwitch: (page, visit) => villages.observeAfterSwitch(page, visit),
});
const villages = composeVillages({ ...foundation, ...game });
const base = { ...foundation, ...game, ...villages };
const liveStatusCommands = createLiveStatusCommands(base);

const farmSettings = createFarmSettings(SETTINGS_ROOT.resolveActiveRoot);
farmSettings.applyEffectiveFarmSettingsToConfig(base.config);
const switches = createModuleSwitches({
  ...base,
  modules: {
    farm: {
      startsOn: farmSettings.getFarmEnabledPreference(),
      savePreference: farmSettings.setFarmEnabledPreference,
      onSwitched(isOn) {
        if (isOn) farm.ensureFarmSchedule();
      },
    },
  },
});
const farm = composeFarm<StatusSnapshot>({
  ...base,
  farmSettings,
  switches,
  getStatusSnapshot: () => buildControlStatusSnapshot(),
});
const statistics = composeStatistics({ ...base, ...liveStatusCommands, switches });
const modules = { ...base, switches, farmSettings, farm, statistics, liveStatusCommands };
const buildControlStatusSnapshot = composeStatus({ ...modules, ...liveStatusCommands });

const botRun = createBotRun({
  ...base,
  establishStorage: initializeRuntimeStorage,
  gameplayPolicy: game.platformGameplay,
  pageCover: game.pageCoverGuard,
  workers: listWorkers(modules),
});
export const botApplication = createBotApplication({ ...base, run: botRun, getStatus: buildControlStatusSnapshot });
export const sessionSetup = createSessionSetupCommands({
  ...base,
  application: botApplication,
  onWorldSelected() {
    // The villages of the world before must not be taken for this one's.
    base.config.villages = [];
    base.openJournal();
    statistics.statistics.invalidateAccountOverview('world-selected');
  },
});

const control = composeControl({ ...modules, buildControlStatusSnapshot, botApplication, sessionSetup });
export const { commandObject, executeControlCommand } = control;
export const { startControlServer, startLifecycleServer, stopServers, buildSanitizedLifecycleStatus } = composeServers({
  ...base,
  ...control,
  botApplication,
  botRun,
});

/** What only the host around the back end can bring. */
export function configureDesktop({ safeStorage }: { safeStorage: CredentialCipher }): void {
  provideCipher(safeStorage);
}

/** The last thing before the process ends: nothing that was recorded gets lost. */
export async function shutDown(): Promise<void> {
  await botApplication.stop();
  await stopServers();
  base.flushJournal();
}

if (isProgram) letGo(playUntilInterrupted({ botApplication, sessionSetup, startControlServer, shutDown }));
