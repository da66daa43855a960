import { existsSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { readOr } from '../../../utils/readOr.ts';
import { readTextFile } from '../../../utils/textFile.ts';
import { writeFileWhole } from '../../storage/jsonFile.ts';
import { SETTINGS_TRANSFER_ERROR_CODE as CODE, type Failure, fail } from '../failure.ts';
import { MAX_SETTINGS_FILE_BYTES, refuseTooLarge } from './documentCheck.ts';
import { type SettingsExportDocument, toFileText } from './exportDocument.ts';
import type { BackupExtra } from './portableSection.ts';

export const SETTINGS_BACKUP_DIR_NAME = 'backups';
const SETTINGS_BACKUP_FILE_PREFIX = 'taloven-settings-backup-';
/** A backup names the owner's chats and where the troops hide. */
const OWNER_ONLY = 0o600;

/** The size is judged before anything is read. */
export function readSettingsImportFile(filePath: string): { success: true; text: string } | Failure {
  try {
    const file = statSync(filePath);
    if (!file.isFile()) return fail(CODE.FILE_UNREADABLE, 'The selected item is not a file.');
    if (file.size > MAX_SETTINGS_FILE_BYTES) return refuseTooLarge();
    return { success: true, text: readTextFile(filePath) };
  } catch {
    return fail(CODE.FILE_UNREADABLE, 'The settings file could not be read.');
  }
}

/**
 * Writes a file that can be imported like any export, and beside it what no export can hold. Answers the file's name;
 * throws, and leaves nothing behind, when one of them can't be written.
 */
export function writeSettingsBackupFile(
  backupDir: string,
  document: SettingsExportDocument,
  extras: readonly BackupExtra[],
): string {
  const base = SETTINGS_BACKUP_FILE_PREFIX + document.exportedAt.replaceAll(/[:.]/g, '-');
  let stem = base;
  for (let number = 1; existsSync(join(backupDir, `${stem}.json`)); number += 1) stem = `${base}-${number}`;

  const files = [
    ...extras.map(({ name, content }) => ({ path: join(backupDir, `${stem}.${name}.json`), content })),
    { path: join(backupDir, `${stem}.json`), content: document },
  ];
  try {
    for (const { path, content } of files) writeFileWhole(path, toFileText(content), { mode: OWNER_ONLY });
  } catch (error) {
    for (const { path } of files) readOr(() => rmSync(path, { force: true }), undefined);
    throw error;
  }
  return `${stem}.json`;
}
