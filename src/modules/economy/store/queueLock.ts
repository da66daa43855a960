import { randomBytes } from 'node:crypto';
import { mkdirSync, readFileSync, statSync, unlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { isPositiveInteger } from '../../../game/catalog/buildingDataChecks.ts';
import { errorCode } from '../../../utils/errors.ts';
import { nowIso } from '../../../utils/isoTime.ts';
import { asRecord, type JsonRecord } from '../../../utils/readers.ts';
import { readOr } from '../../../utils/readOr.ts';
import {
  BotBuildTaskStoreError,
  BOT_BUILD_TASK_STORE_ERROR_CODE as CODE,
  type StoreBlocker,
  storeBlocker,
} from './storeError.ts';

/** Runs the work while no other process can change the folder's files. It never waits: a held lock is thrown. */
export type WithQueueLock = <T>(folder: string, work: () => T) => T;

/** A lock is written the moment it is made. One that is still unreadable after this lost its maker in between. */
const UNWRITTEN_LOCK_GRACE_MS = 10_000;

export function createQueueLock(): WithQueueLock {
  const heldLockIds = new Set<unknown>();

  return function withQueueLock(folder, work) {
    const lockPath = lockFilePathFor(folder);
    const lockId = randomBytes(16).toString('hex');
    mkdirSync(folder, { recursive: true });
    const blocker = acquireQueueLock(lockPath, lockId);
    if (blocker) {
      const message = 'Could not acquire the exclusive Bot BUILD task queue lock.';
      throw new BotBuildTaskStoreError(blocker.code, message, blocker.details);
    }
    heldLockIds.add(lockId);
    try {
      return work();
    } finally {
      heldLockIds.delete(lockId);
      releaseQueueLock(lockPath, lockId);
    }
  };

  function acquireQueueLock(lockPath: string, lockId: string): StoreBlocker | null {
    const payload = JSON.stringify({ pid: process.pid, lockId, acquiredAt: nowIso() });
    if (createExclusively(lockPath, payload)) return null;

    const holder = readLock(lockPath);
    if (!holder && !isAbandoned(lockPath)) return storeBlocker(CODE.LOCK_FILE_INVALID);
    if (holder && isStillHeld(holder)) {
      return storeBlocker(CODE.LOCK_HELD, { holderPid: holder.pid, acquiredAt: holder.acquiredAt || null });
    }
    remove(lockPath);
    if (readOr(() => createExclusively(lockPath, payload), false)) return null;
    return storeBlocker(CODE.LOCK_HELD, { reason: 'lost the stale-lock reclaim race' });
  }

  /** A dead process may have had the id that this one has now, so an own lock counts only while it is really held. */
  function isStillHeld({ pid, lockId }: JsonRecord): boolean {
    return pid === process.pid ? heldLockIds.has(lockId) : isPidAlive(pid);
  }
}

export function lockFilePathFor(folder: string): string {
  return join(folder, '.queue.lock');
}

/** A lock that somebody else has reclaimed meanwhile is theirs. */
function releaseQueueLock(lockPath: string, lockId: string): void {
  if (readLock(lockPath)?.lockId === lockId) remove(lockPath);
}

function createExclusively(lockPath: string, payload: string): boolean {
  try {
    writeFileSync(lockPath, payload, { flag: 'wx' });
    return true;
  } catch (error) {
    if (errorCode(error) === 'EEXIST') return false;
    throw error;
  }
}

function readLock(lockPath: string): JsonRecord | null {
  return readOr(() => asRecord(JSON.parse(readFileSync(lockPath, 'utf8'))) ?? {}, null);
}

function isAbandoned(lockPath: string): boolean {
  return readOr(() => Math.abs(Date.now() - statSync(lockPath).mtimeMs) > UNWRITTEN_LOCK_GRACE_MS, false);
}

function remove(lockPath: string): void {
  readOr(() => unlinkSync(lockPath), null);
}

/** The null signal has no effect; a process that may not be signalled exists all the same. */
function isPidAlive(pid: unknown): boolean {
  if (!isPositiveInteger(pid)) return false;
  try {
    return process.kill(pid, 0);
  } catch (error) {
    return errorCode(error) === 'EPERM';
  }
}
