import { renameSync } from 'node:fs';
import { errorCode } from '../../utils/errors.ts';

const BUSY_CODES = ['EPERM', 'EBUSY', 'EACCES'];
const RETRY_PAUSES_MS = [10, 20, 40, 80, 160];

/** Renames a file over another. On Windows a virus scanner or an indexer may hold either for a moment. */
export function replaceFile(from: string, to: string, rename = renameSync): void {
  for (const pauseMs of RETRY_PAUSES_MS) {
    try {
      rename(from, to);
      return;
    } catch (error) {
      if (!BUSY_CODES.includes(errorCode(error) ?? '')) throw error;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, pauseMs);
    }
  }
  rename(from, to);
}
