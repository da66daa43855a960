/*
 * Creates, reads back and clears the folders under the staging root, each of which holds one
 * download. Nothing is remembered between calls: readStage rebuilds a stage from its record and
 * checks the executable's length against it. It does not take the digest, which is left to callers
 * that are about to copy or start the file.
 */
import { randomBytes } from 'node:crypto';
import { lstatSync, mkdirSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { createLogger } from '../../../logging/logger.ts';
import { CodedError, errorCode } from '../../../utils/errors.ts';
import { readOr } from '../../../utils/readOr.ts';
import { readJsonFile } from '../../storage/jsonFile.ts';
import { PORTABLE_UPDATE_CODE as CODE, type PortableUpdateCode } from '../plan/portableCodes.ts';
import {
  PORTABLE_UPDATE_RECORD_FILE_NAME,
  PORTABLE_UPDATE_RECORD_MAX_BYTES,
  type PortableStagingRecord,
  validatePortableStagingRecord,
} from '../plan/stagingRecord.ts';
import { remove, sizeOfFile } from './artifactFile.ts';

/** The folder of one download, with a record that holds and an executable of the right length. */
export type Stage = { ok: true; folder: string; record: PortableStagingRecord; artifactPath: string };

const log = createLogger('UPDATE', '🔄');

/**
 * Twelve hex digits, which keep the folders and temporary files of separate attempts apart.
 */
export const createNonce = () => randomBytes(6).toString('hex');

/** Answers the folder, or null. One that this attempt didn't make, a link to elsewhere included, is never used. */
export function createStageDirectory(stagingRoot: string, stageId: string): string | null {
  const folder = join(stagingRoot, stageId);
  // Tells the log which call failed, as both mkdirSync calls can end with the same error code.
  let step = 'create-staging-root';
  try {
    mkdirSync(stagingRoot, { recursive: true });
    step = 'create-stage-directory';
    // Not recursive, unlike the call for the root: a name that exists already, even as a link,
    // throws here instead of being taken over.
    mkdirSync(folder);
    step = 'inspect-stage-directory';
    if (!lstatSync(folder).isDirectory()) throw new CodedError('ENOTDIR', 'not a directory');
    return folder;
  } catch (error) {
    log.error(`portable staging refused (step=${step} errno=${errorCode(error) ?? 'unknown'})`, '⛔');
    return null;
  }
}

export function readStage(stagingRoot: string, stageId: string): Stage | { ok: false; code: PortableUpdateCode } {
  const folder = join(stagingRoot, stageId);
  const recordPath = join(folder, PORTABLE_UPDATE_RECORD_FILE_NAME);
  // A missing record has no size and counts as Infinity, so absent and oversized ones are both
  // turned away before any parsing.
  if ((sizeOfFile(recordPath) ?? Infinity) > PORTABLE_UPDATE_RECORD_MAX_BYTES)
    return { ok: false, code: CODE.RECORD_MISSING };
  const stored = readJsonFile(recordPath);
  const record = stored.state === 'loaded' ? validatePortableStagingRecord(stored.value, stageId) : null;
  if (!record) return { ok: false, code: CODE.RECORD_INVALID };

  const artifactPath = join(folder, record.fileName);
  const size = sizeOfFile(artifactPath);
  // With a recorded size of 1000, a file of 999 bytes fails its integrity check, while no file at
  // all is reported as missing.
  if (size !== record.size)
    return { ok: false, code: size === null ? CODE.ARTIFACT_MISSING : CODE.ARTIFACT_INTEGRITY_FAILED };
  return { ok: true, folder, record, artifactPath };
}

export function listStages(stagingRoot: string): string[] {
  // A root that can't be listed counts as empty. Links to folders are not directories in this
  // listing, so pruning passes them by.
  const entries = readOr(() => readdirSync(stagingRoot, { withFileTypes: true }), []);
  return entries.filter((entry) => entry.isDirectory()).map(({ name }) => name);
}

/** Reclaims abandoned stages, and that of the last apply run, which can't delete itself while it runs. */
export function pruneStagingRoot(stagingRoot: string, isKept: (stageId: string) => boolean): void {
  // Removes every folder that isn't kept, whatever its name, so the staging root must hold nothing
  // but stages.
  for (const stageId of listStages(stagingRoot)) if (!isKept(stageId)) remove(join(stagingRoot, stageId));
}
