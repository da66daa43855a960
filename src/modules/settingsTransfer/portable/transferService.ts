/*
 * Exports the settings as a document and imports one in two steps. The preview checks the text,
 * plans the import against the stores and keeps the checked document under a random token. Apply
 * takes the token, plans again, writes a backup and then the sections, taking back what was
 * written when one of them fails. The pending document is the one state kept between calls, and a
 * new service starts without any.
 */
import { randomUUID } from 'node:crypto';
import { errorCode, safeErrorMessage } from '../../../utils/errors.ts';
import { readOr } from '../../../utils/readOr.ts';
import { SETTINGS_TRANSFER_ERROR_CODE as CODE, type Failure, fail } from '../failure.ts';
import { rollBack, type Written } from '../rollback.ts';
import { asWorldHost } from '../worldHost.ts';
import { type CheckedDocument, parseSettingsDocumentText } from './documentCheck.ts';
import { buildSettingsDocument, type SettingsExportDocument, suggestSettingsExportFileName } from './exportDocument.ts';
import { type ImportPlan, type ImportSummary, planImport } from './importPlan.ts';
import type { PortableSection } from './portableSection.ts';
import { writeSettingsBackupFile } from './settingsFiles.ts';

/** Nothing here waits, so no worker ever sees half of an import. */
export type SettingsTransferService = {
  exportSettings(): SettingsExport | Failure;
  /** Takes the place of the import that was pending, also when it fails. */
  previewImport(text: string): ImportPreview | Failure;
  /** A token serves once, whatever comes of it. */
  applyImport(token: unknown): AppliedImport | Failure;
};

type SettingsExport = { success: true; document: SettingsExportDocument; fileName: string };
export type ImportPreview = { success: true; token: string; summary: ImportSummary };
export type AppliedImport = { success: true; summary: ImportSummary; backupFileName: string; restartRequired: false };

export type SettingsTransferDeps = {
  getSections: () => readonly PortableSection[];
  getAppVersion: () => string | null;
  /**
   * Asked at the preview and again at the apply, and both answers must agree. One that can't be
   * read counts as null.
   */
  getSelectedWorldHost: () => string | null;
  resolveBackupDir: () => string;
  now?: () => number;
};

export function createSettingsTransferService(deps: SettingsTransferDeps): SettingsTransferService {
  const { getSections, getAppVersion, getSelectedWorldHost, resolveBackupDir, now = Date.now } = deps;
  const readCurrentHost = () => asWorldHost(readOr(getSelectedWorldHost, null));
  // Set only by a preview that succeeded to the end; host is the world selected at that moment, or
  // null.
  let pending: { token: string; document: CheckedDocument; host: string | null } | null = null;

  return {
    exportSettings,
    previewImport(text) {
      pending = null;
      const document = parseSettingsDocumentText(text, getSections());
      if (!document.success) return document;
      const host = readCurrentHost();
      const plan = readingStores(() => planImport(document, host));
      if (!plan.success) return plan;
      pending = { token: randomUUID(), document, host };
      return { success: true, token: pending.token, summary: plan.summary };
    },
    applyImport(token) {
      // A wrong token leaves the pending import in place, so the right one still works afterwards.
      if (!pending || pending.token !== token) {
        return fail(CODE.NOT_PENDING, 'Choose the settings file again before importing.');
      }
      const { document, host } = pending;
      // Cleared before the steps that can fail, so a second try has to start with a new preview.
      pending = null;
      if (readCurrentHost() !== host) {
        const message = 'The selected game world changed after the settings file was chosen. Choose the file again.';
        return fail(CODE.WORLD_CHANGED, message);
      }
      // Settings may have changed since the preview. Planning anew takes the snapshots from what
      // is stored now, and the summary answered is that of this plan, not the one shown before.
      const plan = readingStores(() => planImport(document, host));
      if (!plan.success) return plan;
      const backup = backUp(plan);
      // Up to here no store has been written, so a failed backup needs no rollback.
      return backup.success ? carryOut(plan, backup.fileName) : backup;
    },
  };

  function exportSettings(): SettingsExport | Failure {
    // One moment serves both the document's stamp and the file name.
    const at = new Date(now());
    return readingStores(() => ({
      success: true,
      document: buildSettingsDocument(getSections(), { at, appVersion: getAppVersion(), worldHost: readCurrentHost() }),
      fileName: suggestSettingsExportFileName(at),
    }));
  }

  // The document holds what every section exports, not just those in the plan; the extras come
  // from the planned steps. Must run before carryOut, while the snapshots and the stores still
  // agree.
  function backUp({ steps }: ImportPlan): { success: true; fileName: string } | Failure {
    const current = exportSettings();
    if (!current.success) return current;
    try {
      const extras = steps.flatMap(({ value, snapshot }) => snapshot.listBackupExtras(value));
      return { success: true, fileName: writeSettingsBackupFile(resolveBackupDir(), current.document, extras) };
    } catch (error) {
      const message = `A backup of the current settings could not be written: ${safeErrorMessage(error)}`;
      return fail(CODE.BACKUP_FAILED, message);
    }
  }
}

/**
 * Writes in the order of the steps and stops at the first failure. If general and farm are written
 * and npcExchange fails, farm is restored first, then general.
 */
function carryOut({ steps, summary }: ImportPlan, backupFileName: string): AppliedImport | Failure {
  const written: Written[] = [];
  for (const { section, value, snapshot } of steps) {
    const { key } = section;
    try {
      snapshot.write(value);
    } catch (error) {
      // A write that fails has left its own store as it was.
      const details = { section: key, ...rollBack(written), backupFileName };
      return fail(CODE.WRITE_FAILED, `Importing section "${key}" failed: ${safeErrorMessage(error)}`, details);
    }
    // Noted only after the write returned, so the section that failed is not among those restored.
    written.push({ key, restore: snapshot.restore });
  }
  // A loop of its own after the last write, so an import that is rolled back never reaches the
  // running config.
  for (const { section } of steps) section.applyToConfig?.();
  return { success: true, summary, backupFileName, restartRequired: false };
}

/**
 * Turns what a store throws into an answer, so callers need to look only at success.
 */
function readingStores<Answer extends { success: true }>(read: () => Answer): Answer | Failure {
  try {
    return read();
  } catch (error) {
    const message = `The current settings could not be read: ${safeErrorMessage(error)}`;
    return fail(CODE.CURRENT_UNREADABLE, message, { code: errorCode(error) });
  }
}
