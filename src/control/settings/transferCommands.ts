/*
 * Exports the settings to a file and imports them again in two steps, with the host's dialogs
 * choosing the paths. A preview reads the chosen file and hands it to the transfer service; the
 * later apply passes only a token back to that service. Each command asks the guard before it does
 * anything else. Failures from reading, previewing, saving or applying are logged on their way
 * out, whereas guard refusals and cancelled dialogs are returned silently.
 */
import { basename } from 'node:path';
import { createLogger } from '../../logging/logger.ts';
import { SETTINGS_TRANSFER_ERROR_CODE as CODE, type Failure, fail } from '../../modules/settingsTransfer/failure.ts';
import { toFileText } from '../../modules/settingsTransfer/portable/exportDocument.ts';
import { readSettingsImportFile } from '../../modules/settingsTransfer/portable/settingsFiles.ts';
import type {
  AppliedImport,
  ImportPreview,
  SettingsTransferService,
} from '../../modules/settingsTransfer/portable/transferService.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import type { SettingsRefusal } from './settingsAnswer.ts';
import type { SettingsCommandGuard } from './settingsGuard.ts';

/**
 * The details are optional because a refusal from the guard or a cancelled dialog carries none.
 */
export type TransferRefusal = SettingsRefusal & Partial<Pick<Failure, 'details'>>;
export type SettingsExportAnswer = { success: true; fileName: string } | TransferRefusal;
export type ImportChoiceAnswer = (ImportPreview & { fileName: string }) | TransferRefusal;
export type ImportAnswer = AppliedImport | TransferRefusal;

/** Export and import through the host's dialogs: the control page never names a path. */
export type TransferCommands = {
  /** Inspection mode leaves it free. */
  exportSettingsCommand(): Promise<SettingsExportAnswer>;
  previewSettingsImportCommand(): Promise<ImportChoiceAnswer>;
  /** What is refused here stays pending. */
  applySettingsImportCommand(token: unknown): ImportAnswer;
};

export type TransferCommandsDeps = {
  transfer: SettingsTransferService;
  guard: Pick<SettingsCommandGuard, 'refuseChange' | 'refuseSave'>;
  dialogs: {
    /** The file changes in one step, or not at all. */
    saveText(file: { fileName: string; text: string }): Promise<string | null>;
    chooseFile(): Promise<string | null>;
  };
  /** An import publishes nothing, so it would set this device apart from the others. */
  isWorkspaceShared: () => boolean;
  reloadCombineVillageVisits: () => unknown;
};

const CANCELLED = { success: false, error: 'settings-transfer-cancelled' } as const;
const log = createLogger('SETTINGS TRANSFER', '📦');

export function createTransferCommands(deps: TransferCommandsDeps): TransferCommands {
  const { transfer, guard, dialogs } = deps;

  return {
    async exportSettingsCommand() {
      // Asks refuseSave, not refuseChange, so inspection mode does not stop an export but blocked
      // storage does.
      const refusal = guard.refuseSave();
      if (refusal) return refusal;
      const exported = transfer.exportSettings();
      if (!exported.success) return logged('Export failed', exported);
      // A throw while the text is built or saved becomes an ordinary failure answer, so the page's
      // call does not reject because of it.
      try {
        const fileName = await dialogs.saveText({ fileName: exported.fileName, text: toFileText(exported.document) });
        // Null means that no file was chosen; otherwise the name the dialog gives back is
        // reported, which may differ from the suggested one.
        return fileName === null ? CANCELLED : { success: true, fileName };
      } catch (error) {
        const message = `The settings file could not be saved: ${safeErrorMessage(error)}`;
        return logged('Export failed', fail(CODE.EXPORT_WRITE_FAILED, message));
      }
    },

    async previewSettingsImportCommand() {
      const refusal = guard.refuseChange();
      if (refusal) return refusal;
      const path = await dialogs.chooseFile();
      if (path === null) return CANCELLED;
      const file = readSettingsImportFile(path);
      // A file that could not be read skips the preview, and its failure takes the same way out as
      // a rejected preview.
      const preview = file.success ? transfer.previewImport(file.text) : file;
      // Only the last part of the path leaves this function: for /a/b/export.json the page sees
      // export.json.
      return preview.success ? { ...preview, fileName: basename(path) } : logged('Import file rejected', preview);
    },

    applySettingsImportCommand(token) {
      const refusal = guard.refuseChange();
      if (refusal) return refusal;
      // Has to be checked before applyImport, so the pending import is not touched and its token
      // can be used once the workspace is no longer shared.
      if (deps.isWorkspaceShared()) {
        return fail(
          CODE.SHARED_WORKSPACE,
          'Importing a settings file is unavailable in a shared workspace; change the settings on their pages instead.',
        );
      }
      const answer = transfer.applyImport(token);
      // Runs after the import whether it succeeded or not, but not after the refusals above, which
      // return before anything is applied.
      deps.reloadCombineVillageVisits();
      if (!answer.success) return logged('Import failed', answer);
      log.info(`Settings imported. Backup: ${answer.backupFileName}`);
      return answer;
    },
  };
}

/**
 * Hands back the same failure it logs, so a caller can log and return in one expression.
 */
function logged(what: string, failure: Failure): Failure {
  log.warn(`${what}: ${failure.error}`, '📦');
  return failure;
}
