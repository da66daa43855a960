import type { ModuleCommands } from '../../application/moduleCommands.ts';
import type { CommandRunners } from '../../control/commandDispatcher.ts';
import type { CommandTargets } from '../../control/commandObject.ts';
import type { SettingsCommandGuard } from '../../control/settings/settingsGuard.ts';

/** What a module adds to what the owner can ask for. */
export type ControlPart = {
  /** By name, behind the dispatcher's gates. */
  commands?: CommandRunners;
  /** The control page's own calls and subscriptions. */
  operations?: CommandTargets;
};

/** What the modules' parts have in common. */
export type ControlTools = { moduleCommands: ModuleCommands; guard: SettingsCommandGuard };
