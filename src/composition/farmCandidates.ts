/*
 * Joins two services: one obtains and caches world data about inactive players, the other sends
 * scouts to targets found in it. The scout reads the cached response of the first, so world data
 * is built before it. Both follow the lifecycle, but differently: world data hears of each
 * transition, while scouting is stopped by each state other than `running`. World data starts when
 * the host has arrived and stops at shutdown, independently of a run.
 */
import { getLaunch } from '../application/launch.ts';
import { createInactiveFinderCommands } from '../control/inactiveFinderCommands.ts';
import { pageReservationGate } from '../core/reservationGate.ts';
import { createInactiveFinderCache } from '../modules/farm/inactive/finderCache.ts';
import { ofOwnWorld } from '../modules/farm/inactive/ownWorld.ts';
import { createWorldInactiveDataService } from '../modules/farm/inactive/worldDataService.ts';
import { createFarmScoutFeature } from '../modules/farm/scout/farmScoutFeature.ts';
import { createScoutSettings } from '../modules/farm/scout/scoutSettings.ts';
import { FARM_ROOT, SETTINGS_ROOT } from '../modules/storage/dataRoots.ts';
import { storagePersistencePolicy } from '../modules/storage/persistencePolicy.ts';
import { defineModule } from './botModule.ts';
import type { Foundation } from './foundation.ts';
import type { Game } from './game.ts';
import type { Villages } from './villages.ts';
import type { Workspace } from './workspace.ts';

export type FarmCandidatesSurroundings = {
  foundation: Foundation;
  workspace: Workspace;
  game: Game;
  villages: Villages;
};

/** Finds the players who have stopped growing in the control plane's world data, and sends scouts to them. */
export function composeFarmCandidates({ foundation, workspace, game, villages }: FarmCandidatesSurroundings) {
  const { getOwnVillages } = villages;
  const { config, runtimeState, isBotRunning, host } = foundation;
  const { isPersistenceBlocked } = storagePersistencePolicy;
  // The launch may bring its own gateway; otherwise the device authorization of the workspace
  // serves as one. These defaults apply only to `undefined`, so a value given explicitly is kept.
  const { isPractice = false, worldDataGateway = workspace.deviceAuth } = getLaunch();

  const worldData = createWorldInactiveDataService({
    gateway: worldDataGateway,
    cache: createInactiveFinderCache(FARM_ROOT.resolveActiveRoot),
    getWorldHost: foundation.getSelectedWorldHost,
    isBotRunning,
    isPersistenceBlocked,
  });
  // Scouts need the page for themselves, hence the reservation under the key `FARM_SCOUT`,
  // separate from the `FARM` key of the raids.
  const farmScout = createFarmScoutFeature({
    config,
    isBotRunning,
    isPersistenceBlocked,
    settings: createScoutSettings(SETTINGS_ROOT.resolveActiveRoot),
    session: game.session,
    navigation: game.navigation,
    getPage: game.browser.getTravianPage,
    // Until the villages are ready the scout gets an empty list, even if `config` already holds
    // entries, so it cannot send troops from villages that are not confirmed for this run.
    getVillages: () => (runtimeState.isVillagesReady() ? config.villages : []),
    // Read at each call, because the tribe may not be known yet when the modules are composed.
    readTribeId: () => villages.readAccountTribe().tribeId,
    getFinderResponse: worldData.getCachedResponse,
    isInspectionActive: foundation.inspectionMode.isActive,
    isExecutionAllowed: foundation.isExecutionAllowed,
    canStartPageHold: pageReservationGate.forKey('FARM_SCOUT'),
  });
  // On a way such as `starting`, `running`, `error`, world data is told all three states. The
  // scout is stopped at the first and the last, so a request cannot go on working after its run
  // has ended.
  runtimeState.onTransition((state) => {
    worldData.onLifecycleState(state);
    if (state !== 'running') farmScout.stop();
  });

  return defineModule({
    // Requests set it going, not the run; but the run's end waits for it.
    workers: [{ name: 'farmScout', start: async () => {}, whenIdle: farmScout.whenIdle }],
    operations: {
      ...createInactiveFinderCommands({ worldData, getOwnVillages, isPractice, openInBrowser: host.openInBrowser }),
      enqueueFarmScout: farmScout.enqueueScout,
      cancelFarmScout: farmScout.cancelScout,
      getFarmScoutStatus: farmScout.getScoutStatus,
      getFarmScoutSettings: farmScout.getScoutSettings,
      setFarmScoutSettings: farmScout.updateScoutSettings,
    },
    onHostArrived: worldData.start,
    onShutDown: worldData.stop,

    // Uses the cached response only after `ofOwnWorld` has compared it with the owner's villages,
    // so data of another world is not taken for this one. The result is null when there is no
    // fitting response, and callers must be ready for that.
    getVillageIndex: () => ofOwnWorld(worldData.getCachedResponse(), getOwnVillages())?.villageIndex ?? null,
  });
}
