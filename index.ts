import { fileURLToPath } from 'node:url';
import { composeBot } from './src/composition/bot.ts';
import type { BotModule } from './src/composition/botModule.ts';
import { composeBuilding } from './src/composition/building.ts';
import { composeControls } from './src/composition/controls.ts';
import { composeDefence } from './src/composition/defence.ts';
import { composeDevice } from './src/composition/device.ts';
import { composeDiagnostics } from './src/composition/diagnostics.ts';
import { composeFarm } from './src/composition/farm.ts';
import { composeFoundation } from './src/composition/foundation.ts';
import { composeGame } from './src/composition/game.ts';
import { composeHero } from './src/composition/hero.ts';
import { createLateHost, type HostServices } from './src/composition/host.ts';
import { composeHub } from './src/composition/hub.ts';
import { composeMarket } from './src/composition/market.ts';
import { composeMilitary } from './src/composition/military.ts';
import { NO_WORKSPACE } from './src/composition/notYet.ts';
import { composeNpcExchange } from './src/composition/npcExchange.ts';
import { composeRelease } from './src/composition/release.ts';
import { composeReports } from './src/composition/reports.ts';
import { composeServers } from './src/composition/servers.ts';
import { composeStatistics } from './src/composition/statistics.ts';
import { composeVillages } from './src/composition/villages.ts';
import { installConsoleCapture } from './src/logging/consoleCapture.ts';
import { getBuildingCatalog } from './src/modules/economy/catalog/buildingCatalog.ts';
import { entryFile } from './src/modules/storage/entrypoint.ts';
import { initializeRuntimeStorage } from './src/modules/storage/runtimeStorage.ts';
import { letGo } from './src/utils/letGo.ts';

const program = entryFile() === fileURLToPath(import.meta.url) ? await import('./desktop/alone.ts') : null;
program?.prepareToPlayAlone();

// Before anything else, so that the owner also reads why a start failed.
installConsoleCapture();
initializeRuntimeStorage();
// A faulty data file stops the program here, not in the middle of a game.
getBuildingCatalog();

// Who needs whom can be read off; a function looks late, at something further down.
const { host, provideHost } = createLateHost();
const foundation = composeFoundation({ host, getExecutorAuthority: () => workspace.executor.getExecutorAuthority() });
const workspace = NO_WORKSPACE;
const release = composeRelease({ foundation, isAnyWorkerAlive: () => bot.botRun.getWorkerNames().length > 0 });
const controls = composeControls({ foundation, workspace, getStatusSnapshot: () => botApplication.getStatus() });
const hub = composeHub({ foundation, getAttackScan: () => defence.getAttackGroupsRaw() });
const game = composeGame({
  foundation,
  workspace,
  hub,
  observeAfterSwitch: (page, visit) => villages.observeAfterSwitch(page, visit),
  requestAttackScan: () => defence.requestAttackScan(),
  sendOwnerMessage: (text) => defence.sendOwnerMessage(text),
});
const device = composeDevice({ foundation, controls, game });
const villages = composeVillages({
  foundation,
  controls,
  hub,
  game,
  getModules: () => modules,
  getTrainingBuildingStates: () => military.trainingBuildingStates,
  observePassiveVillagePage: (page, options) => building.observePassiveVillagePage(page, options),
});
const statistics = composeStatistics({ foundation, hub, game, villages });
const defence = composeDefence({
  foundation,
  controls,
  hub,
  game,
  observePassiveVillagePage: (page, options) => building.observePassiveVillagePage(page, options),
});
const building = composeBuilding({ foundation, controls, hub, game, villages });
const farm = composeFarm({ foundation, controls, hub, game, building });
const military = composeMilitary({ foundation, controls, hub, game, villages, building });
const hero = composeHero({ foundation, controls, hub, game, villages, defence });
const npcExchange = composeNpcExchange({ foundation, controls, hub, game, villages, building });
const market = composeMarket({ foundation, controls, hub, game, villages, building, defence });

/** Workers start, and stores drop a village, in this order. */
const modules: readonly BotModule[] = [
  device,
  release,
  hub,
  farm,
  building,
  military,
  hero,
  defence,
  villages,
  statistics,
  npcExchange,
  market,
];

const bot = composeBot({ foundation, workspace, game, villages, modules });
const servers = composeServers({ foundation, villages, bot });
export const { botApplication, sessionSetup, commandObject, executeControlCommand } = bot;
export const { startControlServer, startLifecycleServer, stopServers, buildSanitizedLifecycleStatus } = servers;
export const { healthRecorder: moduleHealthRecorder, gameTelemetry, readDataHubSnapshot } = hub;
export const { operationalTelemetry, gameTelemetrySession } = composeReports({ foundation, release, hub, villages });
export const diagnostics = composeDiagnostics({ foundation, workspace, release, controls, game });

export function configureDesktop(services: HostServices): void {
  provideHost(services);
  for (const module of modules) module.onHostArrived?.();
}

/** The last thing before the process ends: nothing that was recorded gets lost. Answers whether the bot stopped. */
export async function shutDown(): Promise<boolean> {
  const stopped = await botApplication.stop().catch(() => null);
  await stopServers();
  for (const module of modules) await module.onShutDown?.();
  return stopped?.bot.state === 'stopped';
}

if (program) letGo(program.playUntilInterrupted({ botApplication, sessionSetup, startControlServer, shutDown }));
