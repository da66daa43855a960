/*
 * Gathers the control parts into two ways in: a dispatcher for commands by name and a command
 * object for the control page. Each part is given the same tools and returns its rows, which are
 * then joined into one table of commands and one of operations. The dispatcher has to be made
 * first, because the command object calls it. Village settings have a third way in, handed out
 * beside these two.
 */
import { createModuleCommands } from '../application/moduleCommands.ts';
import type { ModuleSwitches } from '../application/moduleSwitches.ts';
import { createCommandDispatcher } from '../control/commandDispatcher.ts';
import { createCommandObject } from '../control/commandObject.ts';
import { createSettingsCommandGuard } from '../control/settings/settingsGuard.ts';
import { type BotControlSurroundings, controlBot } from './control/bot.ts';
import type { ControlPart, ControlTools } from './control/controlPart.ts';
import { controlDevice } from './control/device.ts';
import { controlFarm, type FarmControlSurroundings } from './control/farm.ts';
import { controlVillages, type VillageControlSurroundings } from './control/villages.ts';
import type { Game } from './game.ts';

export type ControlSurroundings = Game & { switches: ModuleSwitches } & BotControlSurroundings &
  FarmControlSurroundings &
  VillageControlSurroundings;

/** Everything the owner can ask for: the dispatcher, and the command object of the control page. */
export function composeControl(surroundings: ControlSurroundings) {
  // Made once and shared, so all parts put their settings changes through the same guard.
  const tools: ControlTools = {
    moduleCommands: createModuleCommands(surroundings),
    guard: createSettingsCommandGuard(surroundings),
  };
  // Kept under its own name because its settings command, which is in neither table, is needed
  // again at the end.
  const villages = controlVillages(surroundings, tools);
  const parts: readonly ControlPart[] = [
    controlBot(surroundings, tools),
    controlDevice(surroundings, tools),
    villages,
    controlFarm(surroundings, tools),
  ];

  // The surroundings are spread first, so the page getter and the joined commands take precedence
  // over fields of the same name.
  const { executeControlCommand } = createCommandDispatcher({
    ...surroundings,
    getActiveControlPage: surroundings.browser.getTravianPage,
    commands: joinTables(parts.map(({ commands }) => commands)),
  });
  const commandObject = createCommandObject({
    ...joinTables(parts.map(({ operations }) => operations)),
    executeCommand: executeControlCommand,
    // Goes through the dispatcher like a command by name, so the page's button meets the same
    // gates. The capital's refresh below does likewise.
    refreshVillageOverview: () => executeControlCommand('villageOverview.refresh'),
    refreshCapital: () => executeControlCommand('villages.capital.refresh'),
  });

  return {
    executeControlCommand,
    commandObject,
    updateVillageSettings: villages.executeVillageSettingsUpdateCommand,
  };
}

/** No row stands in two tables. */
function joinTables<Table extends object>(tables: readonly (Table | undefined)[]): Table {
  // A part without a table gives undefined, which Object.assign passes over. If two tables did
  // hold the same name, the later part would win without an error.
  return Object.assign({}, ...tables);
}
