/*
 * Puts together the raids from farm lists: stored settings, the runtime that does the work, the
 * worker that drives it, and the commands and status around them. Settings are applied to `config`
 * first, and the runtime, the status and the commands then share that object. The worker loop
 * calls `runFarmQueueCycle`, while `farm.run-now` enters the same runtime by hand. Switching the
 * farm off and stopping everything both end a manual cycle.
 */
import { getTimingInterval } from '../config/config.ts';
import { createFarmCommands } from '../control/farmCommands.ts';
import { createFarmSettingsSection } from '../control/settings/farmSettingsSection.ts';
import { createSettingsCommands } from '../control/settings/settingsCommands.ts';
import { createFarmStatus } from '../control/status/farmStatus.ts';
import { pageReservationGate } from '../core/reservationGate.ts';
import { createFarmRuntime } from '../modules/farm/farmRuntime.ts';
import { createFarmSettings } from '../modules/farm/farmSettings.ts';
import { isUnidentifiedOverlayShown } from '../modules/pageSafety/gameDialogs.ts';
import { refuseIfPageCovered } from '../modules/pageSafety/installedGuard.ts';
import { reportUnidentifiedDialogUntouched } from '../modules/pageSafety/untouchedDialog.ts';
import { createFarmSection } from '../modules/settingsTransfer/portable/flatSections.ts';
import { FARM_ROOT, SETTINGS_ROOT } from '../modules/storage/dataRoots.ts';
import { defineModule } from './botModule.ts';
import type { Building } from './building.ts';
import type { Controls } from './controls.ts';
import type { Foundation } from './foundation.ts';
import type { Game } from './game.ts';
import type { Hub } from './hub.ts';

export type FarmSurroundings = { foundation: Foundation; controls: Controls; hub: Hub; game: Game; building: Building };

/** Raids from the game's farm lists. */
export function composeFarm({ foundation, controls, hub, game, building }: FarmSurroundings) {
  // The host is handed on as a function because the owner can select another world after
  // composition.
  const { config, switches, inspectionPolicy, getSelectedWorldHost: getWorldHost } = foundation;
  const { settingsGates } = controls;
  // The same gate goes to the runtime and to the worker loop, so the two cannot disagree about
  // whether the farm may act.
  const isExecutionEnabled = switches.MODULE_EXECUTION_GATES.farm;

  const settings = createFarmSettings(SETTINGS_ROOT.resolveActiveRoot);
  // Stored values must be in `config` before the runtime is built on it, or it would begin with
  // the defaults.
  settings.applyTo(config);
  // Takes page, session and safety functions from outside, so it neither opens a browser nor logs
  // in by means of its own. Manual runs have their own permission, `isExecutionAllowed`, apart
  // from the farm's gate.
  const farm = createFarmRuntime({
    config,
    settings,
    getWorldHost,
    isExecutionEnabled,
    farmRoot: FARM_ROOT.resolveActiveRoot,
    navigation: game.navigation,
    pageSafety: { isUnidentifiedOverlayShown, reportUnidentifiedDialogUntouched, refuseIfPageCovered },
    ensureWorkerSession: game.session.ensureWorkerSession,
    runLoginFlow: game.session.runLoginFlow,
    getStatusSnapshot: controls.getStatusSnapshot,
    isBotRunning: foundation.isBotRunning,
    isManualRunAllowed: foundation.isExecutionAllowed,
    canStartPageHold: pageReservationGate.forKey('FARM'),
    onVillageVisitEnded: foundation.villageVisits.noteVisitEnded,
    observePassiveVillagePage: building.observePassiveVillagePage,
    healthRecorder: hub.healthRecorder,
    reportFarmCycleUsage: hub.usage.reportFarmCycleUsage,
    onFarmListTargetsRecorded: hub.publishers.publishFarmListTargets,
  });

  // A manual cycle is started by a command and not by the worker loop, so stopping all automation
  // has to end it separately.
  controls.moduleCommands.onAllStopped(farm.endManualFarmCycle);

  const { loadDeactivatedTargets } = farm;
  // The section also needs the deactivated targets and the world host, which come from the runtime
  // and the foundation and are not part of the stored settings.
  const section = createFarmSettingsSection({ settings, config, loadDeactivatedTargets, getWorldHost });
  const settingsCommands = createSettingsCommands(section, settingsGates);
  // Strategy and send-all commands bypass the general settings commands, so they are given the
  // inspection policy and the shared settings directly.
  const commands = createFarmCommands({ config, settings, inspectionPolicy, shared: settingsGates.shared });

  return defineModule({
    switches: {
      farm: {
        startsOn: settings.getFarmEnabledPreference,
        savePreference: settings.setFarmEnabledPreference,
        // Switching on makes sure a schedule exists, so the worker has a time to go by. Switching
        // off ends a manual cycle that may still be under way.
        onSwitched: (isOn) => (isOn ? farm.ensureFarmSchedule() : farm.endManualFarmCycle()),
      },
    },
    workers: [
      {
        name: 'farm',
        // Returns the promise of the loop, so whoever starts the worker can wait for its end. The
        // signal is passed through and is the way to stop it from outside.
        start: (page, { signal }) =>
          game.runAutonomousWorker({
            name: '🌾 FARM',
            page,
            signal,
            isEnabled: isExecutionEnabled,
            // A function, so the loop can ask again between cycles and follow an interval changed
            // in `config` without a restart.
            getInterval: () => getTimingInterval(config, 'farmWorkerCheckInterval'),
            runCycle: farm.runFarmQueueCycle,
            longBreakModule: 'farm',
            telemetryModuleKey: 'farm',
          }),
        // Empties the action queue, so actions left over from one run are not carried into the
        // next.
        reset: () => farm.farmActionQueue.clear(),
      },
    ],
    status: {
      farm: createFarmStatus({
        config,
        // The status shows the position of the switch itself. The worker asks the execution gate
        // instead, so the farm can be shown as on while it is not allowed to act.
        isFarmEnabled: () => switches.isOn('farm'),
        getSendAllEnabled: settings.getSendAllEnabled,
        schedule: farm,
        runtime: farm,
      }),
    },
    commands: {
      'farm.toggle': controls.moduleCommands.toggleFarmEnabledCommand,
      'farm.run-now': farm.runFarmCycleNowCommand,
      'farm.strategy.roi': () => commands.setFarmingStrategyCommand('roi'),
      'farm.strategy.bounty': () => commands.setFarmingStrategyCommand('bounty'),
      'farm.strategy.hybrid': () => commands.setFarmingStrategyCommand('hybrid'),
      'sendAll.toggle': commands.toggleSendAllEnabledCommand,
    },
    operations: {
      getFarmSettings: settingsCommands.get,
      setFarmSettings: settingsCommands.update,
      resetFarmSettings: settingsCommands.reset,
    },
    portableSection: createFarmSection(settings, config),
    // Takes up the stored settings again at each owner start, as they may have changed since
    // `applyTo` ran at composition.
    onOwnerStart: () => settings.followStored(config),
    onWorldSelected: farm.forgetWorld,

    loadFarmListTargets: farm.loadFarmListTargets,
  });
}
