/*
 * Applies shared settings that have already been checked. Each incoming section is first prepared
 * against the current state, then a backup is made, and only then do the writes run, noting in a
 * common progress object what they did. That object feeds the rollback after a failure and the
 * answer after a success. Between calls the function remembers one backup, which a repeated
 * attempt can use again.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { createLogger } from '../../../logging/logger.ts';
import { createProblemLog } from '../../../logging/problemLog.ts';
import { errorCode, safeErrorMessage } from '../../../utils/errors.ts';
import { readOr } from '../../../utils/readOr.ts';
import { type Failure, fail } from '../failure.ts';
import { buildSettingsDocument } from '../portable/exportDocument.ts';
import type { PortableSection } from '../portable/portableSection.ts';
import { writeSettingsBackupFile } from '../portable/settingsFiles.ts';
import { omitFields } from '../records.ts';
import { rollBack } from '../rollback.ts';
import { SHARED_SETTINGS_ERROR_CODE as CODE, digestOf } from './format.ts';
import type { ValidPayload } from './payloadCheck.ts';
import type { ApplyProgress, SectionWrite } from './sharedSection.ts';

/**
 * What was written stays inside, as it holds the restore functions; the list of sections that fell
 * back becomes two flags.
 */
export type AppliedPayload = Omit<ApplyProgress, 'written' | 'fellBackToDefaults'> & {
  success: true;
  longBreakFellBackToDefaults: boolean;
  marketFellBackToDefaults: boolean;
  worldProvenance: WorldProvenance;
  backupFileName: string;
};

/** The world that the workspace names for this device, how that is known, and else why not. */
export type WorldProvenance = { host: string | null; source: string | null; reason: string | null };

export type DocumentApplyDeps = {
  /** All of them go into the backup, also those that never travel. */
  getPortableSections: () => readonly PortableSection[];
  resolveBackupDir: () => string;
  now?: () => number;
};

type ApplyDocument = (payload: ValidPayload, world: WorldProvenance) => AppliedPayload | Failure;

/** Backs up, writes section by section, and takes everything back when one of them fails. */
export function createDocumentApply(deps: DocumentApplyDeps): ApplyDocument {
  const { getPortableSections, resolveBackupDir, now = Date.now } = deps;
  const tellProblem = createProblemLog(createLogger('SHARED SETTINGS', '🔁'));
  /** An apply that fails is tried again every half minute; its backup serves as long as nothing has changed. */
  let unspentBackup: { digest: string; fileName: string } | null = null;

  return ({ incoming, sourceWorldHost }, worldProvenance) => {
    const { host } = worldProvenance;
    // Every section is prepared before one is written, so a store that can't be read stops the
    // apply while nothing has changed. The null check matters: two unknown worlds would otherwise
    // count as the same one.
    const writes = readOr(() => incoming.map((prepare) => prepare(host !== null && host === sourceWorldHost)), null);
    if (!writes) return fail(CODE.CURRENT_UNREADABLE, 'The current settings could not be read.');
    const backupFileName = readOr(() => backUp(writes, host), null);
    if (!backupFileName) return fail(CODE.BACKUP_FAILED, 'A backup of the current settings could not be written.');

    const progress: ApplyProgress = {
      written: [],
      appliedSections: [],
      skippedWorldBound: [],
      skippedMilitaryVillages: [],
      fellBackToDefaults: [],
    };
    for (const { write, failureMessage } of writes) {
      try {
        // Each write has to note in progress.written what it changed, as the rollback knows of
        // nothing else.
        write(progress);
      } catch (error) {
        const rollback = rollBack(progress.written);
        const outcome = rollback.rolledBack ? 'Nothing changed' : `Not restored: ${rollback.notRestored.join(', ')}`;
        tellProblem(`${failureMessage} (${errorText(error)}) ${outcome}. Backup: ${backupFileName}`);
        return fail(CODE.WRITE_FAILED, failureMessage, { backupFileName, ...rollback });
      }
    }
    // The running config is told after the last write, so it needs no rollback of its own.
    for (const { applyToConfig } of writes) applyToConfig?.();
    // The backup belongs to the state before this success. The next apply makes a new one, even if
    // the settings come back to the same values.
    unspentBackup = null;
    tellProblem(null);

    const { written: _, fellBackToDefaults, ...done } = progress;
    return {
      success: true,
      ...done,
      longBreakFellBackToDefaults: fellBackToDefaults.includes('longBreak'),
      marketFellBackToDefaults: fellBackToDefaults.includes('market'),
      worldProvenance,
      backupFileName,
    };
  };

  // Answers the name of a backup that matches the current state, old or new. After a failed apply
  // that was fully rolled back, the next attempt finds the same digest and writes no file; a
  // setting changed in between gives another digest and a new backup.
  function backUp(writes: readonly SectionWrite[], worldHost: string | null): string {
    const folder = resolveBackupDir();
    const document = buildSettingsDocument(getPortableSections(), { at: new Date(now()), appVersion: null, worldHost });
    const extras = writes.flatMap(({ backupExtras }) => backupExtras);
    const files = [document, ...extras.map(({ content }) => content)];
    // The time of export differs at each call, so with it in the digest no two would ever match.
    const digest = digestOf(files.map((content) => omitFields(content, ['exportedAt'])));
    // The remembered file may have been removed from the folder since, and then it has to be
    // written again.
    if (unspentBackup?.digest !== digest || !existsSync(join(folder, unspentBackup.fileName))) {
      unspentBackup = { digest, fileName: writeSettingsBackupFile(folder, document, extras) };
    }
    return unspentBackup.fileName;
  }
}

/** A file error by its code: its message names a temporary file, another one each time. */
function errorText(error: unknown): string | null {
  return errorCode(error) ?? safeErrorMessage(error);
}
