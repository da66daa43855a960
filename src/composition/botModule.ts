import type { BotWorker } from '../application/botWorker.ts';
import type { ModuleSwitchTable } from '../application/moduleSwitches.ts';
import type { CommandRunners } from '../control/commandDispatcher.ts';
import type { CommandTargets } from '../control/commandObject.ts';
import type { StatusSections } from '../control/status/createStatusSnapshot.ts';
import type { PortableSection } from '../modules/settingsTransfer/portable/portableSection.ts';
import type { SharedSection } from '../modules/settingsTransfer/shared/sharedSection.ts';
import type { VillageRemovalStep } from '../modules/villages/villageDataRemoval.ts';
import type { VillageListChanges } from '../modules/villages/villageListMerge.ts';
import type { VillageSettingsChange } from '../modules/villages/villageSettings.ts';

/** All that a module brings to the bot. The frames collect it from the list of modules and know none by name. */
export type BotModule = {
  switches?: Partial<ModuleSwitchTable>;
  workers?: readonly BotWorker[];
  status?: Partial<StatusSections>;
  /** By name, behind the dispatcher's gates. */
  commands?: CommandRunners;
  /** The control page's own calls and subscriptions. */
  operations?: CommandTargets;
  /** Its settings in a settings file, and through that in what the devices of a workspace share. */
  portableSection?: PortableSection;
  /** Settings that the devices share although no file carries them. */
  sharedSection?: SharedSection;
  /** The owner starts the bot: another program may have played from the same folder, and changed what is stored. */
  onOwnerStart?(): void;
  /** Lets go of what was known of the world before. */
  onWorldSelected?(): void;
  /** This device has left its workspace, or the owner has sent the other members away. */
  onWorkspaceSwitched?(): void;
  onVillageListChanged?(changes: VillageListChanges): void;
  /** The world has begun anew under its old address. */
  onNewRound?(): void;
  /** The owner has changed what is set for a village. */
  onVillageSettingsChanged?(change: VillageSettingsChange): void;
  /** Its stores that keep something of a village. */
  forgetVillage?: readonly VillageRemovalStep[];
  /** The host has brought its secure storage, and its way to ask the owner. */
  onHostArrived?(): void;
  /** The process is about to end. A phone's may live on, and then its host arrives again. */
  onShutDown?(): unknown;
};

export type ModuleTable = 'switches' | 'status' | 'commands' | 'operations';

/** A module's record, together with what it offers to other modules. */
export function defineModule<const Module extends BotModule>(module: Module): Module {
  return module;
}

/** One table of all modules' rows; no row stands in two. */
export function joinTables<Key extends ModuleTable>(
  modules: readonly BotModule[],
  key: Key,
): NonNullable<BotModule[Key]> {
  return Object.assign({}, ...modules.map((module) => module[key]));
}
