/*
 * Assembles the function that produces the status snapshot, giving each section its own source.
 * The sections are created once, here; calling the returned function is what builds a snapshot
 * from them. The farm section draws on several sources: the switches, the farm settings, the
 * config and the farm runtime.
 */
import type { ModuleSwitches } from '../application/moduleSwitches.ts';
import type { LiveStatusCommands } from '../control/liveStatusCommands.ts';
import { createBotStatus } from '../control/status/botStatus.ts';
import { createStatusSnapshot } from '../control/status/createStatusSnapshot.ts';
import { createExecutionStatus } from '../control/status/executionStatus.ts';
import { createFarmStatus } from '../control/status/farmStatus.ts';
import { createInspectionStatus } from '../control/status/inspectionStatus.ts';
import { createLiveStatus } from '../control/status/liveStatus.ts';
import { createLongBreakStatus } from '../control/status/longBreakStatus.ts';
import { createPageCoverStatus } from '../control/status/pageCoverStatus.ts';
import type { StatusSnapshot } from '../control/status/statusSnapshot.ts';
import { createVillagesStatus } from '../control/status/villagesStatus.ts';
import { pageLock } from '../core/pageLock.ts';
import { pageReservationGate } from '../core/reservationGate.ts';
import type { FarmRuntime } from '../modules/farm/farmRuntime.ts';
import type { FarmSettingsStore } from '../modules/farm/farmSettings.ts';
import type { Foundation } from './foundation.ts';
import type { Game } from './game.ts';
import type { Villages } from './villages.ts';

/**
 * One flat object instead of nested parts, so the sections below can take what they need from it
 * directly.
 */
export type StatusSurroundings = Foundation &
  Game &
  Villages &
  LiveStatusCommands & {
    switches: ModuleSwitches;
    farmSettings: FarmSettingsStore;
    /**
     * The runtime is typed with the very snapshot that is built here, which in turn contains the
     * farm's section.
     */
    farm: FarmRuntime<StatusSnapshot>;
  };

/** What the owner sees of the back end, one section a module. */
export function composeStatus(surroundings: StatusSurroundings): () => StatusSnapshot {
  // Only what is used more than once or under a short name is taken out; the rest is read from
  // surroundings below.
  const { config, runtimeState, longBreaks, switches, farm, farmSettings } = surroundings;

  // Hands back the builder function itself, not its result, so nothing is gathered until it is
  // called.
  return createStatusSnapshot({
    generatedAt: Date.now,
    processStartedAt: runtimeState.getProcessStartedAt,
    inspection: createInspectionStatus(surroundings.inspectionMode),
    pageCover: createPageCoverStatus(surroundings.pageCoverGuard),
    bot: createBotStatus(runtimeState),
    farm: createFarmStatus({
      // Wrapped in a function so that the switch is read at the time of asking. The two entries
      // named schedule and runtime are both served by the same farm object.
      isFarmEnabled: () => switches.isOn('farm'),
      getSendAllEnabled: farmSettings.getSendAllEnabled,
      config,
      schedule: farm,
      runtime: farm,
    }),
    villages: createVillagesStatus(surroundings.villageSettings),
    liveStatus: createLiveStatus(surroundings.getLiveStatusProjection),
    execution: createExecutionStatus({ pageLock, reservationGate: pageReservationGate, longBreaks }),
    longBreak: createLongBreakStatus(longBreaks),
  }).buildControlStatusSnapshot;
}
