/*
 * Carries out the owner's commands in one of two ways: straight on the switches of this device or,
 * when shared control is active, through the state of the workspace. Which way it is gets decided
 * at each call. A toggle changes nothing in read-only mode, while stopping everything does not ask
 * for that mode.
 */
import { createLogger } from '../logging/logger.ts';
import { type StoragePersistencePolicy, storagePersistencePolicy } from '../modules/storage/persistencePolicy.ts';
import { createListeners, type Listeners } from '../utils/listeners.ts';
import type { InspectionPolicy } from './inspectionPolicy.ts';
import { CONTROL_SOURCE, type LocalOperationalState, type ModuleKey, type ModuleSwitches } from './moduleSwitches.ts';
import {
  isSharedOperationalControlActive,
  type SharedChange,
  type SharedOperationalState,
} from './sharedOperationalState.ts';

/** The owner's hand on the module switches. Each toggle answers how the module stands on this device afterwards. */
export type ModuleCommands = {
  toggleFarmEnabledCommand(): Promise<boolean>;
  toggleBuildEnabledCommand(): Promise<boolean>;
  toggleMilitaryEnabledCommand(): Promise<boolean>;
  toggleHeroEnabledCommand(): Promise<boolean>;
  toggleNpcExchangeAutoEnabledCommand(): Promise<boolean>;
  toggleAutoDodgeEnabledCommand(): Promise<boolean>;
  stopAllAutomationCommand(): Promise<StopAllAnswer>;
  /** Tells what runs without a switch that the owner has stopped everything. */
  onAllStopped: Listeners<[]>['add'];
};

type StopAllAnswer = SharedChange | { ok: true; local: true; state: LocalOperationalState };

export type ModuleCommandsDeps = {
  switches: ModuleSwitches;
  inspectionPolicy: Pick<InspectionPolicy, 'isReadOnly'>;
  sharedOperationalState: SharedOperationalState;
  persistencePolicy?: Pick<StoragePersistencePolicy, 'isPersistenceBlocked'>;
};

const log = createLogger('STOP ALL', '🛑');

export function createModuleCommands({
  switches,
  inspectionPolicy,
  sharedOperationalState,
  persistencePolicy = storagePersistencePolicy,
}: ModuleCommandsDeps): ModuleCommands {
  const allStopped = createListeners<[]>();

  return {
    onAllStopped: allStopped.add,
    toggleFarmEnabledCommand: () => toggle('farm'),
    toggleBuildEnabledCommand: () => toggle('build'),
    toggleMilitaryEnabledCommand: () => toggle('military'),
    toggleHeroEnabledCommand: () => toggle('hero'),
    toggleNpcExchangeAutoEnabledCommand: () => toggle('npc', '🪙 NPC AUTO'),
    toggleAutoDodgeEnabledCommand: () => toggle('autoDodge', '🛡️ AUTO DODGE'),
    async stopAllAutomationCommand() {
      const isShared = isSharedOperationalControlActive(sharedOperationalState);
      const answer = isShared ? await sharedOperationalState.stopAll() : switchAllOff();
      // A stop that the workspace refused comes back with ok false, and the listeners hear nothing
      // of it.
      if (answer.ok) allStopped.notify();
      return answer;
    },
  };

  function switchAllOff(): StopAllAnswer {
    // The modules object is a fresh copy: setting its entries to false switches nothing until it
    // is applied below.
    const { modules, autoDodgeMode } = switches.readLocalOperationalState();
    for (const module of Object.keys(modules) as ModuleKey[]) modules[module] = false;
    // The dodge mode goes back as it was read, so a stop changes only the switches. With
    // persistence blocked they go off for this run, and no preference is saved.
    switches.applyLocalOperationalState(
      { modules, autoDodgeMode },
      { source: CONTROL_SOURCE.OPERATOR, persist: !persistencePolicy.isPersistenceBlocked() },
    );
    log.info('every automation module is OFF on this device.');
    return { ok: true, local: true, state: switches.readLocalOperationalState() };
  }

  /** A module with a heading also tells of its switch among its own lines. */
  async function toggle(module: ModuleKey, heading?: string): Promise<boolean> {
    // Answers how the module stands: true for one that is on, though nothing was switched.
    if (inspectionPolicy.isReadOnly()) return switches.isOn(module);
    if (!isSharedOperationalControlActive(sharedOperationalState)) {
      // Throws for npc and autoDodge when the switch can't be saved. The promise then rejects and
      // the heading is not printed, but the module stays switched for this run.
      const isOn = switches.toggle(module);
      if (heading) console.log(`${heading}: ${isOn ? 'ON' : 'OFF'}`);
      return isOn;
    }
    // The state that the workspace then takes is applied to this device before this resolves.
    await sharedOperationalState.toggleModule(module);
    // Read from the switch and not from the answer of toggleModule, so the caller learns what
    // holds on this device.
    return switches.isOn(module);
  }
}
