import { renameSync } from 'node:fs';
import { retryWhileBusy } from '../../utils/busyFile.ts';

/** Windows names a held file in any of these ways when it is to be renamed or replaced. */
const BUSY_CODES = ['EPERM', 'EBUSY', 'EACCES'];

/** Renames a file over another. */
export function replaceFile(from: string, to: string, rename = renameSync): void {
  retryWhileBusy(() => rename(from, to), BUSY_CODES);
}
