/*
 * Builds the two routes for settings out of what the modules offer. Portable sections feed the
 * export and import commands, and the shared document uses them too, next to the modules' shared
 * sections. Both routes write their backups to the same folder. Sections are collected from
 * getModules at each request, and applying a shared payload is wrapped so that the military part
 * is woken once.
 */
import { join } from 'node:path';
import { isSharedOperationalControlActive } from '../application/sharedOperationalState.ts';
import { createTransferCommands } from '../control/settings/transferCommands.ts';
import { resolveSharedSettingsWorld } from '../modules/session/sharedSettingsWorld.ts';
import { PORTABLE_SECTION_KEYS } from '../modules/settingsTransfer/portable/portableSection.ts';
import { SETTINGS_BACKUP_DIR_NAME } from '../modules/settingsTransfer/portable/settingsFiles.ts';
import { createSettingsTransferService } from '../modules/settingsTransfer/portable/transferService.ts';
import {
  createSharedSettingsDocumentService,
  type SharedSettingsDocumentService,
} from '../modules/settingsTransfer/shared/documentService.ts';
import { SETTINGS_ROOT } from '../modules/storage/dataRoots.ts';
import { type BotModule, defineModule } from './botModule.ts';
import type { Controls } from './controls.ts';
import type { Foundation } from './foundation.ts';
import type { Military } from './military.ts';
import type { Workspace } from './workspace.ts';

export type TransferSurroundings = {
  foundation: Foundation;
  workspace: Workspace;
  controls: Controls;
  military: Military;
  /**
   * Asked at use, so modules that are composed later are still found.
   */
  getModules: () => readonly BotModule[];
};

/** How the modules' settings leave this device and reach it: as a file, and as the workspace's shared document. */
export function composeTransfer({ foundation, workspace, controls, military, getModules }: TransferSurroundings) {
  const { guard, shared } = controls.settingsGates;
  // Resolved on each call, so the folder follows the active settings root.
  const resolveBackupDir = () => join(SETTINGS_ROOT.resolveActiveRoot(), SETTINGS_BACKUP_DIR_NAME);
  const getPortableSections = () => {
    // A module without a portable section contributes nothing to the list.
    const sections = getModules().flatMap(({ portableSection }) => portableSection ?? []);
    // Puts the sections in the order of the keys, whatever the order of the modules: with keys A,
    // B and modules offering B, then A, the result is A, B. A section whose key is not listed
    // drops out.
    return PORTABLE_SECTION_KEYS.flatMap((key) => sections.filter((section) => section.key === key));
  };

  const commands = createTransferCommands({
    transfer: createSettingsTransferService({
      getSections: getPortableSections,
      getAppVersion: foundation.getAppVersion,
      getSelectedWorldHost: foundation.getSelectedWorldHost,
      resolveBackupDir,
    }),
    guard,
    dialogs: foundation.host,
    // Either kind of sharing is enough, settings or operational control.
    isWorkspaceShared: () =>
      shared.isSharedModeActive() || isSharedOperationalControlActive(controls.sharedOperationalState),
    reloadCombineVillageVisits: foundation.appSettings.reloadCombineVillageVisits,
  });

  const document = createSharedSettingsDocumentService({
    getPortableSections,
    // Unlike the portable ones, these stay in the order of the modules.
    getSharedSections: () => getModules().flatMap(({ sharedSection }) => sharedSection ?? []),
    getWorldProvenance: () =>
      resolveSharedSettingsWorld({
        selectedWorld: foundation.selectedWorldStore.getSelectedWorld(),
        workspaceBinding: workspace.getWorkspaceBinding(),
        expectedWorkspaceId: workspace.getWorkspaceId(),
      }),
    resolveBackupDir,
  });
  // The same service with applyPayload replaced; the spread must come first, or the original would
  // overwrite the wrapper.
  const sharedSettingsDocument: SharedSettingsDocumentService = {
    ...document,
    // The original apply runs inside the military wrapper, which learns from the second function
    // whether the result was a success.
    applyPayload: (payload) =>
      military.withOneMilitaryWake(
        () => document.applyPayload(payload),
        ({ success }) => success,
      ),
  };

  return defineModule({
    operations: {
      exportSettings: commands.exportSettingsCommand,
      chooseSettingsImportFile: commands.previewSettingsImportCommand,
      applySettingsImport: commands.applySettingsImportCommand,
    },

    sharedSettingsDocument,
  });
}
