/*
 * Brings together the farm's switches, its run-now command and its settings. Quick changes go in
 * as commands by name, the full settings as operations of the control page. Both write through the
 * same settings store, so neither way can fall behind the other.
 */
import { createFarmCommands } from '../../control/farmCommands.ts';
import { createFarmSettingsSection } from '../../control/settings/farmSettingsSection.ts';
import { createSettingsCommands } from '../../control/settings/settingsCommands.ts';
import type { FarmRuntime } from '../../modules/farm/farmRuntime.ts';
import type { FarmSettingsStore } from '../../modules/farm/farmSettings.ts';
import type { Foundation } from '../foundation.ts';
import type { ControlPart, ControlTools } from './controlPart.ts';

export type FarmControlSurroundings = Foundation & {
  farmSettings: FarmSettingsStore;
  /**
   * Only two functions of the runtime are asked for, so control cannot come to depend on the rest
   * of it.
   */
  farm: Pick<FarmRuntime<unknown>, 'runFarmCycleNowCommand' | 'loadDeactivatedTargets'>;
};

export function controlFarm(
  { config, inspectionPolicy, getSelectedWorldHost, farmSettings, farm }: FarmControlSurroundings,
  { moduleCommands, guard }: ControlTools,
): ControlPart {
  // These commands take no guard, unlike the settings commands below; they get the inspection
  // policy instead.
  const { toggleSendAllEnabledCommand, setFarmingStrategyCommand } = createFarmCommands({
    config,
    settings: farmSettings,
    inspectionPolicy,
  });
  const section = createFarmSettingsSection({
    settings: farmSettings,
    config,
    loadDeactivatedTargets: farm.loadDeactivatedTargets,
    getWorldHost: getSelectedWorldHost,
  });
  // Get, update and reset all come from the one section above, so a change to it reaches all
  // three.
  const settings = createSettingsCommands(section, { guard });

  // A command is chosen by name alone, so each strategy has its own row with the value fixed in
  // it: 'farm.strategy.roi' calls the setter with 'roi'.
  return {
    commands: {
      'farm.toggle': moduleCommands.toggleFarmEnabledCommand,
      'farm.run-now': farm.runFarmCycleNowCommand,
      'farm.strategy.roi': () => setFarmingStrategyCommand('roi'),
      'farm.strategy.bounty': () => setFarmingStrategyCommand('bounty'),
      'farm.strategy.hybrid': () => setFarmingStrategyCommand('hybrid'),
      'sendAll.toggle': toggleSendAllEnabledCommand,
    },
    operations: {
      getFarmSettings: settings.get,
      setFarmSettings: settings.update,
      resetFarmSettings: settings.reset,
    },
  };
}
