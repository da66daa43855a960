import { join } from 'node:path';
import { createLogger } from '../../logging/logger.ts';
import { createProblemLog } from '../../logging/problemLog.ts';
import { isRecord, type JsonRecord } from '../../utils/readers.ts';
import { readJsonFile, type StoredJson, writeJsonFile } from './jsonFile.ts';

export type JsonStoreOptions = {
  /** The folder, asked for on every use: it may not be known yet when the store is made. */
  folder: () => string;
  /** Such as "farm.json". */
  fileName: string;
  /** The label of its log lines, such as "FARM SETTINGS". */
  label: string;
  /** What its log lines call the content, such as "FARM settings". */
  content: string;
};

/** One JSON object in one file. */
export type JsonStore = {
  path(): string;
  /** The stored object; an empty one when there is none to use, with one log line where something is wrong. */
  load(): JsonRecord;
  /** What is in the file, for owners that must tell a missing file from a broken one. */
  inspect(): StoredJson;
  /** Answers whether it wrote; throws when it could not. */
  save(content: object): boolean;
};

export function createJsonStore({ folder, fileName, label, content }: JsonStoreOptions): JsonStore {
  const tellProblem = createProblemLog(createLogger(label, '💾'));
  const path = () => join(folder(), fileName);

  function problemOf(stored: StoredJson): string | null {
    if (stored.state === 'unreadable') {
      return `Persisted file could not be read (${stored.message}); continuing with no persisted ${content}.`;
    }
    if (stored.state === 'missing' || isRecord(stored.value)) return null;
    return `Persisted file root is not an object; ignoring persisted ${content}.`;
  }

  return {
    path,
    inspect: () => readJsonFile(path()),
    save: (record) => writeJsonFile(path(), record),
    load() {
      const stored = readJsonFile(path());
      tellProblem(problemOf(stored));
      return stored.state === 'loaded' && isRecord(stored.value) ? stored.value : {};
    },
  };
}
