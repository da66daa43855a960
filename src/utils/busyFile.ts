import { errorCode } from './errors.ts';

const RETRY_PAUSES_MS = [10, 20, 40, 80, 160];

/** Tries again when another program, such as a virus scanner or a backup, holds the file for a moment. */
export function retryWhileBusy<T>(work: () => T, busyCodes: readonly string[] = ['EBUSY']): T {
  for (const pauseMs of RETRY_PAUSES_MS) {
    try {
      return work();
    } catch (error) {
      if (!busyCodes.includes(errorCode(error) ?? '')) throw error;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, pauseMs);
    }
  }
  return work();
}
