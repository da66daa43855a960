import { accessSync, closeSync, constants, mkdirSync, openSync, realpathSync } from 'node:fs';
import { connect } from 'node:net';
import { join } from 'node:path';
import { errorCode } from '../../utils/errors.ts';
import { readOr } from '../../utils/readOr.ts';
import { profileUnwritable } from './browserFailure.ts';

/** Whether a browser runs on the profile. A second one would not just fail: it would have the first open a window. */
export async function isProfileInUse(folder: string): Promise<boolean> {
  if (process.platform === 'win32') return isLocked(join(folder, 'lockfile'));
  // The profile holds a link: its own path may be too long for a socket.
  const socketPath = readOr(() => realpathSync(join(folder, 'SingletonSocket')), null);
  if (socketPath === null) return false;
  return new Promise((resolve) => {
    const socket = connect(socketPath);
    socket.once('error', () => resolve(false));
    socket.once('connect', () => {
      socket.destroy();
      resolve(true);
    });
  });
}

/** Refuses a folder that can't be written: without a window, the browser would wait for ever. */
export function makeProfileFolder(folder: string): void {
  try {
    mkdirSync(folder, { recursive: true });
    accessSync(folder, constants.W_OK);
  } catch (error) {
    throw profileUnwritable(folder, error);
  }
}

function isLocked(path: string): boolean {
  try {
    closeSync(openSync(path, 'r+'));
    return false;
  } catch (error) {
    return errorCode(error) === 'EBUSY';
  }
}
