import { basename } from 'node:path';
import type { Logger } from '../../logging/logger.ts';
import { createProblemLog } from '../../logging/problemLog.ts';
import { errorCode, safeErrorMessage } from '../../utils/errors.ts';
import { readJsonFile, type StoredJson, writeJsonFile } from './jsonFile.ts';

/** A JSON file for which no work may stand still: what a full disk doesn't take is held in memory until it does. */
export type HeldJsonFile = {
  read(): StoredJson;
  write(value: unknown): void;
};

export function createHeldJsonFile(path: () => string, log: Pick<Logger, 'warn'>): HeldJsonFile {
  const tellProblem = createProblemLog(log);
  let held: { value: unknown } | null = null;

  function write(value: unknown): void {
    const filePath = path();
    try {
      writeJsonFile(filePath, value);
      held = null;
      tellProblem(null);
    } catch (error) {
      held = { value };
      const why = errorCode(error) ?? safeErrorMessage(error);
      tellProblem(`${basename(filePath)} can't be written (${why}); its content is held in memory meanwhile.`);
    }
  }

  return {
    write,
    read() {
      if (held) write(held.value);
      return held ? { state: 'loaded', value: held.value } : readJsonFile(path());
    },
  };
}
