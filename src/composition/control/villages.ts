/*
 * Turns the village settings, the overview, the capital check and the live status into commands
 * and operations. Refreshes of the overview and the capital are commands, which the control page
 * also reaches through the dispatcher. Settings changes come in two forms from one factory: one
 * for the page, the other returned beside the tables for callers outside them.
 */
import { createCapitalCommand } from '../../control/capitalCommand.ts';
import type { LiveStatusCommands } from '../../control/liveStatusCommands.ts';
import {
  createVillageSettingsCommands,
  type VillageSettingsCommands,
} from '../../control/settings/villageSettingsCommands.ts';
import type { StatusSnapshot } from '../../control/status/statusSnapshot.ts';
import type { Foundation } from '../foundation.ts';
import type { composeStatistics } from '../statistics.ts';
import type { Villages } from '../villages.ts';
import type { ControlPart, ControlTools } from './controlPart.ts';

/**
 * The statistics type follows from what its composing function returns, so a command renamed there
 * shows up here as a type error.
 */
export type VillageControlSurroundings = Foundation &
  Villages & {
    liveStatusCommands: LiveStatusCommands;
    statistics: ReturnType<typeof composeStatistics>;
    buildControlStatusSnapshot: () => StatusSnapshot;
  };

/** The villages, with the way in that the control server takes beside the dispatcher. */
export function controlVillages(
  surroundings: VillageControlSurroundings,
  { guard }: ControlTools,
): ControlPart & Pick<VillageSettingsCommands<StatusSnapshot>, 'executeVillageSettingsUpdateCommand'> {
  const { villageSettings, capitalCheck, liveStatus, liveStatusCommands, statistics } = surroundings;

  // The factory takes the snapshot builder and other fields from the spread; settings and guard
  // come after it and therefore win.
  const { updateVillageSettingsCommand, executeVillageSettingsUpdateCommand } = createVillageSettingsCommands({
    ...surroundings,
    settings: villageSettings,
    guard,
  });

  // The last field lies outside both tables, so joining them does not carry it along. The caller
  // must take it from this part by name.
  return {
    commands: {
      'villageOverview.refresh': statistics.refreshVillageOverviewCommand,
      'villages.capital.refresh': createCapitalCommand(capitalCheck),
    },
    operations: {
      updateVillageMilitarySettings: updateVillageSettingsCommand,
      getVillageOverview: statistics.getVillageOverviewCommand,
      selectLiveStatusVillage: liveStatus.selectVillage,
      refreshLiveStatus: liveStatusCommands.refreshLiveStatusCommand,
    },
    executeVillageSettingsUpdateCommand,
  };
}
