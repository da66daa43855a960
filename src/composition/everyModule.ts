import type { ModuleKey } from '../application/moduleSwitches.ts';
import type { CommandTargets } from '../control/commandObject.ts';
import type { ControlCommandName } from '../control/controlCommands.ts';
import type { StatusSnapshot } from '../control/status/statusSnapshot.ts';
import type { BotModule, ModuleTable } from './botModule.ts';

/** The operations that the frames answer themselves. */
export type FrameOperation =
  | 'startBot'
  | 'stopBot'
  | 'getBotStatus'
  | 'getSessionSetupState'
  | 'selectGameWorld'
  | 'continueSessionEstablishment'
  | 'retrySessionEstablishment'
  | 'cancelSessionEstablishment'
  | 'executeCommand'
  | 'refreshVillageOverview'
  | 'refreshCapital';

/** The command object has it, but no page calls it. */
type SpareOperation = 'listBuildTemplates';

type CertainKeys<Rows> = { [Key in keyof Rows]-?: undefined extends Rows[Key] ? never : Key }[keyof Rows];

type RowsOf<Module, Table extends ModuleTable> = Module extends Record<Table, infer Rows> ? CertainKeys<Rows> : never;

type Unserved<Module> =
  | `switch ${Exclude<ModuleKey, RowsOf<Module, 'switches'>>}`
  | `status section ${Exclude<keyof StatusSnapshot, RowsOf<Module, 'status'>>}`
  | `command ${Exclude<ControlCommandName, RowsOf<Module, 'commands'>>}`
  | `operation ${Exclude<keyof CommandTargets, FrameOperation | SpareOperation | RowsOf<Module, 'operations'>>}`;

type Complete<Module> = [Unserved<Module>] extends [never] ? unknown : { unserved: Unserved<Module> };

/** Compiles only when every switch, status section, command and operation is some module's; the error names the rest. */
export function everyModule<Modules extends readonly BotModule[]>(
  modules: readonly [...Modules] & NoInfer<Complete<Modules[number]>>,
): readonly BotModule[] {
  return modules;
}
