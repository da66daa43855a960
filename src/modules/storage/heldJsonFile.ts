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
  /** A file that lies elsewhere by now has content of its own. */
  let held: { filePath: string; value: unknown } | null = null;

  function write(value: unknown, filePath = path()): void {
    try {
      writeJsonFile(filePath, value);
      held = null;
      tellProblem(null);
    } catch (error) {
      held = { filePath, value };
      const why = errorCode(error) ?? safeErrorMessage(error);
      tellProblem(`${basename(filePath)} can't be written (${why}); its content is held in memory meanwhile.`);
    }
  }

  return {
    write: (value) => write(value),
    read() {
      if (held) write(held.value, held.filePath);
      return held?.filePath === path() ? { state: 'loaded', value: held.value } : readJsonFile(path());
    },
  };
}
