/*
 * Swaps a staged executable into the place of the launched one and reports the outcome as a code.
 * The stage and its digest are checked first, then the old process is awaited, and only after that
 * is anything written near the target. The old file is copied into the stage as a backup, the new
 * one is copied beside the target and renamed over it, and the backup is kept until the new
 * program has started, because a failed start is answered by putting it back.
 */
import { readdirSync } from 'node:fs';
import { copyFile, rename } from 'node:fs/promises';
import { basename, dirname, isAbsolute, join } from 'node:path';
import { createLogger } from '../../../logging/logger.ts';
import { errorCode } from '../../../utils/errors.ts';
import { pollUntil } from '../../../utils/pollUntil.ts';
import { readOr } from '../../../utils/readOr.ts';
import { wait } from '../../../utils/wait.ts';
import { PORTABLE_UPDATE_CODE as CODE, type PortableUpdateCode } from '../plan/portableCodes.ts';
import { isPortableStageId, PORTABLE_UPDATE_RECORD_FILE_NAME } from '../plan/stagingRecord.ts';
import { acceptsNewFile, hasDigest, remove, sizeOfFile } from './artifactFile.ts';
import { createNonce, readStage, type Stage } from './stage.ts';
import type { SpawnDetached } from './updateEngine.ts';

export type PortableApply = {
  stagingRoot: string;
  stageId: string;
  /** The process of the old program. */
  waitPid: number | null;
  spawnDetached: SpawnDetached;
  waitForExitTimeoutMs?: number;
};

const DEFAULT_WAIT_FOR_EXIT_TIMEOUT_MS = 120_000;
const DEFAULT_WAIT_POLL_INTERVAL_MS = 250;
/**
 * Forty attempts have 39 pauses of 250 ms between them, so a blocked rename is given up after
 * about 9.75 seconds.
 */
const DEFAULT_REPLACE_ATTEMPTS = 40;
const DEFAULT_REPLACE_RETRY_DELAY_MS = 250;
/**
 * Errors that may pass once another program lets go of the file; with any other code the first
 * attempt is also the last.
 */
const RETRYABLE_REPLACE_ERRORS = ['EBUSY', 'EPERM', 'EACCES', 'ETXTBSY'];
const BACKUP_FILE_PREFIX = 'previous-';
const INCOMING_FILE_SUFFIX = '.taloven-update';

const log = createLogger('UPDATE', '🔄');

/**
 * Puts the staged executable in the launched one's place by one rename, and starts it. Wherever it is cut off, that
 * place holds a whole program. Answers how it ended.
 */
export async function applyPortableUpdate(apply: PortableApply): Promise<PortableUpdateCode> {
  const { stagingRoot, stageId, spawnDetached } = apply;
  if (!isAbsolute(stagingRoot)) return CODE.STAGING_ROOT_INVALID;
  // The id becomes a folder name under the staging root, so its form is checked before a path is
  // built from it.
  if (!isPortableStageId(stageId)) return CODE.ARGUMENTS_INVALID;
  const stage = readStage(stagingRoot, stageId);
  if (!stage.ok) return stage.code;
  const { targetExecutablePath: target, sha512, version } = stage.record;
  if (!(await hasDigest(stage.artifactPath, sha512))) return CODE.ARTIFACT_INTEGRITY_FAILED;
  if (sizeOfFile(target) === null) return CODE.REPLACEMENT_FAILED;
  // A timeout here leaves the target's folder untouched, since the probe, the sweep and the copies
  // come later.
  if (!(await waitForProcessExit(apply))) return CODE.PREVIOUS_PROCESS_STILL_RUNNING;
  if (!acceptsNewFile(dirname(target), 'apply-probe')) return CODE.REPLACEMENT_NOT_WRITABLE;

  const backup = join(stage.folder, BACKUP_FILE_PREFIX + basename(target));
  // Copied, not moved: the target has to stay in place until the rename replaces it.
  if (!(await copy(target, backup))) return CODE.REPLACEMENT_FAILED;
  // Must run before bringIn, whose own incoming copy bears a name that this sweep would match.
  removeAbandonedIncomingCopies(target);
  const failure = await bringIn(stage);
  // A failure from bringIn means that the rename did not happen: the target is still the old
  // program, so there is nothing to roll back and nothing is started.
  if (!failure && !(await spawnDetached({ command: target, args: [], cwd: dirname(target) }))) {
    // Both answers skip the cleanup below, so the backup stays in the stage when the old program
    // could not be put back.
    return (await rollBack(backup, target)) ? CODE.ROLLED_BACK : CODE.RELAUNCH_FAILED;
  }
  remove(backup);
  if (failure) return failure;
  // Without its record the stage is spent, also where its executable, which runs now, can't be removed.
  remove(join(stage.folder, PORTABLE_UPDATE_RECORD_FILE_NAME));
  remove(stage.folder);
  log.info(`portable executable replaced with ${version}`);
  return CODE.APPLIED;
}

/**
 * The copy is made beside the target because a rename replaces a file in one step only within a
 * volume, and the staging root may lie on another. The digest is taken again from the copy, since
 * that is the file which ends up being launched. Null means success.
 */
async function bringIn({ artifactPath, record }: Stage): Promise<PortableUpdateCode | null> {
  const { targetExecutablePath: target, sha512 } = record;
  const incoming = `${target}${INCOMING_FILE_SUFFIX}-${createNonce()}.tmp`;
  try {
    if (!(await copy(artifactPath, incoming))) return CODE.REPLACEMENT_NOT_WRITABLE;
    if (!(await hasDigest(incoming, sha512))) return CODE.ARTIFACT_INTEGRITY_FAILED;
    return (await replaceWithRetries(incoming, target)) ? null : CODE.REPLACEMENT_FAILED;
  } finally {
    remove(incoming);
  }
}

async function rollBack(backup: string, target: string): Promise<boolean> {
  const restored = `${target}${INCOMING_FILE_SUFFIX}-restore-${createNonce()}.tmp`;
  const isBack = (await copy(backup, restored)) && (await replaceWithRetries(restored, target));
  remove(restored);
  return isBack;
}

/**
 * Ends only by a return: true after a rename, false on the last attempt or on an error that
 * waiting won't cure.
 */
async function replaceWithRetries(from: string, target: string): Promise<boolean> {
  for (let attempt = 1; ; attempt += 1) {
    try {
      await rename(from, target);
      return true;
    } catch (error) {
      if (attempt === DEFAULT_REPLACE_ATTEMPTS || !RETRYABLE_REPLACE_ERRORS.includes(errorCode(error) ?? ''))
        return false;
      await wait(DEFAULT_REPLACE_RETRY_DELAY_MS);
    }
  }
}

function removeAbandonedIncomingCopies(target: string): void {
  const folder = dirname(target);
  for (const name of readOr(() => readdirSync(folder), [])) {
    // For a target `app.exe` this matches `app.exe.taloven-update-<nonce>.tmp` and also the
    // `-restore-` copies of rollBack, but not `app.exe` itself.
    if (name.startsWith(`${basename(target)}${INCOMING_FILE_SUFFIX}-`) && name.endsWith('.tmp'))
      remove(join(folder, name));
  }
}

function waitForProcessExit({ waitPid, waitForExitTimeoutMs = DEFAULT_WAIT_FOR_EXIT_TIMEOUT_MS }: PortableApply) {
  return pollUntil(() => waitPid === null || !isProcessAlive(waitPid), Boolean, {
    timeoutMs: waitForExitTimeoutMs,
    pauseMs: [DEFAULT_WAIT_POLL_INTERVAL_MS, DEFAULT_WAIT_POLL_INTERVAL_MS],
  });
}

function isProcessAlive(pid: number): boolean {
  try {
    // Signal 0 delivers nothing and only tests whether the process exists. EPERM means that it
    // does, but may not be signalled from here.
    return process.kill(pid, 0);
  } catch (error) {
    return errorCode(error) === 'EPERM';
  }
}

function copy(from: string, to: string): Promise<boolean> {
  return copyFile(from, to).then(
    () => true,
    () => false,
  );
}
