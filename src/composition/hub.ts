/*
 * Builds the shared place where modules publish what they observe and read what others observed.
 * Publishers, reader and screen snapshot all work on one hub through the same access object, so
 * what one module publishes is there for the others to read. Beside it stand the health recorder,
 * the village read-outs, and two telemetry stores that share one folder and one world getter.
 */
import { createModuleHealthRecorder } from '../application/telemetry/moduleHealthRecorder.ts';
import { type AttackScan, createVillageReadOuts } from '../control/villageReadOuts.ts';
import { createDataHub } from '../modules/dataHub/dataHub.ts';
import { createDataHubReader } from '../modules/dataHub/dataHubReader.ts';
import { createDataHubPublishers } from '../modules/dataHub/publishers/publishers.ts';
import { takeScreenSnapshot } from '../modules/dataHub/screenSnapshot.ts';
import { createGameTelemetryHooks } from '../modules/gameTelemetry/gameTelemetryHooks.ts';
import { createTroopObservationStore } from '../modules/gameTelemetry/troopObservationStore.ts';
import { createUsageCounterStore } from '../modules/gameTelemetry/usageCounterStore.ts';
import { TELEMETRY_ROOT } from '../modules/storage/dataRoots.ts';
import { defineModule } from './botModule.ts';
import type { Foundation } from './foundation.ts';

export type Hub = ReturnType<typeof composeHub>;

/**
 * The attack scan is a getter that may answer null, so the read-outs have to work without a scan.
 */
export type HubSurroundings = { foundation: Foundation; getAttackScan: () => AttackScan | null };

/** The latest observations, the modules' health and their usage counters. */
export function composeHub({ foundation, getAttackScan }: HubSurroundings) {
  const { config, runtimeState, getSelectedGameWorldUrl } = foundation;

  const hub = createDataHub();
  const access = { hub, getSelectedGameWorldUrl };
  const folder = { rootDir: TELEMETRY_ROOT.resolveActiveRoot, getSelectedGameWorldUrl };
  // One pair of stores serves both the hooks that record usage and the callers that take
  // gameTelemetry from the result; creating a second pair would split them.
  const gameTelemetry = { troops: createTroopObservationStore(folder), usage: createUsageCounterStore(folder) };

  return defineModule({
    operations: { getDataHubSnapshot: () => takeScreenSnapshot(access) },

    publishers: createDataHubPublishers(access),
    reader: createDataHubReader(access),
    // The caller names the server key here, whereas getDataHubSnapshot above works from the shared
    // access object and its selected world.
    readDataHubSnapshot: (serverKey: string) => hub.snapshot({ serverKey }),
    healthRecorder: createModuleHealthRecorder(),
    usage: createGameTelemetryHooks(gameTelemetry),
    gameTelemetry,
    villageReadOuts: createVillageReadOuts({ config, runtimeState, getAttackScan }),
  });
}
