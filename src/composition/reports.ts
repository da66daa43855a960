/*
 * Wires two reports out of getters, so what they show is read when somebody asks and not when they
 * are composed. The game session is built first, because the operational builder takes its prepare
 * function as the source of the game part. Both follow the same lifecycle state, and the
 * operational one adds since when that state has held and its current error.
 */
import { createLifecycleSinceTracker } from '../application/telemetry/lifecycleSince.ts';
import { createOperationalTelemetryBuilder } from '../application/telemetry/operationalTelemetry.ts';
import { createGameTelemetryBuilder } from '../modules/gameTelemetry/gameTelemetryBuilder.ts';
import { createGameTelemetrySession } from '../modules/gameTelemetry/gameTelemetrySession.ts';
import { getAppDataRootDecision } from '../modules/storage/appDataRoot.ts';
import type { Foundation } from './foundation.ts';
import type { Hub } from './hub.ts';
import type { Release } from './release.ts';
import type { Villages } from './villages.ts';

export type ReportsSurroundings = { foundation: Foundation; release: Release; hub: Hub; villages: Villages };

/** How the bot and its game are doing, for whoever asks in this process. Nothing sends it anywhere. */
export function composeReports({ foundation, release, hub, villages }: ReportsSurroundings) {
  const { runtimeState, switches } = foundation;
  const { troops, usage } = hub.gameTelemetry;
  const runtimeStateSince = createLifecycleSinceTracker({ runtimeState });

  const gameTelemetrySession = createGameTelemetrySession({
    builder: createGameTelemetryBuilder({
      getLiveStatusProjection: villages.liveStatus.store.getProjection,
      getVillageResources: villages.liveStatus.store.getVillageSnapshot,
      getVillageList: hub.villageReadOuts.getTelemetryVillageList,
      getUnderAttackByVillage: hub.villageReadOuts.getTelemetryUnderAttackByVillage,
      getTroopEntries: troops.getVillageEntries,
      getUsage: usage.getUsage,
    }),
    getRuntimeState: runtimeState.getLifecycleState,
    getTroopRevision: troops.getRevision,
  });
  const operationalTelemetry = createOperationalTelemetryBuilder({
    getAppVersion: foundation.getAppVersion,
    // Asks for the identity anew on each call, so the channel is not fixed at composition.
    getReleaseChannel: () => release.getIdentity().channel,
    isPackaged: () => getAppDataRootDecision().packaged,
    getRuntimeState: runtimeState.getLifecycleState,
    getRuntimeSince: runtimeStateSince.getSince,
    getRuntimeLastError: runtimeStateSince.getCurrentStateErrorMessage,
    isInspectionActive: foundation.inspectionMode.isActive,
    getWorldHost: foundation.getSelectedWorldHost,
    // What the switches ask for, as opposed to what the gates below let through. A module switched
    // on whose gate answers false is desired but not effective.
    getDesiredModules: () => switches.readLocalOperationalState().modules,
    // The gate is looked up by the module's key and called on the spot.
    isModuleEffective: (key) => switches.MODULE_EXECUTION_GATES[key](),
    healthRecorder: hub.healthRecorder,
    getGame: gameTelemetrySession.prepare,
  });

  return { operationalTelemetry, gameTelemetrySession };
}
