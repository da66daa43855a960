import { closeSync, openSync } from 'node:fs';
import { connect } from 'node:net';
import { join } from 'node:path';
import { errorCode } from '../../utils/errors.ts';

/** Whether a browser runs on the profile. A second one would not just fail: it would have the first open a window. */
export async function isProfileInUse(folder: string): Promise<boolean> {
  if (process.platform === 'win32') return isLocked(join(folder, 'lockfile'));
  return new Promise((resolve) => {
    const socket = connect(join(folder, 'SingletonSocket'));
    socket.once('error', () => resolve(false));
    socket.once('connect', () => {
      socket.destroy();
      resolve(true);
    });
  });
}

function isLocked(path: string): boolean {
  try {
    closeSync(openSync(path, 'r+'));
    return false;
  } catch (error) {
    return errorCode(error) === 'EBUSY';
  }
}
