/*
 * Moves single build templates between the library and files picked by the user. Export first asks
 * the template commands for the text and then opens the save dialog; import first picks and reads
 * a file and then hands its text to the import command. A null from either dialog means the user
 * backed out and gives the shared cancelled answer.
 */
import { readBuildTemplateFile } from '../../modules/economy/templates/templateTransfer.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import type { TemplateChangeAnswer, TemplateExportAnswer } from './templateAnswers.ts';
import type { BuildTemplateCommands } from './templateCommands.ts';

export type TemplateFileDeps = {
  commands: Pick<BuildTemplateCommands, 'exportBuildTemplateCommand' | 'importBuildTemplateCommand'>;
  dialogs: {
    /**
     * Resolves to the name of the written file, or to null when the user cancels; a rejection is
     * reported as a failed write.
     */
    saveText(file: { fileName: string; text: string }): Promise<string | null>;
    chooseFile(): Promise<string | null>;
  };
};

/**
 * Has a code but no reason, which lets a caller tell backing out from a real failure by the code.
 */
const CANCELLED = { success: false, code: 'build-template-transfer-cancelled' } as const;

/** Export and import through the host's dialogs: the control page never names a path. */
export function createTemplateFileCommands({ commands, dialogs }: TemplateFileDeps) {
  return {
    async exportBuildTemplate(templateId: unknown): Promise<TemplateExportAnswer> {
      const exported = commands.exportBuildTemplateCommand(templateId);
      // A template that is missing or can't be serialized is refused here, before any dialog
      // opens.
      if (!exported.success) return exported;
      try {
        const fileName = await dialogs.saveText({ fileName: exported.fileName, text: exported.text });
        return fileName === null ? CANCELLED : { success: true, fileName };
      } catch (error) {
        return { success: false, code: 'build-template-export-write-failed', message: safeErrorMessage(error) ?? '' };
      }
    },

    async importBuildTemplate(nameLabel: unknown): Promise<TemplateChangeAnswer> {
      const path = await dialogs.chooseFile();
      if (path === null) return CANCELLED;
      // The path stays inside this function: the page gets neither the path nor the text, only the
      // library's answer or the code of a failed read.
      const file = readBuildTemplateFile(path);
      return file.ok
        ? commands.importBuildTemplateCommand(file.text, { nameLabel })
        : { success: false, code: file.code };
    },
  };
}
