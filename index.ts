/*
 * Puts the whole program together as it is loaded: storage and catalog first, then the parts,
 * built from those above them, then the exports. Where a part needs something further down, it
 * gets a function that reads the constant only when called, so a compose function must not call it
 * while still composing. The modules list then carries the host's arrival and the shutdown to its
 * members. Started directly, the program also supplies a host and plays; imported, it leaves the
 * host to a call of configureDesktop.
 */
import { fileURLToPath } from 'node:url';
import { composeBot } from './src/composition/bot.ts';
import type { BotModule } from './src/composition/botModule.ts';
import { composeBuilding } from './src/composition/building.ts';
import { composeBuildPlanning } from './src/composition/buildPlanning.ts';
import { composeControls } from './src/composition/controls.ts';
import { composeDefence } from './src/composition/defence.ts';
import { composeDevice } from './src/composition/device.ts';
import { composeDiagnostics } from './src/composition/diagnostics.ts';
import { everyModule } from './src/composition/everyModule.ts';
import { composeFarm } from './src/composition/farm.ts';
import { composeFarmCandidates } from './src/composition/farmCandidates.ts';
import { composeFoundation } from './src/composition/foundation.ts';
import { composeGame } from './src/composition/game.ts';
import { composeGold } from './src/composition/gold.ts';
import { composeHero } from './src/composition/hero.ts';
import { createLateHost, type HostServices } from './src/composition/host.ts';
import { composeHub } from './src/composition/hub.ts';
import { composeMarket } from './src/composition/market.ts';
import { composeMilitary } from './src/composition/military.ts';
import { composeNpcExchange } from './src/composition/npcExchange.ts';
import { composePlatformAccess } from './src/composition/platformAccess.ts';
import { composeRelease } from './src/composition/release.ts';
import { composeReports } from './src/composition/reports.ts';
import { composeServers } from './src/composition/servers.ts';
import { composeSharedAccount, type SharedAccount } from './src/composition/sharedAccount.ts';
import { composeStatistics } from './src/composition/statistics.ts';
import { composeTransfer } from './src/composition/transfer.ts';
import { composeVillages } from './src/composition/villages.ts';
import { composeWebAccess } from './src/composition/webAccess.ts';
import { composeWorkspace } from './src/composition/workspace.ts';
import { getBuildingCatalog } from './src/game/catalog/buildingCatalog.ts';
import { installConsoleCapture } from './src/logging/consoleCapture.ts';
import type { MarketDeliveriesReader } from './src/modules/economy/decide/marketDeliveryWait.ts';
import type { TroopWaitSource } from './src/modules/economy/worker/workerDeps.ts';
import { entryFile } from './src/modules/storage/entrypoint.ts';
import { initializeRuntimeStorage } from './src/modules/storage/runtimeStorage.ts';
import { letGo } from './src/utils/letGo.ts';

/**
 * Only where entryFile() gives this very file is desktop/alone.ts loaded at all. Otherwise program
 * is null, and both the preparation below and the block at the end are skipped.
 */
const program = entryFile() === fileURLToPath(import.meta.url) ? await import('./desktop/alone.ts') : null;
await program?.prepareToPlayAlone();

// Before anything else, so that the owner also reads why a start failed.
installConsoleCapture();
// Static imports have been evaluated by now, so a composition module that touched storage while
// loading would run ahead of this call. Only work inside the compose functions is sure to come
// after it.
initializeRuntimeStorage();
// A faulty data file stops the program here, not in the middle of a game.
getBuildingCatalog();

// Who needs whom can be read off; a function looks late, at something further down.
const { host, provideHost } = createLateHost();
/**
 * workspace is declared in the next statement. Calling this function before composeWorkspace has
 * returned would throw a ReferenceError, and the same holds for the other late functions down to
 * the exports.
 */
const foundation = composeFoundation({ host, getExecutorAuthority: () => workspace.executor.getExecutorAuthority() });
const workspace = composeWorkspace({
  foundation,
  stopBot: (reason): Promise<unknown> => botApplication.stop(reason),
  tellOwner: () => bot.botRun.tellOwner(),
});
/**
 * The transfer module, the application and the modules list all come later. The list even contains
 * sharedAccount itself, so it can't be handed over as a value here.
 */
const sharedAccount: SharedAccount = composeSharedAccount({
  foundation,
  workspace,
  // Reads the property anew on each call, so the caller gets whatever transfer holds at that
  // moment.
  getDocumentService: () => transfer.sharedSettingsDocument,
  getApplication: () => botApplication,
  getModules: () => modules,
});
const release = composeRelease({ foundation, isAnyWorkerAlive: () => bot.botRun.getWorkerNames().length > 0 });
const controls = composeControls({ foundation, sharedAccount, getStatusSnapshot: () => botApplication.getStatus() });
/**
 * hub and defence need each other. defence takes hub as a finished object, so hub has to reach
 * defence through a function.
 */
const hub = composeHub({ foundation, getAttackScan: () => defence.getAttackGroupsRaw() });
const game = composeGame({
  foundation,
  workspace,
  hub,
  // villages and defence are both built from game, which is why game may only call back to them
  // late.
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
  // Read at call time as well: military is composed after building, and building after villages.
  getTrainingBuildingStates: () => military.trainingBuildingStates,
  observePassiveVillagePage: (page, options) => building.observePassiveVillagePage(page, options),
});
const statistics = composeStatistics({ foundation, hub, game, villages });
const defence = composeDefence({
  foundation,
  controls,
  hub,
  game,
  villages,
  observePassiveVillagePage: (page, options) => building.observePassiveVillagePage(page, options),
});
/**
 * One instance goes to both building and npcExchange; composing it again for the second would give
 * them separate ones.
 */
const gold = composeGold();
const building = composeBuilding({
  foundation,
  controls,
  hub,
  game,
  villages,
  gold,
  getNpcDailyCap: (): number | null => npcExchange.getDailyCap(),
  // military, market and npcExchange take building as an object, so building's way back to each of
  // them is a function.
  getTroopWait: (): TroopWaitSource => military.troopWait,
  onBuildsGivenUp: (villageId): void => military.noteBuildsGivenUp(villageId),
  getMarketDeliveries: (): ReturnType<MarketDeliveriesReader> => market.getActiveDeliveries(),
});
const buildPlanning = composeBuildPlanning({ foundation, controls, villages, building });
const farm = composeFarm({ foundation, controls, hub, game, building });
const farmCandidates = composeFarmCandidates({ foundation, workspace, game, villages });
const military = composeMilitary({ foundation, controls, hub, game, villages, building });
/**
 * farmCandidates exists by now, so its function is passed directly. It arrives detached from its
 * object and must not rely on being called as a method of farmCandidates.
 */
const hero = composeHero({
  foundation,
  controls,
  game,
  defence,
  farm,
  getVillageIndex: farmCandidates.getVillageIndex,
});
const npcExchange = composeNpcExchange({ foundation, controls, hub, game, villages, building, gold });
const market = composeMarket({ foundation, controls, hub, game, villages, building, military, defence });
/**
 * Needs the list late for the same reason as sharedAccount: transfer is a member of it.
 */
const transfer = composeTransfer({ foundation, workspace, controls, military, getModules: () => modules });
const webAccess = composeWebAccess({
  foundation,
  workspace,
  sendTelegram: defence.sendOwnerMessage,
  // bot is composed from the modules list, and that list holds webAccess, so the command object
  // can't exist yet. diagnostics comes later still.
  getCommands: () => commandObject,
  listSecrets: () => diagnostics.listSecrets(),
});

/** Workers start, and stores drop a village, in this order. */
const modules: readonly BotModule[] = everyModule([
  device,
  workspace,
  sharedAccount,
  webAccess,
  release,
  hub,
  farm,
  farmCandidates,
  building,
  buildPlanning,
  military,
  hero,
  defence,
  villages,
  statistics,
  npcExchange,
  market,
  transfer,
]);

/**
 * Takes the finished modules list, so every member has to be composed above. Late functions that
 * ask for botApplication or commandObject work only once the destructuring below has run.
 */
const bot = composeBot({ foundation, workspace, sharedAccount, game, villages, defence, modules });
const servers = composeServers({ foundation, villages, bot });
export const { botApplication, sessionSetup, commandObject, executeControlCommand } = bot;
export const { start: runBot } = bot.botRun;
export const { startControlServer, startLifecycleServer, stopServers, buildSanitizedLifecycleStatus } = servers;
export const { healthRecorder: moduleHealthRecorder, gameTelemetry, readDataHubSnapshot } = hub;
export const { operationalTelemetry, gameTelemetrySession } = composeReports({ foundation, release, hub, villages });
export const executorAuthority = workspace.executor;
export const platformAccess = composePlatformAccess({ foundation, game, bot });
export const diagnostics = composeDiagnostics({ foundation, workspace, release, controls, game });
export const { coverGame } = game;

/**
 * The host is provided first, so that it is in place when a module's onHostArrived runs. The hook
 * is optional, and nothing waits for what it returns.
 */
export function configureDesktop(services: HostServices): void {
  provideHost(services);
  for (const module of modules) module.onHostArrived?.();
}

/** The last thing before the process ends: nothing that was recorded gets lost. Answers whether the bot stopped. */
export async function shutDown(): Promise<boolean> {
  // A rejected stop becomes null, so the servers and modules still get their turn, and the answer
  // at the end is then false.
  const stopped = await botApplication.stop().catch(() => null);
  await stopServers();
  // One module at a time, in the order of the list, and only after the servers have stopped.
  for (const module of modules) await module.onShutDown?.();
  return stopped?.bot.state === 'stopped';
}

// Stands last because it uses the exports above. The host has to arrive before play begins.
if (program) {
  configureDesktop(program.createHostWithoutWindow(commandObject));
  // Not awaited here, so the module finishes loading while play goes on.
  letGo(program.playUntilInterrupted({ botApplication, sessionSetup, startControlServer, shutDown }));
}
